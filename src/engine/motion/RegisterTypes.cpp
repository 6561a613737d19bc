#include "engine/RegisterEngine.h"

namespace Engine {

void RegisterMotionTypes() {}

}  // namespace Engine
