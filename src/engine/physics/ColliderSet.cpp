#include "engine/physics/ColliderSet.h"

#include "engine/scene/Transform.h"

namespace Engine {

// Reuses a free slot, or adds a new one.
int ColliderSet::AcquireSlot() {
    if (_freeSlots.empty()) {
        _entries.emplace_back();
        return SlotCount() - 1;
    }
    const int slot = _freeSlots.back();
    _freeSlots.pop_back();
    return slot;
}

void ColliderSet::Add(BoxCollider& collider) {
    if (collider._slot >= 0) return;
    const int slot = AcquireSlot();
    collider._slot = slot;

    Entry& entry = EntryAt(slot);
    entry.collider = &collider;
    entry.object = &collider.GetSceneObject();
    entry.id = collider._id;
    entry.isTrigger = collider._IsTrigger;
    if (entry.isTrigger) _triggerSlots.push_back(slot);
    WatchPose(collider.GetTransform(), PoseWatcher::Physics);  // lets Refresh() update the entry when the collider has moved
    UpdateEntry(slot);
}

void ColliderSet::Remove(BoxCollider& collider) {
    const int slot = collider._slot;
    if (slot < 0) return;
    collider._slot = -1;

    Entry& entry = EntryAt(slot);
    if (entry.isTrigger) std::erase(_triggerSlots, slot);

    // Clear the entry, but remember whether _changedSlots contains the slot.
    const bool wasInChangedSlots = entry.isInChangedSlots;
    entry = {};
    entry.isInChangedSlots = wasInChangedSlots;

    _index.Clear(slot);
    _freeSlots.push_back(slot);
    MarkChanged(slot);
}

void ColliderSet::Refresh() {
    for (const Transform* moved : ConsumeMovedTransforms(PoseWatcher::Physics)) {
        for (Component* component : moved->GetSceneObject().Components()) {
            const auto* collider = Cast<BoxCollider>(component);
            if (collider && collider->_slot >= 0) UpdateEntry(collider->_slot);
        }
    }
}

void ColliderSet::UpdateEntry(int slot) {
    Entry& entry = EntryAt(slot);
    const BoxCollider& collider = *entry.collider;

    // After a change of the layer, the collider may touch other objects, so BodySolver has to renew its contacts.
    if (entry.layer != entry.object->Layer()) ++entry.filterVersion;
    entry.layer = entry.object->Layer();

    // Update the box. If the object is scaled to 0 along an axis, nothing can touch the box, so it is not in the index.
    const bool hasVolume = MakeBox(collider.GetTransform().LocalToWorld(), collider._Center, collider._Size, entry.box);
    entry.isFlat = !hasVolume;
    if (hasVolume)
        _index.Set(slot, BoundsOf(entry.box));
    else
        _index.Clear(slot);
    MarkChanged(slot);
}

void ColliderSet::MarkFilterChanged(const BoxCollider& collider) {
    if (collider._slot < 0) return;
    ++EntryAt(collider._slot).filterVersion;
    MarkChanged(collider._slot);
}

void ColliderSet::RecordChanges(bool enabled) {
    for (const int slot : _changedSlots) EntryAt(slot).isInChangedSlots = false;
    _changedSlots.clear();
    _recordsChanges = enabled;
}

void ColliderSet::ConsumeChangedSlots(std::vector<int>& result) {
    result.clear();
    result.swap(_changedSlots);  // swapping lets both vectors keep their capacity
    for (const int slot : result) EntryAt(slot).isInChangedSlots = false;
}

void ColliderSet::MarkChanged(int slot) {
    Entry& entry = EntryAt(slot);
    if (!_recordsChanges || entry.isInChangedSlots) return;
    entry.isInChangedSlots = true;
    _changedSlots.push_back(slot);
}

}  // namespace Engine
