#include "engine/RegisterEngine.h"
#include "engine/core/Type.h"
#include "engine/ui/Layout.h"

namespace Engine {

void RegisterUiTypes() {
    RegisterType<LayoutElement>();
    RegisterType<LayoutGroup>();
    RegisterType<LineLayout>();
}

}  // namespace Engine
