#include "game/items/galleries/WeaponRewardDisplays.h"

#include "engine/text/Label.h"
#include "engine/ui/Image.h"
#include "game/items/galleries/WeaponModularDisplay.h"

using namespace Engine;
using Orvik::Rewards::IRewardInstance;

namespace Kelmar::Items::Weapons {

void View::WeaponSkinDisplay::Describe(TypeBuilder<WeaponSkinDisplay>& type) {
    type.Base<Component>()
        .Field<&WeaponSkinDisplay::_Image>("_Image")
        .Field<&WeaponSkinDisplay::_Placeholder>("_Placeholder")
        .Field<&WeaponSkinDisplay::_NameText>("_NameText");
}
void View::WeaponSkinDisplay::DisplaySkin(Ref<WeaponDefinition> weapon, Ref<WeaponSkins::WeaponSkinDefinition> skin) {
    ShowThumbnail(*this, weapon, skin);
    if (!_NameText) return;
    const std::string weaponName = weapon ? weapon->DisplayName().GetTranslation() : "";
    const std::string skinName = skin ? skin->DisplayName().GetTranslation() : "";
    _NameText->SetText(weaponName + "\n" + skinName);
}

void WeaponRewardInstanceDisplay::Describe(TypeBuilder<WeaponRewardInstanceDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>().Field<&WeaponRewardInstanceDisplay::_WeaponDisplay>("_WeaponDisplay");
}
bool WeaponRewardInstanceDisplay::CanDisplay(IRewardInstance& rewardInstance) const {
    return dynamic_cast<const WeaponRewardInstance*>(&rewardInstance) != nullptr;
}
void WeaponRewardInstanceDisplay::DisplayRewardInstance(IRewardInstance& rewardInstance) {
    const auto* reward = dynamic_cast<const WeaponRewardInstance*>(&rewardInstance);
    WeaponItem* weapon = reward ? _Common::ItemsCache<WeaponItem>::Find(reward->ItemDef()) : nullptr;
    if (weapon) _WeaponDisplay->LinkData(weapon);
}

void WeaponSkinRewardInstanceDisplay::Describe(TypeBuilder<WeaponSkinRewardInstanceDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>().Field<&WeaponSkinRewardInstanceDisplay::_WeaponSkinDisplay>("_WeaponSkinDisplay");
}
bool WeaponSkinRewardInstanceDisplay::CanDisplay(IRewardInstance& rewardInstance) const {
    return dynamic_cast<const WeaponSkinRewardInstance*>(&rewardInstance) != nullptr;
}
void WeaponSkinRewardInstanceDisplay::DisplayRewardInstance(IRewardInstance& rewardInstance) {
    const auto& reward = dynamic_cast<const WeaponSkinRewardInstance&>(rewardInstance);
    _WeaponSkinDisplay->DisplaySkin(reward.TargetWeapon(), reward.Skin());
}

}  // namespace Kelmar::Items::Weapons
