#include "game/items/kinds/ColorDefinition.h"

#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"

using namespace Engine;

namespace Kelmar::Items::Colors {

void ColorCategory::Describe(TypeBuilder<ColorCategory>& type) { type.Base<ItemCategory>(); }
void ColorDefinition::Describe(TypeBuilder<ColorDefinition>& type) {
    type.Base<ItemDefinitionOf<ColorCategory>>()
        .Field<&ColorDefinition::color>("color")
        .Field<&ColorDefinition::thumb>("thumb")
        .Field<&ColorDefinition::_UnlockPrice>("_UnlockPrice")
        .Field<&ColorDefinition::listOrder>("listOrder");
}
void ColorDefinitionsTranslator::Describe(TypeBuilder<ColorDefinitionsTranslator>& type) {
    type.Base<AItemDefinitionsTranslator<ColorDefinition>>();
}
void ColorStateData::Describe(TypeBuilder<ColorStateData>& type) { type.Base<ItemStateData>().JsonName("cl"); }

}  // namespace Kelmar::Items::Colors
