#include "tests/support/Screenshot.h"

#include "engine/render/Camera.h"

using namespace Engine;

Held<PixelTexture> CaptureScreenshot(int width, int height) {
    const Held<RenderTexture> target = RenderTexture::Make(width, height, 24);
    for (const Ref<Camera>& camera : std::vector(Camera::All())) {
        if (!camera->IsEnabled() || camera->Target()) continue;
        camera->SetTarget(target);
        camera->Render();
        camera->SetTarget({});
    }
    const Held<PixelTexture> picture = PixelTexture::Make(width, height, TextureFormat::Rgb24);
    RenderTexture::SetActive(target);
    picture->ReadTarget(0, 0, width, height, 0, 0);
    RenderTexture::SetActive({});
    return picture;
}
std::vector<std::byte> CaptureScreenshotAsPng(int width, int height) { return CaptureScreenshot(width, height)->Png(); }
