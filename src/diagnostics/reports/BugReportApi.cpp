#include "diagnostics/reports/BugReportApi.h"

#include <utility>

#include "BuildSettings.h"
#include "diagnostics/reports/LocalReportTransport.h"
#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/json/JsonTree.h"
#include "engine/json/JsonWriter.h"
#include "engine/platform/Cipher.h"
#include "engine/platform/WebRequest.h"

using namespace Engine;

namespace Orvik::External::Debugger::CustomBugReport {

OrvikBugReportAdditionalData& OrvikBugReportAdditionalData::Instance() {
    static constinit Resettable<OrvikBugReportAdditionalData> data;
    return *data;
}

void CustomBugReportSettings::Describe(TypeBuilder<CustomBugReportSettings>& type) {
    type.Base<DataAsset>().Field<&CustomBugReportSettings::ApiKey>("ApiKey").Field<&CustomBugReportSettings::EnableBugReportScreenshot>(
        "EnableBugReportScreenshot");
}
Ref<CustomBugReportSettings> CustomBugReportSettings::Instance() {
    return Content::Load<CustomBugReportSettings>("CustomBugReportSettings");
}

// ---- The request body

namespace {

std::string_view NameOf(LogType type) {
    static constexpr std::string_view names[] = {"Error", "Assert", "Warning", "Log", "Exception"};
    return names[static_cast<int>(type)];
}

void WriteConsoleLog(JsonWriter& writer, const std::vector<OrvikConsoleEntry>& entries) {
    writer.ArrayBegin();
    for (const OrvikConsoleEntry& entry : entries) {
        // Each entry is an array of three or four texts. The fourth is the number of repetitions.
        writer.ArrayBegin();
        writer.Text(NameOf(entry.LogType));
        writer.Text(entry.Message);
        writer.Text(entry.StackTrace);
        if (entry.Count > 1) writer.Text(std::to_string(entry.Count));
        writer.ArrayEnd();
    }
    writer.ArrayEnd();
}

// Writes a value of a SystemReport. The overload for the current type of the value is selected by std::visit().
struct ValueWriter {
    JsonWriter& Writer;
    void operator()(const std::string& text) const { Writer.Text(text); }
    void operator()(int number) const { Writer.Integer(number); }
    void operator()(float number) const { Writer.Decimal(number); }
    void operator()(bool flag) const { Writer.Bool(flag); }
};

void WriteAdditionalData(JsonWriter& writer, const OrvikBugReportAdditionalData::Pairs& additionalData) {
    writer.ObjectBegin();
    for (const auto& [key, text] : additionalData) {
        writer.Key(key);
        writer.Text(text);
    }
    writer.ObjectEnd();
}

void WriteSystemInformation(JsonWriter& writer, const SystemReport& systemInformation) {
    writer.ObjectBegin();
    for (const auto& [category, rows] : systemInformation) {
        writer.Key(category);
        writer.ObjectBegin();
        for (const auto& [title, value] : rows) {
            writer.Key(title);
            std::visit(ValueWriter{writer}, value);
        }
        writer.ObjectEnd();
    }
    const auto& additionalData = OrvikBugReportAdditionalData::Instance().AdditionalData;
    if (additionalData) {
        writer.Key("AdditionalData");
        WriteAdditionalData(writer, *additionalData);
    }
    writer.ObjectEnd();
}

}  // namespace

std::string OrvikBugReportApi::BuildJsonRequest(const OrvikBugReport& report) {
    std::string body;
    JsonWriter writer(body);
    writer.ObjectBegin();
    writer.Key("userEmail");
    writer.Text(report.Email);
    writer.Key("userDescription");
    writer.Text(OrvikBugReportAdditionalData::Instance().GamePrefix + ' ' + report.UserDescription);
    writer.Key("console");
    WriteConsoleLog(writer, report.ConsoleLog);
    writer.Key("systemInformation");
    WriteSystemInformation(writer, report.SystemInformation);
    if (!report.ScreenshotData.empty()) {
        const std::string_view pngFile(reinterpret_cast<const char*>(report.ScreenshotData.data()), report.ScreenshotData.size());
        writer.Key("screenshot");
        writer.Text(ToBase64(pngFile));
    }
    writer.ObjectEnd();
    return body;
}

// ---- Sending

OrvikBugReportApi::OrvikBugReportApi(OrvikBugReport report, std::string apiKey)
    : _bugReport(std::move(report)), _apiKey(std::move(apiKey)) {}
OrvikBugReportApi::~OrvikBugReportApi() = default;

float OrvikBugReportApi::Progress() const { return _webRequest ? Math::Clamp01(_webRequest->UploadProgress()) : 0; }

void OrvikBugReportApi::SetCompletionState(bool wasSuccessful, std::string errorMessage) {
    // Sending has ended, so free the memory.
    _bugReport.ScreenshotData = {};
    _webRequest.reset();

    _errorMessage = std::move(errorMessage);
    _isComplete = true;
    _wasSuccessful = wasSuccessful;
    _isBusy = false;
}

// Returns null if the report has to be sent over the network.
static std::shared_ptr<WebTransport> CustomTransport() {
    const bool isPlaceholder = BuildSettings::BugReportHost.ends_with(".invalid");  // no real host can have this reserved ending
    if (!isPlaceholder) return nullptr;
    return std::make_shared<LocalReportTransport>();
}

static WebCall ReportCall(std::string body, const std::string& apiKey) {
    return {.Method = "POST",
            .Url = "https://" + std::string(BuildSettings::BugReportHost) + "/report/submit",
            .Body = std::move(body),
            .Headers = {{"Content-Type", "application/json"}, {"Accept", "application/json"}, {"X-ApiKey", apiKey}},
            .MaxResponseSize = 65536};
}

bool OrvikBugReportApi::TrySend() {
    std::string body;
    try {
        body = BuildJsonRequest(_bugReport);
    } catch (const std::exception&) {
        CompleteWithError("Error building bug report.");
        return false;
    }

    try {
        _webRequest = std::make_unique<WebRequest>(ReportCall(std::move(body), _apiKey), CustomTransport());
        _webRequest->Send();
    } catch (const std::exception&) {
        CompleteWithError("Error building bug report request.");
        return false;
    }
    return true;
}

Routine OrvikBugReportApi::Submit() {
    if (_isBusy) throw InvalidOperationError("BugReportApi is already sending a bug report");
    _isBusy = true;
    _isComplete = false;
    _wasSuccessful = false;
    _errorMessage.clear();
    if (!TrySend()) co_return;
    co_await Until([this] { return _webRequest->IsDone(); });

    const WebResponse response = _webRequest->Response();
    if (!response.ConnectionError.empty())
        CompleteWithError("Request Error: " + response.ConnectionError);
    else if (response.Status == 200)
        SetCompletionState(/*wasSuccessful=*/true);
    else
        CompleteWithError("Server: " + ParseErrorResponse(response.Body, "Unknown response from server"));
}

static std::string TextOrEmpty(const JsonTree& value) { return value.Kind() == JsonKind::Null ? std::string() : value.Text(); }

// Returns the entries of the list "errors" in the server's response, each on a new line.
static std::string DetailedErrors(const JsonTree& response) {
    const std::optional<JsonTree> errors = response.Select("errors");
    const bool hasErrorList = errors && errors->Kind() == JsonKind::ArrayBegin;
    if (!hasErrorList) return "";

    std::string text;
    for (const JsonTree& error : errors->Children()) text += '\n' + TextOrEmpty(error);
    return text;
}

// Returns the message in the server's JSON response, followed by one line for each entry of its list "errors". If the response is a web
// page, returns `fallback`. Any other response is returned unchanged.
std::string OrvikBugReportApi::ParseErrorResponse(std::string_view response, std::string_view fallback) {
    const std::optional<JsonTree> json = JsonTree::ParseObject(response);
    const std::optional<JsonTree> message = json ? json->Select("errorMessage") : std::nullopt;
    if (!message) {
        // Do not show the HTML code of a web page to the player.
        const bool isWebPage = response.find("<html>") != response.npos;
        return std::string(isWebPage ? fallback : response);
    }
    return TextOrEmpty(*message) + DetailedErrors(*json);
}

}  // namespace Orvik::External::Debugger::CustomBugReport
