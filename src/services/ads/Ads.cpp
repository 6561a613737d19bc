#include "services/ads/Ads.h"

#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Orvik::Adverts {

void AAdverts::Describe(TypeBuilder<AAdverts>& type) {
    type.Base<Component>().Field<&AAdverts::SetKeepAcrossScenes>("SetKeepAcrossScenes");
}
void AAdverts::OnWake() {
    if (SetKeepAcrossScenes) Scenes::KeepAcrossScenes(GetSceneObject());
}

void SingleAdsManager::Describe(TypeBuilder<SingleAdsManager>& type) {
    type.Base<AServiceManager<IAds>>().Field<&SingleAdsManager::Adverts>("Adverts");
}
std::vector<AAdverts*> SingleAdsManager::GetAdverts() const { return Adverts ? std::vector{Adverts.Get()} : std::vector<AAdverts*>(); }
void SingleAdsManager::OnStart() {
    if (!Adverts) return;
    if (auto* video = Adverts->RewardedVideo()) {
        video->OnVideoWatchResultSignal.AddListener({this, &SingleAdsManager::OnRewardedVideoWatchResult});
        video->OnVideoLoadedChangeSignal.AddListener({this, &SingleAdsManager::OnVideoAvailability});
        video->OnVideoClosedSignal.AddListener({this, &SingleAdsManager::OnVideoClosed});
    }
    if (auto* interstitial = Adverts->Interstitial()) {
        interstitial->OnInterstitialLoadedChangeSignal.AddListener({this, &SingleAdsManager::OnInterstitialLoaded});
        interstitial->OnInterstitialClosedSignal.AddListener({this, &SingleAdsManager::OnInterstitialClosed});
        interstitial->OnInterstitialFailedSignal.AddListener({this, &SingleAdsManager::OnInterstitialFailed});
    }
    if (auto* wall = Adverts->OfferWall()) {
        wall->OnOfferWallLoadedChangeSignal.AddListener({this, &SingleAdsManager::OnOfferWallLoaded});
        wall->OnOfferWallVisibleChangeSignal.AddListener({this, &SingleAdsManager::OnOfferWallVisible});
        wall->OnOfferWallCurrencyChangeSignal.AddListener({this, &SingleAdsManager::OnOfferWallCurrency});
    }
}
void SingleAdsManager::OnFrame() {
    _availability.Tell(OnRewardedVideoAvailabilityChangeSignal);
    if (!_isVideoPlaying) _result.Tell(OnRewardedVideoResultSignal);
    _playing.Tell(OnRewardedVideoPlayingChangeSignal);
    _interstitialLoaded.Tell(OnInterstitialLoadedSignal);
    _interstitialClosed.Tell(OnInterstitialClosedSignal);
    _interstitialFailed.Tell(OnInterstitialFailedSignal);
    _offerWallLoaded.Tell(OnOfferWallLoadedChangeSignal);
    _offerWallVisible.Tell(OnOfferWallVisibleChangeSignal);
    _offerWallCurrency.Tell(OnOfferWallCurrencyChangeSignal);
}
void SingleAdsManager::OnVideoClosed() { _playing.Set(_isVideoPlaying = false); }

bool SingleAdsManager::IsInterstitialReady() const {
    const auto* interstitial = Adverts ? Adverts->Interstitial() : nullptr;
    return interstitial && interstitial->IsLoaded();
}
bool SingleAdsManager::IsRewardedVideoReady() const {
    const auto* video = Adverts ? Adverts->RewardedVideo() : nullptr;
    return video && video->IsLoaded();
}
bool SingleAdsManager::IsBannerReady() const {
    const auto* banner = Adverts ? Adverts->Banner() : nullptr;
    return banner && banner->IsLoaded(BannerPosition::Top, BannerSize::Normal);
}
bool SingleAdsManager::IsOfferWallReady() const {
    const auto* wall = Adverts ? Adverts->OfferWall() : nullptr;
    return wall && wall->IsLoaded();
}
bool SingleAdsManager::ShowInterstitialIfReady(const std::string&) {
    auto* interstitial = Adverts ? Adverts->Interstitial() : nullptr;
    return interstitial && interstitial->ShowIfReady();
}
bool SingleAdsManager::ShowRewardedVideoIfReady(const std::string& locationID) {
    auto* video = Adverts ? Adverts->RewardedVideo() : nullptr;
    if (!video || !video->ShowIfReady(locationID, {})) return false;
    _playing.Set(_isVideoPlaying = true);
    return true;
}
bool SingleAdsManager::ShowOfferWallIfReady(const Placement& placementID) {
    auto* wall = Adverts ? Adverts->OfferWall() : nullptr;
    return wall && wall->ShowIfReady(placementID);
}
bool SingleAdsManager::ShowBannerIfReady(BannerPosition position, BannerSize size) {
    auto* banner = Adverts ? Adverts->Banner() : nullptr;
    _bannerVisible = banner && banner->ShowIfReady(position, size);
    if (_bannerVisible) OnBannerVisibilityChangeSignal.Dispatch(true);
    return _bannerVisible;
}
void SingleAdsManager::HideBanner(BannerPosition position) {
    auto* banner = Adverts ? Adverts->Banner() : nullptr;
    if (!banner || !_bannerVisible) return;
    banner->Hide(position);
    OnBannerVisibilityChangeSignal.Dispatch(false);
}
std::optional<Promise<OfferWallCurrencyUpdates>> SingleAdsManager::GetOfferWallCurrencyUpdate() {
    auto* wall = Adverts ? Adverts->OfferWall() : nullptr;
    return wall ? std::optional(wall->GetCurrencyUpdate()) : std::nullopt;
}

}  // namespace Orvik::Adverts
