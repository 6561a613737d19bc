#pragma once
#include "framework/rewards/offers/SpecialOffersManager.h"
#include "framework/view/ParentViewBehaviour.h"

namespace Engine {
class Button;
class RichTextLabel;
}  // namespace Engine
namespace Orvik::Rewards::Displays {
class ARewardInstanceDisplayController;
}
namespace Orvik::Timer::View {
class TimerView;
}

namespace Orvik::SpecialOffers::Impl {
using OfferPtr = Core::ISpecialOfferRewardPack::Ptr;

namespace Display {

class ASpecialOfferRewardsDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ASpecialOfferRewardsDisplay>& type) { type.Base<Component>(); }
    virtual void SetRewardPack(const OfferPtr& offer) = 0;
};

// Shows an offer, and the remaining time of the active offer. SetOffer() also saves that the offer was shown now.
class SpecialOfferDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SpecialOfferDisplay>& type);
    void SetOffer(const OfferPtr& offer);

protected:
    void OnShow() override;

private:
    Engine::Ref<Rewards::Displays::ARewardInstanceDisplayController> RewardInstanceDisplay;
    Engine::Ref<Timer::View::TimerView> TimerView;
    Engine::Ref<Engine::RichTextLabel> OfferName, DiscountPercentageDisplay;  // may be null
    OfferPtr _currentOffer;
};

// Shows the active offer, or the time until the next offer can start. When that time is over, the view tries to start the next offer.
class ShopSpecialOfferDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ShopSpecialOfferDisplay>& type);

protected:
    void OnShow() override;

private:
    void UpdateDisplay();
    void OnOfferTimerStateChange(Timer::TimerState newState);
    void OnCooldownTimerStateChange(Timer::TimerState newState);

    Engine::Ref<Engine::SceneObject> InactiveOfferSceneObject, CooldownSceneObject, ActiveOfferSceneObject;
    Engine::Ref<Display::SpecialOfferDisplay> SpecialOfferDisplay;
    Engine::Ref<Timer::View::TimerView> CooldownTimerView;
};

}  // namespace Display

// Shows the active offer and its remaining time. A click can open the window of the offer.
class SpecialOfferButton : public View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SpecialOfferButton>& type);
    void OnShowView(View::BaseParentViewBehaviour* parentView) override;
    void OnHideView(View::BaseParentViewBehaviour* parentView) override;

protected:
    void OnShow() override;

private:
    void OnOfferTimerStateChange(Timer::TimerState newState);
    void OnClick();

    Engine::Ref<Engine::Button> OfferButton;  // may be null
    bool ShowOfferWindowAfterClick = false;
    Engine::Ref<Timer::View::TimerView> TimerView;
    Engine::Ref<Display::ASpecialOfferRewardsDisplay> RewardDisplay;  // may be null
};

}  // namespace Orvik::SpecialOffers::Impl
