#include "game/meta/quests/QuestsWindow.h"

#include <utility>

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
void QuestsWindowController::InitializeCategory(const Category& category) {
    const auto* manager = AGame::Service<QuestManager>();
    if (!manager) return;
    const QuestList quests = category->GetCurrentQuests();
    bool isClaimableListed = false;
    for (const QuestPtr& quest : quests) {
        // Unused secret missions stay claimable, and each day may add one. Only the first is listed, to leave room for the daily quests.
        const bool isUnusedSecretMission = category == _SecretMissionCategory && quest->IsClaimable();
        if (isUnusedSecretMission && std::exchange(isClaimableListed, true)) {
            if (quest->IsNew()) quest->SetIsNew(false);  // an unlisted quest must not open the window by itself
            continue;
        }
        auto displayTemplate = category->QuestDisplayOverride() ? category->QuestDisplayOverride() : manager->DefaultQuestDisplay();
        if (const auto* definition = quest->Definition(); definition && definition->QuestDisplayOverride())
            displayTemplate = definition->QuestDisplayOverride();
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
    Rewards::IGlobalRewardClaimer::Updates updates;
    claimer->TryClaimSilently(reward.get(), Analytics::RewardSource::DailyMission, {}, {}, true, updates);
    for (const auto& update : updates) update->Animate(*_ClaimRewardButton);
    AudioManager::Play("diamonds");
    QuestInstance->OnRewardClaimed();
}

}  // namespace Kelmar::Quests
