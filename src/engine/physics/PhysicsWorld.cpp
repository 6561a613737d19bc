#include "engine/physics/PhysicsWorld.h"

#include "engine/core/ProcessState.h"
#include "engine/scene/Stage.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

bool IsThere(const Ref<BoxCollider>& collider) { return collider && collider->IsActiveAndEnabled(); }

// Calls one hook on the object's components; a call may change them.
template <class Call> void CallEach(const SceneObject& object, Hook hook, Call call) {
    std::vector<Ref<Component>> listeners;
    for (Component* component : object.Components())
        if (component->GetType().Data().Hooks & hook) listeners.emplace_back(component);
    for (const Ref<Component>& listener : listeners)
        if (listener) call(*listener);
}

void CallEntered(const TriggerWatch::Entered& entered) {
    if (!IsThere(entered.Trigger)) return;
    CallEach(entered.Trigger->GetSceneObject(), HookTriggerEntered, [&](Component& listener) {
        if (IsThere(entered.Trigger) && IsThere(entered.Other)) Stage::TriggerEntered(listener, *entered.Other);
    });
}

void CallBegan(const Ref<BoxCollider>& own, const Ref<BoxCollider>& other, Vec3 point) {
    if (!IsThere(own)) return;
    CallEach(own->HitTransform().GetSceneObject(), HookCollisionBegan, [&](Component& listener) {
        if (IsThere(own) && IsThere(other)) Stage::CollisionBegan(listener, {*own, *other, point});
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
    world.Begun.clear();
    world.Entered.clear();
    world.Bodies.Step(delta, world.Begun);
    world.Colliders.Refresh();
    world.Triggers.FindEntered(world.Entered);
    // The hooks may switch colliders off and wake bodies; the lists change only here.
    for (const TriggerWatch::Entered& entered : world.Entered) CallEntered(entered);
    for (const BodySolver::Begun& begun : world.Begun) {
        CallBegan(begun.First, begun.Second, begun.Point);
        CallBegan(begun.Second, begun.First, begun.Point);
    }
}

}  // namespace Engine
