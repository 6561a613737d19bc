#include "framework/view/LowMemoryDetectionForPreload.h"

#include "engine/content/ContentUse.h"
#include "engine/core/Log.h"
#include "engine/platform/Application.h"
#include "engine/platform/Preferences.h"
#include "engine/render/Mesh.h"
#include "framework/core/AGame.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;

namespace Orvik::View {

namespace {
constexpr std::string_view OverridePreferenceKey = "Preload_UserOverride";
}

void LowMemoryDetectionForPreload::Describe(TypeBuilder<LowMemoryDetectionForPreload>& type) { type.Base<Component>(); }
bool LowMemoryDetectionForPreload::PreloadUserOverride() { return Preferences::Int(OverridePreferenceKey, 0) == 1; }
void LowMemoryDetectionForPreload::SetPreloadUserOverride(bool on) {
    Preferences::SetInt(OverridePreferenceKey, on);
    Preferences::Save();
}
void LowMemoryDetectionForPreload::OnStart() {
    Application::SignalLowMemory().AddListener({this, &LowMemoryDetectionForPreload::OnLowMemory});
}
void LowMemoryDetectionForPreload::OnLowMemory() {
    if (PreloadUserOverride()) return;
    Window::WindowManager::SetPreloadUserTurnedOn(false);
    Screen::ScreenManager::SetPreloadUserTurnedOn(false);
    StartRoutine(FreeUnusedMemory());
}
Routine LowMemoryDetectionForPreload::FreeUnusedMemory() {
    if (auto* windows = Core::AGame::Service<Window::WindowManager>()) windows->DestroyPooledWindows();
    co_await NextFrame();  // the windows use their assets until they are destroyed, later in this frame
    Mesh::FreeVariants();
    const int unloadedCount = Content::UnloadUnused();
    Log::Info("Low memory: " + std::to_string(unloadedCount) + " unused assets have been unloaded.");
}

}  // namespace Orvik::View
