#include "framework/RegisterFramework.h"
#include "framework/sequencing/sequencer/Sequencer.h"

namespace Orvik {

void RegisterSequencingTypes() {
    Engine::RegisterType<SequenceActions::RegisterISequencer>();
    Engine::RegisterType<SequenceActions::SequencerInitializer>();
}

}  // namespace Orvik
