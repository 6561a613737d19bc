#include "engine/core/TypeBuilder.h"
#include "game/RegisterGame.h"
#include "game/playback/render/LiveOffscreenRenderer.h"
#include "game/playback/render/ShadersPrewarmer.h"
#include "game/playback/render/SkinnedMeshFixer.h"

using namespace Engine;

namespace Kelmar {

void RegisterLevelRenderTypes() {
    RegisterType<LiveOffscreenRenderer>();
    RegisterType<ShaderVariantCollection>();
    RegisterType<ShadersPrewarmer>();
    RegisterType<Assets::Scripts::Utils::SkinnedMeshFixer>();
}

}  // namespace Kelmar
