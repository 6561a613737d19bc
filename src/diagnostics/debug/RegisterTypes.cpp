#include "diagnostics/RegisterDiagnostics.h"
#include "diagnostics/debug/Cheats.h"
#include "engine/core/TypeBuilder.h"

namespace Kelmar {

void RegisterCheatTypes() {
    Engine::RegisterType<Testing::LevelCheats>();
    Engine::RegisterType<Testing::ProgressCheats>();
    Engine::RegisterType<Testing::SequencerDebugger>();
    Engine::RegisterType<Utils::TestSceneHelper>();
    Engine::RegisterType<Utils::RedirectSelectionToParent>();
    Engine::RegisterType<Orvik::Debugging::Cheats::CheatsInitializer>();
}

}  // namespace Kelmar
