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

// How one picture shall look, and the cheapest material that draws it so. Setters only note a change; Redraw acts on it.
class DynamicShaderCore {
public:
    static float DEFAULT_COLOR_HASH();  // of opaque white

    DynamicShaderCore();
    ~DynamicShaderCore();
    DynamicShaderCore(const DynamicShaderCore&) = delete;
    DynamicShaderCore& operator=(const DynamicShaderCore&) = delete;

    void SetColor(Engine::Color color) { Note(m_Color, color); }
    void SetBrightnessAdd(float value) { Note(m_BrightnessAdd, value); }
    void SetBrightnessMultiply(float value) { Note(m_BrightnessMultiply, value); }
    void SetSaturation(float value) { Note(m_Saturation, value); }
    void SetHue(float value) { Note(m_Hue, value); }
    void SetContrast(float value) { Note(m_Contrast, value); }
    void SetMask(bool mask) { Note(m_Mask, mask); }
    void SetForceTint(bool force) { Note(m_ForceTint, force); }
    void SetShiny(bool shiny) { Note(m_Shiny, shiny); }
    void SetBlendMode(BlendModeFast::BlendMode mode);
    void SetBlendMode(BlendModeFast::_BlendMode mode);

    bool Redraw();  // true: another material than before
    const Engine::Ref<Engine::Material>& GetMaterial() const { return m_CurrentMaterial; }

private:
    using Look = Engine::Ref<Engine::Material>;
    using Operations = MaterialWrappers::Operations;
    template <class T> void Note(T& stored, T value) {
        m_Redraw |= stored != value;
        stored = value;
    }
    Operations FindOperations() const;
    Look ChooseMaterial(const Operations& operations);
    Look SetMaterialAdvancedBlendMode(const Operations& operations);
    Look SetColorOperationsMaskShiny(const Operations& operations);
    Look SetColorOperations(const Operations& operations);
    void WriteProperties(bool all);

    bool m_Redraw = false;
    Look m_CurrentMaterial;
    bool m_Shiny = false, m_Mask = false, m_ForceTint = false;
    float m_Saturation = 0, m_Hue = 0, m_Contrast = 0, m_BrightnessAdd = 0, m_BrightnessMultiply = 0;
    Engine::Color m_Color{1, 1, 1, 1};
    bool m_FastBlendMode = true;  // else the layer style
    BlendModeFast::_BlendMode m_BlendModeAdvanced = BlendModeFast::_BlendMode::LinearDodge;
    BlendModeFast::BlendMode m_BlendModeFast = BlendModeFast::BlendMode::Alpha;

    // Made when first needed, then kept.
    std::unique_ptr<MaterialWrappers::NoAlphaAddColorOperation> m_NoAlphaAddColorOperation;
    std::unique_ptr<MaterialWrappers::OverlayColorOperation> m_OverlayColorOperation;
    std::unique_ptr<MaterialWrappers::MultiplyColorOperation> m_MultiplyColorOperationMultiply;
    std::unique_ptr<MaterialWrappers::NoAlphaAddColorOperationShiny> m_NoAlphaAddColorOperationShiny;
    std::unique_ptr<MaterialWrappers::OverlayColorOperationShiny> m_OverlayColorOperationShiny;
    std::unique_ptr<MaterialWrappers::MultiplyColorOperationShiny> m_MultiplyColorOperationShinyMultiply;
    std::unique_ptr<MaterialWrappers::PhotoshopBlendMode> m_PhotoshopBlendMode;

    float m_SaturationLastValue = 0, m_ContrastLastValue = 0, m_HueLastValue = 0;  // as written to the material
    float m_BrightnessAddLastValue = 0, m_BrightnessMultiplyLastValue = 0;
    Engine::Color m_ColorLastValue;
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core
