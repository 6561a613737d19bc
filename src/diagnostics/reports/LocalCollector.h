#pragma once
#include "engine/platform/WebRequest.h"

namespace Orvik::External::Debugger::CustomBugReport {

// Takes bug reports as long as there is no service that collects them: the last ten stay in the data folder, "bug-report-1.json" is the
// latest.
class LocalCollector : public Engine::WebTransport {
public:
    void Start(std::shared_ptr<Engine::WebExchange> exchange) override;
};

}  // namespace Orvik::External::Debugger::CustomBugReport
