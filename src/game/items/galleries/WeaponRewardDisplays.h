#pragma once
#include "framework/rewards/display/RewardDisplay.h"
#include "game/items/galleries/WeaponThumbnailDisplay.h"

namespace Engine {
class RichTextLabel;
}

namespace Kelmar::Items::Weapons {
namespace View {
class WeaponModularDisplay;

class WeaponSkinDisplay : public Engine::Component, public AWeaponThumbnailDisplay {
public:
    static void Describe(Engine::TypeBuilder<WeaponSkinDisplay>& type);
    void DisplaySkin(Engine::Ref<WeaponDefinition> weapon, Engine::Ref<WeaponSkins::WeaponSkinDefinition> skin);

private:
    Engine::Ref<Engine::RichTextLabel> _NameText;  // optional; shows the names of the weapon and the skin
};

}  // namespace View

class WeaponRewardInstanceDisplay : public Orvik::Rewards::Displays::ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<WeaponRewardInstanceDisplay>& type);
    bool CanDisplay(Orvik::Rewards::IRewardInstance& rewardInstance) const override;
    void DisplayRewardInstance(Orvik::Rewards::IRewardInstance& rewardInstance) override;

private:
    Engine::Ref<View::WeaponModularDisplay> _WeaponDisplay;
};

class WeaponSkinRewardInstanceDisplay : public Orvik::Rewards::Displays::ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<WeaponSkinRewardInstanceDisplay>& type);
    bool CanDisplay(Orvik::Rewards::IRewardInstance& rewardInstance) const override;
    void DisplayRewardInstance(Orvik::Rewards::IRewardInstance& rewardInstance) override;

private:
    Engine::Ref<View::WeaponSkinDisplay> _WeaponSkinDisplay;
};

}  // namespace Kelmar::Items::Weapons
