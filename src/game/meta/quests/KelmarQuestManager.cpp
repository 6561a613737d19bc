#include "game/meta/quests/KelmarQuestManager.h"

#include <algorithm>

#include "framework/core/game/KelmarGame.h"
#include "framework/sequencing/quests/QuestCategory.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/FeatureDefinition.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/meta/windows/ModularWindow.h"

using namespace Engine;
using Orvik::Core::AGame;
using Orvik::QuestSystem::QuestList;
using Orvik::QuestSystem::QuestPtr;

namespace Kelmar::Quests {

void KelmarQuestManager::Describe(TypeBuilder<KelmarQuestManager>& type) {
    type.Base<QuestManager>()
        .Field<&KelmarQuestManager::_QuestsWindow>("_QuestsWindow")
        .Field<&KelmarQuestManager::_QuestsFeature>("_QuestsFeature")
        .Field<&KelmarQuestManager::_levelInitializedCallbackPriority>("_levelInitializedCallbackPriority");
}

Routine KelmarQuestManager::ServiceLoadingRoutine() {
    co_await QuestManager::ServiceLoadingRoutine();
    co_await Orvik::Core::WaitForService<Gameplay::GameplayManager>();
    AGame::NeededService<Gameplay::GameplayManager>().SignalLevelInitialized.AddListener({this, &KelmarQuestManager::OnLevelInitialized},
                                                                                         _levelInitializedCallbackPriority);
}
void KelmarQuestManager::FinalizeLoading() {
    if (_QuestsFeature->Unlocked())
        InitializeCategories();
    else
        _QuestsFeature->SignalUnlockedStateChanged.AddListener({this, &KelmarQuestManager::OnQuestsFeatureUnlockStateChanged});
}
void KelmarQuestManager::OnQuestsFeatureUnlockStateChanged(bool unlocked) {
    if (!unlocked) return;
    _QuestsFeature->SignalUnlockedStateChanged.RemoveListener({this, &KelmarQuestManager::OnQuestsFeatureUnlockStateChanged});
    InitializeCategories();
}

void KelmarQuestManager::OnLevelInitialized() {
    if (!_QuestsFeature->Unlocked() || _QuestsFeature->IsNew()) return;
    auto* progress = AGame::Service<Worlds::GameProgressManager>();
    if (progress && progress->ActiveGameFlow() != &progress->Main()) return;
    if (HasAnyNewQuests())
        AGame::NeededService<Orvik::SequenceActions::ISequencer>().Append({this, &KelmarQuestManager::OpenQuestsWindow}, 0,
                                                                          SequencerTrackID::POP_UPS);
}
void KelmarQuestManager::OpenQuestsWindow() {
    auto& windows = *KelmarGame::WindowMgr();
    if (!windows.IsWindowOpened(_QuestsWindow)) windows.OpenWindowOnRoot(_QuestsWindow);
}

void QuestsCompletedCondition::Describe(TypeBuilder<QuestsCompletedCondition>& type) {
    type.Base<AIntCondition>().Field<&QuestsCompletedCondition::_Categories>("_Categories");
}
bool QuestsCompletedCondition::TryGetValue(int& value) const {
    const auto completed = [](const QuestList& quests) {
        return static_cast<int>(std::ranges::count_if(quests, [](const QuestPtr& quest) { return quest->IsCompleted(); }));
    };
    value = 0;
    for (const auto& category : _Categories) value += completed(category->GetCurrentQuests()) + completed(category->GetArchivedQuests());
    return true;
}

}  // namespace Kelmar::Quests
