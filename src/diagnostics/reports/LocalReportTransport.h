#pragma once
#include "engine/platform/WebRequest.h"

namespace Orvik::External::Debugger::CustomBugReport {

// Saves bug reports in the data folder instead of sending them. This is used as long as there is no server for bug reports. The file
// "bug-report-1.json" contains the latest report, "bug-report-2.json" the one before, and so on up to ten reports.
class LocalReportTransport : public Engine::WebTransport {
public:
    void Start(std::shared_ptr<Engine::WebExchange> exchange) override;
};

}  // namespace Orvik::External::Debugger::CustomBugReport
