#include "tests/support/HiddenHost.h"

#include <dlfcn.h>
#include <link.h>

#include "engine/RegisterEngine.h"
#include "engine/core/ProcessState.h"
#include "engine/platform/Application.h"
#include "engine/platform/ApplicationState.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "engine/render/GraphicsDevice.h"
#include "engine/scene/Loop.h"

extern "C" SDL_Window* SDL_GL_GetCurrentWindow();

using namespace Engine;

// A graphics driver that is unloaded leaves memory behind that nobody can name any more. So it stays, whatever the window does.
static void KeepLibraries() {
    dl_iterate_phdr(
        [](dl_phdr_info* library, std::size_t, void*) {
            if (library->dlpi_name && *library->dlpi_name) dlopen(library->dlpi_name, RTLD_NOW | RTLD_NOLOAD | RTLD_NODELETE);
            return 0;
        },
        nullptr);
}

HiddenHost::HiddenHost(int width, int height) {
    RegisterEngine();
    _host = std::make_unique<Host>(HostSetup{.ProductName = "Tests", .Display = HostDisplay::Hidden, .Width = width, .Height = height},
                                   Loop::Step);
    KeepLibraries();
}

void HiddenHost::Restart(bool quits) {
    const ScreenInfo screen = Screen();
    const HostSetup setup = Application::Setup();
    if (quits) {
        Application::SignalQuitting().Dispatch();
        Preferences::Save();
    }
    ResetProcessState();
    SetScreen(screen);
    ApplicationState::Instance().Setup = setup;
}

void HiddenHost::LoseGraphics() {
    _window = SDL_GL_GetCurrentWindow();
    GraphicsDevice::Close();
}
bool HiddenHost::RestoreGraphics() { return GraphicsDevice::Open(_window); }

HiddenHost::~HiddenHost() {
    if (_host->HasQuit()) return;  // or the next one would be asked to
    Application::Quit();
    _host->Step(0);
}
