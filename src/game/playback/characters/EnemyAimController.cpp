#include "game/playback/characters/EnemyAimController.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/motion/Animator.h"
#include "engine/scene/Transform.h"
#include "game/flow/time/TimeScaleManager.h"

using namespace Engine;
using Kelmar::Entities::TimeScale::TimeScaleManager;

namespace Kelmar {

void EnemyAimController::Describe(TypeBuilder<EnemyAimController>& type) {
    type.Base<Component>()
        .Field<&EnemyAimController::_myAnimator>("_myAnimator")
        .Field<&EnemyAimController::_AimHeight>("_AimHeight")
        .Field<&EnemyAimController::hanging>("hanging")
        .Field<&EnemyAimController::holdingRope>("holdingRope")
        .Field<&EnemyAimController::shielding>("shielding");
}
void EnemyAimController::OnStart() {
    if (!_myAnimator) _myAnimator = Get<Animator>();
    if (!_myAnimator) {
        Log::Error("an enemy without an animator cannot aim", this);
        SetEnabled(false);
        return;
    }

    // Select the pose: hanging, holding a rope, or holding a shield.
    const float hangWeight = hanging ? 1 : 0, ropeWeight = holdingRope ? 1 : 0;
    _myAnimator->SetLayerWeight(_myAnimator->LayerIndex("Hang"), hangWeight);
    _myAnimator->SetLayerWeight(_myAnimator->LayerIndex("Rope"), ropeWeight);
    _myAnimator->SetBool("Shield", shielding);
}
void EnemyAimController::LowerShield() {
    shielding = false;
    if (_myAnimator) _myAnimator->SetBool("Shield", false);
}
void EnemyAimController::OnLateFrame() { UpdateAim(TimeScaleManager::DeltaTime()); }

void EnemyAimController::AimAtPoint(Vec3 targetPoint, float aimIntensity) {
    _currentTargetPoint = targetPoint;
    const Vec3 origin = GetTransform().PointToWorld({0, _AimHeight, 0});
    const Vec3 direction = Math::Normalize(targetPoint - origin);
    _smoothAim.TargetValue = Math::Normalize(Vec2(direction)) * aimIntensity;
}
void EnemyAimController::UpdateAim(float deltaTime) {
    static constexpr int AimX = Animator::Hash("AimX"), AimY = Animator::Hash("AimY");
    _smoothAim.Update(deltaTime);
    if (!_myAnimator) return;
    const float mirrorSign = Math::Sign(GetTransform().LocalScale().x);  // -1 for a mirrored enemy
    _myAnimator->SetFloat(AimX, mirrorSign * _smoothAim.CurrentValue.x);
    _myAnimator->SetFloat(AimY, _smoothAim.CurrentValue.y);
}
void EnemyAimController::AimImmediatelyAt(Vec3 point) {
    constexpr float FullIntensity = 1;
    AimAtPoint(point, FullIntensity);
    _smoothAim.OverrideValue(_smoothAim.TargetValue);
    UpdateAim(TimeScaleManager::DeltaTime());
}
Routine EnemyAimController::TweenAimToPoint(Vec3 targetPoint, float duration) {
    // Move the aim smoothly from the current target to the new one.
    const Vec3 startPoint = _currentTargetPoint;
    for (float progress = 0; progress <= 1; progress += TimeScaleManager::DeltaTime() / duration) {
        const float easedProgress = Math::SmoothStep(0, 1, progress);
        AimImmediatelyAt(Math::Lerp(startPoint, targetPoint, easedProgress));
        co_await NextFrame{};
    }
    AimImmediatelyAt(targetPoint);
}

}  // namespace Kelmar
