#pragma once
#include "engine/core/Ref.h"

namespace Engine {
class PixelTexture;
class Sprite;
}  // namespace Engine

namespace Brindle::Framework::Core::Helpers {

struct LinearBlur {
    static Engine::StrongRef<Engine::PixelTexture> Blur(const Engine::PixelTexture& image, int radius, int iterations);
};

struct ScreenshotHelper {
    // Returns a blurred picture of what the main camera sees. `width` is in pixels. Returns null if there is no main camera or `width` is
    // below 1.
    static Engine::StrongRef<Engine::Sprite> TakeScreenshot(int width, int blurRadius, int blurIterations);
};

}  // namespace Brindle::Framework::Core::Helpers
