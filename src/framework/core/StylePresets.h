#pragma once
#include "engine/content/DataAsset.h"
#include "engine/core/MathTypes.h"
#include "engine/core/Type.h"

namespace Engine {
class Sprite;
}

// Assets with a single value that several views can share.
namespace Orvik::Presets {

struct ISingleStylePreset {
    virtual ~ISingleStylePreset() = default;
};

class ColorStylePreset : public Engine::DataAsset, public virtual ISingleStylePreset {
public:
    static void Describe(Engine::TypeBuilder<ColorStylePreset>& type);
    Engine::Color Color;
};

class SpriteStylePreset : public Engine::DataAsset, public virtual ISingleStylePreset {
public:
    static void Describe(Engine::TypeBuilder<SpriteStylePreset>& type);
    Engine::Ref<Engine::Sprite> Sprite;
};

}  // namespace Orvik::Presets
