#include <gtest/gtest.h>

#include <functional>

#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/view/ParentViewBehaviour.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::View;

namespace {

std::string Log;  // "a+ " and "a- ": view a was shown or hidden; "I!x ": event x has reached view I
std::string TakeLog() { return std::exchange(Log, {}); }

class Leaf : public AViewBehaviour {
public:
    static void Describe(TypeBuilder<Leaf>& type) { type.Base<AViewBehaviour>(); }
    std::function<void()> ShownAction;

protected:
    void OnShow() override {
        Log += Name() + "+ ";
        if (ShownAction) ShownAction();
    }
    void OnHide() override { Log += Name() + "- "; }
};
class Panel : public ParentViewBehaviour {
public:
    static void Describe(TypeBuilder<Panel>& type) { type.Base<ParentViewBehaviour>(); }
    bool StopsEvents = false;
    std::function<void()> ShownAction;

protected:
    void OnShow() override {
        Log += Name() + "+ ";
        if (ShownAction) ShownAction();
    }
    void OnHide() override { Log += Name() + "- "; }
    void HandleGameEvent(const std::string& id, bool& stop, const Value&) override {
        Log += Name() + "!" + id + " ";
        stop = StopsEvents;
    }
};

struct ViewTreeTest : testing::Test {
    template <class T> T& Make(std::string name, Component* parent = nullptr) {
        return SceneObject::Make(std::move(name), parent ? &parent->GetTransform() : nullptr).template Add<T>();
    }
    TestWorld World;
    Panel& Root = Make<Panel>("R");
    Leaf& A = Make<Leaf>("a", &Root);
    Panel& Inner = Make<Panel>("I", &Root);
    Leaf& B = Make<Leaf>("b", &Inner);  // a child of Inner
    ViewTreeTest() { TakeLog(); }
};

TEST_F(ViewTreeTest, AParentShowsItsChildrenInOrderAndThenItself) {
    Root.OnShowView(nullptr);
    EXPECT_EQ(TakeLog(), "a+ b+ I+ R+ ");
    Root.OnShowView(nullptr);
    EXPECT_EQ(TakeLog(), "");
    Inner.GetSceneObject().SetActive(false);
    EXPECT_EQ(TakeLog(), "b- I- ");
    Inner.GetSceneObject().SetActive(true);
    EXPECT_EQ(TakeLog(), "b+ I+ ");
    A.SetForceHidden(true);
    EXPECT_TRUE(A.IsViewVisible());
    A.SetForceHidden(false);
    EXPECT_EQ(TakeLog(), "a- a+ ");
    Root.OnHideView(nullptr);
    EXPECT_EQ(TakeLog(), "a- b- I- R- ");
}

TEST_F(ViewTreeTest, ANewChildGetsTheVisibilityOfItsParent) {
    Leaf& untouched = Make<Leaf>("u", &Root);
    EXPECT_EQ(untouched.ShowState(), ShowState::Undefined);
    A.ShownAction = [&] { Make<Leaf>("n", &Root); };
    Root.OnShowView(nullptr);
    EXPECT_EQ(TakeLog(), "a+ b+ I+ u+ n+ R+ ") << "a child that is linked while the parent is being shown must be shown once";
    A.ShownAction = {};
    Make<Leaf>("late", &Root);
    EXPECT_EQ(TakeLog(), "late+ ");
    Root.OnHideView(nullptr);
    TakeLog();
    Make<Leaf>("h", &Root);
    EXPECT_EQ(TakeLog(), "h- ");
    Root.ShownAction = [&] { Make<Leaf>("row", &Root); };
    Root.OnShowView(nullptr);
    EXPECT_TRUE(TakeLog().ends_with("R+ ")) << "a child that is linked in the parent's OnShow stays hidden until the next change";
    Root.ShownAction = {};
    Root.OnHideView(nullptr);
    Root.OnShowView(nullptr);
    EXPECT_TRUE(TakeLog().ends_with("row+ R+ "));
}

TEST_F(ViewTreeTest, AFailingChildDoesNotKeepLaterOnesHidden) {
    A.ShownAction = [] { throw InvalidOperationError("no"); };
    Root.OnShowView(nullptr);
    EXPECT_EQ(TakeLog(), "a+ b+ I+ R+ ");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(ViewTreeTest, NoViewIsSkippedIfOneUnlinksItself) {
    Leaf& second = Make<Leaf>("s", &Root);
    A.ShownAction = [&] { A.UnlinkFromParentBehaviour(); };
    Root.OnShowView(nullptr);
    EXPECT_EQ(TakeLog(), "a+ b+ I+ s+ R+ ");
    EXPECT_FALSE(A.IsLinked());
    EXPECT_TRUE(second.IsLinked());
}

TEST_F(ViewTreeTest, NoOtherViewIsSkippedIfOneUnlinksItselfAndTheNext) {
    Make<Leaf>("s", &Root);
    A.ShownAction = [&] {
        A.UnlinkFromParentBehaviour();
        Inner.UnlinkFromParentBehaviour();
    };
    Make<Leaf>("t", &Root);
    Root.OnShowView(nullptr);
    EXPECT_EQ(TakeLog(), "a+ s+ t+ R+ ");
}

TEST_F(ViewTreeTest, NoViewIsSkippedIfOneUnlinksItselfWhenTheObjectIsActivated) {
    Root.GetSceneObject().SetActive(false);
    Root.OnShowView(nullptr);
    A.ShownAction = [&] { A.UnlinkFromParentBehaviour(); };
    TakeLog();
    Root.GetSceneObject().SetActive(true);
    EXPECT_EQ(TakeLog(), "a+ b+ I+ R+ ");
}

TEST_F(ViewTreeTest, AViewIsRelinkedWhenItsObjectGetsANewParent) {
    Root.OnShowView(nullptr);
    Panel& other = Make<Panel>("O");
    TakeLog();
    Inner.GetTransform().SetParent(&other.GetTransform());
    EXPECT_FALSE(Root.IsViewBehaviorLinked(Inner));
    EXPECT_TRUE(other.IsViewBehaviorLinked(Inner));
    DestroyNow(&A.GetSceneObject());
    EXPECT_EQ(TakeLog(), "a- ");
    DestroyNow(&other.GetSceneObject());
    EXPECT_EQ(TakeLog(), "b- I- O- ");
}

TEST_F(ViewTreeTest, ADelayedChangeContinuesWhereItStopped) {
    Leaf& last = Make<Leaf>("z", &Inner);
    DelayToken token(1, 0);
    EXPECT_FALSE(Root.OnShowView(nullptr, token));
    EXPECT_EQ(TakeLog(), "a+ ");
    EXPECT_FALSE(Root.OnShowView(nullptr, token));
    EXPECT_EQ(TakeLog(), "") << "no view may change when neither time nor forced executions remain";
    A.UnlinkFromParentBehaviour();
    token.RemainingForcedExecutions = 1;
    EXPECT_FALSE(Root.OnShowView(nullptr, token));
    token.RemainingForcedExecutions = 1;
    EXPECT_TRUE(Root.OnShowView(nullptr, token));
    EXPECT_EQ(TakeLog(), "b+ z+ I+ R+ ") << "the parent must come last, and no view may be shown twice";
    EXPECT_TRUE(last.IsVisible());
    DelayToken noLimit;
    EXPECT_TRUE(Root.OnHideView(nullptr, noLimit));
    EXPECT_EQ(TakeLog(), "b- z- I- R- ");
}

TEST_F(ViewTreeTest, AnInterruptedDelayedChangeLeavesNoViewInTheWrongState) {
    const auto setRootVisible = [this](bool isVisible) {
        if (isVisible)
            Root.OnShowView(nullptr);
        else
            Root.OnHideView(nullptr);
    };
    for (const bool isVisible : {false, true}) {
        setRootVisible(isVisible);
        DelayToken token(1, 0);
        const bool isFinished = isVisible ? Root.OnHideView(nullptr, token) : Root.OnShowView(nullptr, token);
        EXPECT_FALSE(isFinished);
        EXPECT_NE(A.IsVisible(), isVisible);
        setRootVisible(isVisible);
        EXPECT_EQ(A.IsVisible(), isVisible);
    }
    Root.SetForceHidden(true);
    Root.OnHideView(nullptr);
    DelayToken noLimit;
    EXPECT_TRUE(Root.OnShowView(nullptr, noLimit));
    EXPECT_FALSE(A.IsVisible());
    Root.SetForceHidden(false);
    EXPECT_TRUE(A.IsVisible());
    Root.OnHideView(nullptr);
    A.ShownAction = [&] { Root.SetForceHidden(true); };
    EXPECT_TRUE(Root.OnShowView(nullptr, noLimit));
    EXPECT_FALSE(A.IsVisible());
}

TEST_F(ViewTreeTest, AViewThatIsDeactivatedByASiblingDuringActivationIsHidden) {
    Root.OnShowView(nullptr);
    Root.GetSceneObject().SetActive(false);
    B.ShownAction = [&] { A.GetSceneObject().SetActive(false); };
    TakeLog();
    Root.GetSceneObject().SetActive(true);
    EXPECT_EQ(TakeLog(), "a+ b+ I+ R+ a- ");
    A.GetSceneObject().SetActive(true);
    EXPECT_EQ(TakeLog(), "a+ ");
}

TEST_F(ViewTreeTest, AParentStaysHiddenIfItsChildDeactivatesItWhileItIsBeingShown) {
    A.ShownAction = [&] { Root.GetSceneObject().SetActive(false); };
    Root.OnShowView(nullptr);
    const std::string log = TakeLog();
    EXPECT_NE(log.find("R- "), std::string::npos);
    EXPECT_EQ(log.find("R+ "), std::string::npos) << log;
}

TEST_F(ViewTreeTest, GameEventsReachAllParentsUntilOneStopsThem) {
    B.SendGameEvent("x");
    EXPECT_EQ(TakeLog(), "I!x R!x ");
    Inner.StopsEvents = true;
    B.SendGameEvent("x");
    Inner.SendGameEvent("y", {}, true);
    EXPECT_EQ(TakeLog(), "I!x R!y ");
    EXPECT_EQ(Root.GetLastChildBehaviourOfType<Leaf>(), &A);
}

}  // namespace
