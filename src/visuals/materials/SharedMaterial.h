#pragma once
#include <array>

#include "engine/core/EnumName.h"
#include "engine/render/Material.h"

// Materials for 2D images. Images with just a BlendMode and a tint can share a material. For other images, each DynamicMaterial creates its
// own materials.
namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core {

int ColorHash(Engine::Color color);  // different colours may have the same hash

struct BlendModeFast {
    enum class BlendMode : int { NoAlpha = 0, Alpha = 1, Additive = 2, Multiply = 3, Overlay = 4 };
    friend std::array<Engine::EnumName, 5> EnumNames(BlendMode) {
        return {{{"NoAlpha", 0}, {"Alpha", 1}, {"Additive", 2}, {"Multiply", 3}, {"Overlay", 4}}};
    }
    // The blend modes of image editors. They are slower, because their shader reads the pixels behind the image.
    enum class _BlendMode : int {
        Darken,
        Multiply,
        ColorBurn,
        LinearBurn,
        DarkerColor,
        Lighten,
        Screen,
        ColorDodge,
        LinearDodge,
        LighterColor,
        Overlay,
        SoftLight,
        HardLight,
        VividLight,
        LinearLight,
        PinLight,
        HardMix,
        Difference,
        Exclusion,
        Subtract,
        Divide,
        Hue,
        Saturation,
        Color,
        Luminosity
    };
    friend std::array<Engine::EnumName, 25> EnumNames(_BlendMode) {
        return {{{"Darken", 0},    {"Multiply", 1},   {"ColorBurn", 2},   {"LinearBurn", 3},  {"DarkerColor", 4},
                 {"Lighten", 5},   {"Screen", 6},     {"ColorDodge", 7},  {"LinearDodge", 8}, {"LighterColor", 9},
                 {"Overlay", 10},  {"SoftLight", 11}, {"HardLight", 12},  {"VividLight", 13}, {"LinearLight", 14},
                 {"PinLight", 15}, {"HardMix", 16},   {"Difference", 17}, {"Exclusion", 18},  {"Subtract", 19},
                 {"Divide", 20},   {"Hue", 21},       {"Saturation", 22}, {"Color", 23},      {"Luminosity", 24}}};
    }
    // Sets the blend factors of the material. Logs an error for Overlay, which has its own shader instead.
    static void SetBlendMode(Engine::Material& material, BlendMode mode);
};

class SharedMaterial {
public:
    static const SharedMaterial& Instance();
    SharedMaterial();

    using MaterialRef = Engine::Ref<Engine::Material>;
    // Return the shared material for a blend mode: without a tint, with a tint, and with a tint for masked images.
    MaterialRef GetFast(BlendModeFast::BlendMode mode) const;
    MaterialRef GetTint(BlendModeFast::BlendMode mode) const;
    MaterialRef GetMaskTint(BlendModeFast::BlendMode mode) const;

    Engine::StrongRef<Engine::Material> MATERIAL_DEFAULT_SPRITE;
    Engine::Ref<Engine::Shader> PHOTOSHOP_BLENDMODE;
    Engine::Ref<Engine::Shader> SHADER_NO_ALPHA_ADD_COLOR_OPERATION_MASK_SHINY, SHADER_MUTIPLY_COLOR_OPERATION_MASK_SHINY,
        SHADER_OVERLAY_COLOR_OPERATION_MASK_SHINY;
    Engine::Ref<Engine::Shader> SHADER_NO_ALPHA_ADD_COLOR_OPERATION, SHADER_MUTIPLY_COLOR_OPERATION, SHADER_OVERLAY_COLOR_OPERATION;
    MaterialRef FILL, NO_ALPHA, ALPHA, ADDITIVE, MULTIPLY, OVERLAY;
    MaterialRef NO_ALPHA_TINT, ALPHA_TINT, ADDITIVE_TINT, MULTIPLY_TINT, OVERLAY_TINT;
    MaterialRef NO_ALPHA_TINT_MASK, ALPHA_TINT_MASK, ADDITIVE_TINT_MASK, MULTIPLY_TINT_MASK, OVERLAY_TINT_MASK;
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core
