#include "engine/platform/Device.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <sys/socket.h>

#include <cstdlib>
#include <mutex>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/platform/Cipher.h"
#include "engine/platform/Files.h"
#include "engine/platform/UnsavedWarning.h"

namespace Engine {
namespace {

struct Device {
    ScreenInfo Screen;
    std::string Identifier;
    std::mutex IdentifierMutex;
    std::optional<bool> FixedNetworkReachable;
};
Device& TheDevice() {
    static constinit ProcessState<Device> device;
    return *device;
}

std::string RandomIdentifier() {
    std::array<std::uint8_t, 16> bytes;
    FillRandom(bytes);
    std::string text;
    for (std::uint8_t byte : bytes) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

// One of the two files that hold the identifier. Each holds it twice: if the copies differ, the file is damaged, and the other one is used.
struct IdentifierFile {
    Files::Path Path;
    std::string Text = {}, Identifier = {}, ErrorText = {};  // Identifier is empty if the file is missing, damaged or unreadable

    void Read() {
        try {
            Text = Files::ReadText(Path).value_or("");
            std::erase_if(Text, [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); });
            const std::string first = Text.substr(0, 32);  // older versions of the game have written it only once
            const bool isValid = first.size() == 32 && first.find_first_not_of("0123456789abcdef") == first.npos;
            if (isValid && (Text == first || Text == first + first)) Identifier = first;
        } catch (const IoError& error) {
            ErrorText = error.what();
        }
    }
    void Write(const std::string& identifier) {
        if (Text == identifier + identifier) return;
        try {
            if (!ErrorText.empty() || !identifier.starts_with(Text))
                Files::MakeBackup(Path);  // some saves may need what the file holds now
            Files::WriteText(Path, identifier + '\n' + identifier);
            Identifier = identifier;
        } catch (const IoError& error) {
            ErrorText = error.what();
        }
    }
};

void ReportUnreadableSaves(const Files::Path& folder) {
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
        if (entry.path().extension() != ".dat") continue;
        Log::Error("The file 'device-id' is missing or damaged. Without it the saves that lie beside it cannot be read.");
        return;
    }
}

bool HasNetworkAddress(const ifaddrs& interface) {
    if (!interface.ifa_addr || (interface.ifa_flags & IFF_LOOPBACK) || !(interface.ifa_flags & IFF_RUNNING)) return false;
    return interface.ifa_addr->sa_family == AF_INET || interface.ifa_addr->sa_family == AF_INET6;
}

}  // namespace

const ScreenInfo& Screen() { return TheDevice().Screen; }
void SetScreen(const ScreenInfo& facts) { TheDevice().Screen = facts; }

const std::string& DeviceIdentifier() {
    std::string& identifier = TheDevice().Identifier;
    if (!identifier.empty()) return identifier;
    try {
        StoreDeviceIdentifier();
    } catch (const IoError& error) {
        LogSavingError(error);
        if (identifier.empty()) identifier = RandomIdentifier();
    }
    return identifier;
}

// Reads both files each time, because they may be deleted while the game runs. Without them, the next start could not read any save.
void StoreDeviceIdentifier() {
    Device& device = TheDevice();
    const std::lock_guard lock(device.IdentifierMutex);
    std::array<IdentifierFile, 2> files{{{DataFolder() / "device-id"}, {DataFolder() / "device-id.bkp"}}};
    for (IdentifierFile& file : files) file.Read();
    const bool isOnlySecondUsable = files[0].Identifier.empty() && !files[1].Identifier.empty();
    const IdentifierFile& stored = isOnlySecondUsable ? files[1] : files[0];
    if (stored.Identifier.empty())
        for (const IdentifierFile& file : files)  // an unreadable file may hold the identifier of the saves, so no new one is made
            if (!file.ErrorText.empty()) throw IoError(file.ErrorText);
    if (device.Identifier.empty()) {
        device.Identifier = stored.Identifier.empty() ? RandomIdentifier() : stored.Identifier;
        if (stored.Identifier.empty()) ReportUnreadableSaves(DataFolder());  // only now, as log listeners may ask for the identifier
    }
    if (!stored.Identifier.empty() && stored.Identifier != device.Identifier)
        throw IoError(stored.Path.string() + ": this is not the identifier with which the game was started");
    // The second file comes first. While it is missing, a backup of the first one would get its name.
    for (IdentifierFile* file : {&files[1], &files[0]}) file->Write(device.Identifier);
    if (files[0].Identifier.empty() && files[1].Identifier.empty()) throw IoError(files[0].ErrorText);
}

bool IsNetworkReachable() {
    if (const std::optional<bool> fixed = TheDevice().FixedNetworkReachable) return *fixed;
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return false;
    bool isReachable = false;
    for (const ifaddrs* i = interfaces; i && !isReachable; i = i->ifa_next) isReachable = HasNetworkAddress(*i);
    freeifaddrs(interfaces);
    return isReachable;
}
void SetNetworkReachable(std::optional<bool> fixed) { TheDevice().FixedNetworkReachable = fixed; }

std::string LanguageCode() {
    for (const char* name : {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"}) {  // such as "de_AT.UTF-8"
        const char* value = std::getenv(name);
        if (!value || !*value) continue;
        const std::string_view text = value;
        const std::string_view code = text.substr(0, text.find_first_of("_.:@-"));
        const bool isCode = code.size() == 2 && code[0] >= 'a' && code[0] <= 'z' && code[1] >= 'a' && code[1] <= 'z';
        return isCode ? std::string(code) : "en";
    }
    return "en";
}

}  // namespace Engine
