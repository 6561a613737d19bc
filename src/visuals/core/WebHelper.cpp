#include "visuals/core/WebHelper.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "engine/platform/WebRequest.h"

using namespace Engine;

namespace Brindle::Framework::Core::Helpers {
namespace {

constexpr const char* TestPageUrl = "http://example.com/";
constexpr const char* TestPageTitle = "example domain";
constexpr int TestPageMaxLength = 80;  // in bytes; enough to contain the title

WebCall MakeRequestSettings(const std::string& url, int maxLength) {
    return {.Url = url, .MaxResponseSize = static_cast<std::size_t>(std::max(maxLength, 1))};
}
std::string ReadText(const WebResponse& response, int maxLength) {
    const bool isSuccess = response.ConnectionError.empty() && response.Status >= 200 && response.Status < 299;
    if (!isSuccess) return {};
    return response.Body.substr(0, static_cast<std::size_t>(std::max(maxLength, 0)));
}
bool IsTestPage(const std::string& html) { return Text::ToLower(html).find(TestPageTitle) != std::string::npos; }

}  // namespace

std::string WebHelper::GetHtmlFromUri(const std::string& url, int maxLength) {
    try {
        return ReadText(SendAndWait(MakeRequestSettings(url, maxLength)), maxLength);
    } catch (const ArgumentError&) {  // the URL is invalid
        return {};
    }
}
bool WebHelper::CheckInternetReachability() { return IsTestPage(GetHtmlFromUri(TestPageUrl, TestPageMaxLength)); }

Routine WebHelper::GetHtmlFromUriAsync(std::string url, int maxLength, Callback<void(std::string)> onDone) {
    std::string html;
    try {
        WebRequest request(MakeRequestSettings(url, maxLength));
        request.Send();
        co_await Until([&request] { return request.IsDone(); });
        html = ReadText(request.Response(), maxLength);
    } catch (const ArgumentError&) {  // the URL is invalid, so the text stays empty
    }
    onDone(std::move(html));
}
Routine WebHelper::CheckInternetReachabilityAsync(Callback<void(bool)> onDone) {
    std::string html;
    co_await GetHtmlFromUriAsync(TestPageUrl, TestPageMaxLength, [&html](std::string loadedHtml) { html = std::move(loadedHtml); });
    onDone(IsTestPage(html));
}

}  // namespace Brindle::Framework::Core::Helpers
