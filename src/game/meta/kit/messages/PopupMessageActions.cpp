#include "game/meta/kit/messages/PopupMessageActions.h"

#include "engine/ui/Pointer.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;
using namespace Orvik::View::Window;

namespace Kelmar::UI {

PopupMessageSequenceAction::PopupMessageSequenceAction(Engine::Tween tween, float delay)
    : TweenSequenceAction(tween, delay), _windowManager(Orvik::Core::AGame::Service<WindowManager>()) {}
void PopupMessageSequenceAction::Play() {
    TweenSequenceAction::Play();
    if (!_windowManager || _isWindowEventListenerRegistered) return;
    _isWindowEventListenerRegistered = true;
    _windowManager->WindowEventSignal().AddListener({this, &PopupMessageSequenceAction::OnWindowEvent});
    RefreshPausedState();
}
void PopupMessageSequenceAction::HandleTweenCompleted() {
    if (_isWindowEventListenerRegistered && _windowManager)
        _windowManager->WindowEventSignal().RemoveListener({this, &PopupMessageSequenceAction::OnWindowEvent});
    _isWindowEventListenerRegistered = false;
    TweenSequenceAction::HandleTweenCompleted();
}
void PopupMessageSequenceAction::OnWindowEvent(WindowEventType type, WindowDetail*) {
    const bool hasOpenedOrClosed =
        type == WindowEventType::Opening || type == WindowEventType::Closed || type == WindowEventType::AllClosed;
    if (hasOpenedOrClosed) RefreshPausedState();
}
void PopupMessageSequenceAction::RefreshPausedState() {
    if (!IsActive() || IsCompleted()) return;
    const bool isWindowOpen = !_windowManager->OpenedWindows().empty();
    if (isWindowOpen && !IsPaused()) Pause();
    if (!isWindowOpen && IsPaused()) Play();
}

Routine WaitForTapSequenceAction::RoutineMethod() {
    while (!Pointer::WasPressedThisFrame()) co_await NextFrame();
}

}  // namespace Kelmar::UI
