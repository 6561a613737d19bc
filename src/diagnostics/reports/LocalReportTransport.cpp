#include "diagnostics/reports/LocalReportTransport.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/platform/Files.h"

using namespace Engine;

namespace Orvik::External::Debugger::CustomBugReport {

static constexpr int MaxReports = 10;

static Files::Path ReportPath(int number) { return DataFolder() / ("bug-report-" + std::to_string(number) + ".json"); }

void LocalReportTransport::Start(std::shared_ptr<WebExchange> exchange) {
    try {
        // Moves the older reports up by one, as far as the first unused number. If all are used, the oldest report is overwritten.
        int firstFree = 1;
        while (firstFree < MaxReports && !Files::IsMissing(ReportPath(firstFree))) ++firstFree;
        std::error_code error;
        for (int number = firstFree; number > 1; --number) std::filesystem::rename(ReportPath(number - 1), ReportPath(number), error);
        Files::WriteText(ReportPath(1), exchange->Call.Body);
        exchange->SetUploadProgress(1);
        exchange->Finish({.Status = 200});
    } catch (const IoError& error) {
        Log::Exception(error);
        exchange->Finish({.ConnectionError = "the report could not be saved"});
    }
}

}  // namespace Orvik::External::Debugger::CustomBugReport
