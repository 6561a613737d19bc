#pragma once
#include "framework/view/window/CachedRenderTextures.h"
#include "framework/view/window/WindowController.h"

namespace Engine {
class RawImage;
}

namespace Orvik::View::Window {

// Beside a raw image behind a window's content: shows there what lay behind the window as it opened, blurred. While that fills the
// screen, the cameras below it rest; each further window's picture still has them in it.
class WindowBlurredBackground : public AWindowBlurredBackground {
public:
    static void Describe(Engine::TypeBuilder<WindowBlurredBackground>& type);
    void CreateBackground() override;
    void ReleaseBackground() override;
    Engine::LayerMask LayerMask = Engine::LayerMask::All();  // of the cameras; the window's controller sets it before each opening

protected:
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroy() override;

private:
    CachedRenderTextures::Blur Settings() const;
    bool IsFadedIn() const;

    Engine::Ref<Engine::Material> BlurMaterial;  // none: no background
    int Downsample = 2, Iterations = 2;
    CachedRenderTextures::BlurKernelSize KernelSize = CachedRenderTextures::BlurKernelSize::Medium;
    float Interpolation = 1;
    bool GammaCorrection = false, UpdateEachFrame = false;  // each frame: while its window is the top one
    Engine::Held<Engine::RenderTexture> _renderTexture;
};

}  // namespace Orvik::View::Window
