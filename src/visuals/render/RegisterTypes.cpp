#include "engine/core/TypeBuilder.h"
#include "engine/scene/Loop.h"
#include "visuals/RegisterVisuals.h"
#include "visuals/render/MergedMesh.h"
#include "visuals/render/MeshMerger.h"
#include "visuals/render/MeshModifications.h"
#include "visuals/render/Noise.h"
#include "visuals/render/PaintAnim.h"

using Engine::RegisterType;

namespace Brindle {

void RegisterRenderTypes() {
    using namespace Orvik;
    using namespace Orvik::Render;
    RegisterType<MeshMerge::RendererSettings>();
    RegisterType<MeshMerge::MaterialRendererSettings>();
    RegisterType<MeshMerge::MeshMerger>();
    RegisterType<MeshModification::MeshModificationWrapper>();
    RegisterType<MergedMesh>();
    RegisterType<PaintMaterialsManager>();
    RegisterType<BasePaintAnim>();
    RegisterType<PaintAnim>();
    RegisterType<LinkedPaintAnim>();
    RegisterType<UIColorizedEffect>();
    RegisterType<NoiseGen::ABaseNoiseSettings>();
    RegisterType<NoiseGen::SimpleNoiseSettings>();
    RegisterType<NoiseGen::RigidNoiseSettings>();
    RegisterType<NoiseGen::NoiseLayer>();
    Engine::Loop::AddBeforeScenes(MeshModification::CachedMeshModifications::ClearOnDomainReload);
}

}  // namespace Brindle
