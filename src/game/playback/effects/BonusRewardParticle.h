#pragma once
#include "engine/core/Routine.h"
#include "game/playback/effects/AOneShotFxBehaviour.h"

namespace Engine {
class ParticleSystem;
class SpriteRenderer;
class TrailRenderer;
}  // namespace Engine
namespace Orvik::CurrencySystem::Definitions {
class ABaseCurrencyDefinition;
class CurrencySpriteID;
}  // namespace Orvik::CurrencySystem::Definitions

namespace Kelmar {

// A currency icon that flies to the hero with growing speed. If there is no hero, the icon fades out where it is.
class BonusRewardParticle : public AOneShotFxBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BonusRewardParticle>& type);
    void SetCurrency(const Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition& currency);

protected:
    void Play() override;

private:
    Engine::Routine Fly();
    bool TryReach(Engine::Vec3 target, float stepLength);  // moves the particle one step and returns true if it has arrived
    Engine::Routine FadeAway();
    Engine::Routine Arrive(Engine::Ref<Engine::Transform> target);

    Engine::Ref<Engine::SceneObject> _Body;
    Engine::Ref<Engine::SpriteRenderer> _CurrencyIconRenderer;
    Engine::Ref<Orvik::CurrencySystem::Definitions::CurrencySpriteID> _CurrencyIconSpriteID;
    Engine::Ref<Engine::TrailRenderer> _TrailRenderer;
    Engine::Ref<Engine::ParticleSystem> _ArrivalParticles;
};

}  // namespace Kelmar
