#include "diagnostics/reports/BugReportApi.h"

#include <utility>

#include "BuildSettings.h"
#include "diagnostics/reports/LocalReportTransport.h"
#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/json/JsonTree.h"
#include "engine/json/JsonWriter.h"
#include "engine/platform/Cipher.h"
#include "engine/platform/WebRequest.h"

using namespace Engine;

namespace Orvik::External::Debugger::CustomBugReport {

OrvikBugReportAdditionalData& OrvikBugReportAdditionalData::Instance() {
    static constinit ProcessState<OrvikBugReportAdditionalData> data;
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

void Write(JsonWriter& writer, const std::vector<OrvikConsoleEntry>& entries) {
    writer.ArrayBegin();
    for (const OrvikConsoleEntry& entry : entries) {
        writer.ArrayBegin();
        writer.Text(NameOf(entry.LogType));
        writer.Text(entry.Message);
        writer.Text(entry.StackTrace);
        if (entry.Count > 1) writer.Text(std::to_string(entry.Count));
        writer.ArrayEnd();
    }
    writer.ArrayEnd();
}

struct ValueWriter {
    JsonWriter& Writer;
    void operator()(const std::string& text) const { Writer.Text(text); }
    void operator()(int number) const { Writer.Integer(number); }
    void operator()(float number) const { Writer.Decimal(number); }
    void operator()(bool flag) const { Writer.Bool(flag); }
};

void Write(JsonWriter& writer, const SystemReport& information) {
    writer.ObjectBegin();
    for (const auto& [category, rows] : information) {
        writer.Key(category);
        writer.ObjectBegin();
        for (const auto& [title, value] : rows) {
            writer.Key(title);
            std::visit(ValueWriter{writer}, value);
        }
        writer.ObjectEnd();
    }
    if (const auto& additional = OrvikBugReportAdditionalData::Instance().AdditionalData) {
        writer.Key("AdditionalData");
        writer.ObjectBegin();
        for (const auto& [key, text] : *additional) {
            writer.Key(key);
            writer.Text(text);
        }
        writer.ObjectEnd();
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
    Write(writer, report.ConsoleLog);
    writer.Key("systemInformation");
    Write(writer, report.SystemInformation);
    if (!report.ScreenshotData.empty()) {
        writer.Key("screenshot");
        writer.Text(ToBase64({reinterpret_cast<const char*>(report.ScreenshotData.data()), report.ScreenshotData.size()}));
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
    _bugReport.ScreenshotData = {};
    _webRequest.reset();
    _errorMessage = std::move(errorMessage);
    _isComplete = true;
    _wasSuccessful = wasSuccessful;
    _isBusy = false;
}

// Returns null, which stands for the real network, unless the host is a placeholder: ".invalid" is reserved and never resolves.
static std::shared_ptr<WebTransport> TransportForHost() {
    return BuildSettings::BugReportHost.ends_with(".invalid") ? std::make_shared<LocalReportTransport>() : nullptr;
}

bool OrvikBugReportApi::Send() {
    std::string body;
    try {
        body = BuildJsonRequest(_bugReport);
    } catch (const std::exception&) {
        SetCompletionState(false, "Error building bug report.");
        return false;
    }
    try {
        _webRequest = std::make_unique<WebRequest>(
            WebCall{.Method = "POST",
                    .Url = "https://" + std::string(BuildSettings::BugReportHost) + "/report/submit",
                    .Body = std::move(body),
                    .Headers = {{"Content-Type", "application/json"}, {"Accept", "application/json"}, {"X-ApiKey", _apiKey}},
                    .MaxReplySize = 65536},
            TransportForHost());
        _webRequest->Send();
    } catch (const std::exception&) {
        SetCompletionState(false, "Error building bug report request.");
        return false;
    }
    return true;
}

Routine OrvikBugReportApi::Submit() {
    if (_isBusy) throw InvalidOperationError("BugReportApi is already sending a bug report");
    _isBusy = true;
    _isComplete = _wasSuccessful = false;
    _errorMessage.clear();
    if (!Send()) co_return;
    co_await Until([this] { return _webRequest->IsDone(); });

    const WebReply reply = _webRequest->Reply();
    if (!reply.ConnectionError.empty())
        SetCompletionState(false, "Request Error: " + reply.ConnectionError);
    else if (reply.Status == 200)
        SetCompletionState(true);
    else
        SetCompletionState(false, "Server: " + ParseErrorResponse(reply.Body, "Unknown response from server"));
}

std::string OrvikBugReportApi::ParseErrorResponse(std::string_view response, std::string_view fallback) {
    const auto textOf = [](const JsonTree& value) { return value.Kind() == JsonKind::Null ? std::string() : value.Text(); };
    const std::optional<JsonTree> reply = JsonTree::ParseObject(response);
    const std::optional<JsonTree> message = reply ? reply->Select("errorMessage") : std::nullopt;
    if (!message) {
        const bool isWebPage = response.find("<html>") != response.npos;
        return std::string(isWebPage ? fallback : response);
    }
    std::string text = textOf(*message);
    if (const auto errors = reply->Select("errors"); errors && errors->Kind() == JsonKind::ArrayBegin)
        for (const JsonTree& error : errors->Children()) text += '\n' + textOf(error);
    return text;
}

}  // namespace Orvik::External::Debugger::CustomBugReport
