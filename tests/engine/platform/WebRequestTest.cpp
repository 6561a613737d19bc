#include "engine/platform/WebRequest.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "engine/core/Error.h"
#include "engine/core/Resettable.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace std::chrono_literals;

namespace {

// An HTTP server on a free port of this machine. It handles one request after the other; the path determines the reply.
class Server {
public:
    Server() : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        bind(_socket, reinterpret_cast<sockaddr*>(&address), sizeof address);
        listen(_socket, 8);
        socklen_t size = sizeof address;
        getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size);
        _port = ntohs(address.sin_port);
        _thread = std::thread([this] {
            while (true) {
                const int connection = accept(_socket, nullptr, nullptr);
                if (connection < 0) break;  // the destructor has shut the socket down
                HandleRequest(connection);
                close(connection);
            }
        });
    }
    ~Server() {
        shutdown(_socket, SHUT_RDWR);
        _thread.join();
        close(_socket);
    }
    std::string Address(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(_port) + path; }
    std::string LastRequest;

private:
    // Reads a whole request with its headers and its body. Returns an empty text if the connection ends early or is encrypted.
    static std::string ReadRequest(int connection) {
        constexpr char TlsHandshake = 0x16;
        constexpr std::string_view EndOfHeaders = "\r\n\r\n", LengthField = "Content-Length: ";
        std::string request;
        std::size_t requestSize = std::string::npos;  // unknown until all headers have been read
        char block[4096];
        while (request.size() < requestSize) {
            const ssize_t blockSize = recv(connection, block, sizeof block, 0);
            if (blockSize <= 0) return {};
            request.append(block, static_cast<std::size_t>(blockSize));
            if (request[0] == TlsHandshake) return {};

            const std::size_t headersSize = request.find(EndOfHeaders);
            if (requestSize != std::string::npos || headersSize == std::string::npos) continue;
            const std::size_t field = request.find(LengthField);
            const bool hasBody = field < headersSize;
            const std::size_t bodySize = hasBody ? std::stoul(request.substr(field + LengthField.size())) : 0;
            requestSize = headersSize + EndOfHeaders.size() + bodySize;
            if (request.starts_with("POST /slow")) std::this_thread::sleep_for(50ms);
        }
        return request;
    }

    void HandleRequest(int connection) {
        const std::string request = ReadRequest(connection);
        if (request.empty()) return;
        LastRequest = request;

        const std::size_t pathStart = request.find(' ') + 1;  // the first line is "GET /path HTTP/1.1"
        const std::string path = request.substr(pathStart, request.find(' ', pathStart) - pathStart);
        std::string reply = "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello";
        if (path == "/broken") reply = "HTTP/1.1 500 Broken\r\nContent-Length: 4\r\n\r\noops";
        if (path == "/moved") reply = "HTTP/1.1 302 Found\r\nLocation: " + Address("/") + "\r\nContent-Length: 0\r\n\r\n";
        if (path == "/cut") reply = "HTTP/1.1 200 OK\r\nContent-Length: 50\r\n\r\nhello";
        if (path == "/never") {  // wait until the client closes the connection
            char ignored[4096];
            while (recv(connection, ignored, sizeof ignored, 0) > 0) {}
        }
        send(connection, reply.data(), reply.size(), MSG_NOSIGNAL);
    }

    int _socket, _port;
    std::thread _thread;
};

}  // namespace

TEST(WebRequest, ErrorStatusesAndRedirectsAreReplies) {
    TestWorld world;
    Server server;
    struct Case {
        const char* Path;
        std::size_t Limit;
        int Status;
        const char* Body;
    };
    for (const Case& testCase : {Case{"/", 0, 200, "hello"}, {"/", 3, 200, "hel"}, {"/broken", 0, 500, "oops"}, {"/moved", 0, 302, ""}}) {
        const WebResponse reply = SendAndWait({.Url = server.Address(testCase.Path), .MaxResponseSize = testCase.Limit});
        EXPECT_EQ(reply.ConnectionError, "") << testCase.Path;
        EXPECT_EQ(reply.Status, testCase.Status) << testCase.Path;
        EXPECT_EQ(reply.Body, testCase.Body) << testCase.Path;
    }
}

TEST(WebRequest, IncompleteAndRefusedRepliesAreConnectionErrors) {
    TestWorld world;
    Server server;
    std::string addressOfClosedServer;
    {
        const Server closedServer;
        addressOfClosedServer = closedServer.Address("/");
    }
    for (const std::string& address :
         {addressOfClosedServer, server.Address("/cut"), std::string("https") + server.Address("/").substr(4)}) {
        const WebResponse reply = SendAndWait({.Url = address});
        EXPECT_NE(reply.ConnectionError, "") << address;
        EXPECT_EQ(reply.Status, 0);
        EXPECT_EQ(reply.Body, "");
    }
}

TEST(WebRequest, SendsALargeBodyAndReportsItsProgress) {
    TestWorld world;
    Server server;
    const std::string body(3'000'000, 'x');
    WebRequest request({.Method = "POST",
                        .Url = server.Address("/slow"),
                        .Body = body,
                        .Headers = {{"Content-Type", "application/json"}, {"X-ApiKey", "secret"}}});
    EXPECT_FALSE(request.IsDone());
    EXPECT_EQ(request.Response().Status, 0);
    request.Send();
    request.Send();  // the second call has no effect
    float previousProgress = 0;
    while (!request.IsDone()) {
        const float progress = request.UploadProgress();
        EXPECT_GE(progress, previousProgress);
        previousProgress = progress;
        std::this_thread::sleep_for(1ms);
    }
    EXPECT_EQ(request.UploadProgress(), 1);
    EXPECT_EQ(request.Response().Status, 200);
    EXPECT_TRUE(server.LastRequest.starts_with("POST /slow "));
    EXPECT_TRUE(server.LastRequest.ends_with("\r\n\r\n" + body));
    EXPECT_NE(server.LastRequest.find("\r\nContent-Type: application/json\r\n"), std::string::npos);
    EXPECT_NE(server.LastRequest.find("\r\nX-ApiKey: secret\r\n"), std::string::npos);
    EXPECT_EQ(server.LastRequest.find("\r\nExpect:"), std::string::npos)
        << "with this header, the upload would wait for a reply of the server";
}

TEST(WebRequest, TheDestructorCancelsWithoutWaiting) {
    struct SilentTransport : WebTransport {
        std::shared_ptr<WebExchange> Exchange;
        void Start(std::shared_ptr<WebExchange> exchange) override { Exchange = std::move(exchange); }
    };
    TestWorld world;
    const auto transport = std::make_shared<SilentTransport>();
    WebRequest({.Url = "https://example.com"}, transport).Send();
    EXPECT_TRUE(transport->Exchange->IsCancelled());
}

TEST(WebRequest, AServerThatDoesNotReplyDoesNotDelayTheEndOfTheGame) {
    TestWorld world;
    Server server;
    WebRequest request({.Url = server.Address("/never")});
    request.Send();
    std::this_thread::sleep_for(20ms);
    const auto begin = std::chrono::steady_clock::now();
    ResetStaticState();
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 10s) << "without cancelling, the request would wait for a minute";
}

TEST(WebRequest, RejectsOtherProtocolsAndLineBreaksInHeaders) {
    TestWorld world;
    const std::vector<WebCall> calls = {
        {.Url = "file:///etc/passwd"},
        {.Url = "ftp://example.com"},
        {.Url = ""},
        {.Url = "http://example.com/\r\nX: y"},
        {.Method = "GET /\r\n", .Url = "http://example.com"},
        {.Url = "https://example.com", .Headers = {{"X-ApiKey", "a\nHost: other"}}},
        {.Url = "https://example.com", .Headers = {{"X\r\nY", "a"}}},
    };
    for (const WebCall& call : calls) EXPECT_THROW(WebRequest{call}, ArgumentError) << call.Url;
}

TEST(WebRequest, TheTransportCanBeReplaced) {
    struct EchoTransport : WebTransport {
        void Start(std::shared_ptr<WebExchange> exchange) override {
            exchange->SetUploadProgress(0.5f);
            exchange->Finish({.Status = 201, .Body = exchange->Call.Body});
            exchange->Finish({.Status = 500});
        }
    };
    TestWorld world;
    WebTransport::Use(std::make_shared<EchoTransport>());
    const WebResponse reply = SendAndWait({.Method = "POST", .Url = "https://example.com", .Body = "ping"});
    EXPECT_EQ(reply.Status, 201);
    EXPECT_EQ(reply.Body, "ping");
}
