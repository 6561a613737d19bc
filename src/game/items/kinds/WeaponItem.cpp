#include "game/items/kinds/WeaponItem.h"

#include <algorithm>
#include <iterator>

#include "engine/core/TryOrLog.h"

using namespace Engine;
using Orvik::Rewards::IRewardInstance;

namespace Kelmar::Items::Weapons {

WeaponItem::Skin WeaponItem::ActiveSkin() const {
    const Skin chosen = StateData().ActiveSkin();
    return chosen && chosen->IsValid() ? chosen : Definition().DefaultSkin();
}
std::vector<WeaponItem::Skin> WeaponItem::OwnedSkins() {
    std::vector<Skin>& saved = StateData().OwnedSkins();
    if (const Skin defaultSkin = Definition().DefaultSkin(); defaultSkin && !StateData().IsSkinOwned(defaultSkin))
        saved.push_back(defaultSkin);
    std::vector<Skin> skins;
    std::ranges::copy_if(saved, std::back_inserter(skins), [](const Skin& skin) { return skin && skin->IsValid(); });
    return skins;
}

void WeaponSkinRewardInstance::Describe(TypeBuilder<WeaponSkinRewardInstance>& type) {
    type.Base<ARewardInstanceWithRarity>()
        .JsonName("WpnSkinRew")
        .Field<&WeaponSkinRewardInstance::_TargetWeapon>("_TargetWeapon")
        .Field<&WeaponSkinRewardInstance::_Skin>("_Skin")
        .Json<&WeaponSkinRewardInstance::_TargetWeapon>("wpn")
        .Json<&WeaponSkinRewardInstance::_Skin>("skin");
}
bool WeaponSkinRewardInstance::RewardEquals(const IRewardComparable& other) const {
    const auto* skinReward = dynamic_cast<const WeaponSkinRewardInstance*>(&other);
    return skinReward && skinReward->_TargetWeapon == _TargetWeapon && skinReward->_Skin == _Skin;
}

bool WeaponSkinRewardClaimer::IsFullyClaimable(IRewardInstance* reward) {
    const auto* skinReward = dynamic_cast<WeaponSkinRewardInstance*>(reward);
    const WeaponItem* weapon = skinReward ? _Common::ItemsCache<WeaponItem>::Find(skinReward->TargetWeapon()) : nullptr;
    return weapon && weapon->IsOwned() && !weapon->IsSkinOwned(skinReward->Skin());
}
bool WeaponSkinRewardClaimer::TryClaim(IRewardInstance* reward) {
    auto* skinReward = dynamic_cast<WeaponSkinRewardInstance*>(reward);
    const bool isClaimable = skinReward && !skinReward->IsClaimed();
    WeaponItem* weapon = isClaimable ? _Common::ItemsCache<WeaponItem>::Find(skinReward->TargetWeapon()) : nullptr;
    if (!weapon) return false;
    const auto give = [&] {
        weapon->SetSkinOwned(skinReward->Skin(), true);
        weapon->SetActiveSkin(skinReward->Skin());
        if (auto* manager = Orvik::Core::AGame::Service<_Common::AItemsManager<WeaponDefinition>>())
            manager->SetActiveItem(skinReward->TargetWeapon());
    };
    TryOrLog(give, skinReward->Skin());  // an error in a display must not keep the player from his other rewards
    skinReward->SetIsClaimed(true);
    return true;
}

}  // namespace Kelmar::Items::Weapons
