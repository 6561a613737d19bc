#include "game/items/rewards/VideoButton.h"

#include <limits>

#include "engine/core/Random.h"
#include "engine/platform/Device.h"
#include "engine/ui/Controls.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "services/ads/Ads.h"

using namespace Engine;
using Orvik::Adverts::IAds;
using Orvik::Core::AGame;

namespace Kelmar {
namespace Adverts {

void VideoButton::Describe(TypeBuilder<VideoButton>& type) {
    type.Base<ASpendButton>()
        .Field<&VideoButton::uniqueLocationID>("uniqueLocationID")
        .Field<&VideoButton::availabilityState>("availabilityState");
}
void VideoButton::OnWake() {
    ASpendButton::OnWake();
    if (uniqueLocationID.empty())
        uniqueLocationID = std::to_string(GlobalRandom().Range(std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}
void VideoButton::OnShow() {
    ASpendButton::OnShow();
    if (auto* ads = AGame::Service<IAds>())
        ads->OnRewardedVideoAvailabilityChangeSignal.AddListener({this, &VideoButton::OnAvailabilityChanged});
}
void VideoButton::OnHide() {
    if (auto* ads = AGame::Service<IAds>())
        ads->OnRewardedVideoAvailabilityChangeSignal.RemoveListener({this, &VideoButton::OnAvailabilityChanged});
    ASpendButton::OnHide();
}
void VideoButton::UpdateReadyState() {
    const auto* ads = AGame::Service<IAds>();
    SetReadyState(ads && ads->IsRewardedVideoReady());
}
void VideoButton::SetReadyState(bool ready) {
    using enum VideoButtonState;
    if (availabilityState) availabilityState->ApplyState(!IsNetworkReachable() ? Unavailable : ready ? Ready : Loading);
}
void VideoButton::OnClick() {
    SetReadyState(false);
    auto* ads = AGame::Service<IAds>();
    if (ads && ads->ShowRewardedVideoIfReady(uniqueLocationID)) {
        ads->OnRewardedVideoResultSignal.AddListener({this, &VideoButton::OnRewardedVideoResult});
        SignalVideoStarted.Dispatch();
    } else {
        SignalVideoNotAvailable.Dispatch();
        UpdateReadyState();
    }
}
void VideoButton::OnRewardedVideoResult(const std::string& locationID, bool finished) {
    if (locationID != uniqueLocationID) return;
    AGame::NeededService<IAds>().OnRewardedVideoResultSignal.RemoveListener({this, &VideoButton::OnRewardedVideoResult});
    (finished ? SignalVideoWatched : SignalVideoCanceled).Dispatch();
    UpdateReadyState();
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
    buttonTypeState->ApplyState(std::string_view(price->ButtonTypeID()));
    if (const auto* video = dynamic_cast<PurchasePriceSingleRewardedVideo*>(price.get()))
        videoPriceButton->SetLocationID(video->AnalyticsPlacementID());
    else if (const auto* money = dynamic_cast<APurchasePriceVirtualCurrency*>(price.get()))
        currencySpendButton->SetPrice(money->Price());
    _currentPrice = std::move(price);
}
void PriceButton::SetInteractable(bool interactable) {
    videoPriceButton->Button()->SetInteractable(interactable);
    currencySpendButton->Button()->SetInteractable(interactable);
}
void PriceButton::OnShow() {
    AViewBehaviour::OnShow();
    if (videoPriceButton) videoPriceButton->SignalVideoWatched.AddListener({this, &PriceButton::OnSuccess});
    if (currencySpendButton) currencySpendButton->SignalOnSpendSuccess.AddListener({this, &PriceButton::OnSpendSuccess});
}
void PriceButton::OnHide() {
    if (videoPriceButton) videoPriceButton->SignalVideoWatched.RemoveListener({this, &PriceButton::OnSuccess});
    if (currencySpendButton) currencySpendButton->SignalOnSpendSuccess.RemoveListener({this, &PriceButton::OnSpendSuccess});
    AViewBehaviour::OnHide();
}
void PriceButton::OnSpendSuccess() {
    const PurchasePrice::Ptr paid = _currentPrice;  // who hears of it may set the next one
    OnSuccess();
    if (paid) paid->OnSpent();
}
void PriceButton::OnSuccess() {
    buttonTypeState->ApplyState(std::string_view("Claimed"));
    SignalSuccess.Dispatch();
}

}  // namespace Rewards::PriceDisplays
}  // namespace Kelmar
