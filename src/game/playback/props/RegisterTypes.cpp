#include "engine/core/TypeBuilder.h"
#include "game/RegisterGame.h"
#include "game/playback/props/IndirectKillProps.h"
#include "game/playback/props/PropDefinitions.h"

using namespace Engine;

namespace Kelmar {

void RegisterPropTypes() {
    using namespace Entities::Props;
    RegisterType<ExplosivePropController>();
    RegisterType<DroppablePropController>();
    RegisterType<ExplosivePropDefinition>();
    RegisterType<DroppablePropDefinition>();
    RegisterType<PropDefinitionTranslator>();
}

}  // namespace Kelmar
