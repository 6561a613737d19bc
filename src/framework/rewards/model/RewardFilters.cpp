#include "framework/rewards/model/RewardFilters.h"

#include <algorithm>

#include "engine/core/Error.h"

using namespace Engine;

namespace Orvik::Rewards::Filters {

void RewardFilterDefinition::Describe(TypeBuilder<RewardFilterDefinition>& type) {
    type.Base<DataAsset>().Field<&RewardFilterDefinition::filter>("filter").Field<&RewardFilterDefinition::defaultValue>("defaultValue");
}
void RewardFilterDefinitionHolder::Describe(TypeBuilder<RewardFilterDefinitionHolder>& type) {
    type.Base<IRewardFilter>().Field<&RewardFilterDefinitionHolder::definition>("definition");
}
void MultiRewardFilter::Describe(TypeBuilder<MultiRewardFilter>& type) {
    type.Base<IRewardFilter>().Field<&MultiRewardFilter::operation>("operation").Field<&MultiRewardFilter::filters>("filters");
}
bool MultiRewardFilter::Evaluate(const IRewardInstance& reward) const {
    const auto accepts = [&](const Ptr& filter) { return filter->Evaluate(reward); };
    if (operation == Operation::And) return std::all_of(filters.begin(), filters.end(), accepts);
    if (operation == Operation::Or) return std::any_of(filters.begin(), filters.end(), accepts);
    throw ArgumentRangeError("operation", static_cast<int>(operation));
}

}  // namespace Orvik::Rewards::Filters
