#include "services/ads/MediationAds.h"

#include <charconv>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/TryOrLog.h"
#include "engine/platform/AdMediation.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "services/consent/ConsentManager.h"

using namespace Engine;

namespace Orvik::Adverts::MediationAds {
namespace {

AdMediation& Mediation() { return AdMediation::Current(); }

AdBannerSize ToSdkSize(BannerSize size) {
    switch (size) {
        case BannerSize::Undefined:
        case BannerSize::Small:
            return AdBannerSize::Standard;
        case BannerSize::Normal:
        case BannerSize::Smart:
            return AdBannerSize::Smart;
        case BannerSize::Large:
            return AdBannerSize::Large;
    }
    throw ArgumentRangeError("bannerSize", static_cast<int>(size));
}
bool IsAtTop(BannerPosition position) {  // all other positions are shown at the bottom
    if (position < BannerPosition::None || position > BannerPosition::Center)
        throw ArgumentRangeError("bannerPosition", static_cast<int>(position));
    return position == BannerPosition::Top;
}

// Returns the number under `key`, 0 if there is no such key, or nullopt if the text is not an integer.
std::optional<std::int64_t> ParseCredits(const std::map<std::string, std::string>& credits, const char* key,
                                         const Ref<const Object>& context) {
    const auto entry = credits.find(key);
    if (entry == credits.end()) return 0;
    const std::string& text = entry->second;
    const char* textEnd = text.data() + text.size();
    std::int64_t number = 0;
    const auto [parsedEnd, error] = std::from_chars(text.data(), textEnd, number);
    const bool isInteger = error == std::errc() && parsedEnd == textEnd;
    if (isInteger) return number;
    Log::Warning("The offer wall reports '" + text + "' credits, which is not a whole number", context);
    return std::nullopt;
}

}  // namespace

void MediationSettings::Describe(TypeBuilder<MediationSettings>& type) {
    type.Base<DataAsset>().Field<&MediationSettings::AndroidAppKey>("AndroidAppKey");
}

void MediationAdverts::Describe(TypeBuilder<MediationAdverts>& type) {
    type.Base<AAdverts>()
        .Field<&MediationAdverts::_SettingsObject>("_SettingsObject")
        .Field<&MediationAdverts::InitializeOnStart>("InitializeOnStart");
}
void MediationAdverts::OnStart() {
    Core::AGame::RegisterService<MediationAdverts>(Value(this));  // so that AGame calls OnApplicationPause()
    if (InitializeOnStart) Initialize();
}
void MediationAdverts::OnDestroy() { Core::AGame::UnregisterService<MediationAdverts>(Value(this)); }
void MediationAdverts::OnApplicationPause(bool isPaused) { Mediation().SetPaused(isPaused); }
void MediationAdverts::SetConsent(bool consent) { Mediation().SetConsent(consent); }
void MediationAdverts::Initialize() {
    const std::string applicationKey = _SettingsObject ? _SettingsObject->AndroidAppKey : "";
    AMediationUnit* const units[] = {dynamic_cast<AMediationUnit*>(Banner()), dynamic_cast<AMediationUnit*>(Interstitial()),
                                     dynamic_cast<AMediationUnit*>(RewardedVideo()), dynamic_cast<AMediationUnit*>(OfferWall())};

    // If one kind of adverts cannot be initialised, log the error and continue with the others.
    for (AMediationUnit* unit : units)
        if (unit) TryOrLog([&] { unit->Initialize(applicationKey); }, unit);
    _initialized = true;
}

void MediationInitializeWithConsent::OnWake() {
    auto* adverts = Get<MediationAdverts>();
    if (adverts) adverts->SetConsent(Consent::ConsentManager::PersonalizedAdsConsentReceived());
}
void MediationInitializeWithConsent::OnStart() {
    auto* adverts = Get<MediationAdverts>();
    if (adverts && !adverts->Initialized()) adverts->Initialize();
}

void MediationInterstitialAds::Describe(TypeBuilder<MediationInterstitialAds>& type) {
    type.Base<AMediationUnit>()
        .Field<&MediationInterstitialAds::AutoPreload>("AutoPreload")
        .Field<&MediationInterstitialAds::AutoPreloadDelay>("AutoPreloadDelay")
        .Field<&MediationInterstitialAds::TryLoadOnFailedShowRequest>("TryLoadOnFailedShowRequest")
        .Field<&MediationInterstitialAds::ReloadAfterShown>("ReloadAfterShown");
}
void MediationInterstitialAds::Initialize(const std::string& applicationKey) {
    Mediation().SignalInterstitialReady.AddListener({this, &MediationInterstitialAds::OnReady});
    Mediation().SignalInterstitialLoadFailed.AddListener({this, &MediationInterstitialAds::OnLoadFailed});
    Mediation().SignalInterstitialShowFailed.AddListener({this, &MediationInterstitialAds::OnShowFailed});
    Mediation().SignalInterstitialClosed.AddListener({this, &MediationInterstitialAds::OnClosed});
    Mediation().Initialize(applicationKey, AdUnit::Interstitial);
    if (AutoPreload) StartRoutine(PreloadLater());
}
Routine MediationInterstitialAds::PreloadLater() {
    co_await Seconds(AutoPreloadDelay);
    Load({});
}
void MediationInterstitialAds::Load(const Placement& adTag) {
    if (_loadingInterstitial || IsLoaded(adTag)) return;
    _loadingInterstitial = true;
    const bool isRequested = TryOrLog([] { Mediation().LoadInterstitial(); }, this);
    if (!isRequested) OnLoadFailed();
}
void MediationInterstitialAds::LoadAndShow(const Placement&) { throw NotImplementedError("LoadAndShow"); }
bool MediationInterstitialAds::IsLoaded(const Placement&) const { return Mediation().IsInterstitialReady(); }
bool MediationInterstitialAds::ShowIfReady(const Placement& adTag) {
    const bool isReady = IsLoaded(adTag);
    if (isReady)
        Mediation().ShowInterstitial();
    else if (TryLoadOnFailedShowRequest)
        Load(adTag);
    return isReady;
}
void MediationInterstitialAds::OnReady() {
    _loadingInterstitial = false;
    OnInterstitialLoadedChangeSignal.Dispatch(IsLoaded({}));
}
void MediationInterstitialAds::OnClosed() {
    OnInterstitialClosedSignal.Dispatch();
    if (ReloadAfterShown) Load({});
}

void MediationRewardedVideoAds::Describe(TypeBuilder<MediationRewardedVideoAds>& type) {
    type.Base<AMediationUnit>().Field<&MediationRewardedVideoAds::InitDelay>("InitDelay");
}
void MediationRewardedVideoAds::Initialize(const std::string& applicationKey) { StartRoutine(InitializeLater(applicationKey)); }
Routine MediationRewardedVideoAds::InitializeLater(std::string applicationKey) {
    if (InitDelay > 0) co_await Seconds(InitDelay);
    Mediation().SignalVideoRewarded.AddListener({this, &MediationRewardedVideoAds::OnRewarded});
    Mediation().SignalVideoShowFailed.AddListener({this, &MediationRewardedVideoAds::OnShowFailed});
    Mediation().SignalVideoClosed.AddListener({this, &MediationRewardedVideoAds::OnClosed});
    Mediation().SignalVideoAvailabilityChanged.AddListener({this, &MediationRewardedVideoAds::OnAvailabilityChanged});
    Mediation().Initialize(applicationKey, AdUnit::RewardedVideo);
    _initialized = true;
}
bool MediationRewardedVideoAds::IsLoaded(const Placement&) const { return _initialized && Mediation().IsRewardedVideoAvailable(); }
bool MediationRewardedVideoAds::ShowIfReady(const std::string& uniqueVideoID, const Placement& adTag) {
    if (!IsLoaded(adTag) || _watchingVideo) return false;
    _watchingVideo = uniqueVideoID;
    const bool isRequested = TryOrLog([&] { Mediation().ShowRewardedVideo(adTag); }, this);
    if (!isRequested) _watchingVideo.reset();
    return _watchingVideo.has_value();
}
void MediationRewardedVideoAds::ReportWatchResult(bool completed) {
    const std::optional<std::string> videoID = std::exchange(_watchingVideo, std::nullopt);
    if (videoID) OnVideoWatchResultSignal.Dispatch(*videoID, completed);
}
void MediationRewardedVideoAds::OnShowFailed() {
    if (_watchingVideo) OnClosed();  // an AdMediation does not have to dispatch SignalVideoClosed after a failure
}
void MediationRewardedVideoAds::OnClosed() {
    ReportWatchResult(false);
    OnVideoClosedSignal.Dispatch();
    OnAvailabilityChanged();
}

void MediationBannerAds::Initialize(const std::string& applicationKey) {
    Mediation().SignalBannerLoaded.AddListener({this, &MediationBannerAds::OnLoaded});
    Mediation().SignalBannerLoadFailed.AddListener({this, &MediationBannerAds::OnLoadFailed});
    Mediation().SignalBannerPresented.AddListener({this, &MediationBannerAds::HideUnlessRequested});
    Mediation().Initialize(applicationKey, AdUnit::Banner);
}
void MediationBannerAds::Load(BannerPosition position, BannerSize size) {
    if (_isLoading || IsLoaded(position, size)) return;

    // Convert the arguments before changing any member: the conversion throws an error if an argument is invalid.
    const AdBannerSize sdkSize = ToSdkSize(size);
    const bool isAtTop = IsAtTop(position);

    _position = position;
    _size = size;
    _isLoaded = false;
    _isLoading = true;

    // OnLoaded() or OnLoadFailed() is called when the request ends.
    const bool isRequested = TryOrLog([&] { Mediation().LoadBanner(sdkSize, isAtTop); }, this);
    if (!isRequested) OnLoadFailed();
}
void MediationBannerAds::Preload(BannerPosition position, BannerSize size) {
    Load(position, size);
    Hide(position);
}
bool MediationBannerAds::ShowIfReady(BannerPosition position, BannerSize size) {
    _isShown = true;
    if (IsLoaded(position, size))
        Mediation().DisplayBanner();
    else
        Load(position, size);
    return true;
}
void MediationBannerAds::Hide(BannerPosition) {
    _isShown = false;
    HideUnlessRequested();
}
void MediationBannerAds::HideUnlessRequested() {
    if (_isLoaded && !_isShown) Mediation().HideBanner();
}
bool MediationBannerAds::IsLoaded(BannerPosition position, BannerSize size) const {
    return _isLoaded && _position == position && _size == size;
}
void MediationBannerAds::DestroyBanner() {
    if (_isLoaded) Mediation().DestroyBanner();
    _isLoaded = _isShown = false;
}
void MediationBannerAds::OnLoaded() {
    _isLoaded = true;
    _isLoading = false;
    HideUnlessRequested();
    StartRoutine(HideLater());
}
Routine MediationBannerAds::HideLater() {  // some banners appear without a request, a few frames after they have been loaded
    for (int frames = FIRST_LOAD_HIDE_DELAY_FRAMES; frames > 0; --frames) co_await NextFrame();
    HideUnlessRequested();
}

void MediationOfferWallAds::Describe(TypeBuilder<MediationOfferWallAds>& type) {
    type.Base<AMediationUnit>().Field<&MediationOfferWallAds::ClientSideCallbacks>("ClientSideCallbacks");
}
void MediationOfferWallAds::OnWake() { Mediation().SetClientSideCallbacks(ClientSideCallbacks); }
void MediationOfferWallAds::Initialize(const std::string& applicationKey) {
    Mediation().SignalOfferWallAvailable.AddListener({this, &MediationOfferWallAds::OnAvailable});
    Mediation().SignalOfferWallOpened.AddListener({this, &MediationOfferWallAds::OnOpened});
    Mediation().SignalOfferWallClosed.AddListener({this, &MediationOfferWallAds::OnClosed});
    Mediation().SignalOfferWallShowFailed.AddListener({this, &MediationOfferWallAds::OnClosed});
    Mediation().SignalCredited.AddListener({this, &MediationOfferWallAds::OnCredited});
    Mediation().SignalCreditsFailed.AddListener({this, &MediationOfferWallAds::OnCreditsFailed});
    Mediation().Initialize(applicationKey, AdUnit::OfferWall);
    _initialized = true;
}
bool MediationOfferWallAds::IsLoaded() const { return _initialized && Mediation().IsOfferWallAvailable(); }
bool MediationOfferWallAds::ShowIfReady(const Placement& placementID) {
    if (!IsLoaded() || _offerWallOpened) return false;
    _currentPlacementID = placementID;
    const bool isDefaultPlacement = !placementID || placementID->empty();
    Mediation().ShowOfferWall(isDefaultPlacement ? std::nullopt : placementID);
    return true;
}
Promise<OfferWallCurrencyUpdates> MediationOfferWallAds::GetCurrencyUpdate() {
    if (!_currencyUpdatePromise) _currencyUpdatePromise.emplace();
    const Promise<OfferWallCurrencyUpdates> promise = *_currencyUpdatePromise;
    Mediation().RequestCredits();
    return promise;
}
void MediationOfferWallAds::OnOpened() {
    _offerWallOpened = true;
    OnOfferWallVisibleChangeSignal.Dispatch(true);
}
void MediationOfferWallAds::OnClosed() {
    _currentPlacementID.reset();
    _offerWallOpened = false;
    OnOfferWallVisibleChangeSignal.Dispatch(false);
}
void MediationOfferWallAds::OnCredited(const std::map<std::string, std::string>& credits) {
    const std::optional<std::int64_t> change = ParseCredits(credits, "credits", this);
    if (!change) return;
    const std::optional<std::int64_t> total = ParseCredits(credits, "totalCredits", this);
    if (!total) return;

    const OfferWallCurrencyUpdate update{.CurrencyID = "credits", .Change = *change, .Total = *total};
    const OfferWallCurrencyUpdates updates{update};
    Log::Info("The offer wall reports credits: " + ToText(updates), this);
    OnOfferWallCurrencyChangeSignal.Dispatch(updates);

    // Answer the pending request of GetCurrencyUpdate().
    const auto promise = std::exchange(_currencyUpdatePromise, std::nullopt);
    if (promise) promise->Resolve(updates);
}
void MediationOfferWallAds::OnCreditsFailed(const std::string& error) {
    const auto promise = std::exchange(_currencyUpdatePromise, std::nullopt);
    if (promise) promise->Fail(error);
}

}  // namespace Orvik::Adverts::MediationAds
