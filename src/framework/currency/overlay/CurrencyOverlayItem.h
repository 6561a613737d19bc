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
    virtual void HandleCurrencyChange(const Pockets::ICurrencyChange& change);

private:
    template <class T> void OnCurrencyChange(const Pockets::CurrencyChange<T>& change) { HandleCurrencyChange(change); }
    void SetListeningToClicks(bool listen);

    Engine::Ref<View::GlobalCurrencyController> CurrencyController;
    Engine::Ref<Engine::Button> Button;
    Engine::Ref<Engine::Animator> animator;
    std::string FlashStateName = "Flash", SpentStateName = "Spent";  // triggers of the animator for a gain and for a loss
    bool _clickable = true;
    int _animatorHashFlash = 0, _animatorHashSpent = 0;
};

// A currency bar that is hidden while nobody needs it. The bar slides in when a window requests its currency, or to show an animated
// change.
class DynamicCurrencyOverlayItem : public CurrencyOverlayItem {
public:
    // HideTimeOut: the bar is still visible, but slides out after a delay.
    enum class State : int { Hidden = 0, Showing = 1, Visible = 2, HideTimeOut = 3, Hiding = 4 };
    using AnimationPromise = Engine::Promise<Engine::Ref<ABaseCurrencyDefinition>>;
    static void Describe(Engine::TypeBuilder<DynamicCurrencyOverlayItem>& type);

    State CurrentState() const { return _currentState; }
    bool IsRequested() const { return _isRequested; }
    void SetIsRequested(bool requested);
    bool IsAnimatingAddedChunks() const { return _currentAddedAnimations > 0; }
    bool IsAnimatingSpentChunks() const { return _currentSpentAnimations > 0; }
    // The bar stays visible until all animated gains and losses have ended. `promise` tells when the animation ends.
    void SetChunksAddedAnimationPromise(const AnimationPromise& promise);
    void SetChunksSpentAnimationPromise(const AnimationPromise& promise);
    Engine::Ref<Engine::Transform> AnimationTarget() const { return _animationTarget; }  // the icons of a gain fly here
    void AnimateNotEnoughCurrency();       // the image and the text of the bar turn red and shake
    void SetTimerID(std::string timerID);  // the timer decides when the bar has a notification badge; with an empty ID, it has none

    // Also called if the state stays the same, for example when a gain is animated while the bar is already visible.
    Engine::CallbackList<DynamicCurrencyOverlayItem&> OnStateUpdatedEvent;
    Engine::CallbackList<DynamicCurrencyOverlayItem&> OnCurrencyUpdatedEvent;

protected:
    void OnWake() override;
    void OnEnable() override;
    void HandleCurrencyChange(const Pockets::ICurrencyChange& change) override;

private:
    void SetState(State newState);
    void UpdateState();
    void OnAddedAnimationEnded();
    void OnSpentAnimationEnded();
    void OnLastAnimationEnded();  // called when all animated gains, or all animated losses, have ended
    void ShowBar();
    void HideBar();
    float DelayBeforeHiding() const;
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
    bool NotifyWhenTimerActive = false;  // true: the badge is visible while the timer is active; false: while it is not active

    State _currentState = State::Hidden;
    bool _isRequested = false;
    int _currentAddedAnimations = 0, _currentSpentAnimations = 0;
    double _chunksAnimationFinished = 0;  // Time::UnscaledNow() at the end of the last animated gain or loss
    Engine::RoutineHandle _animateOutDelayRoutine;
    Timer::TimerListener _timerListener;
};

}  // namespace Orvik::CurrencySystem::Overlay
