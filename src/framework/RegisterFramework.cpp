#include "framework/RegisterFramework.h"

#include "engine/RegisterEngine.h"

namespace Orvik {

void RegisterFramework() {
    static const bool registered = [] {
        Engine::RegisterEngine();
        RegisterCoreTypes();
        RegisterDataTypes();
        RegisterSavingTypes();
        RegisterViewTypes();
        RegisterUiTypes();
        RegisterSequencingTypes();
        RegisterCurrencyTypes();
        RegisterRewardTypes();
        return true;
    }();
    static_cast<void>(registered);
}

}  // namespace Orvik
