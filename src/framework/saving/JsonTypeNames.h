#pragma once
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/json/JsonSerializer.h"
#include "engine/scene/Component.h"

// How a saved value's class is named where it differs from the declared one, and how assets are written that have no save id.
namespace Orvik::Serialization {

class JsonSerializationBinderException : public Engine::JsonError {
public:
    using JsonError::JsonError;
    std::string_view Kind() const override { return "JsonSerializationBinderException"; }
};

// The short names that types declare with JsonName; old names can be added for reading.
class JsonTypeNameSerializationBinder : public Engine::JsonBinder {
public:
    const Engine::Type& BindToType(std::string_view assemblyName, std::string_view typeName) const override;
    const Engine::Type* BindToType(std::string_view typeName) const;      // short names and aliases only
    void BindNameToTypeOnly(std::string name, const Engine::Type* type);  // a name that exists: DuplicateKeyError

private:
    std::map<std::string, const Engine::Type*, std::less<>> _aliases;
};

}  // namespace Orvik::Serialization

namespace Orvik::Saving {

class DataAssetDictionary {  // both directions are always exact inverses
public:
    void AddEntry(const std::string& guid, Engine::Ref<Engine::Object> asset);  // a known asset: nothing; a known GUID: DuplicateKeyError
    void AddEntry(Engine::Ref<Engine::Object> asset);                           // by its name
    bool RemoveEntry(const std::string& guid);
    bool RemoveEntry(Engine::Ref<Engine::Object> asset);
    Engine::Object* Find(const std::string& guid) const;
    const std::string* Find(const Engine::Object& asset) const;

private:
    std::unordered_map<std::string, Engine::Ref<Engine::Object>> _guidToDataAsset;
    std::unordered_map<Engine::Ref<Engine::Object>, std::string> _dataAssetToGuid;
};

class DataAssetConverter : public Engine::JsonConverter {  // last in the list: a GUID, null for an asset without entry
public:
    bool CanConvert(const Engine::Type& type) const override;
    void WriteJson(Engine::JsonWriter& writer, const Engine::Object& asset) const override;
    Engine::Object* ReadJson(Engine::JsonReader& reader) const override;
    const std::string* ToGUID(const Engine::Object& asset) const { return Dictionary.Find(asset); }  // these two: none without entry
    Engine::Object* FromGUID(const std::string& guid) const { return Dictionary.Find(guid); }
    DataAssetDictionary Dictionary;
};

// Scene components that change how files are read, for the whole process.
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

class SavingOptions : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SavingOptions>& type);

protected:
    void OnWake() override;

private:
    bool WarnAboutMissingMember = false, IgnoreMissingTypeInBinder = true;
};

}  // namespace Orvik::Saving
