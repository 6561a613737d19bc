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
    InfoValue Value() const;  // returns an error text if the getter throws

    std::string Title;
    bool IsPrivate;  // left out of the reports that players send
    Engine::Callback<InfoValue()> ValueGetter;
};

// Collects the facts about the device, the program and the running game for a bug report.
struct OrvikSystemInformationService {
    static Engine::OrderedMap<std::string, std::vector<InfoEntry>> CreateDefaultSet();
    static SystemReport CreateReport(bool includePrivate = false);
    static std::string GetBytesReadable(std::int64_t bytes);  // "1.5 KB"
};

}  // namespace Orvik::External::Debugger::CustomBugReport
