#pragma once
#include <vector>

#include "engine/core/Ref.h"
#include "engine/platform/AdMediation.h"

namespace Engine {

// Shows the adverts of LocalAdMediation. A full-screen advert has to cover the game and receive every tap.
class AdStage {
public:
    virtual ~AdStage() = default;
    virtual void ShowFullScreenAd(AdUnit unit) = 0;
    virtual void HideFullScreenAd() = 0;
    virtual void ShowBanner(AdBannerSize size, bool isAtTop) = 0;
    virtual void HideBanner() = 0;
};

// Simulates an advertising service with placeholder adverts. Adverts can only be loaded while there is a network.
//
// A full-screen advert stays until the player closes it. An interstitial can be closed after InterstitialSeconds. A rewarded video can be
// closed at any time, but the player is only rewarded after VideoSeconds. The offer wall can be closed at any time. Without an AdStage,
// there is no offer wall, and the other full-screen adverts end automatically.
//
// The preferences store how many credits the player has earned at the offer wall. After SetClientSideCallbacks(true), this total is also
// reported without RequestCredits(), after the offer wall has been loaded or closed, unless the total is zero.
class LocalAdMediation : public AdMediation, public RefTarget {
public:
    static LocalAdMediation* Instance();  // null if AdMediation::Use() has set another implementation

    // Durations in seconds of real time. The timers stop after SetPaused(true).
    double LoadSeconds = 1;
    double InterstitialSeconds = 3;       // until an interstitial can be closed
    double VideoSeconds = 5;              // until the reward of a video is earned
    double NextVideoSeconds = 1;          // between the end of a video and the first attempt to load the next one
    double CreditReportSeconds = 1;       // between the end of the offer wall and the report of the credits
    double FirstCreditReportSeconds = 8;  // between loading the offer wall and the first report of the credits
    // The texts of the offer in content/Texts contain this number, too.
    static constexpr int CreditsPerOffer = 10;

    void SetStage(Ref<AdStage> stage) { _adStage = stage; }
    double RemainingWatchSeconds() const { return _watchTimer.value_or(0); }

    // These functions are for the buttons of a full-screen advert.
    bool CanCloseFullScreenAd() const;
    void CloseFullScreenAd();  // does nothing if the advert cannot be closed yet
    void CompleteOffer();

    std::string Name() const override { return "local"; }
    void Initialize(const std::string& applicationKey, AdUnit unit) override;
    void SetPaused(bool isPaused) override { _isPaused = isPaused; }
    void SetConsent(bool) override {}
    void Step(double realSeconds) override;

    void LoadBanner(AdBannerSize size, bool isAtTop) override;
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
    void SetClientSideCallbacks(bool isEnabled) override { _hasAutomaticCreditReports = isEnabled; }

private:
    static constexpr double NetworkCheckSeconds = 1;
    using Timer = std::optional<double>;                     // remaining seconds, or nullopt if the timer is not running
    static bool AdvanceTimer(Timer& timer, double seconds);  // returns true in the step in which the timer runs out
    bool AdvanceLoadTimer(Timer& timer, double seconds);     // like AdvanceTimer(), but tries again later if there is no network
    void UpdateLoading(double seconds);
    void UpdateBannerLoading(double seconds);
    void UpdateInterstitialLoading(double seconds);
    void UpdateVideoLoading(double seconds);
    void UpdateOfferWallLoading(double seconds);
    void CheckNetwork(double seconds);
    void UpdateFullScreenAd(double seconds);
    void StartFullScreenAd(AdUnit unit, double seconds);
    void EndFullScreenAd();
    void CallInNextStep(void (*function)(LocalAdMediation&)) { _nextStepCalls.push_back(function); }
    void ScheduleCreditReport(double seconds);  // does nothing if the player has no credits, or if automatic reports are disabled
    void UpdateCreditReport(double seconds);
    void ReportCredits();

    Ref<AdStage> _adStage;
    Timer _bannerLoadTimer, _interstitialLoadTimer, _videoLoadTimer, _offerWallLoadTimer, _creditReportTimer;
    Timer _watchTimer;                    // runs until the interstitial can be closed, or the reward of the video is earned
    std::optional<AdUnit> _fullScreenAd;  // the advert that covers the screen, if any
    bool _isFullScreenAdClosing = false;  // true after CloseFullScreenAd(); Step() then ends the advert
    Timer _networkCheckTimer = NetworkCheckSeconds;
    bool _wasOnline = true;  // whether there was a network at the last check
    AdBannerSize _bannerSize = AdBannerSize::Standard;
    bool _isBannerTop = false;
    bool _isPaused = false, _isInterstitialReady = false, _isVideoLoaded = false, _isOfferWallLoaded = false;
    bool _hasAutomaticCreditReports = false;
    std::vector<void (*)(LocalAdMediation&)> _nextStepCalls;
};

}  // namespace Engine
