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
    if (!_popover) {
        callback(/*didSucceed=*/false, "Resource load failed");
        return;
    }
    _callback = std::move(callback);
    _isVisible = true;
    if (takeScreenshotFirst)
        StartRoutine(TakeScreenshotAndShowSheet(std::move(descriptionText)));
    else
        StartRoutine(ShowSheet(std::move(descriptionText)));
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

    _popover->GetSceneObject().SetActive(false);  // hidden until ShowSheet() is called
}

static bool IsAnyWindowClosing() {
    const auto* windows = Core::AGame::Service<View::Window::WindowManager>();
    const auto isClosing = [](const auto& window) { return window->State() == View::Window::WindowState::Closing; };
    return windows && std::ranges::any_of(windows->OpenedWindows(), isClosing);
}

// The screenshot is taken before the sheet opens, so that it shows the game and not the sheet.
Routine OrvikBugReportPopoverService::TakeScreenshotAndShowSheet(std::string descriptionText) {
    // The player may have opened the sheet from a window that is still closing. This window must not be in the screenshot.
    co_await NextFrame();
    co_await Until([] { return !IsAnyWindowClosing(); });

    // Open the sheet before the PNG file is encoded. Otherwise, a tap could start a level in the meantime.
    const Callback<void()> showSheet(this, [this, descriptionText] { StartRoutine(ShowSheet(descriptionText)); });
    co_await OrvikBugReportScreenshotUtil::Capture(showSheet);
    if (!_isVisible) OrvikBugReportScreenshotUtil::ScreenshotData().clear();  // the player has already closed the sheet
}
Routine OrvikBugReportPopoverService::ShowSheet(std::string descriptionText) {
    _popover->GetSceneObject().SetActive(true);
    // Wait until OnStart() of the sheet has cleared the description.
    co_await NextFrame();
    co_await EndOfFrame();
    if (!descriptionText.empty() && _sheet) _sheet->DescriptionField->SetText(descriptionText);
}

void OrvikBugReportPopoverService::OnComplete(bool didSucceed, const std::string& errorMessage, bool closeOnFailure) {
    const bool shouldClose = didSucceed || closeOnFailure;
    if (!_isVisible || !shouldClose) return;

    _isVisible = false;
    DestroyPopover();
    OrvikBugReportScreenshotUtil::ScreenshotData().clear();

    // The callback may open the sheet again, so the member is cleared first.
    const OrvikBugReportCompleteCallback callback = std::exchange(_callback, {});
    callback(didSucceed, errorMessage);
}

void OrvikBugReportPopoverService::DestroyPopover() {
    SceneObject& popover = _popover->GetSceneObject();
    popover.SetActive(false);
    Destroy(&popover);
    _popover = {};
    _sheet = {};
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
