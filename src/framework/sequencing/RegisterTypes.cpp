#include "framework/RegisterFramework.h"
#include "framework/sequencing/quests/QuestCategory.h"
#include "framework/sequencing/quests/QuestDefinition.h"
#include "framework/sequencing/quests/QuestManager.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/sequencing/timers/TimerViews.h"

namespace Orvik {

void RegisterSequencingTypes() {
    Engine::RegisterType<SequenceActions::RegisterISequencer>();
    Engine::RegisterType<SequenceActions::SequencerInitializer>();
    Engine::RegisterType<Timer::TimeManagerSO>();
    Engine::RegisterType<Timer::LocalTimerManager>();
    Engine::RegisterType<Timer::TimerPreset>();
    Engine::RegisterType<Timer::BaseTimerController>();
    Engine::RegisterType<Timer::PresetTimerController>();
    Engine::RegisterType<Timer::StateValuePresets::TimerControllerIDPreset>();
    Engine::RegisterType<Timer::View::TimerView>();
    Engine::RegisterType<Timer::View::SimpleTimerView>();
    Engine::RegisterType<QuestSystem::QuestManager>();
    Engine::RegisterType<QuestSystem::PeriodicTimedQuestCategoryDefinition>();
    Engine::RegisterType<QuestSystem::RelativeTimedQuestCategoryDefinition>();
    Engine::RegisterType<QuestSystem::RandomQuestGenerateStrategy>();
    Engine::RegisterType<QuestSystem::SpecificQuestGenerateStrategy>();
    Engine::RegisterType<QuestSystem::ConditionalQuestGenerateStrategy>();
    Engine::RegisterType<QuestSystem::Data::QuestDataSO>();
    Engine::RegisterType<QuestSystem::Data::QuestDefinitionsTranslator>();
    Engine::RegisterType<QuestSystem::Data::QuestCategoryDefinitionsTranslator>();
}

}  // namespace Orvik
