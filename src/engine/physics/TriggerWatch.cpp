#include "engine/physics/TriggerWatch.h"

#include "engine/physics/Layers.h"
#include "engine/physics/RigidBody.h"

namespace Engine {

static bool DoBoxesOverlap(const Box& a, const Box& b) {
    const Vec3 noMotion(0);
    float distance;
    Vec3 normal;
    return SweepBoxes(a, noMotion, 0, b, distance, normal) == SweepResult::StartsInside;
}

void TriggerWatch::FindEntered(std::vector<Entered>& entered) {
    for (const int slot : _colliders.TriggerSlots()) {
        const ColliderSet::Entry& trigger = _colliders[slot];
        if (!trigger.isFlat && HasHook(*trigger.object, HookTriggerEntered)) FindNewOverlaps(trigger, entered);
    }
    _insidePairs.EndRound();
}

void TriggerWatch::FindNewOverlaps(const ColliderSet::Entry& trigger, std::vector<Entered>& entered) {
    const LayerMask collidingLayers = Layers::CollidingWith(trigger.object->Layer());
    const RigidBody* triggerBody = trigger.collider->AttachedBody();

    _colliders.Visit(BoundsOf(trigger.box), [&](const ColliderSet::Entry& other) {
        if (&other == &trigger || !collidingLayers.Contains(other.object->Layer())) return;
        if (!DoBoxesOverlap(trigger.box, other.box)) return;

        // Also true if neither collider has a body.
        const bool haveSameBody = triggerBody == other.collider->AttachedBody();
        if (haveSameBody || AreCollisionsIgnored(*trigger.collider, *other.collider)) return;

        // Only report colliders that were not inside in the previous step.
        const bool isNewPair = _insidePairs.Add(trigger.id, other.id);
        if (isNewPair) entered.push_back({trigger.collider, other.collider});
    });
}

}  // namespace Engine
