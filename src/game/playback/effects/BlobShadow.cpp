#include "game/playback/effects/BlobShadow.h"

#include "engine/core/TypeBuilder.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"

using namespace Engine;

namespace Kelmar {

void BlobShadow::Describe(TypeBuilder<BlobShadow>& type) {
    type.Base<Component>().Field<&BlobShadow::render>("render").Field<&BlobShadow::character>("character");
}
void BlobShadow::OnStart() {
    if (!render) render = Get<MeshRenderer>();
    if (!character) character = GetTransform().Parent();
    layerMask = {1u << 11 | 1u << 12};  // ground and platforms
    // ShadowSettings reactivates the disc when the player switches shadows off.
    if (Data::SaveData::AppData().ShadowsOn()) GetSceneObject().SetActive(false);
}
void BlobShadow::OnFrame() {
    constexpr float RayStartHeight = 1, RayLength = 1e4f, VanishingDistance = 10;
    if (!render || !character) return;
    RaycastHit hit;
    const Vec3 rayStart = character->Position() + Vec3(0, RayStartHeight, 0);
    const bool isAboveGround = PhysicsOf(GetSceneObject().GetScene()).CastRay(rayStart, {0, -1, 0}, RayLength, layerMask, {&hit, 1}) > 0;
    render->SetEnabled(isAboveGround);
    if (!isAboveGround) return;
    Transform& disc = GetTransform();
    disc.SetPosition(hit.Point + Vec3(0, 0.05f, 0));
    disc.SetLocalScale(Vec3(Math::InverseLerp(VanishingDistance, RayStartHeight, hit.Distance)));
    disc.SetRotation(Math::LookRotation(hit.Normal));
}

void SimpleTransformFollower::Describe(TypeBuilder<SimpleTransformFollower>& type) {
    type.Base<Component>().Field<&SimpleTransformFollower::_targetTransform>("_targetTransform");
}
void SimpleTransformFollower::OnStart() { _initialVector = GetTransform().Position() - _targetTransform->Position(); }
void SimpleTransformFollower::OnLateFrame() {
    if (_targetTransform) GetTransform().SetPosition(_targetTransform->Position() + _initialVector);
}

}  // namespace Kelmar
