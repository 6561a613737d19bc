#pragma once
#include "engine/core/Signal.h"
#include "engine/core/TypeBuilder.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "framework/data/SerializableValues.h"
#include "framework/ui/states/StatePreset.h"

namespace Engine {
class Animator;
class CanvasGroup;
class RectTransform;
}  // namespace Engine
namespace Orvik::StateControls::Toggle {
class AToggleableBehaviour;
}

// Panels that slide into and out of view. Panels that are moved by tweens also move while the game is paused. A new panel is in view, so
// it must be moved out of view before it can slide in. The triggers in SlideTriggers.h do this:
//
//     panel.SetStateOut();   // without animation
//     panel.TweenSlideIn();  // does nothing if the panel is already in view or sliding in
namespace Kelmar::UI {

enum class SlideTargetState : int { In = 0, Out = 1 };
enum class SlideState : int { Undefined = 0, SlidingIn = 1, In = 2, SlidingOut = 3, Out = 4 };

class SlideIn : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SlideIn>& type);
    SlideTargetState CurrentTargetState() const { return _targetState; }
    SlideState CurrentState() const { return _currentState; }
    void SetStateIn();
    void SetStateOut();
    void TweenSlideIn();
    void TweenSlideOut();

    float SlideInDelay = 0, SlideOutDelay = 0;
    Engine::Signal<SlideState> SignalStateChanged;

protected:
    Engine::RectTransform& Rectangle() const;
    virtual void SetStateInImpl() = 0;
    virtual void SetStateOutImpl() = 0;
    // Start the animation and return its tween. A subclass without tweens returns an empty Tween. CurrentState() then stays SlidingIn or
    // SlidingOut.
    virtual Engine::Tween SlideInImpl() = 0;
    virtual Engine::Tween SlideOutImpl() = 0;
    void SetInteractive(bool interactive);

    Engine::Ref<Engine::CanvasGroup> canvasGroup;  // may be null
    float Duration = 0.5f;

private:
    void SetCurrentState(SlideState state);

    bool interactableWhenActive = true, blocksRaycastsWhenActive = true;
    Engine::Ease SlideInTween = Engine::Ease::OutBack, SlideOutTween = Engine::Ease::InBack;
    SlideTargetState _targetState = SlideTargetState::In;
    SlideState _currentState = SlideState::Undefined;
};

class SlideInAnchoredPosition : public SlideIn {
public:
    static void Describe(Engine::TypeBuilder<SlideInAnchoredPosition>& type);
    Engine::Vec2 InAnchoredPosition() const { return _InAnchoredPosition; }
    void SetInAnchoredPosition(Engine::Vec2 position) { _InAnchoredPosition = position; }
    Engine::Vec2 OutAnchoredPosition() const { return _OutAnchoredPosition; }
    void SetOutAnchoredPosition(Engine::Vec2 position) { _OutAnchoredPosition = position; }

protected:
    void SetStateInImpl() override;
    void SetStateOutImpl() override;
    Engine::Tween SlideInImpl() override;
    Engine::Tween SlideOutImpl() override;

private:
    Engine::Vec2 _InAnchoredPosition{0}, _OutAnchoredPosition{0};
};

// Slides a panel horizontally or vertically. The panel's initial position is the position in view.
class ASlideInSingleAxis : public SlideInAnchoredPosition {
public:
    static constexpr float OutOffset = 50;
    static void Describe(Engine::TypeBuilder<ASlideInSingleAxis>& type) { type.Base<SlideIn>(); }

protected:
    void OnWake() override { InitPositions(); }
    void SetStateOutImpl() override;
    virtual Engine::Vec2 GetBaseVector() const = 0;

private:
    void InitPositions();
    bool _hasPositions = false;
};
class SlideInHorizontal : public ASlideInSingleAxis {
public:
    static void Describe(Engine::TypeBuilder<SlideInHorizontal>& type) { type.Base<ASlideInSingleAxis>(); }

protected:
    Engine::Vec2 GetBaseVector() const override { return {1, 0}; }
};
class SlideInVertical : public ASlideInSingleAxis {
public:
    static void Describe(Engine::TypeBuilder<SlideInVertical>& type) { type.Base<ASlideInSingleAxis>(); }

protected:
    Engine::Vec2 GetBaseVector() const override { return {0, 1}; }
};

class SlideInScale : public SlideIn {
public:
    static void Describe(Engine::TypeBuilder<SlideInScale>& type) { type.Base<SlideIn>(); }

protected:
    void SetStateInImpl() override;
    void SetStateOutImpl() override;
    Engine::Tween SlideInImpl() override;
    Engine::Tween SlideOutImpl() override;
};

class SlideInCanvasGroupAlpha : public SlideIn {  // requires canvasGroup
public:
    static void Describe(Engine::TypeBuilder<SlideInCanvasGroupAlpha>& type) { type.Base<SlideIn>(); }

protected:
    void SetStateInImpl() override { SetAlpha(1); }
    void SetStateOutImpl() override { SetAlpha(0); }
    Engine::Tween SlideInImpl() override { return Fade(1); }
    Engine::Tween SlideOutImpl() override { return Fade(0); }

private:
    void SetAlpha(float alpha);
    Engine::Tween Fade(float alpha);
};

// The panel is moved by an Animator instead of a tween.
class SlideInAnimator : public SlideIn {
public:
    static void Describe(Engine::TypeBuilder<SlideInAnimator>& type);

protected:
    void SetStateInImpl() override { SkipAnimation(/*isIn=*/true); }
    void SetStateOutImpl() override { SkipAnimation(/*isIn=*/false); }
    Engine::Tween SlideInImpl() override { return StartAnimation(/*isIn=*/true); }
    Engine::Tween SlideOutImpl() override { return StartAnimation(/*isIn=*/false); }

private:
    void SkipAnimation(bool isIn);
    Engine::Tween StartAnimation(bool isIn);  // returns an empty Tween, because the Animator moves the panel

    Engine::Ref<Engine::Animator> Animator;
    Orvik::DataStructures::AnimatorParameter AnimatorStateBool, AnimatorSkipTrigger;
    bool Invert = false;  // if true, the parameter AnimatorStateBool is false while the panel is in view
};

class SlideInAnchoredPositionInPositionStatePreset
    : public Orvik::StateControls::StateChange::AStateValuePresetOf<SlideInAnchoredPosition, Engine::Vec2> {
public:
    static void Describe(Engine::TypeBuilder<SlideInAnchoredPositionInPositionStatePreset>& type) { type.Base<AStateValuePresetOf>(); }
    using AStateValuePresetOf::ApplyTo;
    void ApplyTo(SlideInAnchoredPosition& target) const override;
};

// Switches a toggle on or off when a panel changes its state.
class ToggleBySlideInState : public Engine::Component {
public:
    struct StateDefinition {
        static void Describe(Engine::TypeBuilder<StateDefinition>& type);
        bool IsDefined = false;  // if false, the toggle stays as it is
        bool State = false;
    };
    static void Describe(Engine::TypeBuilder<ToggleBySlideInState>& type);

protected:
    void OnWake() override;

private:
    void OnStateChanged(SlideState state);
    void Apply(const StateDefinition& definition);

    Engine::Ref<SlideIn> _SlideIn;
    Engine::Ref<Orvik::StateControls::Toggle::AToggleableBehaviour> _ToggleState;
    StateDefinition _OnStartSlidingIn, _OnIn, _OnStartSlidingOut, _OnOut;
};

}  // namespace Kelmar::UI
