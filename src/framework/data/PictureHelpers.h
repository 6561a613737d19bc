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
    static Engine::Color ConvertStringToColor(std::string_view hex);  // "CACACAFF" or "#CACACA"; throws FormatError if invalid
};

// A box blur on the CPU, with separate passes for rows and columns. The result is opaque.
struct BlurHelper {
    using TextureRef = Engine::Held<Engine::PixelTexture>;
    static TextureRef Blur(const TextureRef& srcTex, int radius, int iterations);  // returns a blurred copy
    static TextureRef OneDimensialBlur(const TextureRef& srcTex, int radius, bool horizontal);
    static void OneDimensialBlur(const Engine::PixelTexture& srcTex, Engine::PixelTexture& destText, int radius, bool horizontal);
};

struct LayerExtensions {
    static bool ContainsLayer(Engine::LayerMask layerMask, int layer) { return layerMask.Contains(layer); }
    static bool IsInLayerMask(const Engine::SceneObject& object, Engine::LayerMask layerMask);
    static bool IsInLayerMask(const Engine::Component& component, Engine::LayerMask layerMask);
    static std::vector<std::pair<std::string, int>> GetLayersForDisplay();  // ("9: Body", 9) for each layer with a name
    static std::string GetCommaSeparatedLayers(Engine::LayerMask layerMask);
};

}  // namespace Orvik::Utils
