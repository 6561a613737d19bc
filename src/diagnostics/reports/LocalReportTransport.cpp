#include "diagnostics/reports/LocalReportTransport.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/platform/Files.h"

using namespace Engine;

namespace Orvik::External::Debugger::CustomBugReport {

static constexpr int MaxReports = 10;

static Files::Path ReportPath(int number) { return DataFolder() / ("bug-report-" + std::to_string(number) + ".json"); }

// Increases the numbers of the older reports by one, so that the number 1 becomes free. If there are MaxReports reports, this overwrites
// the oldest report.
static void RenameOlderReports() {
    int firstFreeNumber = 1;
    while (firstFreeNumber < MaxReports && !Files::IsMissing(ReportPath(firstFreeNumber))) ++firstFreeNumber;
    std::error_code ignoredError;
    for (int number = firstFreeNumber; number > 1; --number)
        std::filesystem::rename(ReportPath(number - 1), ReportPath(number), ignoredError);
}

void LocalReportTransport::Start(std::shared_ptr<WebExchange> exchange) {
    try {
        RenameOlderReports();
        Files::WriteText(ReportPath(1), exchange->Call.Body);

        // Answer like a server that has received the report.
        exchange->SetUploadProgress(1);
        exchange->Finish({.Status = 200});
    } catch (const IoError& error) {
        Log::Exception(error);
        exchange->Finish({.ConnectionError = "the report could not be saved"});
    }
}

}  // namespace Orvik::External::Debugger::CustomBugReport
