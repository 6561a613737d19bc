#include "visuals/materials/ColorOperations.h"

#include <algorithm>
#include <cctype>
#include <vector>

#include "engine/core/Type.h"

using namespace Engine;

namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core::MaterialWrappers {

ColorOperationCore::ColorOperationCore(Ref<Shader> shader, Merging merging)
    : m_MergeBasicOperations(merging == Merging::BasicAndAdvanced),
      m_MergeAdvancedOperations(merging == Merging::BasicAndAdvanced),
      m_CurrentMaterial(Engine::Material::Make(shader)) {}

void ColorOperationCore::SetKeyword(bool& current, bool requested, std::string_view key) {
    if (current == requested) return;
    current = requested;
    m_CurrentMaterial->SetKeyword(key, requested);
}

void ColorOperationCore::SetKeys(const Operations& operations) {
    if (m_MergeAdvancedOperations) {
        SetKeyword(m_AdvancedOperation, operations.HasAdvanced(), ShaderKeywords::KEY_ADVANCED);
    } else {
        SetKeyword(m_SaturationEnabled, operations.Saturation, ShaderKeywords::KEY_SATURATION);
        SetKeyword(m_ContrastEnabled, operations.Contrast, ShaderKeywords::KEY_CONTRAST);
        SetKeyword(m_HueEnabled, operations.Hue, ShaderKeywords::KEY_HUE);
    }
    if (m_MergeBasicOperations) {
        SetKeyword(m_BasicOperation, operations.HasBasic(), ShaderKeywords::KEY_BASIC);
    } else {
        SetKeyword(m_TintEnabled, operations.Tint, ShaderKeywords::KEY_TINT);
        SetKeyword(m_BrightnessAddEnabled, operations.BrightnessAdd, ShaderKeywords::KEY_BRIGHTNESS_ADDITIVE);
        SetKeyword(m_BrightnessMultiplyEnabled, operations.BrightnessMultiply, ShaderKeywords::KEY_BRIGHTNESS_MULTIPLY);
    }
}

void FastBlending::SetBlendMode(Engine::Material& material, BlendModeFast::BlendMode mode) {
    if (m_BlendMode == mode) return;
    BlendModeFast::SetBlendMode(material, mode);
    m_BlendMode = mode;
}

static const SharedMaterial& Shared() { return SharedMaterial::Instance(); }

NoAlphaAddColorOperation::NoAlphaAddColorOperation() : ColorOperationCore(Shared().SHADER_NO_ALPHA_ADD_COLOR_OPERATION, Merging::None) {}
MultiplyColorOperation::MultiplyColorOperation() : ColorOperationCore(Shared().SHADER_MUTIPLY_COLOR_OPERATION, Merging::None) {}
OverlayColorOperation::OverlayColorOperation() : ColorOperationCore(Shared().SHADER_OVERLAY_COLOR_OPERATION, Merging::None) {}
NoAlphaAddColorOperationShiny::NoAlphaAddColorOperationShiny()
    : MaskShiny(Shared().SHADER_NO_ALPHA_ADD_COLOR_OPERATION_MASK_SHINY, Merging::None) {}
MultiplyColorOperationShiny::MultiplyColorOperationShiny()
    : MaskShiny(Shared().SHADER_MUTIPLY_COLOR_OPERATION_MASK_SHINY, Merging::BasicAndAdvanced) {}
OverlayColorOperationShiny::OverlayColorOperationShiny()
    : MaskShiny(Shared().SHADER_OVERLAY_COLOR_OPERATION_MASK_SHINY, Merging::BasicAndAdvanced) {}
PhotoshopBlendMode::PhotoshopBlendMode() : ColorOperationCore(Shared().PHOTOSHOP_BLENDMODE, Merging::BasicAndAdvanced) {}

const std::string& PhotoshopBlendMode::ToShaderKeyword(BlendModeFast::_BlendMode mode) {
    static const std::vector<std::string> cachedShaderKeywords = [] {
        std::vector<std::string> keywords;
        for (const EnumName& mode : NamesOfEnum<BlendModeFast::_BlendMode>()) {
            std::string& keyword = keywords.emplace_back("BLENDMODES_MODE_").append(mode.Name);
            std::transform(keyword.begin(), keyword.end(), keyword.begin(),
                           [](unsigned char character) { return static_cast<char>(std::toupper(character)); });
        }
        return keywords;
    }();
    return cachedShaderKeywords.at(static_cast<std::size_t>(mode));
}

void PhotoshopBlendMode::SetBlendMode(BlendModeFast::_BlendMode mode) {
    if (m_BlendMode == mode) return;
    if (!m_LastShaderKey.empty()) GetMaterial()->SetKeyword(m_LastShaderKey, false);
    m_LastShaderKey = ToShaderKeyword(mode);
    GetMaterial()->SetKeyword(m_LastShaderKey, true);
    m_BlendMode = mode;
}

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core::MaterialWrappers
