#include "game/playback/effects/BonusRewardParticle.h"

#include <algorithm>

#include "engine/audio/AudioManager.h"
#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Ribbon.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/AGame.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/data/TweenExtensions.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/playback/hero/HeroCharacterController.h"

using namespace Engine;

namespace Kelmar {

void BonusRewardParticle::Describe(TypeBuilder<BonusRewardParticle>& type) {
    type.Base<AOneShotFxBehaviour>()
        .Field<&BonusRewardParticle::_Body>("_Body")
        .Field<&BonusRewardParticle::_CurrencyIconRenderer>("_CurrencyIconRenderer")
        .Field<&BonusRewardParticle::_CurrencyIconSpriteID>("_CurrencyIconSpriteID")
        .Field<&BonusRewardParticle::_TrailRenderer>("_TrailRenderer")
        .Field<&BonusRewardParticle::_ArrivalParticles>("_ArrivalParticles");
}
void BonusRewardParticle::SetCurrency(const Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition& currency) {
    Ref<Sprite> sprite;
    if (currency.TryGetSprite(_CurrencyIconSpriteID, sprite)) _CurrencyIconRenderer->SetSprite(sprite);
}

static const Characters::Hero::HeroCharacterController* Hero() {
    const auto* manager = Orvik::Core::AGame::Service<Gameplay::GameplayManager>();
    return manager ? manager->Hero() : nullptr;
}

void BonusRewardParticle::Play() { StartRoutine(Hero() ? Fly() : FadeAway()); }
Routine BonusRewardParticle::FadeAway() {
    constexpr float Duration = 0.5f;
    _Body->SetActive(true);

    const Color initialColor = _CurrencyIconRenderer->Color();
    for (float elapsed = 0; elapsed < Duration; elapsed += Time::Delta()) {
        const float alpha = initialColor.a * (1 - elapsed / Duration);
        _CurrencyIconRenderer->SetColor(initialColor.WithAlpha(alpha));
        co_await EndOfFrame{};
    }

    // Restore the colour for the next use of this pooled particle.
    _Body->SetActive(false);
    _CurrencyIconRenderer->SetColor(initialColor);
    RequestDespawn();
}
Routine BonusRewardParticle::Fly() {
    const auto& hero = *Hero();
    const Ref<Transform> target = hero.PitchRollRotationTransform();
    float speed = hero.MoveSpeed();  // the particle accelerates from the hero's own speed, so that it catches up with him
    const float acceleration = hero.Acceleration();

    _Body->SetActive(true);
    _TrailRenderer->SetEmitting(true);
    AudioManager::Play("explosion_barrel");

    // Accelerate towards the hero until the particle reaches him. The target becomes null if he is destroyed.
    while (target) {
        const float deltaTime = Time::Delta();
        const float stepLength = speed * deltaTime + acceleration * deltaTime * deltaTime / 2;
        speed += acceleration * deltaTime;

        const bool hasArrived = TryReach(target->Position(), stepLength);
        if (hasArrived) {
            co_await Arrive(target);
            break;
        }
        co_await EndOfFrame{};
    }
    RequestDespawn();
}
bool BonusRewardParticle::TryReach(Vec3 target, float stepLength) {
    const Vec3 position = GetTransform().Position();
    GetTransform().SetPosition(Math::MoveTowards(position, target, stepLength));
    return stepLength >= glm::distance(position, target);
}
Routine BonusRewardParticle::Arrive(Ref<Transform> target) {
    _Body->SetActive(false);
    _TrailRenderer->SetEmitting(false);
    _ArrivalParticles->Play();
    AudioManager::Play("confirm", {.Volume = 1.5f});

    // Stay with the hero until the particles and the trail have vanished.
    const float duration = std::max(Orvik::Utils::ParticleSystemExtensions::GetDuration(*_ArrivalParticles), _TrailRenderer->Time());
    for (float elapsed = 0; elapsed < duration && target; elapsed += Time::Delta()) {
        GetTransform().SetPosition(target->Position());
        co_await EndOfFrame{};
    }
}

}  // namespace Kelmar
