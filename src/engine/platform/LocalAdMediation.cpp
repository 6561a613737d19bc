#include "engine/platform/LocalAdMediation.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Provided.h"

namespace Engine {
static constexpr const char* EarnedKey = "LocalOffersEarned";

AdMediation& AdMediation::Current() { return Provided<AdMediation, LocalAdMediation>::Current(); }
void AdMediation::Use(std::unique_ptr<AdMediation> mediation) { Provided<AdMediation, LocalAdMediation>::Use(std::move(mediation)); }
LocalAdMediation* LocalAdMediation::Running() { return dynamic_cast<LocalAdMediation*>(&Current()); }

void LocalAdMediation::Initialize(const std::string&, AdUnit unit) {
    if (unit == AdUnit::RewardedVideo && !_isVideoAvailable && !_videoLoad) _videoLoad = LoadSeconds;
    if (unit == AdUnit::OfferWall && !_isWallAvailable && !_wallLoad) _wallLoad = LoadSeconds;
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
    if (_coverUnit)
        UpdateCover(realSeconds);
    else if (AdvanceTimer(_creditReport, realSeconds))
        ReportCredits();
}

// Once a second, reports whether the loaded adverts are available, which they only are with a network.
void LocalAdMediation::CheckNetwork(double seconds) {
    if (!AdvanceTimer(_networkCheck, seconds)) return;
    _networkCheck = 1.0;
    const bool isOnline = IsNetworkReachable();
    if (isOnline == _wasOnline) return;
    _wasOnline = isOnline;
    if (_isVideoAvailable) SignalVideoAvailabilityChanged.Dispatch();
    if (_isWallAvailable) SignalOfferWallAvailable.Dispatch(IsOfferWallAvailable());
}

void LocalAdMediation::UpdateLoading(double seconds) {
    if (AdvanceTimer(_bannerLoad, seconds)) {
        if (!IsNetworkReachable()) {
            SignalBannerLoadFailed.Dispatch();
        } else {
            DisplayBanner();
            SignalBannerLoaded.Dispatch();
        }
    }
    if (AdvanceTimer(_interstitialLoad, seconds)) {
        _isInterstitialReady = IsNetworkReachable();
        if (_isInterstitialReady)
            SignalInterstitialReady.Dispatch();
        else
            SignalInterstitialLoadFailed.Dispatch();
    }
    if (AdvanceLoadTimer(_videoLoad, seconds)) {
        _isVideoAvailable = true;
        SignalVideoAvailabilityChanged.Dispatch();
    }
    if (AdvanceLoadTimer(_wallLoad, seconds)) {
        _isWallAvailable = true;
        ScheduleCreditReport(FirstCreditSeconds);
        SignalOfferWallAvailable.Dispatch(IsOfferWallAvailable());
    }
}

// ---- Covers

void LocalAdMediation::StartCover(AdUnit unit, double seconds) {
    if (_stage) _stage->ShowCover(unit);
    _coverUnit = unit;
    _coverTimer = seconds;
    _isClosing = false;
}
void LocalAdMediation::UpdateCover(double seconds) {
    AdvanceTimer(_coverTimer, seconds);
    if (Application::IsBackKeyReleased()) CloseCover();
    Application::TakeBackKey();
    if (_isClosing || (!_stage && !_coverTimer)) EndCover();
}
bool LocalAdMediation::CanClose() const { return _coverUnit && (!_coverTimer || _coverUnit != AdUnit::Interstitial); }
void LocalAdMediation::CloseCover() {
    if (CanClose()) _isClosing = true;
}

void LocalAdMediation::EndCover() {
    const AdUnit unit = *_coverUnit;
    const bool wasWatched = !_coverTimer;
    _coverUnit.reset();
    _coverTimer.reset();
    if (_stage) _stage->HideCover();
    if (unit == AdUnit::Interstitial) return SignalInterstitialClosed.Dispatch();
    if (unit == AdUnit::OfferWall) {
        ScheduleCreditReport(CreditSeconds);
        return SignalOfferWallClosed.Dispatch();
    }
    _videoLoad = NextVideoSeconds;
    if (wasWatched) SignalVideoRewarded.Dispatch();
    SignalVideoClosed.Dispatch();
}

// ---- Banners, interstitials and rewarded videos

void LocalAdMediation::LoadBanner(AdBannerSize size, bool top) {
    HideBanner();
    _bannerSize = size;
    _isBannerTop = top;
    _bannerLoad = LoadSeconds;
}
void LocalAdMediation::DisplayBanner() {
    if (_stage) _stage->ShowBanner(_bannerSize, _isBannerTop);
}
void LocalAdMediation::HideBanner() {
    if (_stage) _stage->HideBanner();
}

void LocalAdMediation::LoadInterstitial() {
    if (_isInterstitialReady) return AnswerInNextStep([](LocalAdMediation& ads) { ads.SignalInterstitialReady.Dispatch(); });
    if (!_interstitialLoad) _interstitialLoad = LoadSeconds;
}
bool LocalAdMediation::IsInterstitialReady() { return _isInterstitialReady && IsNetworkReachable(); }
void LocalAdMediation::ShowInterstitial() {
    if (!IsInterstitialReady() || _coverUnit)
        return AnswerInNextStep([](LocalAdMediation& ads) { ads.SignalInterstitialShowFailed.Dispatch(); });
    _isInterstitialReady = false;
    StartCover(AdUnit::Interstitial, InterstitialSeconds);
}

bool LocalAdMediation::IsRewardedVideoAvailable() { return _isVideoAvailable && IsNetworkReachable(); }
void LocalAdMediation::ShowRewardedVideo(const std::optional<std::string>&) {
    if (!IsRewardedVideoAvailable() || _coverUnit)
        return AnswerInNextStep([](LocalAdMediation& ads) {
            ads.SignalVideoShowFailed.Dispatch();
            ads.SignalVideoClosed.Dispatch();
        });
    _isVideoAvailable = false;
    StartCover(AdUnit::RewardedVideo, VideoSeconds);
}

// ---- The offer wall

bool LocalAdMediation::IsOfferWallAvailable() { return _isWallAvailable && _stage && IsNetworkReachable(); }
void LocalAdMediation::ShowOfferWall(const std::optional<std::string>&) {
    if (!IsOfferWallAvailable() || _coverUnit)
        return AnswerInNextStep([](LocalAdMediation& ads) { ads.SignalOfferWallShowFailed.Dispatch(); });
    StartCover(AdUnit::OfferWall, 0);
    AnswerInNextStep([](LocalAdMediation& ads) { ads.SignalOfferWallOpened.Dispatch(); });
}
void LocalAdMediation::CompleteOffer() {
    if (_coverUnit != AdUnit::OfferWall) return;
    constexpr int most = std::numeric_limits<int>::max() - CreditsPerOffer;
    Preferences::SetInt(EarnedKey, std::clamp(Preferences::Int(EarnedKey), 0, most) + CreditsPerOffer);
    Preferences::Save();
}
void LocalAdMediation::ScheduleCreditReport(double seconds) {
    if (_reportsCredits && Preferences::Int(EarnedKey) > 0) _creditReport = seconds;
}
void LocalAdMediation::RequestCredits() {
    AnswerInNextStep([](LocalAdMediation& ads) {
        if (ads._isWallAvailable && IsNetworkReachable()) return ads.ReportCredits();
        ads.SignalCreditsFailed.Dispatch(IsNetworkReachable() ? "there is no offer wall" : "there is no network");
    });
}
void LocalAdMediation::ReportCredits() {
    _creditReport.reset();
    const std::string earned = std::to_string(Preferences::Int(EarnedKey));
    SignalCredited.Dispatch({{"credits", earned}, {"totalCredits", earned}});
}

}  // namespace Engine
