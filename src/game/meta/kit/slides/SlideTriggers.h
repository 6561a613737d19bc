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

// What makes panels slide. The further a panel is to the top right, the later it comes and the sooner it goes.
namespace Kelmar::UI {

class BaseAutoSlideIn : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BaseAutoSlideIn>& type);

protected:
    void OnWake() override;
    virtual Engine::Vec2 MultiplierByAxis() const { return DefaultMultiplierByAxis; }
    virtual float AdditionalSlideInDelay() const { return _AdditionalSlideInDelay; }
    void Slide(bool isIn) const {
        if (isIn)
            SlideIn->TweenSlideIn();
        else
            SlideIn->TweenSlideOut();
    }

    Engine::Ref<UI::SlideIn> SlideIn;

private:
    void InitDelays();

    Engine::Vec2 DefaultMultiplierByAxis{0.12f, 0.33f};  // seconds across the whole screen
    float _AdditionalSlideInDelay = 0;
};

class AutoSlideByGameState : public BaseAutoSlideIn {  // there in the states that are ticked
public:
    static void Describe(Engine::TypeBuilder<AutoSlideByGameState>& type);

protected:
    void OnStart() override;
    virtual bool IsActive() const;
    void UpdateState() { Slide(IsActive()); }

private:
    void OnGameStateChanged(Gameplay::IGameState&) { UpdateState(); }

    bool Menu = false, Playing = true, Failed = false, Won = false;
    bool VendorOnly = false;  // won levels that end at a trader
    bool Default = false;     // no level yet
};

class AutoSlideInView : public BaseAutoSlideIn {  // comes with its view, each time
public:
    static void Describe(Engine::TypeBuilder<AutoSlideInView>& type);

protected:
    void OnShow() override;
    Engine::Vec2 MultiplierByAxis() const override { return _multiplierByAxis; }

private:
    Engine::Vec2 _multiplierByAxis{0.5f};
};

class AutoSlideInsideGameplay : public BaseAutoSlideIn {  // while a level is played
public:
    static void Describe(Engine::TypeBuilder<AutoSlideInsideGameplay>& type) { type.Base<BaseAutoSlideIn>(); }

protected:
    void OnStart() override;

private:
    void OnGameStateChanged(Gameplay::IGameState& state) { UpdateState(&state); }
    void UpdateState(const Gameplay::IGameState* state);
};

class AutoSlideOutsideGameplay : public BaseAutoSlideIn {  // while none is
public:
    static void Describe(Engine::TypeBuilder<AutoSlideOutsideGameplay>& type) { type.Base<BaseAutoSlideIn>(); }

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    using Variable = Orvik::DataStructures::Variables::AVariableOf<bool>;
    void OnGameplayInProgressChanged(Variable* variable, const bool& /*oldValue*/) { Slide(!variable->Value()); }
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
