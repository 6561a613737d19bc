#include "engine/RegisterEngine.h"

namespace Engine {

void RegisterSceneTypes() {}

}  // namespace Engine
