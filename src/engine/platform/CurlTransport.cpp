#include "engine/platform/CurlTransport.h"

#include <curl/curl.h>
#include <signal.h>

namespace Engine {
namespace {

struct Transfer {
    WebExchange& Exchange;
    const std::atomic<bool>& IsClosing;
    WebResponse Response;

    bool HasReachedLimit() const { return Exchange.Call.MaxResponseSize > 0 && Response.Body.size() >= Exchange.Call.MaxResponseSize; }
};

// Called by libcurl for each part of the response's body.
std::size_t OnDataReceived(char* data, std::size_t, std::size_t size, void* context) {
    constexpr std::size_t endTransfer = 0;  // libcurl ends the transfer if the result differs from `size`
    auto& transfer = *static_cast<Transfer*>(context);
    try {
        transfer.Response.Body.append(data, size);
    } catch (const std::exception&) {  // the response does not fit into memory; exceptions must not pass through libcurl
        return endTransfer;
    }
    if (!transfer.HasReachedLimit()) return size;

    // Cut off the part beyond the limit.
    transfer.Response.Body.resize(transfer.Exchange.Call.MaxResponseSize);
    return endTransfer;
}

// Called by libcurl again and again during the transfer.
int OnProgress(void* context, curl_off_t, curl_off_t, curl_off_t uploadSize, curl_off_t uploadedSize) {
    const auto& transfer = *static_cast<Transfer*>(context);
    if (uploadSize > 0) transfer.Exchange.SetUploadProgress(static_cast<float>(uploadedSize) / static_cast<float>(uploadSize));
    const bool shouldAbort = transfer.Exchange.IsCancelled() || transfer.IsClosing;
    return shouldAbort;
}

// The headers of a call as a libcurl list.
class HeaderList {
public:
    explicit HeaderList(const WebCall& call) {
        for (const auto& [name, value] : call.Headers) {
            // Libcurl sends an empty header for "name;", but would remove the header for "name:".
            const std::string line = value.empty() ? name + ';' : name + ": " + value;
            Add(line);
        }
        // Remove the header "Expect". Otherwise, libcurl may wait for a second before sending a large body.
        Add("Expect:");
    }
    ~HeaderList() { curl_slist_free_all(_list); }
    HeaderList(const HeaderList&) = delete;
    HeaderList& operator=(const HeaderList&) = delete;
    curl_slist* Get() const { return _list; }

private:
    void Add(const std::string& line) {
        curl_slist* extended = curl_slist_append(_list, line.c_str());
        if (extended) _list = extended;  // if there is no memory, libcurl returns null and keeps the old list
    }
    curl_slist* _list = nullptr;
};

void ConfigureRequest(CURL* curl, const WebCall& call, const HeaderList& headers) {
    curl_easy_setopt(curl, CURLOPT_URL, call.Url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers.Get());

    const bool hasBody = !call.Body.empty() || call.Method == "POST";  // a POST request needs a body, even if it is empty
    if (hasBody) {
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(call.Body.size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, call.Body.data());
    }

    // The response to a HEAD request has no body. Without this option, libcurl would wait for one.
    if (call.Method == "HEAD") curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);
    curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, call.Method.c_str());
}

// Without these limits, a server that sends nothing, or only a few bytes now and then, could block the caller for ever.
void SetTimeLimits(CURL* curl) {
    constexpr long connectTimeout = 15, lowSpeedTimeout = 60;  // seconds
    constexpr long lowSpeedLimit = 100;                        // bytes per second
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, connectTimeout);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, lowSpeedLimit);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, lowSpeedTimeout);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // lets the program end while a DNS server does not answer
}

void SetCallbacks(CURL* curl, Transfer& transfer) {
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);  // otherwise, libcurl would use signals, which are not safe with several threads
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, OnDataReceived);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, OnProgress);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
}

// Returns an empty text if the transfer has succeeded.
std::string FindError(CURLcode result, const char* errorText, const Transfer& transfer) {
    if (result == CURLE_OK) return {};
    const bool wasCutOff = result == CURLE_WRITE_ERROR && transfer.HasReachedLimit();
    if (wasCutOff) return {};  // OnDataReceived() has ended the transfer because the response has reached MaxResponseSize

    const bool hasErrorText = errorText[0] != '\0';
    return hasErrorText ? errorText : curl_easy_strerror(result);
}

// Sends the request and blocks until the response has arrived or the call has failed.
WebResponse PerformRequest(WebExchange& exchange, const std::atomic<bool>& isClosing) {
    const std::unique_ptr<CURL, void (*)(CURL*)> handle(curl_easy_init(), curl_easy_cleanup);
    if (!handle) return {.ConnectionError = "the network library does not start"};

    CURL* curl = handle.get();
    const HeaderList headers(exchange.Call);
    Transfer transfer{exchange, isClosing, {}};
    char errorText[CURL_ERROR_SIZE] = "";
    ConfigureRequest(curl, exchange.Call, headers);
    SetTimeLimits(curl);
    SetCallbacks(curl, transfer);
    curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, errorText);

    const CURLcode result = curl_easy_perform(curl);
    const std::string error = FindError(result, errorText, transfer);
    if (!error.empty()) return {.ConnectionError = error};

    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    transfer.Response.Status = static_cast<int>(status);
    exchange.SetUploadProgress(1);
    return std::move(transfer.Response);
}

// Writing to a broken connection raises SIGPIPE, which would end the program. With SIGPIPE blocked, only the web call fails.
void BlockSigpipeOnThisThread() {
    sigset_t blockedSignals;
    sigemptyset(&blockedSignals);
    sigaddset(&blockedSignals, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &blockedSignals, nullptr);
}

}  // namespace

void CurlTransport::Start(std::shared_ptr<WebExchange> exchange) {
    // Initializes libcurl once, before the first thread uses it.
    [[maybe_unused]] static const CURLcode initResult = curl_global_init(CURL_GLOBAL_DEFAULT);

    // Join and remove the threads of earlier calls that have ended.
    const auto joinIfEnded = [](Worker& worker) {
        if (!*worker.HasEnded) return false;
        worker.Thread.join();
        return true;
    };
    std::erase_if(_workers, joinIfEnded);

    auto hasEnded = std::make_shared<std::atomic<bool>>(false);
    std::thread thread([this, hasEnded, exchange = std::move(exchange)] {
        BlockSigpipeOnThisThread();
        exchange->Finish(PerformRequest(*exchange, _isClosing));
        *hasEnded = true;
    });
    _workers.push_back({std::move(hasEnded), std::move(thread)});
}

CurlTransport::~CurlTransport() {
    _isClosing = true;
    for (Worker& worker : _workers) worker.Thread.join();
}

}  // namespace Engine
