#pragma once
#include "engine/core/Ref.h"

namespace Engine {
class PixelTexture;
class Sprite;
}  // namespace Engine

namespace Brindle::Framework::Core::Helpers {

struct LinearBlur {  // a new picture in which each pixel is the mean of its surroundings
    static Engine::Held<Engine::PixelTexture> Blur(const Engine::PixelTexture& image, int radius, int iterations);
};

struct ScreenshotHelper {  // what the main camera sees, as high as the screen's shape makes it, soft; none without a camera
    static Engine::Held<Engine::Sprite> TakeScreenshot(int widthSize, int blurRadius, int blurIterations);
};

}  // namespace Brindle::Framework::Core::Helpers
