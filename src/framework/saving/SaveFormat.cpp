#include "framework/saving/SaveFormat.h"

#include <algorithm>

#include "BuildSettings.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/Host.h"

using namespace Engine;

namespace Orvik::Saving {

std::atomic<bool> StandardPaths::IncludeCompanyName = false;
std::filesystem::path StandardPaths::SaveDataDirectory() {
    const std::filesystem::path product = DataFolder();
    std::string company = Application::Setup().CompanyName;
    if (!IncludeCompanyName || company.empty()) return product;
    std::ranges::replace(company, '/', '_');
    const std::filesystem::path folder = product.parent_path() / company / product.filename();
    std::error_code error;  // ignored here: writing a file into the folder reports the problem
    std::filesystem::create_directories(folder, error);
    return folder;
}

std::string DataStorageUtils::AddStrings(std::string_view first, std::string_view second) {
    std::string interleaved;
    for (std::size_t i = 0; i < std::max(first.size(), second.size()); ++i) {
        if (i < first.size()) interleaved += first[i];
        if (i < second.size()) interleaved += second[i];
    }
    return interleaved;
}

std::string DataStorageUtils::SaveIDOrFallback(const std::string& name, const char* fallback) {
    const bool isFileName = name.find('/') == name.npos && name.find('\0') == name.npos;
    if (isFileName) return name;
    Log::Error("'" + name + "' cannot be the name of a save file; it is called '" + fallback + "'.");
    return fallback;
}

namespace {
constexpr int KeyIterations = 2;
}

Crypt::Crypt(std::string_view keyPiece)
    : _keys(DeriveCipherKeys(DataStorageUtils::AddStrings(DeviceIdentifier(), keyPiece), BuildSettings::SaveSalt, KeyIterations)) {}

std::string Crypt::Encrypt(std::string_view value) const { return ToBase64(EncryptText(value, _keys)); }
std::optional<std::string> Crypt::Decrypt(std::string_view encrypted) const {
    const std::size_t trimmedSize = encrypted.find_last_not_of(" \t\r\n") + 1;  // a text editor may have added a line break
    const std::optional<std::string> bytes = FromBase64(encrypted.substr(0, trimmedSize));
    return bytes ? DecryptText(*bytes, _keys) : std::nullopt;
}

SaveSerializer::SaveSerializer()
    : Binder(std::make_shared<Serialization::JsonTypeNameSerializationBinder>()), AssetConverter(std::make_shared<DataAssetConverter>()) {
    Serializer.Binder = Binder;
    Serializer.ShouldSkipListItem = [this](const std::exception& error) {
        return IgnoreMissingTypeInBinder && dynamic_cast<const Serialization::JsonSerializationBinderException*>(&error);
    };
    Serializer.AddConverter(AssetConverter, false);
}

void SaveSerializer::LogFirstUnknownKey(std::string_view source, const std::function<void()>& read) {
    const std::lock_guard lock(Serializer.Lock);
    Serializer.UnknownMembersAreErrors = true;
    try {
        read();
    } catch (const std::exception& error) {
        Log::Warning(std::string(source) + ": " + error.what());
    }
    Serializer.UnknownMembersAreErrors = false;
}

SaveSerializer& GlobalSaveSerializer() {
    static constinit Resettable<SaveSerializer> serializer;
    return *serializer;
}

std::string JsonDataStorageUtils::Serialize(const void* target, const Type& type, bool indented) {
    return GetJsonSerializer().WriteAs(type, target, indented);
}
std::shared_ptr<void> JsonDataStorageUtils::Deserialize(std::string_view data, const Type& type) {
    if (!type.Data().New) throw ArgumentError("type", std::string(type.Name()) + " is abstract or has no default constructor");
    std::shared_ptr<void> object = type.Data().NewShared();
    GetJsonSerializer().FillAs(type, object.get(), data);
    return object;
}

std::optional<std::string> JsonDataStorageUtils::PreloadStringValue(std::string_view data, std::string_view propertyName) {
    const JsonTokens tokens = ScanJson(data);
    for (std::size_t i = 1; i < tokens.size(); ++i) {
        const JsonToken& key = tokens[i - 1];
        const JsonToken& value = tokens[i];
        const bool hasRequestedKey = key.Kind == JsonKind::Key && key.Text == propertyName;
        if (hasRequestedKey && value.Kind == JsonKind::Text) return std::string(value.Text);
    }
    return {};
}

}  // namespace Orvik::Saving
