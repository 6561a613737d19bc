#include "framework/core/StylePresets.h"

#include "engine/render/Sprite.h"

namespace Orvik::Presets {

void ColorStylePreset::Describe(Engine::TypeBuilder<ColorStylePreset>& type) {
    type.Base<DataAsset>().Field<&ColorStylePreset::Color>("Color");
}
void SpriteStylePreset::Describe(Engine::TypeBuilder<SpriteStylePreset>& type) {
    type.Base<DataAsset>().Field<&SpriteStylePreset::Sprite>("Sprite");
}

}  // namespace Orvik::Presets
