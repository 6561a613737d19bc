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

// Saves a screenshot of every puppet in every outfit, one per frame. The files lie in the data folder: "NotifIcons/Night Owl0.png" shows
// the first puppet in the outfit "Night Owl".
class NotifIconGenerator : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NotifIconGenerator>& type);

protected:
    void OnStart() override;

private:
    Engine::Routine TakeScreenshots();

    std::vector<Engine::Ref<Items::Outfits::OutfitDisplay>> puppets;
    std::vector<Engine::Ref<Items::Outfits::OutfitDefinition>> definitions;  // all outfits if empty
    std::vector<Engine::Ref<Engine::SkinnedRenderer>> sr;                    // the renderer of each puppet
};

}  // namespace Kelmar
