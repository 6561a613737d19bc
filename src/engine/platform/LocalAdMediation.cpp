#include "engine/platform/LocalAdMediation.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/ReplaceableService.h"

namespace Engine {
static constexpr const char* EarnedKey = "LocalOffersEarned";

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
    timer = LoadSeconds;
    return false;
}

void LocalAdMediation::Step(double realSeconds) {
    if (_isPaused) return;
    if (!_answers.empty())
        for (const auto answer : std::exchange(_answers, {})) answer(*this);
    CheckNetwork(realSeconds);
    UpdateLoading(realSeconds);
    if (_fullScreenAd)
        UpdateFullScreenAd(realSeconds);
    else if (AdvanceTimer(_creditReportTimer, realSeconds))
        ReportCredits();
}

// Once a second, reports whether the loaded adverts are available, which they only are with a network.
void LocalAdMediation::CheckNetwork(double seconds) {
    if (!AdvanceTimer(_networkCheckTimer, seconds)) return;
    _networkCheckTimer = 1.0;
    const bool isOnline = IsNetworkReachable();
    if (isOnline == _wasOnline) return;
    _wasOnline = isOnline;
    if (_isVideoLoaded) SignalVideoAvailabilityChanged.Dispatch();
    if (_isOfferWallLoaded) SignalOfferWallAvailable.Dispatch(IsOfferWallAvailable());
}

void LocalAdMediation::UpdateLoading(double seconds) {
    if (AdvanceTimer(_bannerLoadTimer, seconds)) {
        if (!IsNetworkReachable()) {
            SignalBannerLoadFailed.Dispatch();
        } else {
            DisplayBanner();
            SignalBannerLoaded.Dispatch();
        }
    }
    if (AdvanceTimer(_interstitialLoadTimer, seconds)) {
        _isInterstitialReady = IsNetworkReachable();
        if (_isInterstitialReady)
            SignalInterstitialReady.Dispatch();
        else
            SignalInterstitialLoadFailed.Dispatch();
    }
    if (AdvanceLoadTimer(_videoLoadTimer, seconds)) {
        _isVideoLoaded = true;
        SignalVideoAvailabilityChanged.Dispatch();
    }
    if (AdvanceLoadTimer(_offerWallLoadTimer, seconds)) {
        _isOfferWallLoaded = true;
        ScheduleCreditReport(FirstCreditSeconds);
        SignalOfferWallAvailable.Dispatch(IsOfferWallAvailable());
    }
}

// ---- Covers

void LocalAdMediation::StartFullScreenAd(AdUnit unit, double seconds) {
    if (_stage) _stage->ShowFullScreenAd(unit);
    _fullScreenAd = unit;
    _watchTimer = seconds;
    _isClosing = false;
}
void LocalAdMediation::UpdateFullScreenAd(double seconds) {
    AdvanceTimer(_watchTimer, seconds);
    if (Application::IsBackKeyReleased()) CloseFullScreenAd();
    Application::ConsumeBackKey();
    if (_isClosing || (!_stage && !_watchTimer)) EndFullScreenAd();
}
bool LocalAdMediation::CanCloseFullScreenAd() const { return _fullScreenAd && (!_watchTimer || _fullScreenAd != AdUnit::Interstitial); }
void LocalAdMediation::CloseFullScreenAd() {
    if (CanCloseFullScreenAd()) _isClosing = true;
}

void LocalAdMediation::EndFullScreenAd() {
    const AdUnit unit = *_fullScreenAd;
    const bool wasWatched = !_watchTimer;
    _fullScreenAd.reset();
    _watchTimer.reset();
    if (_stage) _stage->HideFullScreenAd();
    if (unit == AdUnit::Interstitial) return SignalInterstitialClosed.Dispatch();
    if (unit == AdUnit::OfferWall) {
        ScheduleCreditReport(CreditSeconds);
        return SignalOfferWallClosed.Dispatch();
    }
    _videoLoadTimer = NextVideoSeconds;
    if (wasWatched) SignalVideoRewarded.Dispatch();
    SignalVideoClosed.Dispatch();
}

// ---- Banners, interstitials and rewarded videos

void LocalAdMediation::LoadBanner(AdBannerSize size, bool top) {
    HideBanner();
    _bannerSize = size;
    _isBannerTop = top;
    _bannerLoadTimer = LoadSeconds;
}
void LocalAdMediation::DisplayBanner() {
    if (_stage) _stage->ShowBanner(_bannerSize, _isBannerTop);
}
void LocalAdMediation::HideBanner() {
    if (_stage) _stage->HideBanner();
}

void LocalAdMediation::LoadInterstitial() {
    if (_isInterstitialReady) return AnswerInNextStep([](LocalAdMediation& ads) { ads.SignalInterstitialReady.Dispatch(); });
    if (!_interstitialLoadTimer) _interstitialLoadTimer = LoadSeconds;
}
bool LocalAdMediation::IsInterstitialReady() { return _isInterstitialReady && IsNetworkReachable(); }
void LocalAdMediation::ShowInterstitial() {
    if (!IsInterstitialReady() || _fullScreenAd)
        return AnswerInNextStep([](LocalAdMediation& ads) { ads.SignalInterstitialShowFailed.Dispatch(); });
    _isInterstitialReady = false;
    StartFullScreenAd(AdUnit::Interstitial, InterstitialSeconds);
}

bool LocalAdMediation::IsRewardedVideoAvailable() { return _isVideoLoaded && IsNetworkReachable(); }
void LocalAdMediation::ShowRewardedVideo(const std::optional<std::string>&) {
    if (!IsRewardedVideoAvailable() || _fullScreenAd)
        return AnswerInNextStep([](LocalAdMediation& ads) {
            ads.SignalVideoShowFailed.Dispatch();
            ads.SignalVideoClosed.Dispatch();
        });
    _isVideoLoaded = false;
    StartFullScreenAd(AdUnit::RewardedVideo, VideoSeconds);
}

// ---- The offer wall

bool LocalAdMediation::IsOfferWallAvailable() { return _isOfferWallLoaded && _stage && IsNetworkReachable(); }
void LocalAdMediation::ShowOfferWall(const std::optional<std::string>&) {
    if (!IsOfferWallAvailable() || _fullScreenAd)
        return AnswerInNextStep([](LocalAdMediation& ads) { ads.SignalOfferWallShowFailed.Dispatch(); });
    StartFullScreenAd(AdUnit::OfferWall, 0);
    AnswerInNextStep([](LocalAdMediation& ads) { ads.SignalOfferWallOpened.Dispatch(); });
}
void LocalAdMediation::CompleteOffer() {
    if (_fullScreenAd != AdUnit::OfferWall) return;
    constexpr int most = std::numeric_limits<int>::max() - CreditsPerOffer;
    Preferences::SetInt(EarnedKey, std::clamp(Preferences::Int(EarnedKey), 0, most) + CreditsPerOffer);
    Preferences::Save();
}
void LocalAdMediation::ScheduleCreditReport(double seconds) {
    if (_reportsCredits && Preferences::Int(EarnedKey) > 0) _creditReportTimer = seconds;
}
void LocalAdMediation::RequestCredits() {
    AnswerInNextStep([](LocalAdMediation& ads) {
        if (ads._isOfferWallLoaded && IsNetworkReachable()) return ads.ReportCredits();
        ads.SignalCreditsFailed.Dispatch(IsNetworkReachable() ? "there is no offer wall" : "there is no network");
    });
}
void LocalAdMediation::ReportCredits() {
    _creditReportTimer.reset();
    const std::string earned = std::to_string(Preferences::Int(EarnedKey));
    SignalCredited.Dispatch({{"credits", earned}, {"totalCredits", earned}});
}

}  // namespace Engine
