#include "diagnostics/reports/BugReportSheet.h"

#include <algorithm>
#include <utility>

#include "engine/core/Text.h"
#include "engine/core/TypeBuilder.h"
#include "engine/core/Utf8.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/text/Localization.h"
#include "engine/ui/TextInputField.h"
#include "framework/core/AGame.h"

using namespace Engine;

namespace Orvik::External::Debugger::CustomBugReport {

using ReportForm = OrvikBugReportSheetController;

static constexpr const char* LastEmailKey = "BUG_REPORT_LAST_EMAIL";  // in the preferences

void ReportForm::Describe(TypeBuilder<ReportForm>& type) {
    type.Base<Component>()
        .Field<&ReportForm::ButtonContainer>("ButtonContainer")
        .Field<&ReportForm::CancelButton>("CancelButton")
        .Field<&ReportForm::DescriptionField>("DescriptionField")
        .Field<&ReportForm::EmailField>("EmailField")
        .Field<&ReportForm::ProgressBar>("ProgressBar")
        .Field<&ReportForm::ResultMessageText>("ResultMessageText")
        .Field<&ReportForm::NotFilledEnoughText>("NotFilledEnoughText")
        .Field<&ReportForm::NotFilledBgColor>("NotFilledBgColor")
        .Field<&ReportForm::NormalBgColor>("NormalBgColor")
        .Field<&ReportForm::SubmitButton>("SubmitButton")
        .Callable<&ReportForm::Submit>("Submit")
        .Callable<&ReportForm::Cancel>("Cancel");
}

void ReportForm::OnStart() {
    SetLoadingSpinnerVisible(false);
    ClearErrorMessage();
    ClearForm();
    DescriptionField->SignalEditEnded().AddListener({this, &ReportForm::ValidateDescription});
}

// ---- The form

bool ReportForm::IsCancelButtonEnabled() const { return CancelButton->GetSceneObject().IsActive(); }
void ReportForm::SetIsCancelButtonEnabled(bool enabled) { CancelButton->GetSceneObject().SetActive(enabled); }

bool ReportForm::IsInputValid(std::string_view text) { return !Engine::Text::IsBlank(text); }

std::string ReportForm::GetDefaultEmailFieldContents() { return Preferences::Text(LastEmailKey); }
void ReportForm::SetDefaultEmailFieldContents(const std::string& value) {
    Preferences::SetText(LastEmailKey, value);
    Preferences::Save();
}

void ReportForm::SetLoadingSpinnerVisible(bool visible) {
    ProgressBar->GetSceneObject().SetActive(visible);
    ButtonContainer->SetActive(!visible);
}
void ReportForm::ClearErrorMessage() {
    ResultMessageText->SetText("");
    ResultMessageText->GetSceneObject().SetActive(false);
}
void ReportForm::ClearForm() {
    if (EmailField) EmailField->SetText(GetDefaultEmailFieldContents());
    DescriptionField->SetText("");
    SetFilledEnough(true);
}
void ReportForm::SetFilledEnough(bool filledEnough) {
    DescriptionField->SetNormalColor(filledEnough ? NormalBgColor : NotFilledBgColor);
    NotFilledEnoughText->SetActive(!filledEnough);
}
void ReportForm::SetFormEnabled(bool enabled) {
    SubmitButton->SetInteractable(enabled);
    CancelButton->SetInteractable(enabled);
    if (EmailField) EmailField->SetInteractable(enabled);
    DescriptionField->SetInteractable(enabled);
}

// Makes sure that the server's message fits into the label.
static std::string ToShortLine(std::string serverMessage) {
    constexpr int maxLength = 70;
    std::erase(serverMessage, '<');                  // otherwise, the label would interpret tags in the server's response
    std::ranges::replace(serverMessage, '\n', ' ');  // a text of several lines would overlap other parts of the form
    const std::string_view shortened = Utf8Prefix(serverMessage, maxLength);
    const bool isTooLong = shortened.size() < serverMessage.size();
    return isTooLong ? std::string(shortened) + "..." : serverMessage;
}
void ReportForm::ShowErrorMessage(std::string userMessage, const std::string& serverMessage) {
    const std::string serverDetails = ToShortLine(serverMessage);
    if (!serverDetails.empty()) userMessage += " (<b>" + serverDetails + "</b>)";
    ResultMessageText->SetText(userMessage);
    ResultMessageText->GetSceneObject().SetActive(true);
}

// ---- Sending

void ReportForm::Cancel() {
    if (auto* service = Core::AGame::Service<OrvikBugReportService>()) service->CancelBugReport();
    CancelPressed();
}

void ReportForm::RememberEmail() const {
    const bool hasEmail = EmailField && !EmailField->Text().empty();
    if (hasEmail) SetDefaultEmailFieldContents(EmailField->Text());
}

void ReportForm::Submit() {
    Pointer::ClearSelection();
    ProgressBar->SetValue(0);
    ClearErrorMessage();

    const bool hasDescription = IsInputValid(DescriptionField->Text());
    SetFilledEnough(hasDescription);
    if (!hasDescription) return;

    SetLoadingSpinnerVisible(true);
    SetFormEnabled(false);
    RememberEmail();
    StartRoutine(SubmitRoutine());
}

OrvikBugReport ReportForm::CreateReport(OrvikBugReportService& service) const {
    constexpr bool includePrivate = false;
    return {.ConsoleLog = service.ConsoleService().AllEntries(),
            .Email = EmailField ? EmailField->Text() : "",
            .ScreenshotData = std::exchange(OrvikBugReportScreenshotUtil::ScreenshotData(), {}),
            .SystemInformation = OrvikSystemInformationService::CreateReport(includePrivate),
            .UserDescription = DescriptionField->Text()};
}

static bool IsScreenshotNeeded() {
    const Ref<CustomBugReportSettings> settings = CustomBugReportSettings::Instance();
    const bool hasScreenshot = !OrvikBugReportScreenshotUtil::ScreenshotData().empty();
    return !hasScreenshot && settings && settings->EnableBugReportScreenshot;
}

Routine ReportForm::SubmitRoutine() {
    if (IsScreenshotNeeded()) {
        TakingScreenshot();  // hides the sheet until ScreenshotComplete() is called
        co_await EndOfFrame();
        co_await OrvikBugReportScreenshotUtil::Capture(ScreenshotComplete);
    }

    auto* service = Core::AGame::Service<OrvikBugReportService>();
    if (!service) {
        OnBugReportComplete(/*didSucceed=*/false, "");
        co_return;
    }

    service->SendBugReport(CreateReport(*service), {this, &ReportForm::OnBugReportComplete}, {this, &ReportForm::OnBugReportProgress});
}

void ReportForm::OnBugReportProgress(float progress) { ProgressBar->SetValue(progress); }

void ReportForm::OnBugReportComplete(bool didSucceed, const std::string& errorMessage) {
    SetLoadingSpinnerVisible(false);
    if (didSucceed) {
        ClearForm();
        ShowErrorMessage(Localization::Translate("Report/Sent"), "");  // the label for errors also shows this message
        ButtonContainer->SetActive(false);

        // The player may close the sheet before CloseAfterDelay() does. The report still counts as sent.
        CancelPressed = {this, [this] { SubmitComplete(/*didSucceed=*/true, ""); }};
        StartRoutine(CloseAfterDelay());
    } else {
        ShowErrorMessage(Localization::Translate("Report/Failed"), errorMessage);
        SetFormEnabled(true);
        SubmitComplete(/*didSucceed=*/false, errorMessage);
    }
}
Routine ReportForm::CloseAfterDelay() {
    constexpr double readingSeconds = 1.5;  // gives the player time to read the message
    co_await RealSeconds(readingSeconds);
    ButtonContainer->SetActive(true);
    SetFormEnabled(true);
    SubmitComplete(/*didSucceed=*/true, "");
}

}  // namespace Orvik::External::Debugger::CustomBugReport
