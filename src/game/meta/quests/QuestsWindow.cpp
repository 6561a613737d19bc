#include "game/meta/quests/QuestsWindow.h"

#include "engine/audio/AudioManager.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Controls.h"
#include "framework/core/SceneExtensions.h"
#include "framework/sequencing/quests/QuestCategory.h"
#include "framework/sequencing/quests/QuestDefinition.h"
#include "framework/sequencing/quests/QuestManager.h"
#include "game/items/rewards/GlobalRewardClaimer.h"

using namespace Engine;
using namespace Orvik::QuestSystem;
using Orvik::Core::AGame;

namespace Kelmar::Quests {

void QuestsWindowController::Describe(TypeBuilder<QuestsWindowController>& type) {
    type.Base<BaseKelmarWindowController>()
        .Field<&QuestsWindowController::_SecretMissionCategory>("_SecretMissionCategory")
        .Field<&QuestsWindowController::_DailyQuestsCategory>("_DailyQuestsCategory")
        .Field<&QuestsWindowController::_QuestsRoot>("_QuestsRoot");
}
void QuestsWindowController::PrepareToOpenWindow(const Value& context) {
    BaseKelmarWindowController::PrepareToOpenWindow(context);
    for (const Category& category : {_SecretMissionCategory, _DailyQuestsCategory})
        category->QuestsResetSignal.AddListener({this, &QuestsWindowController::RefreshQuests});
    RefreshQuests();
}
void QuestsWindowController::RefreshQuests() {
    Orvik::Core::ExtensionMethods::TransformExtensions::DestroyChildren(*_QuestsRoot);
    InitializeCategory(_SecretMissionCategory);
    InitializeCategory(_DailyQuestsCategory);
}
static Ref<View::AQuestDisplayController> FindDisplayTemplate(const AQuestInstance& quest, const AQuestCategoryDefinition& category,
                                                              const QuestManager& manager) {
    const auto* definition = quest.Definition();
    if (definition && definition->QuestDisplayOverride()) return definition->QuestDisplayOverride();
    if (category.QuestDisplayOverride()) return category.QuestDisplayOverride();
    return manager.DefaultQuestDisplay();
}
// Returns all missions, except that only the first mission with a claimable reward is included, to leave room for the daily quests. Marks
// the omitted missions as not new.
static QuestList ChooseSecretMissionsToShow(const QuestList& missions) {
    QuestList shownMissions;
    bool hasClaimableMission = false;
    for (const QuestPtr& mission : missions) {
        const bool isClaimable = mission->IsClaimable();
        if (isClaimable && hasClaimableMission) {
            if (mission->IsNew()) mission->SetIsNew(false);  // otherwise this window would open before each level
            continue;
        }
        if (isClaimable) hasClaimableMission = true;
        shownMissions.push_back(mission);
    }
    return shownMissions;
}
void QuestsWindowController::InitializeCategory(const Category& category) {
    const auto* manager = AGame::Service<QuestManager>();
    if (!manager) return;

    QuestList quests = category->GetCurrentQuests();
    if (category == _SecretMissionCategory) quests = ChooseSecretMissionsToShow(quests);
    for (const QuestPtr& quest : quests) {
        const Ref<View::AQuestDisplayController> displayTemplate = FindDisplayTemplate(*quest, *category, *manager);
        Instantiate(displayTemplate, _QuestsRoot)->Initialize(quest);
    }
}

void KelmarQuestDisplayController::Describe(TypeBuilder<KelmarQuestDisplayController>& type) {
    type.Base<AQuestDisplayController>().Field<&KelmarQuestDisplayController::_ClaimRewardButton>("_ClaimRewardButton");
}
void KelmarQuestDisplayController::Initialize(const QuestPtr& questInstance) {
    AQuestDisplayController::Initialize(questInstance);
    if (_ClaimRewardButton) _ClaimRewardButton->SignalClicked().AddListener({this, &KelmarQuestDisplayController::OnClaimClicked});
}
void KelmarQuestDisplayController::OnClaimClicked() {
    if (!QuestInstance || !QuestInstance->IsClaimable()) return;
    ClaimReward();
    UpdateDisplay();
}
void KelmarQuestDisplayController::ClaimReward() {
    const auto& reward = QuestInstance->Reward();
    auto* claimer = AGame::Service<Rewards::IGlobalRewardClaimer>();
    if (!claimer || !claimer->CanBeFullyClaimed(reward.get())) return;

    // Claim the reward without changing the displayed balances yet.
    const auto currencyGains = claimer->ClaimSilently(reward.get(), {.Source = Rewards::RewardSource::DailyMission});

    // The currency flies from the button to the currency bars, which then show the new balances.
    for (const auto& gain : currencyGains) gain->Animate(*_ClaimRewardButton);
    AudioManager::Play("diamonds");
    QuestInstance->OnRewardClaimed();
}

}  // namespace Kelmar::Quests
