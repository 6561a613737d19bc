#include "engine/platform/WebRequest.h"

#include "engine/core/Error.h"
#include "engine/core/Resettable.h"
#include "engine/core/Text.h"
#include "engine/platform/CurlTransport.h"

namespace Engine {
namespace {

struct Transports {
    CurlTransport Default;
    std::shared_ptr<WebTransport> Replacement;  // set by WebTransport::Use(), or null
};
Transports& Shared() {
    static constinit Resettable<Transports> transports;
    return *transports;
}

// Throws an error if the text contains a line break or a null character.
void RejectLineBreaks(const char* argumentName, std::string_view text) {
    constexpr std::string_view lineBreaks("\r\n\0", 3);
    const bool hasLineBreak = text.find_first_of(lineBreaks) != text.npos;
    if (hasLineBreak) throw ArgumentError(argumentName, "a line break is not allowed here");
}

void Validate(const WebCall& call) {
    const std::string urlStart = Text::ToLower(call.Url.substr(0, std::string_view("https://").size()));
    const bool isHttpUrl = urlStart.starts_with("http://") || urlStart.starts_with("https://");
    if (!isHttpUrl) throw ArgumentError("Url", "only http and https addresses can be called");

    // A line break could add unwanted headers to the request.
    RejectLineBreaks("Url", call.Url);
    RejectLineBreaks("Method", call.Method);
    for (const auto& [name, value] : call.Headers) {
        RejectLineBreaks("Headers", name);
        RejectLineBreaks("Headers", value);
    }
}

}  // namespace

void WebTransport::Use(std::shared_ptr<WebTransport> transport) { Shared().Replacement = std::move(transport); }

void WebExchange::Finish(WebResponse response) {
    const bool isFirstCall = !_isFinishing.exchange(true);
    if (!isFirstCall) return;
    _response = std::move(response);
    _isDone = true;
    _isDone.notify_all();
}

WebRequest::WebRequest(WebCall call, std::shared_ptr<WebTransport> customTransport) : _customTransport(std::move(customTransport)) {
    Validate(call);
    _exchange = std::make_shared<WebExchange>(std::move(call));
}
WebRequest::~WebRequest() { _exchange->_isCancelled = true; }

void WebRequest::Send() {
    if (_isSent) return;
    _isSent = true;
    const std::shared_ptr<WebTransport> replacement = Shared().Replacement ? Shared().Replacement : _customTransport;
    if (replacement)
        replacement->Start(_exchange);
    else
        Shared().Default.Start(_exchange);
}

const WebResponse& WebRequest::Response() const {
    static const WebResponse emptyResponse;
    return IsDone() ? _exchange->_response : emptyResponse;
}

void WebRequest::Wait() const { _exchange->_isDone.wait(false); }  // blocks as long as the value is false

WebResponse SendAndWait(WebCall call) {
    WebRequest request(std::move(call));
    request.Send();
    request.Wait();
    return request.Response();
}

}  // namespace Engine
