#include "framework/currency/manager/game/KelmarCurrencyManager.h"

#include "engine/scene/SceneObject.h"
#include "framework/rewards/currency/CurrencyRewardClaimers.h"
#include "game/items/rewards/GlobalRewardClaimer.h"

using namespace Engine;

namespace Kelmar::Data {

void KelmarCurrencyManager::Initialize() {
    CurrencyManager::Initialize();
    StartRoutine(AttachClaimers());
}
Routine KelmarCurrencyManager::AttachClaimers() {
    while (!GlobalWallet()) co_await NextFrame();
    GetSceneObject().Add<Orvik::Rewards::CurrencyRewards::GlobalCurrencyClaimer>().Initialize(*GlobalWallet());
    auto& claimer = GetSceneObject().Add<Rewards::GlobalRewardClaimer>();
    _globalRewardClaimer = &claimer;
    claimer.Initialize(*GlobalWallet());

    const bool isNewPlayer = !CurrencyDS->SaveFileExists();
    if (isNewPlayer) CurrencyDS->Save();
}

}  // namespace Kelmar::Data
