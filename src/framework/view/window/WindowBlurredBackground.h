#pragma once
#include "framework/view/window/CachedRenderTextures.h"
#include "framework/view/window/WindowController.h"

namespace Engine {
class RawImage;
}

namespace Orvik::View::Window {

// Fills the RawImage on the same scene object with a blurred image of the screen behind the window. While this image is opaque, the
// cameras and images behind it are not drawn to the screen; see Graphics::SkipBelow().
class WindowBlurredBackground : public AWindowBlurredBackground {
public:
    static void Describe(Engine::TypeBuilder<WindowBlurredBackground>& type);
    void CreateBackground() override;
    void ReleaseBackground() override;
    Engine::LayerMask LayerMask = Engine::LayerMask::All();  // layers that appear in the image; set by BaseWindowController

protected:
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroy() override;

private:
    CachedRenderTextures::BlurSettings Settings() const;
    bool IsOpaque() const;
    void RenderWithoutWindow(Engine::CanvasGroup& windowGroup);

    Engine::Ref<Engine::Material> BlurMaterial;  // if null, no image is created
    int Downsample = 2, Iterations = 2;
    CachedRenderTextures::BlurKernelSize KernelSize = CachedRenderTextures::BlurKernelSize::Medium;
    float Interpolation = 1;
    bool GammaCorrection = false;
    bool UpdateEachFrame = false;  // if true, the image is updated in every frame while this window is on top
    Engine::StrongRef<Engine::RenderTexture> _renderTexture;
};

}  // namespace Orvik::View::Window
