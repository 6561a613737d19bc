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

// A shadow over the whole screen with one hole, which opens around what the player shall see and slides from there to the next. Moves in
// real time. The hole's rectangle stands in the middle of its canvas; the material draws what it says.
class TutorialSpotlightController : public Engine::Component {
public:
    using Targets = std::vector<Engine::Ref<Engine::RectTransform>>;
    static void Describe(Engine::TypeBuilder<TutorialSpotlightController>& type);

    void FocusAt(const Targets& targets);  // and follows them; nothing for targets without a size
    void Unfocus() { SetFocused(false); }
    void SetFocused(bool focused);
    void ApplySettings();  // colour and edge
    void UpdateShader();
    void GetBoundingBox(const Targets& targets, Engine::Vec2& position, Engine::Vec2& size) const;

    float GetFocus() const { return _focus; }
    void SetFocus(float value) { _focus = value; }
    Engine::Ref<Engine::Canvas> ParentCanvas() const { return _parentCanvas; }
    Engine::Color ShadowColor() const { return {0, 0, 0, _shadowAlpha}; }
    float MaxCornerRadius = -1;  // pixels; below 1 the hole is a circle around the whole rectangle

protected:
    void OnWake() override;
    void OnStart() override;
    void OnLateFrame() override;

private:
    void OnShadowAlpha(const RemoteData::RemoteDataValue& value);
    void OnWillRenderBlurredBackground();
    void OnBlurredBackgroundRendered() { _isBlurredBackgroundRendering = false; }
    void OnUnfocused();
    void FollowTargets();

    Engine::Ref<Engine::Material> HoleMaterial;
    Engine::Ref<Engine::RectTransform> HoleTransform;
    float Feather = 2, FocusAnimDuration = 1.5f, UnfocusAnimDuration = 0.05f, MoveAnimDuration = 0.3f;
    bool _isBlurredBackgroundRendering = false;
    float _focus = 0, _shadowAlpha = 0.5f;
    Engine::Ref<Engine::Canvas> _parentCanvas;
    Targets _targets;
    Engine::Tween _slide;  // from what was shown before
};

}  // namespace Orvik::Tutorials
