#pragma once
#include "game/playback/characters/BaseCharacterController.h"

namespace Engine {
class ParticleSystem;
class SoftBoneChain;
}  // namespace Engine
namespace Orvik::DataStructures::Variables {
class FloatVariable;
}
namespace Kelmar::Aiming {
class AimLaser;
}
namespace Kelmar::Gameplay {
class IGameState;
}
namespace Kelmar::Items::Weapons::Runtime {
class WeaponController;
}
namespace Kelmar::Level {
struct EvaluatedFrame;
}

namespace Kelmar::Characters::Hero {
class HeroAnimator;

// The player's character. LevelSequencePlayback moves him along the path by calling ApplyFrame(). RootTransform() is the parent of
// YawRotationTransform(), which is the parent of PitchRollRotationTransform().
class HeroCharacterController : public BaseCharacterController {
public:
    static void Describe(Engine::TypeBuilder<HeroCharacterController>& type);

    void ApplyFrame(const Level::EvaluatedFrame& frame, bool isIngame);  // if isIngame is true, also updates the animator
    void Die() override;
    void ResetState() override;  // revives the hero, stands him upright and fills his magazine

    Aiming::AimLaser& AimLaser() const { return *aimLaser; }
    Hero::HeroAnimator& HeroAnimator() const { return *heroAnimator; }
    Engine::Ref<Engine::Transform> RootTransform() const { return rootTransform; }
    Engine::Ref<Engine::Transform> YawRotationTransform() const { return yawRotationTransform; }
    Engine::Ref<Engine::Transform> PitchRollRotationTransform() const { return pitchRollRotationTransform; }
    Engine::Ref<Engine::Transform> LeftHandTransform() const { return leftHandTransform; }
    Engine::Ref<Engine::Transform> RightHandTransform() const { return rightHandTransform; }
    bool IsAiming() const;       // whether the laser is visible
    float MoveSpeed() const;     // units per second
    float Acceleration() const;  // units per second squared
    float AimSequenceFadeSeconds() const;

    Engine::Ref<Items::Weapons::Runtime::WeaponController> WeaponController;

protected:
    void OnStart() override;

private:
    void OnGameStateChanged(Gameplay::IGameState& state);
    void AnimateMovement(const Level::EvaluatedFrame& frame);
    void UpdateLaser(const Level::EvaluatedFrame& frame);
    void RemoveWeaponSmoke();

    Engine::Ref<Aiming::AimLaser> aimLaser;
    Engine::Ref<Engine::Transform> rootTransform, yawRotationTransform, pitchRollRotationTransform;
    Engine::Ref<Engine::Transform> leftHandTransform, rightHandTransform;
    Engine::Ref<Engine::SoftBoneChain> capeRoot;
    Engine::Ref<Hero::HeroAnimator> heroAnimator;
    Engine::Ref<Orvik::DataStructures::Variables::FloatVariable> moveSpeed, acceleration, aimSequenceFadeSeconds;
    Engine::Ref<Engine::ParticleSystem> goParticles;  // optional; played when the state GameState::Playing() begins
};

}  // namespace Kelmar::Characters::Hero
