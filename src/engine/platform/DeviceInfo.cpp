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

// Returns the value in the first line of a system file that starts with `name`, for example "Debian" in PRETTY_NAME="Debian". If `name` is
// empty, returns the first line. If there is no value, returns `fallback`.
std::string ReadSystemValue(const char* path, std::string_view name, std::string fallback) {
    static constexpr std::string_view separators = "=: \t\"";  // characters around a value
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with(name)) continue;

        // Return the value without quotes.
        const std::size_t valueStart = line.find_first_not_of(separators, name.size());
        if (valueStart == line.npos) break;
        const std::size_t valueEnd = line.find_last_not_of(separators) + 1;
        return line.substr(valueStart, valueEnd - valueStart);
    }
    return fallback;
}

std::string HostName() {
    char name[256] = {};
    return gethostname(name, sizeof name - 1) == 0 ? name : "";
}

// Returns the number that the bug report uses for the system's language.
int LanguageId() {
    static constexpr std::pair<std::string_view, int> languageIds[] = {{"en", 10}, {"fr", 14}, {"de", 15}, {"ru", 30}};
    static constexpr int unknownLanguage = 42;
    const std::string code = LanguageCode();
    for (const auto& [language, id] : languageIds)
        if (language == code) return id;
    return unknownLanguage;
}

void ReadBattery(DeviceInfo& info) {
    enum { Charging = 1, Discharging = 2, Full = 4 };  // codes of the bug report
    int percent = 0;
    switch (SDL_GetPowerInfo(nullptr, &percent)) {
        case SDL_POWERSTATE_CHARGING:
            info.BatteryStatus = Charging;
            break;
        case SDL_POWERSTATE_ON_BATTERY:
            info.BatteryStatus = Discharging;
            break;
        case SDL_POWERSTATE_CHARGED:
            info.BatteryStatus = Full;
            break;
        default:
            return;  // unknown, or the device has no battery
    }
    info.BatteryLevel = static_cast<float>(std::max(percent, 0)) / 100;
}

void ReadGraphics(DeviceInfo& info) {
    const GraphicsDevice::Info device = GraphicsDevice::ReadInfo();
    info.GraphicsName = device.Name;
    info.GraphicsVendor = device.Vendor;
    info.GraphicsVersion = device.Version;
    info.MaxTextureSize = device.MaxTextureSize;

    const int version = device.Major * 10 + device.Minor;  // 32 for OpenGL ES 3.2
    if (version == 0) return;                              // there is no graphics device
    const int since31 = version >= 31, since32 = version >= 32;
    // 1 means that the device has the feature, and 0 that it does not. The shader level and the number of render targets are numbers.
    info.GraphicsFeatures = {
        0,                      // texture coordinates start at the top
        version,                // shader level
        0,                      // rendering on several threads
        0,                      // hidden surface removal by the GPU
        1,                      // uniform arrays with a variable index in fragment shaders
        1,                      // shadows
        1,                      // reading the depth of a shadow map
        0,                      // motion vectors
        1,                      // cube maps
        1,                      // image effects
        1,                      // 3D textures
        1,                      // arrays of 2D textures
        1,                      // rendering to 3D textures
        since32,                // arrays of cube maps
        since32,                // copying textures
        since31,                // compute shaders
        1,                      // instancing
        0,                      // quads as primitives
        1,                      // 32-bit index buffers
        0,                      // sparse textures
        device.MaxDrawBuffers,  // number of render targets
        since32,                // a separate blend mode for each render target
        since31,                // multisampled textures
        0,                      // textures that are mirrored only once
        0,                      // reversed depth buffer
    };
}

bool HasAudioOutput() {
    ALCdevice* device = OpenSoundCard();
    if (!device) return false;
    alcCloseDevice(device);
    return true;
}

}  // namespace

DeviceInfo ReadDeviceInfo() {
    DeviceInfo info{};
    info.OperatingSystem = ReadSystemValue("/etc/os-release", "PRETTY_NAME", "Linux");
    info.DeviceName = HostName();
    info.DeviceModel = ReadSystemValue("/sys/class/dmi/id/product_name", "", "Linux");
    info.Processor = ReadSystemValue("/proc/cpuinfo", "model name", "");
    info.ProcessorCount = SDL_GetCPUCount();
    info.MemoryMegabytes = SDL_GetSystemRAM();
    info.Language = LanguageId();

    // The bug report identifies device types, platforms and install modes by these numbers.
    enum DeviceType { Handheld = 1, DesktopComputer = 3 };
    enum Platform { Android = 11, Desktop = 100 };
    enum InstallMode { UnknownMode = 0, DeveloperBuild = 2 };
#ifdef __ANDROID__
    info.DeviceType = Handheld;
    info.Platform = Android;
#else
    info.DeviceType = DesktopComputer;
    info.Platform = Desktop;
#endif
    info.InstallMode = Application::IsDebugBuild() ? DeveloperBuild : UnknownMode;

    TryOrLog([&] { info.HasVibration = Phone::Current().CanVibrate(); });  // a call to the phone may throw
    info.HasAudio = HasAudioOutput();
    ReadBattery(info);
    ReadGraphics(info);
    return info;
}

}  // namespace Engine
