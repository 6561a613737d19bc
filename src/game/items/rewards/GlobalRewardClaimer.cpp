#include "game/items/rewards/GlobalRewardClaimer.h"

#include "engine/core/TryOrLog.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/kinds/WeaponItem.h"
#include "game/meta/GameplayScreenController.h"

using namespace Engine;
using Orvik::Core::AGame;
using Orvik::Rewards::MultiRewardClaimer;
using Orvik::Rewards::CurrencyRewards::UpdatedCurrencyCollector;
using Orvik::Rewards::CurrencyRewards::WalletRewardClaimer;

namespace Kelmar::Rewards {

IGlobalRewardClaimer::DisplayUpdates IGlobalRewardClaimer::ClaimSilently(IRewardInstance* reward, const ClaimDetails& details) {
    DisplayUpdates updatedCurrencies;
    TryClaimSilently(reward, details.Source, details.Price, details.PickOrder, /*claimAll=*/true, updatedCurrencies);
    return updatedCurrencies;
}

void GlobalRewardClaimer::Initialize(Orvik::CurrencySystem::Wallet& globalWallet) {
    const auto itemClaimer = std::make_shared<MultiRewardClaimer>(std::vector<Orvik::Rewards::IRewardClaimer::Ptr>{
        std::make_shared<Items::Weapons::WeaponRewardClaimer>(), std::make_shared<Items::Weapons::WeaponSkinRewardClaimer>(),
        std::make_shared<Items::Outfits::OutfitRewardClaimer>(), std::make_shared<SecretLevelReward::SecretLevelRewardClaimer>()});
    constexpr bool claimSilently = true;
    _walletSilentRewardClaimer = std::make_shared<WalletRewardClaimer>(globalWallet, claimSilently);
    _rewardClaimer.RewardClaimers = {std::make_shared<WalletRewardClaimer>(globalWallet), itemClaimer};
    _silentRewardClaimer.RewardClaimers = {_walletSilentRewardClaimer, itemClaimer};
}
bool GlobalRewardClaimer::TryClaim(IRewardInstance* reward, RewardSource source, PurchasePrice::Ptr purchasePrice,
                                   std::optional<int> pickOrder) {
    if (!_rewardClaimer.TryClaim(reward)) return false;
    DispatchGainedSignal(*reward, source, std::move(purchasePrice), pickOrder);
    return true;
}
bool GlobalRewardClaimer::TryClaimSilently(IRewardInstance* reward, RewardSource source, PurchasePrice::Ptr purchasePrice,
                                           std::optional<int> pickOrder, bool claimAll, DisplayUpdates& updatedCurrencies) {
    updatedCurrencies.clear();
    if (!_walletSilentRewardClaimer) return false;
    if (claimAll && !_silentRewardClaimer.IsFullyClaimable(reward)) return false;

    UpdatedCurrencyCollector collector(*_walletSilentRewardClaimer);
    const bool isClaimed = _silentRewardClaimer.TryClaim(reward);
    if (isClaimed) DispatchGainedSignal(*reward, source, std::move(purchasePrice), pickOrder);
    updatedCurrencies = std::move(collector.UpdatedCurrencies);
    return isClaimed;
}
void GlobalRewardClaimer::DispatchGainedSignal(IRewardInstance& reward, RewardSource source, PurchasePrice::Ptr purchasePrice,
                                               std::optional<int> pickOrder) {
    const auto* gameplayManager = AGame::Service<Gameplay::GameplayManager>();
    const std::shared_ptr<Run::RunData> currentRun = gameplayManager ? gameplayManager->CurrentRun() : nullptr;
    const auto dispatch = [&] {
        if (const auto* currencyReward = dynamic_cast<Orvik::Rewards::CurrencyRewards::ACurrencyRewardInstance*>(&reward))
            SignalCurrencyGained.Dispatch({{currentRun, source, std::move(purchasePrice), pickOrder}, *currencyReward});
        else if (const auto* itemReward = dynamic_cast<Items::_Common::IItemRewardInstance*>(&reward))
            SignalItemGained.Dispatch({{currentRun, source, std::move(purchasePrice), pickOrder}, *itemReward});
    };
    TryOrLog(dispatch, this);  // if a listener fails, log the error and continue
}

namespace SecretLevelReward {

static void StartSecretLevel(Gameplay::GameplayManager& gameplayManager, Worlds::GameProgressManager& progressManager) {
    progressManager.ActivateGameFlow(Worlds::GameFlowID::Secret);

    // The level screen builds the level of the active game flow when it opens. If the screen is already open, restart the level.
    auto* screenManager = KelmarGame::ScreenMgr();
    if (screenManager && screenManager->CurrentScreenID() != ScreenID::Level)
        screenManager->ChangeScreen(std::string(ScreenID::Level));
    else if (gameplayManager.Hero())
        gameplayManager.RestartLevelFromCheckpoint();
}
static void CloseQuestsWindow() {
    auto* windowManager = KelmarGame::WindowMgr();
    const auto questsWindow = windowManager ? windowManager->GetOpenedWindow("Quests") : nullptr;
    if (questsWindow) windowManager->CloseWindow(questsWindow);
}
bool SecretLevelRewardClaimer::TryClaim(IRewardInstance* reward) {
    const bool isSecretLevelReward = dynamic_cast<SecretLevelRewardInstance*>(reward) != nullptr;
    if (isSecretLevelReward && !reward->IsClaimed()) PlaySecretLevel();
    return false;  // the reward is not marked as claimed; the caller has to remember that the player has used it
}
void SecretLevelRewardClaimer::PlaySecretLevel() {
    auto* gameplayManager = AGame::Service<Gameplay::GameplayManager>();
    auto* progressManager = AGame::Service<Worlds::GameProgressManager>();
    if (!gameplayManager || !progressManager) return;

    // Return to the main flow at the end of the secret level. First remove the listeners of an earlier secret level, if any.
    StopListening();
    progressManager->SignalGameFlowChanged.AddListener({this, &SecretLevelRewardClaimer::OnGameFlowChanged});
    gameplayManager->SignalLevelEndReached.AddListener({this, &SecretLevelRewardClaimer::OnLevelEndReached});

    StartSecretLevel(*gameplayManager, *progressManager);
    CloseQuestsWindow();
}
void SecretLevelRewardClaimer::OnGameFlowChanged(Worlds::AGameFlow& gameFlow) {
    if (gameFlow.GameFlowID() != Worlds::GameFlowID::Secret) StopListening();
}
void SecretLevelRewardClaimer::OnLevelEndReached(const Windows::Contexts::LevelSuccessContext& context) {
    const bool isSecretLevel =
        std::dynamic_pointer_cast<const Level::Identification::LevelIdentifierSecret>(context.LevelIdentifier()) != nullptr;
    if (!isSecretLevel) return;
    StopListening();
    AGame::RequiredService<Worlds::GameProgressManager>().ActivateGameFlow(Worlds::GameFlowID::Main);
}
void SecretLevelRewardClaimer::StopListening() {
    if (auto* progressManager = AGame::Service<Worlds::GameProgressManager>())
        progressManager->SignalGameFlowChanged.RemoveListener({this, &SecretLevelRewardClaimer::OnGameFlowChanged});
    if (auto* gameplayManager = AGame::Service<Gameplay::GameplayManager>())
        gameplayManager->SignalLevelEndReached.RemoveListener({this, &SecretLevelRewardClaimer::OnLevelEndReached});
}

}  // namespace SecretLevelReward
}  // namespace Kelmar::Rewards
