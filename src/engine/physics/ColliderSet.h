#pragma once
#include <cstdint>
#include <vector>

#include "engine/core/Type.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/BoxIndex.h"
#include "engine/physics/BoxSweep.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

bool HasHook(const SceneObject& object, Hook hook);  // whether any of its components overrides the hook

// All active colliders, with their boxes in world space, which Refresh() updates. While a collider is active, its index (its slot) does not
// change.
class ColliderSet {
public:
    struct Entry {
        Box box;
        BoxCollider* collider = nullptr;  // null if the slot is free
        const SceneObject* object = nullptr;
        std::uint64_t id = 0;
        unsigned filterVersion = 0;  // incremented when the set of colliders that may touch this one has changed
        int layer = 0;               // the layer of the object at the last Refresh()
        bool isTrigger = false;
        bool isFlat = false;    // scaled to 0 along an axis, so nothing can touch the box
        bool isMarked = false;  // is in _changedSlots

        bool IsSolid() const { return collider && !isTrigger && !isFlat; }
    };

    std::uint64_t NextId() { return ++_lastId; }
    void Add(BoxCollider& collider);
    void Remove(BoxCollider& collider);
    void Refresh();  // updates the colliders that have moved since the last call

    int SlotCount() const { return static_cast<int>(_entries.size()); }
    const Entry& operator[](int slot) const { return _entries[static_cast<std::size_t>(slot)]; }
    const Entry* Find(const BoxCollider& collider) const { return collider._slot < 0 ? nullptr : &(*this)[collider._slot]; }
    static std::uint64_t IdOf(const BoxCollider& collider) { return collider._id; }
    int SlotOf(const Entry& entry) const { return static_cast<int>(&entry - _entries.data()); }
    const std::vector<int>& TriggerSlots() const { return _triggerSlots; }

    // Calls visit(entry) for each collider whose bounds overlap `bounds` in x and y.
    template <class F> void Visit(const Bounds& bounds, F&& visit) const {
        _index.Visit(bounds, [&](int slot) { visit((*this)[slot]); });
    }

    // The set can record which slots were filled, freed or changed. Only BodySolver needs this, while there are dynamic bodies.
    void RecordChanges(bool enabled);
    void ConsumeChangedSlots(std::vector<int>& result);
    void MarkChanged(int slot);
    void MarkChanged(const BoxCollider& collider) {
        if (collider._slot >= 0) MarkChanged(collider._slot);
    }
    void MarkFilterChanged(const BoxCollider& collider);  // call when the set of colliders that may touch it has changed

private:
    void UpdateEntry(int slot);

    std::vector<Entry> _entries;
    std::vector<int> _freeSlots, _triggerSlots, _changedSlots;
    BoxIndex _index;
    std::uint64_t _lastId = 0;
    bool _recordsChanges = false;
};

}  // namespace Engine
