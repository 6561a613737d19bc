#include "tests/support/ScreenshotStrip.h"

#include <algorithm>
#include <cmath>

#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "tests/support/Screenshot.h"

using namespace Engine;

ScreenshotStrip::ScreenshotStrip(int width, int height) : _width(width), _height(height) {}

// Each pixel is the mean of those it stands for; the picture must not be smaller.
static Held<PixelTexture> Smaller(const PixelTexture& picture, int width, int height) {
    auto smaller = PixelTexture::Make(width, height, TextureFormat::Rgb24);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const int right = (x + 1) * picture.Width() / width, above = (y + 1) * picture.Height() / height;
            int red = 0, green = 0, blue = 0, count = 0;
            for (int row = y * picture.Height() / height; row < above; ++row)
                for (int column = x * picture.Width() / width; column < right; ++column, ++count) {
                    const Rgba8& pixel = picture.PixelData()[static_cast<std::size_t>(row * picture.Width() + column)];
                    red += pixel.r, green += pixel.g, blue += pixel.b;
                }
            Rgba8& mean = smaller->PixelData()[static_cast<std::size_t>(y * width + x)];
            mean.r = static_cast<std::uint8_t>(red / count);
            mean.g = static_cast<std::uint8_t>(green / count);
            mean.b = static_cast<std::uint8_t>(blue / count);
        }
    return smaller;
}

// Drawn in the window's own size, as effects count its pixels.
void ScreenshotStrip::AddScreenshot() {
    const int width = std::max(Screen().Width, _width), height = std::max(Screen().Height, _height);
    _pictures.push_back(Smaller(*CaptureScreenshot(width, height), _width, _height));
}

void ScreenshotStrip::Write(const std::filesystem::path& file) const {
    if (_pictures.empty()) return;
    constexpr int Gap = 8;
    const int count = static_cast<int>(_pictures.size());
    const int square = static_cast<int>(std::ceil(std::sqrt(static_cast<double>(count) * _height / _width)));
    const int columns = std::min(std::max(5, square), count), rows = (count + columns - 1) / columns;
    const auto sheet = PixelTexture::Make(columns * (_width + Gap) - Gap, rows * (_height + Gap) - Gap, TextureFormat::Rgb24);
    for (int i = 0; i < count; ++i) {
        const int left = i % columns * (_width + Gap), below = rows - 1 - i / columns;
        for (int y = 0; y < _height; ++y)
            std::copy_n(_pictures[static_cast<std::size_t>(i)]->PixelData().begin() + y * _width, _width,
                        sheet->PixelData().begin() + (below * (_height + Gap) + y) * sheet->Width() + left);
    }
    const std::vector<std::byte> png = sheet->Png();
    Files::WriteText(file, {reinterpret_cast<const char*>(png.data()), png.size()});
}
