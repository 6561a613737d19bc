#include "engine/RegisterEngine.h"
#include "engine/content/Content.h"
#include "engine/text/FontFile.h"

namespace Engine {

void RegisterTextTypes() {
    RegisterType<FontFile>();
    Content::AddReader(".otf", &FontFile::Read);
}

}  // namespace Engine
