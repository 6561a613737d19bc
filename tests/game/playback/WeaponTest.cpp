#include "engine/core/Time.h"
#include "engine/physics/BoxCollider.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/characters/EnemyCharacterController.h"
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
        KelmarGame::EventAggregator().Register<Runtime::EventBulletFired>([this](const Runtime::EventBulletFired&) { ++Bullets; });
        Laser->SetOpacity(1);
        World.RunFrame();
    }
    void Tap() {
        Laser->UpdateRaycast();
        Weapon->OnScreenTapInputReceived();
    }

    WeaponDefinition* Definition;
    WeaponController* Weapon;
    int Bullets = 0;
};

}  // namespace

// One interval of 10 ms after a tap, the next one waits for the end of a second interval; who comes while one waits is lost.
TEST_F(WeaponTest, TapsAreLimited) {
    const struct {
        std::vector<int> Taps;  // milliseconds
        std::vector<int> Bursts;
    } cases[] = {{{0, 5}, {0, 20}}, {{0, 5, 8}, {0, 20}}, {{0, 5, 12}, {0, 12, 20}}, {{0, 10}, {0, 10}}};
    for (const auto& each : cases) {
        World.RunFor(0.1);
        Weapon->Reload();
        std::vector<int> bursts;
        for (int now = 0, ammo = Weapon->AmmoRemaining(); now < 40; ++now) {
            if (std::ranges::count(each.Taps, now)) Tap();
            if (std::exchange(ammo, Weapon->AmmoRemaining()) != ammo) bursts.push_back(now);
            World.RunFrame(0.001);
        }
        EXPECT_EQ(bursts, each.Bursts);
    }
}

TEST_F(WeaponTest, ABurstCostsOneBulletAndFollowsScaledTime) {
    SetField(*Definition, "bulletsPerBurst", 3);
    int empty = 0;
    WeaponController::OnShootEmpty().AddListener([&] { ++empty; });
    Weapon->SetAmmoRemaining(1);
    Tap();
    EXPECT_EQ(Weapon->AmmoRemaining(), 0);
    EXPECT_EQ(Bullets, 0);
    Time::SetScale(0);
    World.RunFor(0.1);
    EXPECT_EQ(Bullets, 0);
    Time::SetScale(0.1f);
    World.RunFor(0.2);
    EXPECT_EQ(Bullets, 2);
    World.RunFor(0.2);
    EXPECT_EQ(Bullets, 3);

    Tap();
    World.RunFor(0.1);
    EXPECT_EQ(Bullets, 3);
    EXPECT_EQ(empty, 1);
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

TEST_F(WeaponTest, AShotClaimsAsManyAsItGoesThrough) {
    const struct {
        int Pierce;
        float Wall;  // where it stands
        std::vector<bool> Marked;
    } cases[] = {{1, 15, {true, false, false}}, {0, 15, {true, false, false}}, {2, 15, {true, true, false}}, {9, 7, {true, true, false}}};
    std::vector<DummyTarget*> targets;
    for (const float x : {3.f, 5.f, 10.f}) targets.push_back(&AddDummy("At" + std::to_string(x), {x, 1.3f}));
    for (const auto& each : cases) {
        SetField(*Definition, "pierceCount", each.Pierce);
        for (DummyTarget* target : targets) target->IsMarked = false;
        BoxCollider& wall = AddWall("Wall", {each.Wall, 1.3f}, {0.5f, 2});
        Tap();
        World.RunFrame();  // the projectile itself claims from its second frame on
        std::vector<bool> marked;
        for (const DummyTarget* target : targets) marked.push_back(target->IsMarked);
        EXPECT_EQ(marked, each.Marked) << each.Pierce;
        DestroyNow(Ref<Object>(&wall.GetSceneObject()));
        World.RunFor(1);
    }
    EXPECT_GT(targets[0]->Hits, 0);
}

// The shot may arrive after their point of failure.
TEST_F(WeaponTest, AShotAtACrateClaimsWhoStandsBelow) {
    AddTarget("Floor", {8, -4}, {40, 1}, "Ground");
    auto& crate = Put<DroppablePropController>("Props/Crate", {8, 1.3f, 0});
    const auto below = [&] { return &Put<EnemyCharacterController>("Characters/Enemy", {8, -3.5f, 0}); };
    EnemyCharacterController* enemy = below();
    DummyTarget& behind = AddDummy("Behind", {11, 1.3f});
    Tap();
    World.RunFrame();
    EXPECT_TRUE(enemy->IsMarkedForDeath());
    EXPECT_FALSE(behind.IsMarked) << "the crate costs the shot its only pierce";
    EXPECT_FALSE(crate.IsUsed());
    World.RunFor(1);
    EXPECT_TRUE(crate.IsUsed());
    enemy = below();
    EXPECT_FALSE(crate.TryMarkForDeath());
    EXPECT_FALSE(enemy->IsMarkedForDeath()) << "it has fallen";
}

TEST_F(WeaponTest, TheMagazineKeepsItsPlaceWhenItIsReloadedInItsShake) {
    const Transform& panel =
        Instantiate(Ref(&Content::Load<SceneObject>("Hud/Ammo")->GetTransform().Child(0).GetSceneObject()))->GetTransform();
    World.RunFrame();
    Weapon->Initialize(Ref<WeaponDefinition>(Definition), {});
    const Vec3 place = panel.LocalPosition();
    Weapon->SetAmmoRemaining(0);
    Tap();
    World.RunFor(0.07);
    EXPECT_NE(panel.LocalPosition(), place);
    Weapon->Reload();
    World.RunFor(1);
    EXPECT_EQ(panel.LocalPosition(), place);
}
