#include "tests/support/ScreenshotStrip.h"

#include <algorithm>
#include <cmath>

#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "tests/support/Screenshot.h"

using namespace Engine;

ScreenshotStrip::ScreenshotStrip(int width, int height) : _width(width), _height(height) {}

// Returns the average colour of a rectangle in the texture. The pixels at maxX and maxY are not part of the rectangle.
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
    for (int y = 0; y < height; ++y) {
        const int minY = y * source.Height() / height, maxY = (y + 1) * source.Height() / height;
        for (int x = 0; x < width; ++x) {
            const int minX = x * source.Width() / width, maxX = (x + 1) * source.Width() / width;
            const Rgba8 average = AverageColor(source, minX, minY, maxX, maxY);
            Rgba8& pixel = result->PixelData()[static_cast<std::size_t>(y * width + x)];
            pixel.r = average.r;
            pixel.g = average.g;
            pixel.b = average.b;
        }
    }
    return result;
}

void ScreenshotStrip::AddScreenshot() {
    // Some effects are sized in pixels. So render at the resolution of the window or higher, then scale the result down.
    const int width = std::max(Screen().Width, _width), height = std::max(Screen().Height, _height);
    _screenshots.push_back(Downscale(*CaptureScreenshot(width, height), _width, _height));
}

// Returns the number of columns with which `count` pictures of this size form a sheet that is about as wide as high. The sheet
// has at least five columns if there are that many pictures.
static int ChooseColumnCount(int count, int width, int height) {
    constexpr int MinColumns = 5;
    const int columnsOfSquareSheet = static_cast<int>(std::ceil(std::sqrt(static_cast<double>(count) * height / width)));
    return std::min(std::max(MinColumns, columnsOfSquareSheet), count);
}

// Copies the whole source to the position (left, bottom) of the destination.
static void CopyPixels(const PixelTexture& source, PixelTexture& destination, int left, int bottom) {
    const auto sourcePixels = source.PixelData().begin();
    const auto destinationPixels = destination.PixelData().begin() + bottom * destination.Width() + left;
    for (int y = 0; y < source.Height(); ++y)
        std::copy_n(sourcePixels + y * source.Width(), source.Width(), destinationPixels + y * destination.Width());
}

void ScreenshotStrip::Write(const std::filesystem::path& file) const {
    if (_screenshots.empty()) return;
    constexpr int Gap = 8;  // pixels between two screenshots
    const int count = static_cast<int>(_screenshots.size());
    const int columns = ChooseColumnCount(count, _width, _height);
    const int rows = (count + columns - 1) / columns;

    const auto sheet = PixelTexture::Make(columns * (_width + Gap) - Gap, rows * (_height + Gap) - Gap, TextureFormat::Rgb24);
    for (int i = 0; i < count; ++i) {
        const int column = i % columns, row = i / columns;
        const int left = column * (_width + Gap);
        const int bottom = (rows - 1 - row) * (_height + Gap);  // y counts upwards, but the first row is at the top
        CopyPixels(*_screenshots[static_cast<std::size_t>(i)], *sheet, left, bottom);
    }

    const std::vector<std::byte> png = sheet->Png();
    Files::WriteText(file, {reinterpret_cast<const char*>(png.data()), png.size()});
}
