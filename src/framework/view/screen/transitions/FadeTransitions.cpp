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
    const Ref<Image> cover = ScreenTransitionUtils::GetOrCreateImage();
    if (!cover) return {};
    cover->SetSprite(OptionalSprite);
    cover->SetColor(Color.WithAlpha(0));
    cover->SetEnabled(true);
    return Play(HideDuration, [this, cover](float progress) { cover->SetColor(Color.WithAlpha(Evaluate(HidingEase, progress))); });
}

Routine FadeOutTransition::Animate() {
    const Ref<Image> cover = ScreenTransitionUtils::GetOrCreateImage();
    if (!cover) return {};
    return Play(ShowDuration, [this, cover](float progress) { cover->SetColor(Color.WithAlpha(1 - Evaluate(ShowingEase, progress))); });
}

void FadeOutTransition::Cleanup() {
    if (Image* cover = ScreenTransitionUtils::GetOrCreateImage()) cover->SetEnabled(false);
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
    RawImage* picture = ScreenTransitionUtils::GetOrCreateRawImage();
    if (!picture) return {};
    _screenshotTexture = Window::CachedRenderTextures::CreateScreenshot(DownSample, true, {~ScreenshotIgnoresLayers.Bits});
    picture->SetTexture(_screenshotTexture);
    picture->SetColor(Color.WithAlpha(1));
    picture->SetEnabled(true);
    return {};
}

Routine ScreenshotFadeOut::Animate() {
    const Ref<RawImage> picture = ScreenTransitionUtils::GetOrCreateRawImage();
    if (!picture) return {};
    return Play(ShowDuration, [this, picture](float progress) { picture->SetColor(Color.WithAlpha(1 - Evaluate(ShowingEase, progress))); });
}

void ScreenshotFadeOut::Cleanup() {
    if (RawImage* picture = ScreenTransitionUtils::GetOrCreateRawImage()) {
        picture->SetEnabled(false);
        picture->SetTexture({});
    }
    Window::CachedRenderTextures::ReleaseScreenshot(_screenshotTexture);
}

}  // namespace ScreenshotFadeOut
}  // namespace Orvik::View::Screen::Transitions
