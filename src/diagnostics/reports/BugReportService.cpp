#include "diagnostics/reports/BugReportService.h"

#include <chrono>
#include <future>
#include <utility>

#include "diagnostics/reports/BugReportPopover.h"
#include "engine/core/Error.h"
#include "engine/core/Resettable.h"
#include "engine/core/TryOrLog.h"
#include "engine/core/TypeBuilder.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/render/Graphics.h"
#include "engine/render/Texture.h"
#include "engine/text/Localization.h"
#include "framework/core/AGame.h"
#include "framework/core/SceneExtensions.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Orvik::External::Debugger::CustomBugReport {

std::vector<std::byte>& OrvikBugReportScreenshotUtil::ScreenshotData() {
    static constinit Resettable<std::vector<std::byte>> data;
    return *data;
}

// Stores the screenshot as a PNG file in ScreenshotData(). The screenshot must exist until this routine has ended.
static Routine EncodeScreenshot(const PixelTexture& screenshot) {
    // Encoding takes several frames, so it runs on another thread. If no thread can be started, png.get() encodes the screenshot.
    std::future<std::vector<std::byte>> png = std::async([&screenshot] { return screenshot.Png(); });
    co_await Until([&png] {
        const bool isEncoding = png.wait_for(std::chrono::seconds(0)) == std::future_status::timeout;
        return !isEncoding;
    });
    TryOrLog([&] { OrvikBugReportScreenshotUtil::ScreenshotData() = png.get(); });
}

// Logs any error. The player can still send the report without a screenshot.
Routine OrvikBugReportScreenshotUtil::Capture(Callback<void()> onScreenshotTaken) {
    co_await EndOfFrame();
    StrongRef<PixelTexture> screenshot;
    TryOrLog([&] { screenshot = Graphics::ReadScreen(); });

    // Call this even if there is no screenshot, because the callback shows the bug report sheet.
    TryOrLog(onScreenshotTaken);
    if (screenshot) co_await EncodeScreenshot(*screenshot);
}

void OrvikBugReportService::Describe(TypeBuilder<OrvikBugReportService>& type) { type.Base<Component>(); }

void OrvikBugReportService::OnWake() {
    _consoleService = std::make_unique<OrvikConsoleService>();
    AGame::RegisterService<OrvikBugReportService>(Value(this));
}
void OrvikBugReportService::OnDestroy() {
    AGame::UnregisterService<OrvikBugReportService>(Value(this));
    _consoleService.reset();
}

void OrvikBugReportService::ShowBugReportSheet(std::string gamePrefix, ActionCompleteCallback onComplete, bool takeScreenshot,
                                               std::string descriptionContent,
                                               std::optional<OrvikBugReportAdditionalData::Pairs> additionalData) {
    auto& popover = Core::ExtensionMethods::SceneObjectExtensions::GetOrAddComponent<OrvikBugReportPopoverService>(GetSceneObject());
    if (popover.IsShowingPopover()) return;
    OrvikBugReportAdditionalData::Instance() = {std::move(additionalData), std::move(gamePrefix)};
    const auto onSheetClosed = [onComplete](bool didSucceed, const std::string&) {
        onComplete(didSucceed);
        OrvikBugReportAdditionalData::Instance().AdditionalData.reset();
    };
    popover.ShowBugReporter(onSheetClosed, takeScreenshot, std::move(descriptionContent));
}

void OrvikBugReportService::SendBugReport(OrvikBugReport report, OrvikBugReportCompleteCallback completeHandler,
                                          OrvikBugReportProgressCallback progressCallback) {
    if (!completeHandler) throw ArgumentNullError("completeHandler", "SendBugReport needs a callback for the result");
    const Ref<CustomBugReportSettings> settings = CustomBugReportSettings::Instance();
    std::string errorMessage;
    if (!settings)
        errorMessage = "CustomBugReportSettings not found";
    else if (_reportApi)
        errorMessage = "BugReportApiService is already sending a bug report";
    else if (!IsNetworkReachable())
        errorMessage = Localization::Translate("Report/Offline");
    if (!errorMessage.empty()) {
        completeHandler(/*didSucceed=*/false, errorMessage);
        return;
    }

    _completeCallback = std::move(completeHandler);
    _progressCallback = std::move(progressCallback);
    _previousProgress = 0;
    _reportApi = std::make_unique<OrvikBugReportApi>(std::move(report), settings->ApiKey);
    _sendRoutine = StartRoutine(_reportApi->Submit());
}
void OrvikBugReportService::CancelBugReport() {
    _sendRoutine.Stop();
    _reportApi.reset();
    _completeCallback = {};
    _progressCallback = {};
}

void OrvikBugReportService::OnUpdate() {
    if (Application::IsBackKeyReleased()) HandleBackKey();

    if (!_reportApi) return;  // no report is being sent
    if (_reportApi->IsComplete())
        ReportResult();
    else
        ReportProgress();
}
void OrvikBugReportService::HandleBackKey() {
    auto* popover = Get<OrvikBugReportPopoverService>();
    if (popover) popover->HandleBackKey();  // closes an open bug report
}
void OrvikBugReportService::ReportResult() {
    // The callback may send the next report, so both members are cleared before the call.
    const auto finishedReport = std::exchange(_reportApi, nullptr);
    const auto callback = std::exchange(_completeCallback, {});
    callback(finishedReport->WasSuccessful(), finishedReport->ErrorMessage());
}
void OrvikBugReportService::ReportProgress() {
    const float progress = _reportApi->Progress();
    if (progress == _previousProgress) return;
    _previousProgress = progress;
    _progressCallback(progress);
}

}  // namespace Orvik::External::Debugger::CustomBugReport
