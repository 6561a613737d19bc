#include "game/items/kinds/WeaponItem.h"

#include <algorithm>
#include <iterator>

#include "engine/core/TryOrLog.h"

using namespace Engine;
using Orvik::Rewards::IRewardInstance;

namespace Kelmar::Items::Weapons {

WeaponItem::Skin WeaponItem::ActiveSkin() const {
    const Skin savedSkin = StateData().ActiveSkin();
    return savedSkin && savedSkin->IsValid() ? savedSkin : Definition().DefaultSkin();
}
std::vector<WeaponItem::Skin> WeaponItem::OwnedSkins() {
    std::vector<Skin>& savedSkins = StateData().OwnedSkins();
    const Skin defaultSkin = Definition().DefaultSkin();
    if (defaultSkin && !StateData().IsSkinOwned(defaultSkin)) savedSkins.push_back(defaultSkin);

    std::vector<Skin> existingSkins;
    std::ranges::copy_if(savedSkins, std::back_inserter(existingSkins), [](const Skin& skin) { return skin && skin->IsValid(); });
    return existingSkins;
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
    if (!skinReward) return false;
    const WeaponItem* weapon = _Common::ItemsCache<WeaponItem>::Find(skinReward->TargetWeapon());
    return weapon && weapon->IsOwned() && !weapon->IsSkinOwned(skinReward->Skin());
}
static void GiveSkin(WeaponItem& weapon, const WeaponSkinRewardInstance& reward) {
    weapon.SetSkinOwned(reward.Skin(), true);
    weapon.SetActiveSkin(reward.Skin());
    if (auto* manager = Orvik::Core::AGame::Service<_Common::AItemsManager<WeaponDefinition>>())
        manager->SetActiveItem(reward.TargetWeapon());
}
bool WeaponSkinRewardClaimer::TryClaim(IRewardInstance* reward) {
    auto* skinReward = dynamic_cast<WeaponSkinRewardInstance*>(reward);
    if (!skinReward || skinReward->IsClaimed()) return false;
    WeaponItem* weapon = _Common::ItemsCache<WeaponItem>::Find(skinReward->TargetWeapon());
    if (!weapon) return false;

    // If a listener throws an error, log it. The player already owns the skin, so mark the reward as claimed.
    TryOrLog([&] { GiveSkin(*weapon, *skinReward); }, /*context=*/skinReward->Skin());
    skinReward->SetIsClaimed(true);
    return true;
}

}  // namespace Kelmar::Items::Weapons
