#pragma once
#include <array>
#include <optional>

#include "engine/core/EnumName.h"
#include "engine/motion/AnimationCurve.h"
#include "visuals/animation/TimeAnimatorEngine.h"
#include "visuals/materials/RendererWrapper.h"

namespace Brindle::Framework::Visuals::DynamicMaterial {
class DynamicMaterial;
}

namespace Brindle::Framework::Visuals::DynamicMaterial::Animator {

// Animates one value of the DynamicMaterial on the same object. An animated alpha or colour replaces Color. Other animated values are added
// to the fields of the DynamicMaterial when the image is drawn.
class DynamicMaterialAnimator : public TimeAnimatorEngine {
public:
    enum class Transition : int { BrightnessMultiply, BrightnessAdditive, Alpha, Color, Saturation, Contrast, Hue };
    friend std::array<Engine::EnumName, 7> EnumNames(Transition) {
        return {{{"BrightnessMultiply", 0},
                 {"BrightnessAdditive", 1},
                 {"Alpha", 2},
                 {"Color", 3},
                 {"Saturation", 4},
                 {"Contrast", 5},
                 {"Hue", 6}}};
    }
    static void Describe(Engine::TypeBuilder<DynamicMaterialAnimator>& type);
    void UpdateProgress(float progressValue, bool turnOff) override;

    Transition _Transition = Transition::BrightnessMultiply;
    Engine::Vec2 FromTo{0, 0.75f};
    Engine::ColorGradient Color;

protected:
    void OnWake() override;

private:
    void AnimateValue(float progress);
    void SetOffset(Transition transition, float value);
    void RemoveOffset();  // does nothing if this animator has not set an offset

    Engine::Ref<DynamicMaterial> m_DynamicMaterial;
    std::optional<Transition> _offsetTransition;  // the value to which this animator currently adds an offset
};

// Animates the alpha or colour of the image, sprite renderer or raw image on the same object. While the effect is turned off, an animated
// alpha is 0.
class ColorBasicAnimator : public TimeAnimatorEngine {
public:
    enum class Transition : int { Alpha = 1, Color = 2 };
    friend std::array<Engine::EnumName, 2> EnumNames(Transition) { return {{{"Alpha", 1}, {"Color", 2}}}; }
    static void Describe(Engine::TypeBuilder<ColorBasicAnimator>& type);
    void OnEnable() override;
    void UpdateProgress(float progressValue, bool turnOff) override;

    Transition _Transition = Transition::Alpha;
    Engine::Vec2 FromTo{0, 1};
    Engine::ColorGradient Color;

protected:
    void OnWake() override;

private:
    void TryInit();

    RendererWrapper m_RendererWrapper;
};

// Sets the alpha of the images, sprites and texts that were active on the object or below it when this component woke.
class AlphaGroup : public Core::Utilities::UpdateInEditorCore {
public:
    static void Describe(Engine::TypeBuilder<AlphaGroup>& type);
    void SetAlpha(float alpha) { Alpha = alpha; }
    void OnUpdate() override;

    float Alpha = 1;

protected:
    void OnWake() override;
    void OnStart() override;

private:
    Material::Core::RendererWrapperGroup m_RenrerWrapper;
    float m_LastAlphaValue = -1;  // the alpha at the last update; -1 before the first update
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Animator
