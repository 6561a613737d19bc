#include "services/ads/AdsManagers.h"

using namespace Engine;

namespace Orvik::Adverts {

void AAdsManager::OnFrame() {
    // Adverts report their events at any time. Pass on the events that have been stored since the last frame.
    _videoLoadedEvent.DispatchTo(OnRewardedVideoAvailabilityChangeSignal);
    const bool isVideoClosed = !_rewardedVideoPlayingState;
    if (isVideoClosed) _videoResultEvent.DispatchTo(OnRewardedVideoResultSignal);  // otherwise, the result waits until the video has closed
    _videoPlayingEvent.DispatchTo(OnRewardedVideoPlayingChangeSignal);

    _popupLoadedEvent.DispatchTo(OnPopupLoadedSignal);
    _popupClosedEvent.DispatchTo(OnPopupClosedSignal);

    _interstitialLoadedEvent.DispatchTo(OnInterstitialLoadedSignal);
    _interstitialClosedEvent.DispatchTo(OnInterstitialClosedSignal);
    _interstitialFailedEvent.DispatchTo(OnInterstitialFailedSignal);

    _offerWallLoadedEvent.DispatchTo(OnOfferWallLoadedChangeSignal);
    _offerWallVisibleEvent.DispatchTo(OnOfferWallVisibleChangeSignal);
    _offerWallCurrencyEvent.DispatchTo(OnOfferWallCurrencyChangeSignal);
}

namespace Managers {

void BaseAdsManager::Describe(TypeBuilder<BaseAdsManager>& type) {
    type.Base<AAdsManager>()
        .Field<&BaseAdsManager::MockAdverts>("MockAdverts")
        .Field<&BaseAdsManager::MuteOnInterstitial>("MuteOnInterstitial")
        .Field<&BaseAdsManager::MuteOnOfferWall>("MuteOnOfferWall");
}
bool BaseAdsManager::ShowInterstitialIfReady(const Placement& placementID) {
    if (!ShowLiveInterstitialIfReady(placementID)) return false;
    if (MuteOnInterstitial) MuteSoundsAndMusic();
    return true;
}
bool BaseAdsManager::ShowRewardedVideoIfReady(const std::string& placementID) {
    if (!ShowLiveRewardedVideoIfReady(placementID)) return false;
    MuteSoundsAndMusic();
    OnRewardedVideoPlayingChange(true);
    return true;
}
bool BaseAdsManager::ShowOfferWallIfReady(const Placement& placementID) {
    if (!ShowLiveOfferWallIfReady(placementID)) return false;
    if (MuteOnOfferWall) MuteSoundsAndMusic();
    return true;
}
void BaseAdsManager::OnInterstitialClosed() {
    if (MuteOnInterstitial) UnmuteSoundsAndMusic();
    AAdsManager::OnInterstitialClosed();
}
void BaseAdsManager::OnInterstitialFailed() {
    if (MuteOnInterstitial) UnmuteSoundsAndMusic();
    AAdsManager::OnInterstitialFailed();
}
void BaseAdsManager::OnRewardedVideoWatchResult(const std::string& uniqueVideoID, bool completed) {
    UnmuteSoundsAndMusic();
    AAdsManager::OnRewardedVideoWatchResult(uniqueVideoID, completed);
}
void BaseAdsManager::OnOfferWallVisibleChange(bool visible) {
    AAdsManager::OnOfferWallVisibleChange(visible);
    if (MuteOnOfferWall && !visible) UnmuteSoundsAndMusic();
}

// Returns null if the bundle has no adverts of this type, or if their component is not a listener.
static IOnAdShownListener* FindListener(const AAdverts& bundle, BaseAdsManager::AdType adType) {
    using AdType = BaseAdsManager::AdType;
    switch (adType) {
        case AdType::Interstitial:
            return dynamic_cast<IOnAdShownListener*>(bundle.Interstitial());
        case AdType::RewardedVideo:
            return dynamic_cast<IOnAdShownListener*>(bundle.RewardedVideo());
        case AdType::Popup:
            return dynamic_cast<IOnAdShownListener*>(bundle.Popup());
        case AdType::OfferWall:
            return dynamic_cast<IOnAdShownListener*>(bundle.OfferWall());
    }
    throw ArgumentRangeError("adType", static_cast<int>(adType));
}
void BaseAdsManager::NotifyListenerOnAdvertType(const AAdverts* bundle, AdType adType, const Placement& placementID) {
    IOnAdShownListener* listener = bundle ? FindListener(*bundle, adType) : nullptr;
    if (listener) listener->OnAdShown(placementID);
}
void BaseAdsManager::LinkAdvertSignals(const AAdverts* bundle) {
    if (!bundle) return;

    // A bundle does not need to contain all kinds of adverts.
    if (auto* video = bundle->RewardedVideo()) {
        video->OnVideoWatchResultSignal.AddListener({this, &BaseAdsManager::OnRewardedVideoWatchResult});
        video->OnVideoLoadedChangeSignal.AddListener({this, &BaseAdsManager::OnRewardedVideoAvailabilityChange});
        video->OnVideoClosedSignal.AddListener({this, &BaseAdsManager::OnRewardedVideoClosed});
    }
    if (auto* interstitial = bundle->Interstitial()) {
        interstitial->OnInterstitialLoadedChangeSignal.AddListener({this, &BaseAdsManager::OnInterstitialLoaded});
        interstitial->OnInterstitialClosedSignal.AddListener({this, &BaseAdsManager::OnInterstitialClosed});
        interstitial->OnInterstitialFailedSignal.AddListener({this, &BaseAdsManager::OnInterstitialFailed});
    }
    if (auto* popup = bundle->Popup()) {
        popup->OnPopupLoadedChangeSignal.AddListener({this, &BaseAdsManager::OnPopupLoaded});
        popup->OnPopupClosedSignal.AddListener({this, &BaseAdsManager::OnPopupClosed});
    }
    if (auto* wall = bundle->OfferWall()) {
        wall->OnOfferWallLoadedChangeSignal.AddListener({this, &BaseAdsManager::OnOfferWallLoadedChange});
        wall->OnOfferWallVisibleChangeSignal.AddListener({this, &BaseAdsManager::OnOfferWallVisibleChange});
        wall->OnOfferWallCurrencyChangeSignal.AddListener({this, &BaseAdsManager::OnOfferWallCurrencyChange});
    }
}

void SingleAdsManager::Describe(TypeBuilder<SingleAdsManager>& type) {
    type.Base<BaseAdsManager>().Field<&SingleAdsManager::Adverts>("Adverts");
}
std::vector<AAdverts*> SingleAdsManager::GetAdverts() const { return Adverts ? std::vector{Adverts.Get()} : std::vector<AAdverts*>(); }

bool SingleAdsManager::IsPopupReady() const {
    return TryCall(&AAdverts::Popup, [](const IPopupAds& popup) { return popup.IsLoaded({}); });
}
bool SingleAdsManager::IsLiveInterstitialReady() const {
    return TryCall(&AAdverts::Interstitial, [](const IInterstitialAds& interstitial) { return interstitial.IsLoaded({}); });
}
bool SingleAdsManager::IsLiveRewardedVideoReady() const {
    return TryCall(&AAdverts::RewardedVideo, [](const IRewardedVideoAds& video) { return video.IsLoaded({}); });
}
bool SingleAdsManager::IsLiveOfferWallReady() const {
    return TryCall(&AAdverts::OfferWall, [](const IOfferWallAds& wall) { return wall.IsLoaded(); });
}
bool SingleAdsManager::IsBannerReady() const {
    return TryCall(&AAdverts::Banner, [](const IBannerAds& banner) { return banner.IsLoaded(BannerPosition::Top, BannerSize::Normal); });
}
bool SingleAdsManager::ShowLiveInterstitialIfReady(const Placement&) {
    return TryCall(&AAdverts::Interstitial, [](IInterstitialAds& interstitial) { return interstitial.ShowIfReady({}); });
}
bool SingleAdsManager::ShowLiveRewardedVideoIfReady(const std::string& placementID) {
    return TryCall(&AAdverts::RewardedVideo, [&](IRewardedVideoAds& video) { return video.ShowIfReady(placementID, {}); });
}
bool SingleAdsManager::ShowLiveOfferWallIfReady(const Placement& placementID) {
    return TryCall(&AAdverts::OfferWall, [&](IOfferWallAds& wall) { return wall.ShowIfReady(placementID); });
}
std::optional<Promise<OfferWallCurrencyUpdates>> SingleAdsManager::GetLiveOfferWallCurrencyUpdate() {
    return TryCall(&AAdverts::OfferWall, [](IOfferWallAds& wall) { return std::optional(wall.GetCurrencyUpdate()); });
}
bool SingleAdsManager::ShowPopupIfReady(const Placement&) {
    return TryCall(&AAdverts::Popup, [](IPopupAds& popup) { return popup.ShowIfReady({}, {}); });
}

bool SingleAdsManager::PreloadBanner(BannerPosition position, BannerSize size) {
    return TryCall(&AAdverts::Banner, [&](IBannerAds& banner) {
        banner.Preload(position, size);
        return true;
    });
}
bool SingleAdsManager::ShowBannerIfReady(BannerPosition position, BannerSize size) {
    _bannerVisible = TryCall(&AAdverts::Banner, [&](IBannerAds& banner) { return banner.ShowIfReady(position, size); });
    if (_bannerVisible) OnBannerVisibilityChange(true);
    return _bannerVisible;
}
void SingleAdsManager::HideBanner(BannerPosition position) {
    if (!_bannerVisible) return;
    const bool isHidden = TryCall(&AAdverts::Banner, [&](IBannerAds& banner) {
        banner.Hide(position);
        return true;
    });
    if (isHidden) OnBannerVisibilityChange(false);
}
void SingleAdsManager::DestroyBanner() {
    if (!_bannerVisible) return;
    const bool isDestroyed = TryCall(&AAdverts::Banner, [](IBannerAds& banner) {
        banner.DestroyBanner();
        return true;
    });
    if (isDestroyed) OnBannerVisibilityChange(false);
}

}  // namespace Managers
}  // namespace Orvik::Adverts
