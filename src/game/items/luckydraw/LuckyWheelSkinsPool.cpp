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
    std::vector<WeaponItem*> AvailableForWeapons;  // owned weapons that lack this skin and do not have it on the wheel yet
    std::vector<WeaponItem*> Used;                 // owned weapons that lack this skin, but have it on the wheel

    IRewardInstance::Ptr TakeInstance() {
        WeaponItem* weapon = RandomHelper::RandomItem(AvailableForWeapons.empty() ? Used : AvailableForWeapons);
        if (std::erase(AvailableForWeapons, weapon) > 0) Used.push_back(weapon);
        return std::make_shared<Items::Weapons::WeaponSkinRewardInstance>(&weapon->Definition(), Skin);
    }
};

std::vector<SkinInfo> FindMissingSkins() {
    std::vector<WeaponItem*> owned = Items::_Common::ItemsCache<WeaponItem>::GetAllItems();
    std::erase_if(owned, [](const WeaponItem* weapon) { return !weapon->IsOwned(); });
    std::vector<SkinInfo> infos;
    const auto* skins = Orvik::Data::GlobalData::Get<Items::Weapons::WeaponSkins::WeaponSkinDefinitionsTranslator>();
    if (!skins) return infos;
    for (const WeaponItem::Skin& skin : skins->Definitions()) {
        SkinInfo info{skin, owned, {}};
        std::erase_if(info.AvailableForWeapons, [&](const WeaponItem* weapon) { return weapon->IsSkinOwned(skin); });
        if (!info.AvailableForWeapons.empty()) infos.push_back(std::move(info));
    }
    return infos;
}

// Tries all definitions in random order: the player pays for the spin and should not win an empty reward.
IRewardInstance::Ptr CreateFallbackReward(std::vector<IRewardDefinition::Ptr> definitions) {
    RandomHelper::ShuffleList(definitions);
    for (const auto& definition : definitions)
        if (IRewardInstance::Ptr reward = definition ? definition->TryCreateReward() : nullptr) return reward;
    return std::make_shared<Orvik::Rewards::EmptyRewardInstance>();
}

}  // namespace

std::vector<IRewardInstance::Ptr> WeaponSkinsPool::Build(int numRewards, const std::vector<IRewardDefinition::Ptr>& fallbackRewards) {
    std::vector<SkinInfo> infos = FindMissingSkins();
    RandomHelper::ShuffleList(infos);
    std::vector<IRewardInstance::Ptr> rewards;
    for (std::size_t i = 0; i < static_cast<std::size_t>(numRewards); ++i) {
        if (infos.empty())
            rewards.push_back(CreateFallbackReward(fallbackRewards));
        else
            rewards.push_back(infos[i % infos.size()].TakeInstance());
    }
    return rewards;
}

}  // namespace Kelmar::Rewards::WeaponSkinsLuckyWheel
