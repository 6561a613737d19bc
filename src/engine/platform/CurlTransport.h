#pragma once
#include <thread>
#include <vector>

#include "engine/platform/WebRequest.h"

namespace Engine {

// Sends calls over the network with libcurl, each on a thread of its own.
class CurlTransport : public WebTransport {
public:
    ~CurlTransport() override;  // cancels the running calls and waits for their threads
    void Start(std::shared_ptr<WebExchange> exchange) override;

private:
    struct Worker {
        std::shared_ptr<std::atomic<bool>> HasEnded;
        std::thread Thread;
    };
    std::atomic<bool> _isClosing = false;
    std::vector<Worker> _workers;
};

}  // namespace Engine
