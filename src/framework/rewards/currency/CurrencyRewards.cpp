#include "framework/rewards/currency/CurrencyRewards.h"

#include "engine/core/Error.h"

using namespace Engine;

namespace Orvik::Rewards::CurrencyRewards {

void ACurrencyRewardInstance::Describe(TypeBuilder<ACurrencyRewardInstance>& type) {
    type.Base<ARewardInstance>()
        .Field<&ACurrencyRewardInstance::currencyDefinition>("currencyDefinition")
        .Json<&ACurrencyRewardInstance::currencyDefinition>("UID");
}
bool ACurrencyRewardInstance::RewardEquals(const IRewardComparable& other) const {
    const auto* otherReward = dynamic_cast<const ACurrencyRewardInstance*>(&other);
    if (!otherReward || currencyDefinition != otherReward->currencyDefinition) return false;
    return CurrencyAmount()->CompareTo(*otherReward->CurrencyAmount()) == 0;
}
void ACurrencyRewardDefinition::Describe(TypeBuilder<ACurrencyRewardDefinition>& type) {
    type.Base<ARandomRewardDefinition>()
        .Field<&ACurrencyRewardDefinition::_currencyDefinition>("_currencyDefinition")
        .Json<&ACurrencyRewardDefinition::_currencyDefinition>("UID");
}

void RandomMultiCurrencyRewardDefinition::WeightedDefinitions::Describe(TypeBuilder<WeightedDefinitions>& type) {
    type.Field<&WeightedDefinitions::CurrencyDefinition>("CurrencyDefinition")
        .Field<&WeightedDefinitions::_weight>("_weight")
        .Json<&WeightedDefinitions::CurrencyDefinition>("C")
        .Json<&WeightedDefinitions::_weight>("W");
}
void RandomMultiCurrencyRewardDefinition::Describe(TypeBuilder<RandomMultiCurrencyRewardDefinition>& type) {
    type.Base<ABaseRandomAmountRewardDefinition>()
        .JsonName("RndMultiCrcRewDef")
        .Field<&RandomMultiCurrencyRewardDefinition::CurrencyDefinitions>("CurrencyDefinitions")
        .Json<&RandomMultiCurrencyRewardDefinition::CurrencyDefinitions>("CrcDef");
}
IRewardInstance::Ptr RandomMultiCurrencyRewardDefinition::GetRewardInstance() {
    const int amount = GetAmount();
    if (amount < 0) return nullptr;
    const Ref<ABaseCurrencyDefinition> currency = Utils::RandomHelper::RandomWeightedItem(CurrencyDefinitions).CurrencyDefinition;
    if (Cast<CurrencySystem::Definitions::ACurrencyDefinition<double>>(currency.Get()))
        return std::make_shared<CurrencyDoubleRewardInstance>(currency, amount);
    if (Cast<CurrencySystem::Definitions::ACurrencyDefinition<int>>(currency.Get()))
        return std::make_shared<CurrencyIntRewardInstance>(currency, amount);
    throw ArgumentRangeError("pickedDefinition", currency);
}

void CurrencyRewardFilter::Describe(TypeBuilder<CurrencyRewardFilter>& type) {
    type.Base<IRewardFilter>()
        .Field<&CurrencyRewardFilter::filterType>("filterType")
        .Field<&CurrencyRewardFilter::currencyDefinitions>("currencyDefinitions");
}
bool CurrencyRewardFilter::Evaluate(const IRewardInstance& reward) const {
    const auto* currencyReward = dynamic_cast<const ACurrencyRewardInstance*>(&reward);
    return currencyReward && Utils::Accepts(filterType, currencyDefinitions, currencyReward->CurrencyDefinition());
}

}  // namespace Orvik::Rewards::CurrencyRewards
