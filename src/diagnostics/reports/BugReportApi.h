#pragma once
#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "diagnostics/reports/ConsoleService.h"
#include "diagnostics/reports/SystemInformation.h"
#include "engine/content/DataAsset.h"
#include "engine/core/Routine.h"

namespace Engine {
class WebRequest;
}

namespace Orvik::External::Debugger::CustomBugReport {

struct OrvikBugReport {
    std::vector<OrvikConsoleEntry> ConsoleLog;
    std::string Email;
    std::vector<std::byte> ScreenshotData;  // a PNG file; empty if there is no screenshot
    SystemReport SystemInformation;
    std::string UserDescription;
};

// Data that the game adds to the next report.
struct OrvikBugReportAdditionalData {
    using Pairs = Engine::OrderedMap<std::string, std::string>;
    static OrvikBugReportAdditionalData& Instance();

    std::optional<Pairs> AdditionalData;  // removed when the bug report sheet closes
    std::string GamePrefix;               // inserted before the player's description
};

class CustomBugReportSettings : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<CustomBugReportSettings>& type);
    static Engine::Ref<CustomBugReportSettings> Instance();  // null if the content file is missing; then no reports can be sent

    std::string ApiKey;  // secret, so never log it
    bool EnableBugReportScreenshot = false;
};

// Sends one report to the server for bug reports, or saves it if there is no server yet.
class OrvikBugReportApi {
public:
    OrvikBugReportApi(OrvikBugReport report, std::string apiKey);
    ~OrvikBugReportApi();

    Engine::Routine Submit();  // sends the request and waits for the response; throws an error if the report is already being sent
    float Progress() const;    // progress of the upload, 0 to 1
    bool IsComplete() const { return _isComplete; }
    bool WasSuccessful() const { return _wasSuccessful; }
    const std::string& ErrorMessage() const { return _errorMessage; }

    static std::string BuildJsonRequest(const OrvikBugReport& report);
    static std::string ParseErrorResponse(std::string_view response, std::string_view fallback = "Unexpected Response");

private:
    bool TrySend();
    void SetCompletionState(bool wasSuccessful, std::string errorMessage = {});
    void CompleteWithError(std::string errorMessage) { SetCompletionState(/*wasSuccessful=*/false, std::move(errorMessage)); }

    OrvikBugReport _bugReport;
    std::string _apiKey, _errorMessage;
    std::unique_ptr<Engine::WebRequest> _webRequest;
    bool _isBusy = false, _isComplete = false, _wasSuccessful = false;
};

}  // namespace Orvik::External::Debugger::CustomBugReport
