#pragma once
#include <string>
#include <string_view>

#include "diagnostics/reports/BugReportService.h"
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
class RichTextLabel;
class Slider;
class TextInputField;
}  // namespace Engine

namespace Orvik::External::Debugger::CustomBugReport {

// The form in which the player enters his email address and a description of the bug. The address is saved for the next report.
class OrvikBugReportSheetController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<OrvikBugReportSheetController>& type);

    void Submit();
    void Cancel();
    bool IsCancelButtonEnabled() const;
    void SetIsCancelButtonEnabled(bool enabled);
    void OnBugReportProgress(float progress);
    void OnBugReportComplete(bool didSucceed, const std::string& errorMessage);

    Engine::Callback<void()> CancelPressed, TakingScreenshot, ScreenshotComplete;
    OrvikBugReportCompleteCallback SubmitComplete;
    Engine::Ref<Engine::TextInputField> DescriptionField, EmailField;  // EmailField may be null

protected:
    void OnStart() override;

private:
    static bool IsInputValid(std::string_view text);  // returns false if the text is blank
    static std::string GetDefaultEmailFieldContents();
    static void SetDefaultEmailFieldContents(const std::string& value);
    void RememberEmail() const;  // for the next report
    void SetLoadingSpinnerVisible(bool visible);
    void ClearErrorMessage();
    void ClearForm();
    void SetFilledEnough(bool filledEnough);  // false marks the description as missing
    void SetFormEnabled(bool enabled);
    void ValidateDescription(const std::string& text) { SetFilledEnough(IsInputValid(text)); }
    void ShowErrorMessage(std::string userMessage, const std::string& serverMessage);  // also used for the message after success
    OrvikBugReport CreateReport(OrvikBugReportService& service) const;  // moves the screenshot from ScreenshotData() to the report
    Engine::Routine SubmitRoutine();
    Engine::Routine CloseAfterDelay();

    Engine::Ref<Engine::SceneObject> ButtonContainer, NotFilledEnoughText;
    Engine::Ref<Engine::Button> CancelButton, SubmitButton;
    Engine::Ref<Engine::Slider> ProgressBar;
    Engine::Ref<Engine::RichTextLabel> ResultMessageText;
    Engine::Color NotFilledBgColor{1, 1, 1, 1}, NormalBgColor{1, 1, 1, 1};
};

}  // namespace Orvik::External::Debugger::CustomBugReport
