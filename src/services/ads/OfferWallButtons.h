#pragma once
#include "framework/ui/states/StatePreset.h"
#include "framework/view/ParentViewBehaviour.h"
#include "services/ads/OfferWall.h"

namespace Engine {
class Button;
}
namespace Orvik::StateControls::Toggle {
class AToggleableBehaviour;
}

namespace Orvik::Adverts::OfferWallUtils {

enum class ActionOnOfferWallAvailabilityChanged : int {
    SetButtonInteractable = 0,
    SetToggle = 1,
    SetButtonActive = 2,  // _button then stands on a child: whoever is switched off is not shown again and does not ask
    SetGraphicAlpha = 3,  // half seen while there is no wall; it can be tapped all the same
    DispatchEvent = 4     // nothing: the owner listens to the signals
};
inline std::array<Engine::EnumName, 5> EnumNames(ActionOnOfferWallAvailabilityChanged) {
    return {{{"SetButtonInteractable", 0}, {"SetToggle", 1}, {"SetButtonActive", 2}, {"SetGraphicAlpha", 3}, {"DispatchEvent", 4}}};
}

class OpenOfferWallButton : public Orvik::View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OpenOfferWallButton>& type);
    const std::string& LocationID() const { return PlacementID; }
    void SetLocationID(std::string locationID) { PlacementID = std::move(locationID); }

    Engine::Signal<> SignalOfferWallAvailable;  // a tap found no wall
    Engine::Signal<bool> SignalOfferWallVisible;

protected:
    void OnShow() override;
    virtual void OnFailedToShowOfferWall();
    virtual bool IsOfferWallAndRewardReady() const;
    virtual void UpdateState(bool ready);
    virtual void OnClick();
    Engine::Button* Button() const;

private:
    void OnAvailabilityChanged(bool);
    void OnVisibilityChanged(bool visible);

    Engine::Ref<Engine::Button> _button;  // none: the one on its object
    ActionOnOfferWallAvailabilityChanged WhenOfferWallAvailabilityChanged = ActionOnOfferWallAvailabilityChanged::SetButtonInteractable;
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> _toggleableBehaviour;
    std::string PlacementID;  // empty: the default one
};

enum class BtnState : int { Idle = 0, WaitingForResult = 1, Failed = 2, NothingNew = 3 };

// Asks the wall for new credits; one question each time it is shown.
class AOfferWallCurrencyUpdateButton : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AOfferWallCurrencyUpdateButton>& type);
    BtnState CurrentState() const { return _currentState; }

protected:
    void OnShow() override;
    virtual void SetState(BtnState state);
    virtual void OnClick();
    virtual void OnFailedToGetUpdate(const std::string& error);
    virtual void OnRewardReceived(const IRewardInstance::Ptr& reward);
    virtual bool ClaimReward(IRewardInstance& reward);          // true: the player has it
    virtual bool ClaimRewardSilently(IRewardInstance& reward);  // he has it, and the reward holds what the screens still have to show

private:
    using StatePreset = StateControls::StateChange::BaseStatePreset;
    void OnCurrencyUpdateReceived(OfferWallCurrencyUpdates updates);
    void OnRequestFailed(std::string error) { OnFailedToGetUpdate(error); }
    Engine::Button* Button() const;

    Engine::Ref<Engine::Button> _button;  // none: the one on its object
    StatePreset IdlePreset, WaitingForResultPreset, FailedPreset, NothingNewPreset;
    BtnState _currentState = BtnState::Idle;
};

class OfferWallCurrencyUpdateButton : public AOfferWallCurrencyUpdateButton {
public:
    static void Describe(Engine::TypeBuilder<OfferWallCurrencyUpdateButton>& type);

protected:
    void OnRewardReceived(const IRewardInstance::Ptr& reward) override;

private:
    Engine::Ref<Orvik::View::Window::WindowDefinition> ClaimRewardWindow;  // may be none
};

}  // namespace Orvik::Adverts::OfferWallUtils
