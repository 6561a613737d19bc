#pragma once
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/Ref.h"
#include "engine/platform/AdMediation.h"

namespace Engine {

// Adverts without a network: an empty cover for some seconds. There are always videos, never an offer wall or impressions.
class LocalAdMediation : public AdMediation, public Living {
public:
    // Real seconds; they stand still while the game is paused.
    double LoadSeconds = 1, InterstitialSeconds = 3, VideoSeconds = 5, NextVideoSeconds = 1;

    // Who draws covers the whole screen and lets the player end the advert early. Without these two time alone ends it.
    Callback<void(AdUnit unit, Callback<void()> closeEarly)> ShowCover;
    Callback<void()> HideCover;

    void Initialize(const std::string& applicationKey, AdUnit unit) override;
    void SetPaused(bool paused) override { _isPaused = paused; }
    void SetConsent(bool) override {}
    void Step(double realSeconds) override;

    void LoadBanner(AdBannerSize size, bool top) override;
    void DisplayBanner() override {}
    void HideBanner() override {}
    void DestroyBanner() override {}
    void LoadInterstitial() override;
    bool IsInterstitialReady() override { return _isInterstitialReady; }
    void ShowInterstitial() override;
    bool IsRewardedVideoAvailable() override { return _isVideoAvailable; }
    void ShowRewardedVideo(const std::optional<std::string>& placement) override;
    bool IsOfferWallAvailable() override { return false; }
    void ShowOfferWall(const std::optional<std::string>& placement) override;
    void RequestCredits() override;
    void SetClientSideCallbacks(bool) override {}

private:
    using Wait = std::optional<double>;  // seconds that are left; none: nothing to wait for
    static bool HasEnded(Wait& wait, double seconds);
    void Cover(AdUnit unit, double seconds);
    void CloseEarly() { _wasClosedEarly = true; }
    void EndCover();

    Wait _bannerLoad, _interstitialLoad, _videoLoad, _coverLeft;
    AdUnit _covering = AdUnit::Interstitial;
    bool _isPaused = false, _isInterstitialReady = false, _isVideoAvailable = false, _wasClosedEarly = false;
    std::vector<void (*)(LocalAdMediation&)> _answers;  // of the next Step
};

}  // namespace Engine
