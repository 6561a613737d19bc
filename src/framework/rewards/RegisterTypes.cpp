#include "framework/RegisterFramework.h"
#include "framework/rewards/currency/CurrencyRewardClaimers.h"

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
}

}  // namespace Orvik
