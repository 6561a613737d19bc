#include "visuals/materials/DynamicShaderCore.h"

#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/render/Shader.h"
#include "visuals/materials/ColorOperations.h"

using namespace Engine;

namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core {
namespace {

using BlendMode = BlendModeFast::BlendMode;

const int SATURATION = Shader::Property("_Saturation"), CONTRAST = Shader::Property("_Contrast"), HUE = Shader::Property("_Hue"),
          BRIGHTNESS_ADDITIVE = Shader::Property("_BrightnessAdditive"), BRIGHTNESS_MULTIPLY = Shader::Property("_BrightnessMultiply"),
          COLOR = Shader::Property("_Color");

template <class T> T& GetOrCreate(std::unique_ptr<T>& wrapper) {
    if (!wrapper) wrapper = std::make_unique<T>();
    return *wrapper;
}

}  // namespace

float DynamicShaderCore::DEFAULT_COLOR_HASH() {
    static const auto hash = static_cast<float>(ColorHash({1, 1, 1, 1}));
    return hash;
}

DynamicShaderCore::DynamicShaderCore() : m_CurrentMaterial(SharedMaterial::Instance().ALPHA) {}
DynamicShaderCore::~DynamicShaderCore() = default;

void DynamicShaderCore::SetBlendMode(BlendMode mode) {
    Store(m_FastBlendMode, true);
    Store(m_BlendModeFast, mode);
}
void DynamicShaderCore::SetBlendMode(BlendModeFast::_BlendMode mode) {
    Store(m_FastBlendMode, false);
    Store(m_BlendModeAdvanced, mode);
}

DynamicShaderCore::Operations DynamicShaderCore::FindOperations() const {
    return {.Tint = m_ForceTint || m_Color != Color(1, 1, 1, 1),
            .BrightnessAdd = m_BrightnessAdd != 0,
            .BrightnessMultiply = m_BrightnessMultiply != 0,
            .Saturation = m_Saturation != 0,
            .Contrast = m_Contrast != 0,
            .Hue = m_Hue != 0};
}

bool DynamicShaderCore::Redraw() {
    if (!std::exchange(m_Redraw, false)) return false;
    const MaterialRef material = ChooseMaterial(FindOperations());
    const bool hasChanged = material != m_CurrentMaterial;
    m_CurrentMaterial = material;
    WriteProperties(hasChanged);
    return hasChanged;
}

DynamicShaderCore::MaterialRef DynamicShaderCore::ChooseMaterial(const Operations& operations) {
    if (!m_FastBlendMode) return SetMaterialAdvancedBlendMode(operations);
    if (m_Shiny) return SetColorOperationsMaskShiny(operations);
    const SharedMaterial& shared = SharedMaterial::Instance();
    const bool isPlain = !operations.HasBasic() && !operations.HasAdvanced();
    const bool isTintOnly = operations.IsTintOnly();
    if (m_Mask) {
        if (isPlain || isTintOnly) return shared.GetMaskTint(m_BlendModeFast);
        return SetColorOperationsMaskShiny(operations);
    }
    if (isPlain) return shared.GetFast(m_BlendModeFast);
    if (isTintOnly) return shared.GetTint(m_BlendModeFast);
    return SetColorOperations(operations);
}

DynamicShaderCore::MaterialRef DynamicShaderCore::SetMaterialAdvancedBlendMode(const Operations& operations) {
    MaterialWrappers::PhotoshopBlendMode& wrapper = GetOrCreate(m_PhotoshopBlendMode);
    wrapper.SetBlendMode(m_BlendModeAdvanced);
    wrapper.SetKeys(operations);
    wrapper.SetMask(m_Mask);
    return wrapper.GetMaterial();
}

// Calls use() with the wrapper for the blend mode.
template <class Normal, class Multiply, class Overlay, class Use>
static auto UseWrapperOf(BlendMode mode, std::unique_ptr<Normal>& normal, std::unique_ptr<Multiply>& multiply,
                         std::unique_ptr<Overlay>& overlay, const Use& use) {
    switch (mode) {
        case BlendMode::NoAlpha:
        case BlendMode::Alpha:
        case BlendMode::Additive:
            GetOrCreate(normal).SetBlendMode(mode);
            return use(*normal);
        case BlendMode::Multiply:
            return use(GetOrCreate(multiply));
        case BlendMode::Overlay:
            return use(GetOrCreate(overlay));
    }
    throw ArgumentRangeError("BlendMode", static_cast<int>(mode));
}

DynamicShaderCore::MaterialRef DynamicShaderCore::SetColorOperationsMaskShiny(const Operations& operations) {
    return UseWrapperOf(m_BlendModeFast, m_NoAlphaAddColorOperationShiny, m_MultiplyColorOperationShinyMultiply,
                        m_OverlayColorOperationShiny, [&](MaterialWrappers::MaskShiny& wrapper) {
                            wrapper.SetShiny(m_Shiny);
                            wrapper.SetMask(m_Mask);
                            wrapper.SetKeys(operations);
                            return wrapper.GetMaterial();
                        });
}

DynamicShaderCore::MaterialRef DynamicShaderCore::SetColorOperations(const Operations& operations) {
    return UseWrapperOf(m_BlendModeFast, m_NoAlphaAddColorOperation, m_MultiplyColorOperationMultiply, m_OverlayColorOperation,
                        [&](MaterialWrappers::ColorOperationCore& wrapper) {
                            wrapper.SetKeys(operations);
                            return wrapper.GetMaterial();
                        });
}

void DynamicShaderCore::WriteProperties(bool all) {
    if (!m_CurrentMaterial) return;
    Engine::Material& material = *m_CurrentMaterial;
    const auto write = [&](int property, float value, float& last) {
        if (!all && value == last) return;
        material.Set(property, value);
        last = value;
    };
    write(SATURATION, m_Saturation < 0 ? -m_Saturation : m_Saturation * -3, m_SaturationLastValue);
    write(CONTRAST, 1 + (m_Contrast > 0 ? m_Contrast * 10 : m_Contrast), m_ContrastLastValue);
    write(HUE, m_Hue * 3.14159f, m_HueLastValue);
    write(BRIGHTNESS_ADDITIVE, m_BrightnessAdd, m_BrightnessAddLastValue);
    write(BRIGHTNESS_MULTIPLY, 1 + (m_BrightnessMultiply > 0 ? m_BrightnessMultiply * 5 : m_BrightnessMultiply),
          m_BrightnessMultiplyLastValue);
    const Vec4 change = Vec4(m_Color) - Vec4(m_ColorLastValue);
    if (!all && glm::dot(change, change) < 1e-10f) return;
    material.Set(COLOR, m_Color);
    m_ColorLastValue = m_Color;
}

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core
