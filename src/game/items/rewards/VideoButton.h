#pragma once
#include "game/items/rewards/SpendButtons.h"
#include "services/ads/VideoButton.h"

namespace Kelmar::Adverts {

// A button that starts a rewarded video. It shows a hint if no video is available.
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
    void SetReadyState(bool ready) { ApplyReadyState(ready, !IsDisabledWithMessage()); }
};

}  // namespace Kelmar::Adverts
namespace Kelmar::Rewards::PriceDisplays {

// A button for any PurchasePrice. Contains a video button and a currency button, and shows the one that fits the price.
class PriceButton : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PriceButton>& type);
    const PurchasePrice::Ptr& CurrentPrice() const { return _currentPrice; }
    void SetPrice(PurchasePrice::Ptr price);  // has to be called again when the amount of an incremental price has changed
    PurchasePrice::Ptr ShownPrice() const;
    void SetInteractable(bool interactable);
    Engine::Signal<> SignalSuccess;  // dispatched when the player has paid or has watched the video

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
