#include "engine/platform/WebRequest.h"

#include "engine/core/Error.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Text.h"
#include "engine/platform/CurlTransport.h"

namespace Engine {
namespace {

struct Transports {
    CurlTransport Real;
    std::shared_ptr<WebTransport> Used;
};
Transports& Shared() {
    static constinit ProcessState<Transports> transports;
    return *transports;
}

// A line break would let the text add further headers to the request.
void CheckLine(const char* argument, std::string_view text) {
    if (text.find_first_of(std::string_view("\r\n\0", 3)) != text.npos) throw ArgumentError(argument, "a line break is not allowed here");
}

void Check(const WebCall& call) {
    const std::string start = Text::ToLower(call.Url.substr(0, 8));
    if (!start.starts_with("http://") && start != "https://") throw ArgumentError("Url", "only http and https addresses can be called");
    CheckLine("Url", call.Url);
    CheckLine("Method", call.Method);
    for (const auto& [name, value] : call.Headers) {
        CheckLine("Headers", name);
        CheckLine("Headers", value);
    }
}

}  // namespace

void WebTransport::Use(std::shared_ptr<WebTransport> transport) { Shared().Used = std::move(transport); }

void WebExchange::Finish(WebReply reply) {
    if (_isFinishing.exchange(true)) return;
    _reply = std::move(reply);
    _isDone = true;
    _isDone.notify_all();
}

WebRequest::WebRequest(WebCall call, std::shared_ptr<WebTransport> standIn) : _customTransport(std::move(standIn)) {
    Check(call);
    _exchange = std::make_shared<WebExchange>(std::move(call));
}
WebRequest::~WebRequest() { _exchange->_isCancelled = true; }

void WebRequest::Send() {
    if (std::exchange(_isSent, true)) return;
    const std::shared_ptr<WebTransport> used = Shared().Used ? Shared().Used : _customTransport;
    (used ? *used : Shared().Real).Start(_exchange);
}

const WebReply& WebRequest::Reply() const {
    static const WebReply none;
    return IsDone() ? _exchange->_reply : none;
}

void WebRequest::Wait() const { _exchange->_isDone.wait(false); }

WebReply SendAndWait(WebCall call) {
    WebRequest request(std::move(call));
    request.Send();
    request.Wait();
    return request.Reply();
}

}  // namespace Engine
