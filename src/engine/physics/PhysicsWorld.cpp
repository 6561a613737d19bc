#include "engine/physics/PhysicsWorld.h"

#include "engine/core/Resettable.h"
#include "engine/scene/SceneInternals.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

bool IsActive(const Ref<BoxCollider>& collider) { return collider && collider->IsActiveAndEnabled(); }

bool Overrides(const Component& component, Hook hook) { return (component.GetType().Data().Hooks & hook) != 0; }

// Calls callHook(component) for each component that overrides the hook. The hooks may add or remove components of the object.
template <class Call> void ForEachListener(const SceneObject& object, Hook hook, Call callHook) {
    std::vector<Ref<Component>> listeners;
    for (Component* component : object.Components())
        if (Overrides(*component, hook)) listeners.emplace_back(component);
    for (const Ref<Component>& listener : listeners)
        if (listener) callHook(*listener);
}

// A hook may deactivate the colliders, so the state of both is checked before each call.
void CallTriggerEntered(const Ref<BoxCollider>& trigger, const Ref<BoxCollider>& other) {
    if (!IsActive(trigger)) return;
    ForEachListener(trigger->GetSceneObject(), HookTriggerEntered, [&](Component& listener) {
        if (IsActive(trigger) && IsActive(other)) SceneInternals::CallOnTriggerEntered(listener, *other);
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
    for (const Component* component : object.Components())
        if (Overrides(*component, hook)) return true;
    return false;
}

PhysicsWorld& PhysicsWorld::Current() {
    static constinit Resettable<PhysicsWorld> world;
    return *world;
}

void PhysicsWorld::Step(float delta, float /*unscaledDelta*/) {
    const bool isRunning = delta > 0;
    if (!isRunning) return;
    PhysicsWorld& world = Current();

    // Move the bodies, then find the colliders that have entered a trigger.
    world.Collisions.clear();
    world.Bodies.Step(delta, world.Collisions);
    world.Colliders.Refresh();
    world.EnteredTriggers.clear();
    world.Triggers.FindEntered(world.EnteredTriggers);

    // The hooks are called at the end, because they may change colliders and bodies.
    for (const auto& [trigger, other] : world.EnteredTriggers) CallTriggerEntered(trigger, other);
    for (const BodySolver::NewCollision& collision : world.Collisions) {
        CallCollisionBegan(collision.First, collision.Second, collision.Point);
        CallCollisionBegan(collision.Second, collision.First, collision.Point);
    }
}

}  // namespace Engine
