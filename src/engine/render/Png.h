#pragma once
#include <cstddef>
#include <span>
#include <vector>

#include "engine/core/MathTypes.h"

// PNG files. Row 0 of the pixels is at the bottom of the picture.
namespace Engine {

struct DecodedPng {
    int Width = 0, Height = 0;
    std::vector<Rgba8> Pixels;
};

std::vector<std::byte> EncodePng(std::span<const Rgba8> pixels, int width, int height, bool hasAlpha);
// Returns a result without pixels if the file is not a valid PNG, or if its width or height is more than 16384 pixels.
DecodedPng DecodePng(std::span<const std::byte> file);

}  // namespace Engine
