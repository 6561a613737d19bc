#pragma once
#include <string>
#include <vector>

#include "engine/core/Routine.h"
#include "engine/core/Signal.h"
#include "engine/core/Type.h"
#include "engine/scene/Component.h"

namespace Engine {
class Animator;
}

// How a window plays its opening and closing. The window's controller starts it and waits for the finished signals; on opening the
// callback comes before the signal, on closing after it. A part that cannot play counts as finished at once.
namespace Orvik::View::Window::Animation {

enum class WindowAnimationState : int { Closed = 0, Opening = 1, Opened = 2, Closing = 3 };
inline bool IsMoving(WindowAnimationState state) {
    return state == WindowAnimationState::Opening || state == WindowAnimationState::Closing;
}

class AWindowAnimationController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AWindowAnimationController>& type);
    Engine::Signal<>& OnOpenAnimationFinishedSignal() { return _onOpenAnimationFinishedSignal; }
    Engine::Signal<>& OnCloseAnimationFinishedSignal() { return _onCloseAnimationFinishedSignal; }

    virtual bool IsOpened() const = 0;
    virtual bool IsAnimating() const = 0;
    virtual void SetToOpenedState() = 0;
    virtual void SetToClosedState() = 0;
    virtual bool StartOpenAnimation(Engine::Callback<void()> openFinishedCallback) = 0;
    virtual bool StartCloseAnimation(Engine::Callback<void()> closeFinishedCallback) = 0;
    virtual void FinishAnimation() = 0;  // the final look at once, with everything that follows the end

private:
    Engine::Signal<> _onOpenAnimationFinishedSignal, _onCloseAnimationFinishedSignal;
};

class AWindowAnimationSegment : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AWindowAnimationSegment>& type);
    WindowAnimationState AnimationState() const { return _windowAnimationState; }
    bool IsAnimating() const { return IsMoving(_windowAnimationState); }
    Engine::Signal<>& OnOpenAnimationFinishedSignal() { return _onOpenAnimationFinishedSignal; }
    Engine::Signal<>& OnCloseAnimationFinishedSignal() { return _onCloseAnimationFinishedSignal; }

    virtual void SetToClosedState() = 0;
    virtual void SetToOpenedState() = 0;
    virtual bool StartCloseAnimation() = 0;  // false: it is not open, or already moves
    virtual bool StartOpenAnimation() = 0;
    virtual void FinishAnimation() = 0;  // the final look, without a signal

protected:
    void OnOpenAnimationFinished();
    void OnCloseAnimationFinished();
    WindowAnimationState _windowAnimationState = WindowAnimationState::Opened;

private:
    Engine::Signal<> _onOpenAnimationFinishedSignal, _onCloseAnimationFinishedSignal;
};

// Plays its segments together and waits for all of them.
class WindowAnimationController : public AWindowAnimationController {
public:
    static void Describe(Engine::TypeBuilder<WindowAnimationController>& type);
    Animation::WindowAnimationState WindowAnimationState() const { return _state; }
    bool IsOpened() const override { return _state == Animation::WindowAnimationState::Opened; }
    bool IsAnimating() const override { return IsMoving(_state); }
    void SetToOpenedState() override;
    void SetToClosedState() override;
    bool StartOpenAnimation(Engine::Callback<void()> openFinishedCallback) override;
    bool StartCloseAnimation(Engine::Callback<void()> closeFinishedCallback) override;
    void FinishAnimation() override;

protected:
    void OnWake() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    Engine::Routine DelayedOpenAnimation(int frames);
    void StartSegments();
    void OnSegmentFinished();
    void Complete();

    int OpenAnimationFramesDelay = 2;
    std::vector<Engine::Ref<AWindowAnimationSegment>> AnimationSegments;
    Animation::WindowAnimationState _state = Animation::WindowAnimationState::Closed;
    Engine::Callback<void()> _finishedCallback;
    Engine::RoutineHandle _delayedOpening;
    int _animationsFinishedCounter = 0;
    bool _isUntouched = true;
};

// A segment that an animator plays: one flag selects open or closed, another skips the way there. The clips' ends call
// "OpenFinished" and "CloseFinished".
class WindowAnimationBridge : public AWindowAnimationSegment {
public:
    static void Describe(Engine::TypeBuilder<WindowAnimationBridge>& type);
    void SetToClosedState() override;
    void SetToOpenedState() override;
    bool StartCloseAnimation() override;
    bool StartOpenAnimation() override;
    void FinishAnimation() override;

private:
    bool CanPlay() const;
    void Play(bool open);

    Engine::Ref<Engine::Animator> Animator;
    bool SkipAnimation = false;
    std::string AnimatorOpenParam = "isOpen", AnimatorSkipParameter = "skipAnim";
};

}  // namespace Orvik::View::Window::Animation
