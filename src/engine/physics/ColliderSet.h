#pragma once
#include <cstdint>
#include <vector>

#include "engine/core/Type.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/BoxIndex.h"
#include "engine/physics/BoxSweep.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

bool HasHook(const SceneObject& object, Hook hook);  // any of its components

// The colliders that take part at the moment, by slot, with their world boxes as of the last Refresh.
class ColliderSet {
public:
    struct Entry {
        Box box;
        BoxCollider* collider = nullptr;  // none: a free slot
        const SceneObject* object = nullptr;
        std::uint64_t number = 0;
        unsigned contacts = 0;  // raised whenever it may touch others than before
        int layer = 0;          // as of the last Refresh
        bool isTrigger = false;
        bool isFlat = false;  // no extent along an axis: met by nothing
        bool isReported = false;

        bool IsSolid() const { return collider && !isTrigger && !isFlat; }
    };

    std::uint64_t NextNumber() { return ++_lastNumber; }
    void Add(BoxCollider& collider);
    void Remove(BoxCollider& collider);
    void Refresh();  // takes over what moved since the last call

    int SlotCount() const { return static_cast<int>(_entries.size()); }
    const Entry& operator[](int slot) const { return _entries[static_cast<std::size_t>(slot)]; }
    const Entry* Find(const BoxCollider& collider) const { return collider._slot < 0 ? nullptr : &(*this)[collider._slot]; }
    static std::uint64_t NumberOf(const BoxCollider& collider) { return collider._number; }
    int SlotOf(const Entry& entry) const { return static_cast<int>(&entry - _entries.data()); }
    const std::vector<int>& Triggers() const { return _triggers; }

    // visit(entry) for each that may meet the bounds.
    template <class F> void Visit(const Bounds& bounds, F&& visit) const {
        _index.Visit(bounds, [&](int slot) { visit((*this)[slot]); });
    }

    // The slots that were filled, freed or moved since they were last taken. Kept only while bodies fall.
    void KeepChanges(bool keep);
    void TakeChanges(std::vector<int>& into);
    void Report(int slot);
    void Report(const BoxCollider& collider) {
        if (collider._slot >= 0) Report(collider._slot);
    }
    void ReportContacts(const BoxCollider& collider);  // it may touch others than before

private:
    void Place(int slot);

    std::vector<Entry> _entries;
    std::vector<int> _free, _triggers, _changes;
    BoxIndex _index;
    std::uint64_t _lastNumber = 0;
    bool _keepsChanges = false;
};

}  // namespace Engine
