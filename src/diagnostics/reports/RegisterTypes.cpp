#include "diagnostics/RegisterDiagnostics.h"
#include "diagnostics/reports/BugReportButton.h"
#include "diagnostics/reports/BugReportPopover.h"
#include "diagnostics/reports/BugReportSheet.h"
#include "engine/core/TypeBuilder.h"

namespace Kelmar {

void RegisterBugReportTypes() {
    using namespace Orvik::External::Debugger;
    Engine::RegisterType<CustomBugReport::CustomBugReportSettings>();
    Engine::RegisterType<CustomBugReport::OrvikBugReportService>();
    Engine::RegisterType<CustomBugReport::OrvikBugReportPopoverRoot>();
    Engine::RegisterType<CustomBugReport::OrvikBugReportPopoverService>();
    Engine::RegisterType<CustomBugReport::OrvikBugReportSheetController>();
    Engine::RegisterType<BugReportButton>();
}

}  // namespace Kelmar
