#pragma once
#include <vector>

#include "engine/core/Ref.h"

namespace Engine {
class SceneObject;
}
namespace Kelmar::Definitions::World::Skin {
class GameWorldTemplateSwitcher;
}

namespace Kelmar {

// Merges a new level's scenery into few meshes: a frame after the call, when the switchers have placed their looks, and one section a
// frame. What moves stays as it is. The level builder leaves it out: a level needs 63 draws instead of 65 and no less time
// (scripts/bench --benchmark_filter=scenery). It would pay once sections repeat more pieces of one material.
struct Batcher {
    using Switcher = Engine::Ref<Definitions::World::Skin::GameWorldTemplateSwitcher>;
    static void Batch(std::vector<Switcher> rends, Engine::SceneObject& parent);
    static void BatchNow(const std::vector<Switcher>& rends, Engine::SceneObject& parent);  // in one go, below the parent
};

}  // namespace Kelmar
