#include "engine/core/Ref.h"

#include <mutex>
#include <vector>

#include "engine/core/Error.h"

namespace Engine {

constinit RefEntry RefTable[RefTableSize];

namespace {
struct FreeLives {
    std::mutex Lock;
    std::vector<std::uint32_t> Slots;
    std::uint32_t NextUnused = 1;  // the first entry that was never used; entry 0 is for null references
};
FreeLives& Free() {
    static auto* lives = new FreeLives;  // never deleted, because static objects end their lives while the process exits
    return *lives;
}
}  // namespace

void ThrowNullReference() { throw NullReferenceError("a reference was used that is null or whose object was destroyed"); }
void ThrowNotRefTarget() {
    throw InvalidCastError("a reference can only refer to an engine object or another object that derives from Living");
}

void RefTarget::BeginLife() {
    FreeLives& free = Free();
    const std::lock_guard lock(free.Lock);
    if (free.Slots.empty()) {
        if (free.NextUnused == RefTableSize) throw InvalidOperationError("too many objects are alive");
        _slot = free.NextUnused++;
    } else {
        _slot = free.Slots.back();
        free.Slots.pop_back();
    }
    // The generation is odd while the object lives, and even afterwards.
    _generation = RefTable[_slot].Generation.load(std::memory_order_relaxed) + 1;
    RefTable[_slot].Generation.store(_generation, std::memory_order_relaxed);
    RefTable[_slot].Owner = nullptr;
}

void RefTarget::EndLife() noexcept {
    if (!IsAlive()) return;
    FreeLives& free = Free();
    const std::lock_guard lock(free.Lock);
    RefTable[_slot].Generation.store(_generation + 1, std::memory_order_relaxed);
    RefTable[_slot].Owner = nullptr;
    free.Slots.push_back(_slot);
}

}  // namespace Engine
