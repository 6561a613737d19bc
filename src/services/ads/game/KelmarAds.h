#pragma once
#include <utility>

#include "framework/core/EventAggregator.h"
#include "framework/currency/pockets/CurrencyPocket.h"
#include "services/ads/AdsManagers.h"

namespace Orvik::CurrencySystem::Global {
class ICurrencyManager;
}
namespace Kelmar::Mobile {

class KelmarAdsManager : public Orvik::Adverts::Managers::SingleAdsManager {  // also counts the shown adverts in the save data
public:
    static void Describe(Engine::TypeBuilder<KelmarAdsManager>& type) { type.Base<SingleAdsManager>(); }
    bool ShowInterstitialIfReady(const Orvik::Adverts::Placement& placementID) override;

protected:
    void MuteSoundsAndMusic() override;
    void UnmuteSoundsAndMusic() override;
    void OnRewardedVideoWatchResult(const std::string& uniqueVideoID, bool completed) override;
};

// A countdown in real time. A pause keeps the remaining time. Pauses are counted: the countdown continues after as many calls of Unpause()
// as of Pause().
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
    bool IsExpired() const;  // false if no time is set

    Engine::Signal<> SignalExpireTimeChanged;

private:
    std::optional<double> _expireTime, _pauseCooldownRemaining;
    int _pauseSemaphore = 0;
};

struct EventInterstitialShown : Orvik::Core::Events::IEvent {
    std::string Source;
};

struct InterstitialConfig {
    static void Describe(Engine::TypeBuilder<InterstitialConfig>& type);
    float CooldownOnGameLoaded = 1, CooldownAfterInter = 50, CooldownAfterRew = 50, CooldownAfterGemsSpent = 5;  // seconds
    int MinLevelIndex = 4;                                                                                       // of the main flow
};

// Decides at the end of a level whether to show an interstitial: not in the first levels, and not soon after another advert or after gems
// were spent. The sequencer's track "PopUps" waits until the interstitial is closed.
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
    void OnRewardedVideoPlayingChanged(bool isPlaying) {  // may be called twice with `true` if one video follows another
        if (isPlaying == _isVideoPlaying) return;
        _isVideoPlaying = isPlaying;
        Cooldown.SetPaused(isPlaying);
    }
    void OnRewardedVideoResult(const std::string& locationID, bool completed);
    void OnInterstitialClosed();
    void OnInterstitialFailed();
    void OnDiamondsChanged(Pocket& pocket, const Orvik::CurrencySystem::Pockets::CurrencyChange<int>& change);

    Engine::Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition> _GemsCurrency;
    int _showingInterstitialSemaphore = 0;
    bool _isInitialized = false, _isVideoPlaying = false;
};

}  // namespace Kelmar::Mobile
