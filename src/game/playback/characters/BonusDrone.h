#pragma once
#include "framework/currency/definitions/CurrencyAmount.h"
#include "game/playback/characters/BaseCharacterController.h"

namespace Kelmar {

class BonusDrone : public BaseNonPlayerCharacterController {  // a flying drone; the player gets a reward for shooting it
public:
    static void Describe(Engine::TypeBuilder<BonusDrone>& type);

    bool IsAwake() const override { return _isAwake; }
    void WakeUp() override { _isAwake = true; }
    const Orvik::CurrencySystem::CurrencyAmountInt& Reward() const { return _Reward; }
    void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& usesPierce, bool& stopsProjectile) override;

private:
    void CollectReward();

    Orvik::CurrencySystem::CurrencyAmountInt _Reward;
    bool _isAwake = false;
};

}  // namespace Kelmar
