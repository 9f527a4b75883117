/*
 * Checks what becomes of saves and other requests that were still unanswered when the client
 * starts again. The tests silence the server, lose an answer or end the session, then log in once
 * more, and the login brings along what was waiting. The number in the returned model shows which
 * save won, and the count in the server's database shows whether something ran twice or not at
 * all. Each test runs for both kinds of restart.
 */
#include <gtest/gtest.h>

#include "core/log/UtilErrors.h"
#include "gameserver/ServerFixture.h"
#include "server/ServerSaves.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "server/requests/ServerRewards.h"

namespace gameserver {
namespace {

// Game resets the transport and keeps the process's client. Process closes the client and sets it
// up again, so that it has to rely on the saves file.
enum class Restart { Game, Process };

class RestartTest : public ServerTest, public testing::WithParamInterface<Restart> {
  protected:
    // The base has already set up the client without a saves file. This second call gives it one.
    RestartTest() { UseAddress(server->Address(), SavesFile()); }
    std::string SavesFile() const { return folder / "unsent.txt"; }

    JsonValue RestartAndLogIn() {
        if (GetParam() == Restart::Game) {
            game::ServerHVMREST::ResetTransport();
        } else {
            game::ServerHVMREST::Close();
            UseAddress(server->Address(), SavesFile());
        }
        // Globals survive here, unlike in a real restart, so the error of the broken connection is
        // cleared by hand.
        game::GlobalVars::inPersistenceError = false;
        server->SetSilent(false);
        return LogIn("device", player);
    }
    static int32_t NumberIn(const JsonValue& login) {
        return FromJson(login["blobs"]["model"].ToText())["number"].ToInt(-1);
    }
};

TEST_P(RestartTest, TheLoginBringsWhatCouldNotBeSaved) {
    LogIn();
    Save(1);
    ASSERT_TRUE(PlayUntilQuiet());
    server->SetSilent(true);
    for (int i = 2; i <= 5; ++i) Save(i);
    // The condition never holds, so this just plays 20 frames, two seconds of the client's clock,
    // in which no answer comes.
    Play([] { return false; }, 20);
    // Not sent yet when the connection is given up.
    game::ServerHVMREST::UpdatePlayerBlob(player, game::PlayerBlobType::Model, JsonValue::MakeMap({{"number", 6}}));
    game::Util::ShowNetworkErrorPopup("Batch", "");
    EXPECT_EQ(NumberIn(RestartAndLogIn()), 6);
    // The saves 1 to 5 each converted one crown. The sixth update changed only the model, so the
    // number is 6 but the count 5.
    EXPECT_EQ(CountSaves(), 5);
    Save(7);
    ASSERT_TRUE(PlayUntilQuiet());
    EXPECT_EQ(NumberIn(RestartAndLogIn()), 7);
    EXPECT_EQ(CountSaves(), 6);
    EXPECT_FALSE(game::GlobalVars::inPersistenceError);
}

TEST_P(RestartTest, ASaveWhoseAnswerGotLostIsNotRepeated) {
    LogIn();
    Save(1);
    // Waits without Http::Update, so that the server carries out the save but the client doesn't
    // get to see the answer. Play would deliver it.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(100);
    while (CountSaves() < 1 && std::chrono::steady_clock::now() < end) engine::Http::Wait(0.01);
    ASSERT_EQ(game::ServerHVMREST::GetQueueSize(), 1) << "the client doesn't know";
    game::ServerHVMREST::ConvertedCrownsToResources(player, "GOLD", 1);
    RestartAndLogIn();
    // One for the save and one for the conversion that waited behind it. A repeated save would
    // make it 3.
    EXPECT_EQ(CountSaves(), 2);
}

TEST_P(RestartTest, WhatAnotherDeviceHasSavedSinceIsNotOverwritten) {
    for (const bool savesElsewhere : {false, true}) {
        LogIn("device", player);
        Save(1);
        ASSERT_TRUE(PlayUntilQuiet());
        // Logs in with the same device and so ends the session of the game's client.
        const OtherPlayer elsewhere(*server, "device");
        if (savesElsewhere) {
            const std::string batch = "users/" + elsewhere.id + "/batch";
            EXPECT_EQ(elsewhere.Save(batch, "model", "update", "", JsonValue::MakeMap({{"number", 9}})), Status::OK);
        }
        Save(2);
        ASSERT_TRUE(PlayUntilQuiet());
        EXPECT_TRUE(game::GlobalVars::inPersistenceError) << "the session has ended";
        // The refused save 2 is brought by the login, but it counts only if nobody has saved in
        // the meantime. Otherwise the 9 stays.
        EXPECT_EQ(NumberIn(RestartAndLogIn()), savesElsewhere ? 9 : 2);
    }
}

TEST_P(RestartTest, ASaveThatCannotBeCarriedOutLocksNobodyOut) {
    LogIn();
    server->SetSilent(true);
    Save(1);
    if (GetParam() == Restart::Process) {
        game::ServerHVMREST::Close();
        // Behind the good save come a path that is no batch, a body that is broken JSON and a
        // record cut off in its first line.
        std::ofstream(SavesFile(), std::ios::app) << "id users/1/sync x\n{}\nid2 users/1/batch x\n[\nid3 users/1/ba";
    }
    EXPECT_EQ(NumberIn(RestartAndLogIn()), 1);
    EXPECT_EQ(loginStatus, Status::OK);
}

// A chest of the inventory is opened while the connection fails. What the server has then is the same in all cases.
TEST_P(RestartTest, TheLoginBringsAChangeOnce) {
    static constexpr const char* CHEST = "mystery_box_silver";
    const auto chests = [this] {
        Database database(folder / "data/players.db");
        auto rows = database.Query("SELECT count FROM inventory WHERE player = ? AND item = ?", player, CHEST);
        return rows.Next() ? rows.Number(0) : 0;
    };
    LogIn();
    Database(folder / "data/players.db").Run("INSERT INTO inventory VALUES (?, ?, 9, 0)", player, CHEST);
    int answers = 0;
    const auto open = [&] {
        game::ServerHVMREST::ClaimInventoryBox(CHEST, [&](const JsonValue& data) { answers += data.IsMap(); });
    };
    open();
    ASSERT_TRUE(PlayUntilQuiet());
    ASSERT_EQ(chests(), 8);
    RestartAndLogIn();
    EXPECT_TRUE(game::ServerSaves::TakeLateAnswers().empty()) << "it had been answered";

    // The first pass takes the chests from 8 to 7, the second from 7 to 6. Whether the request or
    // its answer was lost, exactly one chest is opened.
    for (const bool isRequestLost : {true, false}) {
        SCOPED_TRACE(isRequestLost ? "request lost" : "answer lost");
        const int64_t before = chests();
        if (isRequestLost) server->SetSilent(true);
        open();
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(100);
        while (!isRequestLost && chests() == before && std::chrono::steady_clock::now() < end) engine::Http::Wait(0.01);
        if (isRequestLost) Save(3);  // waits behind it
        RestartAndLogIn();
        EXPECT_EQ(chests(), before - 1);
        EXPECT_EQ(game::ServerSaves::TakeLateAnswers(), std::vector<std::string>{"ClaimInventoryBox"});
        // By now the server has answered for the chest, so a further login must not open another.
        RestartAndLogIn();
        EXPECT_EQ(chests(), before - 1);
    }
    EXPECT_EQ(answers, 1) << "a restart drops the completions";
    EXPECT_EQ(SavedNumber(), 3);
}

// A login may bring only what may wait. Another player's path is refused, as always.
TEST_P(RestartTest, ALoginBringsNoOtherRequests) {
    const OtherPlayer victim(*server, "victim");
    LogIn();
    const JsonValue saves = FromJson(R"([{"request":"1","path":"matchmaking","body":"{}"},)"
                                     R"({"request":"2","path":"users/)" +
                                     victim.id + R"(/mail/delete","body":"{}"}])");
    const JsonValue login = JsonValue::MakeMap({{"playerId", player},
                                                {"uniqueDeviceId", "device"},
                                                {"newest_save", LogIn()["newest_save"]},
                                                {"unanswered", JsonValue::MakeList({"1", "2"})},
                                                {"saves", saves}});
    const JsonValue reply = Post(server->Address() + "krb/login", ToJson(login));
    EXPECT_EQ(reply["status_code"].ToInt(), Status::OK);
    // The login itself succeeds, but it reports neither of the two requests as done.
    EXPECT_FALSE(reply["data"].Has("done"));
}

INSTANTIATE_TEST_SUITE_P(Of, RestartTest, testing::Values(Restart::Game, Restart::Process));

}  // namespace
}  // namespace gameserver
