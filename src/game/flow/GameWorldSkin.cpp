#include "game/flow/GameWorldSkin.h"

#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "framework/data/RandomHelper.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/playback/characters/EnemySkinDefinition.h"

using namespace Engine;

namespace Kelmar::Definitions {

void MultiTemplate::Describe(TypeBuilder<MultiTemplate>& type) { type.Field<&MultiTemplate::templates>("templates"); }
MultiTemplate::Template MultiTemplate::GetNextTemplate() const {
    return Orvik::Utils::RandomHelper::RandomItem(templates, &World::LevelSectionProvider::LevelGenerationRNG());
}

}  // namespace Kelmar::Definitions

namespace Kelmar::Definitions::World::Skin {

void GameWorldSkin::Describe(TypeBuilder<GameWorldSkin>& type) {
    type.Base<ASavedDefinition>()
        .Field<&GameWorldSkin::gameWorldNameLocalized>("gameWorldNameLocalized")
        .Field<&GameWorldSkin::gameWorldIcon>("gameWorldIcon")
        .Field<&GameWorldSkin::templates>("templates")
        .Field<&GameWorldSkin::multiTemplates>("multiTemplates")
        .Field<&GameWorldSkin::transforms>("transforms")
        .Field<&GameWorldSkin::colors>("colors")
        .Field<&GameWorldSkin::sprites>("sprites")
        .Field<&GameWorldSkin::softSounds>("softSounds")
        .Field<&GameWorldSkin::_enemySkinSet>("EnemySkinSet")
        .Field<&GameWorldSkin::_saveID>("SaveID");
}
bool GameWorldSkin::GameWorldTemplateTryGet(Ref<GameWorldTemplateID> id, Template& found) const {
    const MultiTemplate* multiTemplate = multiTemplates.Find(id);
    if (!multiTemplate || multiTemplate->IsEmpty()) return templates.TryGetValue(id, found);
    found = multiTemplate->GetNextTemplate();
    return true;
}

}  // namespace Kelmar::Definitions::World::Skin
