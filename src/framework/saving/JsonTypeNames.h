#pragma once
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/json/JsonSerializer.h"
#include "engine/scene/Component.h"

// Type names in save files. They are only written for values whose class differs from the declared one.
namespace Orvik::Serialization {

class JsonSerializationBinderException : public Engine::JsonError {
public:
    using JsonError::JsonError;
    std::string_view Kind() const override { return "JsonSerializationBinderException"; }
};

// Finds types by the short names that they declare with JsonName and by aliases, which are names from older files.
class JsonTypeNameSerializationBinder : public Engine::JsonBinder {
public:
    const Engine::Type& BindToType(std::string_view assemblyName, std::string_view typeName) const override;
    const Engine::Type* BindToType(std::string_view typeName) const;      // null if no short name or alias matches
    void BindNameToTypeOnly(std::string name, const Engine::Type* type);  // adds an alias; throws a DuplicateKeyError if it exists

private:
    std::map<std::string, const Engine::Type*, std::less<>> _aliases;
};

}  // namespace Orvik::Serialization

namespace Orvik::Saving {

// GUIDs under which save files refer to assets that have no save ID.
class DataAssetDictionary {
public:
    // Does nothing if the asset already has a GUID. Throws a DuplicateKeyError if another asset has this GUID.
    void AddEntry(const std::string& guid, Engine::Ref<Engine::Object> asset);
    void AddEntry(Engine::Ref<Engine::Object> asset);  // uses the asset's name as its GUID
    bool RemoveEntry(const std::string& guid);
    bool RemoveEntry(Engine::Ref<Engine::Object> asset);
    Engine::Object* Find(const std::string& guid) const;
    const std::string* Find(const Engine::Object& asset) const;

private:
    std::unordered_map<std::string, Engine::Ref<Engine::Object>> _guidToDataAsset;
    std::unordered_map<Engine::Ref<Engine::Object>, std::string> _dataAssetToGuid;
};

// Writes an asset as its GUID, or as null if it has none. It is the last converter, so it is only used for assets without save ID.
class DataAssetConverter : public Engine::JsonConverter {
public:
    bool CanConvert(const Engine::Type& type) const override;
    void WriteJson(Engine::JsonWriter& writer, const Engine::Object& asset) const override;
    Engine::Object* ReadJson(Engine::JsonReader& reader) const override;
    const std::string* ToGUID(const Engine::Object& asset) const { return Dictionary.Find(asset); }  // null if the asset has no GUID
    Engine::Object* FromGUID(const std::string& guid) const { return Dictionary.Find(guid); }        // null if the GUID is unknown
    DataAssetDictionary Dictionary;
};

// Adds aliases for saved type names to the global serializer, when the scene component wakes.
class JsonTypeBinderFixer : public Engine::Component {
public:
    struct AliasName {
        static void Describe(Engine::TypeBuilder<AliasName>& type);
        std::string Alias, ExistingName;
    };
    static void Describe(Engine::TypeBuilder<JsonTypeBinderFixer>& type);

protected:
    void OnWake() override;

private:
    std::vector<AliasName> NameToTypeBinds;
};

// Sets options of the global serializer, when the scene component wakes.
class SavingOptions : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SavingOptions>& type);

protected:
    void OnWake() override;

private:
    bool WarnAboutMissingMember = false, IgnoreMissingTypeInBinder = true;
};

}  // namespace Orvik::Saving
