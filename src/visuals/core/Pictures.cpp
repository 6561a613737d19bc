#include "visuals/core/Pictures.h"

#include "engine/render/Camera.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"
#include "framework/data/PictureHelpers.h"

using namespace Engine;

namespace Brindle::Framework::Core::Helpers {

Held<PixelTexture> LinearBlur::Blur(const PixelTexture& image, int radius, int iterations) {
    const Held<PixelTexture> copy = PixelTexture::Make(image.Width(), image.Height(), image.Format());
    copy->SetPixels(image.Pixels());
    return Orvik::Utils::BlurHelper::Blur(copy, radius, iterations);
}

static Held<PixelTexture> CapturePixels(Camera& camera, int width, int height) {
    // Let the camera draw to a texture.
    constexpr int depthBits = 24;
    const Held<RenderTexture> screenshot = RenderTexture::Make(width, height, depthBits);
    const Held<RenderTexture> previousTarget = camera.Target();
    const Held<RenderTexture> previousActive = RenderTexture::Active();
    camera.SetTarget(screenshot);
    camera.Render();
    camera.SetTarget(previousTarget);

    // Copy the pixels to memory. ReadTarget() reads from the active texture.
    RenderTexture::SetActive(screenshot);
    const Held<PixelTexture> pixels = PixelTexture::Make(width, height, TextureFormat::Rgb24);
    pixels->ReadTarget(0, 0, width, height, 0, 0);
    RenderTexture::SetActive(previousActive);
    return pixels;
}

Held<Sprite> ScreenshotHelper::TakeScreenshot(int width, int blurRadius, int blurIterations) {
    const Ref<Camera> camera = Camera::Main();
    const Vec2 screenSize = RenderTexture::ActiveSize();
    if (!camera || width < 1 || screenSize.x < 1) return {};

    // Keep the aspect ratio of the active render target.
    const int height = std::max(static_cast<int>(screenSize.y / screenSize.x * static_cast<float>(width)), 1);

    const Held<PixelTexture> pixels = CapturePixels(*camera, width, height);
    const Held<PixelTexture> blurred = LinearBlur::Blur(*pixels, blurRadius, blurIterations);
    const Rect wholeTexture{0, 0, static_cast<float>(width), static_cast<float>(height)};
    constexpr Vec2 center{0.5f, 0.5f};
    constexpr float pixelsPerUnit = 1;
    return Sprite::Make(blurred, wholeTexture, center, pixelsPerUnit);
}

}  // namespace Brindle::Framework::Core::Helpers
