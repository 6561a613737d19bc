#pragma once
#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "diagnostics/reports/BugReportApi.h"
#include "engine/scene/Component.h"
#include "framework/core/Hooks.h"

namespace Orvik::External::Debugger::CustomBugReport {
class OrvikBugReportPopoverService;

using OrvikBugReportCompleteCallback = Engine::Callback<void(bool didSucceed, const std::string& errorMessage)>;
using OrvikBugReportProgressCallback = Engine::Callback<void(float progress)>;
using ActionCompleteCallback = Engine::Callback<void(bool success)>;

// The last picture of the screen that no report has taken yet.
struct OrvikBugReportScreenshotUtil {
    static std::vector<std::byte>& ScreenshotData();                         // a PNG file; empty: none
    static Engine::Routine Capture(Engine::Callback<void()> whenRead = {});  // at the end of the frame; the file comes some frames later
};

class IOrvikBugReportService {
public:
    virtual ~IOrvikBugReportService() = default;
    virtual void SendBugReport(OrvikBugReport report, OrvikBugReportCompleteCallback completeHandler,
                               OrvikBugReportProgressCallback progressCallback = {}) = 0;
};

// Players report bugs: it opens the sheet, keeps the log for it and sends one report at a time.
class OrvikBugReportService : public Engine::Component, public virtual IOrvikBugReportService, public virtual Core::IUpdateHandler {
public:
    static void Describe(Engine::TypeBuilder<OrvikBugReportService>& type);

    const OrvikConsoleService& ConsoleService() const { return *_consoleService; }
    void ShowBugReportSheet(std::string gamePrefix = {}, ActionCompleteCallback onComplete = {}, bool takeScreenshot = true,
                            std::string descriptionContent = {},
                            std::optional<OrvikBugReportAdditionalData::Pairs> additionalData = {});  // ignored while one is open
    void SendBugReport(OrvikBugReport report, OrvikBugReportCompleteCallback completeHandler,
                       OrvikBugReportProgressCallback progressCallback = {}) override;
    void CancelBugReport();    // nobody hears of it any more
    void OnUpdate() override;  // before the screens look for the back key

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    std::unique_ptr<OrvikConsoleService> _consoleService;
    std::unique_ptr<OrvikBugReportApi> _reportApi;  // none: nothing is being sent
    Engine::RoutineHandle _sending;
    OrvikBugReportCompleteCallback _completeCallback;
    OrvikBugReportProgressCallback _progressCallback;
    float _previousProgress = 0;
};

}  // namespace Orvik::External::Debugger::CustomBugReport
