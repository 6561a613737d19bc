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

void AQuestCategoryDefinition::ResetQuests() {
    switch (_ClearingStrategy) {
        case QuestClearingStrategy::None:
            break;
        case QuestClearingStrategy::ClearAll:
            ArchiveQuests(false);
            break;
        case QuestClearingStrategy::KeepClaimable:
            ArchiveQuests(true);
            break;
        default:
            throw ArgumentRangeError("_ClearingStrategy", static_cast<int>(_ClearingStrategy));
    }
    if (_Quests.empty() || !_GenerateStrategy) return;
    const QuestList quests = _GenerateStrategy->GenerateQuests(_Quests);
    QuestData().AddQuests(quests, *this);
    for (const QuestPtr& quest : quests) RegisterQuest(quest);
    StateUpdatedSignal.Dispatch();
    QuestsResetSignal.Dispatch();
}
void AQuestCategoryDefinition::ArchiveQuests(bool keepClaimable) {
    UnRegisterQuests(
        QuestData().ArchiveQuests(*this, [keepClaimable](const AQuestInstance& quest) { return !keepClaimable || !quest.IsClaimable(); }));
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
    ForwardingCallbacks& callbacks = _forwardingCallbacks[quest];
    callbacks.Completed = {this, [this, instance = quest.get()] { QuestCompletedSignal.Dispatch(*instance); }};
    callbacks.RewardClaimed = {this, [this, instance = quest.get()] { QuestRewardClaimedSignal.Dispatch(*instance); }};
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
    if (!_ExpirationTimer.IsRunning())
        ResetQuests();
    else if (GetCurrentQuests().empty() && GetArchivedQuests().empty())  // the quests' save file was lost, but not that of the timers
        AQuestCategoryDefinition::ResetQuests();
    _ExpirationTimer.SignalOnTimerStateChange.AddListener({this, &ATimedQuestCategoryDefinition::OnTimerStateChanged});
}
void ATimedQuestCategoryDefinition::ResetQuests() {
    AQuestCategoryDefinition::ResetQuests();
    RestartTimer();
}
void ATimedQuestCategoryDefinition::OnTimerStateChanged(Timer::TimerState state) {
    if (state == Timer::TimerState::Expired) ResetQuests();
}
void ATimedQuestCategoryDefinition::RestartTimer(TimeSpan duration) {
    auto* timers = Core::AGame::Service<Timer::ITimerManager>();
    if (!timers) return;
    timers->ExpireActiveTimer(TimerID(), true, true);
    timers->CreateTimer(TimerID(), duration);
}

void PeriodicTimedQuestCategoryDefinition::Describe(TypeBuilder<PeriodicTimedQuestCategoryDefinition>& type) {
    type.Base<ATimedQuestCategoryDefinition>().Field<&PeriodicTimedQuestCategoryDefinition::_CyclesStartDate>("_CyclesStartDate");
}
void PeriodicTimedQuestCategoryDefinition::RestartTimer() {
    const auto* timers = Core::AGame::Service<Timer::ITimerManager>();
    const std::int64_t cycle = Duration().Ticks;
    if (!timers || cycle <= 0) return;
    const DateTime now = timers->GetCurrentLocalDateTime();
    std::int64_t elapsed = (now - CyclesStartDate()).Ticks % cycle;
    if (elapsed < 0) elapsed += cycle;  // CyclesStartDate() is in the future
    const std::int64_t remaining = cycle - elapsed;
    // A later end would not fit into a DateTime.
    if (remaining <= std::numeric_limits<std::int64_t>::max() - now.Ticks) RestartTimer({remaining});
}

void RelativeTimedQuestCategoryDefinition::Describe(TypeBuilder<RelativeTimedQuestCategoryDefinition>& type) {
    type.Base<ATimedQuestCategoryDefinition>().Field<&RelativeTimedQuestCategoryDefinition::_FirstTimeDurationOverride>(
        "_FirstTimeDurationOverride");
}
TimeSpan RelativeTimedQuestCategoryDefinition::GetDuration(bool isFirstTime) const {
    return isFirstTime && _FirstTimeDurationOverride.IsToggled() ? TimeSpan(_FirstTimeDurationOverride.Field()) : Duration();
}
void RelativeTimedQuestCategoryDefinition::RestartTimer() {
    const auto* timers = Core::AGame::Service<Timer::ITimerManager>();
    if (timers) RestartTimer(GetDuration(!timers->IsTimerDefined(TimerID())));
}

}  // namespace Orvik::QuestSystem
