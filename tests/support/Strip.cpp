#include "tests/support/Strip.h"

#include <algorithm>
#include <cmath>

#include "engine/platform/Files.h"
#include "tests/support/Photograph.h"

using namespace Engine;

Strip::Strip(int width, int height) : _width(width), _height(height) {}

void Strip::Add() { _pictures.push_back(TakePicture(_width, _height)); }

void Strip::Write(const std::filesystem::path& file) const {
    if (_pictures.empty()) return;
    constexpr int Gap = 8;
    const int count = static_cast<int>(_pictures.size());
    const int square = static_cast<int>(std::ceil(std::sqrt(static_cast<double>(count) * _height / _width)));
    const int columns = std::min(std::max(5, square), count), rows = (count + columns - 1) / columns;
    const auto sheet = PixelTexture::Make(columns * (_width + Gap) - Gap, rows * (_height + Gap) - Gap, TextureFormat::Rgb24);
    for (int i = 0; i < count; ++i) {
        const int left = i % columns * (_width + Gap), below = rows - 1 - i / columns;
        for (int y = 0; y < _height; ++y)
            std::copy_n(_pictures[static_cast<std::size_t>(i)]->Memory().begin() + y * _width, _width,
                        sheet->Memory().begin() + (below * (_height + Gap) + y) * sheet->Width() + left);
    }
    const std::vector<std::byte> png = sheet->Png();
    Files::WriteText(file, {reinterpret_cast<const char*>(png.data()), png.size()});
}
