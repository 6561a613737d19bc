#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Type.h"

namespace Orvik::Core::External::DomainReloadHelper {

// Resets a static field of a class by its name. The class must have registered the field.
struct DomainReloadUtil {
    // Ignores fields that are not registered.
    static void ClearPrivateStaticField(const Engine::Type* type, std::string_view fieldName);
    static void ClearPrivateStaticFields(const Engine::Type* type, const std::vector<std::string>& fieldNames);

    // To be called in the Describe() function of the class. `clear` resets the field.
    static void RegisterStaticField(const Engine::Type& type, std::string_view fieldName, void (*clear)());
};

}  // namespace Orvik::Core::External::DomainReloadHelper
