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

// Takes a screenshot and keeps it until a report is sent with it.
struct OrvikBugReportScreenshotUtil {
    static std::vector<std::byte>& ScreenshotData();  // a PNG file, or empty
    // Reads the screen at the end of the frame and calls `whenRead`. The PNG file is ready some frames later, when the coroutine ends.
    static Engine::Routine Capture(Engine::Callback<void()> whenRead = {});
};

class IOrvikBugReportService {
public:
    virtual ~IOrvikBugReportService() = default;
    virtual void SendBugReport(OrvikBugReport report, OrvikBugReportCompleteCallback completeHandler,
                               OrvikBugReportProgressCallback progressCallback = {}) = 0;
};

// Lets players report bugs: opens the bug report sheet, keeps the log for it and sends one report at a time.
class OrvikBugReportService : public Engine::Component, public virtual IOrvikBugReportService, public virtual Core::IUpdateHandler {
public:
    static void Describe(Engine::TypeBuilder<OrvikBugReportService>& type);

    const OrvikConsoleService& ConsoleService() const { return *_consoleService; }
    // Does nothing while a sheet is open.
    void ShowBugReportSheet(std::string gamePrefix = {}, ActionCompleteCallback onComplete = {}, bool takeScreenshot = true,
                            std::string descriptionContent = {}, std::optional<OrvikBugReportAdditionalData::Pairs> additionalData = {});
    void SendBugReport(OrvikBugReport report, OrvikBugReportCompleteCallback completeHandler,
                       OrvikBugReportProgressCallback progressCallback = {}) override;
    void CancelBugReport();    // neither of the callbacks is called any more
    void OnUpdate() override;  // runs before the screens check the back key, so that an open sheet can consume it

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    std::unique_ptr<OrvikConsoleService> _consoleService;
    std::unique_ptr<OrvikBugReportApi> _reportApi;  // null while no report is being sent
    Engine::RoutineHandle _sendRoutine;
    OrvikBugReportCompleteCallback _completeCallback;
    OrvikBugReportProgressCallback _progressCallback;
    float _previousProgress = 0;
};

}  // namespace Orvik::External::Debugger::CustomBugReport
