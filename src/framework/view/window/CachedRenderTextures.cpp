#include "framework/view/window/CachedRenderTextures.h"

#include <algorithm>

#include "engine/core/ProcessState.h"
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
    std::vector<Held<RenderTexture>> Active;
    Signal<> WillRenderBackground, BackgroundRendered;
};
SharedState& State() {
    static constinit ProcessState<SharedState> state;
    return *state;
}

Held<RenderTexture> TakeScreenSized(int downsample, int depthBits) {
    const auto downsampled = [&](int pixels) { return std::max(pixels >> (downsample & 31), 1); };
    return RenderTexture::AcquireFromPool(downsampled(Screen().Width), downsampled(Screen().Height), depthBits);
}
Held<RenderTexture> Acquire(int downsample) { return State().Active.emplace_back(TakeScreenSized(downsample, DepthBits)); }

void Release(Held<RenderTexture>& texture) {
    std::erase(State().Active, texture);
    RenderTexture::ReturnToPool(texture);
}

void RenderCameras(Ref<RenderTexture> destination, LayerMask layers) {
    for (std::size_t i = 0; i < Camera::All().size(); ++i) {
        const Ref<Camera> camera = Camera::All()[i];
        if (!camera || !camera->IsEnabled() || !layers.Contains(camera->GetSceneObject().Layer())) continue;
        const LayerMask previousMask = camera->CullingMask();
        const Held<RenderTexture> previousTarget = camera->Target();
        camera->SetCullingMask({previousMask.Bits & layers.Bits});
        camera->SetTarget(destination);
        camera->Render();
        camera->SetTarget(previousTarget);
        camera->SetCullingMask(previousMask);
    }
}

void SetGammaCorrection(bool on) { Shader::SetGlobalKeyword("GAMMA_CORRECTION", on); }

}  // namespace

const std::vector<Held<RenderTexture>>& ActiveRenderTextures() { return State().Active; }
Signal<>& SignalWillRenderBlurredBackground() { return State().WillRenderBackground; }
Signal<>& SignalBlurredBackgroundRenderingFinished() { return State().BackgroundRendered; }

// ---- Blurred backgrounds

Held<RenderTexture> CreateBackground(const BlurSettings& blur, LayerMask cameraLayerMask) {
    if (!blur.BlurMaterial) return {};
    const Held<RenderTexture> texture = Acquire(0);
    CreateBackground(texture, blur, cameraLayerMask);
    return texture;
}
void ReleaseBackground(Held<RenderTexture>& texture) { Release(texture); }

bool CreateBackground(Ref<RenderTexture> destination, const BlurSettings& blur, LayerMask cameraLayerMask) {
    if (!blur.BlurMaterial) return false;
    TryOrLog([] { State().WillRenderBackground.Dispatch(); });
    RenderCameras(destination, cameraLayerMask);
    TryOrLog([] { State().BackgroundRendered.Dispatch(); });

    Held<RenderTexture> blurred = TakeScreenSized(blur.Downsample, NoDepth), scratch = TakeScreenSized(blur.Downsample, NoDepth);
    SetGammaCorrection(blur.GammaCorrection);
    Graphics::Copy(destination, blurred, blur.BlurMaterial);
    destination->DiscardContents();
    const int pass = 2 * static_cast<int>(blur.KernelSize);  // the passes after it blur horizontally and vertically
    for (int i = 1; i <= blur.Iterations; ++i) {
        blur.BlurMaterial->Set(Shader::Property("_Radius"), blur.Interpolation * static_cast<float>(i));
        Graphics::Copy(blurred, scratch, blur.BlurMaterial, pass + 1);
        blurred->DiscardContents();
        Graphics::Copy(scratch, blurred, blur.BlurMaterial, pass + 2);
        scratch->DiscardContents();
    }
    Graphics::Copy(blurred, destination);
    RenderTexture::ReturnToPool(blurred);
    RenderTexture::ReturnToPool(scratch);
    RenderTexture::SetActive({});
    return true;
}

// ---- Screenshots

Held<RenderTexture> CreateScreenshot(int downsample, bool gammaCorrection, LayerMask cameraLayerMask) {
    const Held<RenderTexture> texture = Acquire(downsample);
    RenderCameras(texture, cameraLayerMask);
    SetGammaCorrection(gammaCorrection);
    RenderTexture::SetActive({});
    return texture;
}
void ReleaseScreenshot(Held<RenderTexture>& texture) { Release(texture); }

}  // namespace Orvik::View::Window::CachedRenderTextures
