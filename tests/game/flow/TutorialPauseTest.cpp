#include <gtest/gtest.h>

#include <optional>

#include "engine/content/Content.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "game/flow/time/TutorialPauseEvents.h"
#include "game/playback/characters/BonusDrone.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Entities::TimeScale::TutorialPauseEvents;
using Kelmar::BaseNonPlayerCharacterController;
using Kelmar::Level::LevelSegment;

namespace {

// The segment begins at second 10 and takes four seconds. The tutorial pause slows time down to a tenth. It ends with the segment, or when
// the player shoots the target.
struct TutorialPauseTest : testing::Test {
    TutorialPauseTest() {
        Target.GetTransform().SetPosition({3, 1, 0});
        SetField(*Definition, "_Term", LocalizedString{.Term = "Shoot!"});
        SetField(*Definition, "_DisplayTemplate", Content::Load<TutorialPauseEventDisplay>("Hud/TutorialHint"));
        SetField(*Definition, "_PositionOrigin", Ref<Transform>(&Target.GetTransform()));
        SetField(*Definition, "_PositionOffset", Vec3(1, 2, 0));
        SetField(*Definition, "_TimeScale", 0.1f);
        SetField(*Definition, "_Task", std::shared_ptr<ATutorialPauseTask>(Task));
        SetField(*Task, "_CharacterToShoot", Ref<BaseNonPlayerCharacterController>(&Target));
    }
    static LevelSegment Segment() { return {{}, {}, 10, {.LinearPhase = {8, 4}}}; }

    TestWorld World{TestWorld::Content::Shipped};
    Kelmar::BonusDrone& Target = SceneObject::Make("Target").Add<Kelmar::BonusDrone>();
    std::shared_ptr<TutorialPauseTaskShootAtCharacter> Task = std::make_shared<TutorialPauseTaskShootAtCharacter>();
    std::shared_ptr<TutorialPauseEvent> Definition = std::make_shared<TutorialPauseEvent>();
};

}  // namespace

TEST_F(TutorialPauseTest, SlowsTimeDownAndShowsARisingHint) {
    ASSERT_TRUE(Definition->IsValid());
    {
        TutorialPauseEventInstance event(Definition, Segment());
        const struct {
            float Time, Scale;
            bool IsActive;
        } cases[] = {{10, 1, true},        {11, 0.55f, true}, {12, 0.1f, true}, {13, 0.1f, true},
                     {13.5f, 0.55f, true}, {14, 1, true},     {14.1f, 1, false}};
        for (const auto& testCase : cases) {
            event.UpdateState(testCase.Time);
            EXPECT_NEAR(event.CurrentTimeScale(), testCase.Scale, 1e-3) << testCase.Time;
            EXPECT_EQ(event.IsActive(), testCase.IsActive) << testCase.Time;
        }
        event.UpdateState(11);
        const auto* hint = Scenes::FindFirst<TutorialPauseEventDisplay>();
        EXPECT_LT(glm::distance(hint->GetTransform().Position(), Vec3(4, 8, 0)), 1e-3);
        EXPECT_NEAR(hint->GetTransform().Child(0).Get<CanvasGroup>()->Alpha(), 0.5f, 1e-3);
    }
    World.RunFrame();
    EXPECT_EQ(Scenes::FindFirst<TutorialPauseEventDisplay>(), nullptr);
}

TEST_F(TutorialPauseTest, CompletingTheTaskEndsTheSlowMotion) {
    int completedCount = 0;
    Task->SignalOnCompleted.AddListener([&] { ++completedCount; });
    TutorialPauseEventInstance event(Definition, Segment());
    event.UpdateState(11);
    Target.MarkForDeath();
    EXPECT_EQ(completedCount, 1);
    event.UpdateState(11);
    EXPECT_FALSE(event.IsActive());
    event.UpdateState(11.5f);
    EXPECT_NEAR(event.CurrentTimeScale(), 0.55f, 1e-3);
    event.UpdateState(12);
    EXPECT_EQ(event.CurrentTimeScale(), 1);
    EXPECT_FALSE(Definition->IsValid()) << "a completed tutorial pause does not start again";
}

TEST_F(TutorialPauseTest, TheHintHasOneSizeOnTheScreenAndIsNeverCutOff) {
    Camera& camera = SceneObject::Make("Camera").Add<Camera>();
    SetField(camera, "_IsMain", true);
    TutorialPauseEventInstance event(Definition, Segment());
    const auto cornerOnScreen = [&](float x, float y) {
        const Transform& card = Scenes::FindFirst<TutorialPauseEventDisplay>()->GetTransform().Child(0);
        const Vec2 size = static_cast<const RectTransform&>(card).Size();
        return Vec2(camera.WorldToViewport(card.PointToWorld({x * size.x, y * size.y, 0})));
    };
    std::optional<Vec2> firstSize;
    for (const Vec3& cameraPosition : {Vec3(3, 1, -10), Vec3(-2, 4, -30), Vec3(12, 0, -18)}) {
        camera.GetTransform().SetPosition(cameraPosition);
        event.UpdateState(12);
        const Vec2 lowerLeft = cornerOnScreen(-0.5f, -0.5f), upperRight = cornerOnScreen(0.5f, 0.5f);
        EXPECT_TRUE(lowerLeft.x > 0 && lowerLeft.y > 0 && upperRight.x < 1 && upperRight.y < 1) << cameraPosition.x;
        const Vec2 size = upperRight - lowerLeft;
        if (!firstSize) firstSize = size;
        EXPECT_NEAR(size.x, firstSize->x, 1e-3);
        EXPECT_NEAR(size.y, firstSize->y, 1e-3);
    }
}

TEST_F(TutorialPauseTest, NeverStopsTimeCompletely) {
    SetField(*Definition, "_TimeScale", 0.0f);
    TutorialPauseEventInstance event(Definition, Segment());
    event.UpdateState(12);
    EXPECT_FLOAT_EQ(event.CurrentTimeScale(), 0.05f);
}
