#include "visuals/core/WebHelper.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "engine/platform/WebRequest.h"

using namespace Engine;

namespace Brindle::Framework::Core::Helpers {
namespace {

constexpr const char *KnownPage = "http://example.com/", *Marker = "example domain";  // its title
constexpr int MarkerReach = 80;

WebCall CallFor(const std::string& resource, int lenght) {
    return {.Url = resource, .ReplyLimit = static_cast<std::size_t>(std::max(lenght, 1))};
}
std::string TextOf(const WebReply& reply, int lenght) {
    const bool isFine = reply.ConnectionError.empty() && reply.Status >= 200 && reply.Status < 299;
    return isFine ? reply.Body.substr(0, static_cast<std::size_t>(std::max(lenght, 0))) : std::string();
}
bool IsKnownPage(const std::string& html) { return Text::Lower(html).find(Marker) != std::string::npos; }

}  // namespace

std::string WebHelper::GetHtmlFromUri(const std::string& resource, int lenght) {
    try {
        return TextOf(SendAndWait(CallFor(resource, lenght)), lenght);
    } catch (const ArgumentError&) {  // no such kind of address
        return {};
    }
}
bool WebHelper::CheckInternetReachability() { return IsKnownPage(GetHtmlFromUri(KnownPage, MarkerReach)); }

Routine WebHelper::GetHtmlFromUriAsync(std::string resource, int lenght, Callback<void(std::string)> done) {
    std::string html;
    try {
        WebRequest request(CallFor(resource, lenght));
        request.Send();
        co_await Until([&request] { return request.IsDone(); });
        html = TextOf(request.Reply(), lenght);
    } catch (const ArgumentError&) {  // no such kind of address
    }
    done(std::move(html));
}
Routine WebHelper::CheckInternetReachabilityAsync(Callback<void(bool)> done) {
    std::string html;
    co_await GetHtmlFromUriAsync(KnownPage, MarkerReach, [&html](std::string text) { html = std::move(text); });
    done(IsKnownPage(html));
}

}  // namespace Brindle::Framework::Core::Helpers
