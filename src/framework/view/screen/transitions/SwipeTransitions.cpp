#include "framework/view/screen/transitions/SwipeTransitions.h"

#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Image.h"
#include "framework/core/RectExtensions.h"
#include "framework/view/screen/ScreenController.h"
#include "framework/view/window/CachedRenderTextures.h"

using namespace Engine;
using namespace Orvik::Core::ExtensionMethods;

namespace Orvik::View::Screen::Transitions::Swipe {
namespace {

bool IsHorizontal(SwipeDirection direction) {
    switch (direction) {
        case SwipeDirection::Left:
        case SwipeDirection::Right:
            return true;
        case SwipeDirection::Down:
        case SwipeDirection::Up:
            return false;
    }
    throw ArgumentRangeError("Direction", static_cast<int>(direction));
}

// Offset of a screen from its normal position, as a ratio of the screen size; positive to the right or upwards.
float OffsetAt(const ISwipeTransitionController& controller, float progress) {
    const float distance = controller.Mode == SwipeMode::Leaving ? progress : progress - 1;
    return controller.Direction == SwipeDirection::Left || controller.Direction == SwipeDirection::Down ? -distance : distance;
}

}  // namespace

// ---- CameraSwipeTransitionController

void CameraSwipeTransitionController::Describe(TypeBuilder<CameraSwipeTransitionController>& type) {
    type.Base<Component>()
        .Field<&CameraSwipeTransitionController::_cameraCutout>("_cameraCutout")
        .Field<&CameraSwipeTransitionController::RootCanvas>("RootCanvas");
}

void CameraSwipeTransitionController::PrepareAnimation() {
    if (_cameraCutout) _cameraCutout->TakeSettingsSnapshot();
    if (!RootCanvas) return;
    _prevRenderMode = RootCanvas->Mode();
    RootCanvas->SetMode(Canvas::RenderMode::World);
    if (auto* raycaster = RootCanvas->Get<PointerRaycaster>()) {
        _prevRaycasterEnabled = raycaster->IsEnabled();
        raycaster->SetEnabled(false);
    }
}

void CameraSwipeTransitionController::Animate(float progress) {
    const bool isHorizontal = IsHorizontal(Direction);
    if (!_cameraCutout) return;
    // A small part of the screen always stays visible, because CameraCutout ignores empty rectangles.
    const float offset = OffsetAt(*this, Math::Clamp(progress, 0.001f, 0.999f));
    const float visibleRatio = 1 - std::abs(offset);
    const auto cut = [&](Rect& rectangle, float start) {
        if (isHorizontal) {
            rectangle.x = std::max(start, 0.f);
            rectangle.width = visibleRatio;
        } else {
            rectangle.y = std::max(start, 0.f);
            rectangle.height = visibleRatio;
        }
    };
    cut(_cameraCutout->ViewportCutoutRect, offset);
    cut(_cameraCutout->CameraCutoutRect, -offset);
    _cameraCutout->Apply();
}

void CameraSwipeTransitionController::CleanUpAfterAnimation() {
    if (_cameraCutout) _cameraCutout->RestoreSettingsSnapshot();
    if (!RootCanvas) return;
    RootCanvas->SetMode(_prevRenderMode);
    if (auto* raycaster = RootCanvas->Get<PointerRaycaster>()) raycaster->SetEnabled(_prevRaycasterEnabled);
}

// ---- ImageSwipeTransitionController

void ImageSwipeTransitionController::Describe(TypeBuilder<ImageSwipeTransitionController>& type) {
    type.Field<&ImageSwipeTransitionController::Color>("Color")
        .Field<&ImageSwipeTransitionController::DownSample>("DownSample")
        .Field<&ImageSwipeTransitionController::ScreenshotIgnoresLayers>("ScreenshotIgnoresLayers");
}

void ImageSwipeTransitionController::PrepareAnimation() {
    RawImage* image = ScreenTransitionUtils::GetOrCreateRawImage();
    if (!image) return;
    _screenshotTexture = Window::CachedRenderTextures::CreateScreenshot(DownSample, true, {~ScreenshotIgnoresLayers.Bits});
    image->SetTexture(_screenshotTexture);
    image->SetColor(Color);
    image->SetEnabled(true);
}

void ImageSwipeTransitionController::Animate(float progress) {
    const Vec2 axis = IsHorizontal(Direction) ? Vec2(1, 0) : Vec2(0, 1);
    const Vec2 offset = axis * OffsetAt(*this, progress);
    RawImage* image = ScreenTransitionUtils::GetOrCreateRawImage();
    if (!image) return;
    image->Rectangle().SetAnchorMin(offset);
    image->Rectangle().SetAnchorMax(offset + Vec2(1));
}

void ImageSwipeTransitionController::CleanUpAfterAnimation() {
    if (RawImage* image = ScreenTransitionUtils::GetOrCreateRawImage()) {
        RectTransformExtensions::SetAnchor(image->Rectangle(), AnchorPresets::StretchAll);
        image->SetEnabled(false);
        image->SetTexture({});
    }
    Window::CachedRenderTextures::ReleaseScreenshot(_screenshotTexture);
}

// ---- Transitions

void ASwipeTransition::Describe(TypeBuilder<ASwipeTransition>& type) {
    type.Base<AScreenTransition>()
        .Field<&ASwipeTransition::Direction>("Direction")
        .Field<&ASwipeTransition::Ease>("Ease")
        .Field<&ASwipeTransition::Duration>("Duration");
}

Ref<ISwipeTransitionController> ASwipeTransition::SwipeControllerOf(const std::shared_ptr<ScreenDetail>& screen) {
    const BaseScreenController* controller = screen ? screen->ScreenController() : nullptr;
    return controller ? controller->Get<ISwipeTransitionController>() : nullptr;
}

Routine ASwipeTransition::OnNewScreenLoaded(std::shared_ptr<ScreenDetail> newScreen) {
    _arrivingController = SwipeControllerOf(newScreen);
    return {};
}

Routine ASwipeTransition::Swipe(ISwipeTransitionController& leaving, bool prepareLeaving) {
    if (!_arrivingController) return {};
    leaving.Mode = SwipeMode::Leaving;
    _arrivingController->Mode = SwipeMode::Arriving;
    leaving.Direction = _arrivingController->Direction = Direction;
    _isArrivingPrepared = true;
    if (prepareLeaving) leaving.PrepareAnimation();
    _arrivingController->PrepareAnimation();
    return Play(Duration, [this, &leaving](float progress) {
        const float eased = Evaluate(Ease, progress);
        leaving.Animate(eased);
        if (_arrivingController) _arrivingController->Animate(eased);
    });
}

void ASwipeTransition::Cleanup() {
    if (std::exchange(_isArrivingPrepared, false) && _arrivingController) _arrivingController->CleanUpAfterAnimation();
}

void SwipeTransition::Describe(TypeBuilder<SwipeTransition>& type) { type.Base<ASwipeTransition>(); }
Routine SwipeTransition::OnOldScreenClosing(std::shared_ptr<ScreenDetail> oldScreen) {
    _leavingController = SwipeControllerOf(oldScreen);
    return {};
}
Routine SwipeTransition::Animate() {
    if (!_leavingController || !_arrivingController) return {};
    _isLeavingPrepared = true;
    return Swipe(*_leavingController, true);
}
void SwipeTransition::Cleanup() {
    if (std::exchange(_isLeavingPrepared, false) && _leavingController) _leavingController->CleanUpAfterAnimation();
    ASwipeTransition::Cleanup();
}

void ScreenshotSwipeTransition::Describe(TypeBuilder<ScreenshotSwipeTransition>& type) {
    type.Base<ASwipeTransition>().Field<&ScreenshotSwipeTransition::ScreenshotController>("ScreenshotController");
}
Routine ScreenshotSwipeTransition::OnOldScreenClosing(std::shared_ptr<ScreenDetail>) {
    ScreenshotController.PrepareAnimation();
    return {};
}
void ScreenshotSwipeTransition::Cleanup() {
    ScreenshotController.CleanUpAfterAnimation();
    ASwipeTransition::Cleanup();
}

}  // namespace Orvik::View::Screen::Transitions::Swipe
