#pragma once
#include "framework/currency/manager/CurrencyManager.h"

namespace Kelmar::Rewards {
class GlobalRewardClaimer;
}
namespace Kelmar::Data {

// The currency manager of the game. Adds the components that claim rewards for the player, and creates the save file of a new player.
class KelmarCurrencyManager : public Orvik::CurrencySystem::Global::CurrencyManager {
public:
    static void Describe(Engine::TypeBuilder<KelmarCurrencyManager>& type) { type.Base<CurrencyManager>(); }
    Rewards::GlobalRewardClaimer* GlobalRewardClaimer() const { return _globalRewardClaimer.Get(); }

protected:
    void Initialize() override;

private:
    Engine::Routine AttachClaimers();
    Engine::Ref<Rewards::GlobalRewardClaimer> _globalRewardClaimer;
};

}  // namespace Kelmar::Data
