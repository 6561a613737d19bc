#pragma once
#include "framework/currency/pockets/CurrencyPocket.h"
#include "framework/data/ListFilterType.h"
#include "framework/data/RandomHelper.h"
#include "framework/rewards/model/RewardDefinitions.h"
#include "framework/rewards/model/RewardFilters.h"

// Rewards that give an amount of a currency.
namespace Orvik::Rewards::CurrencyRewards {
using CurrencySystem::ICurrencyAmount;
using CurrencySystem::IUpdateCurrencyDisplayValue;
using CurrencySystem::Definitions::ABaseCurrencyDefinition;

class ACurrencyRewardInstance : public ARewardInstance, public Comparing::IRewardComparable {
public:
    static void Describe(Engine::TypeBuilder<ACurrencyRewardInstance>& type);
    Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition() const { return currencyDefinition; }
    virtual ICurrencyAmount::Ptr CurrencyAmount() const = 0;
    virtual void SetCurrencyAmount(const ICurrencyAmount& amount) = 0;  // ignored if `amount` has another number type
    bool RewardEquals(const IRewardComparable& other) const override;

    IUpdateCurrencyDisplayValue::Ptr UpdateCurrencyDisplayValue;  // the pending display update after a silent claim, else null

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
        if (const auto* typed = dynamic_cast<const Amount*>(&amount)) {
            currencyDefinition = typed->CurrencyDefinition();
            value = typed->Value();
        }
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
    // Returns the amount to compare with what the player needs; for random amounts the minimum.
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

template <class T> class RandomCurrencyRewardDefinition : public ACurrencyRewardDefinition {  // from Min to Max, times Factor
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
    T GetMin() const { return TimesFactor(Min); }
    T GetMax() const { return TimesFactor(Max); }
    T GetFactor() const { return Factor; }
    ICurrencyAmount::Ptr CompareCurrencyAmount() const override {  // without the factor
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
        return std::make_shared<CurrencyRewardInstance<T>>(_currencyDefinition, TimesFactor(amount));
    }

private:
    T TimesFactor(T amount) const {
        if constexpr (std::same_as<T, int>)
            return Utils::Operator::ToInt(std::int64_t(amount) * Factor);
        else
            return amount * Factor;
    }
};
using RandomCurrencyIntRewardDefinition = RandomCurrencyRewardDefinition<int>;
using RandomCurrencyDoubleRewardDefinition = RandomCurrencyRewardDefinition<double>;

// Gives the whole amount in one currency, which is drawn by weight.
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
    IRewardInstance::Ptr GetRewardInstance() override;  // throws ArgumentRangeError if CurrencyDefinitions is empty
};

class CurrencyRewardFilter : public Filters::IRewardFilter {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardFilter>& type);
    bool Evaluate(const IRewardInstance& reward) const override;  // returns false for other kinds of rewards

private:
    Utils::ListFilterType filterType = Utils::ListFilterType::Blacklist;
    std::vector<Engine::Ref<ABaseCurrencyDefinition>> currencyDefinitions;
};

}  // namespace Orvik::Rewards::CurrencyRewards
