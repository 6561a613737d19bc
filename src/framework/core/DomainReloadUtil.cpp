#include "framework/core/DomainReloadUtil.h"

#include <map>

namespace Orvik::Core::External::DomainReloadHelper {

static std::map<std::pair<const Engine::Type*, std::string>, void (*)()>& DeclaredFields() {
    static auto* fields = new std::map<std::pair<const Engine::Type*, std::string>, void (*)()>;  // never destroyed, like the types
    return *fields;
}

void DomainReloadUtil::RegisterStaticField(const Engine::Type& type, std::string_view fieldName, void (*clear)()) {
    DeclaredFields()[{&type, std::string(fieldName)}] = clear;
}
void DomainReloadUtil::ClearPrivateStaticField(const Engine::Type* type, std::string_view fieldName) {
    if (const auto field = DeclaredFields().find({type, std::string(fieldName)}); field != DeclaredFields().end()) field->second();
}
void DomainReloadUtil::ClearPrivateStaticFields(const Engine::Type* type, const std::vector<std::string>& fieldNames) {
    for (const std::string& name : fieldNames) ClearPrivateStaticField(type, name);
}

}  // namespace Orvik::Core::External::DomainReloadHelper
