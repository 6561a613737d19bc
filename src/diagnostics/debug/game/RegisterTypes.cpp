#include "diagnostics/debug/game/CurrentSectionDisplay.h"
#include "diagnostics/debug/game/DebugSwitches.h"
#include "diagnostics/debug/game/NotifIconGenerator.h"
#include "diagnostics/debug/game/TestingEditorOverrides.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/Loop.h"
#include "game/RegisterGame.h"

namespace Kelmar {

void RegisterDevelopmentTypes() {
    Engine::RegisterType<NotifIconGenerator>();
    Engine::RegisterType<Testing::CurrentSectionDisplay>();
    Engine::RegisterType<Testing::TestingEditorOverrides>();
    Engine::Loop::AddAfterFirstWake(Testing::DebugSwitches::OnFirstWake);
}

}  // namespace Kelmar
