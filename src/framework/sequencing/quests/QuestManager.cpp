#include "framework/sequencing/quests/QuestManager.h"

#include <algorithm>

#include "BuildSettings.h"
#include "framework/sequencing/quests/QuestCategory.h"
#include "framework/sequencing/quests/QuestDisplay.h"

using namespace Engine;

namespace Orvik::QuestSystem {

void QuestManager::Describe(TypeBuilder<QuestManager>& type) {
    type.Base<ALoadableServiceManager<QuestManager>>()
        .Field<&QuestManager::_DefaultQuestDisplay>("_DefaultQuestDisplay")
        .Field<&QuestManager::_QuestCategories>("_QuestCategories");
}

bool QuestManager::HasAnyClaimableRewards() const {
    return std::ranges::any_of(_QuestCategories, [](const auto& category) { return category->HasAnyClaimableRewards(); });
}
bool QuestManager::HasAnyNewQuests() const {
    return std::ranges::any_of(_QuestCategories, [](const auto& category) { return category->HasAnyNewQuests(); });
}
QuestList QuestManager::GetCurrentQuests() const {
    QuestList quests;
    for (const auto& category : _QuestCategories) std::ranges::copy(category->GetCurrentQuests(), std::back_inserter(quests));
    return quests;
}
QuestManager::Storage& QuestManager::QuestsDS() {
    if (!_questsDS) _questsDS = std::make_unique<Storage>("quests", BuildSettings::QuestsKeyPiece, /*autoLoad=*/true);
    return *_questsDS;
}
void QuestManager::ResetAllCategories() {
    for (const auto& category : _QuestCategories) category->ResetQuests();
}
void QuestManager::ClearCurrentQuests() {
    for (const auto& category : _QuestCategories) category->ClearCurrentQuests();
    StateUpdatedSignal.Dispatch();
}
void QuestManager::ClearQuestArchive() {
    for (const auto& category : _QuestCategories) category->ClearQuestArchive();
}

Routine QuestManager::ServiceLoadingRoutine() {
    if (!QuestsDS().SaveFileExists()) QuestsDS().Save();
    co_await Core::WaitForService<Timer::ITimerManager>();
    FinalizeLoading();
}
void QuestManager::InitializeCategories() {
    for (const auto& category : _QuestCategories) {
        category->Initialize(QuestsDS().SharedData());
        category->StateUpdatedSignal.AddListener({this, &QuestManager::OnStateUpdated});
        category->QuestCompletedSignal.AddListener({this, &QuestManager::OnQuestCompleted});
        category->QuestRewardClaimedSignal.AddListener({this, &QuestManager::OnQuestRewardClaimed});
    }
}

}  // namespace Orvik::QuestSystem
