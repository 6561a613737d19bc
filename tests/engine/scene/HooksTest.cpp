#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/core/Routine.h"
#include "engine/core/Signal.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "tests/engine/scene/Probe.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

Probe& MakeProbe(std::string name, Ref<Transform> parent = {}) { return SceneObject::Make(std::move(name), parent).Add<Probe>(); }

TEST(Hooks, AreCalledInOrder) {
    TestWorld world;
    Probe::ConsumeLog();
    Probe& parent = MakeProbe("P");
    Probe& child = MakeProbe("C", &parent.GetTransform());
    EXPECT_EQ(Probe::ConsumeLog(), "P.wake P.enable C.wake C.enable ");
    world.RunFrame();
    EXPECT_EQ(Probe::ConsumeLog(), "P.start C.start P.frame C.frame P.late C.late ");

    parent.GetSceneObject().SetActive(false);
    EXPECT_EQ(Probe::ConsumeLog(), "P.disable* C.disable* ");
    world.RunFrame();
    child.SetEnabled(false);
    parent.GetSceneObject().SetActive(true);
    world.RunFrame();
    EXPECT_EQ(Probe::ConsumeLog(), "P.enable P.frame P.late ") << "a disabled component stays disabled, and OnStart is called only once";

    const Ref<Probe> held = &child;
    Destroy(&parent.GetSceneObject());
    EXPECT_TRUE(held);
    world.RunFrame();
    EXPECT_EQ(Probe::ConsumeLog(), "P.frame P.late P.disable* P.destroy C.destroy ");
    EXPECT_FALSE(held);
}

TEST(Hooks, OnWakeIsCalledInTheWholeTreeBeforeOnEnable) {
    TestWorld world;
    SceneObject& tree = SceneObject::Make("A");
    tree.SetActive(false);
    tree.Add<Probe>();
    tree.Add<Probe>();
    MakeProbe("B", &tree.GetTransform());
    Probe::ConsumeLog();
    tree.SetActive(true);
    EXPECT_EQ(Probe::ConsumeLog(), "A.wake A.wake B.wake A.enable A.enable B.enable ");
}

TEST(Hooks, AnObjectCanBeReactivatedInOnDisable) {
    TestWorld world;
    Probe& parent = MakeProbe("P");
    MakeProbe("C", &parent.GetTransform());
    world.RunFrame();
    parent.OnHook = [&](const std::string& hook) {
        if (hook == "disable*") parent.GetSceneObject().SetActive(true);
    };
    parent.GetSceneObject().SetActive(false);
    Probe::ConsumeLog();
    world.RunFrame();
    EXPECT_EQ(Probe::ConsumeLog(), "C.frame P.frame C.late P.late ");
}

TEST(Hooks, ObjectsCreatedInAHookTakePartInTheRestOfTheFrame) {
    const std::pair<const char*, const char*> cases[] = {
        {"start", "A.start B.wake B.enable B.start A.frame B.frame A.late B.late "},
        {"frame", "A.start A.frame B.wake B.enable B.start A.late B.late "},
        {"late", "A.start A.frame A.late B.wake B.enable B.start "},
    };
    for (const auto& [triggeringHook, expected] : cases) {
        TestWorld world;
        MakeProbe("A").OnHook = [isCreated = false, triggeringHook = std::string(triggeringHook)](const std::string& hook) mutable {
            if (isCreated || hook != triggeringHook) return;
            isCreated = true;
            MakeProbe("B");
        };
        Probe::ConsumeLog();
        world.RunFrame();
        EXPECT_EQ(Probe::ConsumeLog(), expected);
        world.RunFrame();
        EXPECT_EQ(Probe::ConsumeLog(), "A.frame B.frame A.late B.late ");
    }
}

TEST(Hooks, AnExceptionInAHookEndsOnlyThatCall) {
    TestWorld world;
    Probe& bad = MakeProbe("Bad");
    MakeProbe("Good");
    world.RunFrame();
    Probe::ConsumeLog();
    bad.OnHook = [](const std::string& hook) {
        if (hook == "frame") throw InvalidOperationError("broken");
    };
    world.RunFrame();
    EXPECT_EQ(Probe::ConsumeLog(), "Bad.frame Good.frame Bad.late Good.late ");
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>{"InvalidOperationError: broken"});
}

// In each case, an object destroys itself in one of its hooks. Afterwards, references to it must be null, and no more hooks may be called.
TEST(Hooks, MayDestroyTheirOwnObject) {
    struct Case {
        const char* Hook;
        bool IsImmediate;  // true: DestroyNow(), false: Destroy()
        const char* ExpectedLog;
    };
    const Case cases[] = {
        {"wake", true, "X.wake X.destroy "},
        {"enable", true, "X.wake X.enable X.disable* X.destroy "},
        {"start", true, "X.wake X.enable X.start X.disable* X.destroy "},
        {"start", false, "X.wake X.enable X.start X.frame X.late X.disable* X.destroy "},
        {"frame", true, "X.wake X.enable X.start X.frame X.disable* X.destroy "},
        {"late", false, "X.wake X.enable X.start X.frame X.late X.disable* X.destroy "},
        {"destroy", true, "X.wake X.enable X.start X.frame X.late X.frame X.late X.disable* X.destroy "},
    };
    for (const Case& testCase : cases) {
        TestWorld world;
        SceneObject& object = SceneObject::Make("X");
        object.SetActive(false);
        Probe& probe = object.Add<Probe>();
        const Ref<Probe> reference = &probe;
        probe.OnHook = [&](const std::string& hook) {
            if (hook != testCase.Hook) return;
            if (testCase.IsImmediate)
                DestroyNow(&reference->GetSceneObject());
            else
                Destroy(&reference->GetSceneObject());
        };
        Probe::ConsumeLog();
        object.SetActive(true);
        world.RunFrame();
        if (reference) world.RunFrame();
        if (reference) DestroyNow(&reference->GetSceneObject());
        EXPECT_EQ(Probe::ConsumeLog(), testCase.ExpectedLog) << testCase.Hook << testCase.IsImmediate;
        EXPECT_FALSE(reference);
    }
}

// In each case, a parent P and its child C are destroyed in a different way. Each hook must be called only once, and the memory of both
// must be free after the frame.
TEST(Hooks, AreCalledOnceHoweverParentAndChildAreDestroyed) {
    struct Case {
        const char* Name;
        void (*DestroyBoth)(Ref<Probe> parent, Ref<Probe> child);
        const char* ExpectedLog = "P.disable* C.disable* P.destroy C.destroy ";
    };
    static const auto objectOf = [](Ref<Probe> probe) { return &probe->GetSceneObject(); };
    const Case cases[] = {
        {"several times immediately",
         [](Ref<Probe> parent, Ref<Probe>) {
             SceneObject* object = objectOf(parent);
             DestroyNow(object);
             DestroyNow(object);
             Destroy(object);
         }},
        {"at the end of the frame, then immediately",
         [](Ref<Probe> parent, Ref<Probe>) {
             Destroy(objectOf(parent));
             DestroyNow(objectOf(parent));
         }},
        {"both at the end of the frame, the parent first",
         [](Ref<Probe> parent, Ref<Probe> child) {
             Destroy(objectOf(parent));
             Destroy(objectOf(child));
         },
         "P.frame C.frame P.late C.late P.disable* C.disable* P.destroy C.destroy "},
        {"both at the end of the frame, the child first",
         [](Ref<Probe> parent, Ref<Probe> child) {
             Destroy(objectOf(child));
             Destroy(objectOf(parent));
         },
         "P.frame C.frame P.late C.late C.disable* C.destroy P.disable* P.destroy "},
        {"OnDestroy of the parent destroys the child",
         [](Ref<Probe> parent, Ref<Probe> child) {
             parent->OnHook = [child](const std::string& hook) {
                 if (hook == "destroy") DestroyNow(objectOf(child));
             };
             DestroyNow(objectOf(parent));
         }},
        {"OnDisable of the destroyed child destroys the parent",
         [](Ref<Probe> parent, Ref<Probe> child) {
             child->OnHook = [parent](const std::string& hook) {
                 if (hook == "disable*") DestroyNow(objectOf(parent));
             };
             DestroyNow(objectOf(child));
         },
         "C.disable* P.disable* P.destroy C.destroy "},
        {"in a listener that belongs to the parent",
         [](Ref<Probe> parent, Ref<Probe> child) {
             Signal<> signal;
             signal.AddListener({parent.Get(), [parent] { DestroyNow(objectOf(parent)); }});
             signal.AddListener({child.Get(), [] { ADD_FAILURE() << "listeners of destroyed objects are not called"; }});
             signal.Dispatch();
         }},
        {"in a coroutine of the parent",
         [](Ref<Probe> parent, Ref<Probe>) {
             parent->StartRoutine([](Ref<Probe> probe) -> Routine {
                 DestroyNow(objectOf(probe));
                 co_await NextFrame();
                 ADD_FAILURE() << "the coroutine must end at its next co_await";
             }(parent));
         }},
        {"first the component of the child, then the parent",
         [](Ref<Probe> parent, Ref<Probe> child) {
             DestroyNow(child);
             DestroyNow(objectOf(parent));
         },
         "C.disable C.destroy P.disable* P.destroy "},
    };
    for (const Case& testCase : cases) {
        TestWorld world;
        const Ref<Probe> parent = &MakeProbe("P"), child = &MakeProbe("C", &parent->GetTransform());
        world.RunFrame();
        Probe::ConsumeLog();
        testCase.DestroyBoth(parent, child);
        world.RunFrame();
        EXPECT_EQ(Probe::ConsumeLog(), testCase.ExpectedLog) << testCase.Name;
        EXPECT_FALSE(parent || child) << testCase.Name;
        EXPECT_EQ(Probe::Count, 0) << testCase.Name;
        EXPECT_TRUE(world.ConsumeWarnings().empty());
    }
}

TEST(Hooks, OnStartIsNotCalledAfterDestroy) {
    TestWorld world;
    Probe& probe = MakeProbe("X");
    Destroy(&probe.GetSceneObject());
    Probe::ConsumeLog();
    world.RunFrame();
    EXPECT_EQ(Probe::ConsumeLog(), "X.disable* X.destroy ");
}

TEST(Hooks, OnParentChangedIsCalledInTheWholeTree) {
    TestWorld world;
    Probe &parent = MakeProbe("P"), &child = MakeProbe("C");
    MakeProbe("G", &child.GetTransform());
    parent.GetSceneObject().SetActive(false);
    Probe::ConsumeLog();
    child.GetTransform().SetParent(&parent.GetTransform());
    EXPECT_EQ(Probe::ConsumeLog(), "C.parent G.parent C.disable* G.disable* ");
    EXPECT_THROW(child.GetTransform().SetParent(&child.GetTransform().Child(0)), ArgumentError);
}

struct ISpeaker {
    virtual ~ISpeaker() = default;
    virtual int Speak() = 0;
};
class Speaker : public Component, public virtual ISpeaker {
public:
    static void Describe(TypeBuilder<Speaker>& type) { type.Base<Component>(); }
    int Speak() override { return 42; }
};

TEST(SceneObject, FindsComponentsByInterfaceAboveAndBelow) {
    TestWorld world;
    SceneObject& top = SceneObject::Make("Top");
    SceneObject& middle = SceneObject::Make("Middle", &top.GetTransform());
    SceneObject& low = SceneObject::Make("Low", &middle.GetTransform());
    Speaker& speaker = top.Add<Speaker>();
    low.Add<Speaker>();
    EXPECT_EQ(low.FindUpwards<ISpeaker>()->Speak(), 42);
    EXPECT_EQ(middle.FindUpwards<ISpeaker>(), &speaker);
    std::vector<ISpeaker*> found;
    top.GetAllInTree(found);
    EXPECT_EQ(found.size(), 2u);
    middle.SetActive(false);
    found.clear();
    top.GetAllInTree(found);
    EXPECT_EQ(found.size(), 1u);
    found.clear();
    top.GetAllInTree(found, true);
    EXPECT_EQ(found.size(), 2u);
    const Ref<ISpeaker> held(static_cast<ISpeaker*>(&speaker));
    DestroyNow(&speaker);
    EXPECT_FALSE(held);
    EXPECT_THROW(held->Speak(), NullReferenceError);
}

TEST(Transform, KeepsItsWorldPoseWhenItMovesBetweenMirroredParents) {
    TestWorld world;
    Transform& a = SceneObject::Make("A").GetTransform();
    Transform& b = SceneObject::Make("B").GetTransform();
    Transform& c = SceneObject::Make("C", &a).GetTransform();
    a.SetLocalScale({-2, 2, 2});
    a.SetLocalRotation(Math::FromEuler({10, 70, -30}));
    b.SetLocalPosition({4, 5, 6});
    b.SetLocalScale({0.5f, -0.5f, 0.5f});
    b.SetLocalRotation(Math::FromEuler({-40, 20, 80}));
    c.SetLocalPosition({1, 2, 3});
    c.SetLocalRotation(Math::FromEuler({5, 15, 25}));
    const Mat4 before = c.LocalToWorld();
    const Quat rotation = c.Rotation();
    c.SetHasChanged(false);
    c.SetParent(&b);
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 4; ++row) EXPECT_NEAR(c.LocalToWorld()[column][row], before[column][row], 1e-4f);
    EXPECT_NEAR(std::abs(glm::dot(c.Rotation(), rotation)), 1, 1e-5f);
    EXPECT_TRUE(c.HasChanged());
}

TEST(Transform, CanBecomeTheChildOfAParentWithZeroScale) {
    TestWorld world;
    Transform& window = SceneObject::Make("Window").GetTransform();
    window.SetLocalScale({2, 0, 1});
    Transform& card = SceneObject::Make("Card").GetTransform();
    card.SetLocalPosition({4, 5, 6});
    card.SetParent(&window);
    window.SetLocalScale({2, 2, 1});
    EXPECT_EQ(card.Position(), Vec3(4, 0, 6));
}

TEST(Transform, WatchedTransformsAreReportedOnceWhenTheyMove) {
    TestWorld world;
    Transform& parent = SceneObject::Make("P").GetTransform();
    Transform& child = SceneObject::Make("C", &parent).GetTransform();
    WatchPose(child, PoseWatcher::Physics);
    EXPECT_TRUE(ConsumeMovedTransforms(PoseWatcher::Physics).empty());
    parent.SetLocalPosition({1, 0, 0});
    parent.SetLocalPosition({2, 0, 0});
    EXPECT_TRUE(ConsumeMovedTransforms(PoseWatcher::Canvas).empty());
    ASSERT_EQ(ConsumeMovedTransforms(PoseWatcher::Physics).size(), 1u);
    EXPECT_TRUE(ConsumeMovedTransforms(PoseWatcher::Physics).empty());
    parent.SetLocalPosition({3, 0, 0});
    DestroyNow(&parent.GetSceneObject());
    EXPECT_TRUE(ConsumeMovedTransforms(PoseWatcher::Physics).empty());
}

TEST(Instantiate, RedirectsReferencesToTheCopy) {
    TestWorld world;
    SceneObject& original = SceneObject::Make("Section");
    Probe& first = MakeProbe("A", &original.GetTransform());
    Probe& second = MakeProbe("B", &original.GetTransform());
    Probe& outside = MakeProbe("Outside");
    first.Next = &second;
    second.Next = &outside;
    Probe::ConsumeLog();
    SceneObject* copy = Instantiate(Ref(&original));
    EXPECT_EQ(copy->Name(), "Section(Clone)");
    EXPECT_EQ(Probe::ConsumeLog(), "A.wake B.wake A.enable B.enable ");
    const auto childProbe = [](SceneObject& parent, int index) { return parent.GetTransform().Child(index).GetSceneObject().Get<Probe>(); };
    EXPECT_EQ(childProbe(*copy, 0)->Next.Get(), childProbe(*copy, 1));
    EXPECT_EQ(childProbe(*copy, 1)->Next.Get(), &outside);

    SceneObject* secondCopy = Instantiate(Ref(copy));
    DestroyNow(copy);
    EXPECT_EQ(childProbe(*secondCopy, 0)->Next.Get(), childProbe(*secondCopy, 1));
    EXPECT_EQ(Instantiate(Ref<Probe>(&outside))->Next.Get(), nullptr);
    EXPECT_THROW(Instantiate(Ref<SceneObject>()), ArgumentNullError);
}

}  // namespace
