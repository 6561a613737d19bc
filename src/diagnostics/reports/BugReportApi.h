#pragma once
#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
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
    std::vector<std::byte> ScreenshotData;  // a PNG file, or empty
    SystemReport SystemInformation;
    std::string UserDescription;
};

// What the game itself adds to a report.
struct OrvikBugReportAdditionalData {
    using Pairs = Engine::OrderedMap<std::string, std::string>;
    static OrvikBugReportAdditionalData& Instance();

    std::optional<Pairs> AdditionalData;  // reset when the sheet closes
    std::string GamePrefix;               // written before the player's description
};

class CustomBugReportSettings : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<CustomBugReportSettings>& type);
    static Engine::Ref<CustomBugReportSettings> Instance();  // null if the file is missing; reports cannot be sent then

    std::string ApiKey;  // never logged
    bool EnableBugReportScreenshot = false;
};

// Sends one report to the server that collects them.
class OrvikBugReportApi {
public:
    OrvikBugReportApi(OrvikBugReport report, std::string apiKey);
    ~OrvikBugReportApi();

    Engine::Routine Submit();  // may be called once; sends the request and waits for the reply
    float Progress() const;    // of the upload, 0 to 1
    bool IsComplete() const { return _isComplete; }
    bool WasSuccessful() const { return _wasSuccessful; }
    const std::string& ErrorMessage() const { return _errorMessage; }

    static std::string BuildJsonRequest(const OrvikBugReport& report);
    static std::string ParseErrorResponse(std::string_view response, std::string_view fallback = "Unexpected Response");

private:
    bool Send();
    void SetCompletionState(bool wasSuccessful, std::string errorMessage = {});

    OrvikBugReport _bugReport;
    std::string _apiKey, _errorMessage;
    std::unique_ptr<Engine::WebRequest> _webRequest;
    bool _isBusy = false, _isComplete = false, _wasSuccessful = false;
};

}  // namespace Orvik::External::Debugger::CustomBugReport
