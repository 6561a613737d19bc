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

static AQuestDisplayController::QuestDisplayState GetDisplayState(const AQuestInstance& quest) {
    using State = AQuestDisplayController::QuestDisplayState;
    if (quest.IsClaimable()) return State::Claimable;
    return quest.IsClaimed() ? State::Claimed : State::InProgress;
}
void AQuestDisplayController::UpdateTitle() {
    if (!_TitleText || !QuestInstance->Definition()) return;
    using LocalizationUtils::LocalizedStringExtensions::WithLocalizedParameters;
    const LocalizedString title = QuestInstance->Definition()->TitleLocalized();
    _TitleText->SetText(WithLocalizedParameters(title, QuestInstance->GetLocalizeParams()));
}
void AQuestDisplayController::UpdateProgress() {
    const float progress = QuestInstance->CurrentProgress();
    if (_ProgressPercentageText) _ProgressPercentageText->SetText(Text::Format("{0:0}%", {progress * 100}));
    if (_ProgressBar) _ProgressBar->SetFillAmount(progress);
    if (_ProgressText) _ProgressText->SetText(QuestInstance->GetProgressText());
}
void AQuestDisplayController::UpdateDisplay() {
    if (!QuestInstance) return;
    const AQuestInstance& quest = *QuestInstance;
    UpdateTitle();

    // If the reward has changed, create its displays again.
    if (_RewardDisplay && _displayedReward != quest.Reward()) {
        _displayedReward = quest.Reward();
        _RewardDisplay->CleanDisplay();
        _RewardDisplay->SetRewardInstance(quest.Reward().get());
    }

    UpdateProgress();
    if (_StateBehaviour) _StateBehaviour->ApplyState(GetDisplayState(quest));
}

}  // namespace Orvik::QuestSystem::View
