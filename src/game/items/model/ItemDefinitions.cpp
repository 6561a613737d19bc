#include "game/items/model/ItemDefinitions.h"

using namespace Engine;

namespace Kelmar::Items::_Common {

void BaseDefinition::Describe(TypeBuilder<BaseDefinition>& type) {
    type.Base<SavedDefinition>().Field<&BaseDefinition::displayName>("displayName");
}
void ItemCategory::Describe(TypeBuilder<ItemCategory>& type) {
    type.Base<SavedDefinition>().Field<&ItemCategory::title>("title").Field<&ItemCategory::_Rarity>("_Rarity");
}
void AItemDefinition::Describe(TypeBuilder<AItemDefinition>& type) {
    type.Base<BaseDefinition>().Field<&AItemDefinition::thumbnailRotationOverride>("thumbnailRotationOverride");
}
Vec3 AItemDefinition::ThumbnailRotationOverride() const {
    return thumbnailRotationOverride.IsToggled() ? thumbnailRotationOverride.Field() : Vec3();
}

}  // namespace Kelmar::Items::_Common
