#include "diagnostics/reports/SystemInformation.h"

#include "BuildSettings.h"
#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "engine/core/Time.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Host.h"
#include "engine/render/Light.h"
#include "engine/scene/Scene.h"

using namespace Engine;

namespace Orvik::External::Debugger::CustomBugReport {

InfoEntry InfoEntry::Create(std::string name, InfoValue value, bool isPrivate) {
    return {std::move(name), isPrivate, [value = std::move(value)] { return value; }};
}
InfoEntry InfoEntry::Create(std::string name, Callback<InfoValue()> getter, bool isPrivate) {
    return {std::move(name), isPrivate, std::move(getter)};
}
InfoValue InfoEntry::Value() const {
    try {
        return ValueGetter();
    } catch (const Error& error) {
        return "Error (" + std::string(error.Kind()) + ")";
    } catch (const std::exception&) {
        return "Error (Exception)";
    }
}

namespace {

using Rows = std::vector<InfoEntry>;
constexpr std::int64_t Megabyte = 1 << 20;

std::string CurrentLevel() {
    const Ref<Scene> active = Scenes::Active();
    const auto loaded = Scenes::Loaded();
    const auto index = std::find(loaded.begin(), loaded.end(), active.Get()) - loaded.begin();
    return Text::Format("{0} (Index: {1})", {std::string_view(active ? active->Name() : ""), std::int64_t{index}});
}
std::string QualityLevel() {
    const bool hasShadows = CurrentRenderSettings().Shadows != ShadowQuality::Disable;
    return hasShadows ? "Shadows (1)" : "Simple (0)";
}

Rows System(const DeviceInfo& facts) {
    return {InfoEntry::Create("Operating System", facts.OperatingSystem),
            InfoEntry::Create("Device Name", facts.DeviceName, true),
            InfoEntry::Create("Device Type", facts.DeviceType),
            InfoEntry::Create("Device Model", facts.DeviceModel),
            InfoEntry::Create("CPU Type", facts.Processor),
            InfoEntry::Create("CPU Count", facts.ProcessorCount),
            InfoEntry::Create("System Memory", OrvikSystemInformationService::GetBytesReadable(facts.MemoryMegabytes * Megabyte))};
}
Rows Program(const DeviceInfo& facts) {
    return {InfoEntry::Create("Version", std::string(BuildSettings::Version)),
            InfoEntry::Create("Debug", Application::IsDebugBuild()),
            InfoEntry::Create("System Language", facts.Language),
            InfoEntry::Create("Platform", facts.Platform),
            InfoEntry::Create("Install Mode", facts.InstallMode),
            InfoEntry::Create("Sandbox", facts.Sandbox),
            InfoEntry::Create("AOT Runtime", std::string("Yes")),
            InfoEntry::Create("Application Version", Application::Setup().Version)};
}
Rows Display() {
    return {InfoEntry::Create("Resolution", [] { return std::to_string(Screen().Width) + "x" + std::to_string(Screen().Height); }),
            InfoEntry::Create("DPI", [] { return Screen().Dpi; }), InfoEntry::Create("Fullscreen", [] { return Screen().IsFullScreen; }),
            InfoEntry::Create("Fullscreen Mode", [] { return Screen().FullScreenMode; }),
            InfoEntry::Create("Orientation", [] { return Screen().Orientation; })};
}
Rows Runtime() {
    return {InfoEntry::Create("Play Time", [] { return static_cast<float>(Time::UnscaledNow()); }),
            InfoEntry::Create("Level Play Time",
                              [] {
                                  const Ref<Scene> active = Scenes::Active();
                                  return static_cast<float>(Time::Now() - (active ? active->LoadedAt() : 0));
                              }),
            InfoEntry::Create("Current Level", [] { return CurrentLevel(); }),
            InfoEntry::Create("Quality Level", [] { return QualityLevel(); })};
}
Rows Features(const DeviceInfo& facts) {
    return {InfoEntry::Create("Location", facts.HasLocation), InfoEntry::Create("Accelerometer", facts.HasAccelerometer),
            InfoEntry::Create("Gyroscope", facts.HasGyroscope), InfoEntry::Create("Vibration", facts.HasVibration),
            InfoEntry::Create("Audio", facts.HasAudio)};
}
Rows GraphicsDeviceRows(const DeviceInfo& facts) {
    return {InfoEntry::Create("Device Name", facts.GraphicsName), InfoEntry::Create("Device Vendor", facts.GraphicsVendor),
            InfoEntry::Create("Device Version", facts.GraphicsVersion),
            InfoEntry::Create("Graphics Memory", OrvikSystemInformationService::GetBytesReadable(facts.GraphicsMemoryMegabytes * Megabyte)),
            InfoEntry::Create("Max Tex Size", facts.MaxTextureSize)};
}
Rows GraphicsFeatures(const DeviceInfo& facts) {
    struct Feature {
        const char* Title;
        bool IsFlag = true;
    };
    static constexpr Feature features[] = {{"UV Starts at top"},
                                           {"Shader Level", false},
                                           {"Multi Threaded"},
                                           {"Hidden Service Removal (GPU)"},
                                           {"Uniform Array Indexing (Fragment Shaders)"},
                                           {"Shadows"},
                                           {"Raw Depth Sampling (Shadows)"},
                                           {"Motion Vectors"},
                                           {"Cubemaps"},
                                           {"Image Effects"},
                                           {"3D Textures"},
                                           {"2D Array Textures"},
                                           {"3D Render Textures"},
                                           {"Cubemap Array Textures"},
                                           {"Copy Texture Support", false},
                                           {"Compute Shaders"},
                                           {"Instancing"},
                                           {"Hardware Quad Topology"},
                                           {"32-bit index buffer"},
                                           {"Sparse Textures"},
                                           {"Render Target Count", false},
                                           {"Separated Render Targets Blend"},
                                           {"Multisampled Textures", false},
                                           {"Texture Wrap Mirror Once", false},
                                           {"Reversed Z Buffer"}};
    static_assert(std::size(features) == std::tuple_size_v<decltype(facts.GraphicsFeatures)>);
    Rows rows;
    for (std::size_t i = 0; i < std::size(features); ++i) {
        const int value = facts.GraphicsFeatures[i];
        rows.push_back(InfoEntry::Create(features[i].Title, features[i].IsFlag ? InfoValue(value != 0) : InfoValue(value)));
    }
    return rows;
}

}  // namespace

OrderedMap<std::string, Rows> OrvikSystemInformationService::CreateDefaultSet() {
    const DeviceInfo facts = ReadDeviceInfo();
    OrderedMap<std::string, Rows> set;
    set["System"] = System(facts);
    if (facts.BatteryStatus != 0)
        set["Battery"] = {InfoEntry::Create("Status", facts.BatteryStatus), InfoEntry::Create("Battery Level", facts.BatteryLevel)};
    set["Engine"] = Program(facts);
    set["Display"] = Display();
    set["Runtime"] = Runtime();
    set["Features"] = Features(facts);
    set["Graphics - Device"] = GraphicsDeviceRows(facts);
    set["Graphics - Features"] = GraphicsFeatures(facts);
    return set;
}

SystemReport OrvikSystemInformationService::CreateReport(bool includePrivate) {
    SystemReport report;
    for (const auto& [category, rows] : CreateDefaultSet()) {
        auto& values = report[category];
        for (const InfoEntry& row : rows)
            if (includePrivate || !row.IsPrivate) values[row.Title] = row.Value();
    }
    return report;
}

std::string OrvikSystemInformationService::GetBytesReadable(std::int64_t bytes) {
    static constexpr std::pair<int, const char*> units[] = {{60, "EB"}, {50, "PB"}, {40, "TB"}, {30, "GB"}, {20, "MB"}, {10, "KB"}};
    for (const auto& [power, unit] : units)
        if (bytes >= std::int64_t{1} << power)
            return Text::FormatNumber(static_cast<double>(bytes >> (power - 10)) / 1024, "0.###") + ' ' + unit;
    return std::to_string(bytes) + " B";
}

}  // namespace Orvik::External::Debugger::CustomBugReport
