#pragma once
#include <map>

#include "framework/core/SafeSignals.h"
#include "framework/data/FieldWrappers.h"
#include "framework/saving/SavedDefinition.h"
#include "framework/sequencing/quests/QuestGeneration.h"
#include "framework/sequencing/timers/TimerListener.h"

namespace Orvik::QuestSystem {
namespace Data {
class QuestDataSO;
}
namespace View {
class AQuestDisplayController;
}

// Defines what happens to the old quests of a category when the category is reset.
enum class QuestClearingStrategy : std::int32_t {
    None = 0,           // all quests stay
    ClearAll = 1,       // all quests are archived
    KeepClaimable = 2,  // completed quests with an unclaimed reward stay, and the other quests are archived
};
inline std::array<Engine::EnumName, 3> EnumNames(QuestClearingStrategy) { return {{{"None", 0}, {"ClearAll", 1}, {"KeepClaimable", 2}}}; }

// Quests that are generated together, such as the daily quests. Before Initialize(), the category is empty.
class AQuestCategoryDefinition : public Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AQuestCategoryDefinition>& type);

    Engine::Ref<View::AQuestDisplayController> QuestDisplayOverride() const { return _QuestDisplayOverride; }
    bool HasAnyClaimableRewards() const;
    bool HasAnyNewQuests() const;
    const QuestList& GetCurrentQuests() const;
    const QuestList& GetArchivedQuests() const;

    virtual void Initialize(std::shared_ptr<Data::QuestDataSO> questDataSO);
    // Archives old quests according to _ClearingStrategy, and generates new quests. Timed categories also restart their timer.
    virtual void ResetQuests() { ReplaceQuests(); }
    void ClearCurrentQuests();  // unlike ResetQuests(), does not dispatch StateUpdatedSignal
    void ClearQuestArchive();   // does not dispatch StateUpdatedSignal either

    Engine::Signal<AQuestInstance&> QuestCompletedSignal, QuestRewardClaimedSignal;
    Core::Utils::SignalWithEOF StateUpdatedSignal;  // dispatched when a current quest is updated, and when quests are archived or generated
    Core::Utils::SignalWithEOF QuestsResetSignal;   // dispatched when new quests have been generated

protected:
    void ReplaceQuests();  // like ResetQuests(), but never restarts a timer

private:
    struct ForwardingCallbacks {
        Engine::Callback<void()> Completed, RewardClaimed;
    };
    Data::QuestDataSO& QuestData() const;
    void ArchiveOldQuests();  // according to _ClearingStrategy
    void ArchiveQuests(bool keepClaimable);
    void RegisterQuest(const QuestPtr& quest);
    void ForwardSignals(const QuestPtr& quest);  // UnRegisterQuests() ends the forwarding
    void UnRegisterQuests(const QuestList& quests);
    void OnQuestStateUpdated() { StateUpdatedSignal.Dispatch(); }

    QuestClearingStrategy _ClearingStrategy = QuestClearingStrategy::KeepClaimable;
    IQuestGenerateStrategy::Ptr _GenerateStrategy = std::make_shared<RandomQuestGenerateStrategy>();
    IQuestGenerateStrategy::Definitions _Quests;
    Engine::Ref<View::AQuestDisplayController> _QuestDisplayOverride;
    std::shared_ptr<Data::QuestDataSO> _questDataSO;
    // The callbacks that forward the signals of each quest. Archived and removed quests stay in the map.
    std::map<QuestPtr, ForwardingCallbacks> _forwardingCallbacks;
};

// A category that is reset when its timer expires. If the timer expires while the game is closed, the category is reset at the next start.
class ATimedQuestCategoryDefinition : public AQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<ATimedQuestCategoryDefinition>& type);
    Engine::TimeSpan Duration() const { return _Duration; }
    void Initialize(std::shared_ptr<Data::QuestDataSO> questDataSO) override;
    void ResetQuests() override;
    virtual void RestartTimer() = 0;

protected:
    const std::string& TimerID() const { return _ExpirationTimer.TimerID(); }
    void RestartTimer(Engine::TimeSpan duration);

private:
    void OnTimerStateChanged(Timer::TimerState state);

    DataStructures::UTimeSpan _Duration{1, 0, 0, 0};
    Timer::TimerListener _ExpirationTimer;  // if its TimerID is blank, the category is not reset automatically
};

// A category whose timer expires at CyclesStartDate() plus multiples of Duration(). By default, this is every midnight.
class PeriodicTimedQuestCategoryDefinition : public ATimedQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<PeriodicTimedQuestCategoryDefinition>& type);
    Engine::DateTime CyclesStartDate() const { return _CyclesStartDate; }
    using ATimedQuestCategoryDefinition::RestartTimer;
    void RestartTimer() override;

private:
    Engine::TimeSpan TimeToEndOfCycle(Engine::DateTime now) const;  // requires a positive Duration()

    DataStructures::UDateTime _CyclesStartDate = Engine::DateTime::Of(1970, 1, 1);
};

// A category whose timer runs for Duration() after each reset. The first time, _FirstTimeDurationOverride can replace Duration().
class RelativeTimedQuestCategoryDefinition : public ATimedQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<RelativeTimedQuestCategoryDefinition>& type);
    Engine::TimeSpan GetDuration(bool isFirstTime) const;
    using ATimedQuestCategoryDefinition::RestartTimer;
    void RestartTimer() override;

private:
    Utils::ToggleableField<DataStructures::UTimeSpan> _FirstTimeDurationOverride{{1, 0, 0, 0}, false};
};

namespace Data {
class QuestCategoryDefinitionsTranslator : public Saving::DefinitionTranslation::ADefinitionsTranslator<AQuestCategoryDefinition> {
public:
    static void Describe(Engine::TypeBuilder<QuestCategoryDefinitionsTranslator>& type) { type.Base<ADefinitionsTranslator>(); }
};
}  // namespace Data

}  // namespace Orvik::QuestSystem
