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
    const Ref<Scene> activeScene = Scenes::Active();
    const std::string name = activeScene ? activeScene->Name() : "";
    const auto loadedScenes = Scenes::Loaded();
    const auto index = std::find(loadedScenes.begin(), loadedScenes.end(), activeScene.Get()) - loadedScenes.begin();
    return Text::Format("{0} (Index: {1})", {std::string_view(name), std::int64_t{index}});
}
float CurrentLevelSeconds() {
    const Ref<Scene> activeScene = Scenes::Active();
    const double startTime = activeScene ? activeScene->LoadedAt() : 0;
    return static_cast<float>(Time::Now() - startTime);
}
std::string QualityLevel() {
    const bool hasShadows = CurrentRenderSettings().Shadows != ShadowQuality::Disable;
    return hasShadows ? "Shadows (1)" : "Simple (0)";
}

Rows SystemRows(const DeviceInfo& info) {
    return {InfoEntry::Create("Operating System", info.OperatingSystem),
            InfoEntry::Create("Device Name", info.DeviceName, /*isPrivate=*/true),
            InfoEntry::Create("Device Type", info.DeviceType),
            InfoEntry::Create("Device Model", info.DeviceModel),
            InfoEntry::Create("CPU Type", info.Processor),
            InfoEntry::Create("CPU Count", info.ProcessorCount),
            InfoEntry::Create("System Memory", OrvikSystemInformationService::GetBytesReadable(info.MemoryMegabytes * Megabyte))};
}
Rows ProgramRows(const DeviceInfo& info) {
    return {InfoEntry::Create("Version", std::string(BuildSettings::Version)),
            InfoEntry::Create("Debug", Application::IsDebugBuild()),
            InfoEntry::Create("System Language", info.Language),
            InfoEntry::Create("Platform", info.Platform),
            InfoEntry::Create("Install Mode", info.InstallMode),
            InfoEntry::Create("Sandbox", info.Sandbox),
            InfoEntry::Create("AOT Runtime", std::string("Yes")),
            InfoEntry::Create("Application Version", Application::Setup().Version)};
}
Rows DisplayRows() {
    return {InfoEntry::Create("Resolution", [] { return std::to_string(Screen().Width) + "x" + std::to_string(Screen().Height); }),
            InfoEntry::Create("DPI", [] { return Screen().Dpi; }), InfoEntry::Create("Fullscreen", [] { return Screen().IsFullScreen; }),
            InfoEntry::Create("Fullscreen Mode", [] { return Screen().FullScreenMode; }),
            InfoEntry::Create("Orientation", [] { return Screen().Orientation; })};
}
Rows RuntimeRows() {
    return {InfoEntry::Create("Play Time", [] { return static_cast<float>(Time::UnscaledNow()); }),
            InfoEntry::Create("Level Play Time", [] { return CurrentLevelSeconds(); }),
            InfoEntry::Create("Current Level", [] { return CurrentLevel(); }),
            InfoEntry::Create("Quality Level", [] { return QualityLevel(); })};
}
Rows FeatureRows(const DeviceInfo& info) {
    return {InfoEntry::Create("Location", info.HasLocation), InfoEntry::Create("Accelerometer", info.HasAccelerometer),
            InfoEntry::Create("Gyroscope", info.HasGyroscope), InfoEntry::Create("Vibration", info.HasVibration),
            InfoEntry::Create("Audio", info.HasAudio)};
}
Rows GraphicsDeviceRows(const DeviceInfo& info) {
    return {InfoEntry::Create("Device Name", info.GraphicsName), InfoEntry::Create("Device Vendor", info.GraphicsVendor),
            InfoEntry::Create("Device Version", info.GraphicsVersion),
            InfoEntry::Create("Graphics Memory", OrvikSystemInformationService::GetBytesReadable(info.GraphicsMemoryMegabytes * Megabyte)),
            InfoEntry::Create("Max Tex Size", info.MaxTextureSize)};
}
Rows GraphicsFeatureRows(const DeviceInfo& info) {
    struct Feature {
        const char* Title;
        bool IsFlag = true;  // false if the value is a number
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
    static_assert(std::size(features) == std::tuple_size_v<decltype(info.GraphicsFeatures)>);
    Rows rows;
    for (std::size_t i = 0; i < std::size(features); ++i) {
        const int number = info.GraphicsFeatures[i];
        const InfoValue value = features[i].IsFlag ? InfoValue(number != 0) : InfoValue(number);
        rows.push_back(InfoEntry::Create(features[i].Title, value));
    }
    return rows;
}

}  // namespace

OrderedMap<std::string, Rows> OrvikSystemInformationService::CreateDefaultSet() {
    const DeviceInfo info = ReadDeviceInfo();
    OrderedMap<std::string, Rows> sections;
    sections["System"] = SystemRows(info);
    const bool hasBattery = info.BatteryStatus != 0;
    if (hasBattery)
        sections["Battery"] = {InfoEntry::Create("Status", info.BatteryStatus), InfoEntry::Create("Battery Level", info.BatteryLevel)};
    sections["Engine"] = ProgramRows(info);
    sections["Display"] = DisplayRows();
    sections["Runtime"] = RuntimeRows();
    sections["Features"] = FeatureRows(info);
    sections["Graphics - Device"] = GraphicsDeviceRows(info);
    sections["Graphics - Features"] = GraphicsFeatureRows(info);
    return sections;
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
    struct Unit {
        int Exponent;  // a unit has 2^Exponent bytes
        const char* Name;
    };
    static constexpr Unit units[] = {{60, "EB"}, {50, "PB"}, {40, "TB"}, {30, "GB"}, {20, "MB"}, {10, "KB"}};
    for (const Unit& unit : units) {
        const std::int64_t unitSize = std::int64_t{1} << unit.Exponent;
        if (bytes < unitSize) continue;
        const std::int64_t sizeTimes1024 = bytes >> (unit.Exponent - 10);  // precise enough for three digits after the point
        return Text::FormatNumber(static_cast<double>(sizeTimes1024) / 1024, "0.###") + ' ' + unit.Name;
    }
    return std::to_string(bytes) + " B";
}

}  // namespace Orvik::External::Debugger::CustomBugReport
