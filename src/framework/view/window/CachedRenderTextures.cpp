#include "framework/view/window/CachedRenderTextures.h"

#include <algorithm>

#include "engine/core/Resettable.h"
#include "engine/core/TryOrLog.h"
#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Orvik::View::Window::CachedRenderTextures {
namespace {

constexpr int DepthBits = 24, NoDepth = 0;

struct SharedState {
    std::vector<StrongRef<RenderTexture>> Active;
    Signal<> WillRenderBackground, BackgroundRendered;
};
SharedState& State() {
    static constinit Resettable<SharedState> state;
    return *state;
}

// Returns a texture with the size of the screen, whose width and height are halved `downsample` times.
StrongRef<RenderTexture> AcquireScreenSizedTexture(int downsample, int depthBits) {
    const int shift = downsample & 31;  // shifting by more than 31 bits would be undefined behaviour
    const int width = std::max(Screen().Width >> shift, 1);
    const int height = std::max(Screen().Height >> shift, 1);
    return RenderTexture::AcquireFromPool(width, height, depthBits);
}
StrongRef<RenderTexture> CreateActiveTexture(int downsample) {
    return State().Active.emplace_back(AcquireScreenSizedTexture(downsample, DepthBits));
}

void Release(StrongRef<RenderTexture>& texture) {
    std::erase(State().Active, texture);
    RenderTexture::ReturnToPool(texture);
}

// Renders the requested layers to the destination, then restores the settings of the camera.
void RenderCamera(Ref<Camera> camera, Ref<RenderTexture> destination, LayerMask layers) {
    const LayerMask previousMask = camera->CullingMask();
    const StrongRef<RenderTexture> previousTarget = camera->Target();
    camera->SetCullingMask({previousMask.Bits & layers.Bits});
    camera->SetTarget(destination);
    camera->Render();
    camera->SetTarget(previousTarget);
    camera->SetCullingMask(previousMask);
}

void RenderCameras(Ref<RenderTexture> destination, LayerMask layers) {
    for (std::size_t i = 0; i < Camera::All().size(); ++i) {  // not range-based, because the list may change while a camera renders
        const Ref<Camera> camera = Camera::All()[i];
        if (!camera || !camera->IsEnabled()) continue;
        if (layers.Contains(camera->GetSceneObject().Layer())) RenderCamera(camera, destination, layers);
    }
}

void SetGammaCorrection(bool on) { Shader::SetGlobalKeyword("GAMMA_CORRECTION", on); }

}  // namespace

const std::vector<StrongRef<RenderTexture>>& ActiveRenderTextures() { return State().Active; }
Signal<>& SignalWillRenderBlurredBackground() { return State().WillRenderBackground; }
Signal<>& SignalBlurredBackgroundRenderingFinished() { return State().BackgroundRendered; }

// ---- Blurred backgrounds

StrongRef<RenderTexture> CreateBackground(const BlurSettings& blur, LayerMask cameraLayerMask) {
    if (!blur.BlurMaterial) return {};
    const StrongRef<RenderTexture> texture = CreateActiveTexture(/*downsample=*/0);
    CreateBackground(texture, blur, cameraLayerMask);
    return texture;
}
void ReleaseBackground(StrongRef<RenderTexture>& texture) { Release(texture); }

// Pass 0 of the blur shader reduces the size of the image. A horizontal and a vertical blur pass for each kernel size follow.
static int HorizontalPass(BlurKernelSize kernelSize) { return 1 + 2 * static_cast<int>(kernelSize); }

static void BlurTexture(const StrongRef<RenderTexture>& texture, const StrongRef<RenderTexture>& scratch, const BlurSettings& blur) {
    const int horizontalPass = HorizontalPass(blur.KernelSize);
    const int verticalPass = horizontalPass + 1;
    const float radiusStep = blur.Interpolation;
    for (int i = 1; i <= blur.Iterations; ++i) {
        blur.BlurMaterial->Set(Shader::Property("_Radius"), radiusStep * static_cast<float>(i));
        Graphics::Copy(texture, scratch, blur.BlurMaterial, horizontalPass);
        texture->DiscardContents();
        Graphics::Copy(scratch, texture, blur.BlurMaterial, verticalPass);
        scratch->DiscardContents();
    }
}

static void RenderSharpImage(Ref<RenderTexture> destination, LayerMask cameraLayerMask) {
    TryOrLog([] { State().WillRenderBackground.Dispatch(); });
    RenderCameras(destination, cameraLayerMask);
    TryOrLog([] { State().BackgroundRendered.Dispatch(); });
}
bool CreateBackground(Ref<RenderTexture> destination, const BlurSettings& blur, LayerMask cameraLayerMask) {
    if (!blur.BlurMaterial) return false;

    // First render the sharp image to the destination. The blurred image replaces it at the end.
    RenderSharpImage(destination, cameraLayerMask);

    // Copy the sharp image to a smaller texture, and blur the copy.
    StrongRef<RenderTexture> blurred = AcquireScreenSizedTexture(blur.Downsample, NoDepth);
    StrongRef<RenderTexture> scratch = AcquireScreenSizedTexture(blur.Downsample, NoDepth);
    SetGammaCorrection(blur.GammaCorrection);
    Graphics::Copy(destination, blurred, blur.BlurMaterial);
    destination->DiscardContents();
    BlurTexture(blurred, scratch, blur);

    // Enlarge the blurred image to the full size, and return the temporary textures.
    Graphics::Copy(blurred, destination);
    RenderTexture::ReturnToPool(blurred);
    RenderTexture::ReturnToPool(scratch);
    RenderTexture::SetActive({});
    return true;
}

// ---- Screenshots

StrongRef<RenderTexture> CreateScreenshot(int downsample, bool gammaCorrection, LayerMask cameraLayerMask) {
    const StrongRef<RenderTexture> texture = CreateActiveTexture(downsample);
    RenderCameras(texture, cameraLayerMask);
    SetGammaCorrection(gammaCorrection);
    RenderTexture::SetActive({});
    return texture;
}
void ReleaseScreenshot(StrongRef<RenderTexture>& texture) { Release(texture); }

}  // namespace Orvik::View::Window::CachedRenderTextures
