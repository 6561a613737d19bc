#include "engine/core/Time.h"
#include "engine/render/Renderer.h"
#include "game/items/visuals/WeaponDisplay.h"
#include "game/items/visuals/WeaponVisual.h"
#include "game/playback/characters/AttachmentPointsMapping.h"
#include "game/utils/SignalHolder.h"
#include "tests/game/items/ItemsWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Items::Weapons;
using Kelmar::Items::_Common::ItemsCache;
using Kelmar::Utils::SignalHolder;

namespace {

struct WeaponDisplayTest : ItemsWorld {
    WeaponDisplayTest() {
        SetField(Display, "_AttachmentPointsMapping", Ref(&Rig));
        for (const char* hand : {"Right", "Left"})
            Content::Load<SignalHolder>("Hero/Shot" + std::string(hand))->AddListener([this, hand] {
                ShotHands += std::string(hand) + " ";
            });
    }
    std::vector<MeshRenderer*> VisibleRenderers() const {
        std::vector<MeshRenderer*> renderers;
        Rig.GetSceneObject().GetAllInTree(renderers);
        return renderers;
    }

    AttachmentPointsMapping& Rig = *Instantiate(Content::Load<AttachmentPointsMapping>("Bodies/Hero"));
    WeaponDisplay& Display = SceneObject::Make("Weapon", &Rig.GetTransform()).Add<WeaponDisplay>();
    std::string ShotHands;
};

}  // namespace

TEST_F(WeaponDisplayTest, BothHandsHoldAWeaponAndShootInTurn) {
    WeaponItem& poppers = Weapon("Poppers");
    Display.PlayShootAnim(&Rig.GetTransform());
    Display.LinkItem(&poppers);
    ASSERT_EQ(VisibleRenderers().size(), 2u);
    EXPECT_EQ(VisibleRenderers()[0]->Material(), poppers.Definition().DefaultSkin()->Material());
    for (int shot = 0; shot < 3; ++shot) Display.PlayShootAnim(&Rig.GetTransform());
    EXPECT_EQ(ShotHands, "Right Left Right ");

    const auto gold = Content::Load<WeaponSkins::WeaponSkinDefinition>("Weapons/Skins/Gold");
    poppers.SetActiveSkin(gold);
    EXPECT_EQ(VisibleRenderers()[1]->Material(), gold->Material());

    Display.LinkItem(&Weapon("Pistol"));
    World->RunFrame();
    ASSERT_EQ(VisibleRenderers().size(), 1u);
    Display.PlayShootAnim(&Rig.GetTransform());
    EXPECT_EQ(ShotHands, "Right Left Right Right ") << "a one-handed weapon always shoots from the right hand";
}

TEST_F(WeaponDisplayTest, TheRecoilAnimationIgnoresTheTimeScale) {
    Display.LinkItem(&Weapon("Pistol"));
    const Transform& weaponTransform = VisibleRenderers()[0]->GetTransform();
    constexpr float Squash = 0.5f;
    SetField(*weaponTransform.Parent()->Get<WeaponVisual>(), "squashAnim", Squash);
    World->RunFrame();
    const Vec3 usualScale = weaponTransform.LocalScale();
    Time::SetScale(0);
    Display.PlayShootAnim(&Rig.GetTransform());
    World->RunFor(0.15);
    EXPECT_NEAR(weaponTransform.LocalScale().y, usualScale.y / Squash, 0.01f);
    EXPECT_NEAR(weaponTransform.LocalScale().z, usualScale.z * Squash, 0.01f);
    World->RunFor(0.2);
    EXPECT_EQ(weaponTransform.LocalScale(), usualScale);
}
