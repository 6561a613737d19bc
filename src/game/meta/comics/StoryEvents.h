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

class StoryEventSetTempOutfit : public AStoryEvent {  // puts an outfit on the hero, who owns it until the story takes it away
public:
    static void Describe(Engine::TypeBuilder<StoryEventSetTempOutfit>& type);
    void Execute() override;

private:
    Engine::Ref<Items::Outfits::OutfitDefinition> _TempOutfit;
};

class StoryEventLoseTempOutfit : public AStoryEvent {  // takes the outfit away and gives the hero _NakedOutfit for good
public:
    static void Describe(Engine::TypeBuilder<StoryEventLoseTempOutfit>& type);
    void Execute() override;

private:
    Engine::Ref<Items::Outfits::OutfitDefinition> _TempOutfitToLose, _NakedOutfit;
};

}  // namespace Kelmar::Comics
