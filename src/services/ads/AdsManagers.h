#pragma once
#include <optional>
#include <tuple>
#include <utility>

#include "engine/core/TryOrLog.h"
#include "framework/core/ServiceBases.h"
#include "services/ads/Ads.h"

namespace Orvik::Adverts {

// Stores the events that the advert components report, and dispatches the signals of IAds in OnFrame(). The visibility of the banner
// is dispatched immediately. If the same kind of event is reported again before it is dispatched, the last report counts.
class AAdsManager : public Core::AServiceManager<IAds>, public virtual IAds {
public:
    static void Describe(Engine::TypeBuilder<AAdsManager>& type) { type.Base<AServiceManager<IAds>>(); }
    bool IsDeveloper() const override { return _isDeveloper; }
    void SetIsDeveloper(bool isDeveloper) override { _isDeveloper = isDeveloper; }
    bool IsVideoPlaying() const override { return _rewardedVideoPlayingState; }
    bool IsOfferWallOpen() const override { return _offerWallVisibleState; }
    virtual bool PreloadBanner(BannerPosition position, BannerSize size) = 0;  // returns false if there is no banner to load
    virtual void DestroyBanner() = 0;

protected:
    void OnFrame() override;
    void OnRewardedVideoAvailabilityChange(bool loaded) { _videoLoadedEvent.Set(loaded); }
    virtual void OnRewardedVideoWatchResult(const std::string& uniqueVideoID, bool completed) {
        _videoResultEvent.Set(uniqueVideoID, completed);
    }
    void OnRewardedVideoPlayingChange(bool playing) {
        _rewardedVideoPlayingState = playing;
        _videoPlayingEvent.Set(playing);
    }
    void OnRewardedVideoClosed() { OnRewardedVideoPlayingChange(false); }
    void OnPopupLoaded(bool loaded) { _popupLoadedEvent.Set(loaded); }
    virtual void OnPopupClosed() { _popupClosedEvent.Set(); }
    void OnInterstitialLoaded(bool loaded) { _interstitialLoadedEvent.Set(loaded); }
    virtual void OnInterstitialClosed() { _interstitialClosedEvent.Set(); }
    virtual void OnInterstitialFailed() { _interstitialFailedEvent.Set(); }
    // Unlike the other events, this one does not wait for OnFrame(): the signal is dispatched immediately.
    virtual void OnBannerVisibilityChange(bool visible) { OnBannerVisibilityChangSignal.Dispatch(visible); }
    void OnOfferWallLoadedChange(bool loaded) { _offerWallLoadedEvent.Set(loaded); }
    virtual void OnOfferWallVisibleChange(bool visible) {
        _offerWallVisibleState = visible;
        _offerWallVisibleEvent.Set(visible);
    }
    void OnOfferWallCurrencyChange(const OfferWallCurrencyUpdates& updates) { _offerWallCurrencyEvent.Set(updates); }

private:
    template <class... A> class DelayedEvent {  // an event that waits until OnFrame() dispatches it, with its arguments
    public:
        void Set(A... arguments) { _arguments.emplace(arguments...); }
        template <class TSignal> void DispatchTo(TSignal& signal) {  // does nothing if no event is waiting
            const auto pendingArguments = std::exchange(_arguments, std::nullopt);
            if (!pendingArguments) return;
            std::apply([&](const auto&... arguments) { signal.Dispatch(arguments...); }, *pendingArguments);
        }

    private:
        std::optional<std::tuple<A...>> _arguments;
    };
    DelayedEvent<bool> _videoLoadedEvent, _videoPlayingEvent, _popupLoadedEvent, _interstitialLoadedEvent, _offerWallLoadedEvent,
        _offerWallVisibleEvent;
    DelayedEvent<std::string, bool> _videoResultEvent;
    DelayedEvent<> _popupClosedEvent, _interstitialClosedEvent, _interstitialFailedEvent;
    DelayedEvent<OfferWallCurrencyUpdates> _offerWallCurrencyEvent;
    bool _isDeveloper = false, _rewardedVideoPlayingState = false, _offerWallVisibleState = false;
};

namespace Managers {

// Listens to the signals of advert components, and lets derived classes mute the game during full-screen adverts. The functions with "Live"
// in their names do not use MockAdverts.
class BaseAdsManager : public AAdsManager {
public:
    enum class AdType : int { Interstitial = 0, RewardedVideo = 1, Popup = 2, OfferWall = 3 };
    static void Describe(Engine::TypeBuilder<BaseAdsManager>& type);
    bool IsInterstitialReady() const override { return IsLiveInterstitialReady(); }
    bool IsRewardedVideoReady() const override { return IsLiveRewardedVideoReady(); }
    bool IsOfferWallReady() const override { return IsLiveOfferWallReady(); }
    bool ShowInterstitialIfReady(const Placement& placementID) override;
    bool ShowRewardedVideoIfReady(const std::string& placementID) override;
    bool ShowOfferWallIfReady(const Placement& placementID) override;
    std::optional<Engine::Promise<OfferWallCurrencyUpdates>> GetOfferWallCurrencyUpdate() override {
        return GetLiveOfferWallCurrencyUpdate();
    }

protected:
    virtual bool IsLiveInterstitialReady() const = 0;
    virtual bool IsLiveRewardedVideoReady() const = 0;
    virtual bool IsLiveOfferWallReady() const = 0;
    virtual void MuteSoundsAndMusic() {}
    virtual void UnmuteSoundsAndMusic() {}
    virtual bool ShowLiveInterstitialIfReady(const Placement& placementID) = 0;
    virtual bool ShowLiveRewardedVideoIfReady(const std::string& placementID) = 0;
    virtual bool ShowLiveOfferWallIfReady(const Placement& placementID) = 0;
    virtual std::optional<Engine::Promise<OfferWallCurrencyUpdates>> GetLiveOfferWallCurrencyUpdate() = 0;

    void OnInterstitialClosed() override;
    void OnInterstitialFailed() override;
    void OnRewardedVideoWatchResult(const std::string& uniqueVideoID, bool completed) override;
    void OnOfferWallVisibleChange(bool visible) override;
    static void NotifyListenerOnAdvertType(const AAdverts* bundle, AdType adType, const Placement& placementID);
    void LinkAdvertSignals(const AAdverts* bundle);
    template <class TAds> using AdsGetter = TAds* (AAdverts::*)() const;  // a function of a bundle, such as &AAdverts::Banner
    // Returns the result of function(*ads), or false or nullopt if `ads` is null or the function throws an exception.
    template <class TAds, class Function> static auto TryCall(TAds* ads, Function function) {
        decltype(function(*ads)) result{};
        if (ads) Engine::TryOrLog([&] { result = function(*ads); }, Engine::ObjectOf(Engine::Ref(ads)));
        return result;
    }

    Engine::Ref<AAdverts> MockAdverts;
    bool MuteOnInterstitial = true, MuteOnOfferWall = true;
};

class SingleAdsManager : public BaseAdsManager {  // shows the adverts of one bundle
public:
    static void Describe(Engine::TypeBuilder<SingleAdsManager>& type);
    bool IsPopupReady() const override;
    bool IsBannerReady() const override;
    bool ShowPopupIfReady(const Placement& source) override;
    bool PreloadBanner(BannerPosition position, BannerSize size) override;
    bool ShowBannerIfReady(BannerPosition position, BannerSize size) override;
    void HideBanner(BannerPosition position) override;
    void DestroyBanner() override;
    std::vector<AAdverts*> GetAdverts() const override;

protected:
    void OnStart() override { LinkAdvertSignals(Adverts.Get()); }
    bool IsLiveInterstitialReady() const override;
    bool IsLiveRewardedVideoReady() const override;
    bool IsLiveOfferWallReady() const override;
    bool ShowLiveInterstitialIfReady(const Placement& placementID) override;
    bool ShowLiveRewardedVideoIfReady(const std::string& placementID) override;
    bool ShowLiveOfferWallIfReady(const Placement& placementID) override;
    std::optional<Engine::Promise<OfferWallCurrencyUpdates>> GetLiveOfferWallCurrencyUpdate() override;

private:
    template <class TAds, class Function> auto TryCall(AdsGetter<TAds> getAds, Function function) const {
        TAds* ads = Adverts ? (Adverts.Get()->*getAds)() : nullptr;
        return BaseAdsManager::TryCall(ads, function);
    }
    Engine::Ref<AAdverts> Adverts;
    bool _bannerVisible = false;  // the result of the last ShowBannerIfReady(); HideBanner() does not reset it
};

}  // namespace Managers
}  // namespace Orvik::Adverts
