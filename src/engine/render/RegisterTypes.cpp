#include "engine/RegisterEngine.h"

namespace Engine {

void RegisterRenderTypes() {}

}  // namespace Engine
