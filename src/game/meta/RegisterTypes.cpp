#include "engine/core/Type.h"
#include "game/RegisterGame.h"
#include "game/meta/KelmarScreenController.h"

namespace Kelmar {

void RegisterMetaTypes() { Engine::RegisterType<KelmarScreenController>(); }

}  // namespace Kelmar
