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

// Merges static scenery into a few meshes, to save draw calls. Batch() waits one frame until the switchers have instantiated their
// templates, and then merges one section per frame.
//
// LevelBuilder does not use the Batcher yet.
struct Batcher {
    using Switcher = Engine::Ref<Definitions::World::Skin::GameWorldTemplateSwitcher>;
    static void Batch(std::vector<Switcher> switchers, Engine::SceneObject& parent);
    static void BatchNow(const std::vector<Switcher>& switchers, Engine::SceneObject& parent);  // adds the meshes as children of parent
};

}  // namespace Kelmar
