#pragma once
#include "engine/core/TryOrLog.h"
#include "framework/core/AGame.h"
#include "framework/rewards/model/RewardClaimer.h"
#include "game/items/model/ItemsManager.h"

// Rewards that give the player an item and make this item active.
namespace Kelmar::Items::_Common {

class ARewardInstanceWithRarity : public Orvik::Rewards::ARewardInstance {
public:
    static void Describe(Engine::TypeBuilder<ARewardInstanceWithRarity>& type) { type.Base<ARewardInstance>(); }
    virtual RewardRarity Rarity() const = 0;
};
class IItemRewardInstance {  // a reward with an item or a weapon skin
public:
    virtual ~IItemRewardInstance() = default;
    virtual std::string ItemID() const = 0;
    virtual std::string ItemType() const = 0;
};

template <class TItem> class ItemRewardInstance : public ARewardInstanceWithRarity,
                                                  public IItemRewardInstance,
                                                  public Orvik::Rewards::Comparing::IRewardComparable {
public:
    using Definition = typename TItem::DefinitionType;

    static void Describe(Engine::TypeBuilder<ItemRewardInstance>& type) {
        type.template Name<TItem>("Kelmar.Items._Common.ItemRewardInstance")
            .template Base<ARewardInstanceWithRarity>()
            .JsonName(TItem::RewardName)
            .template Field<&ItemRewardInstance::_ItemDef>("_ItemDef")
            .template Json<&ItemRewardInstance::_ItemDef>("itm");
    }
    ItemRewardInstance() = default;
    explicit ItemRewardInstance(Engine::Ref<Definition> itemDef) : _ItemDef(itemDef) {}

    Engine::Ref<Definition> ItemDef() const { return _ItemDef; }
    RewardRarity Rarity() const override {
        const auto* definitionWithRarity = dynamic_cast<const IHasRarity*>(_ItemDef.Get());
        return definitionWithRarity ? definitionWithRarity->Rarity() : RewardRarity::Common;
    }
    std::string ItemID() const override { return _ItemDef->SaveID(); }
    std::string ItemType() const override { return _ItemDef->ItemTypeIDForAnalytics(); }
    bool RewardEquals(const IRewardComparable& other) const override {
        const auto* itemReward = dynamic_cast<const ItemRewardInstance*>(&other);
        return itemReward && itemReward->_ItemDef == _ItemDef;
    }
    Ptr GetCopy() const override { return std::make_shared<ItemRewardInstance>(*this); }

private:
    Engine::Ref<Definition> _ItemDef;
};

template <class TItem> class ItemRewardInstanceClaimer : public Orvik::Rewards::IRewardClaimer {
public:
    bool IsFullyClaimable(Orvik::Rewards::IRewardInstance* reward) override {
        const TItem* item = FindItem(reward);
        return item && !item->IsOwned();
    }
    bool TryClaim(Orvik::Rewards::IRewardInstance* reward) override {  // also succeeds if the player already owns the item
        TItem* item = FindItem(reward);
        if (!item || reward->IsClaimed()) return false;

        const auto giveItem = [&] {
            item->StateData().SetIsOwned(true);
            if (auto* manager = Orvik::Core::AGame::Service<AItemsManager<typename TItem::DefinitionType>>())
                manager->SetActiveItem(&item->Definition());
        };
        // If a listener throws an error, log it. The player already owns the item, so mark the reward as claimed.
        Engine::TryOrLog(giveItem, &item->Definition());
        reward->SetIsClaimed(true);
        return true;
    }

private:
    static TItem* FindItem(Orvik::Rewards::IRewardInstance* reward) {
        const auto* itemReward = dynamic_cast<ItemRewardInstance<TItem>*>(reward);
        return itemReward ? ItemsCache<TItem>::Find(itemReward->ItemDef()) : nullptr;
    }
};

}  // namespace Kelmar::Items::_Common
