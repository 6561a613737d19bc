#include "game/meta/quests/KelmarQuestManager.h"

#include <algorithm>

#include "framework/core/game/KelmarGame.h"
#include "framework/sequencing/quests/QuestCategory.h"
#include "framework/sequencing/sequencer/SequenceActions.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/FeatureDefinition.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/meta/GameplayScreenController.h"
#include "game/meta/kit/ModularWindow.h"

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
    AGame::RequiredService<Gameplay::GameplayManager>().SignalLevelInitialized.AddListener({this, &KelmarQuestManager::OnLevelInitialized},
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

bool KelmarQuestManager::ShouldOpenQuestsWindow() {
    if (!_QuestsFeature->Unlocked() || _QuestsFeature->IsNew()) return false;
    auto* progress = AGame::Service<Worlds::GameProgressManager>();
    const bool isMainFlow = !progress || progress->ActiveGameFlow() == &progress->Main();
    return isMainFlow && HasAnyNewQuests();
}
void KelmarQuestManager::OnLevelInitialized() {
    if (!ShouldOpenQuestsWindow()) return;
    using namespace Orvik::SequenceActions;
    constexpr float Delay = 0;
    const auto isAnyWindowOpen = [] { return !KelmarGame::WindowMgr()->OpenedWindows().empty(); };
    auto& sequencer = AGame::RequiredService<ISequencer>();
    sequencer.Append(std::make_shared<Actions::WaitWhileSequenceAction>(isAnyWindowOpen), SequencerTrackID::POP_UPS);
    sequencer.Append({this, &KelmarQuestManager::OpenQuestsWindow}, Delay, SequencerTrackID::POP_UPS);
}
void KelmarQuestManager::SetRetryAfterScreenChange(bool retry) {
    auto* screens = KelmarGame::ScreenMgr();
    if (!screens) return;
    screens->OnScreenChangedSignal().RemoveListener({this, &KelmarQuestManager::OnScreenChanged});  // a previous attempt may have added it
    if (retry) screens->OnScreenChangedSignal().AddListener({this, &KelmarQuestManager::OnScreenChanged});
}
static bool CanOpenWindowOnCurrentScreen() {
    const auto* screens = KelmarGame::ScreenMgr();
    if (!screens) return true;  // without a ScreenManager, there is no other screen to wait for
    return !screens->IsChanging() && screens->CurrentScreenID() == ScreenID::Level;
}
void KelmarQuestManager::OpenQuestsWindow() {
    // If the level screen is not open yet, try again after the next screen change.
    const bool canOpenWindow = CanOpenWindowOnCurrentScreen();
    SetRetryAfterScreenChange(!canOpenWindow);
    if (!canOpenWindow) return;

    if (!ShouldOpenQuestsWindow()) return;  // the quests may have changed since the pop-up was queued
    auto& windows = *KelmarGame::WindowMgr();
    if (!windows.IsWindowOpened(_QuestsWindow)) windows.OpenWindowOnRoot(_QuestsWindow);
}
void KelmarQuestManager::OnScreenChanged(const std::string&) { OpenQuestsWindow(); }

void QuestsCompletedCondition::Describe(TypeBuilder<QuestsCompletedCondition>& type) {
    type.Base<AIntCondition>().Field<&QuestsCompletedCondition::_Categories>("_Categories");
}
bool QuestsCompletedCondition::TryGetValue(int& value) const {
    const auto isCompleted = [](const QuestPtr& quest) { return quest->IsCompleted(); };
    const auto countCompleted = [&](const QuestList& quests) { return static_cast<int>(std::ranges::count_if(quests, isCompleted)); };
    value = 0;
    for (const auto& category : _Categories) {
        value += countCompleted(category->GetCurrentQuests());
        value += countCompleted(category->GetArchivedQuests());
    }
    return true;
}

}  // namespace Kelmar::Quests
