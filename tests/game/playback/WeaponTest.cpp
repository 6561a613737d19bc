#include "engine/core/Time.h"
#include "engine/physics/BoxCollider.h"
#include "engine/render/Ribbon.h"
#include "engine/render/SkinnedRenderer.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/props/IndirectKillProps.h"
#include "game/playback/weapons/WeaponController.h"
#include "tests/game/playback/Fight.h"
#include "tests/game/playback/Targets.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Items::Weapons;
using Runtime::WeaponController;

namespace {

struct WeaponTest : Fight {
    WeaponTest() {
        RegisterType<DummyTarget>();
        Definition = &Content::MakeCopy(*Pistol);
        auto& active = Content::Make<WeaponDefinitionVariable>();
        active.SetValue(Ref<WeaponDefinition>(Definition));
        Weapon = &SceneObject::Make("Weapon").Add<WeaponController>();
        SetField(*Weapon, "aimLaser", Ref<Aiming::AimLaser>(Laser));
        SetField(*Weapon, "activeWeapon", Ref<WeaponDefinitionVariable>(&active));
        KelmarGame::EventAggregator().Register<Runtime::EventBulletFired>([this](const Runtime::EventBulletFired&) { ++BulletCount; });
        Laser->SetOpacity(1);
        World.RunFrame();
    }
    void Tap() {
        Laser->UpdateRaycast();
        Weapon->OnScreenTapInputReceived();
    }
    Color LaserColor(int pierceCount) {
        Laser->UpdateRaycast();
        Laser->UpdateColor(pierceCount);
        std::vector<LineRenderer*> lines;
        Laser->GetSceneObject().GetAllInTree(lines, /*includeInactive=*/true);
        return lines.at(0)->StartColor();
    }

    WeaponDefinition* Definition;
    WeaponController* Weapon;
    int BulletCount = 0;
};

}  // namespace

// A tap within 10 ms after a burst is delayed until 20 ms after that burst. Further taps within the 10 ms are ignored.
TEST_F(WeaponTest, TheFireRateIsLimited) {
    const struct {
        std::vector<int> TapTimes, BurstTimes;  // in milliseconds
    } cases[] = {{{0, 5}, {0, 20}}, {{0, 5, 8}, {0, 20}}, {{0, 5, 12}, {0, 12, 20}}, {{0, 10}, {0, 10}}};
    for (const auto& testCase : cases) {
        World.RunFor(0.1);
        Weapon->Reload();
        int previousAmmo = Weapon->AmmoRemaining();
        std::vector<int> burstTimes;
        for (int milliseconds = 0; milliseconds < 40; ++milliseconds) {
            if (std::ranges::count(testCase.TapTimes, milliseconds) > 0) Tap();
            if (Weapon->AmmoRemaining() != previousAmmo) burstTimes.push_back(milliseconds);
            previousAmmo = Weapon->AmmoRemaining();
            World.RunFrame(0.001);
        }
        EXPECT_EQ(burstTimes, testCase.BurstTimes);
    }
}

TEST_F(WeaponTest, ABurstCostsOneBulletAndFollowsScaledTime) {
    SetField(*Definition, "bulletsPerBurst", 3);
    int emptyShotCount = 0;
    WeaponController::OnShootEmpty().AddListener([&] { ++emptyShotCount; });
    Weapon->SetAmmoRemaining(1);
    Tap();
    EXPECT_EQ(Weapon->AmmoRemaining(), 0);
    EXPECT_EQ(BulletCount, 0);
    Time::SetScale(0);
    World.RunFor(0.1);
    EXPECT_EQ(BulletCount, 0);
    Time::SetScale(0.1f);
    World.RunFor(0.2);
    EXPECT_EQ(BulletCount, 2);
    World.RunFor(0.2);
    EXPECT_EQ(BulletCount, 3);

    Tap();
    World.RunFor(0.1);
    EXPECT_EQ(BulletCount, 3);
    EXPECT_EQ(emptyShotCount, 1);
    Weapon->Reload();
    EXPECT_EQ(Weapon->AmmoRemaining(), 6);
    Laser->SetOpacity(0);
    Tap();
    EXPECT_EQ(Weapon->AmmoRemaining(), 6);
    Laser->SetOpacity(1);
    Manager->SetIsGameplayInProgress(false);
    Tap();
    EXPECT_EQ(Weapon->AmmoRemaining(), 6);
}

TEST_F(WeaponTest, AShotMarksAsManyTargetsAsItCanPierce) {
    const struct {
        int PierceCount;
        float WallX;
        std::vector<bool> AreTargetsMarked;
    } cases[] = {{1, 15, {true, false, false}}, {0, 15, {true, false, false}}, {2, 15, {true, true, false}}, {9, 7, {true, true, false}}};
    std::vector<DummyTarget*> targets;
    for (const float x : {3.f, 5.f, 10.f}) targets.push_back(&AddDummy("At" + std::to_string(x), {x, 1.3f}));
    for (const auto& testCase : cases) {
        SetField(*Definition, "pierceCount", testCase.PierceCount);
        for (DummyTarget* target : targets) target->IsMarked = false;
        BoxCollider& wall = AddWall("Wall", {testCase.WallX, 1.3f}, {0.5f, 2});
        Tap();
        World.RunFrame();  // the projectile itself marks targets only from its second frame on
        std::vector<bool> areTargetsMarked;
        for (const DummyTarget* target : targets) areTargetsMarked.push_back(target->IsMarked);
        EXPECT_EQ(areTargetsMarked, testCase.AreTargetsMarked) << testCase.PierceCount;
        DestroyNow(Ref<Object>(&wall.GetSceneObject()));
        World.RunFor(1);
    }
    EXPECT_GT(targets[0]->HitCount, 0);
}

// The enemy below must be marked for death immediately, not only when the crate hits him.
TEST_F(WeaponTest, AShotAtACrateMarksTheEnemyBelow) {
    AddTarget("Floor", {8, -4}, {40, 1}, "Ground");
    auto& crate = Spawn<DroppablePropController>("Props/Crate", {8, 1.3f, 0});
    const auto spawnEnemyBelow = [&] { return &Spawn<EnemyCharacterController>("Characters/Enemy", {8, -3.5f, 0}); };
    EnemyCharacterController* enemy = spawnEnemyBelow();
    DummyTarget& behind = AddDummy("Behind", {11, 1.3f});
    Tap();
    World.RunFrame();
    EXPECT_TRUE(enemy->IsMarkedForDeath());
    EXPECT_FALSE(behind.IsMarked) << "hitting the crate uses up the pierce count";
    EXPECT_FALSE(crate.IsUsed());
    World.RunFor(1);
    EXPECT_TRUE(crate.IsUsed());
    enemy = spawnEnemyBelow();
    EXPECT_FALSE(crate.TryMarkForDeath());
    EXPECT_FALSE(enemy->IsMarkedForDeath()) << "a crate that has fallen cannot kill anybody";
}

TEST_F(WeaponTest, AReloadDuringItsShakeAnimationRestoresTheAmmoPanel) {
    constexpr int PanelIndex = 1;  // the first child is the shade behind the panel
    const Transform& panelTemplate = Content::Load<SceneObject>("Hud/Ammo")->GetTransform().Child(PanelIndex);
    const Transform& panel = Instantiate(Ref(&panelTemplate.GetSceneObject()))->GetTransform();
    World.RunFrame();
    Weapon->Initialize(Ref<WeaponDefinition>(Definition), {});
    const Vec3 restPosition = panel.LocalPosition();
    Weapon->SetAmmoRemaining(0);
    Tap();
    World.RunFor(0.07);
    EXPECT_NE(panel.LocalPosition(), restPosition);
    Weapon->Reload();
    World.RunFor(1);
    EXPECT_EQ(panel.LocalPosition(), restPosition);
}

TEST_F(WeaponTest, TheColorOfTheLaserTellsWhomAShotWouldHit) {
    const Color usual = LaserColor(1);

    auto& enemy = Spawn<EnemyCharacterController>("Characters/Enemy", {5, 0, 0});
    auto& hostage = Spawn<HostageCharacterController>("Characters/Hostage", {8, 0, 0});
    EXPECT_EQ(LaserColor(1), usual) << "shots fly through sleeping characters";
    enemy.WakeUp();
    hostage.WakeUp();
    const Color hitsEnemy = LaserColor(1), hitsHostage = LaserColor(2);
    EXPECT_NE(hitsEnemy, usual);
    EXPECT_NE(hitsHostage, usual);
    EXPECT_NE(hitsHostage, hitsEnemy);
    enemy.Die();
    EXPECT_EQ(LaserColor(1), hitsHostage);
    hostage.Die();
    EXPECT_EQ(LaserColor(1), usual);

    // The laser passes above the second enemy and touches only the barrel beside him.
    Spawn<EnemyCharacterController>("Characters/Enemy", {5, -1.5f, 0}).WakeUp();
    EXPECT_EQ(LaserColor(1), usual);
    Spawn<Kelmar::Entities::Props::ExplosivePropController>("Props/Barrel", {4, 0.8f, 0});
    EXPECT_EQ(LaserColor(1), hitsEnemy);

    // The cast lists the head of the third enemy first, but the shot hits the barrel in front of him, next to a hostage.
    Spawn<EnemyCharacterController>("Characters/Enemy", {8, -0.2f, 0}).WakeUp();
    Spawn<HostageCharacterController>("Characters/Hostage", {3.5f, -1.5f, 0}).WakeUp();
    EXPECT_EQ(LaserColor(1), hitsHostage);
}

TEST_F(WeaponTest, TheLaserDoesNotWarnOfAHostageBehindABarrelThatStopsTheShot) {
    constexpr int pierceCount = 2;
    const Color usual = LaserColor(pierceCount);
    Spawn<HostageCharacterController>("Characters/Hostage", {14, 0, 0}).WakeUp();
    EXPECT_NE(LaserColor(pierceCount), usual);
    Spawn<Kelmar::Entities::Props::ExplosivePropController>("Props/Barrel", {4, 0.8f, 0});
    EXPECT_EQ(LaserColor(pierceCount), usual);
}

TEST_F(WeaponTest, ALineSurroundsWhomAShotWouldHitWhileTheLaserIsVisible) {
    auto& enemy = Spawn<EnemyCharacterController>("Characters/Enemy", {5, 0, 0});
    auto& hostage = Spawn<HostageCharacterController>("Characters/Hostage", {8, 0, 0});
    enemy.WakeUp();
    hostage.WakeUp();
    const auto hasWideLine = [](const Component& character) {
        std::vector<SkinnedRenderer*> bodies;
        character.GetSceneObject().GetAllInTree(bodies);
        return bodies.at(0)->HaloRim().a == 255;
    };
    const auto whoHasWideLine = [&](int pierceCount) {
        Laser->UpdateRaycast();
        Laser->UpdateColor(pierceCount);
        return std::pair(hasWideLine(enemy), hasWideLine(hostage));
    };
    EXPECT_EQ(whoHasWideLine(1), std::pair(true, false));
    EXPECT_EQ(whoHasWideLine(2), std::pair(false, true)) << "the laser is blue and warns of the hostage";
    EXPECT_EQ(whoHasWideLine(0), std::pair(false, false)) << "the weapon is empty";
    Laser->SetOpacity(0);
    EXPECT_FALSE(hasWideLine(hostage));
}
