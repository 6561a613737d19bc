#pragma once
#include <vector>

#include "engine/core/Ref.h"
#include "engine/platform/AdMediation.h"

namespace Engine {

// Shows the adverts of LocalAdMediation. A cover is an advert that fills the screen and receives every tap.
class AdStage {
public:
    virtual ~AdStage() = default;
    virtual void ShowFullScreenAd(AdUnit unit) = 0;
    virtual void HideFullScreenAd() = 0;
    virtual void ShowBanner(AdBannerSize size, bool top) = 0;
    virtual void HideBanner() = 0;
};

// Simulates an advertising service with placeholder adverts. There are none while there is no network.
//
// A cover stays until the player closes it. An interstitial can be closed after some seconds. A rewarded video can be closed at any time,
// but pays only after some seconds. The offer wall can be closed at any time. Without an AdStage, covers end by themselves after this time,
// and there is no offer wall.
//
// The credits that the player has earned at the offer wall are stored on the device. Their total is reported whenever the wall has closed
// and once after every start, because the wall cannot know what the game has saved. The game pays out the difference to the last total
// that it has saved.
class LocalAdMediation : public AdMediation, public RefTarget {
public:
    static LocalAdMediation* Instance();  // null if AdMediation::Use() has set another implementation

    // Durations in real seconds. No time passes while the game is paused. The last two are delays of the credit report: after the offer
    // wall has closed, and after the start.
    double LoadSeconds = 1, InterstitialSeconds = 3, VideoSeconds = 5, NextVideoSeconds = 1, CreditSeconds = 1, FirstCreditSeconds = 8;
    static constexpr int CreditsPerOffer = 10;

    void SetStage(Ref<AdStage> stage) { _stage = stage; }
    double RemainingWatchSeconds() const { return _watchTimer.value_or(0); }
    bool CanCloseFullScreenAd() const;  // this and the next two functions are called for the player's taps
    void CloseFullScreenAd();
    void CompleteOffer();

    std::string Name() const override { return "local"; }
    void Initialize(const std::string& applicationKey, AdUnit unit) override;
    void SetPaused(bool paused) override { _isPaused = paused; }
    void SetConsent(bool) override {}
    void Step(double realSeconds) override;

    void LoadBanner(AdBannerSize size, bool top) override;
    void DisplayBanner() override;
    void HideBanner() override;
    void DestroyBanner() override { HideBanner(); }
    void LoadInterstitial() override;
    bool IsInterstitialReady() override;
    void ShowInterstitial() override;
    bool IsRewardedVideoAvailable() override;
    void ShowRewardedVideo(const std::optional<std::string>& placement) override;
    bool IsOfferWallAvailable() override;
    void ShowOfferWall(const std::optional<std::string>& placement) override;
    void RequestCredits() override;
    void SetClientSideCallbacks(bool on) override { _reportsCredits = on; }

private:
    using Timer = std::optional<double>;                     // remaining seconds, nullopt while it does not run
    static bool AdvanceTimer(Timer& timer, double seconds);  // returns true when the time is over
    bool AdvanceLoadTimer(Timer& timer, double seconds);     // the same, but starts again while there is no network
    void UpdateLoading(double seconds);
    void CheckNetwork(double seconds);
    void UpdateFullScreenAd(double seconds);
    void StartFullScreenAd(AdUnit unit, double seconds);
    void EndFullScreenAd();
    void AnswerInNextStep(void (*answer)(LocalAdMediation&)) { _answers.push_back(answer); }
    void ScheduleCreditReport(double seconds);  // does nothing without credits, or if client-side callbacks are off
    void ReportCredits();

    Ref<AdStage> _stage;
    Timer _bannerLoadTimer, _interstitialLoadTimer, _videoLoadTimer, _offerWallLoadTimer, _creditReportTimer;
    Timer _watchTimer;                    // until the interstitial can be closed, or the video pays
    std::optional<AdUnit> _fullScreenAd;  // the advert that covers the screen
    Timer _networkCheckTimer = 1.0;
    bool _wasOnline = true;
    AdBannerSize _bannerSize = AdBannerSize::Standard;
    bool _isBannerTop = false;
    bool _isPaused = false, _isInterstitialReady = false, _isVideoLoaded = false, _isOfferWallLoaded = false;
    bool _isClosing = false, _reportsCredits = false;
    std::vector<void (*)(LocalAdMediation&)> _answers;  // called in the next Step()
};

}  // namespace Engine
