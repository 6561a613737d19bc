#include "engine/RegisterEngine.h"

namespace Engine {

void RegisterTextTypes() {}

}  // namespace Engine
