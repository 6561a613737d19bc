#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/json/JsonSerializer.h"
#include "engine/platform/Cipher.h"
#include "framework/saving/JsonTypeNames.h"

// Where save files lie, how their text is made and how it is enciphered. docs/saves.md describes the files.
namespace Orvik::Saving {

struct StandardPaths {
    static std::filesystem::path SaveDataDirectory();  // made with all parents when it is missing
};

struct DataStorageUtils {
    static std::string AddStrings(std::string_view first, std::string_view second);  // interleaved, character by character
};

// The key of one file: bound to the device and to the file's own piece.
class Crypt {
public:
    explicit Crypt(std::string_view keyPiece);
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

struct JsonDataStorageUtils {
    static Engine::JsonSerializer& GetJsonSerializer() { return GlobalSaveSerializer().Serializer; }
    template <class T> static std::string Serialize(const T& target, bool indented = false) {
        return GetJsonSerializer().Write(target, indented);
    }
    template <class T> static T Deserialize(std::string_view data) {
        SaveSerializer& global = GlobalSaveSerializer();
        if (global.WarnAboutMissingMember) global.ReadStrictly("A text", [&] { global.Serializer.Read<T>(data); });
        return global.Serializer.Read<T>(data);
    }
    template <class T> static bool TryDeserialize(std::string_view data, T& result) {  // errors reach the caller
        result = Deserialize<T>(data);
        return true;
    }
    // The first member of that name, at any depth, whose value is a text.
    static std::optional<std::string> PreloadStringValue(std::string_view data, std::string_view propertyName);
};

}  // namespace Orvik::Saving
