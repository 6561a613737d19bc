#include "visuals/core/Pictures.h"

#include "engine/render/Camera.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"
#include "framework/data/PictureHelpers.h"

using namespace Engine;

namespace Brindle::Framework::Core::Helpers {

StrongRef<PixelTexture> LinearBlur::Blur(const PixelTexture& image, int radius, int iterations) {
    const StrongRef<PixelTexture> copy = PixelTexture::Make(image.Width(), image.Height(), image.Format());
    copy->SetPixels(image.Pixels());
    return Orvik::Utils::BlurHelper::Blur(copy, radius, iterations);
}

static StrongRef<PixelTexture> CapturePixels(Camera& camera, int width, int height) {
    // Let the camera draw to a texture.
    constexpr int depthBits = 24;
    const StrongRef<RenderTexture> screenshot = RenderTexture::Make(width, height, depthBits);
    const StrongRef<RenderTexture> previousTarget = camera.Target();
    const StrongRef<RenderTexture> previousActive = RenderTexture::Active();
    camera.SetTarget(screenshot);
    camera.Render();
    camera.SetTarget(previousTarget);

    // Copy the pixels to memory. ReadRenderTarget() reads from the active texture.
    RenderTexture::SetActive(screenshot);
    const StrongRef<PixelTexture> pixels = PixelTexture::Make(width, height, TextureFormat::Rgb24);
    pixels->ReadRenderTarget(0, 0, width, height, 0, 0);
    RenderTexture::SetActive(previousActive);
    return pixels;
}

StrongRef<Sprite> ScreenshotHelper::TakeScreenshot(int width, int blurRadius, int blurIterations) {
    const Ref<Camera> camera = Camera::Main();
    const Vec2 screenSize = RenderTexture::ActiveSize();
    if (!camera || width < 1 || screenSize.x < 1) return {};

    // Keep the aspect ratio of the active render target.
    const int height = std::max(static_cast<int>(screenSize.y / screenSize.x * static_cast<float>(width)), 1);

    const StrongRef<PixelTexture> pixels = CapturePixels(*camera, width, height);
    const StrongRef<PixelTexture> blurred = LinearBlur::Blur(*pixels, blurRadius, blurIterations);
    const Rect wholeTexture{0, 0, static_cast<float>(width), static_cast<float>(height)};
    constexpr Vec2 center{0.5f, 0.5f};
    constexpr float pixelsPerUnit = 1;
    return Sprite::Make(blurred, wholeTexture, center, pixelsPerUnit);
}

}  // namespace Brindle::Framework::Core::Helpers
