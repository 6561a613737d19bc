#include "framework/view/screen/PauseManager.h"

#include "engine/core/Time.h"
#include "engine/platform/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

using namespace Engine;

namespace Orvik::View::Screen {

void PauseManager::Describe(TypeBuilder<PauseManager>& type) {
    type.Base<Component>().Callable<&PauseManager::Pause>("Pause").Callable<&PauseManager::Quit>("Quit");
}
void PauseManager::OnStart() {
    _canvas = Get<Canvas>();
    if (_canvas) _canvas->SetEnabled(false);
}
void PauseManager::OnFrame() {
    if (Application::IsBackKeyPressed()) Pause();
}
void PauseManager::Pause() {
    if (_canvas) _canvas->SetEnabled(!_canvas->IsEnabled());
    const bool isPaused = Time::Scale() == 0;
    Time::SetScale(isPaused ? 1 : 0);
}
void PauseManager::Quit() { Application::Quit(); }

}  // namespace Orvik::View::Screen
