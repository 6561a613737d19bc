#include "framework/data/PictureHelpers.h"

#include <algorithm>
#include <charconv>

#include "engine/core/Error.h"
#include "engine/render/Texture.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Orvik::Utils {

Color ColorHelper::ConvertStringToColor(std::string_view hex) {
    std::string digits(hex);
    std::erase(digits, '#');
    const auto parseChannel = [&](std::size_t offset) {
        unsigned value = 0;
        const char *begin = digits.data() + offset, *end = begin + 2;
        if (digits.size() < offset + 2 || std::from_chars(begin, end, value, 16).ptr != end)
            throw FormatError("'" + std::string(hex) + "' is not a colour");
        return static_cast<float>(value) / 255;
    };
    return {parseChannel(0), parseChannel(2), parseChannel(4), digits.size() == 8 ? parseChannel(6) : 1};
}

void BlurHelper::OneDimensialBlur(const PixelTexture& srcTex, PixelTexture& destText, int radius, bool horizontal) {
    const std::vector<Color> source = srcTex.Pixels();
    std::vector<Color> destination(source.size());
    const int width = srcTex.Width(), height = srcTex.Height();
    const int lineCount = horizontal ? height : width, lineLength = horizontal ? width : height;
    const std::size_t pixelStride = horizontal ? 1 : static_cast<std::size_t>(width),
                      lineStride = horizontal ? static_cast<std::size_t>(width) : 1;
    for (int line = 0; line < lineCount; ++line) {
        const std::size_t begin = static_cast<std::size_t>(line) * lineStride;
        const auto indexAt = [&](int position) {
            return begin + static_cast<std::size_t>(std::clamp(position, 0, lineLength - 1)) * pixelStride;
        };
        Vec4 sum(0);  // of the pixels in the radius around i
        for (int i = -radius; i <= radius; ++i) sum += Vec4(source[indexAt(i)]);
        for (int i = 0; i < lineLength; ++i) {
            if (i > 0) sum += Vec4(source[indexAt(i + radius)]) - Vec4(source[indexAt(i - radius - 1)]);
            const Vec4 mean = sum / static_cast<float>(2 * radius + 1);
            destination[indexAt(i)] = {mean.x, mean.y, mean.z, 1};
        }
    }
    destText.SetPixels(destination);
    destText.Apply();
}
BlurHelper::TextureRef BlurHelper::OneDimensialBlur(const TextureRef& srcTex, int radius, bool horizontal) {
    const TextureRef result = PixelTexture::Make(srcTex->Width(), srcTex->Height(), srcTex->Format());
    OneDimensialBlur(*srcTex, *result, radius, horizontal);
    return result;
}
BlurHelper::TextureRef BlurHelper::Blur(const TextureRef& srcTex, int radius, int iterations) {
    const TextureRef result = PixelTexture::Make(srcTex->Width(), srcTex->Height(), srcTex->Format());
    result->SetPixels(srcTex->Pixels());
    for (int i = 0; i < iterations; ++i) {
        OneDimensialBlur(*result, *result, radius, true);
        OneDimensialBlur(*result, *result, radius, false);
    }
    result->Apply();
    return result;
}

bool LayerExtensions::IsInLayerMask(const SceneObject& object, LayerMask layerMask) { return layerMask.Contains(object.Layer()); }
bool LayerExtensions::IsInLayerMask(const Component& component, LayerMask layerMask) {
    return IsInLayerMask(component.GetSceneObject(), layerMask);
}
std::vector<std::pair<std::string, int>> LayerExtensions::GetLayersForDisplay() {
    std::vector<std::pair<std::string, int>> layers;
    for (int layer = 0; layer < 32; ++layer)
        if (const std::string& name = Layers::Name(layer); !name.empty()) layers.push_back({std::to_string(layer) + ": " + name, layer});
    return layers;
}
std::string LayerExtensions::GetCommaSeparatedLayers(LayerMask layerMask) {
    std::string names;
    bool isFirst = true;
    for (int layer = 0; layer < 32; ++layer) {
        if (!layerMask.Contains(layer)) continue;
        names += (isFirst ? "" : ",") + Layers::Name(layer);
        isFirst = false;
    }
    return names;
}

}  // namespace Orvik::Utils
