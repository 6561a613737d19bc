#include "engine/physics/TriggerWatch.h"

#include "engine/physics/Layers.h"
#include "engine/physics/RigidBody.h"

namespace Engine {

void TriggerWatch::FindEntered(std::vector<Entered>& entered) {
    for (const int slot : _colliders.TriggerSlots()) {
        const ColliderSet::Entry& trigger = _colliders[slot];
        if (!trigger.isFlat && HasHook(*trigger.object, HookTriggerEntered)) FindInside(trigger, entered);
    }
    _inside.EndRound();
}

void TriggerWatch::FindInside(const ColliderSet::Entry& trigger, std::vector<Entered>& entered) {
    const LayerMask collidingLayers = Layers::CollidingWith(trigger.object->Layer());
    const RigidBody* body = trigger.collider->AttachedBody();
    _colliders.Visit(BoundsOf(trigger.box), [&](const ColliderSet::Entry& other) {
        if (&other == &trigger || !collidingLayers.Contains(other.object->Layer())) return;
        float distance;
        Vec3 normal;
        if (SweepBoxes(trigger.box, Vec3(0), 0, other.box, distance, normal) != SweepResult::StartsInside) return;
        const RigidBody* otherBody = other.collider->AttachedBody();
        if (body == otherBody || AreCollisionsIgnored(*trigger.collider, *other.collider))
            return;  // also if both bodies are null: neither moves
        if (_inside.Add(trigger.id, other.id)) entered.push_back({trigger.collider, other.collider});
    });
}

}  // namespace Engine
