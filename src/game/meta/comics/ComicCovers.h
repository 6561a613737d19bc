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

// Stands beside the sprite that covers a panel of a comic and takes it away through a mask. How far the mask is open lies in its
// material alone.
class AComicCoverController : public Engine::Component {
public:
    enum class EaseType : int { Ease = 0, AnimationCurve = 1 };
    static void Describe(Engine::TypeBuilder<AComicCoverController>& type);

    float PreviewState();  // 0: the panel is covered, 1: it is free
    void SetPreviewState(float state);
    Engine::Tween CreateAnimSequence();  // covers the panel at once, then sets it free
    float Duration() const { return _Duration; }
    float Smoothness() const { return _Smoothness; }
    void SetSmoothness(float smoothness);

protected:
    struct Opening {  // the number of the shader that opens the mask
        int Property;
        float Covered, Free;
    };
    virtual Opening GetOpening() = 0;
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
    float _Smoothness = 0;  // width of the edge, as large as it stands in the world

    Engine::Held<Engine::Material> _currentMaterial;
    Engine::Ref<Engine::SpriteRenderer> _renderer;
};
inline std::array<Engine::EnumName, 2> EnumNames(AComicCoverController::EaseType) { return {{{"Ease", 0}, {"AnimationCurve", 1}}}; }

class LinearComicCoverController : public AComicCoverController {  // wiped away along a direction
public:
    static void Describe(Engine::TypeBuilder<LinearComicCoverController>& type);
    float Direction() const { return _Direction; }
    void SetDirection(float degrees);

protected:
    Opening GetOpening() override;
    Engine::Ref<Engine::Shader> GetShader() const override;
    Engine::Ref<Engine::Material> TryAssignMaterial() override;

private:
    float GetExtendInDirection(Engine::Vec2 direction);  // to the sprite's farthest corner

    float _Direction = 0;
};

class RadialComicCoverController : public AComicCoverController {  // opened by a growing circle
public:
    static void Describe(Engine::TypeBuilder<RadialComicCoverController>& type);
    Engine::Vec2 Center() const { return _Center; }
    void SetCenter(Engine::Vec2 center);

protected:
    Opening GetOpening() override;
    Engine::Ref<Engine::Shader> GetShader() const override;
    Engine::Ref<Engine::Material> TryAssignMaterial() override;

private:
    float GetMaxRadius();

    Engine::Vec2 _Center{0};  // from the sprite's middle, in its sizes
};

}  // namespace Kelmar::Comics
