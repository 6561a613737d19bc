#include "framework/sequencing/quests/QuestDisplay.h"

#include "engine/core/Text.h"
#include "engine/text/Label.h"
#include "framework/rewards/display/RewardDisplayControllers.h"
#include "framework/sequencing/quests/QuestDefinition.h"
#include "framework/ui/localization/LocalizableString.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "framework/ui/widgets/AnchoredProgressBarFill.h"

using namespace Engine;

namespace Orvik::QuestSystem::View {

void AQuestDisplayController::Describe(TypeBuilder<AQuestDisplayController>& type) {
    type.Base<Component>()
        .Field<&AQuestDisplayController::_TitleText>("_TitleText")
        .Field<&AQuestDisplayController::_ProgressPercentageText>("_ProgressPercentageText")
        .Field<&AQuestDisplayController::_ProgressBar>("_ProgressBar")
        .Field<&AQuestDisplayController::_ProgressText>("_ProgressText")
        .Field<&AQuestDisplayController::_RewardDisplay>("_RewardDisplay")
        .Field<&AQuestDisplayController::_StateBehaviour>("_StateBehaviour");
}

void AQuestDisplayController::Initialize(const QuestPtr& questInstance) {
    if (!questInstance) return;
    if (QuestInstance) QuestInstance->StateUpdatedSignal.RemoveListener({this, &AQuestDisplayController::UpdateDisplay});
    QuestInstance = questInstance;
    UpdateDisplay();
    if (QuestInstance->IsNew()) QuestInstance->SetIsNew(false);
    QuestInstance->StateUpdatedSignal.AddListener({this, &AQuestDisplayController::UpdateDisplay});
}

void AQuestDisplayController::UpdateDisplay() {
    if (!QuestInstance) return;
    const AQuestInstance& quest = *QuestInstance;
    const float progress = quest.CurrentProgress();
    if (_TitleText && quest.Definition())
        _TitleText->SetText(LocalizationUtils::LocalizedStringExtensions::WithLocalizedParameters(quest.Definition()->TitleLocalized(),
                                                                                                  quest.GetLocalizeParams()));
    // Only when the reward changes, because a RewardDisplayUpdatedAction may play an animation at each update.
    if (_RewardDisplay && _shownReward != quest.Reward()) {
        _shownReward = quest.Reward();
        _RewardDisplay->CleanDisplay();
        _RewardDisplay->SetRewardInstance(quest.Reward().get());
    }
    if (_ProgressPercentageText) _ProgressPercentageText->SetText(Text::Format("{0:0}%", {progress * 100}));
    if (_ProgressBar) _ProgressBar->SetFillAmount(progress);
    if (_ProgressText) _ProgressText->SetText(quest.GetProgressText());
    auto state = QuestDisplayState::InProgress;
    if (quest.IsClaimable())
        state = QuestDisplayState::Claimable;
    else if (quest.IsClaimed())
        state = QuestDisplayState::Claimed;
    if (_StateBehaviour) _StateBehaviour->ApplyState(state);
}

}  // namespace Orvik::QuestSystem::View
