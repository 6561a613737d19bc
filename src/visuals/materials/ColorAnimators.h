#pragma once
#include <array>
#include <optional>

#include "engine/core/EnumName.h"
#include "engine/motion/AnimationCurve.h"
#include "visuals/animation/TimeAnimatorEngine.h"
#include "visuals/materials/RendererWrapper.h"

// Colours that change over time without code.
namespace Brindle::Framework::Visuals::DynamicMaterial {
class DynamicMaterial;
}

namespace Brindle::Framework::Visuals::DynamicMaterial::Animator {

// Moves one value of the DynamicMaterial on its object. Alpha and colour are written; the others are added to what is authored there, and
// taken back when it ends.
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
    void Add(Transition transition, float value);  // to what is authored

    Engine::Ref<DynamicMaterial> m_DynamicMaterial;
    std::optional<Transition> _added;
};

class ColorBasicAnimator : public TimeAnimatorEngine {  // the same for a plain picture's alpha, which ends at 0, or colour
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

class AlphaGroup : public Core::Utilities::UpdateInEditorCore {  // one alpha for all that was drawn at and below its object when it woke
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
    float m_LastAlphaValue = -1;
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Animator
