#include "visuals/materials/SharedMaterial.h"

#include <bit>
#include <cstdint>

#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/render/Shader.h"

using namespace Engine;

namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core {

int ColorHash(Color color) {
    const auto bits = [](float x) { return x == 0 ? 0 : std::bit_cast<std::int32_t>(x); };
    const auto shifted = static_cast<std::int32_t>(static_cast<std::uint32_t>(bits(color.g)) << 2);
    return bits(color.r) ^ shifted ^ (bits(color.b) >> 2) ^ (bits(color.a) >> 1);
}

void BlendModeFast::SetBlendMode(Engine::Material& material, BlendMode mode) {
    static const int source = Shader::Property("MySrcMode"), target = Shader::Property("MyDstMode");
    struct Factors {
        int Source, Target;
    };
    constexpr Factors factors[] = {{3, 0}, {5, 10}, {5, 1}, {2, 0}};
    const auto index = static_cast<std::size_t>(mode);
    if (index >= std::size(factors)) return Log::Error("BLEND MODE NIEJE DEFINOVANY");
    material.Set(source, factors[index].Source);
    material.Set(target, factors[index].Target);
}

const SharedMaterial& SharedMaterial::Instance() {
    static constinit ProcessState<SharedMaterial> instance;
    return *instance;
}

SharedMaterial::SharedMaterial() {
    MATERIAL_DEFAULT_SPRITE = Engine::Material::Make(Shader::Find("Sprites/Default"));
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

// `materials` is in the order of BlendMode. Unknown modes use the material for Alpha.
static SharedMaterial::MaterialRef SelectByMode(BlendModeFast::BlendMode mode, const SharedMaterial::MaterialRef (&materials)[5]) {
    const auto index = static_cast<std::size_t>(mode);
    return materials[index < std::size(materials) ? index : static_cast<std::size_t>(BlendModeFast::BlendMode::Alpha)];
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
