#include "framework/sequencing/quests/QuestCategory.h"

#include <algorithm>
#include <limits>

#include "engine/core/Text.h"
#include "framework/sequencing/quests/QuestDataSO.h"
#include "framework/sequencing/quests/QuestDefinition.h"
#include "framework/sequencing/quests/QuestDisplay.h"

using namespace Engine;

namespace Orvik::QuestSystem {

void AQuestCategoryDefinition::Describe(TypeBuilder<AQuestCategoryDefinition>& type) {
    type.Base<SavedDefinition>()
        .Field<&AQuestCategoryDefinition::_ClearingStrategy>("_ClearingStrategy")
        .Field<&AQuestCategoryDefinition::_GenerateStrategy>("_GenerateStrategy")
        .Field<&AQuestCategoryDefinition::_Quests>("_Quests")
        .Field<&AQuestCategoryDefinition::_QuestDisplayOverride>("_QuestDisplayOverride");
}

bool AQuestCategoryDefinition::HasAnyClaimableRewards() const {
    return std::ranges::any_of(GetCurrentQuests(), [](const QuestPtr& quest) { return quest->IsClaimable(); });
}
bool AQuestCategoryDefinition::HasAnyNewQuests() const {
    return std::ranges::any_of(GetCurrentQuests(), [](const QuestPtr& quest) { return quest->IsNew(); });
}
const QuestList& AQuestCategoryDefinition::GetCurrentQuests() const {
    static const QuestList empty;
    return _questDataSO ? _questDataSO->GetCurrentQuestsForCategory(*this) : empty;
}
const QuestList& AQuestCategoryDefinition::GetArchivedQuests() const {
    static const QuestList empty;
    return _questDataSO ? _questDataSO->GetQuestArchiveForCategory(*this) : empty;
}
Data::QuestDataSO& AQuestCategoryDefinition::QuestData() const {
    if (!_questDataSO) throw InvalidOperationError("the quests of '" + Name() + "' are not initialized yet");
    return *_questDataSO;
}

void AQuestCategoryDefinition::Initialize(std::shared_ptr<Data::QuestDataSO> questDataSO) {
    _forwardingCallbacks.clear();
    _questDataSO = std::move(questDataSO);
    for (const QuestPtr& quest : GetCurrentQuests()) RegisterQuest(quest);
}

void AQuestCategoryDefinition::ReplaceQuests() {
    ArchiveOldQuests();
    if (_Quests.empty() || !_GenerateStrategy) return;
    const QuestList newQuests = _GenerateStrategy->GenerateQuests(_Quests);
    QuestData().AddQuests(newQuests, *this);
    for (const QuestPtr& quest : newQuests) RegisterQuest(quest);
    StateUpdatedSignal.Dispatch();
    QuestsResetSignal.Dispatch();
}
void AQuestCategoryDefinition::ArchiveOldQuests() {
    switch (_ClearingStrategy) {
        case QuestClearingStrategy::None:
            break;
        case QuestClearingStrategy::ClearAll:
            ArchiveQuests(/*keepClaimable=*/false);
            break;
        case QuestClearingStrategy::KeepClaimable:
            ArchiveQuests(/*keepClaimable=*/true);
            break;
        default:
            throw ArgumentRangeError("_ClearingStrategy", static_cast<int>(_ClearingStrategy));
    }
}
void AQuestCategoryDefinition::ArchiveQuests(bool keepClaimable) {
    const auto shouldArchive = [keepClaimable](const AQuestInstance& quest) { return !keepClaimable || !quest.IsClaimable(); };
    const QuestList archivedQuests = QuestData().ArchiveQuests(*this, shouldArchive);
    UnRegisterQuests(archivedQuests);
    StateUpdatedSignal.Dispatch();
}
void AQuestCategoryDefinition::ClearCurrentQuests() {
    const QuestList quests = GetCurrentQuests();
    QuestData().ClearCurrentQuestsForCategory(*this);
    UnRegisterQuests(quests);
}
void AQuestCategoryDefinition::ClearQuestArchive() {
    const QuestList quests = GetArchivedQuests();
    QuestData().ClearQuestArchiveForCategory(*this);
    UnRegisterQuests(quests);
}

void AQuestCategoryDefinition::RegisterQuest(const QuestPtr& quest) {
    if (_forwardingCallbacks.contains(quest)) throw DuplicateKeyError("a quest of '" + Name() + "' is registered already");
    if (!quest->IsCompleted()) quest->RegisterListeners();
    quest->StateUpdatedSignal.AddListener({this, &AQuestCategoryDefinition::OnQuestStateUpdated});
    ForwardSignals(quest);
}
void AQuestCategoryDefinition::ForwardSignals(const QuestPtr& quest) {
    // The callbacks are stored, so that UnRegisterQuests() can remove them.
    AQuestInstance* instance = quest.get();
    ForwardingCallbacks& callbacks = _forwardingCallbacks[quest];
    callbacks.Completed = {this, [this, instance] { QuestCompletedSignal.Dispatch(*instance); }};
    callbacks.RewardClaimed = {this, [this, instance] { QuestRewardClaimedSignal.Dispatch(*instance); }};
    quest->CompletedSignal.AddListener(callbacks.Completed);
    quest->RewardClaimedSignal.AddListener(callbacks.RewardClaimed);
}
void AQuestCategoryDefinition::UnRegisterQuests(const QuestList& quests) {
    for (const QuestPtr& quest : quests) {
        quest->UnRegisterListeners();
        quest->StateUpdatedSignal.RemoveListener({this, &AQuestCategoryDefinition::OnQuestStateUpdated});
        const auto callbacks = _forwardingCallbacks.find(quest);
        if (callbacks == _forwardingCallbacks.end()) continue;
        quest->CompletedSignal.RemoveListener(callbacks->second.Completed);
        quest->RewardClaimedSignal.RemoveListener(callbacks->second.RewardClaimed);
    }
}

void ATimedQuestCategoryDefinition::Describe(TypeBuilder<ATimedQuestCategoryDefinition>& type) {
    type.Base<AQuestCategoryDefinition>()
        .Field<&ATimedQuestCategoryDefinition::_Duration>("_Duration")
        .Field<&ATimedQuestCategoryDefinition::_ExpirationTimer>("_ExpirationTimer");
}
void ATimedQuestCategoryDefinition::Initialize(std::shared_ptr<Data::QuestDataSO> questDataSO) {
    AQuestCategoryDefinition::Initialize(std::move(questDataSO));
    if (Text::IsBlank(TimerID())) return;

    _ExpirationTimer.Enable();
    if (!_ExpirationTimer.IsRunning()) {
        // The timer has expired while the game was closed, for example. Generate new quests and restart the timer.
        ResetQuests();
    } else if (GetCurrentQuests().empty() && GetArchivedQuests().empty()) {
        // There are no quests, for example because their save file was lost. Generate quests without restarting the timer.
        ReplaceQuests();
    }
    _ExpirationTimer.SignalOnTimerStateChange.AddListener({this, &ATimedQuestCategoryDefinition::OnTimerStateChanged});
}
void ATimedQuestCategoryDefinition::ResetQuests() {
    ReplaceQuests();
    RestartTimer();
}
void ATimedQuestCategoryDefinition::OnTimerStateChanged(Timer::TimerState state) {
    if (state == Timer::TimerState::Expired) ResetQuests();
}
void ATimedQuestCategoryDefinition::RestartTimer(TimeSpan duration) {
    auto* timerManager = Core::AGame::Service<Timer::ITimerManager>();
    if (!timerManager) return;
    timerManager->ExpireActiveTimer(TimerID(), /*unpause=*/true, /*expireImmediately=*/true);
    timerManager->CreateTimer(TimerID(), duration);
}

void PeriodicTimedQuestCategoryDefinition::Describe(TypeBuilder<PeriodicTimedQuestCategoryDefinition>& type) {
    type.Base<ATimedQuestCategoryDefinition>().Field<&PeriodicTimedQuestCategoryDefinition::_CyclesStartDate>("_CyclesStartDate");
}
TimeSpan PeriodicTimedQuestCategoryDefinition::TimeToEndOfCycle(DateTime now) const {
    const std::int64_t cycleTicks = Duration().Ticks;
    std::int64_t elapsedTicks = (now - CyclesStartDate()).Ticks % cycleTicks;
    if (elapsedTicks < 0) elapsedTicks += cycleTicks;  // CyclesStartDate() is in the future
    return {cycleTicks - elapsedTicks};
}
void PeriodicTimedQuestCategoryDefinition::RestartTimer() {
    const auto* timerManager = Core::AGame::Service<Timer::ITimerManager>();
    const bool hasCycles = Duration().Ticks > 0;
    if (!timerManager || !hasCycles) return;

    const DateTime now = timerManager->GetCurrentLocalDateTime();
    const TimeSpan remainingTime = TimeToEndOfCycle(now);

    // The end of a very long cycle may not fit into a DateTime. In this case, no timer is started.
    const bool fitsIntoDateTime = remainingTime.Ticks <= std::numeric_limits<std::int64_t>::max() - now.Ticks;
    if (fitsIntoDateTime) RestartTimer(remainingTime);
}

void RelativeTimedQuestCategoryDefinition::Describe(TypeBuilder<RelativeTimedQuestCategoryDefinition>& type) {
    type.Base<ATimedQuestCategoryDefinition>().Field<&RelativeTimedQuestCategoryDefinition::_FirstTimeDurationOverride>(
        "_FirstTimeDurationOverride");
}
TimeSpan RelativeTimedQuestCategoryDefinition::GetDuration(bool isFirstTime) const {
    const bool isOverridden = isFirstTime && _FirstTimeDurationOverride.IsToggled();
    return isOverridden ? TimeSpan(_FirstTimeDurationOverride.Field()) : Duration();
}
void RelativeTimedQuestCategoryDefinition::RestartTimer() {
    const auto* timerManager = Core::AGame::Service<Timer::ITimerManager>();
    if (!timerManager) return;
    const bool isFirstTime = !timerManager->IsTimerDefined(TimerID());
    RestartTimer(GetDuration(isFirstTime));
}

}  // namespace Orvik::QuestSystem
