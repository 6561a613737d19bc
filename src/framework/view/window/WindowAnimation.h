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

// Opening and closing animations of windows. BaseWindowController starts them and waits until they have finished. When a window has opened,
// the callback is called before the finished signal; when it has closed, after it.
//
// Most windows derive from content/Windows/Parts/Frame: an Animator moves the window itself, a tween fades the background behind it. For a
// different look, replace a clip of the Animator. See TweenWindowAnimation.h for windows that are animated by tweens alone.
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
    virtual void FinishAnimation() = 0;  // jumps to the final state; callback and signals follow as usual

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
    virtual void FinishAnimation() = 0;      // jumps to the final state

protected:
    void OnOpenAnimationFinished();
    void OnCloseAnimationFinished();
    WindowAnimationState _windowAnimationState = WindowAnimationState::Opened;

private:
    Engine::Signal<> _onOpenAnimationFinishedSignal, _onCloseAnimationFinishedSignal;
};

// Base of controllers that play several animations, the parts, at the same time. The window has opened or closed when the last part has
// finished. A part that does not start, or throws while starting, is skipped.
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
    virtual int SubAnimationCount() const = 0;             // parts that play when the window opens
    virtual void SetToFinalState(bool open) = 0;           // without animation
    virtual void StartAllSubAnimations(bool opening) = 0;  // must start each part through StartSubAnimation
    virtual void FinishAllSubAnimations(bool opening) = 0;
    template <class Start>
    void StartSubAnimation(Start start) {  // start() returns true if OnSubAnimationFinished will be called for the part
        ++_animationsFinishedCounter;
        bool hasStarted = false;
        Engine::TryOrLog([&] { hasStarted = start(); }, this);
        if (!hasStarted) --_animationsFinishedCounter;
    }
    void OnSubAnimationFinished();

private:
    void EnterAnimatingState(Animation::WindowAnimationState state);
    Engine::Routine DelayedOpenAnimation(int frames);
    void EnterFinalStateAndNotify();

    int OpenAnimationFramesDelay = 2;
    Animation::WindowAnimationState _state = Animation::WindowAnimationState::Closed;
    Engine::Callback<void()> _finishedCallback;
    Engine::RoutineHandle _delayedOpening;
    int _animationsFinishedCounter = 0;
    bool _isStateUnset = true;  // until the first animation or SetTo...State call
};

class WindowAnimationController : public ATogetherAnimationController {  // plays its AnimationSegments
public:
    static void Describe(Engine::TypeBuilder<WindowAnimationController>& type);

protected:
    void OnWake() override;
    int SubAnimationCount() const override;
    void SetToFinalState(bool open) override;
    void StartAllSubAnimations(bool opening) override;
    void FinishAllSubAnimations(bool opening) override;

private:
    std::vector<Engine::Ref<AWindowAnimationSegment>> AnimationSegments;
};

// A segment that is played by an Animator: one of its parameters selects open or closed, another skips the transition. The clips must call
// "OnOpenAnimationFinished" and "OnCloseAnimationFinished" with an event at their end.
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
