#include "diagnostics/reports/ConsoleService.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "engine/core/Utf8.h"
#include "engine/platform/Device.h"

using namespace Engine;

namespace Orvik::External::Debugger::CustomBugReport {

static std::string Preview(std::string_view text, int length) { return std::string(Utf8Prefix(text.substr(0, text.find('\n')), length)); }

std::string OrvikConsoleEntry::MessagePreview() const { return Preview(Message, 180); }
std::string OrvikConsoleEntry::StackTracePreview() const { return Preview(StackTrace, 120); }
bool OrvikConsoleEntry::Matches(const OrvikConsoleEntry& other) const {
    return Message == other.Message && StackTrace == other.StackTrace && LogType == other.LogType;
}

static void ReplaceFolder(std::string& text, const std::string& folder, std::string_view replacement) {
    if (folder.size() < 2) return;  // "/" is part of every path
    for (std::size_t position = text.find(folder); position != text.npos; position = text.find(folder, position + replacement.size()))
        text.replace(position, folder.size(), replacement);
}

// Removes folder names and the run ids of the analytics. A report contains the player's email address, which must not be linked to them.
static std::string WithoutIdentity(std::string text) {
    for (const char* name : {"XDG_DATA_HOME", "HOME"})
        if (const char* folder = std::getenv(name)) ReplaceFolder(text, folder, "~");
    std::error_code error;
    ReplaceFolder(text, std::filesystem::current_path(error).string(), ".");

    // Shortens each path to its file name: "~/Games/Kelmar/log.txt" becomes "~/log.txt".
    for (std::size_t slash = text.find('/'); slash != text.npos; slash = text.find('/', slash + 1)) {
        const bool isPath = slash == 0 || std::string_view(" '\"(=~.").find(text[slash - 1]) != std::string_view::npos;
        const std::size_t end = std::min(text.find_first_of(" '\":\n)", slash), text.size());
        const std::size_t last = text.rfind('/', end - 1);
        if (isPath && last > slash) text.erase(slash, last - slash);
    }

    // Run ids begin with the first 15 characters of the device identifier.
    const std::string idPrefix = DeviceIdentifier().substr(0, 15);
    for (std::size_t position = text.find(idPrefix); position != text.npos; position = text.find(idPrefix, position)) {
        const std::size_t end = std::min(text.find_first_of(" '\"\n", position), text.size());
        text.replace(position, end - position, "...");
    }
    return text;
}

OrvikConsoleService::OrvikConsoleService() : _listener(Log::AddListener([this](const LogEntry& entry) { EngineLogCallback(entry); })) {}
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
void OrvikConsoleService::AdjustWhileLocked(LogType type, int amount) {
    if (const auto group = GroupOf(type)) _counts[static_cast<int>(*group)] += amount;
}
void OrvikConsoleService::AdjustCounter(LogType type, int amount) {
    const std::lock_guard lock(_threadLock);
    AdjustWhileLocked(type, amount);
}

void OrvikConsoleService::Clear() {
    const std::lock_guard lock(_threadLock);
    _countedSinceClear.emplace(MaximumConsoleEntries);
    std::ranges::fill(_counts, 0);
}

// Log messages can quote external text of any length, such as a server's reply. Longer messages are cut off.
static constexpr int MaxMessageLength = 3000;

// The counters only include entries that are still kept: when a full buffer drops its oldest entry, that one is subtracted.
void OrvikConsoleService::EngineLogCallback(const LogEntry& entry) {
    std::string message = WithoutIdentity(std::string(Utf8Prefix(entry.Message, MaxMessageLength)));
    const std::lock_guard lock(_threadLock);
    AdjustWhileLocked(entry.Type, 1);
    if (_countedSinceClear) {
        if (_countedSinceClear->IsFull()) AdjustWhileLocked(_countedSinceClear->Front(), -1);
        _countedSinceClear->PushBack(entry.Type);
    } else if (_allConsoleEntries.IsFull()) {
        AdjustWhileLocked(_allConsoleEntries.Front().LogType, -1);
    }
    _allConsoleEntries.PushBack({.LogType = entry.Type, .Message = std::move(message), .StackTrace = entry.StackTrace});
}

}  // namespace Orvik::External::Debugger::CustomBugReport
