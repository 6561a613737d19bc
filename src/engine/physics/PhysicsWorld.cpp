#include "engine/physics/PhysicsWorld.h"

#include "engine/core/ProcessState.h"
#include "engine/scene/SceneInternals.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

bool IsActive(const Ref<BoxCollider>& collider) { return collider && collider->IsActiveAndEnabled(); }

// Calls `call` for each component that overrides the hook. The list is copied, as a call may add or remove components.
template <class Call> void ForEachListener(const SceneObject& object, Hook hook, Call call) {
    std::vector<Ref<Component>> listeners;
    for (Component* component : object.Components())
        if (component->GetType().Data().Hooks & hook) listeners.emplace_back(component);
    for (const Ref<Component>& listener : listeners)
        if (listener) call(*listener);
}

void CallTriggerEntered(const TriggerWatch::Entered& entered) {
    if (!IsActive(entered.Trigger)) return;
    ForEachListener(entered.Trigger->GetSceneObject(), HookTriggerEntered, [&](Component& listener) {
        if (IsActive(entered.Trigger) && IsActive(entered.Other)) SceneInternals::CallOnTriggerEntered(listener, *entered.Other);
    });
}

void CallCollisionBegan(const Ref<BoxCollider>& own, const Ref<BoxCollider>& other, Vec3 point) {
    if (!IsActive(own)) return;
    ForEachListener(own->HitTransform().GetSceneObject(), HookCollisionBegan, [&](Component& listener) {
        if (IsActive(own) && IsActive(other)) SceneInternals::CallOnCollisionBegan(listener, {*own, *other, point});
    });
}

}  // namespace

bool HasHook(const SceneObject& object, Hook hook) {
    return std::any_of(object.Components().begin(), object.Components().end(),
                       [&](const Component* component) { return (component->GetType().Data().Hooks & hook) != 0; });
}

PhysicsWorld& PhysicsWorld::Current() {
    static constinit ProcessState<PhysicsWorld> world;
    return *world;
}

void PhysicsWorld::Step(float delta, float) {
    if (!(delta > 0)) return;
    PhysicsWorld& world = Current();
    world.Collisions.clear();
    world.Entered.clear();
    world.Bodies.Step(delta, world.Collisions);
    world.Colliders.Refresh();
    world.Triggers.FindEntered(world.Entered);
    // The hooks may change colliders and bodies, but not these two lists.
    for (const TriggerWatch::Entered& entered : world.Entered) CallTriggerEntered(entered);
    for (const BodySolver::NewCollision& collision : world.Collisions) {
        CallCollisionBegan(collision.First, collision.Second, collision.Point);
        CallCollisionBegan(collision.Second, collision.First, collision.Point);
    }
}

}  // namespace Engine
