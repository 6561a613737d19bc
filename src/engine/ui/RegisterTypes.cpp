#include "engine/RegisterEngine.h"

namespace Engine {

void RegisterUiTypes() {}

}  // namespace Engine
