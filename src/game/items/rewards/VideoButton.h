#pragma once
#include "game/items/rewards/SpendButtons.h"
#include "services/ads/VideoButton.h"

namespace Kelmar::Adverts {

// The video button of this game's windows. Shows a hint if no video can be started.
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

class PriceButton : public Orvik::View::AViewBehaviour {  // accepts any price: shows either its video button or its currency button
public:
    static void Describe(Engine::TypeBuilder<PriceButton>& type);
    const PurchasePrice::Ptr& CurrentPrice() const { return _currentPrice; }
    void SetPrice(PurchasePrice::Ptr price);  // has to be called again when the amount of an incremental price has changed
    PurchasePrice::Ptr ShownPrice() const;    // the displayed amount, even if an incremental price has increased since SetPrice()
    void SetInteractable(bool interactable);
    CurrencySpendButton* CurrencyButton() const { return currencySpendButton.Get(); }
    Engine::Signal<> SignalSuccess;  // the player has paid or watched the video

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
