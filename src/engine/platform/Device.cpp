#include "engine/platform/Device.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <sys/socket.h>

#include <cstdlib>
#include <mutex>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/platform/Cipher.h"
#include "engine/platform/Files.h"
#include "engine/platform/UnsavedWarning.h"

namespace Engine {
namespace {

struct Device {
    ScreenInfo Screen;
    std::string Identifier;
    std::mutex IdentifierMutex;
    std::optional<bool> NetworkReachableInTest;  // argument of SetNetworkReachable()
};
Device& SharedDevice() {
    static constinit Resettable<Device> device;
    return *device;
}

constexpr std::size_t IdentifierLength = 32;
constexpr std::string_view HexDigits = "0123456789abcdef";

std::string MakeRandomIdentifier() {
    std::array<std::uint8_t, 16> bytes;
    FillRandom(bytes);
    std::string identifier;
    for (std::uint8_t byte : bytes) {
        identifier += HexDigits[byte >> 4];
        identifier += HexDigits[byte & 15];
    }
    return identifier;
}

// One of the two files that store the device identifier. Write() stores the identifier twice in the file. If the two copies differ, the
// file is damaged.
struct IdentifierFile {
    Files::Path Path;
    std::string Text = {};        // text of the file, without white space
    std::string Identifier = {};  // empty if the file is missing, damaged or unreadable
    std::string ErrorText = {};   // why the file could not be read or written

    void Read() {
        const auto isWhiteSpace = [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); };
        try {
            Text = Files::ReadText(Path).value_or("");
            std::erase_if(Text, isWhiteSpace);
            const std::string firstCopy = Text.substr(0, IdentifierLength);
            const bool isIdentifier = firstCopy.size() == IdentifierLength && firstCopy.find_first_not_of(HexDigits) == firstCopy.npos;
            const bool hasEqualCopies = Text == firstCopy + firstCopy;
            const bool hasSingleCopy = Text == firstCopy;  // written by an older version of the game
            if (isIdentifier && (hasEqualCopies || hasSingleCopy)) Identifier = firstCopy;
        } catch (const IoError& error) {
            ErrorText = error.what();
        }
    }
    void Write(const std::string& identifier) {
        if (Text == identifier + identifier) return;
        try {
            // Make a backup if the file may contain another identifier: some saves may need that identifier.
            const bool isBackupNeeded = !ErrorText.empty() || !identifier.starts_with(Text);
            if (isBackupNeeded) Files::MakeBackup(Path);
            Files::WriteText(Path, identifier + '\n' + identifier);
            Identifier = identifier;
        } catch (const IoError& error) {
            ErrorText = error.what();
        }
    }
};

// Logs an error if the folder contains saves, which cannot be decrypted without the old identifier.
void ReportUnreadableSaves(const Files::Path& folder) {
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
        if (entry.path().extension() != ".dat") continue;
        Log::Error("The file 'device-id' is missing or damaged. The saves in the same folder cannot be read without it.");
        return;
    }
}

bool HasNetworkAddress(const ifaddrs& interface) {
    const bool isLoopback = (interface.ifa_flags & IFF_LOOPBACK) != 0;
    const bool isRunning = (interface.ifa_flags & IFF_RUNNING) != 0;
    if (!interface.ifa_addr || isLoopback || !isRunning) return false;
    const int family = interface.ifa_addr->sa_family;
    return family == AF_INET || family == AF_INET6;
}

}  // namespace

const ScreenInfo& Screen() { return SharedDevice().Screen; }
void SetScreen(const ScreenInfo& info) { SharedDevice().Screen = info; }

const std::string& DeviceIdentifier() {
    std::string& identifier = SharedDevice().Identifier;
    if (!identifier.empty()) return identifier;
    try {
        StoreDeviceIdentifier();  // also sets `identifier`
    } catch (const IoError& error) {
        LogSavingError(error);
        if (identifier.empty()) identifier = MakeRandomIdentifier();  // the next call of StoreDeviceIdentifier() tries to store it
    }
    return identifier;
}

// Throws an IoError if the game already uses another identifier. The saves are encrypted with the identifier, so it must not change.
static void UseStoredIdentifier(Device& device, const std::string& storedIdentifier, const std::filesystem::path& path) {
    if (device.Identifier.empty()) device.Identifier = storedIdentifier;
    if (storedIdentifier != device.Identifier)
        throw IoError(path.string() + ": this is not the identifier with which the game was started");
}

static void CreateIdentifierIfEmpty(Device& device) {
    if (!device.Identifier.empty()) return;
    // Set the identifier before ReportUnreadableSaves() writes to the log, because log listeners may call DeviceIdentifier().
    device.Identifier = MakeRandomIdentifier();
    ReportUnreadableSaves(DataFolder());
}

static void UseOrCreateIdentifier(Device& device, const IdentifierFile& mainFile, const IdentifierFile& backupFile) {
    for (const IdentifierFile* file : {&mainFile, &backupFile}) {
        if (file->Identifier.empty()) continue;
        UseStoredIdentifier(device, file->Identifier, file->Path);
        return;
    }

    // An unreadable file may contain the identifier of the saves, so do not create a new one.
    if (!mainFile.ErrorText.empty()) throw IoError(mainFile.ErrorText);
    if (!backupFile.ErrorText.empty()) throw IoError(backupFile.ErrorText);
    CreateIdentifierIfEmpty(device);
}

void StoreDeviceIdentifier() {
    Device& device = SharedDevice();
    const std::lock_guard lock(device.IdentifierMutex);

    // Read the files in every call: they may be deleted while the game runs.
    IdentifierFile mainFile{DataFolder() / "device-id"};
    IdentifierFile backupFile{DataFolder() / "device-id.bkp"};
    mainFile.Read();
    backupFile.Read();
    UseOrCreateIdentifier(device, mainFile, backupFile);

    // Write "device-id.bkp" first. Otherwise, Write() could use this name for a backup of a damaged "device-id".
    backupFile.Write(device.Identifier);
    mainFile.Write(device.Identifier);

    // Saves can be decrypted as long as one of the two files has the identifier, so only report an error if both lack it.
    if (mainFile.Identifier.empty() && backupFile.Identifier.empty()) throw IoError(mainFile.ErrorText);
}

bool IsNetworkReachable() {
    const std::optional<bool> isReachableInTest = SharedDevice().NetworkReachableInTest;
    if (isReachableInTest) return *isReachableInTest;

    // The network counts as reachable if any running network interface, apart from the loopback interface, has an IP address.
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return false;
    bool isReachable = false;
    for (const ifaddrs* interface = interfaces; interface && !isReachable; interface = interface->ifa_next)
        isReachable = HasNetworkAddress(*interface);
    freeifaddrs(interfaces);
    return isReachable;
}
void SetNetworkReachable(std::optional<bool> isReachable) { SharedDevice().NetworkReachableInTest = isReachable; }

std::string LanguageCode() {
    const auto isLowerCaseLetter = [](char c) { return c >= 'a' && c <= 'z'; };

    // The first of these variables that is set determines the language. If it contains no language code, the language is English.
    for (const char* variable : {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(variable);
        const bool isSet = value && *value != '\0';
        if (!isSet) continue;

        const std::string_view locale = value;  // for example "de_AT.UTF-8"
        const std::string_view code = locale.substr(0, locale.find_first_of("_.:@-"));
        const bool isLanguageCode = code.size() == 2 && isLowerCaseLetter(code[0]) && isLowerCaseLetter(code[1]);
        return isLanguageCode ? std::string(code) : "en";
    }
    return "en";
}

}  // namespace Engine
