#pragma once
#include <vector>

#include "engine/core/Ref.h"
#include "engine/platform/AdMediation.h"

namespace Engine {

// Where the local adverts are seen. A cover takes the whole screen and every tap.
class AdStage {
public:
    virtual ~AdStage() = default;
    virtual void ShowCover(AdUnit unit) = 0;
    virtual void HideCover() = 0;
    virtual void ShowBanner(AdBannerSize size, bool top) = 0;
    virtual void HideBanner() = 0;
};

// Adverts without an outside party: made-up ones, and none while there is no network.
//
// A cover stays until the player closes it: an interstitial once its time is over, a video also before, which then pays nothing, and the
// wall always. Without a stage time alone ends them, and there is no wall.
//
// What was earned at the wall is kept on the device. All of it is told each time, when the wall has closed and once after every start,
// for the wall cannot know what the game has saved; the game pays the difference.
class LocalAdMediation : public AdMediation, public Living {
public:
    static LocalAdMediation* Running();  // none: an outside party is in its place

    // Real seconds; they stand still while the game is paused.
    double LoadSeconds = 1, InterstitialSeconds = 3, VideoSeconds = 5, NextVideoSeconds = 1, CreditSeconds = 1, FirstCreditSeconds = 8;
    static constexpr int CreditsPerOffer = 10;

    void SetStage(Ref<AdStage> stage) { _stage = stage; }
    double CoverSecondsLeft() const { return _coverLeft.value_or(0); }
    bool CanClose() const;  // these three: the player
    void CloseCover();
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
    void SetClientSideCallbacks(bool on) override { _tellsCredits = on; }

private:
    using Wait = std::optional<double>;  // seconds that are left; none: nothing to wait for
    static bool HasEnded(Wait& wait, double seconds);
    bool HasLoaded(Wait& wait, double seconds);  // begins again while there is no network
    void StepLoading(double seconds);
    void StepNetwork(double seconds);
    void StepCover(double seconds);
    void Cover(AdUnit unit, double seconds);
    void EndCover();
    void Answer(void (*answer)(LocalAdMediation&)) { _answers.push_back(answer); }
    void TellCreditsLater(double seconds);  // if there are any
    void TellCredits();

    Ref<AdStage> _stage;
    Wait _bannerLoad, _interstitialLoad, _videoLoad, _wallLoad, _credit;
    Wait _coverLeft;  // until it may be closed, or has paid
    std::optional<AdUnit> _covering;
    Wait _networkCheck = 1.0;
    bool _wasOnline = true;
    AdBannerSize _bannerSize = AdBannerSize::Standard;
    bool _isBannerTop = false;
    bool _isPaused = false, _isInterstitialReady = false, _isVideoAvailable = false, _isWallAvailable = false;
    bool _isClosing = false, _tellsCredits = false;
    std::vector<void (*)(LocalAdMediation&)> _answers;  // of the next Step
};

}  // namespace Engine
