#include <AL/alc.h>
#include <SDL_cpuinfo.h>
#include <SDL_power.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>

#include "engine/core/TryOrLog.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Phone.h"
#include "engine/platform/SoundCard.h"
#include "engine/render/GraphicsDevice.h"

namespace Engine {
namespace {

// Returns the value in the first line that begins with this name, such as PRETTY_NAME="..." or "model name : ...".
std::string ReadValue(const char* path, std::string_view name, std::string fallback) {
    static constexpr std::string_view separators = "=: \t\"";
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with(name)) continue;
        const std::size_t first = line.find_first_not_of(separators, name.size());
        if (first == line.npos) break;
        return line.substr(first, line.find_last_not_of(separators) + 1 - first);
    }
    return fallback;
}

std::string HostName() {
    char name[256] = {};
    return gethostname(name, sizeof name - 1) == 0 ? name : "";
}

int LanguageNumber() {  // as the bug report numbers languages
    static constexpr std::pair<std::string_view, int> numbers[] = {{"en", 10}, {"fr", 14}, {"de", 15}, {"ru", 30}};
    const std::string code = LanguageCode();
    for (const auto& [language, number] : numbers)
        if (language == code) return number;
    return 42;
}

void ReadBattery(DeviceInfo& facts) {
    int percent = 0;
    switch (SDL_GetPowerInfo(nullptr, &percent)) {
        case SDL_POWERSTATE_CHARGING:
            facts.BatteryStatus = 1;
            break;
        case SDL_POWERSTATE_ON_BATTERY:
            facts.BatteryStatus = 2;
            break;
        case SDL_POWERSTATE_CHARGED:
            facts.BatteryStatus = 4;
            break;
        default:
            return;  // unknown, or the device has no battery
    }
    facts.BatteryLevel = static_cast<float>(std::max(percent, 0)) / 100;
}

void ReadGraphics(DeviceInfo& facts) {
    const GraphicsDevice::Info device = GraphicsDevice::ReadInfo();
    facts.GraphicsName = device.Name;
    facts.GraphicsVendor = device.Vendor;
    facts.GraphicsVersion = device.Version;
    facts.MaxTextureSize = device.MaxTextureSize;
    const int version = device.Major * 10 + device.Minor;
    if (version == 0) return;
    const int has31 = version >= 31, has32 = version >= 32;
    facts.GraphicsFeatures = {0,     version, 0, 0, 1, 1, 1, 0, 1, 1, 1, 1, 1, has32, has32, has31, 1, 0, 1, 0, device.MaxDrawBuffers,
                              has32, has31,   0, 0};
}

bool HasAudioOutput() {  // tries to open a device, because listed devices may not work
    ALCdevice* device = OpenSoundCard();
    return device && alcCloseDevice(device);
}

}  // namespace

// The numbers are those of the bug report, for example 3 for a desktop computer.
DeviceInfo ReadDeviceInfo() {
    DeviceInfo facts{};
    facts.OperatingSystem = ReadValue("/etc/os-release", "PRETTY_NAME", "Linux");
    facts.DeviceName = HostName();
    facts.DeviceModel = ReadValue("/sys/class/dmi/id/product_name", "", "Linux");
    facts.Processor = ReadValue("/proc/cpuinfo", "model name", "");
    facts.ProcessorCount = SDL_GetCPUCount();
    facts.MemoryMegabytes = SDL_GetSystemRAM();
    facts.Language = LanguageNumber();
#ifdef __ANDROID__
    facts.DeviceType = 1;
    facts.Platform = 11;
#else
    facts.DeviceType = 3;
    facts.Platform = 100;
#endif
    facts.InstallMode = Application::IsDebugBuild() ? 2 : 0;
    TryOrLog([&] { facts.HasVibration = Phone::Current().CanVibrate(); });  // a call to the phone may throw
    facts.HasAudio = HasAudioOutput();
    ReadBattery(facts);
    ReadGraphics(facts);
    return facts;
}

}  // namespace Engine
