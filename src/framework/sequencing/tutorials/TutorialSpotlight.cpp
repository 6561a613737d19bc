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
    UpdateHoleShape();
    HoleMaterial->Set(Properties().Focus, _isBlurredBackgroundRendering ? 0 : _focus);

    // Do not waste time on drawing the shadow while it is completely transparent.
    auto* shadow = Get<Graphic>();
    if (shadow) shadow->SetEnabled(_focus > 0);
}
static void SetHole(Material& material, Vec2 center, float cornerRadius, Vec2 halfStraightEdges) {
    material.Set(Properties().CenterX, center.x);
    material.Set(Properties().CenterY, center.y);
    material.Set(Properties().Radius, cornerRadius);
    material.Set(Properties().ElongationX, halfStraightEdges.x);
    material.Set(Properties().ElongationY, halfStraightEdges.y);
}
void TutorialSpotlightController::UpdateHoleShape() {
    // Convert the rectangle of the hole to pixels.
    const float pixelsPerUnit = _parentCanvas->ScaleFactor();
    const Vec2 center = HoleTransform->AnchoredPosition() * pixelsPerUnit;
    const Vec2 halfSize = HoleTransform->Size() * (pixelsPerUnit * 0.5f);

    // By default, the hole is a circle through the corners of the rectangle. With a smaller radius, the hole is a rounded rectangle.
    float radius = glm::length(halfSize);
    Vec2 halfStraightEdges(0);  // zero for a circle
    const bool hasRadiusLimit = MaxCornerRadius >= 1;
    if (hasRadiusLimit) {
        radius = std::min(radius, MaxCornerRadius);
        halfStraightEdges = glm::max(halfSize - radius, Vec2(0));
    }
    SetHole(*HoleMaterial, center, radius, halfStraightEdges);
}

void TutorialSpotlightController::FocusAt(const Targets& targets) {
    Vec2 position, size;
    GetBoundingBox(targets, position, size);
    const bool hasArea = size.x > 0 && size.y > 0;
    if (!hasArea) return;

    _targets = targets;
    MoveHoleTo(position, size);
    SetFocused(true);
    UpdateShader();
}
void TutorialSpotlightController::MoveHoleTo(Vec2 position, Vec2 size) {
    Tweens::Kill(*HoleTransform);
    const bool isHoleVisible = _focus > 0;
    if (isHoleVisible) {
        _holeMovement = Tweens::AnchoredMove(*HoleTransform, position, MoveAnimDuration).SetEase(Ease::InOutCubic).SetUnscaled();
        Tweens::SizeDelta(*HoleTransform, size, MoveAnimDuration).SetEase(Ease::InOutCubic).SetUnscaled();
    } else {
        HoleTransform->SetAnchoredPosition(position);
        HoleTransform->SetSizeDelta(size);
    }
}

void TutorialSpotlightController::OnLateFrame() {
    FollowTargets();
    UpdateShader();
}
void TutorialSpotlightController::FollowTargets() {
    if (_holeMovement.Exists()) return;  // the hole is still gliding to the targets
    const bool isAnyTargetDestroyed = std::ranges::any_of(_targets, [](const auto& target) { return !target; });
    if (isAnyTargetDestroyed) return;

    // Move the hole along with the targets.
    Vec2 position, size;
    GetBoundingBox(_targets, position, size);
    const bool hasArea = size.x > 0 && size.y > 0;
    if (!hasArea) return;
    HoleTransform->SetAnchoredPosition(position);
    HoleTransform->SetSizeDelta(size);
}

namespace {

struct Corners {
    Vec2 LowerLeft, UpperRight;
};

// Returns the corners of the target, as local positions on the canvas of the hole.
Corners CornersOnHoleCanvas(const RectTransform& target, const Transform& holeCanvas) {
    // Measure the target relative to its own canvas. All root canvases fill the screen, so the result is also valid on the canvas of the
    // hole.
    const Transform& targetCanvas = TutorialUtils::RootCanvasOf(target.GetSceneObject()).GetTransform();
    const Vec2 pivotPosition(targetCanvas.PointToLocal(target.Position()));
    const Vec3 sizeOnCanvas = target.VectorToWorld(Vec3(target.Size(), 0)) / targetCanvas.LocalScale();
    const Vec2 size(holeCanvas.VectorToLocal(sizeOnCanvas) * holeCanvas.LocalScale());

    return {pivotPosition - size * target.Pivot(), pivotPosition + size * (Vec2(1) - target.Pivot())};
}

}  // namespace

void TutorialSpotlightController::GetBoundingBox(const Targets& targets, Vec2& position, Vec2& size) const {
    const Transform& holeCanvas = TutorialUtils::RootCanvasOf(HoleTransform->GetSceneObject()).GetTransform();

    // Begin with an empty rectangle, and extend it by the rectangle of each target.
    Vec2 lowerLeft(std::numeric_limits<float>::infinity());
    Vec2 upperRight = -lowerLeft;
    for (const Ref<RectTransform>& target : targets) {
        const Corners corners = CornersOnHoleCanvas(*target, holeCanvas);
        lowerLeft = glm::min(lowerLeft, corners.LowerLeft);
        upperRight = glm::max(upperRight, corners.UpperRight);
    }

    position = (lowerLeft + upperRight) * 0.5f;
    size = upperRight - lowerLeft;
}

void TutorialSpotlightController::SetFocused(bool focused) {
    Tweens::Kill(*this);
    if (focused) GetSceneObject().SetActive(true);
    const float targetFocus = focused ? 1 : 0;
    const float duration = focused ? FocusAnimDuration : UnfocusAnimDuration;
    Tween tween = Tweens::To(
        *this, [this] { return _focus; }, [this](float focus) { _focus = focus; }, targetFocus, duration);
    tween.SetEase(focused ? Ease::OutCubic : Ease::InCubic).SetUnscaled();
    if (!focused) tween.OnComplete({this, &TutorialSpotlightController::OnUnfocused});
}
void TutorialSpotlightController::OnUnfocused() {
    _focus = 0;
    GetSceneObject().SetActive(false);
}

}  // namespace Orvik::Tutorials
