#pragma once
#include "framework/data/Variables.h"
#include "game/items/kinds/ColorDefinition.h"
#include "game/items/model/ItemsManager.h"

namespace Kelmar::Items::Colors {

class ColorDefinitionVariable : public Orvik::DataStructures::Variables::AVariableOf<Engine::Ref<ColorDefinition>> {
public:
    static void Describe(Engine::TypeBuilder<ColorDefinitionVariable>& type) { type.Base<AVariableOf>(); }
};
using ColorItem = _Common::Item<ColorDefinition, ColorStateData>;
class ColorItemsManager : public _Common::ItemsManager<ColorItem> {
public:
    static void Describe(Engine::TypeBuilder<ColorItemsManager>& type) { type.Base<ItemsManager>(); }
};

}  // namespace Kelmar::Items::Colors
