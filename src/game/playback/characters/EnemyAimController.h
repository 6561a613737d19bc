#pragma once
#include "engine/core/MathTypes.h"
#include "engine/core/Routine.h"
#include "engine/scene/Component.h"
#include "game/playback/aim/TimeSmoothedValue.h"

namespace Engine {
class Animator;
}

namespace Kelmar {

// Points an enemy's arms smoothly at a target, by setting the aim parameters of his animator. Also works on mirrored rigs.
class EnemyAimController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EnemyAimController>& type);

    void AimAtPoint(Engine::Vec3 targetPoint, float aimIntensity);  // aimIntensity: 0 for lowered arms, 1 for raised ones
    void UpdateAim(float deltaTime);
    Engine::Routine TweenAimToPoint(Engine::Vec3 targetPoint, float duration);
    Engine::Vec3 CurrentTargetPoint() const { return _currentTargetPoint; }
    bool IsShielding() const { return shielding; }
    void LowerShield();  // lowers the shield, so that he can aim

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::Animator> _myAnimator;  // null: the animator on the same object
    bool hanging = false, holdingRope = false, shielding = false;

    TimeSmoothing::TimeSmoothedVector2 _smoothAim;
    Engine::Vec3 _currentTargetPoint{0};
};

}  // namespace Kelmar
