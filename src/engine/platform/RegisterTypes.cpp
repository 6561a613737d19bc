#include "engine/RegisterEngine.h"

namespace Engine {

void RegisterPlatformTypes() {}

}  // namespace Engine
