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

Probe& Make(std::string name, Ref<Transform> parent = {}) { return SceneObject::Make(std::move(name), parent).Add<Probe>(); }

TEST(Hooks, ComeInOrderOverALife) {
    TestWorld world;
    Probe::TakeLog();
    Probe& parent = Make("P");
    Probe& child = Make("C", &parent.GetTransform());
    EXPECT_EQ(Probe::TakeLog(), "P.wake P.enable C.wake C.enable ");
    world.RunFrame();
    EXPECT_EQ(Probe::TakeLog(), "P.start C.start P.frame C.frame P.late C.late ");

    parent.GetSceneObject().SetActive(false);
    EXPECT_EQ(Probe::TakeLog(), "P.disable* C.disable* ");
    world.RunFrame();
    child.SetEnabled(false);
    parent.GetSceneObject().SetActive(true);
    world.RunFrame();
    EXPECT_EQ(Probe::TakeLog(), "P.enable P.frame P.late ") << "disabled ones stay so, a start comes once";

    const Ref<Probe> held = &child;
    Destroy(&parent.GetSceneObject());
    EXPECT_TRUE(held);
    world.RunFrame();
    EXPECT_EQ(Probe::TakeLog(), "P.frame P.late P.disable* P.destroy C.destroy ");
    EXPECT_FALSE(held);
}

TEST(Hooks, AWholeTreeWakesBeforeAnythingIsEnabled) {
    TestWorld world;
    SceneObject& tree = SceneObject::Make("A");
    tree.SetActive(false);
    tree.Add<Probe>();
    tree.Add<Probe>();
    Make("B", &tree.GetTransform());
    Probe::TakeLog();
    tree.SetActive(true);
    EXPECT_EQ(Probe::TakeLog(), "A.wake A.wake B.wake A.enable A.enable B.enable ");
}

TEST(Hooks, WhoIsSwitchedOnAgainAsHeIsSwitchedOffGoesOnWhole) {
    TestWorld world;
    Probe& parent = Make("P");
    Make("C", &parent.GetTransform());
    world.RunFrame();
    parent.Do = [&](const std::string& hook) {
        if (hook == "disable*") parent.GetSceneObject().SetActive(true);
    };
    parent.GetSceneObject().SetActive(false);
    Probe::TakeLog();
    world.RunFrame();
    EXPECT_EQ(Probe::TakeLog(), "C.frame P.frame C.late P.late ");
}

TEST(Hooks, WhatAHookMakesJoinsTheFrameWhereItStands) {
    const std::pair<const char*, const char*> cases[] = {
        {"start", "A.start B.wake B.enable B.start A.frame B.frame A.late B.late "},
        {"frame", "A.start A.frame B.wake B.enable B.start A.late B.late "},
        {"late", "A.start A.frame A.late B.wake B.enable B.start "},
    };
    for (const auto& [when, expected] : cases) {
        TestWorld world;
        Make("A").Do = [made = false, when = std::string(when)](const std::string& hook) mutable {
            if (hook == when && !std::exchange(made, true)) Make("B");
        };
        Probe::TakeLog();
        world.RunFrame();
        EXPECT_EQ(Probe::TakeLog(), expected);
        world.RunFrame();
        EXPECT_EQ(Probe::TakeLog(), "A.frame B.frame A.late B.late ");
    }
}

TEST(Hooks, OneThatFailsEndsOnlyItself) {
    TestWorld world;
    Probe &bad = Make("Bad"), &good = Make("Good");
    world.RunFrame();
    Probe::TakeLog();
    bad.Do = [](const std::string& hook) {
        if (hook == "frame") throw InvalidOperationError("broken");
    };
    world.RunFrame();
    EXPECT_EQ(Probe::TakeLog(), "Bad.frame Good.frame Bad.late Good.late ");
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>{"InvalidOperationError: broken"});
    static_cast<void>(good);
}

// Who destroys whom, when and how: afterwards every reference reads as none and each hook came once.
TEST(Hooks, BearDestructionFromAnywhere) {
    struct Case {
        const char* When;
        bool Now;
        const char* Expected;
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
    for (const Case& each : cases) {
        TestWorld world;
        SceneObject& object = SceneObject::Make("X");
        object.SetActive(false);
        Probe& probe = object.Add<Probe>();
        const Ref<Probe> held = &probe;
        probe.Do = [&](const std::string& hook) {
            if (hook != each.When) return;
            if (each.Now)
                DestroyNow(&held->GetSceneObject());
            else
                Destroy(&held->GetSceneObject());
        };
        Probe::TakeLog();
        object.SetActive(true);
        world.RunFrame();
        if (held) world.RunFrame();
        if (held) DestroyNow(&held->GetSceneObject());
        EXPECT_EQ(Probe::TakeLog(), each.Expected) << each.When << each.Now;
        EXPECT_FALSE(held);
    }
}

// The same for a parent P and its child C, whoever ends them: every hook once, and nothing is left after the frame.
TEST(Hooks, BearDestructionByAnybody) {
    struct Case {
        const char* Who;
        void (*End)(Ref<Probe> parent, Ref<Probe> child);
        const char* Expected = "P.disable* C.disable* P.destroy C.destroy ";
    };
    static const auto place = [](Ref<Probe> probe) { return &probe->GetSceneObject(); };
    const Case cases[] = {
        {"twice at once",
         [](Ref<Probe> parent, Ref<Probe>) {
             SceneObject* object = place(parent);
             DestroyNow(object);
             DestroyNow(object);
             Destroy(object);
         }},
        {"later, then at once",
         [](Ref<Probe> parent, Ref<Probe>) {
             Destroy(place(parent));
             DestroyNow(place(parent));
         }},
        {"both later",
         [](Ref<Probe> parent, Ref<Probe> child) {
             Destroy(place(parent));
             Destroy(place(child));
         },
         "P.frame C.frame P.late C.late P.disable* C.disable* P.destroy C.destroy "},
        {"the child first",
         [](Ref<Probe> parent, Ref<Probe> child) {
             Destroy(place(child));
             Destroy(place(parent));
         },
         "P.frame C.frame P.late C.late C.disable* C.destroy P.disable* P.destroy "},
        {"the parent's last hook ends the child",
         [](Ref<Probe> parent, Ref<Probe> child) {
             parent->Do = [child](const std::string& hook) {
                 if (hook == "destroy") DestroyNow(place(child));
             };
             DestroyNow(place(parent));
         }},
        {"the dying child ends the parent",
         [](Ref<Probe> parent, Ref<Probe> child) {
             child->Do = [parent](const std::string& hook) {
                 if (hook == "disable*") DestroyNow(place(parent));
             };
             DestroyNow(place(child));
         },
         "C.disable* P.disable* P.destroy C.destroy "},
        {"a listener of the one that dies",
         [](Ref<Probe> parent, Ref<Probe> child) {
             Signal<> signal;
             signal.AddListener({parent.Get(), [parent] { DestroyNow(place(parent)); }});
             signal.AddListener({child.Get(), [] { ADD_FAILURE() << "the dead are not called"; }});
             signal.Dispatch();
         }},
        {"its own routine",
         [](Ref<Probe> parent, Ref<Probe>) {
             parent->StartRoutine([](Ref<Probe> own) -> Routine {
                 DestroyNow(place(own));
                 co_await NextFrame();
                 ADD_FAILURE() << "it ended at its next wait";
             }(parent));
         }},
        {"component and object",
         [](Ref<Probe> parent, Ref<Probe> child) {
             DestroyNow(child);
             DestroyNow(place(parent));
         },
         "C.disable C.destroy P.disable* P.destroy "},
    };
    for (const Case& each : cases) {
        TestWorld world;
        Probe& parent = Make("P");
        const Ref<Probe> heldParent = &parent, heldChild = &Make("C", &parent.GetTransform());
        world.RunFrame();
        Probe::TakeLog();
        each.End(heldParent, heldChild);
        world.RunFrame();
        EXPECT_EQ(Probe::TakeLog(), each.Expected) << each.Who;
        EXPECT_FALSE(heldParent || heldChild) << each.Who;
        EXPECT_EQ(Probe::Count, 0) << each.Who;
        EXPECT_TRUE(world.ConsumeWarnings().empty());
    }
}

TEST(Hooks, ADoomedObjectNeverStarts) {
    TestWorld world;
    Probe& probe = Make("X");
    Destroy(&probe.GetSceneObject());
    Probe::TakeLog();
    world.RunFrame();
    EXPECT_EQ(Probe::TakeLog(), "X.disable* X.destroy ");
}

TEST(Hooks, ANewParentIsToldToTheWholeTree) {
    TestWorld world;
    Probe &parent = Make("P"), &child = Make("C");
    Make("G", &child.GetTransform());
    parent.GetSceneObject().SetActive(false);
    Probe::TakeLog();
    child.GetTransform().SetParent(&parent.GetTransform());
    EXPECT_EQ(Probe::TakeLog(), "C.parent G.parent C.disable* G.disable* ");
    EXPECT_THROW(child.GetTransform().SetParent(&child.GetTransform().Child(0)), ArgumentError);
}

struct ISpoken {
    virtual ~ISpoken() = default;
    virtual int Speak() = 0;
};
class Speaker : public Component, public virtual ISpoken {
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
    EXPECT_EQ(low.FindUpwards<ISpoken>()->Speak(), 42);
    EXPECT_EQ(middle.FindUpwards<ISpoken>(), &speaker);
    std::vector<ISpoken*> found;
    top.GetAllInTree(found);
    EXPECT_EQ(found.size(), 2u);
    middle.SetActive(false);
    found.clear();
    top.GetAllInTree(found);
    EXPECT_EQ(found.size(), 1u);
    found.clear();
    top.GetAllInTree(found, true);
    EXPECT_EQ(found.size(), 2u);
    const Ref<ISpoken> held(static_cast<ISpoken*>(&speaker));
    DestroyNow(&speaker);
    EXPECT_FALSE(held);
    EXPECT_THROW(held->Speak(), NullReferenceError);
}

TEST(Transform, KeepsItsWorldPoseUnderMirroredParents) {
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

TEST(Transform, CanBePlacedBelowAFlattenedParent) {
    TestWorld world;
    Transform& window = SceneObject::Make("Window").GetTransform();
    window.SetLocalScale({2, 0, 1});  // about to open
    Transform& card = SceneObject::Make("Card").GetTransform();
    card.SetLocalPosition({4, 5, 6});
    card.SetParent(&window);
    window.SetLocalScale({2, 2, 1});
    EXPECT_EQ(card.Position(), Vec3(4, 0, 6));
}

TEST(Transform, ReportsEachMovedOneOnce) {
    TestWorld world;
    Transform& parent = SceneObject::Make("P").GetTransform();
    Transform& child = SceneObject::Make("C", &parent).GetTransform();
    WatchPose(child, PoseWatch::Physics);
    EXPECT_TRUE(ConsumeMovedTransforms(PoseWatch::Physics).empty());
    parent.SetLocalPosition({1, 0, 0});
    parent.SetLocalPosition({2, 0, 0});
    EXPECT_TRUE(ConsumeMovedTransforms(PoseWatch::Canvas).empty());
    ASSERT_EQ(ConsumeMovedTransforms(PoseWatch::Physics).size(), 1u);
    EXPECT_TRUE(ConsumeMovedTransforms(PoseWatch::Physics).empty());
    parent.SetLocalPosition({3, 0, 0});
    DestroyNow(&parent.GetSceneObject());
    EXPECT_TRUE(ConsumeMovedTransforms(PoseWatch::Physics).empty());
}

TEST(Instantiate, LeadsReferencesIntoTheCopy) {
    TestWorld world;
    SceneObject& original = SceneObject::Make("Section");
    Probe& first = Make("A", &original.GetTransform());
    Probe& second = Make("B", &original.GetTransform());
    Probe& outside = Make("Outside");
    first.Next = &second;
    second.Next = &outside;
    Probe::TakeLog();
    SceneObject* copy = Instantiate(Ref(&original));
    EXPECT_EQ(copy->Name(), "Section(Clone)");
    EXPECT_EQ(Probe::TakeLog(), "A.wake B.wake A.enable B.enable ");
    const auto at = [](SceneObject& tree, int child) { return tree.GetTransform().Child(child).GetSceneObject().Get<Probe>(); };
    EXPECT_EQ(at(*copy, 0)->Next.Get(), at(*copy, 1));
    EXPECT_EQ(at(*copy, 1)->Next.Get(), &outside);

    SceneObject* again = Instantiate(Ref(copy));
    DestroyNow(copy);
    EXPECT_EQ(at(*again, 0)->Next.Get(), at(*again, 1));
    EXPECT_EQ(Instantiate(Ref<Probe>(&outside))->Next.Get(), nullptr);
    EXPECT_THROW(Instantiate(Ref<SceneObject>()), ArgumentNullError);
}

}  // namespace
