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
    static const QuestList none;
    return _questDataSO ? _questDataSO->GetCurrentQuestsForCategory(*this) : none;
}
const QuestList& AQuestCategoryDefinition::GetArchivedQuests() const {
    static const QuestList none;
    return _questDataSO ? _questDataSO->GetQuestArchiveForCategory(*this) : none;
}
Data::QuestDataSO& AQuestCategoryDefinition::Saved() const {
    if (!_questDataSO) throw InvalidOperationError("the quests of '" + Name() + "' are not initialized yet");
    return *_questDataSO;
}

void AQuestCategoryDefinition::Initialize(std::shared_ptr<Data::QuestDataSO> questDataSO) {
    _forwardings.clear();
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
    Saved().AddQuests(quests, *this);
    for (const QuestPtr& quest : quests) RegisterQuest(quest);
    StateUpdatedSignal.Dispatch();
    QuestsResetSignal.Dispatch();
}
void AQuestCategoryDefinition::ArchiveQuests(bool keepClaimable) {
    UnRegisterQuests(
        Saved().ArchiveQuests(*this, [keepClaimable](const AQuestInstance& quest) { return !keepClaimable || !quest.IsClaimable(); }));
    StateUpdatedSignal.Dispatch();
}
void AQuestCategoryDefinition::ClearCurrentQuests() {
    const QuestList quests = GetCurrentQuests();
    Saved().ClearCurrentQuestsForCategory(*this);
    UnRegisterQuests(quests);
}
void AQuestCategoryDefinition::ClearQuestArchive() {
    const QuestList quests = GetArchivedQuests();
    Saved().ClearQuestArchiveForCategory(*this);
    UnRegisterQuests(quests);
}

void AQuestCategoryDefinition::RegisterQuest(const QuestPtr& quest) {
    if (_forwardings.contains(quest)) throw DuplicateKeyError("a quest of '" + Name() + "' is registered already");
    if (!quest->IsCompleted()) quest->RegisterListeners();
    quest->StateUpdatedSignal.AddListener({this, &AQuestCategoryDefinition::OnQuestStateUpdated});
    Forwarding& forwarding = _forwardings[quest];
    forwarding.Completed = {this, [this, told = quest.get()] { QuestCompletedSignal.Dispatch(*told); }};
    forwarding.RewardClaimed = {this, [this, told = quest.get()] { QuestRewardClaimedSignal.Dispatch(*told); }};
    quest->CompletedSignal.AddListener(forwarding.Completed);
    quest->RewardClaimedSignal.AddListener(forwarding.RewardClaimed);
}
void AQuestCategoryDefinition::UnRegisterQuests(const QuestList& quests) {
    for (const QuestPtr& quest : quests) {
        quest->UnRegisterListeners();
        quest->StateUpdatedSignal.RemoveListener({this, &AQuestCategoryDefinition::OnQuestStateUpdated});
        const auto forwarding = _forwardings.find(quest);
        if (forwarding == _forwardings.end()) continue;
        quest->CompletedSignal.RemoveListener(forwarding->second.Completed);
        quest->RewardClaimedSignal.RemoveListener(forwarding->second.RewardClaimed);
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
    else if (GetCurrentQuests().empty() && GetArchivedQuests().empty())  // their file was lost, the timers' was not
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
    std::int64_t passed = (now - CyclesStartDate()).Ticks % cycle;
    if (passed < 0) passed += cycle;  // the first cycle is still to come
    const std::int64_t left = cycle - passed;
    if (left <= std::numeric_limits<std::int64_t>::max() - now.Ticks) RestartTimer({left});  // else it never ends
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
