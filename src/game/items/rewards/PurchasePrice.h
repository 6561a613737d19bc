#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/currency/definitions/CurrencyAmount.h"
#include "framework/saving/SavedDefinition.h"

// What the player pays for something: an amount of money, an amount that increases with each purchase, or watching a video.
namespace Kelmar::Rewards {
using Orvik::CurrencySystem::ICurrencyAmount;

class APurchasePriceVirtualCurrency;

class PurchasePrice {
public:
    using Ptr = std::shared_ptr<PurchasePrice>;
    static void Describe(Engine::TypeBuilder<PurchasePrice>&) {}
    static std::shared_ptr<APurchasePriceVirtualCurrency> VirtualCurrency(const ICurrencyAmount& amount);
    static Ptr SingleRewardedVideo(std::string analyticsPlacementID);

    virtual ~PurchasePrice() = default;
    virtual std::string ButtonTypeID() const = 0;  // selects how a PriceButton looks
    virtual std::string PriceTypeForAnalytics() const = 0;
    virtual int PriceAmountForAnalytics() const = 0;
    virtual void OnSpent() {}  // called by PriceButton after the player has paid with a currency
};

class APurchasePriceVirtualCurrency : public PurchasePrice {
public:
    static void Describe(Engine::TypeBuilder<APurchasePriceVirtualCurrency>& type) { type.Base<PurchasePrice>(); }
    virtual ICurrencyAmount::Ptr Price() const = 0;
    std::string ButtonTypeID() const override { return "VirtualCurrency"; }
    std::string PriceTypeForAnalytics() const override;
    int PriceAmountForAnalytics() const override;  // returns 0 if the amount is not an integer
};
class PurchasePriceVirtualCurrency : public APurchasePriceVirtualCurrency {
public:
    static void Describe(Engine::TypeBuilder<PurchasePriceVirtualCurrency>& type);
    PurchasePriceVirtualCurrency() = default;
    explicit PurchasePriceVirtualCurrency(const ICurrencyAmount& amount) : _Price(amount.Copy()) {}
    ICurrencyAmount::Ptr Price() const override { return _Price; }
    void OverridePrice(const ICurrencyAmount& amount) { _Price = amount.Copy(); }

private:
    ICurrencyAmount::Ptr _Price = std::make_shared<Orvik::CurrencySystem::CurrencyAmountInt>();
};

// A price that increases with each purchase. The level of the price is the number of purchases so far.
class IncrementalPrice : public Orvik::Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<IncrementalPrice>& type);
    int CurrentLevel() const;
    void LevelUp();
    // The first levels use the onboarding prices. From then on, the price rises by _Increment with each level.
    int GetPriceValueAtLevel(int level) const;
    ICurrencyAmount::Ptr GetCurrentPrice() const;

private:
    Engine::Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition> _Currency;
    std::vector<int> _OnboardingPrices;
    int _Increment = 0;
};
class IncrementalPricesTranslator : public Orvik::Saving::DefinitionTranslation::ADefinitionsTranslator<IncrementalPrice> {
public:
    static void Describe(Engine::TypeBuilder<IncrementalPricesTranslator>& type) { type.Base<ADefinitionsTranslator>(); }
};
class PurchasePriceVirtualCurrencyIncremental : public APurchasePriceVirtualCurrency {
public:
    static void Describe(Engine::TypeBuilder<PurchasePriceVirtualCurrencyIncremental>& type);
    ICurrencyAmount::Ptr Price() const override { return _IncrementalPrice->GetCurrentPrice(); }
    void OnSpent() override { _IncrementalPrice->LevelUp(); }

private:
    Engine::Ref<IncrementalPrice> _IncrementalPrice;
};

class PurchasePriceSingleRewardedVideo : public PurchasePrice {
public:
    static void Describe(Engine::TypeBuilder<PurchasePriceSingleRewardedVideo>& type);
    PurchasePriceSingleRewardedVideo() = default;
    explicit PurchasePriceSingleRewardedVideo(std::string analyticsPlacementID) : _AnalyticsPlacementID(std::move(analyticsPlacementID)) {}
    const std::string& AnalyticsPlacementID() const { return _AnalyticsPlacementID; }
    std::string ButtonTypeID() const override { return "RewardedVideo"; }
    std::string PriceTypeForAnalytics() const override { return ButtonTypeID(); }
    int PriceAmountForAnalytics() const override { return 1; }

private:
    std::string _AnalyticsPlacementID;
};

}  // namespace Kelmar::Rewards
