#pragma once
#include "engine/core/MathTypes.h"
#include "engine/core/Routine.h"
#include "engine/scene/Component.h"
#include "game/playback/aim/TimeSmoothedValue.h"

namespace Engine {
class Animator;
}

namespace Kelmar {

// On an enemy's rig: turns what he aims at into the pose of his arms, smoothly. A mirrored enemy aims mirrored.
class EnemyAimController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EnemyAimController>& type);

    void AimAtPoint(Engine::Vec3 targetPoint, float aimIntensity);  // intensity 0: arms down, 1: up
    void UpdateAim(float deltaTime);
    Engine::Routine TweenAimToPoint(Engine::Vec3 targetPoint, float duration);
    Engine::Vec3 CurrentTargetPoint() const { return _currentTargetPoint; }
    bool IsShielding() const { return shielding; }
    void LeaveShield();  // his hands are free to aim

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::Animator> _myAnimator;  // none: the one on its object
    bool hanging = false, holdingRope = false, shielding = false;

    TimeSmoothing::TimeSmoothedVector2 _smoothAim;
    Engine::Vec3 _currentTargetPoint{0};
};

}  // namespace Kelmar
