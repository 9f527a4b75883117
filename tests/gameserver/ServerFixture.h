/*
 * Runs a real server on a thread of its own and the game's client on the test's thread, with a new
 * folder for each test. Nothing reaches the client by itself: Play moves its clock, hands it the
 * answers and lets it send, so a test decides when the client learns of something. Results are
 * checked through a new login or straight from the server's database. Each start of the server may
 * bring another port, so UseAddress has to follow StartServer before the client is used again.
 */
#pragma once

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <thread>

#include "GameServer.h"
#include "config/settings/GlobalVars.h"
#include "core/ApplicationTest.h"
#include "core/io/UtilJson.h"
#include "engine/net/Http.h"
#include "features/Stock.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "server/requests/ServerLogin.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "server/transport/ServerContentTypes.h"
#include "server/transport/ServerUrl.h"

namespace gameserver {

// Sends the data as the client's form does, escaped in one field, and unpacks the answer by its
// content type.
inline JsonValue Post(const std::string& url, const std::string& data = "{}") {
    const auto answer = engine::Http::Fetch({.url = url,
                                             .method = engine::HttpMethod::Post,
                                             .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
                                             .body = "data=" + game::EscapeUrl(data)});
    return FromJson(game::ContentType::Unpack(answer.Header("content-type"), answer.body).value_or(""));
}

// Somebody who talks to the server without the game.
struct OtherPlayer {
    OtherPlayer(const GameServer& server, const std::string& device) : OtherPlayer(server.Address(), device) {}
    OtherPlayer(const std::string& address, const std::string& device) : base(address + "krb/") {
        // The player id -1 stands for a device that knows of no city yet. A device the server
        // knows gets its old account, with a new session.
        const JsonValue login = Post(base + "login", R"({"playerId":-1,"uniqueDeviceId":")" + device + "\"}");
        id = login["data"]["userId"].ToText();
        token = login["data"]["session"].ToText();
        museum = login["data"]["museum"].ToText();
    }
    JsonValue Ask(const std::string& path, const std::string& data = "{}") const {
        return Post(base + "v2/" + path + "?user=" + id + "&token=" + token, data);
    }
    // The status of one action of a batch.
    int32_t Save(const std::string& path, const char* type, const char* verb, const std::string& key,
                 const JsonValue& save) const {
        const JsonValue data = JsonValue::MakeMap({{"blobData", ToJson(save)}});
        const JsonValue action = JsonValue::MakeMap({{"type", type}, {"action", verb}, {"key", key}, {"data", data}});
        const JsonValue reply = Ask(path, ToJson(JsonValue::MakeMap({{"actions", JsonValue::MakeList({action})}})));
        // If the batch was refused as a whole, there is no result for the action, and the status
        // of the reply is returned.
        return reply["data"]["results"][0]["status_code"].ToInt(reply["status_code"].ToInt());
    }
    std::string base, id, token, museum;
};

// The game's own client and the real server, in one process. The test moves the client's clock.
class ServerTest : public game::ApplicationTest {
  protected:
    // The process id keeps tests that run at the same time apart. What an earlier process with the
    // same id left behind is deleted first.
    ServerTest() : folder(std::filesystem::temp_directory_path() / ("gameserver-" + std::to_string(::getpid()))) {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder / "files");
        StartServer();
        UseAddress(server->Address());
    }
    ~ServerTest() override {
        // The client and its connections end before the server, and the server before its folder
        // is deleted, since it has the database open there.
        game::ServerHVMREST::Close();
        engine::Http::Stop();
        StopServer();
        game::ServerLayer() = game::ServerHooks();
        game::GlobalVars::inPersistenceError = false;
        std::filesystem::remove_all(folder);
    }

    void StartServer(bool drivenClock = false, bool developerTools = false, int64_t players = 100) {
        // Port 0 lets the system choose a free one. The constructor already has the address, so it
        // can be asked for before Run gets going.
        server = std::make_unique<GameServer>(
            ServerOptions{0, folder / "data", folder / "files", drivenClock, developerTools, players});
        running = std::thread([this] { server->Run(); });
    }
    void StopServer() {
        // Stopping twice does no harm, which the destructor and restarting tests rely on.
        if (!server) return;
        server->Stop();
        // The thread still uses the server until Run returns, so it is joined before the server is
        // destroyed.
        running.join();
        server.reset();
    }
    static void UseAddress(const std::string& address, const std::string& savesFile = {}) {
        game::ServerHVMREST::Init({.pathPrefix = "krb/", .baseAddress = address, .savesFile = savesFile});
    }

    // Frames of a tenth of a second, until it holds.
    static bool Play(const std::function<bool()>& isDone, int frames = 3000) {
        // At most 3000 frames move the client's clock by 300 seconds, while the real wait is up to
        // 0.05 seconds a frame. Answers are handed out before the client's own update, which can
        // then react in the same frame.
        while (!isDone() && frames-- > 0) {
            engine::Clock::Advance(0.1);
            engine::Http::Wait(0.05);
            engine::Http::Update();
            game::ServerHVMREST::Update();
        }
        return isDone();
    }
    static bool PlayUntilQuiet() {
        return Play([] { return game::ServerHVMREST::GetQueueSize() == 0; });
    }

    JsonValue LogIn(const std::string& device = "device", int32_t playerId = -1) {
        std::optional<JsonValue> answer;
        game::ServerHVMREST::SingleLogin({.playerId = playerId, .uniqueDeviceId = device},
                                         [&](int32_t status, std::shared_ptr<const JsonValue> reply) {
                                             answer = reply ? *reply : JsonValue();
                                             loginStatus = status;
                                         });
        // The completion writes to local variables, so the answer has to arrive before this method
        // returns.
        EXPECT_TRUE(Play([&] { return answer.has_value(); }));
        // A refused login leaves the player of the last successful one.
        if (loginStatus == Status::OK) player = (*answer)["userId"].ToInt();
        return answer.value_or(JsonValue());
    }

    // From now on the server's time is the test's: each login tells it.
    void DriveClock(int64_t milliseconds = 1'000'000'000'000) {
        StopServer();
        StartServer(true);
        UseAddress(server->Address());
        // The time is set before the login below, which tells it to the server.
        engine::Clock::UseManualTime(milliseconds);
        LogIn("bystander");
    }
    // Like DriveClock, this leaves the bystander as the fixture's player.
    void PassTime(double seconds) {
        engine::Clock::Advance(seconds);
        LogIn("bystander");
    }

    // The number in the saved city, and an object for each number.
    void Save(int number) {
        using game::PlayerBlobType;
        game::ServerHVMREST::UpdatePlayerBlob(player, PlayerBlobType::Model, JsonValue::MakeMap({{"number", number}}));
        // A model saved twice looks like one saved once. The crown is added each time, so
        // CountSaves reveals a repetition.
        game::ServerHVMREST::ConvertedCrownsToResources(player, "GOLD", 1);
        game::ServerHVMREST::FlushAllBatches();
    }
    // Logs in to find out, so saves that still wait may be brought along and count as well.
    int SavedNumber() { return FromJson(LogIn()["blobs"]["model"].ToText())["number"].ToInt(-1); }
    // How many saves the server has carried out.
    int64_t CountSaves() const {
        // Opens the file beside the running server, so it sees what is stored even if the client
        // has had no answer. Each Save adds 1 to the amount.
        Database database(folder / "data/players.db");
        return ReadAmount(database, player, "convertedCrowns GOLD");
    }

    std::filesystem::path folder;
    std::unique_ptr<GameServer> server;
    std::thread running;
    int32_t player = -1, loginStatus = 0;
};

}  // namespace gameserver
