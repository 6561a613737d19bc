#pragma once
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/json/JsonSerializer.h"
#include "engine/scene/Component.h"

// Class names in save files.
namespace Orvik::Serialization {

class JsonSerializationBinderException : public Engine::JsonError {
public:
    using JsonError::JsonError;
    std::string_view Kind() const override { return "JsonSerializationBinderException"; }
};

// Finds the type for a class name in a save file. The class name is the short name that the type declares with JsonName, an alias, or the
// full name.
class JsonTypeNameSerializationBinder : public Engine::JsonBinder {
public:
    const Engine::Type& BindToType(std::string_view assemblyName, std::string_view typeName) const override;
    const Engine::Type* BindToType(std::string_view typeName) const;      // null if no short name or alias matches
    void BindNameToTypeOnly(std::string name, const Engine::Type* type);  // adds an alias; throws a DuplicateKeyError if the name is in use

private:
    std::map<std::string, const Engine::Type*, std::less<>> _aliases;
};

}  // namespace Orvik::Serialization

namespace Orvik::Saving {

// Maps GUIDs to assets and back.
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

// Writes a reference to an asset as the asset's GUID, or as null if the asset has no GUID.
class DataAssetConverter : public Engine::JsonConverter {
public:
    bool CanConvert(const Engine::Type& type) const override;
    void WriteJson(Engine::JsonWriter& writer, const Engine::Object& asset) const override;
    Engine::Object* ReadJson(Engine::JsonReader& reader) const override;
    const std::string* ToGUID(const Engine::Object& asset) const { return Dictionary.Find(asset); }
    Engine::Object* FromGUID(const std::string& guid) const { return Dictionary.Find(guid); }
    DataAssetDictionary Dictionary;
};

// A scene component that adds aliases for saved type names to the global serializer when it wakes.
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

// A scene component that sets options of the global serializer when it wakes. SaveSerializer explains the options.
class SavingOptions : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SavingOptions>& type);

protected:
    void OnWake() override;

private:
    bool WarnAboutMissingMember = false, IgnoreMissingTypeInBinder = true;
};

}  // namespace Orvik::Saving
