#pragma once
#include "engine/core/MathTypes.h"
#include "engine/motion/Ease.h"
#include "engine/physics/Layers.h"
#include "engine/render/Texture.h"
#include "framework/view/screen/transitions/ScreenTransition.h"

namespace Engine {
class Sprite;
}

namespace Orvik::View::Screen::Transitions {

namespace FadeOut {
class FadeOutTransition : public AScreenTransition {  // an image fades in over the old screen, then out over the new one
public:
    static void Describe(Engine::TypeBuilder<FadeOutTransition>& type);
    Engine::Routine OnOldScreenClosing(std::shared_ptr<ScreenDetail> oldScreen) override;
    bool DisposeOldScreenBeforeAnimation() const override { return true; }
    Engine::Routine Animate() override;
    void Cleanup() override;

private:
    Engine::Ref<Engine::Sprite> OptionalSprite;
    Engine::Color Color{0, 0, 0, 1};
    float HideDuration = 0.5f, ShowDuration = 0.3f;
    Engine::Ease HidingEase = Engine::Ease::OutQuad, ShowingEase = Engine::Ease::InQuad;
};
}  // namespace FadeOut

namespace ScreenshotFadeOut {
class ScreenshotFadeOut : public AScreenTransition {  // a screenshot of the old screen fades out over the new one
public:
    static void Describe(Engine::TypeBuilder<ScreenshotFadeOut>& type);
    Engine::Routine OnOldScreenClosing(std::shared_ptr<ScreenDetail> oldScreen) override;
    bool DisposeOldScreenBeforeAnimation() const override { return true; }
    Engine::Routine Animate() override;
    void Cleanup() override;

private:
    Engine::Color Color{1, 1, 1, 1};
    int DownSample = 0;  // number of times that the width and height of the screenshot are halved
    Engine::LayerMask ScreenshotIgnoresLayers;
    float ShowDuration = 0.3f;
    Engine::Ease ShowingEase = Engine::Ease::InQuad;
    Engine::StrongRef<Engine::RenderTexture> _screenshotTexture;
};
}  // namespace ScreenshotFadeOut

}  // namespace Orvik::View::Screen::Transitions
