// 1,000 saves to the local game server, client and server together, beside as many plain posts of the same size.
#include <benchmark/benchmark.h>
#include <curl/curl.h>

#include <filesystem>
#include <memory>
#include <thread>

#include "GameServer.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "engine/net/Http.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerLogin.h"
#include "server/requests/ServerPlayerBlobs.h"

namespace {

constexpr int SAVES = 1000;
const std::string SAVE(600, 'x');  // about as long as a building's

// A game server on a thread of its own, with one player logged in. The constructor returns only
// once the login has been answered, so benchmarks can use the player at once.
struct LocalServer {
    LocalServer() {
        // Files left by a run that broke off would otherwise be there when the server starts.
        std::filesystem::remove_all(folder);
        server = std::make_unique<gameserver::GameServer>(gameserver::ServerOptions{0, folder, folder, false});
        running = std::thread([this] { server->Run(); });
        game::ServerHVMREST::Init({.pathPrefix = "krb/", .baseAddress = server->Address()});
        bool isDone = false;
        game::ServerHVMREST::SingleLogin({.uniqueDeviceId = "bench"}, [&](int32_t, const auto& reply) {
            player = (*reply)["userId"].ToInt();
            isDone = true;
        });
        while (!isDone) Turn();
    }
    // The order matters: the client closes while the server still runs, Stop comes before join,
    // which waits for Run to return, and the folder goes last, as the server uses it until it is
    // destroyed.
    ~LocalServer() {
        game::ServerHVMREST::Close();
        engine::Http::Stop();
        server->Stop();
        running.join();
        server.reset();  // it copies its database until then
        std::filesystem::remove_all(folder);
    }
    static void Turn() {
        engine::Http::Wait(1);
        engine::Http::Update();
        game::ServerHVMREST::Update();
    }
    std::filesystem::path folder = std::filesystem::temp_directory_path() / "bench-gameserver";
    std::unique_ptr<gameserver::GameServer> server;
    std::thread running;
    int32_t player = -1;
};

// Sends after every so many saves, and waits until the server has them all.
void Saves(benchmark::State& state) {
    // Made outside the timed loop, so the server's start and the login aren't counted.
    const LocalServer server;
    const game::JsonValue save = game::JsonValue::MakeMap({{"save", SAVE}});
    const auto batch = static_cast<int>(state.range(0));
    for (auto _ : state) {
        for (int i = 1; i <= SAVES; ++i) {
            game::ServerHVMREST::UpdatePlayerBlob(server.player, game::PlayerBlobType::Model, save);
            // A batch of 1 flushes 1,000 times, one of 20 after saves 20, 40 and so on up to
            // 1,000, which is 50 times. A size that doesn't divide 1,000 would leave the last
            // saves without a flush here.
            if (i % batch == 0) game::ServerHVMREST::FlushAllBatches();
        }
        while (game::ServerHVMREST::GetQueueSize() > 0) LocalServer::Turn();
    }
}

void PlainPosts(benchmark::State& state) {
    const LocalServer server;
    const std::string url = server.server->Address() + "krb/ping", body = SAVE + std::string(150, ' ');
    CURL* handle = curl_easy_init();
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    // Curl keeps only the pointer to these 750 bytes, so the body must live until the last post.
    curl_easy_setopt(handle, CURLOPT_POSTFIELDS, body.c_str());
    // Returning the full size tells curl that all was taken; without this function it would write
    // the replies to standard output.
    curl_easy_setopt(
        handle, CURLOPT_WRITEFUNCTION, +[](char*, size_t size, size_t count, void*) { return size * count; });
    for (auto _ : state)
        for (int i = 0; i < SAVES; ++i) curl_easy_perform(handle);
    curl_easy_cleanup(handle);
}

BENCHMARK(PlainPosts)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(Saves)->ArgName("saves in a batch")->Arg(1)->Arg(20)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

BENCHMARK_MAIN();
