#include "engine/platform/CurlTransport.h"

#include <curl/curl.h>
#include <signal.h>

namespace Engine {
namespace {

struct Transfer {
    WebExchange& Exchange;
    const std::atomic<bool>& IsClosing;
    WebReply Reply;

    bool HasReachedLimit() const { return Exchange.Call.MaxReplySize > 0 && Reply.Body.size() >= Exchange.Call.MaxReplySize; }
};

std::size_t Receive(char* data, std::size_t, std::size_t size, void* context) {
    auto& transfer = *static_cast<Transfer*>(context);
    try {
        transfer.Reply.Body.append(data, size);
    } catch (const std::exception&) {  // the reply does not fit into memory; exceptions must not pass through libcurl
        return 0;
    }
    if (!transfer.HasReachedLimit()) return size;
    transfer.Reply.Body.resize(transfer.Exchange.Call.MaxReplySize);
    return 0;  // ends the transfer
}

int OnProgress(void* context, curl_off_t, curl_off_t, curl_off_t toSend, curl_off_t sent) {
    const auto& transfer = *static_cast<Transfer*>(context);
    if (toSend > 0) transfer.Exchange.SetUploadProgress(static_cast<float>(sent) / static_cast<float>(toSend));
    return transfer.Exchange.IsCancelled() || transfer.IsClosing;  // true aborts the transfer
}

class Headers {
public:
    explicit Headers(const WebCall& call) {
        for (const auto& [name, value] : call.Headers) Add(name + (value.empty() ? ";" : ": " + value));  // "name:" would remove the header
        Add("Expect:");  // removes this header, with which a large body would wait up to a second for the server's consent
    }
    ~Headers() { curl_slist_free_all(_list); }
    Headers(const Headers&) = delete;
    Headers& operator=(const Headers&) = delete;
    curl_slist* List() const { return _list; }

private:
    void Add(const std::string& line) {
        if (curl_slist* extended = curl_slist_append(_list, line.c_str())) _list = extended;
    }
    curl_slist* _list = nullptr;
};

WebReply Perform(WebExchange& exchange, const std::atomic<bool>& isClosing) {
    const WebCall& call = exchange.Call;
    const std::unique_ptr<CURL, void (*)(CURL*)> handle(curl_easy_init(), curl_easy_cleanup);
    if (!handle) return {.ConnectionError = "the network library does not start"};
    CURL* curl = handle.get();
    const Headers headers(call);
    Transfer transfer{exchange, isClosing, {}};
    char error[CURL_ERROR_SIZE] = "";
    // Without these limits, a server that sends nothing, or a few bytes now and then, could block the caller for ever.
    constexpr long connectTimeout = 15, lowSpeedTimeout = 60;  // seconds
    constexpr long lowSpeedLimit = 100;                        // bytes per second

    curl_easy_setopt(curl, CURLOPT_URL, call.Url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // the end of the program does not wait for a DNS server that does not answer
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, connectTimeout);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, lowSpeedLimit);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, lowSpeedTimeout);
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
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, OnProgress);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);

    const CURLcode result = curl_easy_perform(curl);
    if (result != CURLE_OK && !(result == CURLE_WRITE_ERROR && transfer.HasReachedLimit()))
        return {.ConnectionError = error[0] ? error : curl_easy_strerror(result)};
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    transfer.Reply.Status = static_cast<int>(status);
    exchange.SetUploadProgress(1);
    return std::move(transfer.Reply);
}

}  // namespace

void CurlTransport::Start(std::shared_ptr<WebExchange> exchange) {
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);  // has to run before the first thread uses libcurl
    static_cast<void>(started);
    std::erase_if(_workers, [](Worker& worker) {
        if (!*worker.HasEnded) return false;
        worker.Thread.join();
        return true;
    });
    auto hasEnded = std::make_shared<std::atomic<bool>>(false);
    std::thread thread([this, hasEnded, exchange = std::move(exchange)] {
        // When a connection breaks, the signal SIGPIPE would end the program. While it is blocked, the call only fails.
        sigset_t brokenPipe;
        sigemptyset(&brokenPipe);
        sigaddset(&brokenPipe, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);
        exchange->Finish(Perform(*exchange, _isClosing));
        *hasEnded = true;
    });
    _workers.push_back({std::move(hasEnded), std::move(thread)});
}

CurlTransport::~CurlTransport() {
    _isClosing = true;
    for (Worker& worker : _workers) worker.Thread.join();
}

}  // namespace Engine
