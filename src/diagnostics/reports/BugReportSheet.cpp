#include "diagnostics/reports/BugReportSheet.h"

#include <algorithm>
#include <utility>

#include "engine/core/Text.h"
#include "engine/core/TypeBuilder.h"
#include "engine/core/Utf8.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/ui/TextInputField.h"
#include "framework/core/AGame.h"

using namespace Engine;

namespace Orvik::External::Debugger::CustomBugReport {

using Sheet = OrvikBugReportSheetController;

static constexpr const char* LastEmail = "BUG_REPORT_LAST_EMAIL";

void Sheet::Describe(TypeBuilder<Sheet>& type) {
    type.Base<Component>()
        .Field<&Sheet::ButtonContainer>("ButtonContainer")
        .Field<&Sheet::CancelButton>("CancelButton")
        .Field<&Sheet::DescriptionField>("DescriptionField")
        .Field<&Sheet::EmailField>("EmailField")
        .Field<&Sheet::ProgressBar>("ProgressBar")
        .Field<&Sheet::ResultMessageText>("ResultMessageText")
        .Field<&Sheet::NotFilledEnoughText>("NotFilledEnoughText")
        .Field<&Sheet::NotFilledBgColor>("NotFilledBgColor")
        .Field<&Sheet::NormalBgColor>("NormalBgColor")
        .Field<&Sheet::SubmitButton>("SubmitButton")
        .Callable<&Sheet::Submit>("Submit")
        .Callable<&Sheet::Cancel>("Cancel");
}

void Sheet::OnStart() {
    SetLoadingSpinnerVisible(false);
    ClearErrorMessage();
    ClearForm();
    DescriptionField->SignalEditEnded().AddListener({this, &Sheet::ValidateDescription});
}

// ---- The form

bool Sheet::IsCancelButtonEnabled() const { return CancelButton->GetSceneObject().IsActive(); }
void Sheet::SetIsCancelButtonEnabled(bool enabled) { CancelButton->GetSceneObject().SetActive(enabled); }

bool Sheet::IsInputValid(std::string_view text) { return !Engine::Text::IsBlank(text); }

std::string Sheet::GetDefaultEmailFieldContents() { return Preferences::Text(LastEmail); }
void Sheet::SetDefaultEmailFieldContents(const std::string& value) {
    Preferences::SetText(LastEmail, value);
    Preferences::Save();
}

void Sheet::SetLoadingSpinnerVisible(bool visible) {
    ProgressBar->GetSceneObject().SetActive(visible);
    ButtonContainer->SetActive(!visible);
}
void Sheet::ClearErrorMessage() {
    ResultMessageText->SetText("");
    ResultMessageText->GetSceneObject().SetActive(false);
}
void Sheet::ClearForm() {
    if (EmailField) EmailField->SetText(GetDefaultEmailFieldContents());
    DescriptionField->SetText("");
    SetFilledEnough(true);
}
void Sheet::SetFilledEnough(bool filledEnough) {
    DescriptionField->SetNormalColor(filledEnough ? NormalBgColor : NotFilledBgColor);
    NotFilledEnoughText->SetActive(!filledEnough);
}
void Sheet::SetFormEnabled(bool enabled) {
    SubmitButton->SetInteractable(enabled);
    CancelButton->SetInteractable(enabled);
    if (EmailField) EmailField->SetInteractable(enabled);
    DescriptionField->SetInteractable(enabled);
}
void Sheet::ShowErrorMessage(std::string userMessage, const std::string& serverMessage) {
    std::string details = serverMessage;
    std::erase(details, '<');                  // otherwise the label would apply tags in the server's reply
    std::ranges::replace(details, '\n', ' ');  // several lines would overlap the fields nearby
    constexpr int maxLength = 70;
    const std::string_view shortened = Utf8Prefix(details, maxLength);
    if (shortened.size() < details.size()) details = std::string(shortened) + "...";
    if (!details.empty()) userMessage += " (<b>" + details + "</b>)";
    ResultMessageText->SetText(userMessage);
    ResultMessageText->GetSceneObject().SetActive(true);
}

// ---- Sending

void Sheet::Cancel() {
    if (auto* service = Core::AGame::Service<OrvikBugReportService>()) service->CancelBugReport();
    CancelPressed();
}

void Sheet::Submit() {
    Pointer::ClearSelection();
    ProgressBar->SetValue(0);
    ClearErrorMessage();
    SetFilledEnough(true);
    if (!IsInputValid(DescriptionField->Text())) return SetFilledEnough(false);
    SetLoadingSpinnerVisible(true);
    SetFormEnabled(false);
    if (EmailField && !EmailField->Text().empty()) SetDefaultEmailFieldContents(EmailField->Text());
    StartRoutine(SubmitRoutine());
}

Routine Sheet::SubmitRoutine() {
    std::vector<std::byte>& screenshot = OrvikBugReportScreenshotUtil::ScreenshotData();
    const Ref<CustomBugReportSettings> settings = CustomBugReportSettings::Instance();
    if (screenshot.empty() && settings && settings->EnableBugReportScreenshot) {
        TakingScreenshot();
        co_await EndOfFrame();
        co_await OrvikBugReportScreenshotUtil::Capture(ScreenshotComplete);
    }
    auto* service = Core::AGame::Service<OrvikBugReportService>();
    if (!service) {
        OnBugReportComplete(false, "");
        co_return;
    }
    service->SendBugReport({.ConsoleLog = service->ConsoleService().AllEntries(),
                            .Email = EmailField ? EmailField->Text() : "",
                            .ScreenshotData = std::exchange(screenshot, {}),
                            .SystemInformation = OrvikSystemInformationService::CreateReport(false),
                            .UserDescription = DescriptionField->Text()},
                           {this, &Sheet::OnBugReportComplete}, {this, &Sheet::OnBugReportProgress});
}

void Sheet::OnBugReportProgress(float progress) { ProgressBar->SetValue(progress); }

void Sheet::OnBugReportComplete(bool didSucceed, const std::string& errorMessage) {
    SetLoadingSpinnerVisible(false);
    if (didSucceed) {
        ClearForm();
        ShowErrorMessage("Bug report submitted successfully", "");
        ButtonContainer->SetActive(false);
        CancelPressed = {this, [this] { SubmitComplete(true, ""); }};  // closing the sheet now does not undo the report
        StartRoutine(CloseAfterDelay());
    } else {
        ShowErrorMessage("Error sending bug report", errorMessage);
        SetFormEnabled(true);
        SubmitComplete(false, errorMessage);
    }
}
Routine Sheet::CloseAfterDelay() {
    co_await RealSeconds(1.5);
    ButtonContainer->SetActive(true);
    SetFormEnabled(true);
    SubmitComplete(true, "");
}

}  // namespace Orvik::External::Debugger::CustomBugReport
