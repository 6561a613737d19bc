#pragma once
#include <vector>

#include "engine/text/Localization.h"
#include "framework/data/SerializableDictionary.h"
#include "framework/data/SerializableValues.h"
#include "framework/saving/SavedDefinition.h"
#include "game/flow/worlds/GameWorldElementIDs.h"

namespace Engine {
class SceneObject;
class Sprite;
}  // namespace Engine
namespace Kelmar {
class EnemySkinDefinition;
}

namespace Kelmar::Definitions {

// Several templates for the same element of a world. Each use picks one of them at random.
class MultiTemplate {
public:
    using Template = Engine::Ref<Engine::SceneObject>;
    static void Describe(Engine::TypeBuilder<MultiTemplate>& type);
    bool IsEmpty() const { return templates.empty(); }
    Template GetNextTemplate() const;  // picked with LevelSectionProvider::LevelGenerationRNG(); null if the list is empty

private:
    std::vector<Template> templates;
};

}  // namespace Kelmar::Definitions

namespace Kelmar::Definitions::World::Skin {

// Defines how a world looks and sounds. Maps element IDs to templates, colours, sprites and transforms.
class GameWorldSkin : public Orvik::Saving::DefinitionTranslation::ASavedDefinition {
public:
    using Template = MultiTemplate::Template;
    using TransformSnapshot = Orvik::DataStructures::TransformSnapshot;
    using EnemySkins = std::vector<Engine::Ref<EnemySkinDefinition>>;
    static void Describe(Engine::TypeBuilder<GameWorldSkin>& type);

    const Engine::LocalizedString& NameLocalized() const { return gameWorldNameLocalized; }
    Engine::Ref<Engine::Sprite> Icon() const { return gameWorldIcon; }
    bool HasSoftSounds() const { return softSounds; }  // whether footsteps and landings sound soft
    const EnemySkins& EnemySkinSet() const { return _enemySkinSet; }
    std::string SkinName() const { return SaveID(); }
    std::string SaveID() const override { return _saveID; }

    // These functions return false if the skin does not define the element. If an element has several templates,
    // GameWorldTemplateTryGet() picks one at random.
    bool GameWorldTemplateTryGet(Engine::Ref<GameWorldTemplateID> id, Template& found) const;
    bool GameWorldColorTryGet(Engine::Ref<GameWorldColorID> id, Engine::Color& color) const { return colors.TryGetValue(id, color); }
    bool GameWorldSpriteTryGet(Engine::Ref<GameWorldSpriteID> id, Engine::Ref<Engine::Sprite>& sprite) const {
        return sprites.TryGetValue(id, sprite);
    }
    bool GameWorldTransformSnapshotTryGet(Engine::Ref<GameWorldTransformID> id, TransformSnapshot& snapshot) const {
        return transforms.TryGetValue(id, snapshot);
    }

protected:
    void SetSaveID(std::string saveID) override { _saveID = std::move(saveID); }

private:
    template <class TID, class T> using Elements = Orvik::Utils::SerializableDictionary<Engine::Ref<TID>, T>;

    Engine::LocalizedString gameWorldNameLocalized;
    Engine::Ref<Engine::Sprite> gameWorldIcon;
    Elements<GameWorldTemplateID, Template> templates;
    Elements<GameWorldTemplateID, MultiTemplate> multiTemplates;
    Elements<GameWorldTransformID, TransformSnapshot> transforms;
    Elements<GameWorldColorID, Engine::Color> colors;
    Elements<GameWorldSpriteID, Engine::Ref<Engine::Sprite>> sprites;
    bool softSounds = false;
    EnemySkins _enemySkinSet;
    std::string _saveID;
};

}  // namespace Kelmar::Definitions::World::Skin
