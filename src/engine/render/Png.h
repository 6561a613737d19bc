#pragma once
#include <cstddef>
#include <span>
#include <vector>

#include "engine/core/MathTypes.h"

namespace Engine::Png {

// Row 0 of the pixels is at the bottom of the picture.
std::vector<std::byte> Write(std::span<const Rgba8> pixels, int width, int height, bool hasAlpha);
std::vector<Rgba8> Read(std::span<const std::byte> file, int& width, int& height);  // empty if the file is not a valid PNG

}  // namespace Engine::Png
