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

// Merges the scenery of a new level into few meshes, except for objects that move. Batch() begins in the next frame, when the switchers
// have instantiated their templates, and merges one section per frame.
//
// LevelBuilder does not use it yet, because it saves no time: a level needs 63 instead of 65 draw calls (scripts/bench
// --benchmark_filter=scenery). It will help when sections contain more objects with the same material.
struct Batcher {
    using Switcher = Engine::Ref<Definitions::World::Skin::GameWorldTemplateSwitcher>;
    static void Batch(std::vector<Switcher> rends, Engine::SceneObject& parent);
    static void BatchNow(const std::vector<Switcher>& rends, Engine::SceneObject& parent);  // adds the meshes as children of parent
};

}  // namespace Kelmar
