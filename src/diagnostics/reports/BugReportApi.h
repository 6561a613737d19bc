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
    std::vector<std::byte> ScreenshotData;  // a PNG file; empty: none
    SystemReport SystemInformation;
    std::string UserDescription;
};

// What reports carry besides what the player writes.
struct OrvikBugReportAdditionalData {
    using Pairs = Engine::OrderedMap<std::string, std::string>;
    static OrvikBugReportAdditionalData& Shared();

    std::optional<Pairs> AdditionalData;  // until the sheet closes
    std::string GamePrefix;               // before every description
};

class CustomBugReportSettings : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<CustomBugReportSettings>& type);
    static Engine::Ref<CustomBugReportSettings> Instance();  // none: reports cannot be sent

    std::string ApiKey;  // never logged
    bool EnableBugReportScreenshot = false;
};

// One report on its way to the collection service.
class OrvikBugReportApi {
public:
    OrvikBugReportApi(OrvikBugReport report, std::string apiKey);
    ~OrvikBugReportApi();

    Engine::Routine Submit();  // once; the request has left when its first step is done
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
