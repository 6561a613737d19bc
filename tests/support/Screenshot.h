#pragma once
#include <cstddef>
#include <vector>

#include "engine/render/Texture.h"

// Every enabled camera in one picture, with soft edges, which the hidden window does not have.
Engine::Held<Engine::PixelTexture> CaptureScreenshot(int width, int height);
std::vector<std::byte> CaptureScreenshotAsPng(int width, int height);  // the bytes of its PNG file
