#pragma once
#include "framework/currency/manager/CurrencyManager.h"

namespace Kelmar::Rewards {
class GlobalRewardClaimer;
}
namespace Kelmar::Data {

// The game's currencies. Beside them stands who gives the player all his rewards, from the moment the global wallet exists.
class KelmarCurrencyManager : public Orvik::CurrencySystem::Global::CurrencyManager {
public:
    static void Describe(Engine::TypeBuilder<KelmarCurrencyManager>& type) { type.Base<CurrencyManager>(); }
    Rewards::GlobalRewardClaimer* GlobalRewardClaimer() const { return _globalRewardClaimer.Get(); }

protected:
    void Initialize() override;

private:
    Engine::Routine AttachClaimer();
    Engine::Ref<Rewards::GlobalRewardClaimer> _globalRewardClaimer;
};

}  // namespace Kelmar::Data
