#include "engine/core/Resettable.h"

#include <mutex>
#include <optional>
#include <vector>

#include "engine/core/Object.h"
#include "engine/scene/Loop.h"

namespace Engine {
namespace {
struct ResetCallback {
    void (*Function)(void* state);
    void* State;
};
struct PendingResets {
    std::mutex Lock;
    std::vector<ResetCallback> Callbacks;
};
PendingResets& Resets() {
    static auto* resets = new PendingResets;
    return *resets;
}
}  // namespace

void AddReset(void (*reset)(void*), void* state) {
    PendingResets& resets = Resets();
    const std::lock_guard lock(resets.Lock);
    resets.Callbacks.push_back({reset, state});
}

// Returns nullopt if there are no more callbacks.
static std::optional<ResetCallback> RemoveLatestCallback() {
    PendingResets& resets = Resets();
    const std::lock_guard lock(resets.Lock);
    if (resets.Callbacks.empty()) return {};
    const ResetCallback latest = resets.Callbacks.back();
    resets.Callbacks.pop_back();
    return latest;
}

void ResetStaticState() {
    Loop::Stop();

    // Destroy the global states, the latest one first. A destructor may create further states, which are destroyed, too.
    while (const std::optional<ResetCallback> callback = RemoveLatestCallback()) callback->Function(callback->State);

    Objects::DestroyUnusedResources();
    Objects::FreeDestroyed();
}

}  // namespace Engine
