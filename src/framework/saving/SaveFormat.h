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

// Folder, JSON serializer and encryption of the save files. docs/saves.md describes the files.
namespace Orvik::Saving {

struct StandardPaths {
    static std::filesystem::path SaveDataDirectory();  // creates the folder if it is missing
    // If true and the game has a company name, the folder is COMPANY/PRODUCT instead of PRODUCT.
    static std::atomic<bool> IncludeCompanyName;
};

struct DataStorageUtils {
    static std::string AddStrings(std::string_view first, std::string_view second);  // interleaves the characters: "abc", "12" -> "a1b2c"
    // Returns `name`, or logs an error and returns `fallback` if `name` contains a slash or a zero character.
    static std::string SaveIDOrFallback(const std::string& name, const char* fallback);
};

// Encrypts and decrypts the text of a save file.
class Crypt {
public:
    // Derives the key from the device identifier and `keyPiece`, a constant in BuildSettings.
    explicit Crypt(std::string_view keyPiece);
    Crypt(std::string_view password, std::span<const std::uint8_t> salt, int keySize, int iterations)  // keySize in bits
        : _keys(Engine::DeriveCipherKeys(password, salt, iterations, keySize)) {}
    Crypt(std::string_view password, std::string_view salt, int keySize, int iterations)
        : Crypt(password, std::span(reinterpret_cast<const std::uint8_t*>(salt.data()), salt.size()), keySize, iterations) {}
    std::string Encrypt(std::string_view value) const;                     // returns Base64
    std::optional<std::string> Decrypt(std::string_view encrypted) const;  // returns nullopt if the text is damaged or the key is wrong

private:
    Engine::CipherKeys _keys;
};

// A JSON serializer with the settings for save files. GlobalSaveSerializer() returns the shared instance.
struct SaveSerializer {
    Engine::JsonSerializer Serializer;
    std::shared_ptr<Serialization::JsonTypeNameSerializationBinder> Binder;
    std::shared_ptr<DataAssetConverter> AssetConverter;
    std::atomic<bool> IgnoreMissingTypeInBinder = true;  // if true, skips list items of unknown types instead of reporting errors
    std::atomic<bool> WarnAboutMissingMember = false;    // if true, storages and JsonDataStorageUtils log the first unknown key of a text
    SaveSerializer();
    // Calls `read`, which reads a text with this serializer, and logs the first error, such as an unknown key. `source` names the text in
    // the log.
    void LogFirstUnknownKey(std::string_view source, const std::function<void()>& read);
};
SaveSerializer& GlobalSaveSerializer();

// Makes the serializer use another dictionary of assets for the lifetime of this object. If the dictionary is null, the serializer keeps
// the current one.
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

// Converts values of types with a Describe() function to the JSON text of save files and back. TryDeserialize() throws exceptions, like
// Deserialize().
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

    // Serialize() and Deserialize() with the type as a parameter.
    static std::string Serialize(const void* target, const Engine::Type& type, bool indented = false);
    static std::shared_ptr<void> Deserialize(std::string_view data, const Engine::Type& type);  // the type needs a default constructor

    // Returns the first string value with the given key, at any depth of the JSON text.
    static std::optional<std::string> PreloadStringValue(std::string_view data, std::string_view propertyName);
};

}  // namespace Orvik::Saving
