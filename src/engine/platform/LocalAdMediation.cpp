#include "engine/platform/LocalAdMediation.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Provided.h"

namespace Engine {
static constexpr const char* Earned = "LocalOffersEarned";

AdMediation& AdMediation::Current() { return Provided<AdMediation, LocalAdMediation>::Current(); }
void AdMediation::Use(std::unique_ptr<AdMediation> mediation) { Provided<AdMediation, LocalAdMediation>::Use(std::move(mediation)); }
LocalAdMediation* LocalAdMediation::Running() { return dynamic_cast<LocalAdMediation*>(&Current()); }

void LocalAdMediation::Initialize(const std::string&, AdUnit unit) {
    if (unit == AdUnit::RewardedVideo && !_isVideoAvailable && !_videoLoad) _videoLoad = LoadSeconds;
    if (unit == AdUnit::OfferWall && !_isWallAvailable && !_wallLoad) _wallLoad = LoadSeconds;
}

bool LocalAdMediation::HasEnded(Wait& wait, double seconds) {
    if (!wait) return false;
    *wait -= seconds;
    if (*wait > 0) return false;
    wait.reset();
    return true;
}
bool LocalAdMediation::HasLoaded(Wait& wait, double seconds) {
    if (!HasEnded(wait, seconds)) return false;
    if (IsNetworkReachable()) return true;
    wait = LoadSeconds;
    return false;
}

void LocalAdMediation::Step(double realSeconds) {
    if (_isPaused) return;
    if (!_answers.empty())
        for (const auto answer : std::exchange(_answers, {})) answer(*this);
    StepNetwork(realSeconds);
    StepLoading(realSeconds);
    if (_covering)
        StepCover(realSeconds);
    else if (HasEnded(_credit, realSeconds))
        TellCredits();
}

// What is loaded comes and goes with the network.
void LocalAdMediation::StepNetwork(double seconds) {
    if (!HasEnded(_networkCheck, seconds)) return;
    _networkCheck = 1.0;
    const bool isOnline = IsNetworkReachable();
    if (isOnline == std::exchange(_wasOnline, isOnline)) return;
    if (_isVideoAvailable) SignalVideoAvailabilityChanged.Dispatch();
    if (_isWallAvailable) SignalOfferWallAvailable.Dispatch(IsOfferWallAvailable());
}

void LocalAdMediation::StepLoading(double seconds) {
    if (HasEnded(_bannerLoad, seconds)) {
        if (!IsNetworkReachable()) {
            SignalBannerLoadFailed.Dispatch();
        } else {
            DisplayBanner();
            SignalBannerLoaded.Dispatch();
        }
    }
    if (HasEnded(_interstitialLoad, seconds)) {
        _isInterstitialReady = IsNetworkReachable();
        (_isInterstitialReady ? SignalInterstitialReady : SignalInterstitialLoadFailed).Dispatch();
    }
    if (HasLoaded(_videoLoad, seconds)) {
        _isVideoAvailable = true;
        SignalVideoAvailabilityChanged.Dispatch();
    }
    if (HasLoaded(_wallLoad, seconds)) {
        _isWallAvailable = true;
        TellCreditsLater(FirstCreditSeconds);
        SignalOfferWallAvailable.Dispatch(IsOfferWallAvailable());
    }
}

// ---- What covers the screen

void LocalAdMediation::Cover(AdUnit unit, double seconds) {
    if (_stage) _stage->ShowCover(unit);
    _covering = unit;
    _coverLeft = seconds;
    _isClosing = false;
}
void LocalAdMediation::StepCover(double seconds) {
    HasEnded(_coverLeft, seconds);
    if (Application::IsBackKeyReleased()) CloseCover();
    Application::TakeBackKey();
    if (_isClosing || (!_stage && !_coverLeft)) EndCover();
}
bool LocalAdMediation::CanClose() const { return _covering && (!_coverLeft || _covering != AdUnit::Interstitial); }
void LocalAdMediation::CloseCover() { _isClosing = _isClosing || CanClose(); }

void LocalAdMediation::EndCover() {
    const AdUnit unit = *std::exchange(_covering, std::nullopt);
    const bool wasWatched = !std::exchange(_coverLeft, std::nullopt);
    if (_stage) _stage->HideCover();
    if (unit == AdUnit::Interstitial) return SignalInterstitialClosed.Dispatch();
    if (unit == AdUnit::OfferWall) {
        TellCreditsLater(CreditSeconds);
        return SignalOfferWallClosed.Dispatch();
    }
    _videoLoad = NextVideoSeconds;
    if (wasWatched) SignalVideoRewarded.Dispatch();
    SignalVideoClosed.Dispatch();
}

// ---- What the game asks for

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
    if (_isInterstitialReady) return Answer([](LocalAdMediation& ads) { ads.SignalInterstitialReady.Dispatch(); });
    if (!_interstitialLoad) _interstitialLoad = LoadSeconds;
}
bool LocalAdMediation::IsInterstitialReady() { return _isInterstitialReady && IsNetworkReachable(); }
void LocalAdMediation::ShowInterstitial() {
    if (!IsInterstitialReady() || _covering) return Answer([](LocalAdMediation& ads) { ads.SignalInterstitialShowFailed.Dispatch(); });
    _isInterstitialReady = false;
    Cover(AdUnit::Interstitial, InterstitialSeconds);
}

bool LocalAdMediation::IsRewardedVideoAvailable() { return _isVideoAvailable && IsNetworkReachable(); }
void LocalAdMediation::ShowRewardedVideo(const std::optional<std::string>&) {
    if (!IsRewardedVideoAvailable() || _covering)
        return Answer([](LocalAdMediation& ads) {
            ads.SignalVideoShowFailed.Dispatch();
            ads.SignalVideoClosed.Dispatch();
        });
    _isVideoAvailable = false;
    Cover(AdUnit::RewardedVideo, VideoSeconds);
}

// ---- The offer wall

bool LocalAdMediation::IsOfferWallAvailable() { return _isWallAvailable && _stage && IsNetworkReachable(); }
void LocalAdMediation::ShowOfferWall(const std::optional<std::string>&) {
    if (!IsOfferWallAvailable() || _covering) return Answer([](LocalAdMediation& ads) { ads.SignalOfferWallShowFailed.Dispatch(); });
    Cover(AdUnit::OfferWall, 0);
    Answer([](LocalAdMediation& ads) { ads.SignalOfferWallOpened.Dispatch(); });
}
void LocalAdMediation::CompleteOffer() {
    if (_covering != AdUnit::OfferWall) return;
    constexpr int most = std::numeric_limits<int>::max() - CreditsPerOffer;
    Preferences::SetInt(Earned, std::clamp(Preferences::Int(Earned), 0, most) + CreditsPerOffer);
    Preferences::Save();
}
void LocalAdMediation::TellCreditsLater(double seconds) {
    if (_tellsCredits && Preferences::Int(Earned) > 0) _credit = seconds;
}
void LocalAdMediation::RequestCredits() {
    Answer([](LocalAdMediation& ads) {
        if (ads._isWallAvailable && IsNetworkReachable()) return ads.TellCredits();
        ads.SignalCreditsFailed.Dispatch(IsNetworkReachable() ? "there is no offer wall" : "there is no network");
    });
}
void LocalAdMediation::TellCredits() {
    _credit.reset();
    const std::string earned = std::to_string(Preferences::Int(Earned));
    SignalCredited.Dispatch({{"credits", earned}, {"totalCredits", earned}});
}

}  // namespace Engine
