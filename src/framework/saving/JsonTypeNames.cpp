#include "framework/saving/JsonTypeNames.h"

#include "engine/content/DataAsset.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "framework/saving/SaveFormat.h"

using namespace Engine;

namespace Orvik::Serialization {

const Type* JsonTypeNameSerializationBinder::BindToType(std::string_view typeName) const {
    if (const Type* type = Type::FindByJsonName(typeName)) return type;
    const auto alias = _aliases.find(typeName);
    return alias == _aliases.end() ? nullptr : alias->second;
}

const Type& JsonTypeNameSerializationBinder::BindToType(std::string_view assemblyName, std::string_view typeName) const {
    if (const Type* type = BindToType(typeName)) return *type;
    try {
        return JsonBinder::BindToType(assemblyName, typeName);
    } catch (const JsonError& error) {
        throw JsonSerializationBinderException(error.what(), std::current_exception());
    }
}

void JsonTypeNameSerializationBinder::BindNameToTypeOnly(std::string name, const Type* type) {
    if (BindToType(name) || _aliases.contains(name)) throw DuplicateKeyError("the saved type name '" + name + "' is taken");
    _aliases.emplace(std::move(name), type);
}

}  // namespace Orvik::Serialization

namespace Orvik::Saving {

void DataAssetDictionary::AddEntry(const std::string& guid, Ref<Object> asset) {
    if (_dataAssetToGuid.contains(asset)) return;
    if (_guidToDataAsset.contains(guid)) throw DuplicateKeyError("there is another asset with the GUID '" + guid + "'");
    _guidToDataAsset.emplace(guid, asset);
    _dataAssetToGuid.emplace(asset, guid);
}
void DataAssetDictionary::AddEntry(Ref<Object> asset) { AddEntry(asset->Name(), asset); }

bool DataAssetDictionary::RemoveEntry(const std::string& guid) {
    const auto entry = _guidToDataAsset.find(guid);
    if (entry == _guidToDataAsset.end()) return false;
    _dataAssetToGuid.erase(entry->second);
    _guidToDataAsset.erase(entry);
    return true;
}
bool DataAssetDictionary::RemoveEntry(Ref<Object> asset) {
    const auto entry = _dataAssetToGuid.find(asset);
    return entry != _dataAssetToGuid.end() && RemoveEntry(std::string(entry->second));
}

Object* DataAssetDictionary::Find(const std::string& guid) const {
    const auto entry = _guidToDataAsset.find(guid);
    return entry == _guidToDataAsset.end() ? nullptr : entry->second.Get();
}
const std::string* DataAssetDictionary::Find(const Object& asset) const {
    const auto entry = _dataAssetToGuid.find(const_cast<Object*>(&asset));
    return entry == _dataAssetToGuid.end() ? nullptr : &entry->second;
}

bool DataAssetConverter::CanConvert(const Type& type) const { return type.Is(TypeOf<DataAsset>()); }
void DataAssetConverter::WriteJson(JsonWriter& writer, const Object& asset) const {
    if (const std::string* guid = ToGUID(asset))
        writer.Text(*guid);
    else
        writer.Null();
}
Object* DataAssetConverter::ReadJson(JsonReader& reader) const { return FromGUID(reader.ConsumeText()); }

void JsonTypeBinderFixer::AliasName::Describe(TypeBuilder<AliasName>& type) {
    type.Field<&AliasName::Alias>("Alias").Field<&AliasName::ExistingName>("ExistingName");
}
void JsonTypeBinderFixer::Describe(TypeBuilder<JsonTypeBinderFixer>& type) {
    type.Base<Component>().Field<&JsonTypeBinderFixer::NameToTypeBinds>("NameToTypeBinds");
}
void JsonTypeBinderFixer::OnWake() {
    auto& binder = *GlobalSaveSerializer().Binder;
    for (const auto& [alias, existingName] : NameToTypeBinds) {
        if (const Type* type = binder.BindToType(existingName))
            binder.BindNameToTypeOnly(alias, type);
        else
            Log::Warning("'" + alias + "' cannot be an alias of the saved type name '" + existingName + "', which does not exist", this);
    }
}

void SavingOptions::Describe(TypeBuilder<SavingOptions>& type) {
    type.Base<Component>()
        .Field<&SavingOptions::WarnAboutMissingMember>("WarnAboutMissingMember")
        .Field<&SavingOptions::IgnoreMissingTypeInBinder>("IgnoreMissingTypeInBinder");
}
void SavingOptions::OnWake() {
    GlobalSaveSerializer().WarnAboutMissingMember = WarnAboutMissingMember;
    GlobalSaveSerializer().IgnoreMissingTypeInBinder = IgnoreMissingTypeInBinder;
}

}  // namespace Orvik::Saving
