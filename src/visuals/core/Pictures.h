#pragma once
#include "engine/core/Ref.h"

namespace Engine {
class PixelTexture;
class Sprite;
}  // namespace Engine

namespace Brindle::Framework::Core::Helpers {

struct LinearBlur {  // returns a copy in which each pixel is the average of its surroundings
    static Engine::Held<Engine::PixelTexture> Blur(const Engine::PixelTexture& image, int radius, int iterations);
};

// Takes a blurred picture of what the main camera sees, with the aspect ratio of the screen. Returns null without a camera.
struct ScreenshotHelper {
    static Engine::Held<Engine::Sprite> TakeScreenshot(int widthSize, int blurRadius, int blurIterations);
};

}  // namespace Brindle::Framework::Core::Helpers
