#include "diagnostics/debug/Cheats.h"

#include "engine/core/TypeBuilder.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Controls.h"
#include "framework/sequencing/sequencer/Sequencer.h"

using namespace Engine;

namespace Kelmar::Testing {

void ACheats::Describe(TypeBuilder<ACheats>& type) { type.Base<Component>(); }
void LevelCheats::Describe(TypeBuilder<LevelCheats>& type) { type.Base<ACheats>(); }
void ProgressCheats::Describe(TypeBuilder<ProgressCheats>& type) { type.Base<ACheats>(); }

void SequencerDebugger::Describe(TypeBuilder<SequencerDebugger>& type) { type.Base<Component>(); }
Orvik::SequenceActions::ISequencer* SequencerDebugger::Sequencer() const {
    return Orvik::Core::AGame::Service<Orvik::SequenceActions::ISequencer>();
}

}  // namespace Kelmar::Testing
namespace Kelmar::Utils {

void TestSceneHelper::Describe(TypeBuilder<TestSceneHelper>& type) { type.Base<Component>(); }
void RedirectSelectionToParent::Describe(TypeBuilder<RedirectSelectionToParent>& type) { type.Base<Component>(); }

}  // namespace Kelmar::Utils
namespace Orvik::Debugging::Cheats {

void CheatsInitializer::Describe(TypeBuilder<CheatsInitializer>& type) {
    type.Base<Component>()
        .Field<&CheatsInitializer::InstantiateButton>("InstantiateButton")
        .Field<&CheatsInitializer::ButtonTemplate>("ButtonTemplate")
        .Field<&CheatsInitializer::ButtonSpawnTransform>("ButtonSpawnTransform")
        .Field<&CheatsInitializer::ButtonOffset>("ButtonOffset")
        .Field<&CheatsInitializer::_button>("_button")
        .Field<&CheatsInitializer::CheatsID>("CheatsID");
}

}  // namespace Orvik::Debugging::Cheats
