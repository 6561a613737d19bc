// The part of GameplayManager that handles won and lost levels.
#include "framework/core/SceneExtensions.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/flows/GameFlow.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/rewards/LevelRewardsManager.h"
#include "game/flow/states/GameState.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "game/items/rewards/OutfitUnlocking.h"
#include "game/meta/kit/messages/Messages.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/waypoints/LevelSequencePlayback.h"
#include "game/playback/waypoints/Waypoint.h"
#include "game/playback/waypoints/WaypointAnimatorPreset.h"
#include "game/playback/waypoints/WaypointChain.h"
#include "services/ads/game/KelmarAds.h"

using namespace Engine;
using Kelmar::Data::SaveData;
using Kelmar::Windows::Results::LevelSuccessWindowResult;
using Orvik::Core::AGame;
using Orvik::Core::ExtensionMethods::ComponentExtensions;
using Orvik::Rewards::IRewardInstance;
using Orvik::View::Window::WindowDetail;
using Orvik::View::Window::WindowManager;
using Orvik::View::Window::WindowReturnData;

namespace Kelmar::Gameplay {
namespace {

using CurrencyUpdates = Windows::Contexts::LevelSuccessContext::CurrencyUpdates;

// Gives the reward to the player, but does not change the currency bars yet. Appends the updates that animate the bars later.
void ClaimSilently(const IRewardInstance::Ptr& reward, Rewards::RewardSource source, CurrencyUpdates& updates) {
    auto* claimer = AGame::Service<Rewards::IGlobalRewardClaimer>();
    if (!claimer) return;
    const CurrencyUpdates rewardUpdates = claimer->ClaimSilently(reward.get(), {.Source = source});
    updates.insert(updates.end(), rewardUpdates.begin(), rewardUpdates.end());
}

// Claims the reward for the level and the currencies that the hero has collected on his way. Returns the updates for the currency bars.
CurrencyUpdates ClaimLevelRewards(Level::RuntimeLevelInstance& level, const IRewardInstance::Ptr& levelReward) {
    CurrencyUpdates updates;
    ClaimSilently(levelReward, Rewards::RewardSource::Level, updates);
    if (const auto collectedCurrencies = level.GetCollectedCurrenciesAsReward()) {
        ClaimSilently(collectedCurrencies, Rewards::RewardSource::LevelCollectedBonus, updates);
        level.ClearCollectedCurrencies();
    }
    return updates;
}

// Returns null if the window cannot be opened.
WindowManager::WindowPtr OpenWindow(Ref<Orvik::View::Window::WindowDefinition> definition, const Value& context) {
    WindowManager* windows = KelmarGame::WindowMgr();
    return windows && definition ? windows->OpenWindowOnRoot(definition, context) : nullptr;
}

}  // namespace

void GameplayManager::PassAllCheckpoints(Level::RuntimeLevelInstance& level) {
    const Level::WaypointChain& completedChain = level.CurrentWaypointChain();
    level.OnCheckpointPassed(*level.WaypointChains().back().Waypoints.front());
    SignalCheckpointProgressChanged.Dispatch(
        {.CompletedChain = &completedChain, .NewChain = nullptr, .CheckpointWaypoint = completedChain.Waypoints.back()});
}
std::shared_ptr<Windows::Contexts::LevelSuccessContext> GameplayManager::OnLevelEndReached() {
    Level::RuntimeLevelInstance& level = *_currentLevelInstance;
    const Definitions::World::LevelType& type = *level.LevelInstanceSO()->Type;
    const int numEnemiesKilled = level.GetNumEnemiesKilled();
    const int reachedCheckpointIndex = level.LastPassedCheckpointIndex();

    // Give the player the reward for the level, and the currencies that the hero has collected.
    const Ref<Rewards::LevelRewardsManager> rewards = Orvik::Data::GlobalData::Get<Rewards::LevelRewardsManager>();
    const auto levelReward = rewards->GetLevelReward(&type, numEnemiesKilled);
    constexpr bool skipConditions = false;
    const CurrencyUpdates currencyUpdates = ClaimLevelRewards(level, levelReward->CreateReward(skipConditions));

    // The progress must be saved in the same frame as the rewards. Otherwise, the player could claim the rewards again after a crash.
    ActiveGameFlow().UnlockNextLevel();
    SaveData::WorldProgress().SetDirty();
    PassAllCheckpoints(level);

    const auto context = std::make_shared<LevelSuccessContext>(level.LevelIdentifier(), _currentRun, type.HasBonusReward(),
                                                               reachedCheckpointIndex, numEnemiesKilled, levelReward, currencyUpdates);
    ReportSuccess(*context);
    return context;
}
void GameplayManager::ReportSuccess(const LevelSuccessContext& context) {
    constexpr int noDeathSection = -1;
    SignalLevelEndReached.Dispatch(context);
    FinishRun(Run::RunOutcome::Success, context.ReachedCheckpointIndex, context.ClaimedCurrenciesToAnimate, noDeathSection);
}
void GameplayManager::OpenLevelSuccessWindow(std::shared_ptr<LevelSuccessContext> context) {
    if (const auto window = OpenWindow(_LevelSuccessWindowDefinition, Value(context))) {
        window->AddOnClosing({this, &GameplayManager::OnLevelSuccessWindowClosing});
        return;
    }
    // Without a window, nothing animates the currency bars, so show the new balances immediately.
    for (const auto& update : context->ClaimedCurrenciesToAnimate) update->ApplyToDisplayValue();
    CallNextFrame(&GameplayManager::ProceedToUpcomingLevel);
}
// If an optional reward was offered, reports whether the player has claimed it.
static void ReportOptionalReward(const LevelSuccessWindowResult& result) {
    if (!result.OptionalRewardClaimed) return;
    const bool adWatched = *result.OptionalRewardClaimed;  // the player gets the optional reward for watching an advert
    KelmarGame::EventAggregator().Trigger(Events::EventLevelOptionalReward{.RunData = result.Context->RunData, .AdWatched = adWatched});
}
void GameplayManager::OnLevelSuccessWindowClosing(WindowDetail&, const WindowReturnData& returnData) {
    const auto* result = returnData.Result.As<LevelSuccessWindowResult>();
    if (!result) return;
    ReportOptionalReward(*result);

    // Offer a new outfit if one is available, and then go to the next level.
    if (auto* outfits = AGame::Service<OutfitUnlockingManager>())
        outfits->OfferUnlockNewOutfitUnlockIfApplicable(result->Context->LevelIdentifier(),
                                                        {this, &GameplayManager::OnOutfitOfferCompleted});
    else
        OnOutfitOfferCompleted(/*isOutfitOffered=*/false);
}
void GameplayManager::OnOutfitOfferCompleted(bool /*isOutfitOffered*/) {
    if (auto* interstitials = AGame::Service<Mobile::InterstitialDisplayManager>()) interstitials->ShowInterstitialIfReady("LevelSuccess");
    ProceedToUpcomingLevel();
}
void GameplayManager::ProceedToUpcomingLevel() {
    TerminateLevel();
    ActiveGameFlow().ProceedToUpcomingLevel();
    InitializeLevel();
}

void GameplayManager::OnBossDied(BossCharacterController&) {
    if (GameState::Current() == &GameState::Failed()) return;  // the level is already lost, so the boss's death no longer counts
    _isBossDead = true;
    if (_playback) _playback->StopAndPlayAnimOnceGrounded(*_TriumphAnimPreset, /*forceFaceCamera=*/true);
}
void GameplayManager::OnBossFinished(BossCharacterController&) {
    if (!_currentLevelInstance || GameState::Current() == &GameState::Failed()) return;
    const auto context = OnLevelEndReached();
    GameState::Won().HasVendor = false;
    GameState::SetState(GameState::Won());
    OpenLevelSuccessWindow(context);
}

std::shared_ptr<Windows::Contexts::LevelFailContext> GameplayManager::GetFailContext() const {
    const Level::RuntimeLevelInstance& level = *_currentLevelInstance;
    return std::make_shared<LevelFailContext>(level.LevelIdentifier(), _currentRun, level.LastPassedCheckpointIndex(),
                                              level.LevelInstanceSO()->Type->AllowSkipOnFail());
}
bool GameplayManager::CanFail() const { return _currentLevelInstance && GameState::Current() == &GameState::Playing() && !_isBossDead; }
void GameplayManager::FailLevel() {
    GameState::SetState(GameState::Failed());
    KelmarGame::EventAggregator().Trigger(Events::EventLevelFailed());
}
void GameplayManager::FailLevel(EnemyCharacterController& enemyToShootPlayer) {
    if (!CanFail()) return;
    FailLevel();
    const Ref<KelmarGame> game = KelmarGame::Instance();  // the game runs the routine, so it continues even if this manager is deactivated
    game->StartRoutine(FailRoutine(&enemyToShootPlayer));
}
Routine GameplayManager::FailRoutine(Ref<EnemyCharacterController> enemyToShootPlayer) {
    const auto context = GetFailContext();

    // Let the enemy shoot the hero. The playback predicts where the hero will be, and stops when the shot hits him.
    const EnemyCharacterController::PredictionFunction predictHero(_playback.get(), &Level::LevelSequencePlayback::PredictStateInSeconds);
    const Callback<void()> stopPlayback(this, &GameplayManager::StopIfRunning);
    co_await enemyToShootPlayer->ShootPlayer(predictHero, stopPlayback);
    if (!BelongsToCurrentRun(*context)) co_return;  // the level has been closed or restarted in the meantime

    // Save and report that the run has failed.
    SaveData::WorldProgress().RecordLevelFail(*context->LevelIdentifier());
    KelmarGame::EventAggregator().Trigger(Events::EventRunFailed());
    const int deathSectionIndex = context->ReachedCheckpointIndex;  // only right if a checkpoint follows each earlier section
    FinishRun(Run::RunOutcome::Fail, context->ReachedCheckpointIndex, {}, deathSectionIndex);
    OpenLevelFailWindow(context);
}
void GameplayManager::OnHostageDown(HostageCharacterController&) {
    if (!_currentLevelInstance || GameState::Current() == &GameState::Won()) return;  // a won level cannot be lost any more

    // The hero stops and reacts, even if the level cannot be lost at the moment, for example because its boss is dead.
    if (_playback) _playback->StopAndPlayAnimOnceGrounded(*_HostageDownAnimPreset, /*forceFaceCamera=*/false);
    if (CanFail()) FailLevelAfterHostageDown();
}
void GameplayManager::FailLevelAfterHostageDown() {
    // Fail the level, and tell the player why.
    const auto context = GetFailContext();
    FailLevel();
    KelmarGame::EventAggregator().Trigger(Events::EventDeathCamStart());
    auto* alertDisplay = AGame::Service<UI::AlertMessageDisplay>();
    if (alertDisplay && _HostageDownMessage) alertDisplay->ShowMessage(_HostageDownMessage);

    // Let the player see the scene before the window covers it.
    constexpr float windowDelaySeconds = 1;
    const auto openWindow = [this, context] { OpenLevelFailWindow(context); };
    ComponentExtensions::InvokeAfterTimeRealtime(*this, {this, openWindow}, windowDelaySeconds);
}
void GameplayManager::HideAlert() {
    if (auto* alertDisplay = AGame::Service<UI::AlertMessageDisplay>()) alertDisplay->HideMessage();
}
void GameplayManager::OpenLevelFailWindow(const std::shared_ptr<LevelFailContext>& context) {
    if (!BelongsToCurrentRun(*context)) return;
    if (const auto window = OpenWindow(_LevelFailWindowDefinition, Value(context)))
        window->AddOnClosing([](auto&&...) { HideAlert(); });
    else
        CallNextFrame(&GameplayManager::RestartLevelFromCheckpoint);
}

// Calls the function in the next frame, unless a new run has begun by then. The function destroys the level, so the objects of the level
// must finish their current calls first.
void GameplayManager::CallNextFrame(void (GameplayManager::*function)()) {
    auto callUnlessNewRun = [this, run = _currentRun, function] {
        if (run == _currentRun) (this->*function)();
    };
    ComponentExtensions::InvokeNextFrame(*this, {this, std::move(callUnlessNewRun)});
}

}  // namespace Kelmar::Gameplay
