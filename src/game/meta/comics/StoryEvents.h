#pragma once
#include "engine/core/Ref.h"
#include "engine/core/TypeBuilder.h"

namespace Kelmar::Items::Outfits {
class OutfitDefinition;
}

// Changes to the game that take effect when the player reads a comic page for the first time.
namespace Kelmar::Comics {

class AStoryEvent {
public:
    static void Describe(Engine::TypeBuilder<AStoryEvent>&) {}
    virtual ~AStoryEvent() = default;
    virtual void Execute() = 0;
};

// The hero puts on an outfit, which the player owns until a StoryEventLoseTempOutfit takes it away.
class StoryEventSetTempOutfit : public AStoryEvent {
public:
    static void Describe(Engine::TypeBuilder<StoryEventSetTempOutfit>& type);
    void Execute() override;

private:
    Engine::Ref<Items::Outfits::OutfitDefinition> _TempOutfit;
};

// Takes away the outfit that the player has received from a StoryEventSetTempOutfit. The hero puts on _NakedOutfit instead, which the
// player keeps.
class StoryEventLoseTempOutfit : public AStoryEvent {
public:
    static void Describe(Engine::TypeBuilder<StoryEventLoseTempOutfit>& type);
    void Execute() override;

private:
    Engine::Ref<Items::Outfits::OutfitDefinition> _TempOutfitToLose, _NakedOutfit;
};

}  // namespace Kelmar::Comics
