#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Promise.h"
#include "engine/core/Signal.h"
#include "engine/scene/SceneObject.h"

// Adverts. The game uses the service IAds to show an advert that is ready, and listens to its signals for the result:
//
//     if (ads->ShowRewardedVideoIfReady("level_skip")) ads->OnRewardedVideoResultSignal.AddListener({this, &Skip::OnResult});
//
// The adverts come from bundles. A bundle is a scene object with an AAdverts component and one component for each kind of advert that the
// bundle provides.
namespace Orvik::Adverts {

struct OfferWallCurrencyUpdate {
    std::string CurrencyID;
    std::int64_t Change = 0, Total = 0;
};
using OfferWallCurrencyUpdates = std::vector<OfferWallCurrencyUpdate>;
std::string ToText(const OfferWallCurrencyUpdates& updates);  // for the log

// The ID of a place for adverts in the game, defined in the advertising service. nullopt is the default placement.
using Placement = std::optional<std::string>;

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
    virtual void Load(const Placement& adTag) = 0;
    virtual bool ShowIfReady(const Placement& adTag) = 0;
    virtual void LoadAndShow(const Placement& adTag) = 0;
    virtual bool IsLoaded(const Placement& adTag) const = 0;
    Engine::Signal<bool> OnInterstitialLoadedChangeSignal;
    Engine::Signal<> OnInterstitialClosedSignal, OnInterstitialFailedSignal;
};
class IPopupAds {
public:
    virtual ~IPopupAds() = default;
    virtual void Load(const Placement& adTag) = 0;
    virtual bool ShowIfReady(const Placement& source, const Placement& adTag) = 0;
    virtual void LoadAndShow(const Placement& source, const Placement& adTag) = 0;
    virtual bool IsLoaded(const Placement& adTag) const = 0;
    Engine::Signal<bool> OnPopupLoadedChangeSignal;
    Engine::Signal<> OnPopupClosedSignal;
};
class IRewardedVideoAds {
public:
    virtual ~IRewardedVideoAds() = default;
    virtual void Load(const Placement& adTag) = 0;
    virtual bool ShowIfReady(const std::string& uniqueVideoID, const Placement& adTag) = 0;
    virtual bool IsLoaded(const Placement& adTag) const = 0;
    Engine::Signal<bool> OnVideoLoadedChangeSignal;
    Engine::Signal<const std::string&, bool> OnVideoWatchResultSignal;  // the video's ID, and whether it was watched to its end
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

// For advert components that need to know when an advert of their kind was shown, even by another bundle. The PriorityAdsManager calls
// OnAdShown().
class IOnAdShownListener {
public:
    virtual ~IOnAdShownListener() = default;
    virtual void OnAdShown(const Placement& placementID) = 0;
};

// A bundle gives access to the advert components on its scene object. The functions return null if a component is missing or disabled.
class AAdverts : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AAdverts>& type);
    IBannerAds* Banner() const { return Find<IBannerAds>(); }
    IInterstitialAds* Interstitial() const { return Find<IInterstitialAds>(); }
    IPopupAds* Popup() const { return Find<IPopupAds>(); }
    IRewardedVideoAds* RewardedVideo() const { return Find<IRewardedVideoAds>(); }
    IOfferWallAds* OfferWall() const { return Find<IOfferWallAds>(); }

protected:
    void OnWake() override;

private:
    template <class T> T* Find() const {
        T* adverts = Get<T>();
        return adverts && dynamic_cast<Component*>(adverts)->IsEnabled() ? adverts : nullptr;
    }
    bool SetKeepAcrossScenes = true;  // if true, the scene object stays when the scene is closed
};

class IAds {
public:
    virtual ~IAds() = default;
    virtual bool IsInterstitialReady() const = 0;
    virtual bool IsPopupReady() const = 0;
    virtual bool IsRewardedVideoReady() const = 0;
    virtual bool IsBannerReady() const = 0;
    virtual bool IsOfferWallReady() const = 0;
    virtual bool IsDeveloper() const = 0;
    virtual void SetIsDeveloper(bool isDeveloper) = 0;
    bool ShowMockAds() const { return IsDeveloper(); }
    virtual bool IsVideoPlaying() const = 0;
    virtual bool IsOfferWallOpen() const = 0;
    // The Show functions return true if an advert was started. ShowBannerIfReady() may also return true while the banner is still loading.
    virtual bool ShowInterstitialIfReady(const Placement& source) = 0;
    virtual bool ShowPopupIfReady(const Placement& source) = 0;
    virtual bool ShowRewardedVideoIfReady(const std::string& locationID) = 0;
    virtual bool ShowOfferWallIfReady(const Placement& placementID) = 0;
    virtual bool ShowBannerIfReady(BannerPosition position, BannerSize size) = 0;
    virtual void HideBanner(BannerPosition position) = 0;
    // If there is no offer wall, returns nullopt or a Promise that has failed.
    virtual std::optional<Engine::Promise<OfferWallCurrencyUpdates>> GetOfferWallCurrencyUpdate() = 0;
    virtual std::vector<AAdverts*> GetAdverts() const = 0;
    template <class T> std::vector<T*> GetAdverts() const {
        std::vector<T*> bundlesOfType;
        for (AAdverts* bundle : GetAdverts())
            if (auto* bundleOfType = dynamic_cast<T*>(bundle)) bundlesOfType.push_back(bundleOfType);
        return bundlesOfType;
    }
    void UpdateRewardedVideoAvailability() { OnRewardedVideoAvailabilityChangeSignal.Dispatch(IsRewardedVideoReady()); }

    Engine::Signal<bool> OnRewardedVideoAvailabilityChangeSignal, OnRewardedVideoPlayingChangeSignal, OnInterstitialLoadedSignal,
        OnPopupLoadedSignal, OnBannerVisibilityChangSignal, OnOfferWallLoadedChangeSignal, OnOfferWallVisibleChangeSignal;
    Engine::Signal<const std::string&, bool> OnRewardedVideoResultSignal;  // the location ID, and whether the video was watched to its end
    Engine::Signal<> OnInterstitialClosedSignal, OnInterstitialFailedSignal, OnPopupClosedSignal;
    Engine::Signal<const OfferWallCurrencyUpdates&> OnOfferWallCurrencyChangeSignal;
};

}  // namespace Orvik::Adverts
