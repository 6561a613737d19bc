#include "diagnostics/debug/game/DebugSwitches.h"

#include "diagnostics/debug/PhysicsDebugging.h"
#include "engine/content/Content.h"
#include "engine/core/Resettable.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "framework/core/AGame.h"
#include "framework/core/RichText.h"
#include "framework/view/screen/ScreenManager.h"

using namespace Engine;

namespace Kelmar::Testing {

namespace {

struct Switches {
    bool ShowsConsole = false, ShowsSections = false;
};
Switches& SharedSwitches() {
    static constinit Resettable<Switches> switches;
    return *switches;
}

void ShowCurrentSection(Ref<Orvik::View::Screen::ScreenManager>) {
    SceneObject* display = Instantiate(Content::Load<SceneObject>("Hud/CurrentSection"));
    Scenes::KeepAcrossScenes(*display);
}

}  // namespace

bool DebugSwitches::TryTurnOn(std::string_view argument) {
    if (argument == "--casts")
        Physics::PhysicsDebugging::SetCastDrawingEnabled(true);
    else if (argument == "--console")
        SharedSwitches().ShowsConsole = true;
    else if (argument == "--sections")
        SharedSwitches().ShowsSections = true;
    else
        return false;
    return true;
}

void DebugSwitches::OnFirstWake() {
    if (SharedSwitches().ShowsConsole) Orvik::Debug::SetDeveloperConsoleVisible(true);

    // The names of the sections are drawn by the window camera, which exists as soon as the ScreenManager is registered.
    if (SharedSwitches().ShowsSections) Orvik::Core::AGame::WhenService<Orvik::View::Screen::ScreenManager>().Then(&ShowCurrentSection);
}

}  // namespace Kelmar::Testing
