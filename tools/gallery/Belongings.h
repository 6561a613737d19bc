#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace Kelmar::Items::_Common {
class AItemDefinition;
class AItemDisplay;
}  // namespace Kelmar::Items::_Common
namespace Orvik::View {
class ABaseViewBehaviour;
}

// Gives the player outfits and weapons, and a golden skin for each weapon that he owns. Then links items to the displays that show them.
// This component must be on the same object as the item managers.
class Belongings : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Belongings>& type);

protected:
    void OnStart() override;

private:
    struct Shown {
        static void Describe(Engine::TypeBuilder<Shown>& type);
        Engine::Ref<Kelmar::Items::_Common::AItemDisplay> Display;
        Engine::Ref<Kelmar::Items::_Common::AItemDefinition> Item;
    };
    Engine::Routine Load();

    std::vector<Engine::Ref<Kelmar::Items::_Common::AItemDefinition>> _Owned;
    std::vector<Shown> _Shown;
    Engine::Ref<Orvik::View::ABaseViewBehaviour> _View;  // shown after the items have been loaded
};
