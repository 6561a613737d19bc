#include "tests/support/HiddenHost.h"

#include <dlfcn.h>
#include <link.h>

#include "engine/RegisterEngine.h"
#include "engine/core/Resettable.h"
#include "engine/platform/Application.h"
#include "engine/platform/ApplicationState.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "engine/render/GraphicsDevice.h"
#include "engine/scene/Loop.h"

extern "C" SDL_Window* SDL_GL_GetCurrentWindow();

using namespace Engine;

// Prevents all loaded libraries from being unloaded. SDL would unload the graphics driver together with the window, and the leak detector
// could then no longer tell which functions have allocated the driver's memory.
static void KeepLibrariesLoaded() {
    const auto keepLoaded = [](dl_phdr_info* library, std::size_t, void*) {
        const bool hasName = library->dlpi_name && *library->dlpi_name;
        if (hasName) dlopen(library->dlpi_name, RTLD_NOW | RTLD_NOLOAD | RTLD_NODELETE);
        return 0;  // continue with the next library
    };
    dl_iterate_phdr(keepLoaded, nullptr);
}

HiddenHost::HiddenHost(int width, int height) {
    RegisterEngine();
    _host = std::make_unique<Host>(HostSetup{.ProductName = "Tests", .Display = HostDisplay::Hidden, .Width = width, .Height = height},
                                   Loop::Step);
    KeepLibrariesLoaded();
}

void HiddenHost::Restart(bool quitsNormally) {
    const ScreenInfo screen = Screen();
    const HostSetup setup = Application::Setup();
    if (quitsNormally) {
        Application::SignalQuitting().Dispatch();
        Preferences::Save();
    }
    ResetStaticState();
    SetScreen(screen);
    ApplicationState::Instance().Setup = setup;
}

void HiddenHost::LoseGraphics() {
    _window = SDL_GL_GetCurrentWindow();
    GraphicsDevice::Close();
}
bool HiddenHost::RestoreGraphics() { return GraphicsDevice::Open(_window); }

HiddenHost::~HiddenHost() {
    if (_host->HasQuit()) return;  // otherwise the call of Quit() below would end the next host
    Application::Quit();
    _host->Step(0);
}
