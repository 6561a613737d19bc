#include "framework/RegisterFramework.h"
#include "framework/core/LoadOrderConstraints.h"
#include "framework/sequencing/effects/IntModification.h"
#include "framework/sequencing/effects/Modifiers.h"
#include "framework/sequencing/effects/TriggerEffect.h"
#include "framework/sequencing/effects/TriggerNodeGraph.h"
#include "framework/sequencing/quests/QuestCategory.h"
#include "framework/sequencing/quests/QuestDefinition.h"
#include "framework/sequencing/quests/QuestManager.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/sequencing/timers/TimerViews.h"
#include "framework/sequencing/tutorials/TutorialConditions.h"
#include "framework/sequencing/tutorials/TutorialHelpers.h"
#include "framework/sequencing/tutorials/TutorialReferences.h"
#include "framework/sequencing/tutorials/TutorialSpotlight.h"
#include "framework/sequencing/tutorials/TutorialsManager.h"

namespace Orvik {

static void RegisterTutorialTypes() {
    using namespace Tutorials;
    Engine::RegisterType<TutorialBubbleController>();
    Engine::RegisterType<TutorialDragHelper>();
    Engine::RegisterType<TutorialSpotlightController>();
    Engine::RegisterType<SceneObjectReferences::TutorialSceneObjectReference>();
    Engine::RegisterType<References::TutorialAwakeReferencesAssigner>();
    Engine::RegisterType<TriggerTutorialOnShow>();
    Engine::RegisterType<CompletionFlags::TutorialFlag>();
    Engine::RegisterType<CompletionFlags::IsTutorialFlagCompleted>();
    Engine::RegisterType<CompletionFlags::MarkTutorialFlagCompleted>();
    Engine::RegisterType<RemoteConfigTutorialCondition>();
    Engine::RegisterType<TutorialCondition>();
    Engine::RegisterType<WaitUntil::TutorialWaitUntilShow>();
    Engine::RegisterType<WaitUntil::TutorialWaitUntilHide>();
    Engine::RegisterType<WaitUntil::WaitUntilWindow>();
}

static void RegisterEffectTypes() {
    Engine::RegisterType<EffectSystem::EffectExpiration::TurnsEffectExpiration>();
    Engine::RegisterType<EffectSystem::EffectExpiration::UseCountEffectExpiration>();
    Engine::RegisterType<EffectSystem::IntModification::IntModificationAdd>();
    Engine::RegisterType<EffectSystem::IntModification::IntModificationMultiply>();
    Engine::RegisterType<EffectSystem::TriggerEffects::EffectTriggerDefinition>();
    Engine::RegisterType<EffectSystem::TriggerEffects::EffectTriggerDefinitionsTranslator>();
    Engine::RegisterType<Modifiers::FloatModifier>();
    Engine::RegisterType<Modifiers::Fixed64Modifier>();
    Engine::RegisterType<EditorUtils::NodeEditor::TriggerNodeGraph>();
}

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
    Core::DeclareRequiredServices<QuestSystem::QuestManager>(
        {"quests that renew themselves", {Core::ServiceType::Of<Timer::ITimerManager>()}});
    Engine::RegisterType<QuestSystem::PeriodicTimedQuestCategoryDefinition>();
    Engine::RegisterType<QuestSystem::RelativeTimedQuestCategoryDefinition>();
    Engine::RegisterType<QuestSystem::RandomQuestGenerateStrategy>();
    Engine::RegisterType<QuestSystem::SpecificQuestGenerateStrategy>();
    Engine::RegisterType<QuestSystem::ConditionalQuestGenerateStrategy>();
    Engine::RegisterType<QuestSystem::Data::QuestDataSO>();
    Engine::RegisterType<QuestSystem::Data::QuestDefinitionsTranslator>();
    Engine::RegisterType<QuestSystem::Data::QuestCategoryDefinitionsTranslator>();
    RegisterEffectTypes();
    RegisterTutorialTypes();
}

}  // namespace Orvik
