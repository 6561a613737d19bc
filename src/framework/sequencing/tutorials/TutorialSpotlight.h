#pragma once
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace Engine {
class Canvas;
class Material;
class RectTransform;
}  // namespace Engine
namespace Orvik::RemoteData {
class RemoteDataValue;
}

namespace Orvik::Tutorials {

// Darkens the whole screen except for a hole around the targets of a tutorial step. HoleTransform is the rectangle of the hole and must be
// anchored at the centre of the canvas.
class TutorialSpotlightController : public Engine::Component {
public:
    using Targets = std::vector<Engine::Ref<Engine::RectTransform>>;
    static void Describe(Engine::TypeBuilder<TutorialSpotlightController>& type);

    void FocusAt(const Targets& targets);  // shows the hole around the targets and follows them; does nothing if their area is empty
    void Unfocus() { SetFocused(false); }
    void SetFocused(bool focused);
    void ApplySettings();  // passes the colour of the shadow and the width of its soft edge to the material
    void UpdateShader();   // passes the hole's rectangle and the shadow's visibility to the material, and disables an invisible shadow
    // Calculates the rectangle around all targets: its centre, relative to the centre of the canvas, and its size.
    void GetBoundingBox(const Targets& targets, Engine::Vec2& position, Engine::Vec2& size) const;

    // Visibility of the shadow, from 0 to 1.
    float GetFocus() const { return _focus; }
    void SetFocus(float value) { _focus = value; }
    Engine::Ref<Engine::Canvas> ParentCanvas() const { return _parentCanvas; }
    Engine::Color ShadowColor() const { return {0, 0, 0, _shadowAlpha}; }
    float MaxCornerRadius = -1;  // in pixels; if less than 1, the hole is a circle around the whole rectangle

protected:
    void OnWake() override;
    void OnStart() override;
    void OnLateFrame() override;

private:
    void OnShadowAlphaFetched(const RemoteData::RemoteDataValue& value);
    void OnWillRenderBlurredBackground();
    void OnBlurredBackgroundRendered() { _isBlurredBackgroundRendering = false; }
    void OnUnfocused();
    void MoveHoleTo(Engine::Vec2 position, Engine::Vec2 size);
    void FollowTargets();
    void UpdateHoleShape();

    Engine::Ref<Engine::Material> HoleMaterial;
    Engine::Ref<Engine::RectTransform> HoleTransform;
    float Feather = 2, FocusAnimDuration = 1.5f, UnfocusAnimDuration = 0.05f, MoveAnimDuration = 0.3f;
    bool _isBlurredBackgroundRendering = false;
    float _focus = 0, _shadowAlpha = 0.5f;
    Engine::Ref<Engine::Canvas> _parentCanvas;
    Targets _targets;
    Engine::Tween _holeMovement;  // moves the hole from the previous targets to the current targets
};

}  // namespace Orvik::Tutorials
