#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <tuple>
#include <vector>

#include "engine/core/Promise.h"
#include "engine/core/Signal.h"
#include "framework/core/ServiceBases.h"

// Adverts. The game asks one service, IAds, whether an advert is ready, shows it and hears how it ended:
//
//     if (ads->ShowRewardedVideoIfReady("level_skip")) ads->OnRewardedVideoResultSignal.AddListener({this, &Skip::OnResult});
//
// Behind it stands a bundle, an object with one component for each kind of advert. These report at any moment; the service tells it in
// the next frame, and the end of a video only when the game is visible again.
namespace Orvik::Adverts {

struct OfferWallCurrencyUpdate {
    std::string CurrencyID;
    std::int64_t Change = 0, Total = 0;
};
using OfferWallCurrencyUpdates = std::vector<OfferWallCurrencyUpdate>;
using Placement = std::optional<std::string>;  // none: the default one

enum class BannerPosition : int {
    None = 0,
    All = 1,
    Top = 2,
    Bottom = 3,
    TopLeft = 4,
    TopRight = 5,
    BottomLeft = 6,
    BottomRight = 7,
    Center = 8
};
enum class BannerSize : int { Undefined = 0, Small = 1, Normal = 2, Large = 3, Smart = 4 };

class IBannerAds {
public:
    virtual ~IBannerAds() = default;
    virtual bool ShowIfReady(BannerPosition position, BannerSize size) = 0;
    virtual void Hide(BannerPosition position) = 0;
    virtual void Preload(BannerPosition position, BannerSize size) = 0;
    virtual void DestroyBanner() = 0;
    virtual bool IsShown() const = 0;
    virtual bool IsLoaded(BannerPosition position, BannerSize size) const = 0;
};
class IInterstitialAds {
public:
    virtual ~IInterstitialAds() = default;
    virtual void Load() = 0;
    virtual bool ShowIfReady() = 0;
    virtual bool IsLoaded() const = 0;
    Engine::Signal<bool> OnInterstitialLoadedChangeSignal;
    Engine::Signal<> OnInterstitialClosedSignal, OnInterstitialFailedSignal;
};
class IRewardedVideoAds {
public:
    virtual ~IRewardedVideoAds() = default;
    virtual bool ShowIfReady(const std::string& uniqueVideoID, const Placement& adTag) = 0;
    virtual bool IsLoaded() const = 0;
    Engine::Signal<bool> OnVideoLoadedChangeSignal;
    Engine::Signal<const std::string&, bool> OnVideoWatchResultSignal;  // whether it was watched to its end
    Engine::Signal<> OnVideoClosedSignal;
};
class IOfferWallAds {
public:
    virtual ~IOfferWallAds() = default;
    virtual const Placement& CurrentPlacementID() const = 0;
    virtual bool OfferWallOpened() const = 0;
    virtual bool IsLoaded() const = 0;
    virtual bool ShowIfReady(const Placement& placementID) = 0;
    virtual Engine::Promise<OfferWallCurrencyUpdates> GetCurrencyUpdate() = 0;
    Engine::Signal<bool> OnOfferWallLoadedChangeSignal, OnOfferWallVisibleChangeSignal;
    Engine::Signal<const OfferWallCurrencyUpdates&> OnOfferWallCurrencyChangeSignal;
};

class AAdverts : public Engine::Component {  // the bundle: the advert components on its object; a disabled one is as good as none
public:
    static void Describe(Engine::TypeBuilder<AAdverts>& type);
    IBannerAds* Banner() const { return Find<IBannerAds>(); }
    IInterstitialAds* Interstitial() const { return Find<IInterstitialAds>(); }
    IRewardedVideoAds* RewardedVideo() const { return Find<IRewardedVideoAds>(); }
    IOfferWallAds* OfferWall() const { return Find<IOfferWallAds>(); }

protected:
    void OnWake() override;

private:
    template <class T> T* Find() const {
        T* adverts = Get<T>();
        return adverts && dynamic_cast<Component*>(adverts)->IsEnabled() ? adverts : nullptr;
    }
    bool SetKeepAcrossScenes = true;
};

class IAds {
public:
    virtual ~IAds() = default;
    virtual bool IsInterstitialReady() const = 0;
    virtual bool IsRewardedVideoReady() const = 0;
    virtual bool IsBannerReady() const = 0;
    virtual bool IsOfferWallReady() const = 0;
    virtual bool IsVideoPlaying() const = 0;
    virtual bool ShowInterstitialIfReady(const std::string& source) = 0;  // these: whether one was started
    virtual bool ShowRewardedVideoIfReady(const std::string& locationID) = 0;
    virtual bool ShowOfferWallIfReady(const Placement& placementID) = 0;
    virtual bool ShowBannerIfReady(BannerPosition position, BannerSize size) = 0;
    virtual void HideBanner(BannerPosition position) = 0;
    virtual std::optional<Engine::Promise<OfferWallCurrencyUpdates>> GetOfferWallCurrencyUpdate() = 0;  // none: there is no offer wall
    virtual std::vector<AAdverts*> GetAdverts() const = 0;
    void UpdateRewardedVideoAvailability() { OnRewardedVideoAvailabilityChangeSignal.Dispatch(IsRewardedVideoReady()); }

    Engine::Signal<bool> OnRewardedVideoAvailabilityChangeSignal, OnRewardedVideoPlayingChangeSignal, OnInterstitialLoadedSignal,
        OnBannerVisibilityChangeSignal, OnOfferWallLoadedChangeSignal, OnOfferWallVisibleChangeSignal;
    Engine::Signal<const std::string&, bool> OnRewardedVideoResultSignal;  // the location, and whether it was watched to its end
    Engine::Signal<> OnInterstitialClosedSignal, OnInterstitialFailedSignal;
    Engine::Signal<const OfferWallCurrencyUpdates&> OnOfferWallCurrencyChangeSignal;
};

class SingleAdsManager : public Core::AServiceManager<IAds>, public virtual IAds {  // over one bundle
public:
    static void Describe(Engine::TypeBuilder<SingleAdsManager>& type);
    bool IsInterstitialReady() const override;
    bool IsRewardedVideoReady() const override;
    bool IsBannerReady() const override;
    bool IsOfferWallReady() const override;
    bool IsVideoPlaying() const override { return _isVideoPlaying; }
    bool ShowInterstitialIfReady(const std::string& source) override;
    bool ShowRewardedVideoIfReady(const std::string& locationID) override;
    bool ShowOfferWallIfReady(const Placement& placementID) override;
    bool ShowBannerIfReady(BannerPosition position, BannerSize size) override;
    void HideBanner(BannerPosition position) override;
    std::optional<Engine::Promise<OfferWallCurrencyUpdates>> GetOfferWallCurrencyUpdate() override;
    std::vector<AAdverts*> GetAdverts() const override;

protected:
    void OnStart() override;
    void OnFrame() override;
    virtual void OnRewardedVideoWatchResult(const std::string& uniqueVideoID, bool completed) { _result.Set(uniqueVideoID, completed); }

private:
    template <class... A> class News {  // of two reports before the next frame the later one counts
    public:
        void Set(A... values) { _values.emplace(values...); }
        template <class TSignal> void Tell(TSignal& signal) {
            if (const auto values = std::exchange(_values, std::nullopt))
                std::apply([&](const auto&... each) { signal.Dispatch(each...); }, *values);
        }

    private:
        std::optional<std::tuple<A...>> _values;
    };
    void OnVideoAvailability(bool loaded) { _availability.Set(loaded); }
    void OnVideoClosed();
    void OnInterstitialLoaded(bool loaded) { _interstitialLoaded.Set(loaded); }
    void OnInterstitialClosed() { _interstitialClosed.Set(); }
    void OnInterstitialFailed() { _interstitialFailed.Set(); }
    void OnOfferWallLoaded(bool loaded) { _offerWallLoaded.Set(loaded); }
    void OnOfferWallVisible(bool visible) { _offerWallVisible.Set(visible); }
    void OnOfferWallCurrency(const OfferWallCurrencyUpdates& updates) { _offerWallCurrency.Set(updates); }

    Engine::Ref<AAdverts> Adverts;
    News<bool> _availability, _playing, _interstitialLoaded, _offerWallLoaded, _offerWallVisible;
    News<std::string, bool> _result;
    News<> _interstitialClosed, _interstitialFailed;
    News<OfferWallCurrencyUpdates> _offerWallCurrency;
    bool _isVideoPlaying = false, _bannerVisible = false;
};

}  // namespace Orvik::Adverts
