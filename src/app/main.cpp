#include "BuildSettings.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/platform/Host.h"
#include "engine/scene/Loop.h"
#include "game/RegisterGame.h"

using namespace Engine;

namespace {

HostSetup Setup() {
    return {.ProductName = std::string(BuildSettings::ProductName),
            .CompanyName = std::string(BuildSettings::CompanyName),
            .Identifier = std::string(BuildSettings::Identifier),
            .Version = std::string(BuildSettings::Version)};
}

}  // namespace

int main() {
    try {
        Kelmar::RegisterGame();
        Host host(Setup(), [](double realSeconds) { Loop::Step(realSeconds); });
        Loop::Start("Scenes/Start");
        host.Run();
        return 0;
    } catch (const std::exception& error) {  // no content, say: nothing can be played
        Log::Error(error.what());
        ResetProcessState();
        return 1;
    }
}
