#pragma once
#include "services/ads/AdsManagers.h"

namespace Orvik::Adverts::Managers {

// Shows the adverts of several bundles, which are searched in three tiers: the first bundle with a ready advert shows it. The bundles of
// the middle tier take turns: the search starts after the one that last showed an advert of this kind. The bundle that is chosen for the
// first banner also shows all later ones.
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
    std::vector<AAdverts*> GetAdverts() const override;  // of all tiers, then MockAdverts

protected:
    void OnStart() override;
    bool IsLiveInterstitialReady() const override { return FindInterstitial().Ads; }
    bool IsLiveRewardedVideoReady() const override { return FindVideo().Ads; }
    bool IsLiveOfferWallReady() const override;
    bool ShowLiveInterstitialIfReady(const Placement& placementID) override;
    bool ShowLiveRewardedVideoIfReady(const std::string& placementID) override;
    bool ShowLiveOfferWallIfReady(const Placement& placementID) override;
    // Without an offer wall, returns a Promise that has failed.
    std::optional<Engine::Promise<OfferWallCurrencyUpdates>> GetLiveOfferWallCurrencyUpdate() override;

private:
    using Tier = std::vector<Engine::Ref<AAdverts>>;
    template <class TAds> struct Found {
        TAds* Ads = nullptr;
        std::optional<std::size_t> RoundRobinIndex;  // index in MiddleRoundRobin; nullopt if found in another tier
        void AdvanceRoundRobin(std::size_t& startIndex) const {
            if (RoundRobinIndex) startIndex = *RoundRobinIndex + 1;
        }
    };
    template <class TAds, class Condition> Found<TAds> Find(TAds* (AAdverts::*getAds)() const, std::size_t start, Condition isReady) const;
    Found<IInterstitialAds> FindInterstitial() const;
    Found<IPopupAds> FindPopup() const;
    Found<IRewardedVideoAds> FindVideo() const;
    IBannerAds* FindBanner(std::optional<BannerPosition> loadedAt) const;  // nullopt: the banner does not have to be loaded
    IOfferWallAds* OfferWall() const { return AdvertsWithOfferWall ? AdvertsWithOfferWall->OfferWall() : nullptr; }
    std::vector<AAdverts*> Bundles() const;  // of all tiers
    void NotifyListeners(AdType adType, const Placement& placementID);

    Tier FirstPriority, MiddleRoundRobin, BackFill;
    Engine::Ref<AAdverts> AdvertsWithOfferWall;
    std::size_t _roundRobinInterstitialIndex = 0, _roundRobinVideoIndex = 0, _roundRobinPopupIndex = 0;
    Engine::Ref<IBannerAds> _currentBannerAds;
    bool _bannerVisible = false;
};

}  // namespace Orvik::Adverts::Managers
