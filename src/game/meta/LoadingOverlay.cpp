#include "game/meta/LoadingOverlay.h"

#include "engine/motion/UiTweens.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "framework/data/TweenExtensions.h"

using namespace Engine;
using Orvik::Utils::GraphicExtensionMethods;

namespace Kelmar {

void LoadingOverlay::Describe(TypeBuilder<LoadingOverlay>& type) {
    type.Base<Component>()
        .Field<&LoadingOverlay::fadeInDuration>("fadeInDuration")
        .Field<&LoadingOverlay::fadeOutDuration>("fadeOutDuration")
        .Field<&LoadingOverlay::background>("background")
        .Callable<&LoadingOverlay::FadeIn>("FadeIn")
        .Callable<&LoadingOverlay::FadeOut>("FadeOut")
        .Callable<&LoadingOverlay::ShowInstantly>("ShowInstantly")
        .Callable<&LoadingOverlay::HideInstantly>("HideInstantly");
}
void LoadingOverlay::OnWake() { Hide(); }
void LoadingOverlay::OnDisable() {
    _fadeTweener.Kill();
    if (background) GraphicExtensionMethods::SetAlpha(*background, 0);
}
void LoadingOverlay::Hide() { background->GetSceneObject().SetActive(false); }
void LoadingOverlay::FadeIn() {
    _fadeTweener.Kill();
    background->GetSceneObject().SetActive(true);
    _fadeTweener = Tweens::Fade(*background, 1, fadeInDuration);
}
void LoadingOverlay::FadeOut() {
    constexpr float DelaySeconds = 0.1f;
    _fadeTweener.Kill();
    _fadeTweener = Tweens::Fade(*background, 0, fadeOutDuration).SetDelay(DelaySeconds).OnComplete({this, &LoadingOverlay::Hide});
}
void LoadingOverlay::ShowInstantly() {
    _fadeTweener.Kill();
    background->GetSceneObject().SetActive(true);
    GraphicExtensionMethods::SetAlpha(*background, 1);
}
void LoadingOverlay::HideInstantly() {
    _fadeTweener.Kill();
    Hide();
    GraphicExtensionMethods::SetAlpha(*background, 0);
}

}  // namespace Kelmar
