#pragma once
#include <atomic>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/json/JsonSerializer.h"
#include "engine/platform/Cipher.h"
#include "framework/saving/JsonTypeNames.h"

// Folder, JSON serializer and encryption of the save files. docs/saves.md describes what they contain.
namespace Orvik::Saving {

struct StandardPaths {
    static std::filesystem::path SaveDataDirectory();  // creates the folder if it is missing
    static std::atomic<bool> IncludeCompanyName;       // true: the folder is COMPANY/PRODUCT instead of PRODUCT
};

struct DataStorageUtils {
    static std::string AddStrings(std::string_view first, std::string_view second);  // interleaved: "abc" and "12" give "a1b2c"
    static std::string SaveIDOrFallback(const std::string& name,
                                        const char* fallback);  // returns the fallback if name is no valid file name
};

// Encrypts and decrypts the text of a save file. The key is derived from the device identifier and from the file's key piece, a constant
// in BuildSettings.
class Crypt {
public:
    explicit Crypt(std::string_view keyPiece);
    Crypt(std::string_view password, std::span<const std::uint8_t> salt, int keySize, int iterations)  // keySize in bits
        : _keys(Engine::DeriveCipherKeys(password, salt, iterations, keySize)) {}
    Crypt(std::string_view password, std::string_view salt, int keySize, int iterations)
        : Crypt(password, std::span(reinterpret_cast<const std::uint8_t*>(salt.data()), salt.size()), keySize, iterations) {}
    std::string Encrypt(std::string_view value) const;                     // returns Base64
    std::optional<std::string> Decrypt(std::string_view encrypted) const;  // nullopt if the text is damaged or has another key

private:
    Engine::CipherKeys _keys;
};

// A JSON serializer with the settings for save files. Storages, remote values and conditions share the GlobalSaveSerializer.
struct SaveSerializer {
    Engine::JsonSerializer Serializer;
    std::shared_ptr<Serialization::JsonTypeNameSerializationBinder> Binder;
    std::shared_ptr<DataAssetConverter> AssetConverter;
    std::atomic<bool> IgnoreMissingTypeInBinder = true;  // skip list items of unknown types instead of reporting an error
    std::atomic<bool> WarnAboutMissingMember = false;    // log unknown keys
    SaveSerializer();
    void LogFirstUnknownKey(std::string_view source, const std::function<void()>& read);  // calls read and logs the first unknown key
};
SaveSerializer& GlobalSaveSerializer();

// Makes the serializer use another dictionary of assets for the lifetime of this object. If it is null, the serializer keeps its own.
class DictionaryScope {
public:
    DictionaryScope(SaveSerializer& serializer, DataAssetDictionary* dictionary) : _serializer(serializer), _dictionary(dictionary) {
        SwapDictionaries();
    }
    ~DictionaryScope() { SwapDictionaries(); }
    DictionaryScope(const DictionaryScope&) = delete;
    DictionaryScope& operator=(const DictionaryScope&) = delete;

private:
    void SwapDictionaries() {
        if (_dictionary) std::swap(_serializer.AssetConverter->Dictionary, *_dictionary);
    }
    SaveSerializer& _serializer;
    DataAssetDictionary* _dictionary;
};

// Converts described values to and from the JSON text of save files. All errors are thrown, also by TryDeserialize.
struct JsonDataStorageUtils {
    static Engine::JsonSerializer& GetJsonSerializer() { return GlobalSaveSerializer().Serializer; }
    template <class T> static std::string Serialize(const T& target, bool indented = false, DataAssetDictionary* dictionary = nullptr) {
        const DictionaryScope scope(GlobalSaveSerializer(), dictionary);
        return GetJsonSerializer().Write(target, indented);
    }
    template <class T> static T Deserialize(std::string_view data, DataAssetDictionary* dictionary = nullptr) {
        SaveSerializer& global = GlobalSaveSerializer();
        const DictionaryScope scope(global, dictionary);
        if (global.WarnAboutMissingMember) global.LogFirstUnknownKey("A text", [&] { global.Serializer.Read<T>(data); });
        return global.Serializer.Read<T>(data);
    }
    template <class T> static bool TryDeserialize(std::string_view data, T& result, DataAssetDictionary* dictionary = nullptr) {
        result = Deserialize<T>(data, dictionary);
        return true;
    }
    // For a type that is only known at run time. It must have a default constructor.
    static std::string Serialize(const void* target, const Engine::Type& type, bool indented = false);
    static std::shared_ptr<void> Deserialize(std::string_view data, const Engine::Type& type);
    // Returns the first string with the given key, at any depth.
    static std::optional<std::string> PreloadStringValue(std::string_view data, std::string_view propertyName);
};

}  // namespace Orvik::Saving
