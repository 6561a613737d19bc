#pragma once
#include "diagnostics/reports/BugReportService.h"

namespace Engine {
class CanvasGroup;
class RectTransform;
}  // namespace Engine

namespace Orvik::External::Debugger::CustomBugReport {
class OrvikBugReportSheetController;

// The layer in which the bug report sheet is shown.
class OrvikBugReportPopoverRoot : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<OrvikBugReportPopoverRoot>& type);
    Engine::Ref<Engine::CanvasGroup> CanvasGroup;
    Engine::Ref<Engine::RectTransform> Container;  // parent of the sheet
};

// Opens and closes the bug report sheet. If sending fails, the sheet stays open so that the player can try again.
class OrvikBugReportPopoverService : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<OrvikBugReportPopoverService>& type);

    bool IsShowingPopover() const { return _isVisible; }
    void ShowBugReporter(OrvikBugReportCompleteCallback callback, bool takeScreenshotFirst = true, std::string descriptionText = {});
    void Load();
    void SubmitComplete(bool didSucceed, const std::string& errorMessage) {
        OnComplete(didSucceed, errorMessage, /*closeOnFailure=*/false);
    }
    void CancelPressed() { OnComplete(/*didSucceed=*/false, "User Cancelled", /*closeOnFailure=*/true); }
    void TakingScreenshot() { SetAlpha(0); }  // hides the sheet, so that the screenshot shows the game
    void ScreenshotComplete() { SetAlpha(1); }
    void HandleBackKey();

private:
    Engine::Routine TakeScreenshotAndShowSheet(std::string descriptionText);
    Engine::Routine ShowSheet(std::string descriptionText);
    // Closes the sheet and calls the callback if the report was sent or if `closeOnFailure` is true. Otherwise does nothing.
    void OnComplete(bool didSucceed, const std::string& errorMessage, bool closeOnFailure);
    void DestroyPopover();
    void SetAlpha(float alpha) const;

    OrvikBugReportCompleteCallback _callback;
    bool _isVisible = false;
    Engine::Ref<OrvikBugReportPopoverRoot> _popover;
    Engine::Ref<OrvikBugReportSheetController> _sheet;
};

}  // namespace Orvik::External::Debugger::CustomBugReport
