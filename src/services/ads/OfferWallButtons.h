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

// How an OpenOfferWallButton shows whether an offer wall is ready.
enum class ActionOnOfferWallAvailabilityChanged : int {
    SetButtonInteractable = 0,
    SetToggle = 1,
    SetButtonActive = 2,  // activates or deactivates the object of the button
    SetGraphicAlpha = 3,  // makes the button half transparent while no offer wall is ready, but does not disable it
    DispatchEvent = 4     // leaves the button as it is
};
inline std::array<Engine::EnumName, 5> EnumNames(ActionOnOfferWallAvailabilityChanged) {
    return {{{"SetButtonInteractable", 0}, {"SetToggle", 1}, {"SetButtonActive", 2}, {"SetGraphicAlpha", 3}, {"DispatchEvent", 4}}};
}

class OpenOfferWallButton : public Orvik::View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OpenOfferWallButton>& type);
    const std::string& LocationID() const { return PlacementID; }
    void SetLocationID(std::string locationID) { PlacementID = std::move(locationID); }

    Engine::Signal<> SignalOfferWallAvailable;  // despite its name, this signal is dispatched when a click could not open the offer wall
    Engine::Signal<bool> SignalOfferWallVisible;

protected:
    void OnShow() override;
    virtual void OnFailedToShowOfferWall();
    virtual bool IsOfferWallAndRewardReady() const;
    virtual void UpdateState(bool isAvailable);
    virtual void OnClick();
    Engine::Button* Button() const;

private:
    void OnAvailabilityChanged(bool);
    void OnVisibilityChanged(bool visible);

    Engine::Ref<Engine::Button> _button;  // if null, the Button on the same object is used
    ActionOnOfferWallAvailabilityChanged WhenOfferWallAvailabilityChanged = ActionOnOfferWallAvailabilityChanged::SetButtonInteractable;
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> _toggleableBehaviour;
    std::string PlacementID;  // empty for the default placement
};

enum class BtnState : int { Idle = 0, WaitingForResult = 1, Failed = 2, NothingNew = 3 };

// A button that requests new credits from the offer wall. If a request has failed or there are no new credits, the button ignores clicks
// until the view is shown again.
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
    virtual bool ClaimReward(IRewardInstance& reward);          // returns true if the player has received the reward
    virtual bool ClaimRewardSilently(IRewardInstance& reward);  // like ClaimReward(), but the currency displays keep the old amount

private:
    using StatePreset = StateControls::StateChange::BaseStatePreset;
    void OnCurrencyUpdateReceived(OfferWallCurrencyUpdates updates);
    void OnRequestFailed(std::string error) { OnFailedToGetUpdate(error); }
    Engine::Button* Button() const;

    Engine::Ref<Engine::Button> _button;  // if null, the Button on the same object is used
    StatePreset IdlePreset, WaitingForResultPreset, FailedPreset, NothingNewPreset;
    BtnState _currentState = BtnState::Idle;
};

class OfferWallCurrencyUpdateButton : public AOfferWallCurrencyUpdateButton {
public:
    static void Describe(Engine::TypeBuilder<OfferWallCurrencyUpdateButton>& type);

protected:
    void OnRewardReceived(const IRewardInstance::Ptr& reward) override;

private:
    Engine::Ref<Orvik::View::Window::WindowDefinition> ClaimRewardWindow;  // may be null
};

}  // namespace Orvik::Adverts::OfferWallUtils
