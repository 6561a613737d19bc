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

enum class QuestClearingStrategy : std::int32_t {  // what becomes of the old quests when new ones come
    None = 0,                                      // they stay
    ClearAll = 1,                                  // they go to the archive
    KeepClaimable = 2,                             // only those stay that still have to be claimed
};
inline std::array<Engine::EnumName, 3> EnumNames(QuestClearingStrategy) { return {{{"None", 0}, {"ClearAll", 1}, {"KeepClaimable", 2}}}; }

// A list of quests that are shown, and renewed, together. It tells what becomes of them. Until the quest manager initializes it, it has
// none and cannot be changed.
class AQuestCategoryDefinition : public Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AQuestCategoryDefinition>& type);

    Engine::Ref<View::AQuestDisplayController> QuestDisplayOverride() const { return _QuestDisplayOverride; }
    bool HasAnyClaimableRewards() const;
    bool HasAnyNewQuests() const;
    const QuestList& GetCurrentQuests() const;
    const QuestList& GetArchivedQuests() const;

    virtual void Initialize(std::shared_ptr<Data::QuestDataSO> questDataSO);
    virtual void ResetQuests();  // clears the old ones and gives new ones
    void ClearCurrentQuests();   // these two without signals
    void ClearQuestArchive();

    Engine::Signal<AQuestInstance&> QuestCompletedSignal, QuestRewardClaimedSignal;
    Core::Utils::SignalWithEOF StateUpdatedSignal;  // anything changed
    Core::Utils::SignalWithEOF QuestsResetSignal;   // there are new quests

private:
    struct Forwarding {
        Engine::Callback<void()> Completed, RewardClaimed;
    };
    Data::QuestDataSO& Saved() const;
    void ArchiveQuests(bool keepClaimable);
    void RegisterQuest(const QuestPtr& quest);
    void UnRegisterQuests(const QuestList& quests);
    void OnQuestStateUpdated() { StateUpdatedSignal.Dispatch(); }

    QuestClearingStrategy _ClearingStrategy = QuestClearingStrategy::KeepClaimable;
    IQuestGenerateStrategy::Ptr _GenerateStrategy = std::make_shared<RandomQuestGenerateStrategy>();
    IQuestGenerateStrategy::Definitions _Quests;
    Engine::Ref<View::AQuestDisplayController> _QuestDisplayOverride;
    std::shared_ptr<Data::QuestDataSO> _questDataSO;
    std::map<QuestPtr, Forwarding> _forwardings;  // of all that were ever registered
};

class ATimedQuestCategoryDefinition
    : public AQuestCategoryDefinition {  // starts anew when its timer runs out, also while the game is closed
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
    Timer::TimerListener _ExpirationTimer;  // without an id nothing is timed
};

class PeriodicTimedQuestCategoryDefinition : public ATimedQuestCategoryDefinition {  // on a fixed grid: days end at midnight
public:
    static void Describe(Engine::TypeBuilder<PeriodicTimedQuestCategoryDefinition>& type);
    Engine::DateTime CyclesStartDate() const { return _CyclesStartDate; }
    using ATimedQuestCategoryDefinition::RestartTimer;
    void RestartTimer() override;

private:
    DataStructures::UDateTime _CyclesStartDate = Engine::DateTime::Of(1970, 1, 1);
};

class RelativeTimedQuestCategoryDefinition : public ATimedQuestCategoryDefinition {  // so long after the last time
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
