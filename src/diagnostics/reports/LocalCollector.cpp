#include "diagnostics/reports/LocalCollector.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/platform/Files.h"

using namespace Engine;

namespace Orvik::External::Debugger::CustomBugReport {

static constexpr int Most = 10;

static Files::Path FileOf(int number) { return DataFolder() / ("bug-report-" + std::to_string(number) + ".json"); }

void LocalCollector::Start(std::shared_ptr<WebExchange> exchange) {
    try {
        int last = 1;  // that moves up; what could not be written left its place free
        while (last < Most && !Files::IsMissing(FileOf(last))) ++last;
        std::error_code error;
        for (int number = last; number > 1; --number) std::filesystem::rename(FileOf(number - 1), FileOf(number), error);
        Files::WriteText(FileOf(1), exchange->Call.Body);
        exchange->SetSent(1);
        exchange->Finish({.Status = 200});
    } catch (const IoError& error) {
        Log::Exception(error);
        exchange->Finish({.ConnectionError = "the report cannot be kept here"});
    }
}

}  // namespace Orvik::External::Debugger::CustomBugReport
