#include "framework/currency/manager/game/KelmarCurrencyManager.h"

#include "engine/scene/SceneObject.h"
#include "game/items/rewards/GlobalRewardClaimer.h"

using namespace Engine;

namespace Kelmar::Data {

void KelmarCurrencyManager::Initialize() {
    CurrencyManager::Initialize();
    StartRoutine(AttachClaimer());
}
Routine KelmarCurrencyManager::AttachClaimer() {
    while (!GlobalWallet()) co_await NextFrame();
    auto& claimer = GetSceneObject().Add<Rewards::GlobalRewardClaimer>();
    _globalRewardClaimer = &claimer;
    claimer.Initialize(*GlobalWallet());
    if (!CurrencyDS->SaveFileExists()) CurrencyDS->Save();
}

}  // namespace Kelmar::Data
