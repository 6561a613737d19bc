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
    SetReadyState(ads && ads->IsRewardedVideoReady() && !IsDisabledWithMessage());
}
void VideoButton::OnClick() {
    if (IsBypassed()) return OnVideoWatched();
    if (IsDisabledWithMessage()) return ShowMessage(DisabledMessageTerm());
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
    if (const auto* video = dynamic_cast<PurchasePriceSingleRewardedVideo*>(price.get()))
        videoPriceButton->SetLocationID(video->AnalyticsPlacementID());
    else if (const auto* money = dynamic_cast<APurchasePriceVirtualCurrency*>(price.get()))
        currencySpendButton->SetPrice(money->Price());
    _currentPrice = std::move(price);
}
PurchasePrice::Ptr PriceButton::ShownPrice() const {
    const bool isMoney = dynamic_cast<const APurchasePriceVirtualCurrency*>(_currentPrice.get());
    return isMoney ? PurchasePrice::VirtualCurrency(*currencySpendButton->CurrentPrice()) : _currentPrice;
}
void PriceButton::SetInteractable(bool interactable) {
    RequireReference(Ref(videoPriceButton->Button()), "videoPriceButton").SetInteractable(interactable);
    RequireReference(Ref(currencySpendButton->Button()), "currencySpendButton").SetInteractable(interactable);
}
void PriceButton::OnShow() {
    AViewBehaviour::OnShow();
    // Not ListenWhileShown(): a window may hide the button before the purchase is complete.
    if (videoPriceButton) videoPriceButton->SignalVideoWatched.AddListener({this, &PriceButton::OnSuccess});
    if (currencySpendButton) currencySpendButton->SignalOnSpendSuccess.AddListener({this, &PriceButton::OnSpendSuccess});
}
void PriceButton::OnSpendSuccess() {
    const PurchasePrice::Ptr paid = _currentPrice;  // a listener of SignalSuccess may set the next price
    OnSuccess();
    if (paid) paid->OnSpent();
}
void PriceButton::OnSuccess() {
    // The player has paid, so SignalSuccess has to follow even if the display fails.
    TryOrLog([&] { buttonTypeState->ApplyState(std::string_view("Claimed")); }, this);
    SignalSuccess.Dispatch();
}

}  // namespace Rewards::PriceDisplays
}  // namespace Kelmar
