#include <gtest/gtest.h>

#include <algorithm>

#include "engine/content/Content.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "framework/core/game/KelmarGame.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/playback/weapons/WeaponController.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using Kelmar::Items::Weapons::WeaponDefinition;
using Kelmar::Items::Weapons::Runtime::WeaponController;

TEST(AmmoDisplay, DropsAnEmptyShellForAShotButNotForASmallerMagazine) {
    TestWorld world{TestWorld::Content::Shipped};
    SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
    SceneObject& canvas = SceneObject::Make("Canvas", {}, true);
    canvas.Add<Canvas>();
    std::vector<ParticleSystem*> particleSystems;
    Instantiate(Content::Load<SceneObject>("Hud/Ammo"), Ref(&canvas.GetTransform()))->GetAllInTree(particleSystems);
    const auto isShells = [](const ParticleSystem* system) { return system->GetSceneObject().Name() == "Shells"; };
    const ParticleSystem& shells = **std::ranges::find_if(particleSystems, isShells);

    std::vector<WeaponController*> weapons;
    Instantiate(Content::Load<SceneObject>("Characters/Hero"))->GetAllInTree(weapons);
    WeaponController& weapon = *weapons.front();
    world.RunFrame();

    weapon.Initialize(Content::Load<WeaponDefinition>("Weapons/Poppers"), {});
    const int largerCapacity = weapon.MagazineCapacity();
    weapon.Initialize(Content::Load<WeaponDefinition>("Weapons/Pistol"), {});
    ASSERT_LT(weapon.MagazineCapacity(), largerCapacity);
    EXPECT_EQ(shells.Particles().size(), 0u);

    weapon.SetAmmoRemaining(weapon.AmmoRemaining() - 1);
    EXPECT_EQ(shells.Particles().size(), 1u);
}
