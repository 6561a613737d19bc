#include "services/ads/PriorityAdsManager.h"

#include <functional>

using namespace Engine;

namespace Orvik::Adverts::Managers {

void PriorityAdsManager::Describe(TypeBuilder<PriorityAdsManager>& type) {
    type.Base<BaseAdsManager>()
        .Field<&PriorityAdsManager::FirstPriority>("FirstPriority")
        .Field<&PriorityAdsManager::MiddleRoundRobin>("MiddleRoundRobin")
        .Field<&PriorityAdsManager::BackFill>("BackFill")
        .Field<&PriorityAdsManager::AdvertsWithOfferWall>("AdvertsWithOfferWall");
}
void PriorityAdsManager::OnStart() {
    for (const AAdverts* bundle : Bundles()) LinkAdvertSignals(bundle);
}
std::vector<AAdverts*> PriorityAdsManager::Bundles() const {
    std::vector<AAdverts*> bundles;
    for (const Tier* tier : {&FirstPriority, &MiddleRoundRobin, &BackFill})
        for (const Ref<AAdverts>& bundle : *tier)
            if (bundle) bundles.push_back(bundle.Get());
    return bundles;
}
std::vector<AAdverts*> PriorityAdsManager::GetAdverts() const {
    std::vector<AAdverts*> bundles = Bundles();
    if (MockAdverts) bundles.push_back(MockAdverts.Get());
    return bundles;
}

// ---- Finding an advert that is ready

template <class TAds, class Condition>
TAds* PriorityAdsManager::GetIfReady(const Ref<AAdverts>& bundle, AdsGetter<TAds> getAds, const Condition& isReady) {
    if (!bundle) return nullptr;
    TAds* ads = std::invoke(getAds, *bundle);
    return TryCall(ads, isReady) ? ads : nullptr;
}

template <class TAds, class Condition>
TAds* PriorityAdsManager::FindFirstReady(const Tier& bundles, AdsGetter<TAds> getAds, const Condition& isReady) {
    for (const Ref<AAdverts>& bundle : bundles) {
        TAds* ads = GetIfReady(bundle, getAds, isReady);
        if (ads) return ads;
    }
    return nullptr;
}

template <class TAds, class Condition>
PriorityAdsManager::SearchResult<TAds> PriorityAdsManager::Find(AdsGetter<TAds> getAds, std::size_t startIndex, Condition isReady) const {
    TAds* firstPriorityAds = FindFirstReady(FirstPriority, getAds, isReady);
    if (firstPriorityAds) return {firstPriorityAds, {}};

    // The bundles in the middle take turns, so the search begins at `startIndex` and continues at the start of the list.
    for (std::size_t offset = 0; offset < MiddleRoundRobin.size(); ++offset) {
        const std::size_t index = (startIndex + offset) % MiddleRoundRobin.size();
        TAds* ads = GetIfReady(MiddleRoundRobin[index], getAds, isReady);
        if (ads) return {ads, index};
    }

    return {FindFirstReady(BackFill, getAds, isReady), {}};
}

static bool IsLoaded(const auto& ads) {
    const Placement defaultPlacement;
    return ads.IsLoaded(defaultPlacement);
}

PriorityAdsManager::SearchResult<IInterstitialAds> PriorityAdsManager::FindInterstitial() const {
    return Find(&AAdverts::Interstitial, _roundRobinInterstitialIndex, IsLoaded<IInterstitialAds>);
}
PriorityAdsManager::SearchResult<IPopupAds> PriorityAdsManager::FindPopup() const {
    return Find(&AAdverts::Popup, _roundRobinPopupIndex, IsLoaded<IPopupAds>);
}
PriorityAdsManager::SearchResult<IRewardedVideoAds> PriorityAdsManager::FindVideo() const {
    return Find(&AAdverts::RewardedVideo, _roundRobinVideoIndex, IsLoaded<IRewardedVideoAds>);
}

// ---- Interstitials, videos, popups

bool PriorityAdsManager::ShowLiveInterstitialIfReady(const Placement&) {
    const auto found = FindInterstitial();
    const bool isShown = TryCall(found.Ads, [](IInterstitialAds& interstitial) { return interstitial.ShowIfReady({}); });
    if (isShown) found.AdvanceRoundRobin(_roundRobinInterstitialIndex);
    return isShown;
}
bool PriorityAdsManager::ShowLiveRewardedVideoIfReady(const std::string& placementID) {
    const auto found = FindVideo();
    const bool isShown = TryCall(found.Ads, [&](IRewardedVideoAds& video) { return video.ShowIfReady(placementID, {}); });
    if (isShown) found.AdvanceRoundRobin(_roundRobinVideoIndex);
    return isShown;
}
bool PriorityAdsManager::ShowPopupIfReady(const Placement& placementID) {
    const auto found = FindPopup();
    const bool isShown = TryCall(found.Ads, [&](IPopupAds& popup) { return popup.ShowIfReady(placementID, {}); });
    if (!isShown) return false;
    found.AdvanceRoundRobin(_roundRobinPopupIndex);
    NotifyListeners(AdType::Popup, placementID);
    return true;
}
bool PriorityAdsManager::ShowInterstitialIfReady(const Placement& placementID) {
    if (!BaseAdsManager::ShowInterstitialIfReady(placementID)) return false;
    NotifyListeners(AdType::Interstitial, placementID);
    return true;
}
bool PriorityAdsManager::ShowRewardedVideoIfReady(const std::string& placementID) {
    if (!BaseAdsManager::ShowRewardedVideoIfReady(placementID)) return false;
    NotifyListeners(AdType::RewardedVideo, placementID);
    return true;
}
void PriorityAdsManager::NotifyListeners(AdType adType, const Placement& placementID) {
    for (const AAdverts* bundle : Bundles()) NotifyListenerOnAdvertType(bundle, adType, placementID);
}

// ---- The offer wall

bool PriorityAdsManager::IsLiveOfferWallReady() const {
    return TryCall(OfferWall(), [](const IOfferWallAds& wall) { return wall.IsLoaded(); });
}
bool PriorityAdsManager::ShowLiveOfferWallIfReady(const Placement& placementID) {
    return TryCall(OfferWall(), [&](IOfferWallAds& wall) { return wall.ShowIfReady(placementID); });
}
bool PriorityAdsManager::ShowOfferWallIfReady(const Placement& placementID) {
    if (!BaseAdsManager::ShowOfferWallIfReady(placementID)) return false;
    NotifyListeners(AdType::OfferWall, placementID);
    return true;
}
std::optional<Promise<OfferWallCurrencyUpdates>> PriorityAdsManager::GetLiveOfferWallCurrencyUpdate() {
    if (OfferWall()) return OfferWall()->GetCurrencyUpdate();
    const Promise<OfferWallCurrencyUpdates> failed;
    failed.Fail("OfferWall not available");
    return failed;
}

// ---- The banner

IBannerAds* PriorityAdsManager::FindBanner(std::optional<BannerPosition> loadedPosition) const {
    const auto isReady = [&](const IBannerAds& banner) { return !loadedPosition || banner.IsLoaded(*loadedPosition, BannerSize::Normal); };
    constexpr std::size_t startIndex = 0;
    return Find(&AAdverts::Banner, startIndex, isReady).Ads;
}
bool PriorityAdsManager::IsBannerReady() const { return FindBanner(BannerPosition::Top); }
bool PriorityAdsManager::PreloadBanner(BannerPosition position, BannerSize size) {
    if (!_currentBannerAds) _currentBannerAds = FindBanner({});
    if (!_currentBannerAds) return false;
    _currentBannerAds->Preload(position, size);
    return true;
}
bool PriorityAdsManager::ShowBannerIfReady(BannerPosition position, BannerSize size) {
    if (!_currentBannerAds) _currentBannerAds = FindBanner(position);
    if (!_currentBannerAds) return false;
    _bannerVisible = _currentBannerAds->ShowIfReady(position, size);
    if (_bannerVisible) OnBannerVisibilityChange(true);
    return _bannerVisible;
}
void PriorityAdsManager::HideBanner(BannerPosition position) {
    if (!_currentBannerAds || !_bannerVisible) return;
    _currentBannerAds->Hide(position);
    OnBannerVisibilityChange(false);
}
void PriorityAdsManager::DestroyBanner() {
    if (!_currentBannerAds) return;
    _currentBannerAds->DestroyBanner();
    _bannerVisible = false;
    OnBannerVisibilityChange(false);
}

}  // namespace Orvik::Adverts::Managers
