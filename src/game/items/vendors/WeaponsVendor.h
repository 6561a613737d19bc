#pragma once
#include <map>

#include "framework/core/ServiceBases.h"
#include "framework/rewards/model/RewardDefinitions.h"
#include "game/items/rewards/PurchasePrice.h"
#include "game/meta/kit/ModularWindow.h"

namespace Kelmar::Items::_Common {
class ItemCategory;
}
namespace Kelmar::Items::Weapons {
class WeaponCategory;
class WeaponItem;
}  // namespace Kelmar::Items::Weapons
namespace Kelmar::Rewards::PriceDisplays {
class PriceButton;
}
namespace Orvik::Rewards::Displays {
class RewardInstanceDisplayController;
}
namespace Orvik::StateControls::StateChange {
class MultiStatePresetBehaviour;
}

// The weapons dealer, a vendor whom the hero meets at the end of some levels. The dealer sells weapons that the player does not own yet, or
// other rewards.
namespace Kelmar::Rewards::WeaponsVendor {

struct WeaponsVendorOffer {
    std::shared_ptr<Orvik::Rewards::IRewardInstance> Reward;
    PurchasePrice::Ptr Price;
};
struct WeaponsVendorContext : virtual Engine::AnyObject {  // the offers of one visit
    std::vector<WeaponsVendorOffer> Offers;
    int PickOrder = 0;  // number of offers bought so far
};

class WeaponsVendorPool {  // the weapons that the dealer can still offer during this visit
public:
    using WeaponItem = Items::Weapons::WeaponItem;
    static WeaponsVendorPool CreateCandidatePool();
    // Removes a random weapon of the category from the pool and returns it. Returns null if no such weapon is left.
    WeaponItem* TryTakeRandomWeaponByCategory(const Items::_Common::ItemCategory* category);

private:
    std::map<const Items::_Common::ItemCategory*, std::vector<WeaponItem*>> _availableWeaponsByCategory;
};

class WeaponsVendorOfferGroupDefinition : public Engine::DataAsset {  // offers a random weapon from some categories
public:
    static void Describe(Engine::TypeBuilder<WeaponsVendorOfferGroupDefinition>& type);
    bool TryGenerateOffer(WeaponsVendorPool& pool, WeaponsVendorOffer& result) const;

private:
    std::vector<Engine::Ref<Items::Weapons::WeaponCategory>> _WeaponCategories;
    PurchasePrice::Ptr _Price;
};

// One place for an offer in the dealer's window. Each visit uses the next entry that can offer a weapon: first the entries of
// _Onboarding, then those of _RoundRobin again and again.
class WeaponsVendorOfferSlotDefinition : public Orvik::Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<WeaponsVendorOfferSlotDefinition>& type);
    int CurrentIndex() const;
    void SetCurrentIndex(int index) const;
    WeaponsVendorOffer GenerateOffer(WeaponsVendorPool& pool) const;

private:
    using Groups = std::vector<Engine::Ref<WeaponsVendorOfferGroupDefinition>>;
    const WeaponsVendorOfferGroupDefinition* GetGroupByIndex(int index) const;
    const WeaponsVendorOfferGroupDefinition* TakeNextGroup() const;  // increases CurrentIndex()
    WeaponsVendorOffer CreateFallbackOffer() const;

    Groups _Onboarding, _RoundRobin;
    std::shared_ptr<Orvik::Rewards::IRewardDefinition> _FallbackReward;  // offered if no entry can offer a weapon
    PurchasePrice::Ptr _FallbackPrice;
};

class WeaponsVendorManager : public Orvik::Core::AServiceManager<WeaponsVendorManager> {
public:
    static void Describe(Engine::TypeBuilder<WeaponsVendorManager>& type);
    // Opens the dealer's window if a level is being played and the dealer has an offer. Calls `onClosed` when the window has closed or
    // could not be opened.
    bool TryOpenWeaponsVendorWindow(Engine::Callback<void()> onClosed = {});
    // Creates the offers for one visit. Returns null if the dealer has nothing to offer.
    std::shared_ptr<WeaponsVendorContext> TryGenerateOffers() const;

private:
    void OpenWindow(const std::shared_ptr<WeaponsVendorContext>& context, const Engine::Callback<void()>& onClosed);

    std::vector<Engine::Ref<WeaponsVendorOfferSlotDefinition>> _OfferSlots;
    Engine::Ref<Orvik::View::Window::WindowDefinition> _WeaponsVendorWindowDefinition;
};

class WeaponsVendorOfferDisplay : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<WeaponsVendorOfferDisplay>& type);
    void LinkOffer(const WeaponsVendorOffer& offer, std::shared_ptr<WeaponsVendorContext> context);

protected:
    void OnShow() override;

private:
    void OnSuccess();

    Engine::Ref<Orvik::Rewards::Displays::RewardInstanceDisplayController> _RewardDisplay;
    Engine::Ref<PriceDisplays::PriceButton> purchaseButton;
    Engine::Ref<Orvik::StateControls::StateChange::MultiStatePresetBehaviour> rarityDisplay;
    WeaponsVendorOffer _linkedOffer;
    std::shared_ptr<WeaponsVendorContext> _linkedContext;
};

class WeaponsVendorDisplay : public AModularViewBehaviourOf<WeaponsVendorContext> {
public:
    static void Describe(Engine::TypeBuilder<WeaponsVendorDisplay>& type);

protected:
    using AModularViewBehaviourOf::InitializeWithContext;
    void InitializeWithContext(const ContextPtr& context) override;

private:
    std::vector<Engine::Ref<WeaponsVendorOfferDisplay>> offerViews;
};

}  // namespace Kelmar::Rewards::WeaponsVendor
