#include "game/meta/hud/BossFight.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Canvas.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/meta/kit/messages/Messages.h"
#include "game/playback/characters/BossCharacterController.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;

TEST(BossFight, TheWarningAndTheHealthBarDisappearWithTheLevel) {
    TestWorld world(TestWorld::Content::Shipped);
    SceneObject::Make("Game").Add<KelmarGame>();
    auto& gameplay = SceneObject::Make("Gameplay").Add<Gameplay::GameplayManager>();
    const Transform& banner = Instantiate(Content::Load<SceneObject>("Hud/AlertBanner"))->GetTransform().Child(0);
    const auto& healthBar = *Instantiate(Content::Load<SceneObject>("Hud/BossFight"))->GetTransform().Child(0).Get<CanvasGroup>();
    SceneObject& bossObject = SceneObject::Make("Boss");
    bossObject.SetActive(false);
    auto& boss = bossObject.Add<BossCharacterController>();

    const auto startBossFight = [&] {
        gameplay.SignalBossSpawned.Dispatch(boss);
        KelmarGame::EventAggregator().Trigger(Events::EventBossFightStarted());
        world.RunFor(1.5);
        EXPECT_NEAR(banner.LocalScale().x, 1, 0.01);
    };
    startBossFight();
    gameplay.SignalLevelWillTerminate.Dispatch();
    world.RunFor(1);
    EXPECT_EQ(banner.LocalScale().x, 0);

    startBossFight();
    world.RunFor(2.1);
    EXPECT_EQ(banner.LocalScale().x, 0) << "the warning disappears after a while";
    EXPECT_EQ(healthBar.Alpha(), 0);
    world.RunFor(1.3);
    EXPECT_EQ(healthBar.Alpha(), 1);
    gameplay.SignalLevelWillTerminate.Dispatch();
    world.RunFor(1.1);
    EXPECT_EQ(healthBar.Alpha(), 0);
}
