#pragma once
#include "engine/core/Ref.h"
#include "engine/core/TypeBuilder.h"

namespace Kelmar::Items::Outfits {
class OutfitDefinition;
}

// What a comic page does to the game when it is read for the first time.
namespace Kelmar::Comics {

class AStoryEvent {
public:
    static void Describe(Engine::TypeBuilder<AStoryEvent>&) {}
    virtual ~AStoryEvent() = default;
    virtual void Execute() = 0;
};

class StoryEventSetTempOutfit : public AStoryEvent {  // the hero wears it, as long as the story lets him
public:
    static void Describe(Engine::TypeBuilder<StoryEventSetTempOutfit>& type);
    void Execute() override;

private:
    Engine::Ref<Items::Outfits::OutfitDefinition> _TempOutfit;
};

class StoryEventLoseTempOutfit : public AStoryEvent {  // it goes, and he keeps what he stands there in
public:
    static void Describe(Engine::TypeBuilder<StoryEventLoseTempOutfit>& type);
    void Execute() override;

private:
    Engine::Ref<Items::Outfits::OutfitDefinition> _TempOutfitToLose, _NakedOutfit;
};

}  // namespace Kelmar::Comics
