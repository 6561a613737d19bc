#pragma once
#include <string>
#include <vector>

#include "engine/core/Routine.h"
#include "engine/core/Signal.h"
#include "engine/core/TryOrLog.h"
#include "engine/core/Type.h"
#include "engine/scene/Component.h"

namespace Engine {
class Animator;
}

// Opening and closing animations of windows. BaseWindowController starts them.
//
// In windows that derive from content/Windows/Parts/Frame, an Animator moves the window itself, and a tween fades the background behind it.
// To change the animation of such a window, replace a clip of its Animator. TweenWindowAnimation.h contains the tweens, and a controller
// for windows without an Animator.
namespace Orvik::View::Window::Animation {

enum class WindowAnimationState : int { Closed = 0, Opening = 1, Opened = 2, Closing = 3 };
inline bool IsTransitioning(WindowAnimationState state) {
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
    virtual void FinishAnimation() = 0;  // ends a running animation in its final state; also calls the callback and sends the signal

private:
    Engine::Signal<> _onOpenAnimationFinishedSignal, _onCloseAnimationFinishedSignal;
};

class AWindowAnimationSegment : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AWindowAnimationSegment>& type);
    WindowAnimationState AnimationState() const { return _windowAnimationState; }
    bool IsAnimating() const { return IsTransitioning(_windowAnimationState); }
    Engine::Signal<>& OnOpenAnimationFinishedSignal() { return _onOpenAnimationFinishedSignal; }
    Engine::Signal<>& OnCloseAnimationFinishedSignal() { return _onCloseAnimationFinishedSignal; }

    virtual void SetToClosedState() = 0;
    virtual void SetToOpenedState() = 0;
    virtual bool StartCloseAnimation() = 0;  // returns false if the segment is closed or already animating
    virtual bool StartOpenAnimation() = 0;   // returns false if the segment is open or already animating
    virtual void FinishAnimation() = 0;      // ends a running animation in its final state

protected:
    void OnOpenAnimationFinished();
    void OnCloseAnimationFinished();
    WindowAnimationState _windowAnimationState = WindowAnimationState::Opened;

private:
    Engine::Signal<> _onOpenAnimationFinishedSignal, _onCloseAnimationFinishedSignal;
};

// Base class of controllers that play several sub-animations at the same time. The window has opened or closed when the last of them has
// finished. A sub-animation that does not start, or that throws while starting, is skipped.
class ATogetherAnimationController : public AWindowAnimationController {
public:
    static void Describe(Engine::TypeBuilder<ATogetherAnimationController>& type);
    Animation::WindowAnimationState WindowAnimationState() const { return _state; }
    bool IsOpened() const override { return _state == Animation::WindowAnimationState::Opened; }
    bool IsAnimating() const override { return IsTransitioning(_state); }
    void SetToOpenedState() override;
    void SetToClosedState() override;
    bool StartOpenAnimation(Engine::Callback<void()> openFinishedCallback) override;
    bool StartCloseAnimation(Engine::Callback<void()> closeFinishedCallback) override;
    void FinishAnimation() override;

protected:
    void OnStart() override;
    virtual int SubAnimationCount() const = 0;  // number of sub-animations that play when the window opens
    // The target state is Opened or Closed.
    virtual void SetToFinalState(Animation::WindowAnimationState targetState) = 0;  // without animation
    // must call StartSubAnimation() for each sub-animation
    virtual void StartAllSubAnimations(Animation::WindowAnimationState targetState) = 0;
    virtual void FinishAllSubAnimations(Animation::WindowAnimationState targetState) = 0;
    // start() returns true if the sub-animation has started. Each started sub-animation must call OnSubAnimationFinished() when it ends.
    template <class Start> void StartSubAnimation(Start start) {
        ++_animationsFinishedCounter;
        bool hasStarted = false;
        Engine::TryOrLog([&] { hasStarted = start(); }, this);
        if (!hasStarted) --_animationsFinishedCounter;
    }
    void OnSubAnimationFinished();

private:
    void EnterAnimatingState(Animation::WindowAnimationState animatingState);
    void PlayAllSubAnimations(Animation::WindowAnimationState targetState);
    Engine::Routine DelayedOpenAnimation(int frames);
    void EnterFinalStateAndNotify();

    int OpenAnimationFramesDelay = 2;
    Animation::WindowAnimationState _state = Animation::WindowAnimationState::Closed;
    Engine::Callback<void()> _finishedCallback;
    Engine::RoutineHandle _delayedOpening;
    int _animationsFinishedCounter = 0;  // sub-animations that have not finished yet, plus 1 until all have started
    // True until the first animation, SetToOpenedState() or SetToClosedState(). If still true in OnStart(), the window counts as open.
    bool _isStateUnset = true;
};

class WindowAnimationController : public ATogetherAnimationController {  // plays its AnimationSegments
public:
    static void Describe(Engine::TypeBuilder<WindowAnimationController>& type);

protected:
    void OnWake() override;
    int SubAnimationCount() const override;
    void SetToFinalState(Animation::WindowAnimationState targetState) override;
    void StartAllSubAnimations(Animation::WindowAnimationState targetState) override;
    void FinishAllSubAnimations(Animation::WindowAnimationState targetState) override;

private:
    std::vector<Engine::Ref<AWindowAnimationSegment>> AnimationSegments;
};

// A segment that is played by an Animator. One parameter of the Animator opens or closes the window, another skips the animation. At the
// end of their clips, the animations must call "OnOpenAnimationFinished" or "OnCloseAnimationFinished" with an event.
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
    void Play(WindowAnimationState animatingState);

    Engine::Ref<Engine::Animator> Animator;
    bool SkipAnimation = false;
    std::string AnimatorOpenParam = "isOpen", AnimatorSkipParameter = "skipAnim";
};

}  // namespace Orvik::View::Window::Animation
