#include "engine/platform/LocalAdMediation.h"

#include "engine/platform/Provided.h"

namespace Engine {

AdMediation& AdMediation::Current() { return Provided<AdMediation, LocalAdMediation>::Current(); }
void AdMediation::Use(std::unique_ptr<AdMediation> mediation) { Provided<AdMediation, LocalAdMediation>::Use(std::move(mediation)); }

void LocalAdMediation::Initialize(const std::string&, AdUnit unit) {
    if (unit == AdUnit::RewardedVideo && !_isVideoAvailable && !_videoLoad) _videoLoad = LoadSeconds;
}

bool LocalAdMediation::HasEnded(Wait& wait, double seconds) {
    if (!wait) return false;
    *wait -= seconds;
    if (*wait > 0) return false;
    wait.reset();
    return true;
}

void LocalAdMediation::Step(double realSeconds) {
    if (_isPaused) return;
    if (!_answers.empty())
        for (const auto answer : std::exchange(_answers, {})) answer(*this);
    if (HasEnded(_bannerLoad, realSeconds)) SignalBannerLoaded.Dispatch();
    if (HasEnded(_interstitialLoad, realSeconds)) {
        _isInterstitialReady = true;
        SignalInterstitialReady.Dispatch();
    }
    if (HasEnded(_videoLoad, realSeconds)) {
        _isVideoAvailable = true;
        SignalVideoAvailabilityChanged.Dispatch();
    }
    if (_coverLeft && (HasEnded(_coverLeft, realSeconds) || _wasClosedEarly)) EndCover();
}

void LocalAdMediation::Cover(AdUnit unit, double seconds) {
    _covering = unit;
    _coverLeft = seconds;
    _wasClosedEarly = false;
    ShowCover(unit, {this, &LocalAdMediation::CloseEarly});
}

void LocalAdMediation::EndCover() {
    const bool wasWatched = !_coverLeft;
    _coverLeft.reset();
    HideCover();
    if (_covering == AdUnit::Interstitial) return SignalInterstitialClosed.Dispatch();
    _videoLoad = NextVideoSeconds;
    if (wasWatched) SignalVideoRewarded.Dispatch();
    SignalVideoClosed.Dispatch();
}

// ---- What the game asks for

void LocalAdMediation::LoadBanner(AdBannerSize, bool) { _bannerLoad = LoadSeconds; }

void LocalAdMediation::LoadInterstitial() {
    if (!_isInterstitialReady && !_interstitialLoad) _interstitialLoad = LoadSeconds;
}

void LocalAdMediation::ShowInterstitial() {
    if (!_isInterstitialReady || _coverLeft)
        return _answers.push_back([](LocalAdMediation& ads) { ads.SignalInterstitialShowFailed.Dispatch(); });
    _isInterstitialReady = false;
    Cover(AdUnit::Interstitial, InterstitialSeconds);
}

void LocalAdMediation::ShowRewardedVideo(const std::optional<std::string>&) {
    if (!_isVideoAvailable || _coverLeft)
        return _answers.push_back([](LocalAdMediation& ads) {
            ads.SignalVideoShowFailed.Dispatch();
            ads.SignalVideoClosed.Dispatch();
        });
    _isVideoAvailable = false;
    Cover(AdUnit::RewardedVideo, VideoSeconds);
}

void LocalAdMediation::ShowOfferWall(const std::optional<std::string>&) {
    _answers.push_back([](LocalAdMediation& ads) { ads.SignalOfferWallShowFailed.Dispatch(); });
}

void LocalAdMediation::RequestCredits() {
    _answers.push_back([](LocalAdMediation& ads) { ads.SignalCreditsFailed.Dispatch("there is no offer wall"); });
}

}  // namespace Engine
