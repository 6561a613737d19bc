#include "services/ads/game/KelmarAds.h"

#include <algorithm>

#include "engine/audio/AudioManager.h"
#include "engine/core/Time.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/sequencing/sequencer/SequenceActions.h"
#include "framework/sequencing/sequencer/Sequencer.h"

using namespace Engine;
using Orvik::Adverts::IAds;
using Orvik::Core::AGame;
using Orvik::CurrencySystem::Global::ICurrencyManager;

namespace Kelmar::Mobile {

bool KelmarAdsManager::ShowInterstitialIfReady(const Orvik::Adverts::Placement& placementID) {
    if (!SingleAdsManager::ShowInterstitialIfReady(placementID)) return false;
    auto& appData = Data::SaveData::AppData();
    appData.SetInterstitialsShownCount(appData.InterstitialsShownCount() + 1);
    return true;
}
void KelmarAdsManager::MuteSoundsAndMusic() { AudioManager::MuteAll(true); }
void KelmarAdsManager::UnmuteSoundsAndMusic() { AudioManager::MuteAll(Data::SaveData::AppData().MuteAll()); }
void KelmarAdsManager::OnRewardedVideoWatchResult(const std::string& uniqueVideoID, bool completed) {
    auto& appData = Data::SaveData::AppData();
    if (completed) appData.SetRewardedAdsWatchedCount(appData.RewardedAdsWatchedCount() + 1);
    SingleAdsManager::OnRewardedVideoWatchResult(uniqueVideoID, completed);
}

void CooldownTimer::SetUnlessAlreadyLonger(double seconds) {
    if (IsPaused()) {
        _pauseCooldownRemaining = std::max(_pauseCooldownRemaining.value_or(seconds), seconds);
        return;
    }
    const double expireTime = Time::UnscaledNow() + seconds;
    SetExpireTime(std::max(_expireTime.value_or(expireTime), expireTime));
}
void CooldownTimer::SetExpireTime(std::optional<double> time) {
    if (time == _expireTime) return;
    _expireTime = time;
    SignalExpireTimeChanged.Dispatch();
}
void CooldownTimer::Pause() {
    const bool wasPaused = IsPaused();
    ++_pauseSemaphore;
    if (wasPaused || !_expireTime) return;
    _pauseCooldownRemaining = *_expireTime - Time::UnscaledNow();
    Cancel();
}
void CooldownTimer::Unpause() {
    // Each call of Pause() needs its own call of Unpause().
    if (!IsPaused()) return;
    --_pauseSemaphore;
    if (IsPaused()) return;

    // Continue with the remaining time that Pause() or SetUnlessAlreadyLonger() has stored.
    const std::optional<double> remainingSeconds = std::exchange(_pauseCooldownRemaining, std::nullopt);
    if (remainingSeconds)
        SetUnlessAlreadyLonger(*remainingSeconds);
    else
        Cancel();  // SetExpireTime() may have started the timer during the pause
}
std::optional<double> CooldownTimer::GetSecondsRemaining() const {
    return _expireTime ? std::optional(std::max(0.0, *_expireTime - Time::UnscaledNow())) : std::nullopt;
}
bool CooldownTimer::IsExpired() const { return _expireTime && Time::UnscaledNow() >= *_expireTime; }

void InterstitialConfig::Describe(TypeBuilder<InterstitialConfig>& type) {
    type.Field<&InterstitialConfig::CooldownOnGameLoaded>("CooldownOnGameLoaded")
        .Field<&InterstitialConfig::CooldownAfterInter>("CooldownAfterInter")
        .Field<&InterstitialConfig::CooldownAfterRew>("CooldownAfterRew")
        .Field<&InterstitialConfig::CooldownAfterGemsSpent>("CooldownAfterGemsSpent")
        .Field<&InterstitialConfig::MinLevelIndex>("MinLevelIndex");
}
void InterstitialDisplayManager::Describe(TypeBuilder<InterstitialDisplayManager>& type) {
    type.Base<AServiceManager<InterstitialDisplayManager>>()
        .Field<&InterstitialDisplayManager::Config>("Config")
        .Field<&InterstitialDisplayManager::_GemsCurrency>("_GemsCurrency");
}
void InterstitialDisplayManager::OnStart() { Data::SaveData::DoWhenLoaded({this, &InterstitialDisplayManager::Initialize}); }
void InterstitialDisplayManager::Initialize() {
    AGame::WhenService<IAds>().Then({this, &InterstitialDisplayManager::OnAds});
    Cooldown.SetUnlessAlreadyLonger(Config.CooldownOnGameLoaded);
    AGame::WhenService<ICurrencyManager>().Then({this, &InterstitialDisplayManager::OnCurrencies});
    _isInitialized = true;
}
void InterstitialDisplayManager::OnAds(Ref<IAds> ads) {
    ads->OnRewardedVideoPlayingChangeSignal.AddListener({this, &InterstitialDisplayManager::OnRewardedVideoPlayingChanged});
    ads->OnRewardedVideoResultSignal.AddListener({this, &InterstitialDisplayManager::OnRewardedVideoResult});
    ads->OnInterstitialClosedSignal.AddListener({this, &InterstitialDisplayManager::OnInterstitialClosed});
    ads->OnInterstitialFailedSignal.AddListener({this, &InterstitialDisplayManager::OnInterstitialFailed});
}
void InterstitialDisplayManager::OnCurrencies(Ref<ICurrencyManager> currencies) {
    if (auto* gems = currencies->GetCurrencyPocket<int>(_GemsCurrency))
        gems->SignalOnCurrencyChange.AddListener({this, &InterstitialDisplayManager::OnDiamondsChanged});
}
void InterstitialDisplayManager::OnDestroy() {
    AServiceManager::OnDestroy();
    Cooldown.Cancel();
    _isInitialized = false;
}
bool InterstitialDisplayManager::IsUserEligible() const {
    if (!Data::SaveData::IsLoaded()) return false;
    return Data::SaveData::WorldProgress().MainFlowProgress().CurrentLevelIndex() >= Config.MinLevelIndex;
}
void InterstitialDisplayManager::ShowInterstitialIfReady(const std::string& source) {
    const bool canShow = _isInitialized && IsUserEligible() && Cooldown.IsExpired();
    if (canShow) ShowInterstitial(source);
}
void InterstitialDisplayManager::DelayPopUps() {
    auto* sequencer = AGame::Service<Orvik::SequenceActions::ISequencer>();
    if (!sequencer) return;

    // Pop-ups wait until the interstitial is closed.
    auto wait = std::make_shared<Orvik::SequenceActions::Actions::WaitWhileSequenceAction>(
        Callback<bool()>(this, &InterstitialDisplayManager::IsShowingInterstitial));
    wait->StringID = "WaitWhileInterstitialRunning";
    sequencer->Append(std::move(wait), "PopUps");
}
void InterstitialDisplayManager::ShowInterstitial(const std::string& source) {
    auto* ads = AGame::Service<IAds>();
    const bool isShown = ads && ads->ShowInterstitialIfReady(source);
    if (!isShown) return;
    ++_showingInterstitialSemaphore;  // decreased again when the interstitial is closed or fails

    DelayPopUps();

    // Tell the rest of the game, and wait before showing the next interstitial.
    EventInterstitialShown event;
    event.Source = source;
    KelmarGame::EventAggregator().Trigger(event);
    Cooldown.SetUnlessAlreadyLonger(Config.CooldownAfterInter);
}
void InterstitialDisplayManager::OnRewardedVideoResult(const std::string&, bool completed) {
    if (completed) Cooldown.SetUnlessAlreadyLonger(Config.CooldownAfterRew);
}
void InterstitialDisplayManager::OnInterstitialClosed() {
    Cooldown.SetUnlessAlreadyLonger(Config.CooldownAfterInter);
    CountInterstitialAsEnded();
}
void InterstitialDisplayManager::OnInterstitialFailed() { CountInterstitialAsEnded(); }
void InterstitialDisplayManager::CountInterstitialAsEnded() {
    if (_showingInterstitialSemaphore > 0) --_showingInterstitialSemaphore;
}
void InterstitialDisplayManager::OnDiamondsChanged(Pocket&, const Orvik::CurrencySystem::Pockets::CurrencyChange<int>& change) {
    if (change.ChangeDelta < 0) Cooldown.SetUnlessAlreadyLonger(Config.CooldownAfterGemsSpent);
}

}  // namespace Kelmar::Mobile
