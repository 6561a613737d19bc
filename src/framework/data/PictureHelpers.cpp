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
    const auto channel = [&](std::size_t at) {
        unsigned value = 0;
        const char *begin = digits.data() + at, *end = begin + 2;
        if (digits.size() < at + 2 || std::from_chars(begin, end, value, 16).ptr != end)
            throw FormatError("'" + std::string(hex) + "' is no colour");
        return static_cast<float>(value) / 255;
    };
    return {channel(0), channel(2), channel(4), digits.size() == 8 ? channel(6) : 1};
}

void BlurHelper::OneDimensialBlur(const PixelTexture& srcTex, PixelTexture& destText, int radius, bool horizontal) {
    const std::vector<Color> from = srcTex.Pixels();
    std::vector<Color> to(from.size());
    const int width = srcTex.Width(), height = srcTex.Height();
    const int lines = horizontal ? height : width, length = horizontal ? width : height;
    const std::size_t step = horizontal ? 1 : static_cast<std::size_t>(width), nextLine = horizontal ? static_cast<std::size_t>(width) : 1;
    for (int line = 0; line < lines; ++line) {
        const std::size_t begin = static_cast<std::size_t>(line) * nextLine;
        const auto at = [&](int place) { return begin + static_cast<std::size_t>(std::clamp(place, 0, length - 1)) * step; };
        Vec4 sum(0);
        for (int i = -radius; i <= radius; ++i) sum += Vec4(from[at(i)]);
        for (int i = 0; i < length; ++i) {
            if (i > 0) sum += Vec4(from[at(i + radius)]) - Vec4(from[at(i - radius - 1)]);
            const Vec4 mean = sum / static_cast<float>(2 * radius + 1);
            to[at(i)] = {mean.x, mean.y, mean.z, 1};
        }
    }
    destText.SetPixels(to);
    destText.Apply();
}
BlurHelper::Picture BlurHelper::OneDimensialBlur(const Picture& srcTex, int radius, bool horizontal) {
    const Picture result = PixelTexture::Make(srcTex->Width(), srcTex->Height(), srcTex->Format());
    OneDimensialBlur(*srcTex, *result, radius, horizontal);
    return result;
}
BlurHelper::Picture BlurHelper::Blur(const Picture& srcTex, int radius, int iterations) {
    const Picture result = PixelTexture::Make(srcTex->Width(), srcTex->Height(), srcTex->Format());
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
