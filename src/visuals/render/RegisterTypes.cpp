#include "engine/core/Type.h"
#include "visuals/RegisterVisuals.h"
#include "visuals/render/MergedMesh.h"
#include "visuals/render/MeshMerger.h"
#include "visuals/render/MeshModifications.h"

using Engine::RegisterType;

namespace Brindle {

void RegisterRenderTypes() {
    using namespace Orvik::Render;
    RegisterType<MeshMerge::RendererSettings>();
    RegisterType<MeshMerge::MaterialRendererSettings>();
    RegisterType<MeshMerge::MeshMerger>();
    RegisterType<MeshModification::MeshModificationWrapper>();
    RegisterType<MergedMesh>();
}

}  // namespace Brindle
