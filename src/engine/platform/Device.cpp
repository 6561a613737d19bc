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
    ScreenFacts Screen;
    std::string Identifier;
    std::mutex Keeping;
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

// One of the two files that hold the identifier. It stands there twice, so that a slip shows and the other file counts.
struct Place {
    Files::Path File;
    std::string Text = {}, Identifier = {}, Fault = {};

    void Read() {
        try {
            Text = Files::ReadText(File).value_or("");
            std::erase_if(Text, [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); });
            const std::string once = Text.substr(0, 32);  // files of older games end there, until they are written anew
            const bool isWhole = once.size() == 32 && once.find_first_not_of("0123456789abcdef") == once.npos;
            if (isWhole && (Text == once || Text == once + once)) Identifier = once;
        } catch (const IoError& error) {
            Fault = error.what();
        }
    }
    void Write(const std::string& identifier) {
        if (Text == identifier + identifier) return;
        try {
            if (!Fault.empty() || !identifier.starts_with(Text)) Files::SetAside(File);  // the saves may need that one one day
            Files::WriteText(File, identifier + '\n' + identifier);
            Identifier = identifier;
        } catch (const IoError& error) {
            Fault = error.what();
        }
    }
};

void SayIfSavesAreLost(const Files::Path& folder) {
    std::error_code error;
    for (const auto& each : std::filesystem::directory_iterator(folder, error)) {
        if (each.path().extension() != ".dat") continue;
        Log::Error("The file 'device-id' is missing or damaged. Without it the saves that lie beside it cannot be read.");
        return;
    }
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

// Looks each time: with another identifier no save of this player could be read, and files may go while the game runs.
void KeepDeviceIdentifier() {
    Device& device = TheDevice();
    const std::lock_guard lock(device.Keeping);
    std::array<Place, 2> places{{{DataFolder() / "device-id"}, {DataFolder() / "device-id.bkp"}}};
    for (Place& place : places) place.Read();
    const Place& known = places[places[0].Identifier.empty() && !places[1].Identifier.empty()];
    if (known.Identifier.empty())
        for (const Place& place : places)  // it may hold the one that the saves need
            if (!place.Fault.empty()) throw IoError(place.Fault);
    if (device.Identifier.empty()) {
        device.Identifier = known.Identifier.empty() ? RandomIdentifier() : known.Identifier;
        if (known.Identifier.empty()) SayIfSavesAreLost(DataFolder());  // whoever hears it may ask for the identifier
    }
    if (!known.Identifier.empty() && known.Identifier != device.Identifier)
        throw IoError(known.File.string() + ": the game began with another identifier");
    for (Place* place : {&places[1], &places[0]}) place->Write(device.Identifier);  // what is set aside could lie where the second belongs
    if (places[0].Identifier.empty() && places[1].Identifier.empty()) throw IoError(places[0].Fault);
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
