#pragma once
#include "framework/currency/pockets/CurrencyPocket.h"
#include "framework/data/ListFilterType.h"
#include "framework/data/RandomHelper.h"
#include "framework/rewards/model/RewardDefinitions.h"
#include "framework/rewards/model/RewardFilters.h"

// Rewards that give an amount of a currency, their definitions, and a filter for them.
namespace Orvik::Rewards::CurrencyRewards {
using CurrencySystem::ICurrencyAmount;
using CurrencySystem::IUpdateCurrencyDisplayValue;
using CurrencySystem::Definitions::ABaseCurrencyDefinition;

class ACurrencyRewardInstance : public ARewardInstance, public Comparing::IRewardComparable {
public:
    static void Describe(Engine::TypeBuilder<ACurrencyRewardInstance>& type);
    Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition() const { return currencyDefinition; }
    virtual ICurrencyAmount::Ptr CurrencyAmount() const = 0;
    // Ignores an amount whose number type (int or double) differs from that of the reward.
    virtual void SetCurrencyAmount(const ICurrencyAmount& amount) = 0;
    bool RewardEquals(const IRewardComparable& other) const override;

    // Updates the displayed balance after a silent claim (see WalletRewardClaimer). May be null.
    IUpdateCurrencyDisplayValue::Ptr UpdateCurrencyDisplayValue;

protected:
    Engine::Ref<ABaseCurrencyDefinition> currencyDefinition;
};
template <class T> class CurrencyRewardInstance : public ACurrencyRewardInstance {
public:
    using Amount = CurrencySystem::CurrencyAmountOf<T>;
    static void Describe(Engine::TypeBuilder<CurrencyRewardInstance>& type) {
        type.template Name<T>("Orvik.Rewards.CurrencyRewards.CurrencyRewardInstance")
            .template Base<ACurrencyRewardInstance>()
            .JsonName(std::same_as<T, int> ? "crcIRew" : "crcDRew")
            .template Field<&CurrencyRewardInstance::value>("value")
            .template Json<&CurrencyRewardInstance::value>("V");
    }
    CurrencyRewardInstance() = default;
    CurrencyRewardInstance(const Amount& amount) : CurrencyRewardInstance(amount.CurrencyDefinition(), amount.Value()) {}
    CurrencyRewardInstance(Engine::Ref<ABaseCurrencyDefinition> currency, T amount) : value(amount) { currencyDefinition = currency; }

    T Value() const { return value; }
    ICurrencyAmount::Ptr CurrencyAmount() const override { return std::make_shared<Amount>(currencyDefinition, value); }
    void SetCurrencyAmount(const ICurrencyAmount& amount) override {
        const auto* typedAmount = dynamic_cast<const Amount*>(&amount);
        if (!typedAmount) return;
        currencyDefinition = typedAmount->CurrencyDefinition();
        value = typedAmount->Value();
    }
    Ptr GetCopy() const override { return std::make_shared<CurrencyRewardInstance>(*this); }

private:
    T value{};
};
using CurrencyIntRewardInstance = CurrencyRewardInstance<int>;
using CurrencyDoubleRewardInstance = CurrencyRewardInstance<double>;

class ICurrencyRewardDefinition : public virtual Interface::IRandomRewardDefinition {
public:
    virtual Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition() const = 0;
};
class ACurrencyRewardDefinition : public ARandomRewardDefinition, public virtual ICurrencyRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<ACurrencyRewardDefinition>& type);
    Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition() const override { return _currencyDefinition; }
    // Returns the amount that represents the reward in comparisons and displays.
    virtual ICurrencyAmount::Ptr CompareCurrencyAmount() const = 0;

protected:
    Engine::Ref<ABaseCurrencyDefinition> _currencyDefinition;
};

template <class T> class CurrencyRewardDefinition : public ACurrencyRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardDefinition>& type) {
        type.Name(std::same_as<T, int> ? "Orvik.Rewards.CurrencyRewards.CurrencyIntRewardDefinition"
                                       : "Orvik.Rewards.CurrencyRewards.CurrencyDoubleRewardDefinition")
            .template Base<ACurrencyRewardDefinition>()
            .JsonName(std::same_as<T, int> ? "crcIRewDef" : "crcDRewDef")
            .template Field<&CurrencyRewardDefinition::_value>("_value")
            .template Json<&CurrencyRewardDefinition::_value>("V");
    }
    CurrencyRewardDefinition() = default;
    CurrencyRewardDefinition(Engine::Ref<ABaseCurrencyDefinition> currency, T value) : _value(value) { _currencyDefinition = currency; }
    T Value() const { return _value; }
    ICurrencyAmount::Ptr CompareCurrencyAmount() const override {
        return std::make_shared<CurrencySystem::CurrencyAmountOf<T>>(_currencyDefinition, _value);
    }

protected:
    IRewardInstance::Ptr GetRewardInstance() override { return std::make_shared<CurrencyRewardInstance<T>>(_currencyDefinition, _value); }

private:
    T _value{};
};
using CurrencyIntRewardDefinition = CurrencyRewardDefinition<int>;
using CurrencyDoubleRewardDefinition = CurrencyRewardDefinition<double>;

// Gives a random amount between Min and Max, multiplied by Factor.
template <class T> class RandomCurrencyRewardDefinition : public ACurrencyRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<RandomCurrencyRewardDefinition>& type) {
        type.Name(std::same_as<T, int> ? "Orvik.Rewards.CurrencyRewards.RandomCurrencyIntRewardDefinition"
                                       : "Orvik.Rewards.CurrencyRewards.RandomCurrencyDoubleRewardDefinition")
            .template Base<ACurrencyRewardDefinition>()
            .JsonName(std::same_as<T, int> ? "crcIRndRewDef" : "crcDRndRewDef")
            .template Field<&RandomCurrencyRewardDefinition::Min>("Min")
            .template Field<&RandomCurrencyRewardDefinition::Max>("Max")
            .template Field<&RandomCurrencyRewardDefinition::Factor>("Factor")
            .template Json<&RandomCurrencyRewardDefinition::Min>("Min")
            .template Json<&RandomCurrencyRewardDefinition::Max>("Max")
            .template Json<&RandomCurrencyRewardDefinition::Factor>("F");
    }
    RandomCurrencyRewardDefinition() = default;
    RandomCurrencyRewardDefinition(Engine::Ref<ABaseCurrencyDefinition> currency, T min, T max) : Min(min), Max(max) {
        _currencyDefinition = currency;
    }
    T GetMin() const { return MultiplyByFactor(Min); }
    T GetMax() const { return MultiplyByFactor(Max); }
    T GetFactor() const { return Factor; }
    // Returns Min and ignores Factor, so the player can receive a different amount.
    ICurrencyAmount::Ptr CompareCurrencyAmount() const override {
        return std::make_shared<CurrencySystem::CurrencyAmountOf<T>>(_currencyDefinition, Min);
    }

    T Min = 1, Max = 1, Factor = 1;

protected:
    IRewardInstance::Ptr GetRewardInstance() override {
        T amount;
        if constexpr (std::same_as<T, int>)
            amount = Utils::RandomHelper::RandomRangeInclusive(Min, Max);
        else
            amount = Min + (Max - Min) * static_cast<T>(Utils::RandomHelper::GlobalRng().NextFloat());
        return std::make_shared<CurrencyRewardInstance<T>>(_currencyDefinition, MultiplyByFactor(amount));
    }

private:
    T MultiplyByFactor(T amount) const {
        if constexpr (std::same_as<T, int>)
            return Utils::Operator::ToInt(std::int64_t(amount) * Factor);
        else
            return amount * Factor;
    }
};
using RandomCurrencyIntRewardDefinition = RandomCurrencyRewardDefinition<int>;
using RandomCurrencyDoubleRewardDefinition = RandomCurrencyRewardDefinition<double>;

// Gives an amount of one currency. The currency is chosen at random, in proportion to the weights.
class RandomMultiCurrencyRewardDefinition : public ABaseRandomAmountRewardDefinition {
public:
    struct WeightedDefinitions {
        static void Describe(Engine::TypeBuilder<WeightedDefinitions>& type);
        float Weight() const { return _weight; }
        Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition;
        float _weight = 1;
    };
    static void Describe(Engine::TypeBuilder<RandomMultiCurrencyRewardDefinition>& type);
    std::vector<WeightedDefinitions> CurrencyDefinitions;

protected:
    // Throws ArgumentRangeError if the chosen currency is null, or has neither int nor double amounts.
    IRewardInstance::Ptr GetRewardInstance() override;
};

class CurrencyRewardFilter : public Filters::IRewardFilter {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardFilter>& type);
    bool Evaluate(const IRewardInstance& reward) const override;  // returns false if the reward is not an ACurrencyRewardInstance

private:
    Utils::ListFilterType filterType = Utils::ListFilterType::Blacklist;
    std::vector<Engine::Ref<ABaseCurrencyDefinition>> currencyDefinitions;
};

}  // namespace Orvik::Rewards::CurrencyRewards
