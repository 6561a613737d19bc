#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/motion/Tween.h"
#include "visuals/core/FastUpdate.h"
#include "visuals/materials/DynamicShaderCore.h"

namespace Brindle::Framework::Visuals {
class IRendererWrapper;
}

// Changes how the image, sprite renderer or raw image on the same object is drawn: tint, saturation (-1 is greyscale), hue, contrast,
// brightness and blend mode. Changed fields are applied in the next update. To change ForceTint or ColorCode, call SetForceTint() or
// SetColorCode().
//
//     object.Get<DynamicMaterial::DynamicMaterial>()->SetSaturation(-1, /*offset=*/false);
namespace Brindle::Framework::Visuals::DynamicMaterial {
using Material::Core::BlendModeFast;

class DynamicMaterial : public Core::Utilities::UpdateInEditorCore {
public:
    static void Describe(Engine::TypeBuilder<DynamicMaterial>& type);
    DynamicMaterial();
    ~DynamicMaterial() override;

    // If `offset` is true, the value is added to the field when the image is drawn. Otherwise, the value replaces the field.
    void SetSaturation(float value, bool offset);
    void SetHue(float value, bool offset);
    void SetBrightnessAddictive(float value, bool offset);
    void SetBrightnessMultiply(float value, bool offset);
    void SetContrast(float value, bool offset);
    void SetColor(Engine::Color color);
    void SetAlpha(float alpha) { SetColor(Color.WithAlpha(alpha)); }
    void SetMaskGui(bool mask);
    void SetForceTint(bool force);
    void SetShiny(bool shiny);
    void SetBlendMode(BlendModeFast::BlendMode mode);
    void SetBlendMode(BlendModeFast::_BlendMode mode);
    void SetAllValues();
    // A new colour tween stops the previous colour tween of this component, unless the previous tween is part of a sequence.
    Engine::Tween TweenColor(Engine::Color color, float duration, float delay = 0);
    Engine::Tween TweenAlpha(float alpha, float duration, float delay = 0);

    IRendererWrapper& GetRendererWrapper();
    Engine::Ref<Engine::Material> GetMaterial();

    // The colour code is a text with the values of the fields, such as "On|Alpha|0|FFFFFFFF|0|0|0|0|Off". ForceTint is not included.
    void SetColorCode(std::string_view code);
    std::string GetColorCode() const;
    // Makes ColorCode and the fields match. If both have changed, the fields win. Does nothing while the component is inactive or disabled.
    void ColorCodeValidate();
    float GetColorCodeFast() const;  // a hash of the values; different values may have the same hash
    // Makes Color and the colour of the renderer equal if one of them has changed. The colours are usually compared once per second.
    void CheckColorDiff();

    void OnUpdate() override;
    void OnEnable() override;

    bool FastBlendModes = true;  // true: BlendMode is used, false: _BlendMode
    BlendModeFast::BlendMode BlendMode = BlendModeFast::BlendMode::Alpha;
    BlendModeFast::_BlendMode _BlendMode = BlendModeFast::_BlendMode::Screen;
    float Saturation = 0;
    Engine::Color Color{1, 1, 1, 1};
    float Hue = 0, BrightnessAddictive = 0, BrightnessMultiply = 0, Contrast = 0;
    bool MaskEnabled = false;  // selects the materials for images that a mask clips
    // Uses the materials with a tint even if Color is white. OnUpdate() does not check this field, so change it with SetForceTint().
    bool ForceTint = false;
    std::string ColorCode;

protected:
    void OnDisable() override;
    void OnDestroy() override;
    virtual std::unique_ptr<IRendererWrapper> MakeRendererWrapper() const;

private:
    struct Values {
        bool FastBlendModes;
        BlendModeFast::BlendMode BlendMode;
        BlendModeFast::_BlendMode _BlendMode;
        Engine::Color Color;
        float Saturation, Hue, BrightnessAddictive, BrightnessMultiply, Contrast;
        bool MaskEnabled;
        bool operator==(const Values&) const = default;
    };
    Values CurrentValues() const;
    void EnsureCreated();  // creates the renderer wrapper and the shader core when first called
    void OnFirstEnable();
    void ApplyChangedFields();
    void SyncColor();
    bool IsColorCheckDue() const;
    void ApplyChangedColor();  // copies a change of Color to the renderer, or a change of the renderer's colour to Color
    void RedrawMaterial();
    void CopyValuesToCore();
    using CoreSetter = void (Material::Core::DynamicShaderCore::*)(float);
    void SetValue(float& field, float& offsetField, float value, bool offset, CoreSetter setInCore);
    bool TryApplyColorCode(std::string_view code, std::string& error);
    void WarnOfInvalidColorCode(const std::string& error) const;

    std::unique_ptr<Material::Core::DynamicShaderCore> m_DynamicShaderCore;
    std::unique_ptr<IRendererWrapper> m_RendererWrapper;
    bool m_TweenerInProgress = false;
    std::string m_LastColorCode;
    // The value of Color and of the colour of the renderer after the last check. CheckColorDiff() uses it to find out which has changed.
    Engine::Color m_LastColor{1, 1, 1, 1};
    float m_CheckColorDiftTime = 0;  // remaining seconds until CheckColorDiff() compares the colours again
    float m_CheckImidialtyTime = 0;  // remaining seconds in which CheckColorDiff() compares the colours in every frame
    bool m_Enabled = false;
    bool _wasEnabled = false;  // whether OnEnable() has ever run
    float m_OffsetSaturation = 0, m_OffsetHue = 0, m_OffsetBrightnessAddictive = 0, m_OffsetBrightnessMultiply = 0, m_OffsetContrast = 0;
    Values _lastValues{};  // the values with which OnUpdate() compares the fields to find changes
};

// A DynamicMaterial for the renderers on the object and its active descendants, except those on IgnoreSceneObjects. Texts get only the
// colour, not the material.
class DynamicMaterialGroup : public DynamicMaterial {
public:
    static void Describe(Engine::TypeBuilder<DynamicMaterialGroup>& type);
    UpdateExecutionOrder OnUpdateExecutionOrder() const override { return UpdateExecutionOrder::OnBeforeUpdate; }

    // These objects get their default material and keep their colour. Their children still change with the group.
    std::vector<Engine::Ref<Engine::SceneObject>> IgnoreSceneObjects;

protected:
    std::unique_ptr<IRendererWrapper> MakeRendererWrapper() const override;
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial
