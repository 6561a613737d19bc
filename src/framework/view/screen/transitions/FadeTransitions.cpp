#include "framework/view/screen/transitions/FadeTransitions.h"

#include "engine/render/Sprite.h"
#include "engine/ui/Image.h"
#include "framework/view/window/CachedRenderTextures.h"

using namespace Engine;

namespace Orvik::View::Screen::Transitions {

namespace FadeOut {

void FadeOutTransition::Describe(TypeBuilder<FadeOutTransition>& type) {
    type.Base<AScreenTransition>()
        .Field<&FadeOutTransition::OptionalSprite>("OptionalSprite")
        .Field<&FadeOutTransition::Color>("Color")
        .Field<&FadeOutTransition::HideDuration>("HideDuration")
        .Field<&FadeOutTransition::HidingEase>("HidingEase")
        .Field<&FadeOutTransition::ShowDuration>("ShowDuration")
        .Field<&FadeOutTransition::ShowingEase>("ShowingEase");
}

Routine FadeOutTransition::OnOldScreenClosing(std::shared_ptr<ScreenDetail>) {
    const Ref<Image> overlay = ScreenTransitionUtils::GetOrCreateImage();
    if (!overlay) return {};
    overlay->SetSprite(OptionalSprite);
    overlay->SetColor(Color.WithAlpha(0));
    overlay->SetEnabled(true);
    const auto fadeIn = [this, overlay](float progress) { overlay->SetColor(Color.WithAlpha(Evaluate(HidingEase, progress))); };
    return Play(HideDuration, fadeIn);
}

Routine FadeOutTransition::Animate() {
    const Ref<Image> overlay = ScreenTransitionUtils::GetOrCreateImage();
    if (!overlay) return {};
    const auto fadeOut = [this, overlay](float progress) { overlay->SetColor(Color.WithAlpha(1 - Evaluate(ShowingEase, progress))); };
    return Play(ShowDuration, fadeOut);
}

void FadeOutTransition::Cleanup() {
    if (Image* overlay = ScreenTransitionUtils::GetOrCreateImage()) overlay->SetEnabled(false);
}

}  // namespace FadeOut

namespace ScreenshotFadeOut {

void ScreenshotFadeOut::Describe(TypeBuilder<ScreenshotFadeOut>& type) {
    type.Base<AScreenTransition>()
        .Field<&ScreenshotFadeOut::Color>("Color")
        .Field<&ScreenshotFadeOut::DownSample>("DownSample")
        .Field<&ScreenshotFadeOut::ScreenshotIgnoresLayers>("ScreenshotIgnoresLayers")
        .Field<&ScreenshotFadeOut::ShowDuration>("ShowDuration")
        .Field<&ScreenshotFadeOut::ShowingEase>("ShowingEase");
}

Routine ScreenshotFadeOut::OnOldScreenClosing(std::shared_ptr<ScreenDetail>) {
    RawImage* overlay = ScreenTransitionUtils::GetOrCreateRawImage();
    if (!overlay) return {};
    _screenshotTexture =
        Window::CachedRenderTextures::CreateScreenshot(DownSample, /*gammaCorrection=*/true, {~ScreenshotIgnoresLayers.Bits});
    overlay->SetTexture(_screenshotTexture);
    overlay->SetColor(Color.WithAlpha(1));
    overlay->SetEnabled(true);
    return {};
}

Routine ScreenshotFadeOut::Animate() {
    const Ref<RawImage> overlay = ScreenTransitionUtils::GetOrCreateRawImage();
    if (!overlay) return {};
    const auto fadeOut = [this, overlay](float progress) { overlay->SetColor(Color.WithAlpha(1 - Evaluate(ShowingEase, progress))); };
    return Play(ShowDuration, fadeOut);
}

void ScreenshotFadeOut::Cleanup() {
    if (RawImage* overlay = ScreenTransitionUtils::GetOrCreateRawImage()) {
        overlay->SetEnabled(false);
        overlay->SetTexture({});
    }
    Window::CachedRenderTextures::ReleaseScreenshot(_screenshotTexture);
}

}  // namespace ScreenshotFadeOut
}  // namespace Orvik::View::Screen::Transitions
