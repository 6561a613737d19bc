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
    static Engine::Color ConvertStringToColor(std::string_view hex);  // "CACACAFF", also with "#" or without alpha; else FormatError
};

// Every pixel becomes the mean of its surroundings; alpha becomes 1. Done by the processor, row by row and column by column.
struct BlurHelper {
    using Picture = Engine::Held<Engine::PixelTexture>;
    static Picture Blur(const Picture& srcTex, int radius, int iterations);  // the source stays as it is
    static Picture OneDimensialBlur(const Picture& srcTex, int radius, bool horizontal);
    static void OneDimensialBlur(const Engine::PixelTexture& srcTex, Engine::PixelTexture& destText, int radius, bool horizontal);
};

struct LayerExtensions {
    static bool ContainsLayer(Engine::LayerMask layerMask, int layer) { return layerMask.Contains(layer); }
    static bool IsInLayerMask(const Engine::SceneObject& object, Engine::LayerMask layerMask);
    static bool IsInLayerMask(const Engine::Component& component, Engine::LayerMask layerMask);
    static std::vector<std::pair<std::string, int>> GetLayersForDisplay();  // ("9: Body", 9) for each that has a name
    static std::string GetCommaSeparatedLayers(Engine::LayerMask layerMask);
};

}  // namespace Orvik::Utils
