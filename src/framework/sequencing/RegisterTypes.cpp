#include "framework/RegisterFramework.h"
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
}

}  // namespace Orvik
