#include "engine/render/FrameEffects.h"

#include <vector>

#include "engine/core/Resettable.h"

namespace Engine {
namespace {

std::vector<FrameEffect*>& Effects() {
    static constinit Resettable<std::vector<FrameEffect*>> state;
    return *state;
}

}  // namespace

void AddFrameEffect(FrameEffect& effect) { Effects().push_back(&effect); }
void RemoveFrameEffect(FrameEffect& effect) { std::erase(Effects(), &effect); }

void AdvanceFrameEffects(float scaledDelta, float unscaledDelta) {
    for (FrameEffect* effect : Effects()) effect->Advance(scaledDelta, unscaledDelta);
}

}  // namespace Engine
