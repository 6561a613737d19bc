#include "engine/core/ProcessState.h"

#include <mutex>
#include <utility>
#include <vector>

#include "engine/core/Object.h"
#include "engine/scene/Loop.h"

namespace Engine {
namespace {
struct Resets {
    std::mutex Lock;
    std::vector<std::pair<void (*)(void*), void*>> List;
};
Resets& AllResets() {
    static auto* resets = new Resets;
    return *resets;
}
}  // namespace

void AddReset(void (*reset)(void*), void* state) {
    Resets& resets = AllResets();
    const std::lock_guard lock(resets.Lock);
    resets.List.emplace_back(reset, state);
}

void ResetProcessState() {
    Loop::Stop();
    Resets& resets = AllResets();
    for (;;) {  // the destructor of a state may use another one, which is then created again
        std::pair<void (*)(void*), void*> last;
        {
            const std::lock_guard lock(resets.Lock);
            if (resets.List.empty()) break;
            last = resets.List.back();
            resets.List.pop_back();
        }
        const auto [reset, state] = last;
        reset(state);
    }
    Objects::DestroyUnheldResources();
    Objects::FreeDestroyed();
}

}  // namespace Engine
