#include "engine/RegisterEngine.h"
#include "engine/content/Content.h"
#include "engine/platform/RemoteValueTable.h"

namespace Engine {

void RegisterPlatformTypes() {
    RegisterType<RemoteValueTable>();

    Content::AddReader(".jsonc", RemoteValueTable::Read);
}

}  // namespace Engine
