#include "engine/physics/BoxCollider.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Transform.h"

namespace Engine {

BoxCollider::BoxCollider() : _id(PhysicsWorld::Current().Colliders.NextId()) {}

void BoxCollider::Describe(TypeBuilder<BoxCollider>& type) {
    type.Base<Component>().Field<&BoxCollider::_Center>("_Center").Field<&BoxCollider::_Size>("_Size").Field<&BoxCollider::_IsTrigger>(
        "_IsTrigger");
}

Vec3 BoxCollider::WorldCenter() const { return GetTransform().PointToWorld(_Center); }
void BoxCollider::SetBox(const Bounds& box) {
    _Center = box.Center();
    _Size = box.Size();
    PhysicsWorld::Current().Colliders.MarkChanged(*this);
}

RigidBody* BoxCollider::AttachedBody() const {
    constexpr bool IncludesInactive = true;
    return GetSceneObject().FindUpwards<RigidBody>(IncludesInactive);
}

Transform& BoxCollider::HitTransform() const {
    const RigidBody* body = AttachedBody();
    return body ? body->GetTransform() : GetTransform();
}

void BoxCollider::OnEnable() { PhysicsWorld::Current().Colliders.Add(*this); }
void BoxCollider::OnDisable() { PhysicsWorld::Current().Colliders.Remove(*this); }
void BoxCollider::OnParentChanged() {  // the collider may belong to another body now
    PhysicsWorld::Current().Colliders.MarkChanged(*this);
}

void IgnoreCollisions(BoxCollider& a, BoxCollider& b) {
    if (AreCollisionsIgnored(a, b)) return;
    a._ignoredColliders.push_back(&b);
    PhysicsWorld::Current().Colliders.MarkFilterChanged(a);
}

bool AreCollisionsIgnored(const BoxCollider& a, const BoxCollider& b) {
    const auto ignores = [](const BoxCollider& collider, const BoxCollider& other) {
        for (const Ref<BoxCollider>& ignored : collider._ignoredColliders)
            if (ignored.Get() == &other) return true;
        return false;
    };
    return ignores(a, b) || ignores(b, a);
}

}  // namespace Engine
