#pragma once
#include "engine/core/MathTypes.h"
#include "engine/core/Routine.h"
#include "engine/scene/Component.h"
#include "game/playback/aim/TimeSmoothedValue.h"

namespace Engine {
class Animator;
}

namespace Kelmar {

// Points an enemy's arms smoothly at a target, by setting the aim parameters of his animator. Also works for mirrored enemies, whose x
// scale is negative. Selects the pose of enemies who hang, hold a rope or carry a shield.
class EnemyAimController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EnemyAimController>& type);

    void AimAtPoint(Engine::Vec3 targetPoint, float aimIntensity);  // aimIntensity is 0 for lowered arms and 1 for raised arms
    void UpdateAim(float deltaTime);
    Engine::Routine TweenAimToPoint(Engine::Vec3 targetPoint, float duration);
    Engine::Vec3 CurrentTargetPoint() const { return _currentTargetPoint; }
    bool IsShielding() const { return shielding; }
    bool StandsFreely() const { return !hanging && !holdingRope && !shielding; }
    void LowerShield();

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    void AimImmediatelyAt(Engine::Vec3 point);  // aims without smoothing

    Engine::Ref<Engine::Animator> _myAnimator;  // optional; by default, the animator on the same object
    float _AimHeight = 0;                       // height above the enemy's feet from which the direction of the aim is measured
    bool hanging = false, holdingRope = false, shielding = false;

    TimeSmoothing::TimeSmoothedVector2 _smoothAim;
    Engine::Vec3 _currentTargetPoint{0};
};

}  // namespace Kelmar
