#include "engine/core/Ref.h"

#include <mutex>
#include <vector>

#include "engine/core/Error.h"

namespace Engine {

constinit RefEntry RefTable[RefTableSize];

namespace {
struct FreeRefEntries {
    std::mutex Lock;
    std::vector<std::uint32_t> ReusableIndices;  // entries of destroyed objects
    std::uint32_t NextUnusedIndex = 1;           // the first entry that was never used; entry 0 is for null references
};
FreeRefEntries& FreeEntries() {
    static auto* entries = new FreeRefEntries;  // never deleted; static objects return their entries while the process exits
    return *entries;
}
}  // namespace

void ThrowNullReference() { throw NullReferenceError("a reference was used that is null or whose object was destroyed"); }
void ThrowNotRefTarget() {
    throw InvalidCastError("a reference can only refer to an engine object or another object that derives from RefTarget");
}

// Returns the index of a free entry in RefTable. Entries of destroyed objects are used again before new ones.
static std::uint32_t ReserveEntry(FreeRefEntries& freeEntries) {
    if (!freeEntries.ReusableIndices.empty()) {
        const std::uint32_t index = freeEntries.ReusableIndices.back();
        freeEntries.ReusableIndices.pop_back();
        return index;
    }
    if (freeEntries.NextUnusedIndex == RefTableSize) throw InvalidOperationError("too many objects are alive");
    return freeEntries.NextUnusedIndex++;
}

// Increases the generation of the entry and returns the new one. The generation also increases when the object is destroyed, so references
// to an earlier object no longer match. Relaxed memory order is enough, because the mutex of FreeRefEntries orders all changes.
static std::uint32_t StartNextGeneration(RefEntry& entry) {
    const std::uint32_t generation = entry.Generation.load(std::memory_order_relaxed) + 1;
    entry.Generation.store(generation, std::memory_order_relaxed);
    return generation;
}

void RefTarget::AcquireRefEntry() {
    FreeRefEntries& freeEntries = FreeEntries();
    const std::lock_guard lock(freeEntries.Lock);
    _refIndex = ReserveEntry(freeEntries);
    RefEntry& entry = RefTable[_refIndex];
    _refGeneration = StartNextGeneration(entry);
    entry.EngineObject = nullptr;  // for engine objects, the constructor of Object sets this pointer
}

void RefTarget::EndLife() noexcept {
    if (!IsAlive()) return;
    FreeRefEntries& freeEntries = FreeEntries();
    const std::lock_guard lock(freeEntries.Lock);
    RefEntry& entry = RefTable[_refIndex];
    entry.Generation.store(_refGeneration + 1, std::memory_order_relaxed);
    entry.EngineObject = nullptr;
    freeEntries.ReusableIndices.push_back(_refIndex);
}

}  // namespace Engine
