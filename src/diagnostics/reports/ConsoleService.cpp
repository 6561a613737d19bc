#include "diagnostics/reports/ConsoleService.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "engine/core/Utf8.h"
#include "engine/platform/Device.h"

using namespace Engine;

namespace Orvik::External::Debugger::CustomBugReport {

static std::string FirstLinePreview(std::string_view text, int maxLength) {
    const std::string_view firstLine = text.substr(0, text.find('\n'));
    return std::string(Utf8Prefix(firstLine, maxLength));
}

std::string OrvikConsoleEntry::MessagePreview() const {
    constexpr int maxLength = 180;
    return FirstLinePreview(Message, maxLength);
}
std::string OrvikConsoleEntry::StackTracePreview() const {
    constexpr int maxLength = 120;
    return FirstLinePreview(StackTrace, maxLength);
}
bool OrvikConsoleEntry::Matches(const OrvikConsoleEntry& other) const {
    return Message == other.Message && StackTrace == other.StackTrace && LogType == other.LogType;
}

static void ReplaceFolder(std::string& text, const std::string& folder, std::string_view replacement) {
    if (folder.size() < 2) return;  // ignore an empty path, and "/", which is part of every absolute path
    for (std::size_t position = text.find(folder); position != text.npos; position = text.find(folder, position + replacement.size()))
        text.replace(position, folder.size(), replacement);
}

static void ReplacePersonalFolders(std::string& text) {
    for (const char* variable : {"XDG_DATA_HOME", "HOME"}) {
        const char* folder = std::getenv(variable);
        if (folder) ReplaceFolder(text, folder, "~");
    }
    std::error_code error;
    ReplaceFolder(text, std::filesystem::current_path(error).string(), ".");
}

// Removes the folders from the middle of each path that begins with "/", "~" or ".": "~/Games/Kelmar/log.txt" becomes "~/log.txt".
static void ShortenPaths(std::string& text) {
    static constexpr std::string_view charactersBeforePath = " '\"(=~.", charactersAfterPath = " '\":\n)";
    for (std::size_t slash = text.find('/'); slash != text.npos; slash = text.find('/', slash + 1)) {
        const bool isPath = slash == 0 || charactersBeforePath.find(text[slash - 1]) != std::string_view::npos;
        const std::size_t pathEnd = std::min(text.find_first_of(charactersAfterPath, slash), text.size());
        const std::size_t lastSlash = text.rfind('/', pathEnd - 1);
        if (isPath && lastSlash > slash) text.erase(slash, lastSlash - slash);
    }
}

// Removes the ids of level runs, see RunData::RunUniqueID.
static void RemoveRunIds(std::string& text) {
    const std::string idPrefix = DeviceIdentifier().substr(0, 15);  // all run ids of this device begin with these characters
    for (std::size_t position = text.find(idPrefix); position != text.npos; position = text.find(idPrefix, position)) {
        const std::size_t idEnd = std::min(text.find_first_of(" '\"\n", position), text.size());
        text.replace(position, idEnd - position, "...");
    }
}

// Removes folder names and the ids of level runs, so that a report does not link them to the player's email address.
static std::string WithoutPersonalData(std::string text) {
    ReplacePersonalFolders(text);
    ShortenPaths(text);
    RemoveRunIds(text);
    return text;
}

OrvikConsoleService::OrvikConsoleService()
    : _logListenerId(Log::AddListener([this](const LogEntry& entry) { EngineLogCallback(entry); })) {}
OrvikConsoleService::~OrvikConsoleService() { Log::RemoveListener(_logListenerId); }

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
void OrvikConsoleService::AdjustCounterWhileLocked(LogType type, int amount) {
    const std::optional<Group> group = GroupOf(type);
    if (group) _counts[static_cast<int>(*group)] += amount;
}
void OrvikConsoleService::AdjustCounter(LogType type, int amount) {
    const std::lock_guard lock(_threadLock);
    AdjustCounterWhileLocked(type, amount);
}

void OrvikConsoleService::Clear() {
    const std::lock_guard lock(_threadLock);
    _typesOfCountedEntries.Clear();
    std::ranges::fill(_counts, 0);
}

void OrvikConsoleService::CountNewEntryWhileLocked(LogType type) {
    // If the buffer is full, PushBack() removes the oldest entry, which then no longer counts.
    if (_typesOfCountedEntries.IsFull()) AdjustCounterWhileLocked(_typesOfCountedEntries.Front(), -1);
    _typesOfCountedEntries.PushBack(type);
    AdjustCounterWhileLocked(type, 1);
}
void OrvikConsoleService::EngineLogCallback(const LogEntry& entry) {
    constexpr int maxMessageLength = 3000;  // a message can quote external text of any length, such as a server's response
    std::string message = WithoutPersonalData(std::string(Utf8Prefix(entry.Message, maxMessageLength)));

    const std::lock_guard lock(_threadLock);
    CountNewEntryWhileLocked(entry.Type);
    _allConsoleEntries.PushBack({.LogType = entry.Type, .Message = std::move(message), .StackTrace = entry.StackTrace});
}

}  // namespace Orvik::External::Debugger::CustomBugReport
