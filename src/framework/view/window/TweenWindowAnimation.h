#pragma once
#include <span>

#include "framework/view/window/TweenAnimations.h"
#include "framework/view/window/WindowAnimation.h"

namespace Orvik::View::Window::Animation::Tweening {

// Animates a window with one preset when it opens and another preset when it closes. If there is no CloseAnimationPreset, the
// OpenAnimationPreset is played in the opposite direction to close the window.
class WindowAnimationPresetsController : public ATogetherAnimationController {
public:
    static void Describe(Engine::TypeBuilder<WindowAnimationPresetsController>& type);
    void SetToOpenedState() override {
        if (OpenAnimationPreset) ATogetherAnimationController::SetToOpenedState();
    }
    void SetToClosedState() override {
        if (OpenAnimationPreset) ATogetherAnimationController::SetToClosedState();
    }
    bool StartOpenAnimation(Engine::Callback<void()> openFinishedCallback) override;    // returns false if there is no OpenAnimationPreset
    bool StartCloseAnimation(Engine::Callback<void()> closeFinishedCallback) override;  // returns false if there is no preset at all

protected:
    void OnDestroy() override { FinishAnimation(); }
    int SubAnimationCount() const override;
    void SetToFinalState(Animation::WindowAnimationState targetState) override;
    void StartAllSubAnimations(Animation::WindowAnimationState targetState) override;
    void FinishAllSubAnimations(Animation::WindowAnimationState targetState) override;

private:
    using Preset = Engine::Ref<TweenWindowAnimationPreset>;
    template <class Visit> void ForEachAnimation(const Preset& preset, Visit visit) const;
    void ApplyPresetState(const Preset& preset, bool isEndState) const;
    void PlayPreset(Preset preset, bool isBackwards);

    Engine::Ref<Engine::SceneObject> Content, Background, Foreground;
    Preset OpenAnimationPreset, CloseAnimationPreset;
    bool FlipOpenAnimation = false, FlipCloseAnimation = false;  // if true, the preset is played backwards
    float TimeScale = 1;                                         // a value of 2 doubles the duration
    std::vector<Engine::Tween> _currentTweeners;
};

class ATweenSegment : public AWindowAnimationSegment {  // plays tweens on AnimationTarget
public:
    static void Describe(Engine::TypeBuilder<ATweenSegment>& type);
    void SetToClosedState() override { SetState(WindowAnimationState::Closed); }
    void SetToOpenedState() override { SetState(WindowAnimationState::Opened); }
    bool StartCloseAnimation() override { return Start(WindowAnimationState::Closing, WindowAnimationState::Closed); }
    bool StartOpenAnimation() override { return Start(WindowAnimationState::Opening, WindowAnimationState::Opened); }
    void FinishAnimation() override;

protected:
    using Animations = std::span<const Engine::Ref<Base::ATweenAnimation>>;
    virtual Animations AnimationAssets() const = 0;

private:
    void SetState(WindowAnimationState finalState);
    bool Start(WindowAnimationState animatingState, WindowAnimationState finalState);
    void StartTweens(bool isOpening);
    void OnTweenFinished();

    Engine::Ref<Engine::SceneObject> AnimationTarget;
    std::vector<Engine::Tween> _currentTweeners;
    int _remainingCallbacks = 0;
};
class WindowTweenSegment : public ATweenSegment {
public:
    static void Describe(Engine::TypeBuilder<WindowTweenSegment>& type);

protected:
    Animations AnimationAssets() const override { return {&TweenAnimation, TweenAnimation ? 1u : 0u}; }

private:
    Engine::Ref<Base::ATweenAnimation> TweenAnimation;
};
class WindowTweenSegments : public ATweenSegment {
public:
    static void Describe(Engine::TypeBuilder<WindowTweenSegments>& type);

protected:
    Animations AnimationAssets() const override { return TweenAnimations; }

private:
    std::vector<Engine::Ref<Base::ATweenAnimation>> TweenAnimations;
};

}  // namespace Orvik::View::Window::Animation::Tweening
