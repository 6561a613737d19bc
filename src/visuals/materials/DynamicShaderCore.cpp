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
    if (!m_Redraw) return false;
    m_Redraw = false;

    const MaterialRef material = ChooseMaterial(FindOperations());
    const bool isNewMaterial = material != m_CurrentMaterial;
    m_CurrentMaterial = material;
    WriteProperties(isNewMaterial);
    return isNewMaterial;
}

DynamicShaderCore::MaterialRef DynamicShaderCore::ChooseMaterial(const Operations& operations) {
    // The functions whose names begin with "Set" prepare and return a material that only this DynamicShaderCore uses.
    if (!m_FastBlendMode) return SetMaterialAdvancedBlendMode(operations);
    if (m_Shiny) return SetColorOperationsMaskShiny(operations);

    // Images without any operation, or with just a tint, can share a material.
    const bool hasOperations = operations.HasBasic() || operations.HasAdvanced();
    if (!hasOperations || operations.IsTintOnly()) return ChooseSharedMaterial(operations.Tint);

    return m_Mask ? SetColorOperationsMaskShiny(operations) : SetColorOperations(operations);
}
DynamicShaderCore::MaterialRef DynamicShaderCore::ChooseSharedMaterial(bool hasTint) const {
    const SharedMaterial& shared = SharedMaterial::Instance();
    if (m_Mask) return shared.GetMaskTint(m_BlendModeFast);
    return hasTint ? shared.GetTint(m_BlendModeFast) : shared.GetFast(m_BlendModeFast);
}

DynamicShaderCore::MaterialRef DynamicShaderCore::SetMaterialAdvancedBlendMode(const Operations& operations) {
    MaterialWrappers::PhotoshopBlendMode& wrapper = GetOrCreate(m_PhotoshopBlendMode);
    wrapper.SetBlendMode(m_BlendModeAdvanced);
    wrapper.SetKeys(operations);
    wrapper.SetMask(m_Mask);
    return wrapper.GetMaterial();
}

// Returns the material wrapper for this blend mode. Each wrapper is created when it is first needed.
template <class Wrapper, class Normal, class Multiply, class Overlay>
static Wrapper& GetWrapperFor(BlendMode mode, std::unique_ptr<Normal>& normal, std::unique_ptr<Multiply>& multiply,
                              std::unique_ptr<Overlay>& overlay) {
    switch (mode) {
        case BlendMode::NoAlpha:
        case BlendMode::Alpha:
        case BlendMode::Additive:
            GetOrCreate(normal).SetBlendMode(mode);
            return *normal;
        case BlendMode::Multiply:
            return GetOrCreate(multiply);
        case BlendMode::Overlay:
            return GetOrCreate(overlay);
    }
    throw ArgumentRangeError("BlendMode", static_cast<int>(mode));
}

DynamicShaderCore::MaterialRef DynamicShaderCore::SetColorOperationsMaskShiny(const Operations& operations) {
    auto& wrapper = GetWrapperFor<MaterialWrappers::MaskShiny>(m_BlendModeFast, m_NoAlphaAddColorOperationShiny,
                                                               m_MultiplyColorOperationShinyMultiply, m_OverlayColorOperationShiny);
    wrapper.SetShiny(m_Shiny);
    wrapper.SetMask(m_Mask);
    wrapper.SetKeys(operations);
    return wrapper.GetMaterial();
}

DynamicShaderCore::MaterialRef DynamicShaderCore::SetColorOperations(const Operations& operations) {
    auto& wrapper = GetWrapperFor<MaterialWrappers::ColorOperationCore>(m_BlendModeFast, m_NoAlphaAddColorOperation,
                                                                        m_MultiplyColorOperationMultiply, m_OverlayColorOperation);
    wrapper.SetKeys(operations);
    return wrapper.GetMaterial();
}

// Converts a value to a factor: -1 becomes 0, 0 becomes 1, and 1 becomes 1 + gain.
static float ToFactor(float value, float gain) { return 1 + (value > 0 ? value * gain : value); }

// In the shader, a saturation of 1 gives greyscale, and negative values give stronger colours.
static float ToShaderSaturation(float saturation) {
    constexpr float gain = 3;
    return saturation < 0 ? -saturation : saturation * -gain;
}

void DynamicShaderCore::WriteProperties(bool isNewMaterial) {
    if (!m_CurrentMaterial) return;
    Engine::Material& material = *m_CurrentMaterial;

    // Write all values to a new material, and the changed values to any other material.
    const auto writeIfNeeded = [&](int property, float value, float& lastValue) {
        if (!isNewMaterial && value == lastValue) return;
        material.Set(property, value);
        lastValue = value;
    };

    // Convert the values to the units of the shader.
    constexpr float contrastGain = 10, brightnessGain = 5, pi = 3.14159f;
    const float saturation = ToShaderSaturation(m_Saturation);
    const float contrastFactor = ToFactor(m_Contrast, contrastGain);
    const float brightnessFactor = ToFactor(m_BrightnessMultiply, brightnessGain);
    const float hueRotation = m_Hue * pi;  // radians

    writeIfNeeded(SATURATION, saturation, m_SaturationLastValue);
    writeIfNeeded(CONTRAST, contrastFactor, m_ContrastLastValue);
    writeIfNeeded(HUE, hueRotation, m_HueLastValue);
    writeIfNeeded(BRIGHTNESS_ADDITIVE, m_BrightnessAdd, m_BrightnessAddLastValue);
    writeIfNeeded(BRIGHTNESS_MULTIPLY, brightnessFactor, m_BrightnessMultiplyLastValue);
    WriteColor(material, isNewMaterial);
}

void DynamicShaderCore::WriteColor(Engine::Material& material, bool isNewMaterial) {
    // Ignore tiny changes of the colour.
    const Vec4 colorChange = Vec4(m_Color) - Vec4(m_ColorLastValue);
    constexpr float squaredTolerance = 1e-10f;
    const bool isSameColor = glm::dot(colorChange, colorChange) < squaredTolerance;
    if (!isNewMaterial && isSameColor) return;
    material.Set(COLOR, m_Color);
    m_ColorLastValue = m_Color;
}

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core
