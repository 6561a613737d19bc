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

CachedRenderTextures::Blur WindowBlurredBackground::Settings() const {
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
    if (!_renderTexture || !(UpdateEachFrame || _renderTexture->IsBlank())) return;
    const auto window = WindowManager::GetParentWindowDetail(GetSceneObject());
    auto* group = window ? window->WindowController()->Get<CanvasGroup>() : nullptr;
    const auto* manager = Core::AGame::Service<WindowManager>();
    if (!group || (manager && manager->GetTopWindow() != window)) return;  // the picture would show the windows above this one
    const float alpha = group->Alpha();                                    // the window itself must not appear in its background
    group->SetAlpha(0);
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
    auto* canvas = GetSceneObject().GetAbove<Canvas>();
    if (const Ref<Camera> camera = canvas ? canvas->Root().WorldCamera() : Ref<Camera>()) Graphics::Cover(*camera);
}

void WindowBlurredBackground::OnDestroy() { ReleaseBackground(); }

}  // namespace Orvik::View::Window
