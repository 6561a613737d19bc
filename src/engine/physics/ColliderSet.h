#pragma once
#include <cstdint>
#include <vector>

#include "engine/core/Type.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/BoxIndex.h"
#include "engine/physics/BoxSweep.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

bool HasHook(const SceneObject& object, Hook hook);  // returns true if a component of the object overrides the hook

// All active and enabled colliders and their boxes in world space. Call Refresh() before you use the boxes, because colliders may have
// moved. The slot of a collider is its index in this set, which stays the same until the collider is removed.
class ColliderSet {
public:
    struct Entry {
        Box box;
        BoxCollider* collider = nullptr;  // null if the slot is free
        const SceneObject* object = nullptr;
        std::uint64_t id = 0;
        unsigned filterVersion = 0;  // increases when the layer or the ignored colliders change, so that BodySolver renews the contacts
        int layer = 0;               // the layer of the object at the last update
        bool isTrigger = false;
        bool isFlat = false;  // true if the object is scaled to 0 along an axis, so that nothing can touch the box
        bool isInChangedSlots = false;

        bool IsSolid() const { return collider && !isTrigger && !isFlat; }
    };

    std::uint64_t NextId() { return ++_lastId; }
    void Add(BoxCollider& collider);
    void Remove(BoxCollider& collider);
    void Refresh();  // updates the colliders that have moved or changed their layer since the last call

    int SlotCount() const { return static_cast<int>(_entries.size()); }
    const Entry& operator[](int slot) const { return _entries[static_cast<std::size_t>(slot)]; }
    static std::uint64_t IdOf(const BoxCollider& collider) { return collider._id; }
    int SlotOf(const Entry& entry) const { return static_cast<int>(&entry - _entries.data()); }
    const std::vector<int>& TriggerSlots() const { return _triggerSlots; }

    // Calls visit(entry) for each collider whose bounds overlap `bounds` in x and y.
    template <class F> void Visit(const Bounds& bounds, F&& visit) const {
        _index.Visit(bounds, [&](int slot) { visit((*this)[slot]); });
    }

    // The set can record the slots whose colliders were added, removed or changed. BodySolver enables this while there are dynamic bodies.
    void RecordChanges(bool enabled);
    void ConsumeChangedSlots(std::vector<int>& result);  // moves the recorded slots to `result`
    void MarkChanged(int slot);
    void MarkChanged(const BoxCollider& collider) {
        if (collider._slot >= 0) MarkChanged(collider._slot);
    }
    void MarkFilterChanged(const BoxCollider& collider);  // must be called after a change of the colliders that this one ignores

private:
    Entry& EntryAt(int slot) { return _entries[static_cast<std::size_t>(slot)]; }
    int AcquireSlot();
    void UpdateEntry(int slot);

    std::vector<Entry> _entries;
    std::vector<int> _freeSlots, _triggerSlots, _changedSlots;
    BoxIndex _index;
    std::uint64_t _lastId = 0;
    bool _recordsChanges = false;
};

}  // namespace Engine
