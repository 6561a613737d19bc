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
    constexpr unsigned GroundLayer = 11, PlatformLayer = 12;
    layerMask = {1u << GroundLayer | 1u << PlatformLayer};
    // If the player switches shadows off later, ShadowSettings activates the disc again.
    if (Data::SaveData::AppData().ShadowsOn()) GetSceneObject().SetActive(false);
}
void BlobShadow::OnFrame() {
    constexpr Vec3 Down{0, -1, 0}, GroundOffset{0, 0.05f, 0};
    constexpr float RayStartHeight = 1, RayLength = 1e4f, VanishingDistance = 10;
    if (!render || !character) return;

    // Find the ground below the character.
    RaycastHit hit;
    const Vec3 rayStart = character->Position() + Vec3(0, RayStartHeight, 0);
    const int hitCount = PhysicsOf(GetSceneObject().GetScene()).CastRay(rayStart, Down, RayLength, layerMask, {&hit, 1});
    const bool isAboveGround = hitCount > 0;
    render->SetEnabled(isAboveGround);
    if (!isAboveGround) return;

    // Lay the disc on the ground. The disc has its full size below a standing character, and shrinks to 0 at VanishingDistance.
    const float scale = Math::InverseLerp(VanishingDistance, RayStartHeight, hit.Distance);
    Transform& disc = GetTransform();
    disc.SetPosition(hit.Point + GroundOffset);
    disc.SetLocalScale(Vec3(scale));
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
