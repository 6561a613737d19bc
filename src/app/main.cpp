#include <span>
#include <string_view>

#include "BuildSettings.h"
#include "diagnostics/debug/game/DebugSwitches.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/platform/Host.h"
#include "engine/scene/Loop.h"
#include "game/RegisterGame.h"

using namespace Engine;

namespace {

HostSetup MakeHostSetup() {
    return {.ProductName = std::string(BuildSettings::ProductName),
            .CompanyName = std::string(BuildSettings::CompanyName),
            .Identifier = std::string(BuildSettings::Identifier),
            .Version = std::string(BuildSettings::Version)};
}

}  // namespace

int main(int argumentCount, char** arguments) {
    try {
        Kelmar::RegisterGame();
        Host host(MakeHostSetup(), [](double realSeconds) { Loop::Step(realSeconds); });
        for (const std::string_view argument : std::span(arguments, static_cast<std::size_t>(argumentCount)))
            Kelmar::Testing::DebugSwitches::TryTurnOn(argument);
        Loop::Start("Scenes/Start");
        host.Run();
        return 0;
    } catch (const std::exception& error) {  // for example, the game cannot start because content/ is missing
        Log::Error(error.what());
        ResetStaticState();
        return 1;
    }
}
