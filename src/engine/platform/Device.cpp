#include "engine/platform/Device.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <sys/socket.h>

#include <atomic>
#include <cstdlib>
#include <utility>

#include "engine/core/Error.h"
#include "engine/core/ProcessState.h"
#include "engine/platform/Cipher.h"
#include "engine/platform/Files.h"
#include "engine/platform/UnsavedWarning.h"

namespace Engine {
namespace {

struct Device {
    ScreenFacts Screen;
    std::string Identifier;
    std::atomic<bool> IsIdentifierKept = false;
    std::optional<bool> IsNetworkReachable;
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

bool HasNetworkAddress(const ifaddrs& interface) {
    if (!interface.ifa_addr || (interface.ifa_flags & IFF_LOOPBACK) || !(interface.ifa_flags & IFF_RUNNING)) return false;
    return interface.ifa_addr->sa_family == AF_INET || interface.ifa_addr->sa_family == AF_INET6;
}

}  // namespace

const ScreenFacts& Screen() { return TheDevice().Screen; }
void SetScreen(const ScreenFacts& facts) { TheDevice().Screen = facts; }

const std::string& DeviceIdentifier() {
    std::string& identifier = TheDevice().Identifier;
    if (!identifier.empty()) return identifier;
    try {
        KeepDeviceIdentifier();
    } catch (const IoError& error) {
        WarnOfUnsavedData(error);
        if (identifier.empty()) identifier = RandomIdentifier();
    }
    return identifier;
}

// Written once and never again: with another one no save of this player could be read.
void KeepDeviceIdentifier() {
    Device& device = TheDevice();
    if (device.IsIdentifierKept) return;
    const Files::Path file = DataFolder() / "device-id";
    const std::string known = Files::ReadText(file).value_or("");
    if (device.Identifier.empty()) device.Identifier = known.empty() ? RandomIdentifier() : known;
    if (known.empty()) Files::WriteText(file, device.Identifier);
    if (!known.empty() && known != device.Identifier) throw IoError(file.string() + ": it could not be read when the game began");
    device.IsIdentifierKept = true;
}
void SetDeviceIdentifier(std::string identifier) {
    TheDevice().Identifier = std::move(identifier);
    TheDevice().IsIdentifierKept = true;
}

bool IsNetworkReachable() {
    if (const std::optional<bool> fixed = TheDevice().IsNetworkReachable) return *fixed;
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return false;
    bool isReachable = false;
    for (const ifaddrs* each = interfaces; each && !isReachable; each = each->ifa_next) isReachable = HasNetworkAddress(*each);
    freeifaddrs(interfaces);
    return isReachable;
}
void SetNetworkReachable(std::optional<bool> fixed) { TheDevice().IsNetworkReachable = fixed; }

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
