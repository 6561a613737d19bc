#pragma once
#include "framework/data/Variables.h"
#include "framework/view/ViewBehaviour.h"
#include "game/meta/kit/slides/SlideIn.h"

namespace Engine {
class Button;
}
namespace Kelmar::Gameplay {
class IGameState;
}

// Components that decide when a SlideIn panel slides in and out, e.g. when the game state changes or a button is clicked.
namespace Kelmar::UI {

class BaseAutoSlideIn : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BaseAutoSlideIn>& type);

protected:
    void OnWake() override;
    virtual Engine::Vec2 MultiplierByAxis() const { return DefaultMultiplierByAxis; }
    virtual float AdditionalSlideInDelay() const { return _AdditionalSlideInDelay; }
    void SlideInOrOut(bool isIn) const {
        if (isIn)
            SlideIn->TweenSlideIn();
        else
            SlideIn->TweenSlideOut();
    }

    Engine::Ref<UI::SlideIn> SlideIn;

private:
    void InitDelays();

    Engine::Vec2 DefaultMultiplierByAxis{0.12f, 0.33f};  // the maximum horizontal and vertical delay, in seconds
    float _AdditionalSlideInDelay = 0;
};

// Shows the panel in the selected game states and hides it in all others.
class AutoSlideByGameState : public BaseAutoSlideIn {
public:
    static void Describe(Engine::TypeBuilder<AutoSlideByGameState>& type);

protected:
    void OnStart() override;
    virtual bool IsActive() const;
    void UpdateState() { SlideInOrOut(IsActive()); }

private:
    void OnGameStateChanged(Gameplay::IGameState&) { UpdateState(); }

    bool Menu = false, Playing = true, Failed = false, Won = false;
    bool VendorOnly = false;  // if true, Won applies only to levels with a vendor at the end
    bool Default = false;     // if true, the panel is also shown before the first level, when there is no game state
};

class AutoSlideInView : public BaseAutoSlideIn {  // slides the panel in each time the view is shown
public:
    static void Describe(Engine::TypeBuilder<AutoSlideInView>& type);

protected:
    void OnShow() override;
    Engine::Vec2 MultiplierByAxis() const override { return _multiplierByAxis; }

private:
    Engine::Vec2 _multiplierByAxis{0.5f};
};

class AutoSlideInsideGameplay : public BaseAutoSlideIn {  // shows the panel while a level is played
public:
    static void Describe(Engine::TypeBuilder<AutoSlideInsideGameplay>& type) { type.Base<BaseAutoSlideIn>(); }

protected:
    void OnStart() override;

private:
    void OnGameStateChanged(Gameplay::IGameState& state) { UpdateState(&state); }
    void UpdateState(const Gameplay::IGameState* state);
};

class AutoSlideOutsideGameplay : public BaseAutoSlideIn {  // shows the panel while no gameplay is in progress
public:
    static void Describe(Engine::TypeBuilder<AutoSlideOutsideGameplay>& type) { type.Base<BaseAutoSlideIn>(); }

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    using Variable = Orvik::DataStructures::Variables::AVariableOf<bool>;
    static Variable* FindGameplayInProgressVariable();  // may be null
    void OnGameplayInProgressChanged(Variable* isInProgress, const bool& /*oldValue*/) { SlideInOrOut(!isInProgress->Value()); }
};

class SlideByOpenCloseButtons : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SlideByOpenCloseButtons>& type);

protected:
    void OnWake() override;

private:
    void Open() { _TargetSlideIn->TweenSlideIn(); }
    void Close() { _TargetSlideIn->TweenSlideOut(); }

    Engine::Ref<Engine::Button> _OpenButton, _CloseButton;
    Engine::Ref<SlideIn> _TargetSlideIn;
};

}  // namespace Kelmar::UI
