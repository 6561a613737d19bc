#pragma once
#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/OrderedMap.h"

namespace Orvik::External::Debugger::CustomBugReport {

using InfoValue = std::variant<std::string, int, float, bool>;
using SystemReport = Engine::OrderedMap<std::string, Engine::OrderedMap<std::string, InfoValue>>;  // category, title, value

struct InfoEntry {
    static InfoEntry Create(std::string name, InfoValue value, bool isPrivate = false);
    static InfoEntry Create(std::string name, Engine::Callback<InfoValue()> getter, bool isPrivate = false);
    InfoValue Value() const;  // a getter that fails: a text that says so

    std::string Title;
    bool IsPrivate;  // stays on the device
    Engine::Callback<InfoValue()> ValueGetter;
};

// What a bug report tells of the device, the program and the running game.
struct OrvikSystemInformationService {
    static Engine::OrderedMap<std::string, std::vector<InfoEntry>> CreateDefaultSet();
    static SystemReport CreateReport(bool includePrivate = false);
    static std::string GetBytesReadable(std::int64_t bytes);  // "1.5 KB"
};

}  // namespace Orvik::External::Debugger::CustomBugReport
