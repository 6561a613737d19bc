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

// Takes a screenshot and stores it for the next report.
struct OrvikBugReportScreenshotUtil {
    static std::vector<std::byte>& ScreenshotData();  // a PNG file; empty if there is no screenshot
    // Takes the screenshot at the end of the frame, calls `onScreenshotTaken`, and then encodes the screenshot. When the coroutine ends,
    // ScreenshotData() contains the PNG file, unless there was an error.
    static Engine::Routine Capture(Engine::Callback<void()> onScreenshotTaken = {});
};

class IOrvikBugReportService {
public:
    virtual ~IOrvikBugReportService() = default;
    virtual void SendBugReport(OrvikBugReport report, OrvikBugReportCompleteCallback completeHandler,
                               OrvikBugReportProgressCallback progressCallback = {}) = 0;
};

// Lets players report bugs. This service collects the log, opens the bug report sheet and sends one report at a time.
class OrvikBugReportService : public Engine::Component, public virtual IOrvikBugReportService, public virtual Core::IUpdateHandler {
public:
    static void Describe(Engine::TypeBuilder<OrvikBugReportService>& type);

    const OrvikConsoleService& ConsoleService() const { return *_consoleService; }
    // Opens the bug report sheet. Does nothing if the sheet is already open.
    void ShowBugReportSheet(std::string gamePrefix = {}, ActionCompleteCallback onComplete = {}, bool takeScreenshot = true,
                            std::string descriptionContent = {}, std::optional<OrvikBugReportAdditionalData::Pairs> additionalData = {});
    void SendBugReport(OrvikBugReport report, OrvikBugReportCompleteCallback completeHandler,
                       OrvikBugReportProgressCallback progressCallback = {}) override;
    void CancelBugReport();  // stops sending, without calling the callbacks of SendBugReport()
    void OnUpdate() override;

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    void HandleBackKey();
    void ReportResult();
    void ReportProgress();

    std::unique_ptr<OrvikConsoleService> _consoleService;
    std::unique_ptr<OrvikBugReportApi> _reportApi;  // null while no report is being sent
    Engine::RoutineHandle _sendRoutine;
    OrvikBugReportCompleteCallback _completeCallback;
    OrvikBugReportProgressCallback _progressCallback;
    float _previousProgress = 0;
};

}  // namespace Orvik::External::Debugger::CustomBugReport
