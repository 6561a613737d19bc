#pragma once
#include "framework/sequencing/sequencer/SequenceActions.h"

namespace Orvik::View::Window {
class WindowDetail;
class WindowManager;
enum class WindowEventType : int;
}  // namespace Orvik::View::Window

namespace Kelmar::UI {

class PopupMessageSequenceAction : public Orvik::SequenceActions::Actions::TweenSequenceAction {  // pauses its tween while a window is open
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

class WaitForTapSequenceAction : public Orvik::SequenceActions::Actions::ARoutineSequenceAction {  // completes with the next tap anywhere
protected:
    Engine::Routine RoutineMethod() override;
};

}  // namespace Kelmar::UI
