#pragma once
#include <cstddef>
#include <vector>

#include "engine/render/Texture.h"

// Renders all enabled cameras that draw to the screen, and returns the picture in the given size.
Engine::StrongRef<Engine::PixelTexture> CaptureScreenshot(int width, int height);
std::vector<std::byte> CaptureScreenshotAsPng(int width, int height);  // returns the contents of a PNG file
