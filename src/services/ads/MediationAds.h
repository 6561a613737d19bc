#pragma once
#include "engine/content/DataAsset.h"
#include "engine/core/Routine.h"
#include "framework/core/Hooks.h"
#include "services/ads/Ads.h"

namespace Engine {
enum class AdUnit;
}

// Advert components that show the adverts of the AdMediation (engine/platform/AdMediation.h).
namespace Orvik::Adverts::MediationAds {

class AMediationUnit : public Engine::Component {  // the base class of the advert components below
public:
    static void Describe(Engine::TypeBuilder<AMediationUnit>& type) { type.Base<Component>(); }
    virtual void Initialize(const std::string& applicationKey) = 0;  // called by MediationAdverts::Initialize()
};

class MediationSettings : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<MediationSettings>& type);
    std::string AndroidAppKey;
};

class MediationAdverts : public AAdverts, public virtual Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<MediationAdverts>& type);
    void Initialize();
    void SetConsent(bool consent);  // true if the player consents to personalised adverts; call this before Initialize()
    bool Initialized() const { return _initialized; }
    void OnApplicationPause(bool isPaused) override;

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    Engine::Ref<MediationSettings> _SettingsObject;
    bool InitializeOnStart = false, _initialized = false;
};

// Passes the player's consent to the MediationAdverts on the same scene object, and then initializes the MediationAdverts.
class MediationInitializeWithConsent : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<MediationInitializeWithConsent>& type) { type.Base<Component>(); }

protected:
    void OnWake() override;
    void OnStart() override;
};

class MediationInterstitialAds : public AMediationUnit, public virtual IInterstitialAds {
public:
    static void Describe(Engine::TypeBuilder<MediationInterstitialAds>& type);
    void Initialize(const std::string& applicationKey) override;
    void Load(const Placement& adTag) override;
    bool ShowIfReady(const Placement& adTag) override;
    void LoadAndShow(const Placement& adTag) override;  // throws NotImplementedError
    bool IsLoaded(const Placement& adTag) const override;

private:
    Engine::Routine PreloadLater();
    void OnReady();
    void OnLoadFailed() { _loadingInterstitial = false; }
    void OnShowFailed() { OnInterstitialFailedSignal.Dispatch(); }
    void OnClosed();

    bool AutoPreload = true, TryLoadOnFailedShowRequest = true, ReloadAfterShown = true, _loadingInterstitial = false;
    int AutoPreloadDelay = 5;  // seconds
};

class MediationRewardedVideoAds : public AMediationUnit, public virtual IRewardedVideoAds {
public:
    static void Describe(Engine::TypeBuilder<MediationRewardedVideoAds>& type);
    void Initialize(const std::string& applicationKey) override;
    void Load(const Placement&) override {}  // the AdMediation loads videos automatically
    bool ShowIfReady(const std::string& uniqueVideoID, const Placement& adTag) override;
    bool IsLoaded(const Placement& adTag) const override;

private:
    Engine::Routine InitializeLater(std::string applicationKey);
    void ReportWatchResult(bool completed);
    void OnRewarded() { ReportWatchResult(true); }
    void OnShowFailed();
    void OnClosed();
    void OnAvailabilityChanged() { OnVideoLoadedChangeSignal.Dispatch(IsLoaded({})); }

    float InitDelay = 0;                        // seconds
    std::optional<std::string> _watchingVideo;  // the ID of the video whose result is still pending, or nullopt
    bool _initialized = false;
};

class MediationBannerAds : public AMediationUnit, public virtual IBannerAds {
public:
    static void Describe(Engine::TypeBuilder<MediationBannerAds>& type) { type.Base<AMediationUnit>(); }
    void Initialize(const std::string& applicationKey) override;
    bool ShowIfReady(BannerPosition position, BannerSize size) override;  // returns true even if the banner is still loading
    void Hide(BannerPosition position) override;
    void Preload(BannerPosition position, BannerSize size) override;
    void DestroyBanner() override;
    bool IsShown() const override { return _isShown; }
    bool IsLoaded(BannerPosition position, BannerSize size) const override;

private:
    static constexpr int FIRST_LOAD_HIDE_DELAY_FRAMES = 5;
    void Load(BannerPosition position, BannerSize size);
    Engine::Routine HideLater();
    void HideUnlessRequested();
    void OnLoaded();
    void OnLoadFailed() { _isLoaded = _isLoading = false; }

    BannerPosition _position = BannerPosition::None;
    BannerSize _size = BannerSize::Undefined;
    bool _isLoaded = false, _isShown = false, _isLoading = false;
};

class MediationOfferWallAds : public AMediationUnit, public virtual IOfferWallAds {
public:
    static void Describe(Engine::TypeBuilder<MediationOfferWallAds>& type);
    void Initialize(const std::string& applicationKey) override;
    const Placement& CurrentPlacementID() const override { return _currentPlacementID; }
    bool OfferWallOpened() const override { return _offerWallOpened; }
    bool IsLoaded() const override;
    bool ShowIfReady(const Placement& placementID) override;
    // Requests the player's credits. Until the offer wall has answered, all calls return the same Promise.
    Engine::Promise<OfferWallCurrencyUpdates> GetCurrencyUpdate() override;
    bool IsCurrencyUpdateRequested() const { return _currencyUpdatePromise.has_value(); }

protected:
    void OnWake() override;

private:
    void OnAvailable(bool available) { OnOfferWallLoadedChangeSignal.Dispatch(available); }
    void OnOpened();
    void OnClosed();
    void OnCredited(const std::map<std::string, std::string>& credits);
    void OnCreditsFailed(const std::string& error);

    bool ClientSideCallbacks = false, _initialized = false, _offerWallOpened = false;
    Placement _currentPlacementID;
    std::optional<Engine::Promise<OfferWallCurrencyUpdates>> _currencyUpdatePromise;
};

}  // namespace Orvik::Adverts::MediationAds
