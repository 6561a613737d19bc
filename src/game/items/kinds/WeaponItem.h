#pragma once
#include "game/items/kinds/WeaponDefinition.h"
#include "game/items/kinds/WeaponStateData.h"
#include "game/items/model/ItemRewards.h"

namespace Kelmar::Items::Weapons {

class WeaponItem : public _Common::Item<WeaponDefinition, WeaponStateData> {
public:
    using Skin = WeaponStateData::Skin;
    static constexpr std::string_view RewardName = "WpnRew";
    using Item::Item;

    // Returns the skin that the player has chosen, or else the default skin.
    Skin ActiveSkin() const;
    void SetActiveSkin(Skin skin) { StateData().SetActiveSkin(skin); }  // null selects the default skin
    // Returns all skins that the player owns for this weapon, including the default skin.
    std::vector<Skin> OwnedSkins();
    bool IsSkinOwned(Skin skin) const { return skin == Definition().DefaultSkin() || StateData().IsSkinOwned(skin); }
    void SetSkinOwned(Skin skin, bool isOwned) { StateData().SetSkinOwned(skin, isOwned); }
    Engine::Signal<>& SignalActiveSkinChanged() { return StateData().SignalActiveSkinChanged; }
};

class WeaponItemsManager : public _Common::ItemsManager<WeaponItem> {
public:
    static void Describe(Engine::TypeBuilder<WeaponItemsManager>& type) { type.Base<ItemsManager>(); }
};
using WeaponRewardInstance = _Common::ItemRewardInstance<WeaponItem>;
using WeaponRewardClaimer = _Common::ItemRewardInstanceClaimer<WeaponItem>;

class WeaponSkinRewardInstance : public _Common::ARewardInstanceWithRarity,
                                 public _Common::IItemRewardInstance,
                                 public Orvik::Rewards::Comparing::IRewardComparable {
public:
    static void Describe(Engine::TypeBuilder<WeaponSkinRewardInstance>& type);
    WeaponSkinRewardInstance() = default;
    WeaponSkinRewardInstance(Engine::Ref<WeaponDefinition> targetWeapon, WeaponItem::Skin skin)
        : _TargetWeapon(targetWeapon), _Skin(skin) {}

    Engine::Ref<WeaponDefinition> TargetWeapon() const { return _TargetWeapon; }
    WeaponItem::Skin Skin() const { return _Skin; }
    std::string TargetWeaponID() const { return _TargetWeapon ? _TargetWeapon->SaveID() : ""; }
    std::string SkinID() const { return _Skin ? _Skin->SaveID() : ""; }
    std::string ItemID() const override { return TargetWeaponID() + "_" + SkinID(); }
    std::string ItemType() const override { return "weaponskin"; }
    _Common::RewardRarity Rarity() const override { return _TargetWeapon ? _TargetWeapon->Rarity() : _Common::RewardRarity::Common; }
    bool RewardEquals(const IRewardComparable& other) const override;
    Ptr GetCopy() const override { return std::make_shared<WeaponSkinRewardInstance>(*this); }

private:
    Engine::Ref<WeaponDefinition> _TargetWeapon;
    WeaponItem::Skin _Skin;
};
class WeaponSkinRewardClaimer : public Orvik::Rewards::IRewardClaimer {
public:
    bool IsFullyClaimable(Orvik::Rewards::IRewardInstance* reward) override;  // true if the player owns the weapon but not the skin
    bool TryClaim(Orvik::Rewards::IRewardInstance* reward) override;  // the player can also get a skin for a weapon that he does not own
};

}  // namespace Kelmar::Items::Weapons
