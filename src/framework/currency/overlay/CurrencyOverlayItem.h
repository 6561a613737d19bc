#pragma once
#include "engine/core/Promise.h"
#include "engine/core/Routine.h"
#include "framework/currency/view/CurrencyController.h"
#include "framework/sequencing/timers/TimerListener.h"

namespace Engine {
class Animator;
class Button;
class Image;
class RichTextLabel;
}  // namespace Engine
namespace Orvik::StateControls::Toggle {
class AToggleableBehaviour;
}
namespace Orvik::CurrencySystem::Overlay {
using Definitions::ABaseCurrencyDefinition;
class AnimatedLayout;

class CurrencyOverlayItem : public Orvik::View::ParentViewBehaviour {  // a bar with the player's balance of one currency
public:
    static void Describe(Engine::TypeBuilder<CurrencyOverlayItem>& type);
    Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition() const { return CurrencyController->CurrencyDefinition(); }
    void SetCurrencyDefinition(Engine::Ref<ABaseCurrencyDefinition> definition) { CurrencyController->SetCurrencyDefinition(definition); }
    bool Clickable() const { return _clickable; }
    void SetClickable(bool clickable);

protected:
    void OnWake() override;
    void OnShow() override;
    void OnHide() override;
    virtual void OnClick() {}
    virtual void HandleCurrencyChange(const Pockets::ICurrencyChange& change);  // called when the amount on the bar changes

private:
    template <class T> void OnCurrencyChange(const Pockets::CurrencyChange<T>& change) { HandleCurrencyChange(change); }
    void SetListeningToClicks(bool listen);

    Engine::Ref<View::GlobalCurrencyController> CurrencyController;
    Engine::Ref<Engine::Button> Button;
    Engine::Ref<Engine::Animator> animator;
    std::string FlashStateName = "Flash", SpentStateName = "Spent";  // triggers
    bool _clickable = true;
    int _animatorHashFlash = 0, _animatorHashSpent = 0;
};

// A bar that is only visible while a window requests its currency, or while chunks fly to it or fall from it. Afterwards it stays for a
// moment and slides out.
class DynamicCurrencyOverlayItem : public CurrencyOverlayItem {
public:
    enum class State : int { Hidden = 0, Showing = 1, Visible = 2, HideTimeOut = 3, Hiding = 4 };
    using AnimationPromise = Engine::Promise<Engine::Ref<ABaseCurrencyDefinition>>;
    static void Describe(Engine::TypeBuilder<DynamicCurrencyOverlayItem>& type);

    State CurrentState() const { return _currentState; }
    bool IsRequested() const { return _isRequested; }
    void SetIsRequested(bool requested);
    bool IsAnimatingAddedChunks() const { return _currentAddedAnimations > 0; }
    bool IsAnimatingSpentChunks() const { return _currentSpentAnimations > 0; }
    void SetChunksAddedAnimationPromise(const AnimationPromise& promise) { KeepVisibleUntil(promise, _currentAddedAnimations); }
    void SetChunksSpentAnimationPromise(const AnimationPromise& promise) { KeepVisibleUntil(promise, _currentSpentAnimations); }
    Engine::Ref<Engine::Transform> AnimationTarget() const { return _animationTarget; }  // where chunks fly to
    void AnimateNotEnoughCurrency();                                                     // turns red and shakes
    void SetTimerID(std::string timerID);  // the badge shows the state of this timer; empty for no badge

    Engine::CallbackList<DynamicCurrencyOverlayItem&> OnStateUpdatedEvent;  // also called if the state is set again to the same value
    Engine::CallbackList<DynamicCurrencyOverlayItem&> OnCurrencyUpdatedEvent;

protected:
    void OnWake() override;
    void OnEnable() override;
    void HandleCurrencyChange(const Pockets::ICurrencyChange& change) override;

private:
    void SetState(State newState);
    void UpdateState();
    void KeepVisibleUntil(const AnimationPromise& promise, int& runningAnimations);
    void StartAnimateOutRoutine(float delay);
    Engine::Routine AnimateOutDelayRoutine(float delay);
    void OnAnimatedIn();
    void OnAnimatedOut() { SetState(State::Hidden); }
    void UpdateNotification();
    void OnTimerStateChange(Timer::TimerState) { UpdateNotification(); }

    Engine::Ref<Engine::Transform> _animationTarget;
    Engine::Ref<AnimatedLayout> _animatedLayout;
    Engine::Ref<Engine::Image> currencyImage;
    Engine::Ref<Engine::RichTextLabel> currencyText;
    float DelayAfterRequired = 0.1f, DelayAfterChunks = 2;  // seconds
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> _notificationToggle;
    bool NotifyWhenTimerActive = false;  // if false, the badge shows while the timer is not active

    State _currentState = State::Hidden;
    bool _isRequested = false;
    int _currentAddedAnimations = 0, _currentSpentAnimations = 0;
    double _chunksAnimationFinished = 0;  // Time::UnscaledNow() at the end of the last animation
    Engine::RoutineHandle _animateOutDelayRoutine;
    Timer::TimerListener _timerListener;
};

}  // namespace Orvik::CurrencySystem::Overlay
