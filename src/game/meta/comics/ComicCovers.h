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

// Reveals a comic panel: its object's SpriteRenderer covers the panel, and a mask shader removes this cover bit by bit. How far the mask
// is open is stored only in the sprite's material.
class AComicCoverController : public Engine::Component {
public:
    enum class EaseType : int { Ease = 0, AnimationCurve = 1 };
    static void Describe(Engine::TypeBuilder<AComicCoverController>& type);

    float PreviewState();  // 0: the panel is covered, 1: it is revealed
    void SetPreviewState(float state);
    Engine::Tween CreateAnimSequence();  // covers the panel immediately; the returned tween reveals it
    float Duration() const { return _Duration; }
    float Smoothness() const { return _Smoothness; }
    void SetSmoothness(float smoothness);

protected:
    struct MaskProperty {  // the shader property that opens the mask, with its values for a covered and a revealed panel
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

    Engine::Held<Engine::Material> _currentMaterial;
    Engine::Ref<Engine::SpriteRenderer> _renderer;
};
inline std::array<Engine::EnumName, 2> EnumNames(AComicCoverController::EaseType) { return {{{"Ease", 0}, {"AnimationCurve", 1}}}; }

class LinearComicCoverController : public AComicCoverController {  // wipes the cover away in one direction
public:
    static void Describe(Engine::TypeBuilder<LinearComicCoverController>& type);
    float Direction() const { return _Direction; }
    void SetDirection(float degrees);

protected:
    MaskProperty GetMaskProperty() override;
    Engine::Ref<Engine::Shader> GetShader() const override;
    Engine::Ref<Engine::Material> TryAssignMaterial() override;

private:
    float GetExtendInDirection(Engine::Vec2 direction);  // distance from the sprite's origin to its farthest corner

    float _Direction = 0;
};

class RadialComicCoverController : public AComicCoverController {  // opens a growing circle in the cover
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

    Engine::Vec2 _Center{0};  // offset from the sprite's center, relative to its size
};

}  // namespace Kelmar::Comics
