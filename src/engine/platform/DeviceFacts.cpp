#include <AL/alc.h>
#include <SDL_cpuinfo.h>
#include <SDL_power.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>

#include "engine/core/Guarded.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Phone.h"
#include "engine/platform/SoundCard.h"
#include "engine/render/GraphicsDevice.h"

namespace Engine {
namespace {

// The rest of the first line that begins with this name: 'PRETTY_NAME="..."', "model name : ...".
std::string FromFile(const char* path, std::string_view name, std::string otherwise) {
    static constexpr std::string_view around = "=: \t\"";
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with(name)) continue;
        const std::size_t first = line.find_first_not_of(around, name.size());
        if (first == line.npos) break;
        return line.substr(first, line.find_last_not_of(around) + 1 - first);
    }
    return otherwise;
}

std::string HostName() {
    char name[256] = {};
    return gethostname(name, sizeof name - 1) == 0 ? name : "";
}

int LanguageNumber() {
    static constexpr std::pair<std::string_view, int> known[] = {{"en", 10}, {"fr", 14}, {"de", 15}, {"ru", 30}};
    const std::string code = LanguageCode();
    for (const auto& [name, number] : known)
        if (name == code) return number;
    return 42;
}

void ReadBattery(DeviceFacts& facts) {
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
            return;  // unknown, or there is none
    }
    facts.BatteryLevel = static_cast<float>(std::max(percent, 0)) / 100;
}

void ReadGraphics(DeviceFacts& facts) {
    const GraphicsDevice::Facts device = GraphicsDevice::ReadFacts();
    facts.GraphicsName = device.Name;
    facts.GraphicsVendor = device.Vendor;
    facts.GraphicsVersion = device.Version;
    facts.MaxTextureSize = device.MaxTextureSize;
    const int version = device.Major * 10 + device.Minor;
    if (version == 0) return;
    const int in31 = version >= 31, in32 = version >= 32;
    facts.GraphicsFeatures = {0,    version, 0, 0, 1, 1, 1, 0, 1, 1, 1, 1, 1, in32, in32, in31, 1, 0, 1, 0, device.MaxDrawBuffers,
                              in32, in31,    0, 0};
}

bool HasAudioOutput() {  // devices are listed also where none can be opened
    ALCdevice* device = OpenSoundCard();
    return device && alcCloseDevice(device);
}

}  // namespace

DeviceFacts ReadDeviceFacts() {
    DeviceFacts facts{};
    facts.OperatingSystem = FromFile("/etc/os-release", "PRETTY_NAME", "Linux");
    facts.DeviceName = HostName();
    facts.DeviceModel = FromFile("/sys/class/dmi/id/product_name", "", "Linux");
    facts.Processor = FromFile("/proc/cpuinfo", "model name", "");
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
    Guarded([&] { facts.HasVibration = Phone::Current().CanVibrate(); });  // it may refuse
    facts.HasAudio = HasAudioOutput();
    ReadBattery(facts);
    ReadGraphics(facts);
    return facts;
}

}  // namespace Engine
