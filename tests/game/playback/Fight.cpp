#include "tests/game/playback/Fight.h"

#include "engine/core/Math.h"
#include "engine/render/Camera.h"
#include "engine/ui/Controls.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/controller/LevelController.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/weapons/ProjectileController.h"
#include "game/playback/weapons/ProjectilePools.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar;

static Characters::Hero::HeroCharacterController* MakeInactiveHero() {
    SceneObject& inactiveParent = SceneObject::Make("Inactive");  // keeps the hero inactive, because he has no path
    inactiveParent.SetActive(false);
    const auto heroObject = Instantiate(Content::Load<SceneObject>("Characters/Hero"), &inactiveParent.GetTransform());

    constexpr bool IncludesInactive = true;
    std::vector<Characters::Hero::HeroCharacterController*> heroes;
    heroObject->GetAllInTree(heroes, IncludesInactive);
    return heroes.front();
}

static void MakeLevel(Characters::Hero::HeroCharacterController* hero) {
    SceneObject& level = SceneObject::Make("Level");
    level.SetActive(false);  // so that the controller wakes up with all its fields
    auto& controller = level.Add<Gameplay::LevelController>();
    SetField(controller, "_Hero", Ref<Characters::Hero::HeroCharacterController>(hero));
    SetField(controller, "_LevelCamera", Ref<Camera>(&level.Add<Camera>()));
    SetField(controller, "_ScreenTapDetector", Ref<Level::ScreenTapDetector>(&level.Add<Level::ScreenTapDetector>()));
    SetField(controller, "_ButtonTapToPlay", Ref<Button>(&level.Add<Button>()));
    level.SetActive(true);
}

Fight::Fight() {
    SceneObject::Make("Game").Add<KelmarGame>();
    Manager = Orvik::Core::AGame::Service<Gameplay::GameplayManager>();
    Hero = MakeInactiveHero();
    Laser = &Hero->AimLaser();
    MakeLevel(Hero);

    Gameplay::GameState::SetState(Gameplay::GameState::Playing());
    Manager->SetIsGameplayInProgress(true);
    Pistol = Content::Load<Items::Weapons::WeaponDefinition>("Weapons/Pistol");
    World.RunFrame();
}

void Fight::Shoot(Vec3 position, int pierceCount) {
    using Items::Weapons::Runtime::ProjectilePools;
    auto& pool = Orvik::Core::AGame::Service<ProjectilePools>()->GetPoolByTemplate(Pistol->ProjectileTemplate());
    pool.SpawnProjectile(position - Vec3(3, 0, 0), Math::LookRotation({1, 0, 0})).Fire(Pistol, pierceCount, -1, true, {});
    World.RunFor(0.5);
}
