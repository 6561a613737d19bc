#pragma once
#include <memory>

#include "visuals/materials/SharedMaterial.h"

namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core {
namespace MaterialWrappers {
class MaskShiny;
class MultiplyColorOperation;
class MultiplyColorOperationShiny;
class NoAlphaAddColorOperation;
class NoAlphaAddColorOperationShiny;
class OverlayColorOperation;
class OverlayColorOperationShiny;
class PhotoshopBlendMode;
struct Operations;
}  // namespace MaterialWrappers

// Selects a material for the given colour changes and blend mode. Redraw() applies the values of the setters.
class DynamicShaderCore {
public:
    static float DEFAULT_COLOR_HASH();  // the ColorHash of opaque white

    DynamicShaderCore();
    ~DynamicShaderCore();
    DynamicShaderCore(const DynamicShaderCore&) = delete;
    DynamicShaderCore& operator=(const DynamicShaderCore&) = delete;

    void SetColor(Engine::Color color) { Store(m_Color, color); }
    void SetBrightnessAdd(float value) { Store(m_BrightnessAdd, value); }
    void SetBrightnessMultiply(float value) { Store(m_BrightnessMultiply, value); }
    void SetSaturation(float value) { Store(m_Saturation, value); }
    void SetHue(float value) { Store(m_Hue, value); }
    void SetContrast(float value) { Store(m_Contrast, value); }
    void SetMask(bool mask) { Store(m_Mask, mask); }
    void SetForceTint(bool force) { Store(m_ForceTint, force); }
    void SetShiny(bool shiny) { Store(m_Shiny, shiny); }
    void SetBlendMode(BlendModeFast::BlendMode mode);
    void SetBlendMode(BlendModeFast::_BlendMode mode);

    bool Redraw();  // applies the stored values; returns true if GetMaterial() is a different material afterwards
    const Engine::Ref<Engine::Material>& GetMaterial() const { return m_CurrentMaterial; }

private:
    using MaterialRef = Engine::Ref<Engine::Material>;
    using Operations = MaterialWrappers::Operations;
    template <class T> void Store(T& stored, T value) {
        m_Redraw |= stored != value;
        stored = value;
    }
    Operations FindOperations() const;
    MaterialRef ChooseMaterial(const Operations& operations);
    MaterialRef ChooseSharedMaterial(bool hasTint) const;
    // Each of these functions returns a material of this DynamicShaderCore, with the shader keywords for the operations.
    MaterialRef SetMaterialAdvancedBlendMode(const Operations& operations);
    MaterialRef SetColorOperationsMaskShiny(const Operations& operations);
    MaterialRef SetColorOperations(const Operations& operations);
    void WriteProperties(bool isNewMaterial);
    void WriteColor(Engine::Material& material, bool isNewMaterial);

    bool m_Redraw = false;  // whether a value has changed since the last Redraw()
    MaterialRef m_CurrentMaterial;
    bool m_Shiny = false, m_Mask = false, m_ForceTint = false;
    float m_Saturation = 0, m_Hue = 0, m_Contrast = 0, m_BrightnessAdd = 0, m_BrightnessMultiply = 0;
    Engine::Color m_Color{1, 1, 1, 1};
    bool m_FastBlendMode = true;  // true: m_BlendModeFast is used, false: m_BlendModeAdvanced
    BlendModeFast::_BlendMode m_BlendModeAdvanced = BlendModeFast::_BlendMode::LinearDodge;
    BlendModeFast::BlendMode m_BlendModeFast = BlendModeFast::BlendMode::Alpha;

    // The materials of this DynamicShaderCore. Each material is created when it is first needed.
    std::unique_ptr<MaterialWrappers::NoAlphaAddColorOperation> m_NoAlphaAddColorOperation;
    std::unique_ptr<MaterialWrappers::OverlayColorOperation> m_OverlayColorOperation;
    std::unique_ptr<MaterialWrappers::MultiplyColorOperation> m_MultiplyColorOperationMultiply;
    std::unique_ptr<MaterialWrappers::NoAlphaAddColorOperationShiny> m_NoAlphaAddColorOperationShiny;
    std::unique_ptr<MaterialWrappers::OverlayColorOperationShiny> m_OverlayColorOperationShiny;
    std::unique_ptr<MaterialWrappers::MultiplyColorOperationShiny> m_MultiplyColorOperationShinyMultiply;
    std::unique_ptr<MaterialWrappers::PhotoshopBlendMode> m_PhotoshopBlendMode;

    // The values that were last written to the properties of the material.
    float m_SaturationLastValue = 0, m_ContrastLastValue = 0, m_HueLastValue = 0;
    float m_BrightnessAddLastValue = 0, m_BrightnessMultiplyLastValue = 0;
    Engine::Color m_ColorLastValue;
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core
