#include "game/playback/weapons/ProjectileHitInfo.h"

#include "engine/physics/BoxCollider.h"
#include "framework/core/GlobalData.h"
#include "game/playback/aim/AimRaycasting.h"

namespace Kelmar::Items::Weapons::Runtime {

void ProjectileHitInfo::SetHitCollider(Engine::Ref<Engine::BoxCollider> collider) {
    _hitCollider = collider;
    const auto* aim = Orvik::Data::GlobalData::Get<Aiming::AimRaycasting>();
    IsHeadshot = aim && aim->IsHeadshot(collider.Get());
}

}  // namespace Kelmar::Items::Weapons::Runtime
