#include "framework/view/LowMemoryDetectionForPreload.h"

#include "engine/platform/Application.h"
#include "engine/platform/Preferences.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;

namespace Orvik::View {

namespace {
constexpr std::string_view OverridePreference = "Preload_UserOverride";
}

void LowMemoryDetectionForPreload::Describe(TypeBuilder<LowMemoryDetectionForPreload>& type) { type.Base<Component>(); }
bool LowMemoryDetectionForPreload::PreloadUserOverride() { return Preferences::Int(OverridePreference, 0) == 1; }
void LowMemoryDetectionForPreload::SetPreloadUserOverride(bool on) {
    Preferences::SetInt(OverridePreference, on);
    Preferences::Save();
}
void LowMemoryDetectionForPreload::OnStart() {
    Application::SignalLowMemory().AddListener({this, &LowMemoryDetectionForPreload::OnLowMemory});
}
void LowMemoryDetectionForPreload::OnLowMemory() {
    if (PreloadUserOverride()) return;
    Window::WindowManager::SetPreloadUserTurnedOn(false);
    Screen::ScreenManager::SetPreloadUserTurnedOn(false);
}

}  // namespace Orvik::View
