#pragma once
#include <optional>
#include <string>

#include "visuals/materials/SharedMaterial.h"

// Materials that change colours. Each DynamicMaterial component has its own.
namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core::MaterialWrappers {

struct ShaderKeywords {
    static constexpr std::string_view KEY_BASIC = "BASIC", KEY_ADVANCED = "ADVANCED", KEY_MASK = "MASK", KEY_SHINY = "SHINY",
                                      KEY_HUE = "HUE", KEY_SATURATION = "SATURATION", KEY_CONTRAST = "CONTRAST", KEY_TINT = "TINT",
                                      KEY_BRIGHTNESS_MULTIPLY = "BRIGHTNESS_MULTIPLY", KEY_BRIGHTNESS_ADDITIVE = "BRIGHTNESS_ADDITIVE";
};

// The colour operations that a shader has to perform.
struct Operations {
    bool Tint = false, BrightnessAdd = false, BrightnessMultiply = false, Saturation = false, Contrast = false, Hue = false;

    bool HasBasic() const { return Tint || BrightnessAdd || BrightnessMultiply; }
    bool HasAdvanced() const { return Saturation || Contrast || Hue; }
    bool IsTintOnly() const { return Tint && !BrightnessAdd && !BrightnessMultiply && !HasAdvanced(); }
};

// Base class of the materials below. Each object owns one material and sets the shader keywords of this material.
class ColorOperationCore {
public:
    virtual ~ColorOperationCore() = default;
    ColorOperationCore(const ColorOperationCore&) = delete;
    ColorOperationCore& operator=(const ColorOperationCore&) = delete;

    virtual void SetKeys(const Operations& operations);
    Engine::Ref<Engine::Material> GetMaterial() const { return m_CurrentMaterial; }

protected:
    // PerOperation: each operation has its own shader keyword. BasicAndAdvanced: one keyword turns on the three basic operations, another
    // one the three advanced operations.
    enum class Keywords { PerOperation, BasicAndAdvanced };
    ColorOperationCore(Engine::Ref<Engine::Shader> shader, Keywords keywords);
    void SetKeyword(bool& isEnabled, bool enable, std::string_view keyword);

private:
    void SetAdvancedKeywords(const Operations& operations);
    void SetBasicKeywords(const Operations& operations);

    const bool m_MergeBasicOperations, m_MergeAdvancedOperations;
    bool m_TintEnabled = false, m_BrightnessMultiplyEnabled = false, m_BrightnessAddEnabled = false;
    bool m_SaturationEnabled = false, m_ContrastEnabled = false, m_HueEnabled = false;
    bool m_BasicOperation = false, m_AdvancedOperation = false;
    Engine::StrongRef<Engine::Material> m_CurrentMaterial;
};

// Sets the blend factors of a material when the blend mode changes.
class FastBlending {
public:
    void SetBlendMode(Engine::Material& material, BlendModeFast::BlendMode mode);

private:
    std::optional<BlendModeFast::BlendMode> m_BlendMode;
};

class NoAlphaAddColorOperation : public ColorOperationCore {
public:
    NoAlphaAddColorOperation();
    void SetBlendMode(BlendModeFast::BlendMode mode) { _blending.SetBlendMode(*GetMaterial(), mode); }

private:
    FastBlending _blending;
};
class MultiplyColorOperation : public ColorOperationCore {
public:
    MultiplyColorOperation();
};
class OverlayColorOperation : public ColorOperationCore {
public:
    OverlayColorOperation();
};

class MaskShiny : public ColorOperationCore {
public:
    void SetShiny(bool shiny) { SetKeyword(m_ShinyEnabled, shiny, ShaderKeywords::KEY_SHINY); }
    void SetMask(bool mask) { SetKeyword(m_MaskEnabled, mask, ShaderKeywords::KEY_MASK); }

protected:
    using ColorOperationCore::ColorOperationCore;

private:
    bool m_ShinyEnabled = false, m_MaskEnabled = false;
};
class NoAlphaAddColorOperationShiny : public MaskShiny {
public:
    NoAlphaAddColorOperationShiny();
    void SetBlendMode(BlendModeFast::BlendMode mode) { _blending.SetBlendMode(*GetMaterial(), mode); }

private:
    FastBlending _blending;
};
class MultiplyColorOperationShiny : public MaskShiny {
public:
    MultiplyColorOperationShiny();
};
class OverlayColorOperationShiny : public MaskShiny {
public:
    OverlayColorOperationShiny();
};

// A material with the blend modes that image editors offer. The shader has a keyword for each mode.
class PhotoshopBlendMode : public ColorOperationCore {
public:
    PhotoshopBlendMode();
    void SetBlendMode(BlendModeFast::_BlendMode mode);
    void SetMask(bool mask) { SetKeyword(m_MaskEnabled, mask, ShaderKeywords::KEY_MASK); }
    static const std::string& ToShaderKeyword(BlendModeFast::_BlendMode mode);

private:
    std::string m_LastShaderKey;
    std::optional<BlendModeFast::_BlendMode> m_BlendMode;
    bool m_MaskEnabled = false;
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core::MaterialWrappers
