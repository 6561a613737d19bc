#include "visuals/core/WebHelper.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "engine/platform/WebRequest.h"

using namespace Engine;

namespace Brindle::Framework::Core::Helpers {
namespace {

constexpr const char *TestPage = "http://example.com/", *TestPageTitle = "example domain";
constexpr int TestPageLength = 80;  // enough to contain the title

WebCall MakeCall(const std::string& resource, int lenght) {
    return {.Url = resource, .MaxReplySize = static_cast<std::size_t>(std::max(lenght, 1))};
}
std::string TextOf(const WebReply& reply, int lenght) {
    const bool isSuccess = reply.ConnectionError.empty() && reply.Status >= 200 && reply.Status < 299;
    return isSuccess ? reply.Body.substr(0, static_cast<std::size_t>(std::max(lenght, 0))) : std::string();
}
bool IsTestPage(const std::string& html) { return Text::ToLower(html).find(TestPageTitle) != std::string::npos; }

}  // namespace

std::string WebHelper::GetHtmlFromUri(const std::string& resource, int lenght) {
    try {
        return TextOf(SendAndWait(MakeCall(resource, lenght)), lenght);
    } catch (const ArgumentError&) {  // only http and https are supported
        return {};
    }
}
bool WebHelper::CheckInternetReachability() { return IsTestPage(GetHtmlFromUri(TestPage, TestPageLength)); }

Routine WebHelper::GetHtmlFromUriAsync(std::string resource, int lenght, Callback<void(std::string)> done) {
    std::string html;
    try {
        WebRequest request(MakeCall(resource, lenght));
        request.Send();
        co_await Until([&request] { return request.IsDone(); });
        html = TextOf(request.Reply(), lenght);
    } catch (const ArgumentError&) {  // only http and https are supported
    }
    done(std::move(html));
}
Routine WebHelper::CheckInternetReachabilityAsync(Callback<void(bool)> done) {
    std::string html;
    co_await GetHtmlFromUriAsync(TestPage, TestPageLength, [&html](std::string text) { html = std::move(text); });
    done(IsTestPage(html));
}

}  // namespace Brindle::Framework::Core::Helpers
