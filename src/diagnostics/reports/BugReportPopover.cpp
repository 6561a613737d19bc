#include "diagnostics/reports/BugReportPopover.h"

#include <algorithm>
#include <utility>

#include "diagnostics/reports/BugReportSheet.h"
#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"
#include "engine/platform/Application.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/TextInputField.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;

namespace Orvik::External::Debugger::CustomBugReport {

void OrvikBugReportPopoverRoot::Describe(TypeBuilder<OrvikBugReportPopoverRoot>& type) {
    type.Base<Component>()
        .Field<&OrvikBugReportPopoverRoot::CanvasGroup>("CanvasGroup")
        .Field<&OrvikBugReportPopoverRoot::Container>("Container");
}
void OrvikBugReportPopoverService::Describe(TypeBuilder<OrvikBugReportPopoverService>& type) { type.Base<Component>(); }

void OrvikBugReportPopoverService::ShowBugReporter(OrvikBugReportCompleteCallback callback, bool takeScreenshotFirst,
                                                   std::string descriptionText) {
    if (_isVisible) throw InvalidOperationError("Bug report popover is already visible.");
    if (!_popover) Load();
    if (!_popover) return callback(false, "Resource load failed");
    _callback = std::move(callback);
    _isVisible = true;
    StartRoutine(Open(takeScreenshotFirst, std::move(descriptionText)));
}

void OrvikBugReportPopoverService::Load() {
    const auto popover = Content::Load<OrvikBugReportPopoverRoot>("CustomBugReport/CustomBugReportPopover");
    const auto sheet = Content::Load<OrvikBugReportSheetController>("CustomBugReport/CustomBugReportSheet");
    if (!popover || !sheet) return;
    _popover = Instantiate(popover, &GetTransform());
    _sheet = Instantiate(sheet, _popover->Container);
    _sheet->SubmitComplete = {this, &OrvikBugReportPopoverService::SubmitComplete};
    _sheet->CancelPressed = {this, &OrvikBugReportPopoverService::CancelPressed};
    _sheet->TakingScreenshot = {this, &OrvikBugReportPopoverService::TakingScreenshot};
    _sheet->ScreenshotComplete = {this, &OrvikBugReportPopoverService::ScreenshotComplete};
    _popover->GetSceneObject().SetActive(false);
}

static bool IsNoWindowClosing() {
    const auto* windows = Core::AGame::Service<View::Window::WindowManager>();
    return !windows || std::ranges::none_of(windows->OpenedWindows(),
                                            [](const auto& window) { return window->State() == View::Window::WindowState::Closing; });
}

// The screenshot is taken before the sheet appears, so that it shows the game. If the player tapped a button in a window that closes, the
// screenshot waits until the window is gone.
Routine OrvikBugReportPopoverService::Open(bool takeScreenshotFirst, std::string descriptionText) {
    if (!takeScreenshotFirst) {
        co_await Show(std::move(descriptionText));
        co_return;
    }
    co_await NextFrame();
    co_await Until(&IsNoWindowClosing);
    // The sheet opens while the PNG file is still being encoded. Until it covers the game, a tap could start a level.
    co_await OrvikBugReportScreenshotUtil::Capture({this, [this, &descriptionText] { StartRoutine(Show(descriptionText)); }});
    if (!_isVisible) OrvikBugReportScreenshotUtil::ScreenshotData().clear();  // the sheet was closed before the file was encoded
}
Routine OrvikBugReportPopoverService::Show(std::string descriptionText) {
    _popover->GetSceneObject().SetActive(true);
    co_await NextFrame();  // OnStart() of the sheet clears the description
    co_await EndOfFrame();
    if (!descriptionText.empty() && _sheet) _sheet->DescriptionField->SetText(descriptionText);
}

void OrvikBugReportPopoverService::OnComplete(bool success, const std::string& errorMessage, bool close) {
    if (!_isVisible || !(success || close)) return;
    _isVisible = false;
    SceneObject& popover = _popover->GetSceneObject();
    popover.SetActive(false);
    Destroy(&popover);
    _popover = {};
    _sheet = {};
    OrvikBugReportScreenshotUtil::ScreenshotData().clear();
    std::exchange(_callback, {})(success, errorMessage);
}

void OrvikBugReportPopoverService::HandleBackKey() {
    if (!_isVisible) return;
    Application::ConsumeBackKey();
    if (_popover->GetSceneObject().IsActive()) _sheet->Cancel();  // the sheet is inactive until the screenshot has been taken
}

void OrvikBugReportPopoverService::SetAlpha(float alpha) const {
    if (_isVisible) _popover->CanvasGroup->SetAlpha(alpha);
}

}  // namespace Orvik::External::Debugger::CustomBugReport
