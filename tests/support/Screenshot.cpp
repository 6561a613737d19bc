#include "tests/support/Screenshot.h"

#include "engine/render/Camera.h"

using namespace Engine;

// Renders the image of the screen into the texture. Cameras that always render into a texture of their own are skipped.
static void RenderCameras(const StrongRef<RenderTexture>& target) {
    const std::vector<Ref<Camera>> cameras = Camera::All();  // a copy, because each call of Camera::All() refills its list
    for (const Ref<Camera>& camera : cameras) {
        if (!camera->IsEnabled() || camera->Target()) continue;
        camera->SetTarget(target);
        camera->Render();
        camera->SetTarget({});
    }
}

StrongRef<PixelTexture> CaptureScreenshot(int width, int height) {
    constexpr int DepthBits = 24;
    const StrongRef<RenderTexture> target = RenderTexture::Make(width, height, DepthBits);
    RenderCameras(target);

    const StrongRef<PixelTexture> screenshot = PixelTexture::Make(width, height, TextureFormat::Rgb24);
    RenderTexture::SetActive(target);
    screenshot->ReadRenderTarget(0, 0, width, height, 0, 0);
    RenderTexture::SetActive({});
    return screenshot;
}
std::vector<std::byte> CaptureScreenshotAsPng(int width, int height) { return CaptureScreenshot(width, height)->Png(); }
