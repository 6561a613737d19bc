#pragma once
#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/OrderedMap.h"

namespace Orvik::External::Debugger::CustomBugReport {

using InfoValue = std::variant<std::string, int, float, bool>;
using SystemReport = Engine::OrderedMap<std::string, Engine::OrderedMap<std::string, InfoValue>>;  // values by category and title

// A row of the report: a title with a value, or with a function that returns the value.
struct InfoEntry {
    static InfoEntry Create(std::string name, InfoValue value, bool isPrivate = false);
    static InfoEntry Create(std::string name, Engine::Callback<InfoValue()> getter, bool isPrivate = false);
    InfoValue Value() const;  // returns an error text if the getter throws an exception

    std::string Title;
    bool IsPrivate;  // true if the row must not be part of the reports that players send
    Engine::Callback<InfoValue()> ValueGetter;
};

// Collects information about the device, the program and the running game for a bug report.
struct OrvikSystemInformationService {
    static Engine::OrderedMap<std::string, std::vector<InfoEntry>> CreateDefaultSet();
    static SystemReport CreateReport(bool includePrivate = false);
    static std::string GetBytesReadable(std::int64_t bytes);  // for example "1.5 KB"
};

}  // namespace Orvik::External::Debugger::CustomBugReport
