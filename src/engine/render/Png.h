#pragma once
#include <cstddef>
#include <span>
#include <vector>

#include "engine/core/MathTypes.h"

// PNG files. Row 0 of the pixels is at the bottom of the picture.
namespace Engine::Png {

std::vector<std::byte> Encode(std::span<const Rgba8> pixels, int width, int height, bool hasAlpha);
// Returns an empty list if the file is not a valid PNG, or if its width or height is more than 16384 pixels.
std::vector<Rgba8> Decode(std::span<const std::byte> file, int& width, int& height);

}  // namespace Engine::Png
