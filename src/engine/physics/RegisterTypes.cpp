#include "engine/RegisterEngine.h"

namespace Engine {

void RegisterPhysicsTypes() {}

}  // namespace Engine
