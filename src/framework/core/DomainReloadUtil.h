#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Type.h"

namespace Orvik::Core::External::DomainReloadHelper {

// Resets single static fields to their initial state, by class and name. Each class declares the fields that can be reset this way;
// Engine::ResetProcessState() resets all static state at once.
struct DomainReloadUtil {
    static void ClearPrivateStaticField(const Engine::Type* type, std::string_view fieldName);  // no effect if it was not declared
    static void ClearPrivateStaticFields(const Engine::Type* type, const std::vector<std::string>& fieldNames);

    static void RegisterStaticField(const Engine::Type& type, std::string_view fieldName,
                                    void (*clear)());  // call it in the type's Describe()
};

}  // namespace Orvik::Core::External::DomainReloadHelper
