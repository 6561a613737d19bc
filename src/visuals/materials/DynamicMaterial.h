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

// Live colours for the image, sprite renderer or raw image on the same object: a tint, saturation (-1 takes all colour away), hue,
// contrast, brightness and a blend mode. Fields may be written directly; it looks at them once a frame. Its colour and the renderer's stay
// the same whoever changes one of them. Disabled it gives the renderer its usual look back.
//
//     picture.Get<DynamicMaterial::DynamicMaterial>()->SetSaturation(-1, false);
namespace Brindle::Framework::Visuals::DynamicMaterial {
using Material::Core::BlendModeFast;

class DynamicMaterial : public Core::Utilities::UpdateInEditorCore {
public:
    static void Describe(Engine::TypeBuilder<DynamicMaterial>& type);
    DynamicMaterial();
    ~DynamicMaterial() override;

    // offset: not the value itself but what an animator adds to it.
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
    Engine::Tween TweenColor(Engine::Color color, float duration, float delay = 0);  // takes the place of one that runs
    Engine::Tween TweenAlpha(float alpha, float duration, float delay = 0);

    IRendererWrapper& GetRendererWrapper();
    Engine::Ref<Engine::Material> GetMaterial();

    // All values but ForceTint and the offsets in one text, "On|Alpha|0|FFFFFFFF|0|0|0|0|Off". A code that cannot be read is told and
    // replaced by that of the present values.
    void SetColorCode(std::string_view code);
    std::string GetColorCode() const;
    void ColorCodeValidate();  // after the stored values or the stored code were edited
    float GetColorCodeFast() const;
    void CheckColorDiff();

    void OnUpdate() override;
    void OnEnable() override;

    bool FastBlendModes = true;  // BlendMode; else the layer style _BlendMode
    BlendModeFast::BlendMode BlendMode = BlendModeFast::BlendMode::Alpha;
    BlendModeFast::_BlendMode _BlendMode = BlendModeFast::_BlendMode::Screen;
    float Saturation = 0;
    Engine::Color Color{1, 1, 1, 1};
    float Hue = 0, BrightnessAddictive = 0, BrightnessMultiply = 0, Contrast = 0;
    bool MaskEnabled = false;  // for pictures under a mask; canvases cut all pictures alike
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
    Values Present() const;
    void Prepare();       // wrapper and core
    void BeginToColor();  // at the first enable
    void CheckColorNow();
    void GiveAllToCore();
    void SetValue(float& field, float& offsetField, float value, bool offset, void (Material::Core::DynamicShaderCore::*set)(float));
    bool ReadColorCode(std::string_view code, std::string& fault);

    std::unique_ptr<Material::Core::DynamicShaderCore> m_DynamicShaderCore;
    std::unique_ptr<IRendererWrapper> m_RendererWrapper;
    bool m_TweenerInProgress = false;
    std::string m_LastColorCode;
    Engine::Color m_LastColor{1, 1, 1, 1};  // when renderer and Color were last the same
    float m_CheckColorDiftTime = 0;         // seconds to the next look at the renderer's colour
    float m_CheckImidialtyTime = 0;         // seconds in which every frame looks
    bool m_Enabled = false, _wasEnabled = false;
    float m_OffsetSaturation = 0, m_OffsetHue = 0, m_OffsetBrightnessAddictive = 0, m_OffsetBrightnessMultiply = 0, m_OffsetContrast = 0;
    Values _lastValues{};
};

// The same for everything drawn by the object and the active ones below it. Texts take the colour only.
class DynamicMaterialGroup : public DynamicMaterial {
public:
    static void Describe(Engine::TypeBuilder<DynamicMaterialGroup>& type);
    UpdateExecutionOrder OnUpdateExecutionOrder() const override { return UpdateExecutionOrder::OnBeforeUpdate; }

    std::vector<Engine::Ref<Engine::SceneObject>> IgnoreSceneObjects;  // they stay as they are, not what is below them

protected:
    std::unique_ptr<IRendererWrapper> MakeRendererWrapper() const override;
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial
