/*
 * Runs the game's client code against a server that the fixture starts, and checks what accounts
 * and sessions may read and change. LogIn signs the game in and leaves the account's number in
 * player, while OtherPlayer speaks to the same server with an id and token of its own. Client
 * requests are queued, so a test lets the game run with Play or PlayUntilQuiet before it looks at
 * callbacks or stored data. Some tests open the server's database directly, to set up an account
 * or to see what was really kept.
 */
#include <gmock/gmock.h>

#include <chrono>

#include "gameserver/ServerFixture.h"
#include "server/requests/ServerBattles.h"
#include "server/requests/ServerGameObjects.h"
#include "server/requests/ServerItems.h"
#include "server/requests/ServerRewards.h"
#include "server/transport/Message.h"

namespace gameserver {
namespace {

// The first account stores the number 7, the second one tries to read it and to replace it with 8,
// and a last login of the first must still bring 7. The foreign requests carry a valid session, so
// the owner of the path is what decides.
TEST_F(ServerTest, ShowsAPlayerOnlyWhatIsTheirs) {
    const JsonValue first = LogIn("first");
    EXPECT_TRUE(first["new_user"].ToBool());
    Save(7);
    ASSERT_TRUE(PlayUntilQuiet());

    const OtherPlayer other(*server, "second");
    const std::string own = std::to_string(player);
    // If both logins gave the same account, the refusals below would be expected of an owner.
    ASSERT_NE(other.id, own);
    for (const std::string path : {"/sync", "/batch", "/mail", "/attacks"}) {
        EXPECT_NE(other.Ask("users/" + own + path)["status_code"].ToInt(), Status::OK) << path;
    }
    // blobData is JSON in a text, hence the escaped quotes. One body serves for the foreign and
    // for the own path.
    const std::string overwrite =
        R"({"actions":[{"type":"model","action":"update","data":{"blobData":"{\"number\":8}"}}]})";
    EXPECT_EQ(other.Ask("users/" + own + "/batch", overwrite)["status_code"].ToInt(), Status::DECLINED);
    // Accepted on the sender's own path, so the refusal above wasn't caused by the form of the
    // request.
    EXPECT_EQ(other.Ask("users/" + other.id + "/batch", overwrite)["status_code"].ToInt(), Status::OK);

    // A raid map is for all, and only its author changes it.
    game::ServerHVMREST::InsertMasterRaidMapData("hills", JsonValue::MakeMap({{"size", 4}}));
    ASSERT_TRUE(PlayUntilQuiet());
    const std::string change = R"({"action":"update","map":"{\"size\":5}"})";
    EXPECT_EQ(other.Ask("raidmaps/hills", change)["status_code"].ToInt(), Status::DECLINED);
    // It starts at 0, so the check for 4 also fails if no reply comes.
    int32_t size = 0;
    game::ServerHVMREST::LoadMasterRaidMapData("hills", [&size](const JsonValue& map) { size = map["size"].ToInt(); });
    ASSERT_TRUE(PlayUntilQuiet());
    EXPECT_EQ(size, 4);

    // Naming the number together with the device that owns it finds the old account, with the
    // first save intact.
    const JsonValue again = LogIn("first", player);
    EXPECT_EQ(again["blobs"]["model"].ToText(), R"({"number":7})");
    EXPECT_FALSE(again["new_user"].ToBool());
}

// A login on the same device keeps the account but replaces its session. An altered token and a
// replaced one get different answers: FORBIDDEN for the first, OTHER_DEVICE for the second.
TEST_F(ServerTest, RefusesForgedAndOutdatedSessions) {
    const OtherPlayer before(*server, "device");
    EXPECT_EQ(before.Ask("users/" + before.id + "/sync")["status_code"].ToInt(), Status::OK);
    OtherPlayer forged = before;
    // A last '0' becomes '1' and whatever else becomes '0', so the token keeps its length and
    // surely differs in one character.
    forged.token.back() = forged.token.back() == '0' ? '1' : '0';
    EXPECT_EQ(forged.Ask("users/" + before.id + "/sync")["status_code"].ToInt(), Status::FORBIDDEN);
    const OtherPlayer after(*server, "device");
    EXPECT_EQ(after.id, before.id);
    EXPECT_EQ(before.Ask("users/" + before.id + "/sync")["status_code"].ToInt(), Status::OTHER_DEVICE);

    // Nobody gets an account by naming its number.
    LogIn("stranger");
    const int32_t own = player;
    // The number of the other account is passed with this device's name. The server ignores the
    // number and answers with the account of the device.
    const JsonValue restored = LogIn("stranger", std::stoi(before.id));
    EXPECT_EQ(loginStatus, Status::PLAYER_RESTORED);
    EXPECT_EQ(restored["userId"].ToInt(), own);
}

TEST_F(ServerTest, ASaveInAnOldSessionEndsInThePopupAndIsNotRepeated) {
    LogIn();
    int popups = 0;
    game::Application().ShowConfirmPopup = [&popups](auto&&...) { ++popups; };
    // This login uses the device of LogIn() above and so outdates the game's session. It has to
    // come before the save, which then goes out with the old token.
    const OtherPlayer elsewhere(*server, "device");
    Save(1);
    ASSERT_TRUE(PlayUntilQuiet());
    EXPECT_EQ(popups, 1);
    EXPECT_TRUE(game::GlobalVars::inPersistenceError);
    EXPECT_EQ(CountSaves(), 0);
}

// Speed-ups move the start of an upgrade into the past by 300 seconds per item, and the server
// checks the item, the count and the stock. Five items are there at first: two bring the start
// from 9000 to 8400, three more to 7500.
TEST_F(ServerTest, DecidesOnWhatItHolds) {
    LogIn();
    // Returns the new start, or -1 on a refusal. 0 means that no answer has come yet, which is
    // what Play waits on.
    const auto speedUp = [this](const char* item, int count) {
        double start = 0;
        game::ServerHVMREST::ApplySpeedUp(player, "building", "5", JsonValue::MakeMap({{item, count}}),
                                          [&start](double time) { start = time; });
        game::ServerHVMREST::FlushAllBatches();
        EXPECT_TRUE(Play([&start] { return start != 0; }));
        return start;
    };
    const OtherPlayer same(*server, "device");  // inserts the object as the game would
    const std::string object =
        R"({"actions":[{"type":"genericObject","action":"insert","key":"5","data":{"blobData":)"
        R"("{\"components\":[{\"componentType\":\"EntityController\",\"data\":{\"upgradeHelper\":{\"nextState\":\"state_upgrading\",\"m_startTime\":\"9000\"}}}]}"}}]})";
    EXPECT_EQ(same.Ask("users/" + same.id + "/batch", object)["data"]["results"][0]["status_code"].ToInt(), Status::OK);
    // The login of OtherPlayer has ended the game's own session, so a new one is needed before the
    // next request.
    LogIn();
    EXPECT_EQ(speedUp("archive_speedup_building!1", 2), 9000 - 2 * 300);
    EXPECT_EQ(speedUp("archive_speedup_building!1", 4), -1) << "only three are left";
    EXPECT_EQ(speedUp("archive_speedup_building!1", -1), -1);
    EXPECT_EQ(speedUp("mystery_box_bronze", 1), -1) << "that is for something else";
    // 9000 - 1500 = 7500 holds only if the three refusals before took no item and moved nothing.
    EXPECT_EQ(speedUp("archive_speedup_building!1", 3), 9000 - 5 * 300);
    EXPECT_FALSE(game::GlobalVars::inPersistenceError) << "a refusal isn't a failure";
    JsonValue objects;
    // The reply holds the objects as JSON in a text, so it is parsed once more. The result is
    // keyed by object number.
    game::ServerHVMREST::LoadAllPlayerObjects(
        player, [&objects](const JsonValue& reply) { objects = FromJson(reply["data"].ToText()); });
    EXPECT_TRUE(Play([&objects] { return objects.Has("5"); }));
}

// A purchase carries the city along, here with the number 3. The first one lacks the points and
// must leave no city behind; the second one has them and must store both.
TEST_F(ServerTest, AVipPurchaseArrivesWithTheCityOrNotAtAll) {
    game::ServerLayer().GetHomeBlob = [](auto) { return JsonValue::MakeMap({{"number", 3}}); };
    LogIn();
    std::vector<int32_t> counts;
    const auto buy = [&] {
        game::ServerHVMREST::ConfirmVipStorePurchase("vip_1_0", {}, [&](const JsonValue& data, bool) {
            // A refused purchase has no such entry, which the default turns into -1. The two calls
            // therefore leave -1 and 1 in counts.
            counts.push_back(FromJson(data["userVIPData"].ToText())["currentSets"][0]["bought"].ToInt(-1));
        });
        EXPECT_TRUE(PlayUntilQuiet());
    };
    buy();
    EXPECT_EQ(SavedNumber(), -1);
    {
        // The inner block closes this connection before the game and the server go on.
        Database database(folder / "data/players.db");
        SetAmount(database, player, "vipPoints", 150);
    }
    buy();
    EXPECT_EQ(SavedNumber(), 3);
    EXPECT_THAT(counts, testing::ElementsAre(-1, 1));
    EXPECT_FALSE(game::GlobalVars::inPersistenceError) << "a refusal isn't a failure";
}

// The server is started again in the mode in which it takes its time from the game. The game needs
// the new address before it logs in.
TEST_F(ServerTest, FollowsTheClockOfADrivenGame) {
    StopServer();
    StartServer(true);
    UseAddress(server->Address());
    engine::Clock::UseManualTime(1'000'000'000'000);
    EXPECT_NEAR(LogIn()["time"].ToDouble(), 1e12, 1000);
    // Advance counts in seconds and the login's time in milliseconds, so a day of 86400 adds
    // 86,400,000. The tolerances leave room for the time that the logins themselves take.
    engine::Clock::Advance(86400);
    EXPECT_NEAR(LogIn()["time"].ToDouble(), 1e12 + 86'400'000, 2000);
    EXPECT_LT(game::ServerHVMREST::GetSyncDelta(), 1);
}

TEST_F(ServerTest, TakesChangesOfObjectsOverTheLastingConnection) {
    LogIn();
    // The maker turns what Send is given into the data of the message. With the source "defense"
    // the stored object is {"source":"defense"}, which isStored compares as text.
    game::Message::Register("boost", [](game::MessageAction, const game::MessageData& data) {
        return JsonValue::MakeMap({{"key", data.activePlayer}, {"blobData", "{\"source\":\"" + data.source + "\"}"}});
    });
    game::GlobalVars::UseWebSocket = true;
    // Opens the database anew at each call, as the test has no callback that would tell when the
    // object has arrived.
    const auto isStored = [this] {
        Database database(folder / "data/players.db");
        auto rows = database.Query("SELECT data FROM objects WHERE player = ? AND id = 77", player);
        return rows.Next() && rows.Text(0) == R"({"source":"defense"})";
    };
    bool isSent = false;
    // A steady clock, since the game's own can be set by tests. Both loops share this one limit.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(100);
    // Send fails until the connection stands. The condition for Play is never true, so each round
    // just lets the game run for a short while before the next attempt.
    while (!isSent && std::chrono::steady_clock::now() < end) {
        Play([] { return false; }, 1);
        isSent = game::Message::Send(game::MessageAction::Insert, {nullptr, 77, "defense"});
    }
    EXPECT_TRUE(isSent);
    while (!isStored() && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_TRUE(isStored());
    // The flag is global and would stay on for tests that run later in the same process.
    game::GlobalVars::UseWebSocket = false;
}

}  // namespace
}  // namespace gameserver
