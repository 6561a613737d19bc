#include "framework/rewards/offers/Offers.h"

#include "framework/rewards/currency/CurrencyRewards.h"

using namespace Engine;

namespace Orvik::Offers {

// Replaces a missing price by an amount of 0.
static PricePtr& GetOrCreatePrice(PricePtr& price) {
    if (!price) price = std::make_shared<CurrencyAmountInt>();
    return price;
}

void OfferInstance::Describe(TypeBuilder<OfferInstance>& type) {
    type.Base<IRewardInstance>()
        .Field<&OfferInstance::_offerID>("_offerID")
        .Field<&OfferInstance::_rewardInstance>("_rewardInstance")
        .Json<&OfferInstance::_offerID>("ID")
        .Json<&OfferInstance::_rewardInstance>("rewInst");
}
void OfferInstance::SetIsClaimed(bool isClaimed) {
    if (_rewardInstance) _rewardInstance->SetIsClaimed(isClaimed);
}
IRewardInstance::Ptr OfferInstance::GetCopy() const { return CopyWith(_rewardInstance ? _rewardInstance->GetCopy() : nullptr); }
std::shared_ptr<OfferInstance> OfferInstance::CopyWith(IRewardInstance::Ptr reward) const {
    return std::make_shared<OfferInstance>(_offerID, std::move(reward));
}

void VirtualCurrencyOfferInstance::Describe(TypeBuilder<VirtualCurrencyOfferInstance>& type) {
    type.Base<OfferInstance>().Field<&VirtualCurrencyOfferInstance::Price>("Price").Json<&VirtualCurrencyOfferInstance::Price>("Price");
}
PricePtr VirtualCurrencyOfferInstance::GetPrice() { return GetOrCreatePrice(Price); }
std::shared_ptr<OfferInstance> VirtualCurrencyOfferInstance::CopyWith(IRewardInstance::Ptr reward) const {
    return std::make_shared<VirtualCurrencyOfferInstance>(OfferID(), std::move(reward), Price);
}

namespace Definitions {

void AOfferDefinition::Describe(TypeBuilder<AOfferDefinition>& type) {
    type.Base<IRewardDefinition>()
        .Field<&AOfferDefinition::_offerID>("_offerID")
        .Field<&AOfferDefinition::_rewardDefinition>("_rewardDefinition")
        .Json<&AOfferDefinition::_offerID>("ID")
        .Json<&AOfferDefinition::_rewardDefinition>("RewDef");
}
std::shared_ptr<IOfferInstance> AOfferDefinition::CreateOfferInstance(bool noConditionalCheck) {
    return CreateInstance(_rewardDefinition ? _rewardDefinition->CreateReward(noConditionalCheck) : nullptr);
}
std::shared_ptr<IOfferInstance> AOfferDefinition::TryCreateOfferInstance() {
    IRewardInstance::Ptr reward = _rewardDefinition ? _rewardDefinition->TryCreateReward() : nullptr;
    return reward ? CreateInstance(std::move(reward)) : nullptr;
}
std::shared_ptr<IOfferInstance> AOfferDefinition::CreateInstance(IRewardInstance::Ptr reward) {
    return std::make_shared<OfferInstance>(_offerID, std::move(reward));
}
ICurrencyAmount::Ptr AOfferDefinition::TryGetRewardWithDefinition(Ref<ABaseCurrencyDefinition> targetCurrency) const {
    using Rewards::CurrencyRewards::ACurrencyRewardDefinition;
    if (!_rewardDefinition) return nullptr;
    const int maxDepth = 1;  // also searches the rewards directly inside a multi reward
    for (const auto* definition :
         Rewards::RewardDefinitionUtils::RewardDefinitionType<ACurrencyRewardDefinition>(*_rewardDefinition, maxDepth))
        if (definition->CurrencyDefinition() == targetCurrency) return definition->CompareCurrencyAmount();
    return nullptr;
}

void VirtualCurrencyOfferDefinition::Describe(TypeBuilder<VirtualCurrencyOfferDefinition>& type) {
    type.Base<AVirtualCurrencyOfferDefinition>()
        .Field<&VirtualCurrencyOfferDefinition::Price>("Price")
        .Json<&VirtualCurrencyOfferDefinition::Price>("Price");
}
PricePtr VirtualCurrencyOfferDefinition::GetPrice() { return GetOrCreatePrice(Price); }
std::shared_ptr<IOfferInstance> VirtualCurrencyOfferDefinition::CreateInstance(IRewardInstance::Ptr reward) {
    return std::make_shared<VirtualCurrencyOfferInstance>(OfferID(), std::move(reward), GetPrice());
}

}  // namespace Definitions
}  // namespace Orvik::Offers
