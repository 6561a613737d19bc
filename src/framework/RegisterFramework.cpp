#include "framework/RegisterFramework.h"

#include <mutex>

#include "engine/RegisterEngine.h"

namespace Orvik {

void RegisterFramework() {
    static std::once_flag registrationFlag;
    std::call_once(registrationFlag, [] {
        Engine::RegisterEngine();
        RegisterCoreTypes();
        RegisterDataTypes();
        RegisterSavingTypes();
        RegisterViewTypes();
        RegisterUiTypes();
        RegisterSequencingTypes();
        RegisterCurrencyTypes();
        RegisterRewardTypes();
    });
}

}  // namespace Orvik
