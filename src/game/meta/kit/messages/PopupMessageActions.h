#pragma once
#include "framework/sequencing/sequencer/SequenceActions.h"

namespace Orvik::View::Window {
class WindowDetail;
class WindowManager;
enum class WindowEventType : int;
}  // namespace Orvik::View::Window

namespace Kelmar::UI {

// Plays a tween, which pauses while a window is open.
class PopupMessageSequenceAction : public Orvik::SequenceActions::Actions::TweenSequenceAction {
public:
    PopupMessageSequenceAction(Engine::Tween tween, float delay);
    void Play() override;

protected:
    void HandleTweenCompleted() override;

private:
    void OnWindowEvent(Orvik::View::Window::WindowEventType type, Orvik::View::Window::WindowDetail* window);
    void RefreshPausedState();

    bool _isWindowEventListenerRegistered = false;
    Engine::Ref<Orvik::View::Window::WindowManager> _windowManager;
};

// Waits until the player taps anywhere on the screen.
class WaitForTapSequenceAction : public Orvik::SequenceActions::Actions::ARoutineSequenceAction {
protected:
    Engine::Routine RoutineMethod() override;
};

}  // namespace Kelmar::UI
