#include "diagnostics/reports/ConsoleService.h"

#include "engine/core/Utf8.h"

using namespace Engine;

namespace Orvik::External::Debugger::CustomBugReport {

static std::string Preview(std::string_view text, int length) {
    text = text.substr(0, text.find('\n'));
    std::size_t end = 0;
    while (length-- > 0 && end < text.size()) end += static_cast<std::size_t>(FirstCharacter(text.substr(end)).Length);
    return std::string(text.substr(0, end));
}

std::string OrvikConsoleEntry::MessagePreview() const { return Preview(Message, 180); }
std::string OrvikConsoleEntry::StackTracePreview() const { return Preview(StackTrace, 120); }
bool OrvikConsoleEntry::Matches(const OrvikConsoleEntry& other) const {
    return Message == other.Message && StackTrace == other.StackTrace && LogType == other.LogType;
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

// The counts are those of the entries that are still there.
void OrvikConsoleService::EngineLogCallback(const LogEntry& line) {
    const std::lock_guard lock(_threadLock);
    Adjust(line.Type, 1);
    if (_countedSinceClear) {
        if (_countedSinceClear->IsFull()) Adjust(_countedSinceClear->Front(), -1);
        _countedSinceClear->PushBack(line.Type);
    } else if (_allConsoleEntries.IsFull()) {
        Adjust(_allConsoleEntries.Front().LogType, -1);
    }
    _allConsoleEntries.PushBack({.LogType = line.Type, .Message = line.Message, .StackTrace = line.StackTrace});
}

}  // namespace Orvik::External::Debugger::CustomBugReport
