#pragma once
#include <cstddef>
#include <vector>

// Every enabled camera into one picture, with soft edges, which the hidden window does not have. The bytes of a PNG file.
std::vector<std::byte> Photograph(int width, int height);
