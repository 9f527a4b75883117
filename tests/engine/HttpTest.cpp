/*
 * Runs the HTTP client against a small server inside the test, which chooses its answer by words
 * in the request's head. Http::Start returns a transfer that goes on during Http::Wait and calls
 * its handler in Http::Update, while Http::Fetch returns the finished response directly. The
 * default answer sends the request back as its body, so a test can read there which headers and
 * bytes really went out. A status of 0 with an error text stands for a request that got no
 * complete answer.
 */
#include "engine/net/Http.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "support/SocketServer.h"

namespace engine {
namespace {

using tests::HttpAnswer;
using tests::SocketServer;

// Answers by path; the body of /echo comes back with the request's head.
void ServeHttp(SocketServer::Connection& connection) {
    // One connection serves many requests in turn, which the test for the kept connection relies
    // on. An empty head ends it.
    while (true) {
        const std::string head = connection.ReadUntil("\r\n\r\n");
        if (head.empty()) return;
        const auto has = [&head](const char* text) { return head.find(text) != std::string::npos; };
        std::string body;
        // The name with its colon and blank is 16 characters long, and stoul stops at the line
        // break after the number. The body must be read here, or it would be taken for the next
        // head.
        if (const size_t length = head.find("Content-Length: "); length != std::string::npos)
            body = connection.Read(std::stoul(head.substr(length + 16)));
        // The echo is the default, and each match below replaces it. The blank before a path ties
        // the match to the start of the request's target.
        std::string answer = HttpAnswer("200 OK", head + body, "X-Kind: echo\r\n");
        if (has(" /missing")) answer = HttpAnswer("404 Not Found", "no such thing");
        // Promises 100 bytes and sends 4. The connection is closed after the write further down,
        // so the client sees the body end too early.
        if (has(" /cut")) answer = "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf";
        // Announces 4,000,000,000 bytes, sends 70,000,000 and leaves the connection open, so it is
        // the client that has to give up.
        if (has(" /endless"))
            answer = "HTTP/1.1 200 OK\r\nContent-Length: 4000000000\r\n\r\n" + std::string(70'000'000, 'x');
        // No byte of the body follows and the connection stays open, so only a timeout or a cancel
        // ends this request.
        if (has(" /stall")) answer = "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n";
        // The port is taken from the five characters after the question mark: "/elsewhere?54321"
        // leads to port 54321 on localhost. It must have five digits.
        if (has(" /elsewhere"))
            answer = HttpAnswer("302 Found", "",
                                "Location: http://localhost:" + head.substr(head.find("?") + 1, 5) + "/echo\r\n");
        // The first request gets the challenge. Once the client repeats it with a Digest header,
        // the echo is left in place.
        if (has(" /digest") && !has("Authorization: Digest"))
            answer = HttpAnswer("401 Unauthorized", "who?",
                                "WWW-Authenticate: Digest realm=\"r\", nonce=\"n\", qop=\"auth\"\r\n");
        if (has("HEAD ")) answer = "HTTP/1.1 200 OK\r\nContent-Length: 1234\r\n\r\n";
        connection.Write(answer);
        if (has(" /cut")) return;
    }
}

// Gives up after 500 rounds of about 0.01 s, so a request that hangs fails the test after some 5 s
// instead of blocking it. Both calls are needed, since Update is what hands over the answer.
void RunUntilDone(const HttpTransferPtr& transfer) {
    for (int i = 0; i < 500 && !transfer->IsDone(); ++i) {
        Http::Wait(0.01);
        Http::Update();
    }
}

TEST(Http, AnswersArriveInUpdateOverOneKeptConnection) {
    SocketServer server(ServeHttp);
    std::string seen;
    for (int i = 0; i < 20; ++i) {
        const auto transfer = Http::Start({.url = server.Url("/echo"),
                                           .method = HttpMethod::Post,
                                           .headers = {{"X-Number", std::to_string(i)}},
                                           .body = "body" + std::to_string(i)},
                                          [&seen](const HttpTransfer& t) { seen = t.Response().body; });
        RunUntilDone(transfer);
        EXPECT_EQ(transfer->Response().status, 200);
        // Number and body differ in each round, so an answer left over from an earlier request
        // would be noticed.
        EXPECT_NE(seen.find("X-Number: " + std::to_string(i)), std::string::npos);
        EXPECT_TRUE(seen.ends_with("body" + std::to_string(i)));
        EXPECT_EQ(transfer->Response().Header("x-kind"), "echo");
    }
    EXPECT_EQ(server.Connections(), 1);
    EXPECT_EQ(Http::Running(), 0);
    Http::Stop();
}

TEST(Http, TellsEveryKindOfFailure) {
    SocketServer server(ServeHttp);
    const HttpResponse missing = Http::Fetch({.url = server.Url("/missing")});
    EXPECT_EQ(missing.status, 404);
    EXPECT_EQ(missing.body, "no such thing");
    const HttpResponse head = Http::Fetch({.url = server.Url("/big"), .method = HttpMethod::Head});
    EXPECT_EQ(head.length, 1234);
    // In order: a body cut short, a timeout, a body that is too large, a port where nobody
    // listens, a scheme other than HTTP, no address, and a header value whose line break would
    // begin a second header.
    const std::vector<HttpRequest> failing{{.url = server.Url("/cut")},
                                           {.url = server.Url("/stall"), .timeout = 0.1},
                                           {.url = server.Url("/endless")},
                                           {.url = "http://127.0.0.1:1/"},
                                           {.url = "file:///etc/hostname"},
                                           {.url = ""},
                                           {.url = server.Url("/echo"), .headers = {{"A", "b\r\nC: d"}}}};
    for (const HttpRequest& request : failing) {
        const HttpResponse response = Http::Fetch(request);
        // Some of these servers' answers began with 200, but an incomplete answer must not pass
        // for a success.
        EXPECT_EQ(response.status, 0) << request.url;
        EXPECT_FALSE(response.error.empty()) << request.url;
    }
}

TEST(Http, FileAppearsOnlyWhenItIsComplete) {
    SocketServer server(ServeHttp);
    const std::string path = testing::TempDir() + "download/file";
    std::filesystem::remove_all(testing::TempDir() + "download");
    EXPECT_FALSE(Http::Fetch({.url = server.Url("/cut"), .file = path}).IsOk());
    // The 404 is a complete answer, yet its text must not end up in the file the caller asked for.
    EXPECT_FALSE(Http::Fetch({.url = server.Url("/missing"), .file = path}).IsOk());
    EXPECT_FALSE(std::filesystem::exists(path));
    int64_t total = 0;
    // The progress function returns true to go on. Its second number is the whole size, which the
    // file must have in the end.
    EXPECT_TRUE(Http::Fetch({.url = server.Url("/echo"), .file = path}, [&](int64_t, int64_t all) {
                    total = all;
                    return true;
                }).IsOk());
    EXPECT_EQ(static_cast<int64_t>(std::filesystem::file_size(path)), total);
    // The one entry is the finished file, so the failed attempts have left no partial file beside
    // it. The folder itself was made by Fetch.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(testing::TempDir() + "download"), {}), 1);
    std::filesystem::remove_all(testing::TempDir() + "download");
}

TEST(Http, CredentialsStayWithTheirHost) {
    SocketServer server(ServeHttp);
    HttpRequest request{.url = server.Url("/echo"), .login = HttpLogin::Basic, .user = "me", .password = "secret"};
    // This is "me:secret" in Base64. It may go over plain http here because the server is on the
    // same device.
    EXPECT_NE(Http::Fetch(request).body.find("Authorization: Basic bWU6c2VjcmV0"), std::string::npos);
    request.url = server.Url("/elsewhere?" + server.Address().substr(10));  // the same device, by another name
    EXPECT_EQ(Http::Fetch(request).status, 200);
    EXPECT_EQ(Http::Fetch(request).body.find("Authorization"), std::string::npos);
    request.login = HttpLogin::Digest;
    request.url = server.Url("/digest");
    EXPECT_NE(Http::Fetch(request).body.find("username=\"me\""), std::string::npos);
    // These names only begin like local ones. Names under .invalid never resolve, so the expected
    // message shows that the credentials are checked before any lookup fails.
    for (const char* url : {"http://example.invalid/", "http://127.example.invalid/", "http://localhost.invalid/"}) {
        request.url = url;
        EXPECT_EQ(Http::Fetch(request).error, "Credentials are only sent over https");
    }
}

TEST(Http, BodiesArriveWholeAfterALoginThatWasRefused) {
    SocketServer server(ServeHttp);
    const HttpRequest refused{.url = server.Url("/missing"),
                              .method = HttpMethod::Post,
                              .body = "news",
                              .login = HttpLogin::Digest,
                              .user = "me",
                              .password = "secret"};
    // A client may hold back the body until the digest challenge comes, but this path answers 404
    // without one. The unfinished login must not make the next request lose its body.
    EXPECT_EQ(Http::Fetch(refused).status, 404);
    const HttpRequest save{.url = server.Url("/echo"), .method = HttpMethod::Post, .body = "the city"};
    EXPECT_TRUE(Http::Fetch(save).body.ends_with("the city"));
}

TEST(Http, CanceledRequestsCallNobody) {
    SocketServer server(ServeHttp);
    bool called = false;
    const auto transfer = Http::Start({.url = server.Url("/stall")}, [&called](const HttpTransfer&) { called = true; });
    Http::Wait(0.02);
    transfer->Cancel();
    // Leaves ample time for a late answer, so the handler would be called here if canceling had
    // not detached it.
    Http::Wait(1);
    Http::Update();
    EXPECT_EQ(Http::Running(), 0);
    EXPECT_FALSE(called || transfer->IsDone());
    // A progress function that returns false cancels from within, and Fetch reports that as an
    // error.
    EXPECT_EQ(Http::Fetch({.url = server.Url("/stall")}, [](int64_t, int64_t) { return false; }).error, "Canceled");
    Http::Stop();
}

}  // namespace
}  // namespace engine
