#pragma once
#include <array>

#include "engine/core/EnumName.h"
#include "engine/render/Material.h"

// The looks of 2D pictures. Those that only blend, or only tint, are shared, so that many pictures are one draw; whoever changes colours
// further has a material of its own, made from one of the shaders here.
namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core {

// Equal colours share it, a few different ones do too: good for a first look, never for "has it changed".
int ColorHash(Engine::Color color);

struct BlendModeFast {
    enum class BlendMode : int { NoAlpha = 0, Alpha = 1, Additive = 2, Multiply = 3, Overlay = 4 };
    friend std::array<Engine::EnumName, 5> EnumNames(BlendMode) {
        return {{{"NoAlpha", 0}, {"Alpha", 1}, {"Additive", 2}, {"Multiply", 3}, {"Overlay", 4}}};
    }
    enum class _BlendMode : int {  // layer styles: they read the picture behind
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
    static void SetBlendMode(Engine::Material& material,
                             BlendMode mode);  // NoAlpha, Alpha, Additive or Multiply; others: an error is logged
};

class SharedMaterial {  // made at first use, kept as long as the process state
public:
    static const SharedMaterial& Instance();
    SharedMaterial();

    using Look = Engine::Ref<Engine::Material>;
    Look GetFast(BlendModeFast::BlendMode mode) const;
    Look GetTint(BlendModeFast::BlendMode mode) const;
    Look GetMaskTint(BlendModeFast::BlendMode mode) const;

    Engine::Held<Engine::Material> MATERIAL_DEFAULT_SPRITE;
    Engine::Ref<Engine::Shader> PHOTOSHOP_BLENDMODE;
    Engine::Ref<Engine::Shader> SHADER_NO_ALPHA_ADD_COLOR_OPERATION_MASK_SHINY, SHADER_MUTIPLY_COLOR_OPERATION_MASK_SHINY,
        SHADER_OVERLAY_COLOR_OPERATION_MASK_SHINY;
    Engine::Ref<Engine::Shader> SHADER_NO_ALPHA_ADD_COLOR_OPERATION, SHADER_MUTIPLY_COLOR_OPERATION, SHADER_OVERLAY_COLOR_OPERATION;
    Look FILL, NO_ALPHA, ALPHA, ADDITIVE, MULTIPLY, OVERLAY;
    Look NO_ALPHA_TINT, ALPHA_TINT, ADDITIVE_TINT, MULTIPLY_TINT, OVERLAY_TINT;
    Look NO_ALPHA_TINT_MASK, ALPHA_TINT_MASK, ADDITIVE_TINT_MASK, MULTIPLY_TINT_MASK, OVERLAY_TINT_MASK;
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core
