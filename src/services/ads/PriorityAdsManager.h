#pragma once
#include "services/ads/AdsManagers.h"

namespace Orvik::Adverts::Managers {

// Over several bundles, in three tiers: the first bundle that has an advert ready shows it. Within the middle tier the search begins
// behind the bundle that showed one of its kind last, so they take turns. The banner stays with the bundle that had it first.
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
    std::vector<AAdverts*> GetAdverts() const override;  // MockAdverts last

protected:
    void OnStart() override;
    bool IsLiveInterstitialReady() const override { return FindInterstitial().Ads; }
    bool IsLiveRewardedVideoReady() const override { return FindVideo().Ads; }
    bool IsLiveOfferWallReady() const override;
    bool ShowLiveInterstitialIfReady(const Placement& placementID) override;
    bool ShowLiveRewardedVideoIfReady(const std::string& placementID) override;
    bool ShowLiveOfferWallIfReady(const Placement& placementID) override;
    std::optional<Engine::Promise<OfferWallCurrencyUpdates>> GetLiveOfferWallCurrencyUpdate() override;  // one that failed without a wall

private:
    using Tier = std::vector<Engine::Ref<AAdverts>>;
    template <class TAds> struct Found {
        TAds* Ads = nullptr;
        std::optional<std::size_t> Turn;  // its place in the middle tier
        void Pass(std::size_t& start) const {
            if (Turn) start = *Turn + 1;
        }
    };
    template <class TAds, class Condition> Found<TAds> Find(TAds* (AAdverts::*kind)() const, std::size_t start, Condition isGood) const;
    Found<IInterstitialAds> FindInterstitial() const;
    Found<IPopupAds> FindPopup() const;
    Found<IRewardedVideoAds> FindVideo() const;
    IBannerAds* FindBanner(std::optional<BannerPosition> loadedAt) const;  // none: any will do
    IOfferWallAds* OfferWall() const { return AdvertsWithOfferWall ? AdvertsWithOfferWall->OfferWall() : nullptr; }
    std::vector<AAdverts*> Bundles() const;  // of the three tiers
    void NotifyListeners(AdType adType, const Placement& placementID);

    Tier FirstPriority, MiddleRoundRobin, BackFill;
    Engine::Ref<AAdverts> AdvertsWithOfferWall;
    std::size_t _roundRobinInterstitialIndex = 0, _roundRobinVideoIndex = 0, _roundRobinPopupIndex = 0;
    Engine::Ref<IBannerAds> _currentBannerAds;
    bool _bannerVisible = false;
};

}  // namespace Orvik::Adverts::Managers
