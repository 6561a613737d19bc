#include "engine/physics/ColliderSet.h"

#include "engine/scene/Transform.h"

namespace Engine {

void ColliderSet::Add(BoxCollider& collider) {
    if (collider._slot >= 0) return;
    int slot = SlotCount();
    if (_free.empty()) {
        _entries.emplace_back();
    } else {
        slot = _free.back();
        _free.pop_back();
    }
    collider._slot = slot;
    Entry& entry = _entries[static_cast<std::size_t>(slot)];
    entry.collider = &collider;
    entry.object = &collider.GetSceneObject();
    entry.number = collider._number;
    entry.isTrigger = collider._IsTrigger;
    if (entry.isTrigger) _triggers.push_back(slot);
    Watch(collider.GetTransform(), PoseWatch::Physics);
    Place(slot);
}

void ColliderSet::Remove(BoxCollider& collider) {
    const int slot = std::exchange(collider._slot, -1);
    if (slot < 0) return;
    Entry& entry = _entries[static_cast<std::size_t>(slot)];
    if (entry.isTrigger) std::erase(_triggers, slot);
    const bool isReported = entry.isReported;
    entry = {};
    entry.isReported = isReported;
    _index.Clear(slot);
    _free.push_back(slot);
    Report(slot);
}

void ColliderSet::Refresh() {
    for (const Transform* moved : TakeMoved(PoseWatch::Physics))
        for (Component* component : moved->GetSceneObject().Components())
            if (const auto* collider = Cast<BoxCollider>(component); collider && collider->_slot >= 0) Place(collider->_slot);
}

void ColliderSet::Place(int slot) {
    Entry& entry = _entries[static_cast<std::size_t>(slot)];
    const BoxCollider& collider = *entry.collider;
    if (entry.layer != entry.object->Layer()) ++entry.contacts;
    entry.layer = entry.object->Layer();
    entry.isFlat = !MakeBox(collider.GetTransform().LocalToWorld(), collider._Center, collider._Size, entry.box);
    if (entry.isFlat)
        _index.Clear(slot);
    else
        _index.Set(slot, BoundsOf(entry.box));
    Report(slot);
}

void ColliderSet::ReportContacts(const BoxCollider& collider) {
    if (collider._slot < 0) return;
    ++_entries[static_cast<std::size_t>(collider._slot)].contacts;
    Report(collider._slot);
}

void ColliderSet::KeepChanges(bool keep) {
    for (const int slot : _changes) _entries[static_cast<std::size_t>(slot)].isReported = false;
    _changes.clear();
    _keepsChanges = keep;
}

void ColliderSet::TakeChanges(std::vector<int>& into) {
    into.clear();
    into.swap(_changes);
    for (const int slot : into) _entries[static_cast<std::size_t>(slot)].isReported = false;
}

void ColliderSet::Report(int slot) {
    Entry& entry = _entries[static_cast<std::size_t>(slot)];
    if (!_keepsChanges || entry.isReported) return;
    entry.isReported = true;
    _changes.push_back(slot);
}

}  // namespace Engine
