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

// Offset of a screen from its normal position, as a fraction of the screen size; positive to the right or upwards.
float OffsetAt(const ISwipeTransitionController& controller, float progress) {
    const float distance = controller.Mode == SwipeMode::Leaving ? progress : progress - 1;
    const bool isReversed = controller.Direction == SwipeDirection::Left || controller.Direction == SwipeDirection::Down;
    return isReversed ? -distance : distance;
}

// The part of a moving screen that is visible, measured in the direction of the movement. All values are fractions of the screen size.
struct VisiblePart {
    float StartInScreen;   // where the part begins in the image of the screen
    float StartOnDisplay;  // where the part appears on the display
    float Size;
};

// Example: after moving to the right by 30 % of its width, a screen shows its left 70 % on the right 70 % of the display.
VisiblePart VisiblePartAt(float offset) {
    return {.StartInScreen = std::max(-offset, 0.f), .StartOnDisplay = std::max(offset, 0.f), .Size = 1 - std::abs(offset)};
}

// Returns the rectangle with a new position and size in the horizontal or vertical direction. The other direction stays unchanged.
Rect WithExtent(Rect rectangle, bool isHorizontal, float start, float size) {
    if (isHorizontal) {
        rectangle.x = start;
        rectangle.width = size;
    } else {
        rectangle.y = start;
        rectangle.height = size;
    }
    return rectangle;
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
    const bool isHorizontal = IsHorizontal(Direction);  // throws an error if the direction is invalid, even without a cutout
    if (!_cameraCutout) return;

    // CameraCutout ignores empty rectangles, so a small part of the screen must always stay visible.
    constexpr float MinProgress = 0.001f, MaxProgress = 0.999f;
    const float offset = OffsetAt(*this, Math::Clamp(progress, MinProgress, MaxProgress));
    const VisiblePart visible = VisiblePartAt(offset);

    // Cut the visible part out of the camera's image, and draw it at its position on the display.
    Rect& sourceRect = _cameraCutout->CameraCutoutRect;
    Rect& displayRect = _cameraCutout->ViewportCutoutRect;
    sourceRect = WithExtent(sourceRect, isHorizontal, visible.StartInScreen, visible.Size);
    displayRect = WithExtent(displayRect, isHorizontal, visible.StartOnDisplay, visible.Size);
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
    _screenshotTexture =
        Window::CachedRenderTextures::CreateScreenshot(DownSample, /*gammaCorrection=*/true, {~ScreenshotIgnoresLayers.Bits});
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
    _incomingController = SwipeControllerOf(newScreen);
    return {};
}

Routine ASwipeTransition::Swipe(ISwipeTransitionController& outgoing, bool prepareOutgoing) {
    if (!_incomingController) return {};

    // Both screens move in the same direction: the old one out of view, the new one into view.
    outgoing.SetMovement(SwipeMode::Leaving, Direction);
    _incomingController->SetMovement(SwipeMode::Arriving, Direction);

    // Set this flag first, so that Cleanup() also restores the new screen if an error interrupts the preparation.
    _isIncomingPrepared = true;
    if (prepareOutgoing) outgoing.PrepareAnimation();
    _incomingController->PrepareAnimation();

    return Play(Duration, [this, &outgoing](float progress) {
        const float easedProgress = Evaluate(Ease, progress);
        outgoing.Animate(easedProgress);
        if (_incomingController) _incomingController->Animate(easedProgress);
    });
}

void ASwipeTransition::Cleanup() {
    const bool wasPrepared = std::exchange(_isIncomingPrepared, false);
    if (wasPrepared && _incomingController) _incomingController->CleanUpAfterAnimation();
}

void SwipeTransition::Describe(TypeBuilder<SwipeTransition>& type) { type.Base<ASwipeTransition>(); }
Routine SwipeTransition::OnOldScreenClosing(std::shared_ptr<ScreenDetail> oldScreen) {
    _outgoingController = SwipeControllerOf(oldScreen);
    return {};
}
Routine SwipeTransition::Animate() {
    if (!_outgoingController || !_incomingController) return {};
    _isOutgoingPrepared = true;
    return Swipe(*_outgoingController, /*prepareOutgoing=*/true);
}
void SwipeTransition::Cleanup() {
    const bool wasPrepared = std::exchange(_isOutgoingPrepared, false);
    if (wasPrepared && _outgoingController) _outgoingController->CleanUpAfterAnimation();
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
