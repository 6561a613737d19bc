#include "framework/data/PictureHelpers.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "engine/core/Error.h"
#include "engine/render/Texture.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Orvik::Utils {

// Converts the two digits at the offset to a number from 0 to 1. Returns nullopt if the digits are missing or invalid.
static std::optional<float> TryParseChannel(std::string_view digits, std::size_t offset) {
    constexpr std::size_t digitCount = 2;
    constexpr int hexadecimal = 16;
    constexpr float maximum = 255;

    if (digits.size() < offset + digitCount) return std::nullopt;
    const char* channelStart = digits.data() + offset;
    const char* channelEnd = channelStart + digitCount;
    unsigned value = 0;
    const bool isValid = std::from_chars(channelStart, channelEnd, value, hexadecimal).ptr == channelEnd;
    if (!isValid) return std::nullopt;
    return static_cast<float>(value) / maximum;
}

Color ColorHelper::ConvertStringToColor(std::string_view hex) {
    std::string digits(hex);
    std::erase(digits, '#');  // "#FF8000" becomes "FF8000"
    const auto parseChannel = [&](std::size_t offset) {
        const std::optional<float> channel = TryParseChannel(digits, offset);
        if (!channel) throw FormatError("'" + std::string(hex) + "' is not a colour");
        return *channel;
    };

    // The alpha channel is optional.
    constexpr std::size_t digitCountWithAlpha = 8;
    const float red = parseChannel(0), green = parseChannel(2), blue = parseChannel(4);
    const float alpha = digits.size() == digitCountWithAlpha ? parseChannel(6) : 1;
    return {red, green, blue, alpha};
}

namespace {
// A row or a column of a picture.
struct PixelLine {
    std::size_t IndexAt(int position) const {  // positions outside the line refer to its first or last pixel
        return Start + static_cast<std::size_t>(std::clamp(position, 0, Length - 1)) * PixelStride;
    }
    std::size_t Start;        // index of the first pixel
    std::size_t PixelStride;  // distance between the indices of neighbouring pixels
    int Length;
};
}  // namespace

// Sets each blurred pixel i of the line to the average of the pixels from i - radius to i + radius. Beyond the ends of the line, IndexAt()
// repeats the first and the last pixel.
static void BlurLine(const std::vector<Color>& pixels, std::vector<Color>& blurredPixels, const PixelLine& line, int radius) {
    Vec4 sum(0);
    for (int i = -radius; i <= radius; ++i) sum += Vec4(pixels[line.IndexAt(i)]);

    for (int i = 0; i < line.Length; ++i) {
        const Vec4 average = sum / static_cast<float>(2 * radius + 1);
        blurredPixels[line.IndexAt(i)] = {average.x, average.y, average.z, 1};

        // Update the sum for the next pixel, instead of adding up all pixels again.
        const Vec4 addedPixel(pixels[line.IndexAt(i + 1 + radius)]);
        const Vec4 removedPixel(pixels[line.IndexAt(i - radius)]);
        sum += addedPixel - removedPixel;
    }
}

void BlurHelper::OneDimensialBlur(const PixelTexture& source, PixelTexture& destination, int radius, bool horizontal) {
    const std::vector<Color> pixels = source.Pixels();
    std::vector<Color> blurredPixels(pixels.size());

    const auto width = static_cast<std::size_t>(source.Width()), height = static_cast<std::size_t>(source.Height());
    if (horizontal) {
        for (std::size_t y = 0; y < height; ++y) {
            const PixelLine row{.Start = y * width, .PixelStride = 1, .Length = source.Width()};
            BlurLine(pixels, blurredPixels, row, radius);
        }
    } else {
        for (std::size_t x = 0; x < width; ++x) {
            const PixelLine column{.Start = x, .PixelStride = width, .Length = source.Height()};
            BlurLine(pixels, blurredPixels, column, radius);
        }
    }

    destination.SetPixels(blurredPixels);
    destination.Apply();
}
BlurHelper::TextureRef BlurHelper::OneDimensialBlur(const TextureRef& source, int radius, bool horizontal) {
    const TextureRef result = PixelTexture::Make(source->Width(), source->Height(), source->Format());
    OneDimensialBlur(*source, *result, radius, horizontal);
    return result;
}
BlurHelper::TextureRef BlurHelper::Blur(const TextureRef& source, int radius, int iterations) {
    const TextureRef result = PixelTexture::Make(source->Width(), source->Height(), source->Format());
    result->SetPixels(source->Pixels());
    for (int i = 0; i < iterations; ++i) {
        OneDimensialBlur(*result, *result, radius, /*horizontal=*/true);
        OneDimensialBlur(*result, *result, radius, /*horizontal=*/false);
    }
    result->Apply();
    return result;
}

constexpr int LayerCount = 32;

bool LayerExtensions::IsInLayerMask(const SceneObject& object, LayerMask layerMask) { return layerMask.Contains(object.Layer()); }
bool LayerExtensions::IsInLayerMask(const Component& component, LayerMask layerMask) {
    return IsInLayerMask(component.GetSceneObject(), layerMask);
}
std::vector<std::pair<std::string, int>> LayerExtensions::GetLayersForDisplay() {
    std::vector<std::pair<std::string, int>> layers;
    for (int layer = 0; layer < LayerCount; ++layer) {
        const std::string& name = Layers::Name(layer);
        if (!name.empty()) layers.push_back({std::to_string(layer) + ": " + name, layer});
    }
    return layers;
}
std::string LayerExtensions::GetCommaSeparatedLayers(LayerMask layerMask) {
    std::string names;
    bool isFirst = true;
    for (int layer = 0; layer < LayerCount; ++layer) {
        if (!layerMask.Contains(layer)) continue;
        names += (isFirst ? "" : ",") + Layers::Name(layer);
        isFirst = false;
    }
    return names;
}

}  // namespace Orvik::Utils
