#pragma once
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace Engine {
class Image;
}

namespace Kelmar {

// Covers the whole screen while the player has to wait.
class LoadingOverlay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LoadingOverlay>& type);
    bool IsFading() const { return _fadeTweener.IsPlaying(); }
    void FadeIn();
    void FadeOut();
    void ShowInstantly();
    void HideInstantly();

protected:
    void OnWake() override;
    void OnDisable() override;  // resets the alpha, so that the next FadeIn() starts from 0

private:
    void Hide();

    float fadeInDuration = 0.2f, fadeOutDuration = 0.4f;
    Engine::Ref<Engine::Image> background;
    Engine::Tween _fadeTweener;
};

}  // namespace Kelmar
