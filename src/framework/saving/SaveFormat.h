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

// Where save files lie, how their text is made and how it is enciphered. docs/saves.md describes the files.
namespace Orvik::Saving {

struct StandardPaths {
    static std::filesystem::path SaveDataDirectory();  // made with all parents when it is missing
    static std::atomic<bool> IncludeCompanyName;       // on: the product's folder lies in one of the company's name
};

struct DataStorageUtils {
    static std::string AddStrings(std::string_view first, std::string_view second);  // interleaved, character by character
    static std::string AuthoredSaveID(const std::string& name, const char* usual);   // the usual one if the name leads out of the folder
};

// The key of one file: bound to the device and to the file's own piece.
class Crypt {
public:
    explicit Crypt(std::string_view keyPiece);
    Crypt(std::string_view password, std::span<const std::uint8_t> salt, int keySize, int iterations)  // bits
        : _keys(Engine::DeriveCipherKeys(password, salt, iterations, keySize)) {}
    Crypt(std::string_view password, std::string_view salt, int keySize, int iterations)
        : Crypt(password, std::span(reinterpret_cast<const std::uint8_t*>(salt.data()), salt.size()), keySize, iterations) {}
    std::string Encrypt(std::string_view value) const;                     // Base64
    std::optional<std::string> Decrypt(std::string_view encrypted) const;  // none: another device, another piece, damaged

private:
    Engine::CipherKeys _keys;
};

// The one serializer of all storages, remote values and conditions.
struct SaveSerializer {
    Engine::JsonSerializer Serializer;
    std::shared_ptr<Serialization::JsonTypeNameSerializationBinder> Binder;
    std::shared_ptr<DataAssetConverter> AssetConverter;
    std::atomic<bool> IgnoreMissingTypeInBinder = true;  // a list item of an unknown type is left out
    std::atomic<bool> WarnAboutMissingMember = false;
    SaveSerializer();
    void ReadStrictly(std::string_view what, const std::function<void()>& read);  // logs the first key that no member has
};
SaveSerializer& GlobalSaveSerializer();

// Assets by GUID are those of this dictionary while it lives; none: those of the serializer.
class DictionaryInUse {
public:
    DictionaryInUse(SaveSerializer& serializer, DataAssetDictionary* dictionary) : _serializer(serializer), _dictionary(dictionary) {
        Exchange();
    }
    ~DictionaryInUse() { Exchange(); }
    DictionaryInUse(const DictionaryInUse&) = delete;
    DictionaryInUse& operator=(const DictionaryInUse&) = delete;

private:
    void Exchange() {
        if (_dictionary) std::swap(_serializer.AssetConverter->Dictionary, *_dictionary);
    }
    SaveSerializer& _serializer;
    DataAssetDictionary* _dictionary;
};

// Errors reach the caller.
struct JsonDataStorageUtils {
    static Engine::JsonSerializer& GetJsonSerializer() { return GlobalSaveSerializer().Serializer; }
    template <class T> static std::string Serialize(const T& target, bool indented = false, DataAssetDictionary* dictionary = nullptr) {
        const DictionaryInUse assets(GlobalSaveSerializer(), dictionary);
        return GetJsonSerializer().Write(target, indented);
    }
    template <class T> static T Deserialize(std::string_view data, DataAssetDictionary* dictionary = nullptr) {
        SaveSerializer& global = GlobalSaveSerializer();
        const DictionaryInUse assets(global, dictionary);
        if (global.WarnAboutMissingMember) global.ReadStrictly("A text", [&] { global.Serializer.Read<T>(data); });
        return global.Serializer.Read<T>(data);
    }
    template <class T> static bool TryDeserialize(std::string_view data, T& result, DataAssetDictionary* dictionary = nullptr) {
        result = Deserialize<T>(data, dictionary);
        return true;
    }
    // With a class that is known only when the game runs; it can be made without arguments.
    static std::string Serialize(const void* target, const Engine::Type& type, bool indented = false);
    static std::shared_ptr<void> Deserialize(std::string_view data, const Engine::Type& type);
    // The first member of that name, at any depth, whose value is a text.
    static std::optional<std::string> PreloadStringValue(std::string_view data, std::string_view propertyName);
};

}  // namespace Orvik::Saving
