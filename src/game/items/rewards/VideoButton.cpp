#include "game/items/rewards/VideoButton.h"

#include "engine/core/RequireReference.h"
#include "engine/core/TryOrLog.h"
#include "engine/ui/Controls.h"
#include "game/meta/kit/messages/Messages.h"

using namespace Engine;
using Orvik::Adverts::IAds;
using Orvik::Core::AGame;

namespace Kelmar {
namespace Adverts {

void VideoButton::Describe(TypeBuilder<VideoButton>& type) {
    type.Base<ASpendButton>()
        .Field<&VideoButton::_locationID>("uniqueLocationID")
        .Field<&VideoButton::_availabilityState>("availabilityState");
}
void VideoButton::UpdateReadyState() {
    const auto* ads = AGame::Service<IAds>();
    const bool isVideoReady = ads && ads->IsRewardedVideoReady();
    SetReadyState(isVideoReady && !IsDisabledWithMessage());
}
void VideoButton::OnClick() {
    if (IsBypassed()) {  // the player gets the reward without a video
        OnVideoWatched();
        return;
    }
    if (IsDisabledWithMessage()) {
        ShowMessage(DisabledMessageTerm());
        return;
    }

    SetReadyState(false);
    if (TryStartVideo())
        SignalVideoStarted.Dispatch();
    else
        OnFailedToStartVideo();
}
void VideoButton::OnFailedToStartVideo() {
    AVideoButton::OnFailedToStartVideo();
    if (const auto* hints = UI::HintMessagesManager::Instance()) ShowMessage(hints->NoAdvertTerm());
}

}  // namespace Adverts
namespace Rewards::PriceDisplays {

void PriceButton::Describe(TypeBuilder<PriceButton>& type) {
    type.Base<AViewBehaviour>()
        .Field<&PriceButton::videoPriceButton>("videoPriceButton")
        .Field<&PriceButton::currencySpendButton>("currencySpendButton")
        .Field<&PriceButton::buttonTypeState>("buttonTypeState");
}
void PriceButton::SetPrice(PurchasePrice::Ptr price) {
    if (!price) ThrowMissingField("price");
    buttonTypeState->ApplyState(std::string_view(price->ButtonTypeID()));
    if (const auto* videoPrice = dynamic_cast<PurchasePriceSingleRewardedVideo*>(price.get()))
        videoPriceButton->SetLocationID(videoPrice->AnalyticsPlacementID());
    else if (const auto* currencyPrice = dynamic_cast<APurchasePriceVirtualCurrency*>(price.get()))
        currencySpendButton->SetPrice(currencyPrice->Price());
    _currentPrice = std::move(price);
}
PurchasePrice::Ptr PriceButton::ShownPrice() const {
    const bool isCurrencyPrice = dynamic_cast<const APurchasePriceVirtualCurrency*>(_currentPrice.get());
    return isCurrencyPrice ? PurchasePrice::VirtualCurrency(*currencySpendButton->CurrentPrice()) : _currentPrice;
}
void PriceButton::SetInteractable(bool interactable) {
    RequireReference(Ref(videoPriceButton->Button()), "videoPriceButton").SetInteractable(interactable);
    RequireReference(Ref(currencySpendButton->Button()), "currencySpendButton").SetInteractable(interactable);
}
void PriceButton::OnShow() {
    AViewBehaviour::OnShow();
    // A window may hide the button before the purchase is complete, so listen even while the button is hidden.
    if (videoPriceButton) videoPriceButton->SignalVideoWatched.AddListener({this, &PriceButton::OnSuccess});
    if (currencySpendButton) currencySpendButton->SignalOnSpendSuccess.AddListener({this, &PriceButton::OnSpendSuccess});
}
void PriceButton::OnSpendSuccess() {
    const PurchasePrice::Ptr paidPrice = _currentPrice;  // a listener of SignalSuccess may replace _currentPrice
    OnSuccess();
    if (paidPrice) paidPrice->OnSpent();
}
void PriceButton::OnSuccess() {
    // The player has paid. If ApplyState() fails, log the error and still dispatch SignalSuccess.
    TryOrLog([&] { buttonTypeState->ApplyState(std::string_view("Claimed")); }, this);
    SignalSuccess.Dispatch();
}

}  // namespace Rewards::PriceDisplays
}  // namespace Kelmar
