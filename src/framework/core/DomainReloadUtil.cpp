#include "framework/core/DomainReloadUtil.h"

#include <map>

namespace Orvik::Core::External::DomainReloadHelper {

using FieldKey = std::pair<const Engine::Type*, std::string>;  // class and name
using ClearFunction = void (*)();

static std::map<FieldKey, ClearFunction>& RegisteredFields() {
    // Classes only register their fields once, so the list must survive ResetStaticState(). A plain static variable is not reset.
    static auto* fields = new std::map<FieldKey, ClearFunction>;
    return *fields;
}

void DomainReloadUtil::RegisterStaticField(const Engine::Type& type, std::string_view fieldName, void (*clear)()) {
    RegisteredFields()[{&type, std::string(fieldName)}] = clear;
}
void DomainReloadUtil::ClearPrivateStaticField(const Engine::Type* type, std::string_view fieldName) {
    const auto field = RegisteredFields().find({type, std::string(fieldName)});
    if (field != RegisteredFields().end()) field->second();
}
void DomainReloadUtil::ClearPrivateStaticFields(const Engine::Type* type, const std::vector<std::string>& fieldNames) {
    for (const std::string& name : fieldNames) ClearPrivateStaticField(type, name);
}

}  // namespace Orvik::Core::External::DomainReloadHelper
