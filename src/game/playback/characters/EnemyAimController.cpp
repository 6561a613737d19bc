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
        .Field<&EnemyAimController::hanging>("hanging")
        .Field<&EnemyAimController::holdingRope>("holdingRope")
        .Field<&EnemyAimController::shielding>("shielding");
}
void EnemyAimController::OnStart() {
    if (!_myAnimator) _myAnimator = Get<Animator>();
    if (!_myAnimator) {
        Log::Error("an enemy without an animator cannot aim", this);
        return SetEnabled(false);
    }
    _myAnimator->SetLayerWeight(_myAnimator->LayerIndex("Hang"), hanging ? 1 : 0);
    _myAnimator->SetLayerWeight(_myAnimator->LayerIndex("Rope"), holdingRope ? 1 : 0);
    _myAnimator->SetBool("Shield", shielding);
}
void EnemyAimController::LowerShield() {
    shielding = false;
    if (_myAnimator) _myAnimator->SetBool("Shield", false);
}
void EnemyAimController::OnLateFrame() { UpdateAim(TimeScaleManager::DeltaTime()); }

void EnemyAimController::AimAtPoint(Vec3 targetPoint, float aimIntensity) {
    _currentTargetPoint = targetPoint;
    _smoothAim.TargetValue = Math::Normalize(Vec2(Math::Normalize(targetPoint - GetTransform().Position()))) * aimIntensity;
}
void EnemyAimController::UpdateAim(float deltaTime) {
    static constexpr int AimX = Animator::Hash("AimX"), AimY = Animator::Hash("AimY");
    _smoothAim.Update(deltaTime);
    if (!_myAnimator) return;  // an enemy without an animator can still shoot
    _myAnimator->SetFloat(AimX, Math::Sign(GetTransform().LocalScale().x) * _smoothAim.CurrentValue.x);
    _myAnimator->SetFloat(AimY, _smoothAim.CurrentValue.y);
}
Routine EnemyAimController::TweenAimToPoint(Vec3 targetPoint, float duration) {
    const auto aimAt = [this](Vec3 point) {
        AimAtPoint(point, 1);
        _smoothAim.OverrideValue(_smoothAim.TargetValue);
        UpdateAim(TimeScaleManager::DeltaTime());
    };
    const Vec3 start = _currentTargetPoint;
    for (float t = 0; t <= 1; t += TimeScaleManager::DeltaTime() / duration) {
        aimAt(Math::Lerp(start, targetPoint, Math::SmoothStep(0, 1, t)));
        co_await NextFrame{};
    }
    aimAt(targetPoint);
}

}  // namespace Kelmar
