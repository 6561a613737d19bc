#include "tests/support/ScreenshotStrip.h"

#include <algorithm>
#include <cmath>

#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "tests/support/Screenshot.h"

using namespace Engine;

ScreenshotStrip::ScreenshotStrip(int width, int height) : _width(width), _height(height) {}

// Pixels at maxX or maxY do not count.
static Rgba8 AverageColor(const PixelTexture& texture, int minX, int minY, int maxX, int maxY) {
    int red = 0, green = 0, blue = 0;
    for (int y = minY; y < maxY; ++y)
        for (int x = minX; x < maxX; ++x) {
            const Rgba8& pixel = texture.PixelData()[static_cast<std::size_t>(y * texture.Width() + x)];
            red += pixel.r;
            green += pixel.g;
            blue += pixel.b;
        }
    const int pixelCount = (maxX - minX) * (maxY - minY);
    Rgba8 average;
    average.r = static_cast<std::uint8_t>(red / pixelCount);
    average.g = static_cast<std::uint8_t>(green / pixelCount);
    average.b = static_cast<std::uint8_t>(blue / pixelCount);
    return average;
}

// The source must be at least as large as the result.
static StrongRef<PixelTexture> Downscale(const PixelTexture& source, int width, int height) {
    auto result = PixelTexture::Make(width, height, TextureFormat::Rgb24);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const int minX = x * source.Width() / width, maxX = (x + 1) * source.Width() / width;
            const int minY = y * source.Height() / height, maxY = (y + 1) * source.Height() / height;
            const Rgba8 average = AverageColor(source, minX, minY, maxX, maxY);
            Rgba8& pixel = result->PixelData()[static_cast<std::size_t>(y * width + x)];
            pixel.r = average.r;
            pixel.g = average.g;
            pixel.b = average.b;
        }
    return result;
}

void ScreenshotStrip::AddScreenshot() {
    // Some effects are sized in pixels, so the cameras draw at least in the size of the window, and the result is scaled down.
    const int width = std::max(Screen().Width, _width), height = std::max(Screen().Height, _height);
    _screenshots.push_back(Downscale(*CaptureScreenshot(width, height), _width, _height));
}

void ScreenshotStrip::Write(const std::filesystem::path& file) const {
    if (_screenshots.empty()) return;
    constexpr int Gap = 8, MinColumns = 5;  // the gap between two screenshots is in pixels

    // Choose the number of columns so that the sheet is about as wide as high.
    const int count = static_cast<int>(_screenshots.size());
    const int columnsOfSquareSheet = static_cast<int>(std::ceil(std::sqrt(static_cast<double>(count) * _height / _width)));
    const int columns = std::min(std::max(MinColumns, columnsOfSquareSheet), count);
    const int rows = (count + columns - 1) / columns;

    // Copy the screenshots into the sheet, row by row.
    const auto sheet = PixelTexture::Make(columns * (_width + Gap) - Gap, rows * (_height + Gap) - Gap, TextureFormat::Rgb24);
    for (int i = 0; i < count; ++i) {
        const int column = i % columns, row = i / columns;
        const int left = column * (_width + Gap);
        const int bottom = (rows - 1 - row) * (_height + Gap);  // y counts upwards, but the first row is at the top
        const auto source = _screenshots[static_cast<std::size_t>(i)]->PixelData().begin();
        const auto destination = sheet->PixelData().begin() + bottom * sheet->Width() + left;
        for (int y = 0; y < _height; ++y) std::copy_n(source + y * _width, _width, destination + y * sheet->Width());
    }

    const std::vector<std::byte> png = sheet->Png();
    Files::WriteText(file, {reinterpret_cast<const char*>(png.data()), png.size()});
}
