#include "framework/core/DomainReloadUtil.h"

#include <map>

namespace Orvik::Core::External::DomainReloadHelper {

static std::map<std::pair<const Engine::Type*, std::string>, void (*)()>& Clearable() {
    static auto* fields = new std::map<std::pair<const Engine::Type*, std::string>, void (*)()>;  // as long as the types
    return *fields;
}

void DomainReloadUtil::Declare(const Engine::Type& type, std::string_view fieldName, void (*clear)()) {
    Clearable()[{&type, std::string(fieldName)}] = clear;
}
void DomainReloadUtil::ClearPrivateStaticField(const Engine::Type* type, std::string_view fieldName) {
    if (const auto field = Clearable().find({type, std::string(fieldName)}); field != Clearable().end()) field->second();
}
void DomainReloadUtil::ClearPrivateStaticFields(const Engine::Type* type, const std::vector<std::string>& fieldNames) {
    for (const std::string& name : fieldNames) ClearPrivateStaticField(type, name);
}

}  // namespace Orvik::Core::External::DomainReloadHelper
