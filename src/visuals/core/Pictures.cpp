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

Held<Sprite> ScreenshotHelper::TakeScreenshot(int widthSize, int blurRadius, int blurIterations) {
    const Ref<Camera> camera = Camera::Main();
    const Vec2 screen = RenderTexture::ActiveSize();
    if (!camera || widthSize < 1 || screen.x < 1) return {};
    const int height = std::max(static_cast<int>(screen.y / screen.x * static_cast<float>(widthSize)), 1);

    const Held<RenderTexture> target = RenderTexture::Make(widthSize, height, 24);
    const Held<RenderTexture> previousTarget = camera->Target(), previousActive = RenderTexture::Active();
    camera->SetTarget(target);
    camera->Render();
    camera->SetTarget(previousTarget);

    RenderTexture::SetActive(target);
    const Held<PixelTexture> picture = PixelTexture::Make(widthSize, height, TextureFormat::Rgb24);
    picture->ReadTarget(0, 0, widthSize, height, 0, 0);
    RenderTexture::SetActive(previousActive);
    return Sprite::Make(LinearBlur::Blur(*picture, blurRadius, blurIterations),
                        {0, 0, static_cast<float>(widthSize), static_cast<float>(height)}, {0.5f, 0.5f}, 1);
}

}  // namespace Brindle::Framework::Core::Helpers
