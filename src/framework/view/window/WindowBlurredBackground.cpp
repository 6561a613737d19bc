#include "framework/view/window/WindowBlurredBackground.h"

#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;

namespace Orvik::View::Window {

void WindowBlurredBackground::Describe(TypeBuilder<WindowBlurredBackground>& type) {
    type.Base<AWindowBlurredBackground>()
        .Field<&WindowBlurredBackground::BlurMaterial>("BlurMaterial")
        .Field<&WindowBlurredBackground::Downsample>("Downsample")
        .Field<&WindowBlurredBackground::Iterations>("Iterations")
        .Field<&WindowBlurredBackground::KernelSize>("KernelSize")
        .Field<&WindowBlurredBackground::Interpolation>("Interpolation")
        .Field<&WindowBlurredBackground::GammaCorrection>("GammaCorrection")
        .Field<&WindowBlurredBackground::LayerMask>("LayerMask")
        .Field<&WindowBlurredBackground::UpdateEachFrame>("UpdateEachFrame");
}

CachedRenderTextures::BlurSettings WindowBlurredBackground::Settings() const {
    return {BlurMaterial, Downsample, Iterations, KernelSize, Interpolation, GammaCorrection};
}

void WindowBlurredBackground::CreateBackground() {
    if (!BlurMaterial) return;
    ReleaseBackground();
    _renderTexture = CachedRenderTextures::CreateBackground(Settings(), LayerMask);
    if (auto* image = Get<RawImage>()) image->SetTexture(_renderTexture);
}

void WindowBlurredBackground::ReleaseBackground() {
    if (!_renderTexture) return;
    if (auto* image = Get<RawImage>()) image->SetTexture({});
    CachedRenderTextures::ReleaseBackground(_renderTexture);
}

void WindowBlurredBackground::OnFrame() {
    if (!_renderTexture) return;
    const bool needsUpdate = UpdateEachFrame || _renderTexture->IsBlank();  // blank after the graphics device was lost
    if (!needsUpdate) return;
    const auto window = WindowManager::GetParentWindowDetail(GetSceneObject());
    if (!window) return;
    const auto* manager = Core::AGame::Service<WindowManager>();
    if (manager && manager->GetTopWindow() != window) return;  // otherwise the picture would show the windows above this one
    auto* group = window->WindowController()->Get<CanvasGroup>();
    if (!group) return;

    const float alpha = group->Alpha();
    group->SetAlpha(0);  // the window itself must not appear in its background
    CachedRenderTextures::CreateBackground(_renderTexture, Settings(), LayerMask);
    group->SetAlpha(alpha);
}

bool WindowBlurredBackground::IsOpaque() const {
    for (const Transform* transform = &GetTransform(); transform; transform = transform->Parent())
        if (const auto* group = transform->GetSceneObject().Get<CanvasGroup>(); group && group->Alpha() < 1) return false;
    return true;
}

void WindowBlurredBackground::OnLateFrame() {  // late, because the animations of this frame have set the alpha by then
    if (!_renderTexture || _renderTexture->IsBlank() || !IsOpaque()) return;
    auto* canvas = GetSceneObject().FindUpwards<Canvas>();
    if (!canvas) return;
    const Ref<Camera> camera = canvas->Root().WorldCamera();
    if (camera) Graphics::SkipCamerasBelow(*camera);
}

void WindowBlurredBackground::OnDestroy() { ReleaseBackground(); }

}  // namespace Orvik::View::Window
