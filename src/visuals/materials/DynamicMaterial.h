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
// brightness and blend mode. The fields may be written directly; changes are applied once per frame. Color and the renderer's own colour
// are kept equal, whichever of them changes. While disabled, the renderer has its default material.
//
//     picture.Get<DynamicMaterial::DynamicMaterial>()->SetSaturation(-1, false);
namespace Brindle::Framework::Visuals::DynamicMaterial {
using Material::Core::BlendModeFast;

class DynamicMaterial : public Core::Utilities::UpdateInEditorCore {
public:
    static void Describe(Engine::TypeBuilder<DynamicMaterial>& type);
    DynamicMaterial();
    ~DynamicMaterial() override;

    // If `offset` is true, the value is added to that of the field instead of replacing it. Animators use this.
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
    Engine::Tween TweenColor(Engine::Color color, float duration, float delay = 0);  // replaces a running tween
    Engine::Tween TweenAlpha(float alpha, float duration, float delay = 0);

    IRendererWrapper& GetRendererWrapper();
    Engine::Ref<Engine::Material> GetMaterial();

    // The colour code contains all values except ForceTint and the offsets, such as "On|Alpha|0|FFFFFFFF|0|0|0|0|Off". If it cannot be
    // parsed, a warning is logged and the code of the current values takes its place.
    void SetColorCode(std::string_view code);
    std::string GetColorCode() const;
    void ColorCodeValidate();  // call after the fields or ColorCode were edited, to update the other
    float GetColorCodeFast() const;
    void CheckColorDiff();

    void OnUpdate() override;
    void OnEnable() override;

    bool FastBlendModes = true;  // true: BlendMode is used, false: _BlendMode
    BlendModeFast::BlendMode BlendMode = BlendModeFast::BlendMode::Alpha;
    BlendModeFast::_BlendMode _BlendMode = BlendModeFast::_BlendMode::Screen;
    float Saturation = 0;
    Engine::Color Color{1, 1, 1, 1};
    float Hue = 0, BrightnessAddictive = 0, BrightnessMultiply = 0, Contrast = 0;
    bool MaskEnabled = false;  // selects the material for masked images, which looks the same: canvases clip all images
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
    void CheckColorNow();
    void CopyValuesToCore();
    void SetValue(float& field, float& offsetField, float value, bool offset, void (Material::Core::DynamicShaderCore::*set)(float));
    bool ReadColorCode(std::string_view code, std::string& error);

    std::unique_ptr<Material::Core::DynamicShaderCore> m_DynamicShaderCore;
    std::unique_ptr<IRendererWrapper> m_RendererWrapper;
    bool m_TweenerInProgress = false;
    std::string m_LastColorCode;
    Engine::Color m_LastColor{1, 1, 1, 1};  // when Color and the colour of the renderer were last equal
    float m_CheckColorDiftTime = 0;         // seconds until the renderer's colour is checked again
    float m_CheckImidialtyTime = 0;         // seconds for which the colour is checked in every frame
    bool m_Enabled = false, _wasEnabled = false;
    float m_OffsetSaturation = 0, m_OffsetHue = 0, m_OffsetBrightnessAddictive = 0, m_OffsetBrightnessMultiply = 0, m_OffsetContrast = 0;
    Values _lastValues{};
};

// A DynamicMaterial for all renderers on the object and its active descendants. Texts only get the colour.
class DynamicMaterialGroup : public DynamicMaterial {
public:
    static void Describe(Engine::TypeBuilder<DynamicMaterialGroup>& type);
    UpdateExecutionOrder OnUpdateExecutionOrder() const override { return UpdateExecutionOrder::OnBeforeUpdate; }

    // Only the renderers on these objects are left alone, not those on their children.
    std::vector<Engine::Ref<Engine::SceneObject>> IgnoreSceneObjects;

protected:
    std::unique_ptr<IRendererWrapper> MakeRendererWrapper() const override;
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial
