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

std::string callLog;

// Logs its name and the called function: b for OnBeforeUpdate, u for OnUpdate, a for OnAfterUpdate.
class LoggingComponent : public UpdateInEditorCore {
public:
    static void Describe(TypeBuilder<LoggingComponent>& type) { type.Base<UpdateInEditorCore>(); }
    bool RegisterOnBeforeUpdate() const override { return HasBeforeUpdate; }
    bool RegisterOnUpdate() const override { return HasUpdate; }
    bool RegisterOnAfterUpdate() const override { return HasAfterUpdate; }
    UpdateExecutionOrder OnUpdateExecutionOrder() const override { return Order; }
    void OnBeforeUpdate() override { callLog += LogName + "b "; }
    void OnUpdate() override {
        callLog += LogName + "u ";
        if (Throws) throw InvalidOperationError("nothing to draw");
    }
    void OnAfterUpdate() override { callLog += LogName + "a "; }

    std::string LogName;
    bool HasBeforeUpdate = false, HasUpdate = true, HasAfterUpdate = false, Throws = false;
    UpdateExecutionOrder Order = UpdateExecutionOrder::OnUpdate;
};

struct FastUpdateTest : testing::Test {
    LoggingComponent& Add(const std::string& name) {
        LoggingComponent& component = SceneObject::Make(name).Add<LoggingComponent>();
        component.LogName = name;
        return component;
    }
    std::string RunFrameAndGetCalls() {
        callLog.clear();
        World.RunFrame();
        return callLog;
    }
    static void DisableAndEnable(LoggingComponent& component) {
        component.SetEnabled(false);
        component.SetEnabled(true);
    }
    static bool HasDispatcher() { return Scenes::FindObject("~FastUpdate") != nullptr; }

    TestWorld World;
};

TEST_F(FastUpdateTest, CallbacksRunInTheOrderInWhichTheyWereAdded) {
    LoggingComponent &one = Add("1"), &two = Add("2");
    EXPECT_EQ(RunFrameAndGetCalls(), "1u 2u ");
    one.OnEnable();  // moves the callback to the end of the list, although the component was not disabled before
    EXPECT_EQ(RunFrameAndGetCalls(), "2u 1u ");

    two.HasBeforeUpdate = true;
    two.Order = LoggingComponent::UpdateExecutionOrder::OnBeforeUpdate;
    EXPECT_EQ(RunFrameAndGetCalls(), "2u 1u ") << "the lists are chosen only when a component is enabled";
    DisableAndEnable(two);
    one.HasAfterUpdate = true;
    DisableAndEnable(one);
    EXPECT_EQ(RunFrameAndGetCalls(), "2b 2u 1u 1a ");

    two.HasBeforeUpdate = two.HasUpdate = false;
    two.SetEnabled(false);  // must also remove the callbacks whose flags were just cleared
    EXPECT_EQ(RunFrameAndGetCalls(), "1u 1a ");
    two.SetEnabled(true);
    EXPECT_EQ(RunFrameAndGetCalls(), "1u 1a ");
    Destroy(&one.GetSceneObject());
    RunFrameAndGetCalls();
    EXPECT_EQ(RunFrameAndGetCalls(), "");
}

TEST_F(FastUpdateTest, AnExceptionDoesNotStopOtherUpdates) {
    Add("1").Throws = true;
    Add("2");
    EXPECT_EQ(RunFrameAndGetCalls(), "1u 2u ");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(FastUpdateTest, UpdatesContinueAfterTheDispatcherWasDestroyed) {
    FastUpdate::RemoveOnUpdate({[] {}});
    EXPECT_FALSE(HasDispatcher()) << "no callback was added";
    Add("1");
    ASSERT_TRUE(HasDispatcher());
    DestroyNow(Scenes::FindObject("~FastUpdate"));
    EXPECT_EQ(RunFrameAndGetCalls(), "1u ");
    EXPECT_TRUE(HasDispatcher());
}

}  // namespace
