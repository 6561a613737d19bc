#include "framework/view/window/CachedRenderTextures.h"

#include <algorithm>

#include "engine/core/Guarded.h"
#include "engine/core/ProcessState.h"
#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Orvik::View::Window::CachedRenderTextures {
namespace {

struct Shared {
    std::vector<Held<RenderTexture>> Active;
    Signal<> WillRender, Rendered;
};
Shared& State() {
    static constinit ProcessState<Shared> state;
    return *state;
}

Held<RenderTexture> TakeTemporary(int downsample, int depthBits) {
    const auto halved = [&](int pixels) { return std::max(pixels >> (downsample & 31), 1); };
    return RenderTexture::TakeTemporary(halved(Screen().Width), halved(Screen().Height), depthBits);
}
Held<RenderTexture> Take(int downsample) { return State().Active.emplace_back(TakeTemporary(downsample, 24)); }

void Release(Held<RenderTexture>& texture) {
    std::erase(State().Active, texture);
    RenderTexture::GiveBack(texture);
}

void DrawCameras(Ref<RenderTexture> into, LayerMask layers) {
    for (std::size_t i = 0; i < Camera::All().size(); ++i) {
        const Ref<Camera> camera = Camera::All()[i];
        if (!camera || !camera->IsEnabled() || !layers.Contains(camera->GetSceneObject().Layer())) continue;
        const LayerMask mask = camera->CullingMask();
        const Held<RenderTexture> target = camera->Target();
        camera->SetCullingMask({mask.Bits & layers.Bits});
        camera->SetTarget(into);
        camera->Render();
        camera->SetTarget(target);
        camera->SetCullingMask(mask);
    }
}

void SetGammaCorrection(bool on) { Shader::SetGlobalKeyword("GAMMA_CORRECTION", on); }

}  // namespace

const std::vector<Held<RenderTexture>>& ActiveRenderTextures() { return State().Active; }
Signal<>& SignalWillRenderBlurredBackground() { return State().WillRender; }
Signal<>& SignalBlurredBackgroundRenderingFinished() { return State().Rendered; }

// ---- Blurred

Held<RenderTexture> CreateBackground(const Blur& blur, LayerMask cameraLayerMask) {
    if (!blur.BlurMaterial) return {};
    const Held<RenderTexture> texture = Take(0);
    CreateBackground(texture, blur, cameraLayerMask);
    return texture;
}
void ReleaseBackground(Held<RenderTexture>& texture) { Release(texture); }

bool CreateBackground(Ref<RenderTexture> into, const Blur& blur, LayerMask cameraLayerMask) {
    if (!blur.BlurMaterial) return false;
    Guarded([] { State().WillRender.Dispatch(); });
    DrawCameras(into, cameraLayerMask);
    Guarded([] { State().Rendered.Dispatch(); });

    Held<RenderTexture> here = TakeTemporary(blur.Downsample, 0), there = TakeTemporary(blur.Downsample, 0);
    SetGammaCorrection(blur.GammaCorrection);
    Graphics::Copy(into, here, blur.BlurMaterial);
    into->DiscardContents();
    const int pass = 2 * static_cast<int>(blur.KernelSize);
    for (int i = 1; i <= blur.Iterations; ++i) {
        blur.BlurMaterial->Set(Shader::Property("_Radius"), blur.Interpolation * static_cast<float>(i));
        Graphics::Copy(here, there, blur.BlurMaterial, pass + 1);
        here->DiscardContents();
        Graphics::Copy(there, here, blur.BlurMaterial, pass + 2);
        there->DiscardContents();
    }
    Graphics::Copy(here, into);
    RenderTexture::GiveBack(here);
    RenderTexture::GiveBack(there);
    RenderTexture::SetActive({});
    return true;
}

// ---- Plain

Held<RenderTexture> CreateScreenshot(int downsample, bool gammaCorrection, LayerMask cameraLayerMask) {
    const Held<RenderTexture> texture = Take(downsample);
    DrawCameras(texture, cameraLayerMask);
    SetGammaCorrection(gammaCorrection);
    RenderTexture::SetActive({});
    return texture;
}
void ReleaseScreenshot(Held<RenderTexture>& texture) { Release(texture); }

}  // namespace Orvik::View::Window::CachedRenderTextures
