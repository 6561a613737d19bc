#include "game/utils/PhysicsUtils.h"

#include "engine/core/Random.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Kelmar::Physics {

void RigidbodyForcePreset::Describe(TypeBuilder<RigidbodyForcePreset>& type) {
    type.Field<&RigidbodyForcePreset::Target>("Target")
        .Field<&RigidbodyForcePreset::XMin>("XMin")
        .Field<&RigidbodyForcePreset::XMax>("XMax")
        .Field<&RigidbodyForcePreset::YMin>("YMin")
        .Field<&RigidbodyForcePreset::YMax>("YMax")
        .Field<&RigidbodyForcePreset::ZMin>("ZMin")
        .Field<&RigidbodyForcePreset::ZMax>("ZMax")
        .Field<&RigidbodyForcePreset::IsWorldSpace>("IsWorldSpace");
}

void RigidbodyForcePreset::Apply() const {
    if (!Target) return;
    const float x = GlobalRandom().Range(XMin, XMax);
    const float y = GlobalRandom().Range(YMin, YMax);
    const float z = GlobalRandom().Range(ZMin, ZMax);
    Target->ApplyForce({x, y, z}, IsWorldSpace);
}

void DontCollideWith::Describe(TypeBuilder<DontCollideWith>& type) {
    type.Base<Component>().Field<&DontCollideWith::_Self>("_Self").Field<&DontCollideWith::_Other>("_Other");
}
void DontCollideWith::OnStart() {
    if (!_Self) _Self = Get<BoxCollider>();
    if (_Self && _Other) IgnoreCollisions(*_Self, *_Other);
}

void DontCollideWithMulti::Describe(TypeBuilder<DontCollideWithMulti>& type) {
    type.Base<Component>().Field<&DontCollideWithMulti::_Self>("_Self").Field<&DontCollideWithMulti::_Others>("_Others");
}
void DontCollideWithMulti::OnStart() {
    if (!_Self) _Self = Get<BoxCollider>();
    for (const Ref<BoxCollider>& other : _Others)
        if (_Self && other) IgnoreCollisions(*_Self, *other);
}

}  // namespace Kelmar::Physics
