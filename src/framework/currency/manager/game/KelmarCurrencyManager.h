#pragma once
#include "framework/currency/manager/CurrencyManager.h"

namespace Kelmar::Rewards {
class GlobalRewardClaimer;
}
namespace Kelmar::Data {

// The game's currencies. Beside them stand the claimers that give the player all his rewards, from the moment the global wallet
// exists.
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
