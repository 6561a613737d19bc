#pragma once
#include "framework/view/window/CachedRenderTextures.h"
#include "framework/view/window/WindowController.h"

namespace Engine {
class RawImage;
}

namespace Orvik::View::Window {

// Shows a blurred picture of what was behind the window when it opened, in the RawImage of the same object. Once the picture is opaque, the
// cameras behind it are no longer rendered, except for the backgrounds of further windows.
class WindowBlurredBackground : public AWindowBlurredBackground {
public:
    static void Describe(Engine::TypeBuilder<WindowBlurredBackground>& type);
    void CreateBackground() override;
    void ReleaseBackground() override;
    Engine::LayerMask LayerMask = Engine::LayerMask::All();  // what the picture shows; set by BaseWindowController before each opening

protected:
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroy() override;

private:
    CachedRenderTextures::BlurSettings Settings() const;
    bool IsOpaque() const;

    Engine::Ref<Engine::Material> BlurMaterial;  // without a material there is no background
    int Downsample = 2, Iterations = 2;
    CachedRenderTextures::BlurKernelSize KernelSize = CachedRenderTextures::BlurKernelSize::Medium;
    float Interpolation = 1;
    bool GammaCorrection = false, UpdateEachFrame = false;  // UpdateEachFrame: only while its window is the top one
    Engine::Held<Engine::RenderTexture> _renderTexture;
};

}  // namespace Orvik::View::Window
