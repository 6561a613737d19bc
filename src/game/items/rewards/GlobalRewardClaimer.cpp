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

void GlobalRewardClaimer::Initialize(Orvik::CurrencySystem::Wallet& globalWallet) {
    const auto items = std::make_shared<MultiRewardClaimer>(std::vector<Orvik::Rewards::IRewardClaimer::Ptr>{
        std::make_shared<Items::Weapons::WeaponRewardClaimer>(), std::make_shared<Items::Weapons::WeaponSkinRewardClaimer>(),
        std::make_shared<Items::Outfits::OutfitRewardClaimer>(), std::make_shared<SecretLevelReward::SecretLevelRewardClaimer>()});
    _walletSilentRewardClaimer = std::make_shared<WalletRewardClaimer>(globalWallet, true);
    _rewardClaimer.RewardClaimers = {std::make_shared<WalletRewardClaimer>(globalWallet), items};
    _silentRewardClaimer.RewardClaimers = {_walletSilentRewardClaimer, items};
}
bool GlobalRewardClaimer::TryClaim(IRewardInstance* reward, RewardSource source, PurchasePrice::Ptr purchasePrice,
                                   std::optional<int> pickOrder) {
    if (!_rewardClaimer.TryClaim(reward)) return false;
    Report(*reward, source, std::move(purchasePrice), pickOrder);
    return true;
}
bool GlobalRewardClaimer::TryClaimSilently(IRewardInstance* reward, RewardSource source, PurchasePrice::Ptr purchasePrice,
                                           std::optional<int> pickOrder, bool claimAllCondition, Updates& updatedCurrencies) {
    updatedCurrencies.clear();
    if (!_walletSilentRewardClaimer || (claimAllCondition && !_silentRewardClaimer.IsFullyClaimable(reward))) return false;
    UpdatedCurrencyCollector collector(*_walletSilentRewardClaimer);
    const bool isClaimed = _silentRewardClaimer.TryClaim(reward);
    if (isClaimed) Report(*reward, source, std::move(purchasePrice), pickOrder);
    updatedCurrencies = std::move(collector.UpdatedCurrencies);
    return isClaimed;
}
void GlobalRewardClaimer::Report(IRewardInstance& reward, RewardSource source, PurchasePrice::Ptr purchasePrice,
                                 std::optional<int> pickOrder) {
    const auto* gameplay = AGame::Service<Gameplay::GameplayManager>();
    const std::shared_ptr<Run::RunData> run = gameplay ? gameplay->CurrentRun() : nullptr;
    const auto notify = [&] {
        if (const auto* money = dynamic_cast<Orvik::Rewards::CurrencyRewards::ACurrencyRewardInstance*>(&reward))
            SignalCurrencyGained.Dispatch({{run, source, std::move(purchasePrice), pickOrder}, *money});
        else if (const auto* item = dynamic_cast<Items::_Common::IItemRewardInstance*>(&reward))
            SignalItemGained.Dispatch({{run, source, std::move(purchasePrice), pickOrder}, *item});
    };
    TryOrLog(notify, this);  // the reward stays claimed even if a listener fails
}

namespace SecretLevelReward {

bool SecretLevelRewardClaimer::TryClaim(IRewardInstance* reward) {
    auto* gameplay = AGame::Service<Gameplay::GameplayManager>();
    auto* progress = AGame::Service<Worlds::GameProgressManager>();
    if (!dynamic_cast<SecretLevelRewardInstance*>(reward) || reward->IsClaimed() || !gameplay || !progress) return false;
    StopListening();
    progress->SignalGameFlowChanged.AddListener({this, &SecretLevelRewardClaimer::OnGameFlowChanged});
    gameplay->SignalLevelEndReached.AddListener({this, &SecretLevelRewardClaimer::OnLevelEndReached});
    progress->ActivateGameFlow(Worlds::GameFlowID::Secret);
    auto* screens = KelmarGame::ScreenMgr();
    if (screens && screens->CurrentScreenID() != ScreenID::Level)
        screens->ChangeScreen(std::string(ScreenID::Level));  // the screen starts the level of the active flow
    else if (gameplay->Hero())
        gameplay->RestartLevelFromCheckpoint();
    if (auto* windows = KelmarGame::WindowMgr())
        if (const auto quests = windows->GetOpenedWindow("Quests")) windows->CloseWindow(quests);
    return false;
}
void SecretLevelRewardClaimer::OnGameFlowChanged(Worlds::AGameFlow& gameFlow) {
    if (gameFlow.GameFlowID() != Worlds::GameFlowID::Secret) StopListening();
}
void SecretLevelRewardClaimer::OnLevelEndReached(const Windows::Contexts::LevelSuccessContext& context) {
    if (!std::dynamic_pointer_cast<const Level::Identification::LevelIdentifierSecret>(context.LevelIdentifier())) return;
    StopListening();
    AGame::RequiredService<Worlds::GameProgressManager>().ActivateGameFlow(Worlds::GameFlowID::Main);
}
void SecretLevelRewardClaimer::StopListening() {
    if (auto* progress = AGame::Service<Worlds::GameProgressManager>())
        progress->SignalGameFlowChanged.RemoveListener({this, &SecretLevelRewardClaimer::OnGameFlowChanged});
    if (auto* gameplay = AGame::Service<Gameplay::GameplayManager>())
        gameplay->SignalLevelEndReached.RemoveListener({this, &SecretLevelRewardClaimer::OnLevelEndReached});
}

}  // namespace SecretLevelReward
}  // namespace Kelmar::Rewards
