#include "tests/record/Strip.h"

#include <algorithm>

#include "engine/platform/Files.h"
#include "tests/support/Photograph.h"

using namespace Engine;

Strip::Strip(int width, int height) : _width(width), _height(height) {}

void Strip::Add() { _pictures.push_back(TakePicture(_width, _height)); }

void Strip::Write(const std::filesystem::path& file) const {
    if (_pictures.empty()) return;
    constexpr std::size_t InARow = 5;
    constexpr int Gap = 8;
    const int columns = static_cast<int>(std::min(InARow, _pictures.size())),
              rows = static_cast<int>((_pictures.size() + InARow - 1) / InARow);
    const auto sheet = PixelTexture::Make(columns * (_width + Gap) - Gap, rows * (_height + Gap) - Gap, TextureFormat::Rgb24);
    for (std::size_t i = 0; i < _pictures.size(); ++i) {
        const int left = static_cast<int>(i % InARow) * (_width + Gap), below = rows - 1 - static_cast<int>(i / InARow);
        for (int y = 0; y < _height; ++y)
            std::copy_n(_pictures[i]->Memory().begin() + y * _width, _width,
                        sheet->Memory().begin() + (below * (_height + Gap) + y) * sheet->Width() + left);
    }
    const std::vector<std::byte> png = sheet->Png();
    Files::WriteText(file, {reinterpret_cast<const char*>(png.data()), png.size()});
}
