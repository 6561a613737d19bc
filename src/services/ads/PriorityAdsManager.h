#pragma once
#include "services/ads/AdsManagers.h"

namespace Orvik::Adverts::Managers {

// Shows the adverts of several bundles. The bundles are searched in three tiers, and the first bundle with a ready advert shows this
// advert. The bundles of the middle tier take turns. The offer wall comes from AdvertsWithOfferWall.
class PriorityAdsManager : public BaseAdsManager {
public:
    static void Describe(Engine::TypeBuilder<PriorityAdsManager>& type);
    bool IsPopupReady() const override { return FindPopup().Ads; }
    bool IsBannerReady() const override;
    bool ShowInterstitialIfReady(const Placement& placementID) override;
    bool ShowRewardedVideoIfReady(const std::string& placementID) override;
    bool ShowOfferWallIfReady(const Placement& placementID) override;
    bool ShowPopupIfReady(const Placement& placementID) override;
    bool PreloadBanner(BannerPosition position, BannerSize size) override;
    bool ShowBannerIfReady(BannerPosition position, BannerSize size) override;
    void HideBanner(BannerPosition position) override;
    void DestroyBanner() override;
    std::vector<AAdverts*> GetAdverts() const override;  // returns MockAdverts and the bundles of all tiers

protected:
    void OnStart() override;
    bool IsLiveInterstitialReady() const override { return FindInterstitial().Ads; }
    bool IsLiveRewardedVideoReady() const override { return FindVideo().Ads; }
    bool IsLiveOfferWallReady() const override;
    bool ShowLiveInterstitialIfReady(const Placement& placementID) override;
    bool ShowLiveRewardedVideoIfReady(const std::string& placementID) override;
    bool ShowLiveOfferWallIfReady(const Placement& placementID) override;
    // If there is no offer wall, returns a Promise that has failed.
    std::optional<Engine::Promise<OfferWallCurrencyUpdates>> GetLiveOfferWallCurrencyUpdate() override;

private:
    using Tier = std::vector<Engine::Ref<AAdverts>>;
    template <class TAds> struct SearchResult {
        TAds* Ads = nullptr;
        std::optional<std::size_t> RoundRobinIndex;  // index in MiddleRoundRobin; nullopt if the advert was found in another tier
        void AdvanceRoundRobin(std::size_t& startIndex) const {
            if (RoundRobinIndex) startIndex = *RoundRobinIndex + 1;
        }
    };
    // Returns the adverts of one kind, such as the interstitials of the bundle. Returns null if the bundle has no such adverts, or if they
    // are not ready.
    template <class TAds, class Condition>
    static TAds* GetIfReady(const Engine::Ref<AAdverts>& bundle, AdsGetter<TAds> getAds, const Condition& isReady);
    template <class TAds, class Condition>
    static TAds* FindFirstReady(const Tier& bundles, AdsGetter<TAds> getAds, const Condition& isReady);
    // Finds the first ready advert component. `startIndex` is the index in MiddleRoundRobin at which the search of this tier starts.
    template <class TAds, class Condition> SearchResult<TAds> Find(AdsGetter<TAds> getAds, std::size_t startIndex, Condition isReady) const;
    SearchResult<IInterstitialAds> FindInterstitial() const;
    SearchResult<IPopupAds> FindPopup() const;
    SearchResult<IRewardedVideoAds> FindVideo() const;
    // Finds a banner that is loaded for this position. If `loadedPosition` is nullopt, the banner does not have to be loaded yet.
    IBannerAds* FindBanner(std::optional<BannerPosition> loadedPosition) const;
    IOfferWallAds* OfferWall() const { return AdvertsWithOfferWall ? AdvertsWithOfferWall->OfferWall() : nullptr; }
    std::vector<AAdverts*> Bundles() const;  // returns the bundles of all tiers
    void NotifyListeners(AdType adType, const Placement& placementID);

    Tier FirstPriority, MiddleRoundRobin, BackFill;
    Engine::Ref<AAdverts> AdvertsWithOfferWall;
    // The index in MiddleRoundRobin at which the next search starts, for each kind of advert.
    std::size_t _roundRobinInterstitialIndex = 0, _roundRobinVideoIndex = 0, _roundRobinPopupIndex = 0;
    Engine::Ref<IBannerAds> _currentBannerAds;  // shows all banners; null until PreloadBanner() or ShowBannerIfReady() finds a component
    bool _bannerVisible = false;                // result of the last ShowBannerIfReady(); reset by DestroyBanner(), but not by HideBanner()
};

}  // namespace Orvik::Adverts::Managers
