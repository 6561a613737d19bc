#pragma once
#include "engine/platform/WebRequest.h"

namespace Orvik::External::Debugger::CustomBugReport {

// Saves bug reports in the data folder instead of sending them, as long as there is no server for them. The last ten are kept, and
// "bug-report-1.json" is the latest.
class LocalReportTransport : public Engine::WebTransport {
public:
    void Start(std::shared_ptr<Engine::WebExchange> exchange) override;
};

}  // namespace Orvik::External::Debugger::CustomBugReport
