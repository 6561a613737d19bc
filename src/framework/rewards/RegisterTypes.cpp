#include "framework/RegisterFramework.h"
#include "framework/rewards/currency/CurrencyRewardClaimers.h"
#include "framework/rewards/display/CurrencyRewardDisplays.h"
#include "framework/rewards/display/MultiRewardInstanceDisplay.h"
#include "framework/rewards/display/ProbabilityDisplays.h"
#include "framework/rewards/display/RewardDisplaysPool.h"
#include "framework/rewards/offers/OfferGenerators.h"
#include "framework/rewards/offers/RewardDivider.h"
#include "framework/rewards/offers/SpecialOfferViews.h"

using namespace Engine;

namespace Orvik {

void RegisterRewardTypes() {
    using namespace Rewards;
    RegisterType<MultiRewardInstance>();
    RegisterType<EmptyRewardInstance>();
    RegisterType<MultiRewardDefinition>();
    RegisterType<Filters::RewardFilterDefinition>();
    RegisterType<Filters::RewardFilterDefinitionHolder>();
    RegisterType<Filters::MultiRewardFilter>();
    using namespace Rewards::CurrencyRewards;
    RegisterType<CurrencyIntRewardInstance>();
    RegisterType<CurrencyDoubleRewardInstance>();
    RegisterType<CurrencyIntRewardDefinition>();
    RegisterType<CurrencyDoubleRewardDefinition>();
    RegisterType<RandomCurrencyIntRewardDefinition>();
    RegisterType<RandomCurrencyDoubleRewardDefinition>();
    RegisterType<RandomMultiCurrencyRewardDefinition>();
    RegisterType<CurrencyRewardFilter>();
    RegisterType<GlobalCurrencyClaimer>();
    using namespace Rewards::Displays;
    RegisterType<RewardDisplaysPool>();
    RegisterType<RewardDefinitionDisplayPreset>();
    RegisterType<RewardInstanceDisplayPreset>();
    RegisterType<CurrencyRewardDefinitionDisplayPreset>();
    RegisterType<AvailableRewardDefinitionDisplays>();
    RegisterType<AvailableRewardInstanceDisplays>();
    RegisterType<RandomRewardDefinitionDisplay>();
    RegisterType<RandomAmountRewardDefinitionDisplay>();
    RegisterType<MultiRewardDefinitionDisplay>();
    RegisterType<CurrencyRewardDefinitionDisplay>();
    RegisterType<RandomMultiCurrencyRewDefDisplay>();
    RegisterType<ProbabilityNumericDisplay>();
    RegisterType<ProbabilityToggleDisplay>();
    RegisterType<ProbabilityVerbalDisplay>();
    RegisterType<ProbabilityIntervalTranslator>();
    RegisterType<MultiRewardInstanceDisplay>();
    RegisterType<CurrencyRewardInstanceDisplay>();
    RegisterType<RewardDefinitionDisplayController>();
    RegisterType<SingleRDDisplayController>();
    RegisterType<RewardInstanceDisplayController>();
    RegisterType<CurrencyRIDisplayController>();
    RegisterType<RewardDisplayUpdatedAction>();
    RegisterType<RewardDefinitionDisplayTester>();
    RegisterType<RewardInstanceDisplayTester>();

    using namespace Offers;
    RegisterType<OfferInstance>();
    RegisterType<VirtualCurrencyOfferInstance>();
    RegisterType<Definitions::PackOfferDefinition>();
    RegisterType<Definitions::VirtualCurrencyOfferDefinition>();
    RegisterType<Generators::BasicOfferGenerator>();
    RegisterType<Generators::PackOfferGenerator>();
    RegisterType<Generators::VirtualCurrencyOfferGenerator>();
    using namespace SpecialOffers::Impl;
    RegisterType<SpecialOfferDefinition>();
    RegisterType<SpecialOfferRewardPack>();
    RegisterType<Display::SpecialOfferDisplay>();
    RegisterType<Display::ShopSpecialOfferDisplay>();
    RegisterType<SpecialOfferButton>();

    using namespace Rewards::RewardDefinitionDivider;
    RegisterType<RewardDivider>();
    RegisterType<IntCurrencyDivider>();
    RegisterType<SingleIntCurrencyDivider>();
}

}  // namespace Orvik
