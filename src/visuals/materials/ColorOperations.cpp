#include "visuals/materials/ColorOperations.h"

#include <cctype>
#include <vector>

#include "engine/core/Type.h"

using namespace Engine;

namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core::MaterialWrappers {

ColorOperationCore::ColorOperationCore(Ref<Shader> shader, Keywords keywords)
    : m_MergeBasicOperations(keywords == Keywords::BasicAndAdvanced),
      m_MergeAdvancedOperations(keywords == Keywords::BasicAndAdvanced),
      m_CurrentMaterial(Engine::Material::Make(shader)) {}

void ColorOperationCore::SetKeyword(bool& isEnabled, bool enable, std::string_view keyword) {
    if (isEnabled == enable) return;
    isEnabled = enable;
    m_CurrentMaterial->SetKeyword(keyword, enable);
}

void ColorOperationCore::SetKeys(const Operations& operations) {
    SetAdvancedKeywords(operations);
    SetBasicKeywords(operations);
}
void ColorOperationCore::SetAdvancedKeywords(const Operations& operations) {
    if (m_MergeAdvancedOperations) {  // the shader has one keyword for all advanced operations
        SetKeyword(m_AdvancedOperation, operations.HasAdvanced(), ShaderKeywords::KEY_ADVANCED);
        return;
    }
    SetKeyword(m_SaturationEnabled, operations.Saturation, ShaderKeywords::KEY_SATURATION);
    SetKeyword(m_ContrastEnabled, operations.Contrast, ShaderKeywords::KEY_CONTRAST);
    SetKeyword(m_HueEnabled, operations.Hue, ShaderKeywords::KEY_HUE);
}
void ColorOperationCore::SetBasicKeywords(const Operations& operations) {
    if (m_MergeBasicOperations) {  // the shader has one keyword for all basic operations
        SetKeyword(m_BasicOperation, operations.HasBasic(), ShaderKeywords::KEY_BASIC);
        return;
    }
    SetKeyword(m_TintEnabled, operations.Tint, ShaderKeywords::KEY_TINT);
    SetKeyword(m_BrightnessAddEnabled, operations.BrightnessAdd, ShaderKeywords::KEY_BRIGHTNESS_ADDITIVE);
    SetKeyword(m_BrightnessMultiplyEnabled, operations.BrightnessMultiply, ShaderKeywords::KEY_BRIGHTNESS_MULTIPLY);
}

void FastBlending::SetBlendMode(Engine::Material& material, BlendModeFast::BlendMode mode) {
    if (m_BlendMode == mode) return;
    BlendModeFast::SetBlendMode(material, mode);
    m_BlendMode = mode;
}

// ---- Constructors

static const SharedMaterial& Shared() { return SharedMaterial::Instance(); }

// Each class has its own shader. With Keywords::PerOperation, the shader has a keyword for each colour operation. With BasicAndAdvanced,
// the shader has one keyword for all basic operations, such as the tint, and one for all advanced operations, such as the hue.

NoAlphaAddColorOperation::NoAlphaAddColorOperation()
    : ColorOperationCore(Shared().SHADER_NO_ALPHA_ADD_COLOR_OPERATION, Keywords::PerOperation) {}

MultiplyColorOperation::MultiplyColorOperation() : ColorOperationCore(Shared().SHADER_MUTIPLY_COLOR_OPERATION, Keywords::PerOperation) {}

OverlayColorOperation::OverlayColorOperation() : ColorOperationCore(Shared().SHADER_OVERLAY_COLOR_OPERATION, Keywords::PerOperation) {}

NoAlphaAddColorOperationShiny::NoAlphaAddColorOperationShiny()
    : MaskShiny(Shared().SHADER_NO_ALPHA_ADD_COLOR_OPERATION_MASK_SHINY, Keywords::PerOperation) {}

MultiplyColorOperationShiny::MultiplyColorOperationShiny()
    : MaskShiny(Shared().SHADER_MUTIPLY_COLOR_OPERATION_MASK_SHINY, Keywords::BasicAndAdvanced) {}

OverlayColorOperationShiny::OverlayColorOperationShiny()
    : MaskShiny(Shared().SHADER_OVERLAY_COLOR_OPERATION_MASK_SHINY, Keywords::BasicAndAdvanced) {}

PhotoshopBlendMode::PhotoshopBlendMode() : ColorOperationCore(Shared().PHOTOSHOP_BLENDMODE, Keywords::BasicAndAdvanced) {}

// ---- PhotoshopBlendMode

// Returns the shader keywords in the order of _BlendMode, such as "BLENDMODES_MODE_LINEARDODGE".
static std::vector<std::string> MakeBlendModeKeywords() {
    std::vector<std::string> keywords;
    for (const EnumName& mode : NamesOfEnum<BlendModeFast::_BlendMode>()) {
        std::string& keyword = keywords.emplace_back("BLENDMODES_MODE_");
        for (const int letter : mode.Name) keyword += static_cast<char>(std::toupper(letter));
    }
    return keywords;
}
const std::string& PhotoshopBlendMode::ToShaderKeyword(BlendModeFast::_BlendMode mode) {
    static const std::vector<std::string> cachedShaderKeywords = MakeBlendModeKeywords();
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
