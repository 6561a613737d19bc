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

// Takes a picture of every puppet in every outfit, one a frame: "NotifIcons/Night Owl0.png" in the data folder is the first puppet's.
class NotifIconGenerator : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NotifIconGenerator>& type);

protected:
    void OnStart() override;

private:
    Engine::Routine Shoot();

    std::vector<Engine::Ref<Items::Outfits::OutfitDisplay>> puppets;
    std::vector<Engine::Ref<Items::Outfits::OutfitDefinition>> definitions;  // none: all
    std::vector<Engine::Ref<Engine::SkinnedRenderer>> sr;                    // the puppets'
};

}  // namespace Kelmar
