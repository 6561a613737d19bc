#include "engine/platform/WebRequest.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "engine/core/Error.h"
#include "engine/core/ProcessState.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace std::chrono_literals;

namespace {

// Serves one call after the other on a port of this machine; the path tells what comes back.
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
            for (int caller; (caller = accept(_socket, nullptr, nullptr)) >= 0; close(caller)) Serve(caller);
        });
    }
    ~Server() {
        shutdown(_socket, SHUT_RDWR);
        _thread.join();
        close(_socket);
    }
    std::string Address(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(_port) + path; }
    std::string Received;  // the last whole call

private:
    void Serve(int caller) {
        std::string call;
        std::size_t length = std::string::npos;
        char block[4096];
        while (call.size() < length) {
            const ssize_t size = recv(caller, block, sizeof block, 0);
            if (size <= 0) return;
            call.append(block, static_cast<std::size_t>(size));
            if (call[0] == 0x16) return;  // wants to speak in secret
            const std::size_t head = call.find("\r\n\r\n");
            if (length != std::string::npos || head == std::string::npos) continue;
            const std::size_t field = call.find("Content-Length: ");
            length = head + 4 + (field < head ? std::stoul(call.substr(field + 16)) : 0);
            if (call.starts_with("POST /slow")) std::this_thread::sleep_for(50ms);
        }
        Received = call;
        const std::string path = call.substr(call.find(' ') + 1, call.find(' ', call.find(' ') + 1) - call.find(' ') - 1);
        std::string reply = "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello";
        if (path == "/broken") reply = "HTTP/1.1 500 Broken\r\nContent-Length: 4\r\n\r\noops";
        if (path == "/moved") reply = "HTTP/1.1 302 Found\r\nLocation: " + Address("/") + "\r\nContent-Length: 0\r\n\r\n";
        if (path == "/cut") reply = "HTTP/1.1 200 OK\r\nContent-Length: 50\r\n\r\nhello";
        if (path == "/never")
            while (recv(caller, block, sizeof block, 0) > 0) {}
        send(caller, reply.data(), reply.size(), MSG_NOSIGNAL);
    }

    int _socket, _port;
    std::thread _thread;
};

}  // namespace

TEST(WebRequest, EveryStatusIsAReply) {
    TestWorld world;
    Server server;
    struct Case {
        const char* Path;
        std::size_t Limit;
        int Status;
        const char* Body;
    };
    for (const Case& each : {Case{"/", 0, 200, "hello"}, {"/", 3, 200, "hel"}, {"/broken", 0, 500, "oops"}, {"/moved", 0, 302, ""}}) {
        const WebReply reply = SendAndWait({.Url = server.Address(each.Path), .MaxReplySize = each.Limit});
        EXPECT_EQ(reply.ConnectionError, "") << each.Path;
        EXPECT_EQ(reply.Status, each.Status) << each.Path;
        EXPECT_EQ(reply.Body, each.Body) << each.Path;
    }
}

TEST(WebRequest, WhatDoesNotComeIsAConnectionError) {
    TestWorld world;
    Server server;
    std::string closed;
    {
        const Server other;
        closed = other.Address("/");
    }
    for (const std::string& address : {closed, server.Address("/cut"), std::string("https") + server.Address("/").substr(4)}) {
        const WebReply reply = SendAndWait({.Url = address});
        EXPECT_NE(reply.ConnectionError, "") << address;
        EXPECT_EQ(reply.Status, 0);
        EXPECT_EQ(reply.Body, "");
    }
}

TEST(WebRequest, ALargeBodyIsSentAndWatched) {
    TestWorld world;
    Server server;
    const std::string body(3'000'000, 'x');
    WebRequest request({.Method = "POST",
                        .Url = server.Address("/slow"),
                        .Body = body,
                        .Headers = {{"Content-Type", "application/json"}, {"X-ApiKey", "secret"}}});
    EXPECT_FALSE(request.IsDone());
    EXPECT_EQ(request.Reply().Status, 0);
    request.Send();
    request.Send();  // no second time
    float last = 0;
    while (!request.IsDone()) {
        const float sent = request.UploadProgress();
        EXPECT_GE(sent, last);
        last = sent;
        std::this_thread::sleep_for(1ms);
    }
    EXPECT_EQ(request.UploadProgress(), 1);
    EXPECT_EQ(request.Reply().Status, 200);
    EXPECT_TRUE(server.Received.starts_with("POST /slow "));
    EXPECT_TRUE(server.Received.ends_with("\r\n\r\n" + body));
    EXPECT_NE(server.Received.find("\r\nContent-Type: application/json\r\n"), std::string::npos);
    EXPECT_NE(server.Received.find("\r\nX-ApiKey: secret\r\n"), std::string::npos);
    EXPECT_EQ(server.Received.find("\r\nExpect:"), std::string::npos) << "would wait for the server's consent";
}

TEST(WebRequest, CancelsWithoutWaiting) {
    struct Silent : WebTransport {
        std::shared_ptr<WebExchange> Exchange;
        void Start(std::shared_ptr<WebExchange> exchange) override { Exchange = std::move(exchange); }
    };
    TestWorld world;
    const auto silent = std::make_shared<Silent>();
    WebRequest({.Url = "https://example.com"}, silent).Send();
    EXPECT_TRUE(silent->Exchange->IsCancelled());
}

TEST(WebRequest, NoServerHoldsUpTheEnd) {
    TestWorld world;
    Server server;
    WebRequest request({.Url = server.Address("/never")});
    request.Send();
    std::this_thread::sleep_for(20ms);
    const auto begin = std::chrono::steady_clock::now();
    ResetProcessState();
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 10s) << "a silent server is given up after a minute";
}

TEST(WebRequest, RefusesWhatWouldNotBeTheCallItLooksLike) {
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

TEST(WebRequest, AnotherTransportTakesItsPlace) {
    struct Echo : WebTransport {
        void Start(std::shared_ptr<WebExchange> exchange) override {
            exchange->SetUploadProgress(0.5f);
            exchange->Finish({.Status = 201, .Body = exchange->Call.Body});
            exchange->Finish({.Status = 500});
        }
    };
    TestWorld world;
    WebTransport::Use(std::make_shared<Echo>());
    const WebReply reply = SendAndWait({.Method = "POST", .Url = "https://example.com", .Body = "ping"});
    EXPECT_EQ(reply.Status, 201);
    EXPECT_EQ(reply.Body, "ping");
}
