#pragma once
#include <array>

#include "engine/core/MathTypes.h"
#include "engine/core/Type.h"
#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace Engine {
class Material;
class Shader;
class SpriteRenderer;
}  // namespace Engine

namespace Kelmar::Comics {

// Reveals a comic panel. The SpriteRenderer on the same object covers the panel, and a mask shader gradually removes this cover.
class AComicCoverController : public Engine::Component {
public:
    enum class EaseType : int { Ease = 0, AnimationCurve = 1 };
    static void Describe(Engine::TypeBuilder<AComicCoverController>& type);

    float PreviewState();  // progress of the reveal: 0 if the panel is covered, 1 if it is fully visible
    void SetPreviewState(float state);
    Engine::Tween CreateAnimSequence();  // covers the panel immediately and returns a tween that reveals the panel
    float Duration() const { return _Duration; }
    float Smoothness() const { return _Smoothness; }
    void SetSmoothness(float smoothness);

protected:
    // The shader property that opens the mask, with its values for a covered and for a revealed panel.
    struct MaskProperty {
        int Id;
        float Covered, Revealed;
    };
    virtual MaskProperty GetMaskProperty() = 0;
    virtual Engine::Ref<Engine::Shader> GetShader() const = 0;
    virtual Engine::Ref<Engine::Material> TryAssignMaterial();
    Engine::Ref<Engine::Material> CurrentMaterial();
    Engine::SpriteRenderer& Renderer();
    Engine::Tween SetEase(Engine::Tween tween) const;
    void OnWake() override { TryAssignMaterial(); }
    void OnEnable() override { TryAssignMaterial(); }

private:
    float _Duration = 0.2f;
    EaseType _EaseType = EaseType::Ease;
    Engine::Ease _Ease = Engine::Ease::Linear;
    Engine::AnimationCurve _Curve = Engine::AnimationCurve::Straight();
    float _Smoothness = 0;  // width of the mask's soft edge in world units

    Engine::StrongRef<Engine::Material> _currentMaterial;
    Engine::Ref<Engine::SpriteRenderer> _renderer;
};
inline std::array<Engine::EnumName, 2> EnumNames(AComicCoverController::EaseType) { return {{{"Ease", 0}, {"AnimationCurve", 1}}}; }

// Removes the cover along a straight line that moves across the panel.
class LinearComicCoverController : public AComicCoverController {
public:
    static void Describe(Engine::TypeBuilder<LinearComicCoverController>& type);
    float Direction() const { return _Direction; }
    void SetDirection(float degrees);

protected:
    MaskProperty GetMaskProperty() override;
    Engine::Ref<Engine::Shader> GetShader() const override;
    Engine::Ref<Engine::Material> TryAssignMaterial() override;

private:
    // Returns how far the mask must move from the sprite's origin to pass the sprite completely: to the edge of the sprite, plus half of
    // the mask's soft edge.
    float GetExtendInDirection(Engine::Vec2 direction);

    float _Direction = 0;  // degrees; 0 reveals the panel from left to right, 90 from bottom to top
};

// Removes the cover inside a growing circle until the whole panel is visible.
class RadialComicCoverController : public AComicCoverController {
public:
    static void Describe(Engine::TypeBuilder<RadialComicCoverController>& type);
    Engine::Vec2 Center() const { return _Center; }
    void SetCenter(Engine::Vec2 center);

protected:
    MaskProperty GetMaskProperty() override;
    Engine::Ref<Engine::Shader> GetShader() const override;
    Engine::Ref<Engine::Material> TryAssignMaterial() override;

private:
    float GetMaxRadius();

    Engine::Vec2 _Center{0};  // offset of the circle from the center of the sprite, relative to the size of the sprite
};

}  // namespace Kelmar::Comics
