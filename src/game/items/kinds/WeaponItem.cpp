#include "game/items/kinds/WeaponItem.h"

#include <algorithm>
#include <iterator>

#include "engine/core/Guarded.h"

using namespace Engine;
using Orvik::Rewards::IRewardInstance;

namespace Kelmar::Items::Weapons {

WeaponItem::Skin WeaponItem::ActiveSkin() const {
    const Skin chosen = StateData().ActiveSkin();
    return chosen && chosen->IsValid() ? chosen : Definition().DefaultSkin();
}
std::vector<WeaponItem::Skin> WeaponItem::OwnedSkins() {
    std::vector<Skin>& saved = StateData().OwnedSkins();
    if (const Skin own = Definition().DefaultSkin(); own && !StateData().IsSkinOwned(own)) saved.push_back(own);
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
    const auto* same = dynamic_cast<const WeaponSkinRewardInstance*>(&other);
    return same && same->_TargetWeapon == _TargetWeapon && same->_Skin == _Skin;
}

bool WeaponSkinRewardClaimer::IsFullyClaimable(IRewardInstance* reward) {
    const auto* skin = dynamic_cast<WeaponSkinRewardInstance*>(reward);
    const WeaponItem* weapon = skin ? _Common::ItemsCache<WeaponItem>::Find(skin->TargetWeapon()) : nullptr;
    return weapon && weapon->IsOwned() && !weapon->IsSkinOwned(skin->Skin());
}
bool WeaponSkinRewardClaimer::TryClaim(IRewardInstance* reward) {
    auto* skin = dynamic_cast<WeaponSkinRewardInstance*>(reward);
    WeaponItem* weapon = skin && !skin->IsClaimed() ? _Common::ItemsCache<WeaponItem>::Find(skin->TargetWeapon()) : nullptr;
    if (!weapon) return false;
    const auto give = [&] {
        weapon->SetSkinOwned(skin->Skin(), true);
        weapon->SetActiveSkin(skin->Skin());
        if (auto* manager = Orvik::Core::AGame::Service<_Common::AItemsManager<WeaponDefinition>>())
            manager->SetActiveItem(skin->TargetWeapon());
    };
    Guarded(give, skin->Skin());  // as for whole items
    skin->SetIsClaimed(true);
    return true;
}

}  // namespace Kelmar::Items::Weapons
