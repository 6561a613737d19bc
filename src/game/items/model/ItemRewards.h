#pragma once
#include "engine/core/TryOrLog.h"
#include "framework/core/AGame.h"
#include "framework/rewards/model/RewardClaimer.h"
#include "game/items/model/ItemsManager.h"

// Items as rewards. Claiming one gives the item to the player and makes it the active one of its kind.
namespace Kelmar::Items::_Common {

class ARewardInstanceWithRarity : public Orvik::Rewards::ARewardInstance {
public:
    static void Describe(Engine::TypeBuilder<ARewardInstanceWithRarity>& type) { type.Base<ARewardInstance>(); }
    virtual RewardRarity Rarity() const = 0;
};
class IItemRewardInstance {  // what analytics needs to know about an item reward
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
        const auto* withRarity = dynamic_cast<const IHasRarity*>(_ItemDef.Get());
        return withRarity ? withRarity->Rarity() : RewardRarity::Common;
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
        const TItem* item = ItemOf(reward);
        return item && !item->IsOwned();
    }
    bool TryClaim(Orvik::Rewards::IRewardInstance* reward) override {  // also succeeds if the player already owns the item
        TItem* item = ItemOf(reward);
        if (!item || reward->IsClaimed()) return false;
        const auto give = [&] {
            item->StateData().SetIsOwned(true);
            if (auto* manager = Orvik::Core::AGame::Service<AItemsManager<typename TItem::DefinitionType>>())
                manager->SetActiveItem(&item->Definition());
        };
        Engine::TryOrLog(give, &item->Definition());  // an error in a display must not keep the player from his other rewards
        reward->SetIsClaimed(true);
        return true;
    }

private:
    static TItem* ItemOf(Orvik::Rewards::IRewardInstance* reward) {
        const auto* typed = dynamic_cast<ItemRewardInstance<TItem>*>(reward);
        return typed ? ItemsCache<TItem>::Find(typed->ItemDef()) : nullptr;
    }
};

}  // namespace Kelmar::Items::_Common
