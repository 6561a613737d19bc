#include <gtest/gtest.h>

#include <algorithm>

#include "engine/content/Content.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/core/game/KelmarGame.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/playback/weapons/WeaponController.h"
#include "tests/support/TapBot.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using Kelmar::Items::Weapons::WeaponDefinition;
using Kelmar::Items::Weapons::Runtime::WeaponController;

namespace {

struct AmmoDisplayTest : testing::Test {
    AmmoDisplayTest() {
        SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        SceneObject& canvas = SceneObject::Make("Canvas", {}, true);
        canvas.Add<Canvas>();
        Display = Instantiate(Content::Load<SceneObject>("Hud/Ammo"), Ref(&canvas.GetTransform()));

        std::vector<WeaponController*> weapons;
        Instantiate(Content::Load<SceneObject>("Characters/Hero"))->GetAllInTree(weapons);
        Weapon = weapons.front();
        World.RunFrame();
    }

    TestWorld World{TestWorld::Content::Shipped};
    SceneObject* Display = nullptr;
    WeaponController* Weapon = nullptr;
};

TEST_F(AmmoDisplayTest, DropsAnEmptyShellWhenTheNumberOfBulletsFalls) {
    std::vector<ParticleSystem*> particleSystems;
    Display->GetAllInTree(particleSystems);
    const auto isShells = [](const ParticleSystem* system) { return system->GetSceneObject().Name() == "Shells"; };
    const ParticleSystem& shells = **std::ranges::find_if(particleSystems, isShells);

    Weapon->Initialize(Content::Load<WeaponDefinition>("Weapons/Poppers"), {});
    const int largerCapacity = Weapon->MagazineCapacity();
    Weapon->Initialize(Content::Load<WeaponDefinition>("Weapons/Pistol"), {});
    ASSERT_LT(Weapon->MagazineCapacity(), largerCapacity);
    EXPECT_EQ(shells.Particles().size(), 1u) << "the number is compared with that of the previous weapon";

    Weapon->SetAmmoRemaining(Weapon->AmmoRemaining() - 1);
    EXPECT_EQ(shells.Particles().size(), 2u);
}

TEST_F(AmmoDisplayTest, AnEmptyMagazineIsRedAndSaysSo) {
    const Image& background = *TapBot::FindInTree(*Display, "Background")->Get<Image>();
    const auto isNoticeVisible = [this] { return TapBot::FindInTree(*Display, "Empty") != nullptr; };
    const Color red(1, 0, 0, 1);
    Weapon->Initialize(Content::Load<WeaponDefinition>("Weapons/Pistol"), {});
    Weapon->SetAmmoRemaining(1);
    EXPECT_NE(background.Color(), red);
    EXPECT_FALSE(isNoticeVisible());
    Weapon->SetAmmoRemaining(0);
    EXPECT_EQ(background.Color(), red);
    EXPECT_TRUE(isNoticeVisible());
    Weapon->Reload();
    EXPECT_NE(background.Color(), red);
    EXPECT_FALSE(isNoticeVisible());
}

}  // namespace
