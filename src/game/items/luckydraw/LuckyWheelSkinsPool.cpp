#include "framework/core/GlobalData.h"
#include "framework/data/RandomHelper.h"
#include "game/items/kinds/WeaponItem.h"
#include "game/items/luckydraw/LuckyWheel.h"

using namespace Engine;
using Kelmar::Items::Weapons::WeaponItem;
using Orvik::Utils::RandomHelper;

namespace Kelmar::Rewards::WeaponSkinsLuckyWheel {
namespace {

struct SkinInfo {
    WeaponItem::Skin Skin;
    std::vector<WeaponItem*> AvailableForWeapons;  // the player's weapons that can still get this skin
    std::vector<WeaponItem*> Used;                 // weapons for which the wheel already contains this skin

    // Creates a reward with the skin for a random weapon. Prefers weapons that are not in Used.
    IRewardInstance::Ptr TakeInstance() {
        WeaponItem* weapon = RandomHelper::RandomItem(AvailableForWeapons.empty() ? Used : AvailableForWeapons);
        const bool isFirstUse = std::erase(AvailableForWeapons, weapon) > 0;
        if (isFirstUse) Used.push_back(weapon);
        return std::make_shared<Items::Weapons::WeaponSkinRewardInstance>(&weapon->Definition(), Skin);
    }
};

std::vector<WeaponItem*> FindWeaponsWithoutSkin(const std::vector<WeaponItem*>& weapons, const WeaponItem::Skin& skin) {
    std::vector<WeaponItem*> weaponsWithoutSkin;
    for (WeaponItem* weapon : weapons)
        if (!weapon->IsSkinOwned(skin)) weaponsWithoutSkin.push_back(weapon);
    return weaponsWithoutSkin;
}

// Returns all skins that at least one weapon of the player does not have yet.
std::vector<SkinInfo> FindUnownedSkins() {
    std::vector<WeaponItem*> ownedWeapons = Items::_Common::ItemsCache<WeaponItem>::GetAllItems();
    std::erase_if(ownedWeapons, [](const WeaponItem* weapon) { return !weapon->IsOwned(); });

    std::vector<SkinInfo> unownedSkins;
    const auto* allSkins = Orvik::Data::GlobalData::Get<Items::Weapons::WeaponSkins::WeaponSkinDefinitionsTranslator>();
    if (!allSkins) return unownedSkins;

    for (const WeaponItem::Skin& skin : allSkins->Definitions()) {
        std::vector<WeaponItem*> weaponsWithoutSkin = FindWeaponsWithoutSkin(ownedWeapons, skin);
        if (!weaponsWithoutSkin.empty()) unownedSkins.push_back({skin, std::move(weaponsWithoutSkin), /*Used=*/{}});
    }
    return unownedSkins;
}

// Returns the reward of a random definition that has one, or an EmptyRewardInstance if no definition has a reward.
IRewardInstance::Ptr CreateFallbackReward(std::vector<IRewardDefinition::Ptr> definitions) {
    RandomHelper::ShuffleList(definitions);
    for (const IRewardDefinition::Ptr& definition : definitions) {
        IRewardInstance::Ptr reward = definition ? definition->TryCreateReward() : nullptr;
        if (reward) return reward;
    }
    return std::make_shared<Orvik::Rewards::EmptyRewardInstance>();
}

}  // namespace

std::vector<IRewardInstance::Ptr> WeaponSkinsPool::Build(int numRewards, const std::vector<IRewardDefinition::Ptr>& fallbackRewards) {
    std::vector<SkinInfo> unownedSkins = FindUnownedSkins();
    RandomHelper::ShuffleList(unownedSkins);

    std::vector<IRewardInstance::Ptr> rewards(static_cast<std::size_t>(numRewards));
    if (unownedSkins.empty()) {
        for (IRewardInstance::Ptr& reward : rewards) reward = CreateFallbackReward(fallbackRewards);
        return rewards;
    }

    // If there are too few skins, repeat them, for other weapons if possible.
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        SkinInfo& skin = unownedSkins[i % unownedSkins.size()];
        rewards[i] = skin.TakeInstance();
    }
    return rewards;
}

}  // namespace Kelmar::Rewards::WeaponSkinsLuckyWheel
