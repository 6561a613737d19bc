#include "engine/core/Type.h"
#include "services/RegisterServices.h"
#include "services/reports/BugReportButton.h"
#include "services/reports/BugReportPopover.h"
#include "services/reports/BugReportSheet.h"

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
