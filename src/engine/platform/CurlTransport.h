#pragma once
#include <thread>
#include <vector>

#include "engine/platform/WebRequest.h"

namespace Engine {

// Carries out web calls with libcurl. Each call runs on its own thread.
class CurlTransport : public WebTransport {
public:
    ~CurlTransport() override;  // cancels the running calls and waits for their threads
    void Start(std::shared_ptr<WebExchange> exchange) override;

private:
    struct Worker {
        std::shared_ptr<std::atomic<bool>> HasEnded;
        std::thread Thread;
    };
    std::atomic<bool> _isClosing = false;  // true while the destructor runs; all calls are then cancelled
    std::vector<Worker> _workers;
};

}  // namespace Engine
