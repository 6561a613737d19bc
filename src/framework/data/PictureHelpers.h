#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"
#include "engine/physics/Layers.h"

namespace Engine {
class Component;
class PixelTexture;
class SceneObject;
}  // namespace Engine

namespace Orvik::Utils {

struct ColorHelper {
    // Accepts texts such as "CACACAFF" or "#CACACA". Throws FormatError if a channel does not consist of two hexadecimal digits.
    static Engine::Color ConvertStringToColor(std::string_view hex);
};

// A box blur on the CPU, with separate passes for rows and columns. Each pass makes all pixels opaque.
struct BlurHelper {
    using TextureRef = Engine::StrongRef<Engine::PixelTexture>;
    static TextureRef Blur(const TextureRef& source, int radius, int iterations);  // returns a blurred copy
    static TextureRef OneDimensialBlur(const TextureRef& source, int radius, bool horizontal);
    static void OneDimensialBlur(const Engine::PixelTexture& source, Engine::PixelTexture& destination, int radius, bool horizontal);
};

struct LayerExtensions {
    static bool ContainsLayer(Engine::LayerMask layerMask, int layer) { return layerMask.Contains(layer); }
    static bool IsInLayerMask(const Engine::SceneObject& object, Engine::LayerMask layerMask);
    static bool IsInLayerMask(const Engine::Component& component, Engine::LayerMask layerMask);
    static std::vector<std::pair<std::string, int>> GetLayersForDisplay();  // returns ("9: Body", 9) for each layer with a name
    static std::string GetCommaSeparatedLayers(Engine::LayerMask layerMask);
};

}  // namespace Orvik::Utils
