#pragma once
#include <thread>
#include <vector>

#include "engine/platform/WebRequest.h"

namespace Engine {

// The real network: each call blocks a thread of its own.
class CurlTransport : public WebTransport {
public:
    ~CurlTransport() override;  // what still runs is cancelled and awaited
    void Start(std::shared_ptr<WebExchange> exchange) override;

private:
    struct Running {
        std::shared_ptr<std::atomic<bool>> HasEnded;
        std::thread Thread;
    };
    std::atomic<bool> _isClosing = false;
    std::vector<Running> _running;
};

}  // namespace Engine
