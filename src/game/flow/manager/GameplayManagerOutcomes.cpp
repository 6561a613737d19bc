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

void ClaimSilently(const IRewardInstance::Ptr& reward, Rewards::RewardSource source, CurrencyUpdates& updatedCurrencies) {
    constexpr bool claimAll = true;
    CurrencyUpdates updated;
    if (auto* claimer = AGame::Service<Rewards::IGlobalRewardClaimer>())
        claimer->TryClaimSilently(reward.get(), source, {}, {}, claimAll, updated);
    updatedCurrencies.insert(updatedCurrencies.end(), updated.begin(), updated.end());
}

// Returns null if the window is not authored.
WindowManager::WindowPtr OpenWindow(Ref<Orvik::View::Window::WindowDefinition> definition, const Value& context) {
    WindowManager* windows = KelmarGame::WindowMgr();
    return windows && definition ? windows->OpenWindowOnRoot(definition, context) : nullptr;
}

}  // namespace

std::shared_ptr<Windows::Contexts::LevelSuccessContext> GameplayManager::OnLevelEndReached() {
    Level::RuntimeLevelInstance& level = *_currentLevelInstance;
    const Definitions::World::LevelType& type = *level.LevelInstanceSO()->Type;
    const int numEnemiesKilled = level.GetNumEnemiesKilled(), reachedCheckpointIndex = level.LastPassedCheckpointIndex();

    CurrencyUpdates claimed;
    const auto levelReward = Ref(Orvik::Data::GlobalData::Get<Rewards::LevelRewardsManager>())->GetLevelReward(&type, numEnemiesKilled);
    ClaimSilently(levelReward->CreateReward(false), Rewards::RewardSource::Level, claimed);
    if (const auto collected = level.GetCollectedCurrenciesAsReward()) {
        ClaimSilently(collected, Rewards::RewardSource::LevelCollectedBonus, claimed);
        level.ClearCollectedCurrencies();
    }
    ActiveGameFlow().UnlockNextLevel();
    SaveData::WorldProgress().SetDirty();  // saved in the same frame as the rewards, so that they cannot be claimed twice

    const Level::WaypointChain& completedChain = level.CurrentWaypointChain();
    level.OnCheckpointPassed(*level.WaypointChains().back().Waypoints.front());
    SignalCheckpointProgressChanged.Dispatch({&completedChain, nullptr, completedChain.Waypoints.back()});

    const auto context = std::make_shared<LevelSuccessContext>(level.LevelIdentifier(), _currentRun, type.HasBonusReward(),
                                                               reachedCheckpointIndex, numEnemiesKilled, levelReward, claimed);
    SignalLevelEndReached.Dispatch(*context);
    constexpr int noDeathSection = -1;
    FinishRun(Run::RunOutcome::Success, reachedCheckpointIndex, claimed, noDeathSection);
    return context;
}
void GameplayManager::OpenLevelSuccessWindow(std::shared_ptr<LevelSuccessContext> context) {
    if (const auto window = OpenWindow(_LevelSuccessWindowDefinition, Value(context)))
        return window->AddOnClosing({this, &GameplayManager::OnLevelSuccessWindowClosing});
    for (const auto& update : context->ClaimedCurrenciesToAnimate) update->ApplyToDisplayValue();
    CallNextFrame(&GameplayManager::ProceedToUpcomingLevel);
}
void GameplayManager::OnLevelSuccessWindowClosing(WindowDetail&, const WindowReturnData& returned) {
    const auto* result = returned.Result.As<LevelSuccessWindowResult>();
    if (!result) return;
    if (result->OptionalRewardClaimed)
        KelmarGame::EventAggregator().Trigger(
            Events::EventLevelOptionalReward{.RunData = result->Context->RunData, .AdWatched = *result->OptionalRewardClaimed});
    const Callback<void(bool)> goToNextLevel(this, [this](bool) {
        if (auto* interstitials = AGame::Service<Mobile::InterstitialDisplayManager>())
            interstitials->ShowInterstitialIfReady("LevelSuccess");
        ProceedToUpcomingLevel();
    });
    if (auto* outfits = AGame::Service<OutfitUnlockingManager>())
        outfits->OfferUnlockNewOutfitUnlockIfApplicable(result->Context->LevelIdentifier(), goToNextLevel);
    else
        goToNextLevel(false);
}
void GameplayManager::ProceedToUpcomingLevel() {
    TerminateLevel();
    ActiveGameFlow().ProceedToUpcomingLevel();
    InitializeLevel();
}

void GameplayManager::OnBossDied(BossCharacterController&) {
    if (GameState::Current() == &GameState::Failed()) return;  // too late, the hero is being shot
    _isBossDead = true;
    constexpr bool forceFaceCamera = true;
    if (_playback) _playback->StopAndPlayAnimOnceGrounded(*_TriumphAnimPreset, forceFaceCamera);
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
    Ref(KelmarGame::Instance())->StartRoutine(FailRoutine(&enemyToShootPlayer));  // continues when this object stops the playback
}
Routine GameplayManager::FailRoutine(Ref<EnemyCharacterController> enemyToShootPlayer) {
    const auto context = GetFailContext();
    co_await enemyToShootPlayer->ShootPlayer({_playback.get(), &Level::LevelSequencePlayback::PredictStateInSeconds},
                                             {this, &GameplayManager::StopIfRunning});
    if (!BelongsToCurrentRun(*context)) co_return;
    SaveData::WorldProgress().RecordLevelFail(*context->LevelIdentifier());
    KelmarGame::EventAggregator().Trigger(Events::EventRunFailed());
    FinishRun(Run::RunOutcome::Fail, context->ReachedCheckpointIndex, {}, context->ReachedCheckpointIndex);
    OpenLevelFailWindow(context);
}
void GameplayManager::OnHostageDown(HostageCharacterController&) {
    if (!_currentLevelInstance || GameState::Current() == &GameState::Won()) return;  // the hero must still reach the success window
    constexpr bool forceFaceCamera = false;
    const auto context = GetFailContext();
    if (_playback) _playback->StopAndPlayAnimOnceGrounded(*_HostageDownAnimPreset, forceFaceCamera);
    if (!CanFail()) return;
    FailLevel();
    KelmarGame::EventAggregator().Trigger(Events::EventDeathCamStart());
    if (auto* banner = AGame::Service<UI::AlertMessageDisplay>(); banner && _HostageDownMessage) banner->ShowMessage(_HostageDownMessage);
    ComponentExtensions::InvokeAfterTimeRealtime(*this, {this, [this, context] { OpenLevelFailWindow(context); }}, 1);
}
void GameplayManager::HideAlert() {
    if (auto* banner = AGame::Service<UI::AlertMessageDisplay>()) banner->HideMessage();
}
void GameplayManager::OpenLevelFailWindow(const std::shared_ptr<LevelFailContext>& context) {
    if (!BelongsToCurrentRun(*context)) return;
    if (const auto window = OpenWindow(_LevelFailWindowDefinition, Value(context)))
        window->AddOnClosing([](auto&&...) { HideAlert(); });
    else
        CallNextFrame(&GameplayManager::RestartLevelFromCheckpoint);
}

// The end of a level is reported by one of its objects. That object must not be destroyed while it is still running, so the next step waits
// for the next frame.
void GameplayManager::CallNextFrame(void (GameplayManager::*nextStep)()) {
    auto callUnlessNewRun = [this, run = _currentRun, nextStep] {
        if (run == _currentRun) (this->*nextStep)();
    };
    ComponentExtensions::InvokeNextFrame(*this, {this, std::move(callUnlessNewRun)});
}

}  // namespace Kelmar::Gameplay
