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
    SetButtonActive = 2,  // _button should be on a child object: an inactive view does not check for an offer wall when its window opens
    SetGraphicAlpha = 3,  // half transparent while no offer wall is ready, but can still be clicked
    DispatchEvent = 4     // does not change the button; the game can listen to the signals
};
inline std::array<Engine::EnumName, 5> EnumNames(ActionOnOfferWallAvailabilityChanged) {
    return {{{"SetButtonInteractable", 0}, {"SetToggle", 1}, {"SetButtonActive", 2}, {"SetGraphicAlpha", 3}, {"DispatchEvent", 4}}};
}

class OpenOfferWallButton : public Orvik::View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OpenOfferWallButton>& type);
    const std::string& LocationID() const { return PlacementID; }
    void SetLocationID(std::string locationID) { PlacementID = std::move(locationID); }

    Engine::Signal<> SignalOfferWallAvailable;  // dispatched when a click could not open the offer wall, despite the name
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

    Engine::Ref<Engine::Button> _button;  // null: the Button on the same object
    ActionOnOfferWallAvailabilityChanged WhenOfferWallAvailabilityChanged = ActionOnOfferWallAvailabilityChanged::SetButtonInteractable;
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> _toggleableBehaviour;
    std::string PlacementID;  // empty: the default placement
};

enum class BtnState : int { Idle = 0, WaitingForResult = 1, Failed = 2, NothingNew = 3 };

// A button that requests new credits from the offer wall. After a request that failed or brought nothing, it ignores clicks until it is
// shown the next time.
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
    virtual bool ClaimRewardSilently(IRewardInstance& reward);  // the same, but the currency displays do not change yet

private:
    using StatePreset = StateControls::StateChange::BaseStatePreset;
    void OnCurrencyUpdateReceived(OfferWallCurrencyUpdates updates);
    void OnRequestFailed(std::string error) { OnFailedToGetUpdate(error); }
    Engine::Button* Button() const;

    Engine::Ref<Engine::Button> _button;  // null: the Button on the same object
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
