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

static bool IsTopWindow(const WindowManager::WindowPtr& window) {
    const auto* manager = Core::AGame::Service<WindowManager>();
    return !manager || manager->GetTopWindow() == window;
}

void WindowBlurredBackground::OnFrame() {
    if (!_renderTexture) return;
    const bool needsUpdate = UpdateEachFrame || _renderTexture->IsBlank();  // the image is lost if the graphics device was opened again
    if (!needsUpdate) return;

    // Only the top window updates its background. In other backgrounds, the windows above would appear in the image.
    const auto window = WindowManager::GetParentWindowDetail(GetSceneObject());
    if (!window || !IsTopWindow(window)) return;

    auto* group = window->WindowController()->Get<CanvasGroup>();
    if (group) RenderWithoutWindow(*group);
}
void WindowBlurredBackground::RenderWithoutWindow(CanvasGroup& windowGroup) {
    const float alpha = windowGroup.Alpha();
    windowGroup.SetAlpha(0);
    CachedRenderTextures::CreateBackground(_renderTexture, Settings(), LayerMask);
    windowGroup.SetAlpha(alpha);
}

bool WindowBlurredBackground::IsOpaque() const {
    for (const Transform* transform = &GetTransform(); transform; transform = transform->Parent()) {
        const auto* group = transform->GetSceneObject().Get<CanvasGroup>();
        if (group && group->Alpha() < 1) return false;
    }
    return true;
}

// Skips what an opaque background hides. This function runs after the animations of the frame, because they can change the alpha.
void WindowBlurredBackground::OnLateFrame() {
    const bool hasImage = _renderTexture && !_renderTexture->IsBlank();
    if (!hasImage || !IsOpaque()) return;
    auto* canvas = GetSceneObject().FindUpwards<Canvas>();
    if (!canvas) return;
    const Ref<Camera> camera = canvas->Root().WorldCamera();
    if (camera) Graphics::SkipBelow(*camera, *_renderTexture);
}

void WindowBlurredBackground::OnDestroy() { ReleaseBackground(); }

}  // namespace Orvik::View::Window
