#include "engine/platform/LocalAdMediation.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/ReplaceableService.h"

namespace Engine {
static constexpr const char* EarnedCreditsKey = "LocalOffersEarned";  // in the preferences

AdMediation& AdMediation::Current() { return ReplaceableService<AdMediation, LocalAdMediation>::Current(); }
void AdMediation::Use(std::unique_ptr<AdMediation> mediation) {
    ReplaceableService<AdMediation, LocalAdMediation>::Use(std::move(mediation));
}
LocalAdMediation* LocalAdMediation::Instance() { return dynamic_cast<LocalAdMediation*>(&Current()); }

void LocalAdMediation::Initialize(const std::string&, AdUnit unit) {
    if (unit == AdUnit::RewardedVideo && !_isVideoLoaded && !_videoLoadTimer) _videoLoadTimer = LoadSeconds;
    if (unit == AdUnit::OfferWall && !_isOfferWallLoaded && !_offerWallLoadTimer) _offerWallLoadTimer = LoadSeconds;
}

bool LocalAdMediation::AdvanceTimer(Timer& timer, double seconds) {
    if (!timer) return false;
    *timer -= seconds;
    if (*timer > 0) return false;
    timer.reset();
    return true;
}
bool LocalAdMediation::AdvanceLoadTimer(Timer& timer, double seconds) {
    if (!AdvanceTimer(timer, seconds)) return false;
    if (IsNetworkReachable()) return true;
    timer = LoadSeconds;  // tries again
    return false;
}

void LocalAdMediation::Step(double realSeconds) {
    if (_isPaused) return;

    const auto functions = std::exchange(_nextStepCalls, {});  // these functions may add calls for the next step, so empty the list first
    for (const auto function : functions) function(*this);

    CheckNetwork(realSeconds);
    UpdateLoading(realSeconds);
    if (_fullScreenAd)
        UpdateFullScreenAd(realSeconds);
    else
        UpdateCreditReport(realSeconds);  // its timer stops while an advert covers the game
}

void LocalAdMediation::CheckNetwork(double seconds) {
    const bool isCheckDue = AdvanceTimer(_networkCheckTimer, seconds);
    if (!isCheckDue) return;
    _networkCheckTimer = NetworkCheckSeconds;

    const bool isOnline = IsNetworkReachable();
    if (isOnline == _wasOnline) return;
    _wasOnline = isOnline;

    // Loaded adverts can only be shown while there is a network, so their availability has changed.
    if (_isVideoLoaded) SignalVideoAvailabilityChanged.Dispatch();
    if (_isOfferWallLoaded) SignalOfferWallAvailable.Dispatch(IsOfferWallAvailable());
}

void LocalAdMediation::UpdateLoading(double seconds) {
    UpdateBannerLoading(seconds);
    UpdateInterstitialLoading(seconds);
    UpdateVideoLoading(seconds);
    UpdateOfferWallLoading(seconds);
}

void LocalAdMediation::UpdateBannerLoading(double seconds) {
    const bool isBannerDue = AdvanceTimer(_bannerLoadTimer, seconds);
    if (!isBannerDue) return;
    if (IsNetworkReachable()) {
        DisplayBanner();
        SignalBannerLoaded.Dispatch();
    } else {
        SignalBannerLoadFailed.Dispatch();
    }
}

void LocalAdMediation::UpdateInterstitialLoading(double seconds) {
    const bool isInterstitialDue = AdvanceTimer(_interstitialLoadTimer, seconds);
    if (!isInterstitialDue) return;
    _isInterstitialReady = IsNetworkReachable();
    if (_isInterstitialReady)
        SignalInterstitialReady.Dispatch();
    else
        SignalInterstitialLoadFailed.Dispatch();
}

void LocalAdMediation::UpdateVideoLoading(double seconds) {
    // Without a network, AdvanceLoadTimer() restarts the timer instead of returning true.
    const bool hasVideoLoaded = AdvanceLoadTimer(_videoLoadTimer, seconds);
    if (!hasVideoLoaded) return;
    _isVideoLoaded = true;
    SignalVideoAvailabilityChanged.Dispatch();
}

void LocalAdMediation::UpdateOfferWallLoading(double seconds) {
    const bool hasOfferWallLoaded = AdvanceLoadTimer(_offerWallLoadTimer, seconds);
    if (!hasOfferWallLoaded) return;
    _isOfferWallLoaded = true;
    ScheduleCreditReport(FirstCreditReportSeconds);
    SignalOfferWallAvailable.Dispatch(IsOfferWallAvailable());
}

// ---- Full-screen adverts

void LocalAdMediation::StartFullScreenAd(AdUnit unit, double seconds) {
    if (_adStage) _adStage->ShowFullScreenAd(unit);
    _fullScreenAd = unit;
    _watchTimer = seconds;
    _isFullScreenAdClosing = false;
}
void LocalAdMediation::UpdateFullScreenAd(double seconds) {
    AdvanceTimer(_watchTimer, seconds);
    if (Application::IsBackKeyReleased()) CloseFullScreenAd();
    Application::ConsumeBackKey();

    const bool endsAutomatically = !_adStage && !_watchTimer;  // without a stage, there is no button to close the advert
    if (_isFullScreenAdClosing || endsAutomatically) EndFullScreenAd();
}
bool LocalAdMediation::CanCloseFullScreenAd() const {
    if (!_fullScreenAd) return false;
    const bool mustWait = _fullScreenAd == AdUnit::Interstitial && _watchTimer;
    return !mustWait;
}
void LocalAdMediation::CloseFullScreenAd() {
    if (CanCloseFullScreenAd()) _isFullScreenAdClosing = true;
}

void LocalAdMediation::EndFullScreenAd() {
    const AdUnit unit = *_fullScreenAd;
    const bool wasWatchedToEnd = !_watchTimer;  // AdvanceTimer() resets a timer that has run out

    _fullScreenAd.reset();
    _watchTimer.reset();
    if (_adStage) _adStage->HideFullScreenAd();

    if (unit == AdUnit::Interstitial) {
        SignalInterstitialClosed.Dispatch();
    } else if (unit == AdUnit::OfferWall) {
        ScheduleCreditReport(CreditReportSeconds);
        SignalOfferWallClosed.Dispatch();
    } else {
        _videoLoadTimer = NextVideoSeconds;
        if (wasWatchedToEnd) SignalVideoRewarded.Dispatch();
        SignalVideoClosed.Dispatch();
    }
}

// ---- Banners, interstitials and rewarded videos

void LocalAdMediation::LoadBanner(AdBannerSize size, bool isAtTop) {
    HideBanner();
    _bannerSize = size;
    _isBannerTop = isAtTop;
    _bannerLoadTimer = LoadSeconds;
}
void LocalAdMediation::DisplayBanner() {
    if (_adStage) _adStage->ShowBanner(_bannerSize, _isBannerTop);
}
void LocalAdMediation::HideBanner() {
    if (_adStage) _adStage->HideBanner();
}

void LocalAdMediation::LoadInterstitial() {
    if (_isInterstitialReady)
        CallInNextStep([](LocalAdMediation& ads) { ads.SignalInterstitialReady.Dispatch(); });
    else if (!_interstitialLoadTimer)
        _interstitialLoadTimer = LoadSeconds;
}
bool LocalAdMediation::IsInterstitialReady() { return _isInterstitialReady && IsNetworkReachable(); }
void LocalAdMediation::ShowInterstitial() {
    if (!IsInterstitialReady() || _fullScreenAd) {
        CallInNextStep([](LocalAdMediation& ads) { ads.SignalInterstitialShowFailed.Dispatch(); });
        return;
    }
    _isInterstitialReady = false;
    StartFullScreenAd(AdUnit::Interstitial, InterstitialSeconds);
}

bool LocalAdMediation::IsRewardedVideoAvailable() { return _isVideoLoaded && IsNetworkReachable(); }
void LocalAdMediation::ShowRewardedVideo(const std::optional<std::string>&) {
    const bool canShow = IsRewardedVideoAvailable() && !_fullScreenAd;
    if (!canShow) {
        // Report the failure in the next step, so that the caller does not receive the signals during its own call.
        CallInNextStep([](LocalAdMediation& ads) {
            ads.SignalVideoShowFailed.Dispatch();
            ads.SignalVideoClosed.Dispatch();
        });
        return;
    }
    _isVideoLoaded = false;
    StartFullScreenAd(AdUnit::RewardedVideo, VideoSeconds);
}

// ---- The offer wall

bool LocalAdMediation::IsOfferWallAvailable() { return _isOfferWallLoaded && _adStage && IsNetworkReachable(); }
void LocalAdMediation::ShowOfferWall(const std::optional<std::string>&) {
    if (!IsOfferWallAvailable() || _fullScreenAd) {
        CallInNextStep([](LocalAdMediation& ads) { ads.SignalOfferWallShowFailed.Dispatch(); });
        return;
    }
    constexpr double watchSeconds = 0;  // the offer wall can be closed immediately
    StartFullScreenAd(AdUnit::OfferWall, watchSeconds);
    CallInNextStep([](LocalAdMediation& ads) { ads.SignalOfferWallOpened.Dispatch(); });
}
void LocalAdMediation::CompleteOffer() {
    if (_fullScreenAd != AdUnit::OfferWall) return;
    constexpr int maxCredits = std::numeric_limits<int>::max() - CreditsPerOffer;  // so that the sum below does not overflow
    const int earnedCredits = std::clamp(Preferences::Int(EarnedCreditsKey), 0, maxCredits);
    Preferences::SetInt(EarnedCreditsKey, earnedCredits + CreditsPerOffer);
    Preferences::Save();
}
void LocalAdMediation::ScheduleCreditReport(double seconds) {
    const bool hasCredits = Preferences::Int(EarnedCreditsKey) > 0;
    if (_hasAutomaticCreditReports && hasCredits) _creditReportTimer = seconds;
}
void LocalAdMediation::UpdateCreditReport(double seconds) {
    const bool isReportDue = AdvanceTimer(_creditReportTimer, seconds);
    if (isReportDue) ReportCredits();
}
void LocalAdMediation::RequestCredits() {
    CallInNextStep([](LocalAdMediation& ads) {
        if (!IsNetworkReachable())
            ads.SignalCreditsFailed.Dispatch("there is no network");
        else if (!ads._isOfferWallLoaded)
            ads.SignalCreditsFailed.Dispatch("there is no offer wall");
        else
            ads.ReportCredits();
    });
}
void LocalAdMediation::ReportCredits() {
    _creditReportTimer.reset();
    const std::string earnedCredits = std::to_string(Preferences::Int(EarnedCreditsKey));
    SignalCredited.Dispatch({{"credits", earnedCredits}, {"totalCredits", earnedCredits}});
}

}  // namespace Engine
