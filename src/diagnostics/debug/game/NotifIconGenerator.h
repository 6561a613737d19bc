#pragma once
#include <vector>

#include "engine/core/Routine.h"
#include "engine/scene/Component.h"

namespace Engine {
class SkinnedRenderer;
}
namespace Kelmar::Items::Outfits {
class OutfitDefinition;
class OutfitDisplay;
}  // namespace Kelmar::Items::Outfits

namespace Kelmar {

// Saves a screenshot of each puppet in each of the outfits, one per frame. The screenshots are files in the data folder. For example,
// "NotifIcons/Night Owl0.png" shows the first puppet in the outfit "Night Owl".
class NotifIconGenerator : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NotifIconGenerator>& type);

protected:
    void OnStart() override;

private:
    Engine::Routine TakeScreenshots();
    void ApplyOutfit(std::size_t puppetIndex, const Items::Outfits::OutfitDefinition& outfit);

    std::vector<Engine::Ref<Items::Outfits::OutfitDisplay>> puppets;
    std::vector<Engine::Ref<Items::Outfits::OutfitDefinition>> definitions;  // if empty, all outfits are shown
    std::vector<Engine::Ref<Engine::SkinnedRenderer>> sr;                    // the renderer of each puppet
};

}  // namespace Kelmar
