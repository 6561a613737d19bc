#include "game/meta/quests/KelmarQuests.h"

#include "engine/core/Text.h"
#include "framework/rewards/model/RewardDefinitions.h"

using namespace Engine;

namespace Kelmar::Quests {

void KelmarQuestDefinition::Describe(TypeBuilder<KelmarQuestDefinition>& type) {
    type.Base<AQuestDefinition>().Field<&KelmarQuestDefinition::_TitleLocalized>("_TitleLocalized");
}
IQuestInstance::RewardPtr KelmarQuestDefinition::MakeReward() const {
    return RewardDefinition() ? RewardDefinition()->CreateReward() : std::make_shared<Orvik::Rewards::EmptyRewardInstance>();
}

void ACountingQuest::Describe(TypeBuilder<ACountingQuest>& type) {
    type.Base<AQuestInstanceOf>().Json<&ACountingQuest::_requiredCount>("cnt");
}
float ACountingQuest::CurrentProgress() const {
    return _requiredCount > 0 ? static_cast<float>(SaveData().CurrentValue) / static_cast<float>(_requiredCount) : 1;
}
std::string ACountingQuest::GetProgressText() const { return Text::Format("{0}/{1}", {SaveData().CurrentValue, _requiredCount}); }
void ACountingQuest::IncreaseCount(int amount) {
    SaveData().CurrentValue += amount;
    InvokeStateUpdated();
    SetDirty();
}

}  // namespace Kelmar::Quests
