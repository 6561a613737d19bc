#pragma once
#include <utility>

#include "framework/core/EventAggregator.h"
#include "framework/currency/pockets/CurrencyPocket.h"
#include "services/ads/AdsManagers.h"

namespace Orvik::CurrencySystem::Global {
class ICurrencyManager;
}
namespace Kelmar::Mobile {

// Mutes and unmutes the sound, and counts interstitials and completely watched videos in the save data.
class KelmarAdsManager : public Orvik::Adverts::Managers::SingleAdsManager {
public:
    static void Describe(Engine::TypeBuilder<KelmarAdsManager>& type) { type.Base<SingleAdsManager>(); }
    bool ShowInterstitialIfReady(const Orvik::Adverts::Placement& placementID) override;

protected:
    void MuteSoundsAndMusic() override;
    void UnmuteSoundsAndMusic() override;
    void OnRewardedVideoWatchResult(const std::string& uniqueVideoID, bool completed) override;
};

// A countdown in real time. A pause keeps the remaining time. Pauses are counted: the countdown continues when Unpause() has been called as
// often as Pause().
class CooldownTimer {
public:
    bool IsRunning() const { return _expireTime.has_value(); }
    std::optional<double> ExpireTime() const { return _expireTime; }  // on the clock of Time::UnscaledNow()
    void SetExpireTime(std::optional<double> time);
    bool IsPaused() const { return _pauseSemaphore > 0; }
    void SetPaused(bool paused) {
        if (paused)
            Pause();
        else
            Unpause();
    }
    void Pause();
    void Unpause();
    void SetUnlessAlreadyLonger(double seconds);
    void Cancel() { SetExpireTime({}); }
    std::optional<double> GetSecondsRemaining() const;
    // Returns true if the countdown has run out. Returns false if the countdown is running, is paused, was cancelled or was never started.
    bool IsExpired() const;

    Engine::Signal<> SignalExpireTimeChanged;

private:
    std::optional<double> _expireTime;
    std::optional<double> _pauseCooldownRemaining;  // the countdown continues with these seconds when the pause ends
    int _pauseSemaphore = 0;                        // number of pauses that have not ended yet
};

struct EventInterstitialShown : Orvik::Core::Events::IEvent {
    std::string Source;
};

struct InterstitialConfig {
    static void Describe(Engine::TypeBuilder<InterstitialConfig>& type);
    float CooldownOnGameLoaded = 1, CooldownAfterInter = 50, CooldownAfterRew = 50, CooldownAfterGemsSpent = 5;  // seconds
    int MinLevelIndex = 4;  // no interstitials are shown while the index of the current main level is lower than this number
};

// ShowInterstitialIfReady() shows no interstitials in the first levels, and none for some time after the start of the game, after another
// interstitial, after a completely watched video or after the player has spent gems. The track "PopUps" of the sequencer waits until the
// interstitial is closed.
class InterstitialDisplayManager : public Orvik::Core::AServiceManager<InterstitialDisplayManager> {
public:
    static void Describe(Engine::TypeBuilder<InterstitialDisplayManager>& type);
    void ShowInterstitialIfReady(const std::string& source);
    void ShowInterstitial(const std::string& source);  // ignores IsUserEligible() and Cooldown
    bool IsUserEligible() const;
    bool IsInitialized() const { return _isInitialized; }
    bool IsShowingInterstitial() const { return _showingInterstitialSemaphore > 0; }

    InterstitialConfig Config;
    CooldownTimer Cooldown;

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    using Pocket = Orvik::CurrencySystem::Pockets::CurrencyPocketInt;
    void Initialize();
    void OnAds(Engine::Ref<Orvik::Adverts::IAds> ads);
    void OnCurrencies(Engine::Ref<Orvik::CurrencySystem::Global::ICurrencyManager> currencies);
    void OnRewardedVideoPlayingChanged(bool isPlaying) {
        if (isPlaying == _isVideoPlaying) return;  // if one video follows another immediately, this function is called twice with `true`
        _isVideoPlaying = isPlaying;
        Cooldown.SetPaused(isPlaying);
    }
    void OnRewardedVideoResult(const std::string& locationID, bool completed);
    void OnInterstitialClosed();
    void OnInterstitialFailed();
    void CountInterstitialAsEnded();
    void DelayPopUps();
    void OnDiamondsChanged(Pocket& pocket, const Orvik::CurrencySystem::Pockets::CurrencyChange<int>& change);

    Engine::Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition> _GemsCurrency;
    int _showingInterstitialSemaphore = 0;  // number of interstitials that were started and have not ended yet
    bool _isInitialized = false, _isVideoPlaying = false;
};

}  // namespace Kelmar::Mobile
