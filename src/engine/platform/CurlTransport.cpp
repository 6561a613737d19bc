#include "engine/platform/CurlTransport.h"

#include <curl/curl.h>
#include <signal.h>

namespace Engine {
namespace {

struct Transfer {
    WebExchange& Exchange;
    const std::atomic<bool>& IsClosing;
    WebReply Reply;

    bool IsCut() const { return Exchange.Call.ReplyLimit > 0 && Reply.Body.size() >= Exchange.Call.ReplyLimit; }
};

std::size_t Receive(char* data, std::size_t, std::size_t size, void* context) {
    auto& transfer = *static_cast<Transfer*>(context);
    try {
        transfer.Reply.Body.append(data, size);
    } catch (const std::exception&) {  // more than memory holds; nothing may fly through the library
        return 0;
    }
    if (!transfer.IsCut()) return size;
    transfer.Reply.Body.resize(transfer.Exchange.Call.ReplyLimit);
    return 0;  // ends the transfer
}

int Watch(void* context, curl_off_t, curl_off_t, curl_off_t toSend, curl_off_t sent) {
    const auto& transfer = *static_cast<Transfer*>(context);
    if (toSend > 0) transfer.Exchange.SetSent(static_cast<float>(sent) / static_cast<float>(toSend));
    return transfer.Exchange.IsCancelled() || transfer.IsClosing;
}

class Headers {
public:
    explicit Headers(const WebCall& call) {
        for (const auto& [name, value] : call.Headers) Add(name + (value.empty() ? ";" : ": " + value));
        Add("Expect:");  // a large body would otherwise wait a second for the server's consent
    }
    ~Headers() { curl_slist_free_all(_list); }
    Headers(const Headers&) = delete;
    Headers& operator=(const Headers&) = delete;
    curl_slist* List() const { return _list; }

private:
    void Add(const std::string& line) {
        if (curl_slist* longer = curl_slist_append(_list, line.c_str())) _list = longer;
    }
    curl_slist* _list = nullptr;
};

WebReply Carry(WebExchange& exchange, const std::atomic<bool>& isClosing) {
    const WebCall& call = exchange.Call;
    const std::unique_ptr<CURL, void (*)(CURL*)> handle(curl_easy_init(), curl_easy_cleanup);
    if (!handle) return {.ConnectionError = "the network library does not start"};
    CURL* curl = handle.get();
    const Headers headers(call);
    Transfer transfer{exchange, isClosing, {}};
    char error[CURL_ERROR_SIZE] = "";
    constexpr long longestConnecting = 15, longestSilence = 60;  // seconds, else a server that says nothing would hold its caller for ever
    constexpr long silence = 100;                                // bytes a second, or one that drips would

    curl_easy_setopt(curl, CURLOPT_URL, call.Url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // a name that nobody answers for would hold up the end of the program
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, longestConnecting);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, silence);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, longestSilence);
    curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, error);
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers.List());
    if (!call.Body.empty() || call.Method == "POST") {
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(call.Body.size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, call.Body.data());
    }
    if (call.Method == "HEAD") curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);
    curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, call.Method.c_str());
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, Receive);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, Watch);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);

    const CURLcode result = curl_easy_perform(curl);
    if (result != CURLE_OK && !(result == CURLE_WRITE_ERROR && transfer.IsCut()))
        return {.ConnectionError = error[0] ? error : curl_easy_strerror(result)};
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    transfer.Reply.Status = static_cast<int>(status);
    exchange.SetSent(1);
    return std::move(transfer.Reply);
}

}  // namespace

void CurlTransport::Start(std::shared_ptr<WebExchange> exchange) {
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);  // before the first thread
    static_cast<void>(started);
    std::erase_if(_running, [](Running& each) {
        if (!*each.HasEnded) return false;
        each.Thread.join();
        return true;
    });
    auto hasEnded = std::make_shared<std::atomic<bool>>(false);
    std::thread thread([this, hasEnded, exchange = std::move(exchange)] {
        sigset_t brokenPipe;  // a connection that breaks is an error of this call, not the end of the program
        sigemptyset(&brokenPipe);
        sigaddset(&brokenPipe, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);
        exchange->Finish(Carry(*exchange, _isClosing));
        *hasEnded = true;
    });
    _running.push_back({std::move(hasEnded), std::move(thread)});
}

CurlTransport::~CurlTransport() {
    _isClosing = true;
    for (Running& each : _running) each.Thread.join();
}

}  // namespace Engine
