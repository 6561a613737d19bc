#pragma once
#include <string>
#include <vector>

#include "engine/core/Guarded.h"
#include "engine/core/Routine.h"
#include "engine/core/Signal.h"
#include "engine/core/Type.h"
#include "engine/scene/Component.h"

namespace Engine {
class Animator;
}

// How a window plays its opening and closing. The usual way is the animator of content/Windows/Parts/Frame, for another look with a clip
// exchanged; tweens (TweenWindowAnimation.h) are for what lies behind it, and for a window that comes into view by itself and only leaves
// as a whole. The window's controller starts it and waits for the finished signals; on opening the callback comes before the signal, on
// closing after it. A part that cannot play counts as finished at once.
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
    virtual void FinishAnimation() = 0;  // the final look at once

protected:
    void OnOpenAnimationFinished();
    void OnCloseAnimationFinished();
    WindowAnimationState _windowAnimationState = WindowAnimationState::Opened;

private:
    Engine::Signal<> _onOpenAnimationFinishedSignal, _onCloseAnimationFinishedSignal;
};

// Starts all that moves together and waits for the last of it. What refuses to start, or fails, is not waited for.
class ATogetherAnimationController : public AWindowAnimationController {
public:
    static void Describe(Engine::TypeBuilder<ATogetherAnimationController>& type);
    Animation::WindowAnimationState WindowAnimationState() const { return _state; }
    bool IsOpened() const override { return _state == Animation::WindowAnimationState::Opened; }
    bool IsAnimating() const override { return IsMoving(_state); }
    void SetToOpenedState() override;
    void SetToClosedState() override;
    bool StartOpenAnimation(Engine::Callback<void()> openFinishedCallback) override;
    bool StartCloseAnimation(Engine::Callback<void()> closeFinishedCallback) override;
    void FinishAnimation() override;

protected:
    void OnStart() override;
    virtual int PartCount() const = 0;  // that will open
    virtual void SetLook(bool open) = 0;
    virtual void StartParts(bool opening) = 0;  // each through StartPart
    virtual void FinishParts(bool opening) = 0;
    template <class Start> void StartPart(Start start) {  // answers whether it will report with OnPartFinished
        ++_animationsFinishedCounter;
        bool hasStarted = false;
        Engine::Guarded([&] { hasStarted = start(); }, this);
        if (!hasStarted) --_animationsFinishedCounter;
    }
    void OnPartFinished();

private:
    void Begin(Animation::WindowAnimationState state);
    Engine::Routine DelayedOpenAnimation(int frames);
    void Complete();

    int OpenAnimationFramesDelay = 2;
    Animation::WindowAnimationState _state = Animation::WindowAnimationState::Closed;
    Engine::Callback<void()> _finishedCallback;
    Engine::RoutineHandle _delayedOpening;
    int _animationsFinishedCounter = 0;
    bool _isUntouched = true;
};

class WindowAnimationController : public ATogetherAnimationController {  // plays segments
public:
    static void Describe(Engine::TypeBuilder<WindowAnimationController>& type);

protected:
    void OnWake() override;
    int PartCount() const override;
    void SetLook(bool open) override;
    void StartParts(bool opening) override;
    void FinishParts(bool opening) override;

private:
    std::vector<Engine::Ref<AWindowAnimationSegment>> AnimationSegments;
};

// A segment that an animator plays: one flag selects open or closed, another skips the way there. The clips' ends call
// "OnOpenAnimationFinished" and "OnCloseAnimationFinished".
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
