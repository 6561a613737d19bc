#include "framework/sequencing/tutorials/TutorialSpotlight.h"

#include <algorithm>
#include <limits>

#include "engine/core/Math.h"
#include "engine/motion/Tweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"
#include "framework/sequencing/tutorials/TutorialHelpers.h"
#include "framework/view/window/CachedRenderTextures.h"

using namespace Engine;

namespace Orvik::Tutorials {
namespace {

struct ShaderProperties {
    int CenterX = Shader::Property("_CenterX"), CenterY = Shader::Property("_CenterY");
    int ElongationX = Shader::Property("_ElongationX"), ElongationY = Shader::Property("_ElongationY");
    int Radius = Shader::Property("_Radius"), Focus = Shader::Property("_Focus");
    int Feather = Shader::Property("_Thickness"), Color = Shader::Property("_Color");
};
const ShaderProperties& Properties() {
    static const ShaderProperties properties;
    return properties;
}

}  // namespace

void TutorialSpotlightController::Describe(TypeBuilder<TutorialSpotlightController>& type) {
    type.Base<Component>()
        .Field<&TutorialSpotlightController::HoleMaterial>("HoleMaterial")
        .Field<&TutorialSpotlightController::HoleTransform>("HoleTransform")
        .Field<&TutorialSpotlightController::Feather>("Feather")
        .Field<&TutorialSpotlightController::FocusAnimDuration>("FocusAnimDuration")
        .Field<&TutorialSpotlightController::UnfocusAnimDuration>("UnfocusAnimDuration")
        .Field<&TutorialSpotlightController::MoveAnimDuration>("MoveAnimDuration")
        .Field<&TutorialSpotlightController::MaxCornerRadius>("MaxCornerRadius")
        .Field<&TutorialSpotlightController::_shadowAlpha>("_shadowAlpha");
}

void TutorialSpotlightController::OnWake() {
    _parentCanvas = &TutorialUtils::RootCanvasOf(GetSceneObject());
    ApplySettings();
    RemoteData::RemoteConfigFetcher::GetValue("tutorial_shadow_alpha", {this, &TutorialSpotlightController::OnShadowAlphaFetched});
}
void TutorialSpotlightController::OnShadowAlphaFetched(const RemoteData::RemoteDataValue& value) {
    if (!value.HasValue()) return;
    _shadowAlpha = value.FloatValue();
    ApplySettings();
}
void TutorialSpotlightController::OnStart() {
    using namespace View::Window::CachedRenderTextures;
    // The blurred background of a window must not contain the shadow, so UpdateShader() hides it while that background is rendered.
    SignalWillRenderBlurredBackground().AddListener({this, &TutorialSpotlightController::OnWillRenderBlurredBackground});
    SignalBlurredBackgroundRenderingFinished().AddListener({this, &TutorialSpotlightController::OnBlurredBackgroundRendered});
    UpdateShader();
}
void TutorialSpotlightController::OnWillRenderBlurredBackground() {
    _isBlurredBackgroundRendering = true;
    UpdateShader();
}

void TutorialSpotlightController::ApplySettings() {
    if (!HoleMaterial) return;
    HoleMaterial->Set(Properties().Color, ShadowColor());
    HoleMaterial->Set(Properties().Feather, Feather);
}
void TutorialSpotlightController::UpdateShader() {
    if (!HoleMaterial || !HoleTransform || !_parentCanvas) return;
    const float scale = _parentCanvas->ScaleFactor();
    const Vec2 center = HoleTransform->AnchoredPosition() * scale, halfSize = HoleTransform->Size() * (scale * 0.5f);
    float radius = glm::length(halfSize);  // a circle through the corners of the rectangle
    Vec2 elongation(0);
    if (MaxCornerRadius >= 1) {
        radius = std::min(radius, MaxCornerRadius);
        elongation = glm::max(halfSize - radius, Vec2(0));
    }
    HoleMaterial->Set(Properties().CenterX, center.x);
    HoleMaterial->Set(Properties().CenterY, center.y);
    HoleMaterial->Set(Properties().Radius, radius);
    HoleMaterial->Set(Properties().ElongationX, elongation.x);
    HoleMaterial->Set(Properties().ElongationY, elongation.y);
    HoleMaterial->Set(Properties().Focus, _isBlurredBackgroundRendering ? 0 : _focus);
    if (auto* shadow = Get<Graphic>()) shadow->SetEnabled(_focus > 0);  // an invisible shadow would still cost a draw over the whole screen
}

void TutorialSpotlightController::FocusAt(const Targets& targets) {
    Vec2 position, size;
    GetBoundingBox(targets, position, size);
    if (!(size.x > 0 && size.y > 0)) return;
    _targets = targets;
    Tweens::Kill(*HoleTransform);
    if (_focus > 0) {
        _holeMovement = Tweens::AnchoredMove(*HoleTransform, position, MoveAnimDuration).SetEase(Ease::InOutCubic).SetUnscaled();
        Tweens::SizeDelta(*HoleTransform, size, MoveAnimDuration).SetEase(Ease::InOutCubic).SetUnscaled();
    } else {
        HoleTransform->SetAnchoredPosition(position);
        HoleTransform->SetSizeDelta(size);
    }
    SetFocused(true);
    UpdateShader();
}

void TutorialSpotlightController::OnLateFrame() {
    FollowTargets();
    UpdateShader();
}
// Targets may still move after the step has begun, for example while their window opens.
void TutorialSpotlightController::FollowTargets() {
    if (_holeMovement.Exists() || std::ranges::any_of(_targets, [](const auto& target) { return !target; })) return;
    Vec2 position, size;
    GetBoundingBox(_targets, position, size);
    if (!(size.x > 0 && size.y > 0)) return;
    HoleTransform->SetAnchoredPosition(position);
    HoleTransform->SetSizeDelta(size);
}

// Computes in the local space of each target's root canvas. The hole's canvas has the same local space, because both fill the screen.
void TutorialSpotlightController::GetBoundingBox(const Targets& targets, Vec2& position, Vec2& size) const {
    const Transform& holeCanvas = TutorialUtils::RootCanvasOf(HoleTransform->GetSceneObject()).GetTransform();
    Vec2 lowest(std::numeric_limits<float>::infinity()), highest = -lowest;
    for (const Ref<RectTransform>& target : targets) {
        const Transform& canvas = TutorialUtils::RootCanvasOf(target->GetSceneObject()).GetTransform();
        const Vec2 pivot(canvas.PointToLocal(target->Position()));
        const Vec3 canvasSize = target->VectorToWorld(Vec3(target->Size(), 0)) / canvas.LocalScale();
        const Vec2 targetSize(holeCanvas.VectorToLocal(canvasSize) * holeCanvas.LocalScale());
        lowest = glm::min(lowest, pivot - targetSize * target->Pivot());
        highest = glm::max(highest, pivot + targetSize * (Vec2(1) - target->Pivot()));
    }
    position = (lowest + highest) * 0.5f;
    size = highest - lowest;
}

void TutorialSpotlightController::SetFocused(bool focused) {
    Tweens::Kill(*this);
    if (focused) GetSceneObject().SetActive(true);
    Tween tween = Tweens::To(
        *this, [this] { return _focus; }, [this](float focus) { _focus = focus; }, focused ? 1.f : 0.f,
        focused ? FocusAnimDuration : UnfocusAnimDuration);
    tween.SetEase(focused ? Ease::OutCubic : Ease::InCubic).SetUnscaled();
    if (!focused) tween.OnComplete({this, &TutorialSpotlightController::OnUnfocused});
}
void TutorialSpotlightController::OnUnfocused() {
    _focus = 0;
    GetSceneObject().SetActive(false);
}

}  // namespace Orvik::Tutorials
