#pragma once
#include <utility>

#include "framework/core/EventAggregator.h"
#include "framework/currency/pockets/CurrencyPocket.h"
#include "services/ads/AdsManagers.h"

namespace Orvik::CurrencySystem::Global {
class ICurrencyManager;
}
namespace Kelmar::Mobile {

class KelmarAdsManager : public Orvik::Adverts::Managers::SingleAdsManager {  // counts in the saves what was shown
public:
    static void Describe(Engine::TypeBuilder<KelmarAdsManager>& type) { type.Base<SingleAdsManager>(); }
    bool ShowInterstitialIfReady(const Orvik::Adverts::Placement& placementID) override;

protected:
    void MuteSoundsAndMusic() override;
    void UnmuteSoundsAndMusic() override;
    void OnRewardedVideoWatchResult(const std::string& uniqueVideoID, bool completed) override;
};

// A wait in real time that can be put off but not shortened. It has ended only when it was set before; a pause keeps what is left.
class CooldownTimer {
public:
    bool IsRunning() const { return _expireTime.has_value(); }
    std::optional<double> ExpireTime() const { return _expireTime; }  // by Time::UnscaledNow
    void SetExpireTime(std::optional<double> time);
    bool IsPaused() const { return _pauseSemaphore > 0; }
    void SetPaused(bool paused) {
        if (paused)
            Pause();
        else
            Unpause();
    }  // counted
    void Pause();
    void Unpause();
    void SetUnlessAlreadyLonger(double seconds);
    void Cancel() { SetExpireTime({}); }
    std::optional<double> GetSecondsRemaining() const;
    bool IsExpired() const;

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

// Decides at the end of a level whether an interstitial comes: not in the first levels, and not soon after another advert or a purchase.
// What waits on the track "PopUps" waits until it is closed.
class InterstitialDisplayManager : public Orvik::Core::AServiceManager<InterstitialDisplayManager> {
public:
    static void Describe(Engine::TypeBuilder<InterstitialDisplayManager>& type);
    void ShowInterstitialIfReady(const std::string& source);
    void ShowInterstitial(const std::string& source);  // whatever the player and the wait say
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
    void OnRewardedVideoPlayingChanged(bool isPlaying) {  // two videos in a row may be told as "starts", "starts", "ends"
        if (std::exchange(_isVideoPlaying, isPlaying) != isPlaying) Cooldown.SetPaused(isPlaying);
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
