#include "engine/core/Ref.h"

#include <mutex>
#include <vector>

#include "engine/core/Error.h"

namespace Engine {

constinit Life Lives[MaxLives];

namespace {
struct FreeLives {
    std::mutex Lock;
    std::vector<std::uint32_t> Slots;
    std::uint32_t Unused = 1;  // never used so far; 0 is "none"
};
FreeLives& Free() {
    static auto* lives = new FreeLives;  // lives end during the process's last steps too
    return *lives;
}
}  // namespace

void ThrowNullReference() { throw NullReferenceError("a reference to an object that is none or destroyed was used"); }
void ThrowNotLiving() { throw InvalidCastError("a reference needs an engine object or one that derives from Living"); }

void Living::BeginLife() {
    FreeLives& free = Free();
    const std::lock_guard lock(free.Lock);
    if (free.Slots.empty()) {
        if (free.Unused == MaxLives) throw InvalidOperationError("too many objects are alive");
        _slot = free.Unused++;
    } else {
        _slot = free.Slots.back();
        free.Slots.pop_back();
    }
    // A generation is odd while the life lasts, so that a zeroed handle never fits.
    _generation = Lives[_slot].Generation.load(std::memory_order_relaxed) + 1;
    Lives[_slot].Generation.store(_generation, std::memory_order_relaxed);
    Lives[_slot].Owner = nullptr;
}

void Living::EndLife() noexcept {
    if (!IsAlive()) return;
    FreeLives& free = Free();
    const std::lock_guard lock(free.Lock);
    Lives[_slot].Generation.store(_generation + 1, std::memory_order_relaxed);
    Lives[_slot].Owner = nullptr;
    free.Slots.push_back(_slot);
}

}  // namespace Engine
