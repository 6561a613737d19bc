#include "engine/core/TypeBuilder.h"
#include "visuals/RegisterVisuals.h"
#include "visuals/materials/ColorAnimators.h"
#include "visuals/materials/DynamicMaterial.h"
#include "visuals/materials/RendererWrapper.h"
#include "visuals/materials/ShinyAnimator.h"
#include "visuals/materials/SmallVisuals.h"
#include "visuals/materials/StatePresets.h"

using Engine::RegisterType;

namespace Brindle {

static void RegisterStatePresets() {
    using namespace PluginsExternal::BrindleTogglePresets;
    RegisterType<DynamicMaterialColorPreset>();
    RegisterType<DynamicMaterialFastBlendModesPreset>();
    RegisterType<DynamicMaterialBlendModePreset>();
    RegisterType<DynamicMaterialSaturationPreset>();
    RegisterType<DynamicMaterialHuePreset>();
    RegisterType<DynamicMaterialBrightnessAdditivePreset>();
    RegisterType<DynamicMaterialBrightnessMultiplyPreset>();
    RegisterType<DynamicMaterialContrastPreset>();
}

void RegisterMaterialTypes() {
    using namespace Framework::Visuals;
    RegisterType<ComponentGraphic>();
    RegisterType<DynamicMaterial::DynamicMaterial>();
    RegisterType<DynamicMaterial::DynamicMaterialGroup>();
    RegisterType<DynamicMaterial::Animator::Shiny::ShinyAnimator>();
    RegisterType<DynamicMaterial::Animator::DynamicMaterialAnimator>();
    RegisterType<DynamicMaterial::Animator::ColorBasicAnimator>();
    RegisterType<DynamicMaterial::Animator::AlphaGroup>();
    RegisterType<AlphaMaskBasic>();
    RegisterType<ClipRotation>();
    RegisterType<ParticleSea>();
    RegisterStatePresets();
}

}  // namespace Brindle
