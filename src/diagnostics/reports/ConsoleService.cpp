#include "diagnostics/reports/ConsoleService.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "engine/core/Utf8.h"
#include "engine/platform/Device.h"

using namespace Engine;

namespace Orvik::External::Debugger::CustomBugReport {

static std::string Preview(std::string_view text, int length) {
    return std::string(FirstCharacters(text.substr(0, text.find('\n')), length));
}

std::string OrvikConsoleEntry::MessagePreview() const { return Preview(Message, 180); }
std::string OrvikConsoleEntry::StackTracePreview() const { return Preview(StackTrace, 120); }
bool OrvikConsoleEntry::Matches(const OrvikConsoleEntry& other) const {
    return Message == other.Message && StackTrace == other.StackTrace && LogType == other.LogType;
}

static void Replace(std::string& text, const std::string& part, std::string_view by) {
    if (part.size() < 2) return;
    for (std::size_t at = 0; (at = text.find(part, at)) != text.npos; at += by.size()) text.replace(at, part.size(), by);
}

// A report goes along with the player's address: it names neither his folders nor the run ids of the analytics.
static std::string WithoutIdentity(std::string text) {
    for (const char* name : {"XDG_DATA_HOME", "HOME"})
        if (const char* folder = std::getenv(name)) Replace(text, folder, "~");
    std::error_code error;
    Replace(text, std::filesystem::current_path(error).string(), ".");
    for (std::size_t slash = 0; (slash = text.find('/', slash)) != text.npos; ++slash) {
        const bool isPath = slash == 0 || std::string_view(" '\"(=~.").find(text[slash - 1]) != std::string_view::npos;
        const std::size_t end = std::min(text.find_first_of(" '\":\n)", slash), text.size());
        const std::size_t last = text.rfind('/', end - 1);
        if (isPath && last > slash) text.erase(slash, last - slash);
    }
    const std::string device = DeviceIdentifier().substr(0, 15);
    for (std::size_t at = 0; (at = text.find(device, at)) != text.npos;) {
        const std::size_t end = std::min(text.find_first_of(" '\"\n", at), text.size());
        text.replace(at, end - at, "...");
    }
    return text;
}

OrvikConsoleService::OrvikConsoleService() : _listener(Log::AddListener([this](const LogEntry& line) { EngineLogCallback(line); })) {}
OrvikConsoleService::~OrvikConsoleService() { Log::RemoveListener(_listener); }

std::vector<OrvikConsoleEntry> OrvikConsoleService::AllEntries() const {
    const std::lock_guard lock(_threadLock);
    return _allConsoleEntries.ToArray();
}

std::optional<OrvikConsoleService::Group> OrvikConsoleService::GroupOf(LogType type) {
    switch (type) {
        case LogType::Error:
        case LogType::Assert:
        case LogType::Exception:
            return Group::Error;
        case LogType::Warning:
            return Group::Warning;
        case LogType::Log:
            return Group::Info;
    }
    return {};
}
int OrvikConsoleService::CountOf(Group group) const {
    const std::lock_guard lock(_threadLock);
    return _counts[static_cast<int>(group)];
}
void OrvikConsoleService::Adjust(LogType type, int amount) {
    if (const auto group = GroupOf(type)) _counts[static_cast<int>(*group)] += amount;
}
void OrvikConsoleService::AdjustCounter(LogType type, int amount) {
    const std::lock_guard lock(_threadLock);
    Adjust(type, amount);
}

void OrvikConsoleService::Clear() {
    const std::lock_guard lock(_threadLock);
    _countedSinceClear.emplace(MaximumConsoleEntries);
    std::ranges::fill(_counts, 0);
}

// A line may quote a stranger's text of any length; more of it than this is neither searched nor kept.
static constexpr int LongestMessage = 3000;

// The counts are those of the entries that are still there.
void OrvikConsoleService::EngineLogCallback(const LogEntry& line) {
    std::string message = WithoutIdentity(std::string(FirstCharacters(line.Message, LongestMessage)));
    const std::lock_guard lock(_threadLock);
    Adjust(line.Type, 1);
    if (_countedSinceClear) {
        if (_countedSinceClear->IsFull()) Adjust(_countedSinceClear->Front(), -1);
        _countedSinceClear->PushBack(line.Type);
    } else if (_allConsoleEntries.IsFull()) {
        Adjust(_allConsoleEntries.Front().LogType, -1);
    }
    _allConsoleEntries.PushBack({.LogType = line.Type, .Message = std::move(message), .StackTrace = line.StackTrace});
}

}  // namespace Orvik::External::Debugger::CustomBugReport
