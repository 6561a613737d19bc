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

std::string Log;
std::string TakeLog() { return std::exchange(Log, {}); }

class Leaf : public AViewBehaviour {
public:
    static void Describe(TypeBuilder<Leaf>& type) { type.Base<AViewBehaviour>(); }
    std::function<void()> WhenShown;

protected:
    void OnShow() override {
        Log += Name() + "+ ";
        if (WhenShown) WhenShown();
    }
    void OnHide() override { Log += Name() + "- "; }
};
class Panel : public ParentViewBehaviour {
public:
    static void Describe(TypeBuilder<Panel>& type) { type.Base<ParentViewBehaviour>(); }
    bool Stops = false;
    std::function<void()> WhenShown;

protected:
    void OnShow() override {
        Log += Name() + "+ ";
        if (WhenShown) WhenShown();
    }
    void OnHide() override { Log += Name() + "- "; }
    void HandleGameEvent(const std::string& id, bool& stop, const Value&) override {
        Log += Name() + "!" + id + " ";
        stop = Stops;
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
    Leaf& B = Make<Leaf>("b", &Inner);
    ViewTreeTest() { TakeLog(); }
};

TEST_F(ViewTreeTest, ShowsChildrenInOrderOfLinkingAndItselfLast) {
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

TEST_F(ViewTreeTest, BringsNewChildrenIntoLine) {
    Leaf& untouched = Make<Leaf>("u", &Root);
    EXPECT_EQ(untouched.ShowState(), ShowState::Undefined);
    A.WhenShown = [&] { Make<Leaf>("n", &Root); };
    Root.OnShowView(nullptr);
    EXPECT_EQ(TakeLog(), "a+ b+ I+ u+ n+ R+ ") << "linked while the change runs: shown once, by it";
    A.WhenShown = {};
    Make<Leaf>("late", &Root);
    EXPECT_EQ(TakeLog(), "late+ ");
    Root.OnHideView(nullptr);
    TakeLog();
    Make<Leaf>("h", &Root);
    EXPECT_EQ(TakeLog(), "h- ");
    Root.WhenShown = [&] { Make<Leaf>("row", &Root); };
    Root.OnShowView(nullptr);
    EXPECT_TRUE(TakeLog().ends_with("R+ ")) << "what comes with the parent's own OnShow waits for the next change";
    Root.WhenShown = {};
    Root.OnHideView(nullptr);
    Root.OnShowView(nullptr);
    EXPECT_TRUE(TakeLog().ends_with("row+ R+ "));
}

TEST_F(ViewTreeTest, AFailingChildDoesNotKeepLaterOnesHidden) {
    A.WhenShown = [] { throw InvalidOperationError("no"); };
    Root.OnShowView(nullptr);
    EXPECT_EQ(TakeLog(), "a+ b+ I+ R+ ");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(ViewTreeTest, OneThatUnlinksItselfMakesNobodyBeSkipped) {
    Leaf& second = Make<Leaf>("s", &Root);
    A.WhenShown = [&] { A.UnlinkFromParentBehaviour(); };
    Root.OnShowView(nullptr);
    EXPECT_EQ(TakeLog(), "a+ b+ I+ s+ R+ ");
    EXPECT_FALSE(A.IsLinked());
    EXPECT_TRUE(second.IsLinked());
}
TEST_F(ViewTreeTest, OneThatUnlinksItselfAndTheNextMakesNobodyElseBeSkipped) {
    Make<Leaf>("s", &Root);
    A.WhenShown = [&] {
        A.UnlinkFromParentBehaviour();
        Inner.UnlinkFromParentBehaviour();
    };
    Make<Leaf>("t", &Root);
    Root.OnShowView(nullptr);
    EXPECT_EQ(TakeLog(), "a+ s+ t+ R+ ");
}
TEST_F(ViewTreeTest, NobodyIsSkippedEitherWhenTheObjectAppears) {
    Root.GetSceneObject().SetActive(false);
    Root.OnShowView(nullptr);
    A.WhenShown = [&] { A.UnlinkFromParentBehaviour(); };
    TakeLog();
    Root.GetSceneObject().SetActive(true);
    EXPECT_EQ(TakeLog(), "a+ b+ I+ R+ ");
}

TEST_F(ViewTreeTest, FollowsItsObjectToANewParentAndBearsDestruction) {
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

TEST_F(ViewTreeTest, AChangeWithinLimitsGoesOnWhereItStopped) {
    Leaf& last = Make<Leaf>("z", &Inner);
    DelayToken token(1, 0);
    EXPECT_FALSE(Root.OnShowView(nullptr, token));
    EXPECT_EQ(TakeLog(), "a+ ");
    EXPECT_FALSE(Root.OnShowView(nullptr, token));
    EXPECT_EQ(TakeLog(), "") << "no time left and nothing forced";
    A.UnlinkFromParentBehaviour();
    token.RemainingForcedExecutions = 1;
    EXPECT_FALSE(Root.OnShowView(nullptr, token));
    token.RemainingForcedExecutions = 1;
    EXPECT_TRUE(Root.OnShowView(nullptr, token));
    EXPECT_EQ(TakeLog(), "b+ z+ I+ R+ ") << "the parent comes last, nobody twice";
    EXPECT_TRUE(last.IsVisible());
    DelayToken noLimit;
    EXPECT_TRUE(Root.OnHideView(nullptr, noLimit));
    EXPECT_EQ(TakeLog(), "b- z- I- R- ");
}

TEST_F(ViewTreeTest, AChangeWithinLimitsThatEndsHalfWayLeavesNobodyBehind) {
    const auto change = [this](bool shows) {
        if (shows)
            Root.OnShowView(nullptr);
        else
            Root.OnHideView(nullptr);
    };
    for (const bool isVisible : {false, true}) {
        change(isVisible);
        DelayToken token(1, 0);
        EXPECT_FALSE(isVisible ? Root.OnHideView(nullptr, token) : Root.OnShowView(nullptr, token));
        EXPECT_NE(A.IsVisible(), isVisible);
        change(isVisible);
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
    A.WhenShown = [&] { Root.SetForceHidden(true); };
    EXPECT_TRUE(Root.OnShowView(nullptr, noLimit));
    EXPECT_FALSE(A.IsVisible());
}

TEST_F(ViewTreeTest, OneThatANeighbourSwitchesOffAsTheObjectAppearsIsHidden) {
    Root.OnShowView(nullptr);
    Root.GetSceneObject().SetActive(false);
    B.WhenShown = [&] { A.GetSceneObject().SetActive(false); };
    TakeLog();
    Root.GetSceneObject().SetActive(true);
    EXPECT_EQ(TakeLog(), "a+ b+ I+ R+ a- ");
    A.GetSceneObject().SetActive(true);
    EXPECT_EQ(TakeLog(), "a+ ");
}

TEST_F(ViewTreeTest, AChildThatSwitchesItsParentOffHasTheLastWord) {
    A.WhenShown = [&] { Root.GetSceneObject().SetActive(false); };
    Root.OnShowView(nullptr);
    const std::string log = TakeLog();
    EXPECT_NE(log.find("R- "), std::string::npos);
    EXPECT_EQ(log.find("R+ "), std::string::npos) << log;
}

TEST_F(ViewTreeTest, GameEventsClimbUntilOneStopsThem) {
    B.SendGameEvent("x");
    EXPECT_EQ(TakeLog(), "I!x R!x ");
    Inner.Stops = true;
    B.SendGameEvent("x");
    Inner.SendGameEvent("y", {}, true);
    EXPECT_EQ(TakeLog(), "I!x R!y ");
    EXPECT_EQ(Root.GetLastChildBehaviourOfType<Leaf>(), &A);
}

}  // namespace
