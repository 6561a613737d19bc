#include "engine/physics/ColliderSet.h"

#include "engine/scene/Transform.h"

namespace Engine {

void ColliderSet::Add(BoxCollider& collider) {
    if (collider._slot >= 0) return;
    int slot = SlotCount();
    if (_freeSlots.empty()) {
        _entries.emplace_back();
    } else {
        slot = _freeSlots.back();
        _freeSlots.pop_back();
    }
    collider._slot = slot;
    Entry& entry = _entries[static_cast<std::size_t>(slot)];
    entry.collider = &collider;
    entry.object = &collider.GetSceneObject();
    entry.id = collider._id;
    entry.isTrigger = collider._IsTrigger;
    if (entry.isTrigger) _triggerSlots.push_back(slot);
    WatchPose(collider.GetTransform(), PoseWatch::Physics);
    UpdateEntry(slot);
}

void ColliderSet::Remove(BoxCollider& collider) {
    const int slot = std::exchange(collider._slot, -1);
    if (slot < 0) return;
    Entry& entry = _entries[static_cast<std::size_t>(slot)];
    if (entry.isTrigger) std::erase(_triggerSlots, slot);
    const bool isMarked = entry.isMarked;
    entry = {};
    entry.isMarked = isMarked;
    _index.Clear(slot);
    _freeSlots.push_back(slot);
    MarkChanged(slot);
}

void ColliderSet::Refresh() {
    for (const Transform* moved : ConsumeMovedTransforms(PoseWatch::Physics))
        for (Component* component : moved->GetSceneObject().Components())
            if (const auto* collider = Cast<BoxCollider>(component); collider && collider->_slot >= 0) UpdateEntry(collider->_slot);
}

void ColliderSet::UpdateEntry(int slot) {
    Entry& entry = _entries[static_cast<std::size_t>(slot)];
    const BoxCollider& collider = *entry.collider;
    if (entry.layer != entry.object->Layer()) ++entry.filterVersion;
    entry.layer = entry.object->Layer();
    entry.isFlat = !MakeBox(collider.GetTransform().LocalToWorld(), collider._Center, collider._Size, entry.box);
    if (entry.isFlat)
        _index.Clear(slot);
    else
        _index.Set(slot, BoundsOf(entry.box));
    MarkChanged(slot);
}

void ColliderSet::MarkFilterChanged(const BoxCollider& collider) {
    if (collider._slot < 0) return;
    ++_entries[static_cast<std::size_t>(collider._slot)].filterVersion;
    MarkChanged(collider._slot);
}

void ColliderSet::RecordChanges(bool enabled) {
    for (const int slot : _changedSlots) _entries[static_cast<std::size_t>(slot)].isMarked = false;
    _changedSlots.clear();
    _recordsChanges = enabled;
}

void ColliderSet::ConsumeChangedSlots(std::vector<int>& result) {
    result.clear();
    result.swap(_changedSlots);
    for (const int slot : result) _entries[static_cast<std::size_t>(slot)].isMarked = false;
}

void ColliderSet::MarkChanged(int slot) {
    Entry& entry = _entries[static_cast<std::size_t>(slot)];
    if (!_recordsChanges || entry.isMarked) return;
    entry.isMarked = true;
    _changedSlots.push_back(slot);
}

}  // namespace Engine
