#include "engine/RegisterEngine.h"

namespace Engine {

void RegisterAudioTypes() {}

}  // namespace Engine
