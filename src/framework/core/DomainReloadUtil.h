#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Type.h"

namespace Orvik::Core::External::DomainReloadHelper {

// Puts single static states back to what a new process has, by class and name. A class says which of its states may be cleared so;
// ResetProcessState clears all at once.
struct DomainReloadUtil {
    static void ClearPrivateStaticField(const Engine::Type* type, std::string_view fieldName);  // an unknown one: nothing
    static void ClearPrivateStaticFields(const Engine::Type* type, const std::vector<std::string>& fieldNames);

    static void Declare(const Engine::Type& type, std::string_view fieldName, void (*clear)());  // where the type is registered
};

}  // namespace Orvik::Core::External::DomainReloadHelper
