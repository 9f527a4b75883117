// Small posts to a server on this machine, one after another, beside the plain library doing the same.
#include "engine/net/Http.h"

#include <benchmark/benchmark.h>
#include <curl/curl.h>

#include "support/SocketServer.h"

namespace {

using namespace engine;

// The server reads exactly this many bytes after each header, so a benchmark that posts another
// length would put its connection out of step.
const std::string BODY = R"({"id":12,"action":"update","amount":250})";

tests::SocketServer& Server() {
    static tests::SocketServer s_server([](tests::SocketServer::Connection& connection) {
        // One connection can carry many requests; an empty header ends the loop.
        while (!connection.ReadUntil("\r\n\r\n").empty()) {
            connection.Read(BODY.size());
            connection.Write(tests::HttpAnswer("200 OK", R"({"status":200})"));
        }
    });
    return s_server;
}

void PlainLibrary(benchmark::State& state) {
    const std::string url = Server().Url("/message");
    CURL* handle = curl_easy_init();
    std::string answer;
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    // curl keeps this pointer without copying the text, so the body must outlive the transfers.
    curl_easy_setopt(handle, CURLOPT_POSTFIELDS, BODY.c_str());
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, &answer);
    // The plus turns the lambda into a plain function pointer, which a variadic C function needs.
    curl_easy_setopt(
        handle, CURLOPT_WRITEFUNCTION, +[](char* data, size_t size, size_t count, void* text) {
            static_cast<std::string*>(text)->append(data, size * count);
            return size * count;
        });
    // The handle lives across rounds, so curl can reuse its connection; the callback appends,
    // hence the clearing.
    for (auto _ : state) {
        answer.clear();
        curl_easy_perform(handle);
    }
    curl_easy_cleanup(handle);
}
BENCHMARK(PlainLibrary)->Unit(benchmark::kMicrosecond)->UseRealTime();

void Fetched(benchmark::State& state) {
    const HttpRequest request{.url = Server().Url("/message"), .method = HttpMethod::Post, .body = BODY};
    for (auto _ : state) benchmark::DoNotOptimize(Http::Fetch(request).status);
}
BENCHMARK(Fetched)->Unit(benchmark::kMicrosecond)->UseRealTime();

void StartedAndUpdated(benchmark::State& state) {
    for (auto _ : state) {
        // Unlike in Fetched, the request is built anew in each round, within the measured time.
        const auto transfer = Http::Start({.url = Server().Url("/message"), .method = HttpMethod::Post, .body = BODY});
        while (!transfer->IsDone()) {
            Http::Wait(1);
            Http::Update();
        }
    }
    Http::Stop();
}
BENCHMARK(StartedAndUpdated)->Unit(benchmark::kMicrosecond)->UseRealTime();

}  // namespace

BENCHMARK_MAIN();
