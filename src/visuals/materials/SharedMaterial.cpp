#include "visuals/materials/SharedMaterial.h"

#include <bit>
#include <cstdint>

#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/render/Shader.h"

using namespace Engine;

namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core {

int ColorHash(Color color) {
    const auto bitsOf = [](float channel) { return channel == 0 ? 0 : std::bit_cast<std::int32_t>(channel); };  // -0.0 counts as 0
    const auto shiftedGreen = static_cast<std::int32_t>(static_cast<std::uint32_t>(bitsOf(color.g)) << 2);
    return bitsOf(color.r) ^ shiftedGreen ^ (bitsOf(color.b) >> 2) ^ (bitsOf(color.a) >> 1);
}

namespace {
// The numbers that stand for blend factors in the material properties.
enum BlendFactor : int { Zero = 0, One = 1, DestinationColor = 2, SourceColor = 3, SourceAlpha = 5, OneMinusSourceAlpha = 10 };
struct BlendFactors {
    int Source, Destination;
};
// The blend factors of each BlendMode. Overlay has its own shader instead.
constexpr BlendFactors FactorsByMode[] = {
    {SourceColor, Zero},                 // NoAlpha
    {SourceAlpha, OneMinusSourceAlpha},  // Alpha
    {SourceAlpha, One},                  // Additive
    {DestinationColor, Zero},            // Multiply
};
}  // namespace

void BlendModeFast::SetBlendMode(Engine::Material& material, BlendMode mode) {
    static const int sourceProperty = Shader::Property("MySrcMode"), destinationProperty = Shader::Property("MyDstMode");

    const auto index = static_cast<std::size_t>(mode);
    if (index >= std::size(FactorsByMode)) {
        Log::Error("BLEND MODE NIEJE DEFINOVANY");  // Slovak for "the blend mode is not defined"
        return;
    }
    material.Set(sourceProperty, FactorsByMode[index].Source);
    material.Set(destinationProperty, FactorsByMode[index].Destination);
}

const SharedMaterial& SharedMaterial::Instance() {
    static constinit Resettable<SharedMaterial> instance;
    return *instance;
}

SharedMaterial::SharedMaterial() {
    MATERIAL_DEFAULT_SPRITE = Engine::Material::Make(Shader::Find("Sprites/Default"));

    // The materials in ColorOperations.h are made from these shaders.
    PHOTOSHOP_BLENDMODE = Shader::Find("DynamicMaterial/PhotoshopBlendModes");
    SHADER_NO_ALPHA_ADD_COLOR_OPERATION_MASK_SHINY = Shader::Find("DynamicMaterial/ColorOperation/MaskShiny/NoAlphaAdditive");
    SHADER_MUTIPLY_COLOR_OPERATION_MASK_SHINY = Shader::Find("DynamicMaterial/ColorOperation/MaskShiny/Multiply");
    SHADER_OVERLAY_COLOR_OPERATION_MASK_SHINY = Shader::Find("DynamicMaterial/ColorOperation/MaskShiny/Overlay");
    SHADER_NO_ALPHA_ADD_COLOR_OPERATION = Shader::Find("DynamicMaterial/ColorOperation/NoAlphaAdditive");
    SHADER_MUTIPLY_COLOR_OPERATION = Shader::Find("DynamicMaterial/ColorOperation/Multiply");
    SHADER_OVERLAY_COLOR_OPERATION = Shader::Find("DynamicMaterial/ColorOperation/Overlay");

    const auto load = [](MaterialRef& material, const char* path) { material = Content::Load<Engine::Material>(path); };
    load(FILL, "Materials/Default/Fill");
    load(NO_ALPHA, "Materials/Default/NoAlpha");
    load(ALPHA, "Materials/Default/Alpha");
    load(ADDITIVE, "Materials/Default/Additive");
    load(MULTIPLY, "Materials/Default/Multiply");
    load(OVERLAY, "Materials/Default/Overlay");
    load(NO_ALPHA_TINT, "Materials/Tint/NoAlphaTint");
    load(ALPHA_TINT, "Materials/Tint/AlphaTint");
    load(ADDITIVE_TINT, "Materials/Tint/AdditiveTint");
    load(MULTIPLY_TINT, "Materials/Tint/MultiplyTint");
    load(OVERLAY_TINT, "Materials/Tint/OverlayTint");
    load(NO_ALPHA_TINT_MASK, "Materials/Tint/Mask/NoAlphaMask");
    load(ALPHA_TINT_MASK, "Materials/Tint/Mask/AlphaMask");
    load(ADDITIVE_TINT_MASK, "Materials/Tint/Mask/AdditiveMask");
    load(MULTIPLY_TINT_MASK, "Materials/Tint/Mask/MultiplyMask");
    load(OVERLAY_TINT_MASK, "Materials/Tint/Mask/OverlayMask");
}

// Returns the material for this mode from a list in the order of BlendMode. An unknown mode gets the material for Alpha.
static SharedMaterial::MaterialRef SelectByMode(BlendModeFast::BlendMode mode, const SharedMaterial::MaterialRef (&materials)[5]) {
    auto index = static_cast<std::size_t>(mode);
    if (index >= std::size(materials)) index = static_cast<std::size_t>(BlendModeFast::BlendMode::Alpha);
    return materials[index];
}
SharedMaterial::MaterialRef SharedMaterial::GetFast(BlendModeFast::BlendMode mode) const {
    return SelectByMode(mode, {NO_ALPHA, ALPHA, ADDITIVE, MULTIPLY, OVERLAY});
}
SharedMaterial::MaterialRef SharedMaterial::GetTint(BlendModeFast::BlendMode mode) const {
    return SelectByMode(mode, {NO_ALPHA_TINT, ALPHA_TINT, ADDITIVE_TINT, MULTIPLY_TINT, OVERLAY_TINT});
}
SharedMaterial::MaterialRef SharedMaterial::GetMaskTint(BlendModeFast::BlendMode mode) const {
    return SelectByMode(mode, {NO_ALPHA_TINT_MASK, ALPHA_TINT_MASK, ADDITIVE_TINT_MASK, MULTIPLY_TINT_MASK, OVERLAY_TINT_MASK});
}

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core
