#pragma once
#include "game/items/rewards/SpendButtons.h"
#include "services/ads/VideoButton.h"

namespace Kelmar::Adverts {

// The one that this game's windows use. A tap in vain is answered with a hint.
class VideoButton : public Orvik::Adverts::View::AVideoButton<Rewards::PriceDisplays::ASpendButton> {
public:
    using VideoButtonState = Orvik::Adverts::View::VideoButtonState;
    static void Describe(Engine::TypeBuilder<VideoButton>& type);
    void UpdateReadyState() override;

    Engine::Signal<> SignalVideoStarted;

protected:
    void OnClick() override;
    void OnAvailabilityChanged(bool) override { UpdateReadyState(); }
    void OnFailedToStartVideo() override;

private:
    void SetReadyState(bool ready) { ShowState(ready, !IsDisabledWithMessage()); }
};

}  // namespace Kelmar::Adverts
namespace Kelmar::Rewards::PriceDisplays {

class PriceButton : public Orvik::View::AViewBehaviour {  // takes any price: it shows the half that the price needs
public:
    static void Describe(Engine::TypeBuilder<PriceButton>& type);
    const PurchasePrice::Ptr& CurrentPrice() const { return _currentPrice; }
    void SetPrice(PurchasePrice::Ptr price);  // a rising one again after each purchase
    PurchasePrice::Ptr ShownPrice() const;    // a rising one may be higher by now
    void SetInteractable(bool interactable);
    CurrencySpendButton* CurrencyButton() const { return currencySpendButton.Get(); }
    Engine::Signal<> SignalSuccess;  // paid either way

protected:
    void OnShow() override;

private:
    void OnSpendSuccess();
    void OnSuccess();

    Engine::Ref<Adverts::VideoButton> videoPriceButton;
    Engine::Ref<CurrencySpendButton> currencySpendButton;
    Engine::Ref<AMultiStateBehaviour> buttonTypeState;
    PurchasePrice::Ptr _currentPrice;
};

}  // namespace Kelmar::Rewards::PriceDisplays
