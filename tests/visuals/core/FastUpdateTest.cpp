#include "visuals/core/FastUpdate.h"

#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Brindle::Framework::Core::Utilities;

namespace {

std::string calls;

class Stepped : public UpdateInEditorCore {
public:
    static void Describe(TypeBuilder<Stepped>& type) { type.Base<UpdateInEditorCore>(); }
    bool RegisterOnBeforeUpdate() const override { return Before; }
    bool RegisterOnUpdate() const override { return Update; }
    bool RegisterOnAfterUpdate() const override { return After; }
    UpdateExecutionOrder OnUpdateExecutionOrder() const override { return Order; }
    void OnBeforeUpdate() override { calls += Mark + "b "; }
    void OnUpdate() override {
        calls += Mark + "u ";
        if (Fails) throw InvalidOperationError("nothing to draw");
    }
    void OnAfterUpdate() override { calls += Mark + "a "; }

    std::string Mark;
    bool Before = false, Update = true, After = false, Fails = false;
    UpdateExecutionOrder Order = UpdateExecutionOrder::OnUpdate;
};

struct Lists : testing::Test {
    Stepped& Add(const std::string& mark) {
        Stepped& stepped = SceneObject::Make(mark).Add<Stepped>();
        stepped.Mark = mark;
        return stepped;
    }
    std::string Frame() {
        calls.clear();
        World.RunFrame();
        return calls;
    }
    static void Renew(Stepped& stepped) {
        stepped.SetEnabled(false);
        stepped.SetEnabled(true);
    }
    static bool HasDispatcher() { return Scenes::FindObject("~FastUpdate") != nullptr; }

    TestWorld World;
};

TEST_F(Lists, RunOneAfterTheOtherInOrderOfJoining) {
    Stepped &one = Add("1"), &two = Add("2");
    EXPECT_EQ(Frame(), "1u 2u ");
    one.OnEnable();  // twice without leaving
    EXPECT_EQ(Frame(), "2u 1u ");

    two.Before = true;
    two.Order = Stepped::UpdateExecutionOrder::OnBeforeUpdate;
    EXPECT_EQ(Frame(), "2u 1u ") << "asked only when enabled";
    Renew(two);
    one.After = true;
    Renew(one);
    EXPECT_EQ(Frame(), "2b 2u 1u 1a ");

    two.Before = two.Update = false;
    two.SetEnabled(false);  // leaves the lists it joined, whatever it would join now
    EXPECT_EQ(Frame(), "1u 1a ");
    two.SetEnabled(true);
    EXPECT_EQ(Frame(), "1u 1a ");
    Destroy(&one.GetSceneObject());
    Frame();
    EXPECT_EQ(Frame(), "");
}

TEST_F(Lists, AFailureEndsOnlyItsOwnStep) {
    Add("1").Fails = true;
    Add("2");
    EXPECT_EQ(Frame(), "1u 2u ");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(Lists, GoOnWhenTheirObjectWentWithItsScene) {
    FastUpdate::RemoveOnUpdate({[] {}});
    EXPECT_FALSE(HasDispatcher()) << "nobody has joined";
    Add("1");
    ASSERT_TRUE(HasDispatcher());
    DestroyNow(Scenes::FindObject("~FastUpdate"));
    EXPECT_EQ(Frame(), "1u ");
    EXPECT_TRUE(HasDispatcher());
}

}  // namespace
