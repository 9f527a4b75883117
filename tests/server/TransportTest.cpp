/*
 * Runs the client's transport against a real local socket server and checks what leaves, how
 * often, and what the callers hear. A test sets the answer with AnswerWith, starts operations of
 * ServerHVMREST, sends waiting batches with FlushAllBatches and then lets game time pass with Play
 * or PlayUntilQuiet. Nothing is answered while no time passes. WhatCame gives the requests as the
 * server saw them. The server works beside the test, so the answer and the requests are shared
 * under a mutex. Flags and hooks are global, and the destructor puts them back for the next test.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <mutex>

#include "config/settings/GlobalVars.h"
#include "config/settings/LoggingSettings.h"
#include "core/ApplicationTest.h"
#include "core/io/UtilCompression.h"
#include "core/io/UtilJson.h"
#include "engine/net/Http.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "server/RequestLock.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/requests/ServerAlliances.h"
#include "server/requests/ServerAttacks.h"
#include "server/requests/ServerBattles.h"
#include "server/requests/ServerGameObjects.h"
#include "server/requests/ServerItems.h"
#include "server/requests/ServerLogin.h"
#include "server/requests/ServerMatchmaking.h"
#include "server/requests/ServerMuseum.h"
#include "server/requests/ServerOffers.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "server/requests/ServerRewards.h"
#include "server/transport/ServerContentTypes.h"
#include "support/SocketServer.h"

namespace game {
namespace {

// A server that answers everything the same way, and remembers what came.
class TransportTest : public ApplicationTest {
  protected:
    struct Seen {
        std::string head, body;
    };

    TransportTest()
        : server([this](tests::SocketServer::Connection& connection) {
              // One connection may bring several requests, and an empty head means that it has
              // ended. The body is read by its announced length; 16 is the length of the header's
              // name with colon and space, and stoul stops at the line's end.
              for (std::string head; !(head = connection.ReadUntil("\r\n\r\n")).empty();) {
                  const size_t place = head.find("Content-Length: ");
                  const std::string body =
                      place == head.npos ? std::string() : connection.Read(std::stoul(head.substr(place + 16)));
                  // Reading is done before the lock is taken, so a slow request doesn't keep the
                  // test waiting. The request is noted before its answer leaves, so whoever has
                  // the answer also finds the request in WhatCame.
                  std::lock_guard lock(mutex);
                  seen.push_back({head, body});
                  connection.Write(answer);
              }
          }) {
        GlobalVars::MasterSplunkEnable = false;  // reports would come here, too
        ServerHVMREST::Init({.pathPrefix = "krb/", .baseAddress = server.Url("/")});
        StartSession();
    }
    ~TransportTest() override {
        // The client stops first, while the server still exists. The hooks that tests set refer to
        // their local variables, so they must not stay behind.
        ServerHVMREST::Close();
        engine::Http::Stop();
        ServerLayer() = ServerHooks();
        GlobalVars::inPersistenceError = false;
        GlobalVars::MasterSplunkEnable = true;
    }

    // Tests call this again after Init or between operations, so that an earlier answer has no
    // effect on the session that the next request uses.
    static void StartSession() { ServerRequests::SetSession({.playerId = 12, .token = "s3cret", .apiVersion = 2}); }
    void AnswerWith(const std::string& status, const std::string& body) {
        std::lock_guard lock(mutex);
        answer = tests::HttpAnswer(status, body);
    }
    static void Play(double seconds) {
        // Game time moves by half a second a step, whatever the real clock does, so Play(150)
        // makes 300 steps with a short wait for the sockets in each. Http::Update comes before
        // ServerHVMREST::Update, so that the transport works with the answers that have just been
        // taken in.
        for (double passed = 0; passed < seconds; passed += 0.5) {
            engine::Clock::Advance(0.5);
            engine::Http::Wait(0.05);
            engine::Http::Update();
            ServerHVMREST::Update();
        }
    }
    static void PlayUntilQuiet() {
        // Gives up after 400 steps, which are 200 seconds of game time, so that a request that
        // never ends fails the test and doesn't hang it. The further second leaves room for a
        // callback that comes twice or a request that follows.
        for (int i = 0; i < 400 && ServerHVMREST::GetQueueSize() > 0; ++i) Play(0.5);
        Play(1);
        EXPECT_EQ(ServerHVMREST::GetQueueSize(), 0);
    }
    std::vector<Seen> WhatCame() {
        // Returns a copy, which the test can walk through while the server goes on adding to the
        // list.
        std::lock_guard lock(mutex);
        return seen;
    }

    // The server must stay the last member. Its function uses the mutex, the list and the answer,
    // so they have to exist before it starts and until it is gone.
    std::mutex mutex;
    std::vector<Seen> seen;
    std::string answer = tests::HttpAnswer("200 OK", R"({"status_code":200,"data":{}})");
    tests::SocketServer server;
};

// Every operation that tells its caller of the end. Callers wait for it, and some would hang for good.
struct Operation {
    const char* name;
    // A plain function pointer, so the entries in the table can't capture anything. What a
    // callback is given doesn't matter here, and the entries wrap the end in a lambda that takes
    // any arguments. Operations with separate callbacks for success and failure get the end for
    // both, so the count also shows if both are called.
    void (*start)(std::function<void()> end);
};
const Operation OPERATIONS[] = {
    {"SingleLogin", [](auto end) { ServerHVMREST::SingleLogin({}, [end](auto&&...) { end(); }); }},
    {"GetLocInfo",
     [](auto end) {
         ServerHVMREST::GetLocInfo(
             "de", [end](auto&&...) { end(); }, end);
     }},
    {"SplunkLog", [](auto end) { ServerHVMREST::SplunkLog("line", end, [end](auto&&...) { end(); }); }},
    {"UpdatePlayerBlobs", [](auto end) { ServerHVMREST::UpdatePlayerBlobs(12, end); }},
    {"UpdatePlayerBlob",
     [](auto end) {
         ServerHVMREST::UpdatePlayerBlob(12, PlayerBlobType::Model, JsonValue::MakeMap({{"a", 1}}), end);
     }},
    {"UpdatePlayerCampaignBlob", [](auto end) { ServerHVMREST::UpdatePlayerCampaignBlob(12, end); }},
    {"InsertPlayerBlobs", [](auto end) { ServerHVMREST::InsertPlayerBlobs(12, end); }},
    {"ConvertedCrownsToWallet", [](auto end) { ServerHVMREST::ConvertedCrownsToWallet(12, "x", 1, end); }},
    {"InsertAttackHistory",
     [](auto end) {
         ServerHVMREST::InsertAttackHistory(12, JsonValue::MakeMap({{"a", 1}}), "replay", [end](auto&&...) { end(); });
     }},
    {"GetPlayerStatusData", [](auto end) { ServerHVMREST::GetPlayerStatusData(5, [end](auto&&...) { end(); }); }},
    {"DeleteAllPlayerObjects", [](auto end) { ServerHVMREST::DeleteAllPlayerObjects(12, end); }},
    {"MailClaim", [](auto end) { ServerHVMREST::MailClaim(12, "item", 1, end); }},
    {"ApplySpeedUp",
     [](auto end) { ServerHVMREST::ApplySpeedUp(12, "building", "5", {}, [end](auto&&...) { end(); }); }},
    {"ApplyUpgradeManual",
     [](auto end) {
         ServerHVMREST::ApplyUpgradeManual(
             12, "farm", "5", {}, [end](auto&&...) { end(); }, end);
     }},
    {"GetLootTable", [](auto end) { ServerHVMREST::GetLootTable("x", [end](auto&&...) { end(); }); }},
    {"GetWorldWarBoxes", [](auto end) { ServerHVMREST::GetWorldWarBoxes({"x"}, [end](auto&&...) { end(); }); }},
    {"GetAgeUpRewards", [](auto end) { ServerHVMREST::GetAgeUpRewards(2, [end](auto&&...) { end(); }); }},
    {"GetUnclaimedAgeUpRewards",
     [](auto end) { ServerHVMREST::GetUnclaimedAgeUpRewards([end](auto&&...) { end(); }); }},
    {"GetSupplyDrops", [](auto end) { ServerHVMREST::GetSupplyDrops("x", [end](auto&&...) { end(); }); }},
    {"HarvestMuseumFragments", [](auto end) { ServerHVMREST::HarvestMuseumFragments([end](auto&&...) { end(); }); }},
    {"CraftArtifact", [](auto end) { ServerHVMREST::CraftArtifact(1, [end](auto&&...) { end(); }); }},
    {"ClaimVIPReward", [](auto end) { ServerHVMREST::ClaimVIPReward("x", [end](auto&&...) { end(); }); }},
    {"ConfirmResourceSalePurchase",
     [](auto end) {
         ServerHVMREST::ConfirmResourceSalePurchase({"x", "x", "sale"}, {}, [end](auto&&...) { end(); });
     }},
    {"ActivateSale", [](auto end) { ServerHVMREST::ActivateSale("x", [end](auto&&...) { end(); }); }},
    {"ConfirmVipStorePurchase",
     [](auto end) { ServerHVMREST::ConfirmVipStorePurchase("x", {}, [end](auto&&...) { end(); }); }},
    {"GetActiveTroopSpellsInStronghold",
     [](auto end) { ServerHVMREST::GetActiveTroopSpellsInStronghold(12, [end](auto&&...) { end(); }); }},
    {"FindPeopleToAttack", [](auto end) { ServerHVMREST::FindPeopleToAttack({}, 1, 1, [end](auto&&...) { end(); }); }},
    {"LoadFullAttackHistory", [](auto end) { ServerHVMREST::LoadFullAttackHistory(12, [end](auto&&...) { end(); }); }},
    {"GetLeagueRankingData", [](auto end) { ServerHVMREST::GetLeagueRankingData([end](auto&&...) { end(); }); }},
    {"LoadMasterRaidMapData", [](auto end) { ServerHVMREST::LoadMasterRaidMapData("x", [end](auto&&...) { end(); }); }},
    {"LeaveAlliance", [](auto end) { ServerHVMREST::LeaveAlliance(1, 12, [end](auto&&...) { end(); }); }},
    {"SetWorldWarCombatantPreference",
     [](auto end) { ServerHVMREST::SetWorldWarCombatantPreference(1, 12, true, [end](auto&&...) { end(); }); }},
    {"TroopRequestFulfillmentSave2",
     [](auto end) { ServerHVMREST::TroopRequestFulfillmentSave2({}, [end](auto&&...) { end(); }); }},
};

TEST_F(TransportTest, EveryRequestEndsExactlyOnce) {
    // A good answer, one whose data has an unexpected form, a refusal, an unknown status and an
    // HTTP error. Each operation meets each of them.
    const std::pair<const char*, const char*> answers[] = {
        {"200 OK", R"({"status_code":200,"data":{}})"},
        {"200 OK", R"({"status_code":200,"data":[7]})"},
        {"200 OK", R"({"status_code":400})"},
        {"200 OK", R"({"status_code":999})"},
        {"404 Not Found", ""},
    };
    for (const auto& [status, body] : answers) {
        AnswerWith(status, body);
        for (const Operation& operation : OPERATIONS) {
            // An answer may have raised the flag or ended the session, so both are set anew and
            // each operation starts from the same state.
            GlobalVars::inPersistenceError = false;
            StartSession();
            int ends = 0;
            operation.start([&ends] { ++ends; });
            // The caller may not be ready yet when the operation returns, so the end has to come
            // later, from an update. Some operations only wait in a batch, hence the flush that
            // follows.
            EXPECT_EQ(ends, 0) << operation.name << ": inside the call";
            ServerHVMREST::FlushAllBatches();
            PlayUntilQuiet();
            EXPECT_EQ(ends, 1) << operation.name << " answered with " << status << ' ' << body;
        }
    }
}

TEST_F(TransportTest, AsksForAChangeUntilItIsAnswered) {
    AnswerWith("503 Service Unavailable", "");
    int changes = 0, troops = 0;
    // Only a good end is counted: a true here, a map below. Both must stay at 0 during the outage
    // and reach 1 once the server answers.
    ServerHVMREST::ClaimVIPReward("x", [&changes](bool isGood) { changes += isGood; });
    ServerHVMREST::TroopRequestFulfillmentSave2({}, [&troops](const JsonValue& data) { troops += data.IsMap(); });
    Play(150);
    EXPECT_EQ(changes + troops, 0);
    EXPECT_GT(ServerHVMREST::GetCPUTimeBehind(), 120) << "the game notices that it has no connection";
    AnswerWith("200 OK", R"({"status_code":200,"data":{}})");
    PlayUntilQuiet();
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(troops, 1);
}

TEST_F(TransportTest, GivesUpOrGoesOnAsTheRequestSays) {
    AnswerWith("503 Service Unavailable", "");
    int ends = 0;
    // Loading something may fail: after four tries the caller gets null. The save further down has
    // to be kept instead, however long the outage lasts.
    ServerHVMREST::GetLootTable("x", [&ends](const JsonValue& data) { ends += data.IsNull(); });
    Play(20);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(WhatCame().size(), 4u) << "one try and three more";
    ServerHVMREST::ConvertedCrownsToResources(12, "GOLD", 1);
    ServerHVMREST::FlushAllBatches();
    Play(600);
    EXPECT_EQ(ServerHVMREST::GetQueueSize(), 1);
    // The four tries for the loot table are among them, which leaves at most 35 for the save in
    // 600 seconds, or about 17 seconds between two on average.
    EXPECT_LT(WhatCame().size(), 40u) << "the waits grow";
    AnswerWith("200 OK", R"({"status_code":200,"data":{"results":[{"status_code":200}]}})");
    PlayUntilQuiet();
    const auto came = WhatCame();
    // Places 0 to 3 are the loot table, so place 4 is the first try of the save. The request line
    // up to the carriage return must be the same in the last try, so that the server can tell a
    // repetition from a new save.
    const std::string first = came[4].head.substr(0, came[4].head.find('\r'));
    EXPECT_EQ(came.back().head.substr(0, came.back().head.find('\r')), first) << "each try has the same number";
}

TEST_F(TransportTest, HeartbeatsDoNotPileUpWhileTheServerIsAway) {
    AnswerWith("503 Service Unavailable", "");
    const auto status = std::make_shared<PlayerStatusModel>();
    status->playerId.id = 12;
    Player player;
    player.SetPlayerStatusModel(status);
    // Six heartbeats over 180 seconds without a good answer. If each were kept, six would arrive
    // once the server is back.
    for (int i = 0; i < 6; ++i) {
        player.ServiceHeartbeat();
        Play(30);
    }
    // Only what comes after the server's return counts; the tries during the outage are left out.
    const size_t before = WhatCame().size();
    AnswerWith("200 OK", R"({"status_code":200,"data":{"results":[{"status_code":200}]}})");
    PlayUntilQuiet();
    const auto came = WhatCame();
    const auto syncs =
        std::count_if(came.begin() + static_cast<std::ptrdiff_t>(before), came.end(),
                      [](const Seen& request) { return request.head.find("/sync?") != std::string::npos; });
    EXPECT_GE(syncs, 1);
    EXPECT_LE(syncs, 2) << "one that waited, and perhaps one that was on its way";
}

TEST_F(TransportTest, SavesNothingOnceSavingHasFailedAndKeepsWhatWaits) {
    // This save is waiting when the flag goes up, the next one comes after it. The first must
    // survive and leave when the flag is taken back. The second is dropped, but its caller still
    // hears of the end, once.
    ServerHVMREST::ConvertedCrownsToResources(12, "GOLD", 1);
    GlobalVars::inPersistenceError = true;
    int ends = 0;
    ServerHVMREST::ConvertedCrownsToWallet(12, "untrusted", 1, [&ends] { ++ends; });
    ServerHVMREST::FlushAllBatches();
    Play(10);
    EXPECT_TRUE(WhatCame().empty());
    EXPECT_EQ(ends, 1);
    GlobalVars::inPersistenceError = false;
    ServerHVMREST::FlushAllBatches();
    PlayUntilQuiet();
    const auto came = WhatCame();
    ASSERT_EQ(came.size(), 1u);
    EXPECT_NE(came[0].body.find("GOLD"), std::string::npos);
    EXPECT_EQ(came[0].body.find("untrusted"), std::string::npos);
}

TEST_F(TransportTest, ARefusedSaveGoesWithTheNextLogin) {
    struct Refusal {
        const char *status, *body;
        bool isRepeated;  // by the next login
    };
    const Refusal refusals[] = {
        {"403 Forbidden", "", true},                  // somebody on the way, perhaps
        {"200 OK", R"({"status_code":403})", true},   // the session has ended
        {"200 OK", R"({"status_code":406})", true},   // whether it is outdated, the server knows
        {"200 OK", R"({"status_code":409})", true},   // outdated, but it may report a battle
        {"200 OK", R"({"status_code":999})", true},   // nobody knows
        {"200 OK", R"({"status_code":400})", false},  // can't be carried out
    };
    for (const auto& [status, body, isRepeated] : refusals) {
        const size_t before = WhatCame().size();
        AnswerWith(status, body);
        ServerHVMREST::ConvertedCrownsToResources(12, "GOLD", 1);
        ServerHVMREST::FlushAllBatches();
        // Within 100 seconds a repetition would have shown up, so before + 1 means that the
        // refused save left just once.
        Play(100);
        EXPECT_TRUE(GlobalVars::inPersistenceError) << status << body;
        EXPECT_EQ(WhatCame().size(), before + 1) << status << body;
        // The game restarts.
        AnswerWith("200 OK", R"({"status_code":200,"data":{"userId":12}})");
        // Resetting stands for the restart: the session is gone, but the save is kept. It must
        // wait for a login, even though the flag is down again and the server would answer well.
        ServerHVMREST::ResetTransport();
        GlobalVars::inPersistenceError = false;
        Play(10);
        EXPECT_EQ(WhatCame().size(), before + 1) << "the old session won't do";
        // The first login takes the save along unless the server said that it can't be carried
        // out. The second must not have it in any case, as the first was answered.
        for (const bool isFirst : {true, false}) {
            ServerHVMREST::SingleLogin({.uniqueDeviceId = "device"}, [](auto&&...) {});
            PlayUntilQuiet();
            EXPECT_EQ(WhatCame().back().body.find("GOLD") != std::string::npos, isFirst && isRepeated)
                << status << body;
        }
    }
}

TEST_F(TransportTest, RepeatsASaveWhileTheServerIsInTrouble) {
    // The HTTP status is fine and only the one in the body reports the trouble. Unlike a refusal,
    // this neither ends the operation nor raises the error flag; the same save is sent again until
    // it succeeds.
    AnswerWith("200 OK", R"({"status_code":500})");
    int ends = 0;
    ServerHVMREST::ConvertedCrownsToWallet(12, "x", 1, [&ends] { ++ends; });
    ServerHVMREST::FlushAllBatches();
    Play(20);
    EXPECT_GT(WhatCame().size(), 1u);
    EXPECT_EQ(ends, 0);
    AnswerWith("200 OK", R"({"status_code":200,"data":{"results":[{"status_code":200}]}})");
    PlayUntilQuiet();
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(GlobalVars::inPersistenceError);
}

TEST_F(TransportTest, WhatIsRefusedIsPaidBackOnce) {
    const JsonValue spend = JsonValue::MakeMap({{"resource", "GEMS"}, {"resourceAmount", 30}});
    // The amount agrees with the one in spend, so the checks in expectOne fit both a record from
    // the server and one that the client has to make itself.
    const std::string refund = R"("data":{"refusedPayment":{"id":"r","spend":{"resourceAmount":30}}})";
    std::vector<JsonValue> refunds;
    ServerLayer().GetHomeBlob = [](PlayerBlobType) { return JsonValue::MakeMap({{"a", 1}}); };
    ServerLayer().OnPaymentRefused = [&refunds](const JsonValue& record) { refunds.push_back(record); };
    const auto expectOne = [&](const std::string& answer, const std::function<void()>& send) {
        AnswerWith("200 OK", answer);
        send();
        PlayUntilQuiet();
        // A failed ASSERT leaves only this lambda, not the test. The list is emptied at the end,
        // so each call counts its own refunds.
        ASSERT_EQ(refunds.size(), 1u) << answer;
        EXPECT_FALSE(refunds[0]["id"].ToText().empty());
        EXPECT_EQ(refunds[0]["spend"]["resourceAmount"], JsonValue(30));
        refunds.clear();
    };
    const std::string beforeRefunds = R"({"status_code":400})";  // a server of the version before
    // The first answer brings the refund with it. The second only refuses, so the record, with an
    // id and the 30 gems, has to come from the client. In both cases the buyer is told once that
    // it was declined, with null as data.
    for (const std::string& answer : {R"({"status_code":200,)" + refund + "}", beforeRefunds}) {
        bool isDeclined = false;
        expectOne(answer, [&] {
            ServerHVMREST::BuyMuseumChest(
                spend, [&](const JsonValue& data, bool declined) { isDeclined = declined && data.IsNull(); });
        });
        EXPECT_TRUE(isDeclined);
    }
    // The same two cases inside a batch: the request as a whole succeeds with 200, and the refusal
    // is in the result of the single action.
    for (const std::string& result : {R"({"status_code":400,)" + refund + "}", beforeRefunds})
        expectOne(R"({"status_code":200,"data":{"results":[)" + result + "]}}",
                  [&] { ServerHVMREST::IncreaseArtifactCap(spend, {}); });
    // The answer is still a refusal, but without a payment there is nothing to give back.
    ServerHVMREST::IncreaseArtifactCap({}, {});  // it was free
    PlayUntilQuiet();
    EXPECT_TRUE(refunds.empty());
}

// After most errors the next login takes the saves along. If the disk is full, they might not outlive the process.
TEST_F(TransportTest, AnErrorHoldsBackOnlySavesThatAreInAFile) {
    AnswerWith("200 OK", R"({"status_code":200,"data":{"results":[{"status_code":200}]}})");
    const std::string good = (std::filesystem::temp_directory_path() / "saves-of-transport-test").string();
    // The first path can be written to, the second lies in a directory that isn't there. With a
    // file, the save behind the first is held back, so one request leaves. Without one, both leave
    // in spite of the error.
    for (const auto& [file, leaving] : {std::pair{good, size_t{1}}, {"/missing/saves", size_t{2}}}) {
        ServerHVMREST::Init({.pathPrefix = "krb/", .baseAddress = server.Url("/"), .savesFile = file});
        StartSession();
        const size_t before = WhatCame().size();
        for (const char* text : {"on its way", "behind it"}) {
            ServerHVMREST::UpdatePlayerBlob(12, PlayerBlobType::Model, JsonValue::MakeMap({{"a", text}}));
            // Flushing after each save makes two requests of them. Otherwise they could share one,
            // and nothing would be left to hold back.
            ServerHVMREST::FlushAllBatches();
        }
        GlobalVars::inPersistenceError = true;
        Play(5);
        EXPECT_EQ(WhatCame().size() - before, leaving) << file;
        GlobalVars::inPersistenceError = false;
    }
    std::filesystem::remove(good);
    std::filesystem::remove(good + ".time");
}

// A newer version of a record replaces one that still waits, in its place in the queue, unless an
// action was queued in between.
TEST_F(TransportTest, ARecordLeavesOnceUnlessAnotherActionMayBuildOnIt) {
    const std::string good = R"({"status_code":200})";
    AnswerWith("200 OK",
               R"({"status_code":200,"data":{"results":[)" + good + "," + good + "," + good + "," + good + "]}}");
    int ends = 0;
    const auto save = [&ends](int32_t player, const char* text) {
        ServerHVMREST::UpdatePlayerBlob(player, PlayerBlobType::Model, JsonValue::MakeMap({{"a", text}}),
                                        [&ends] { ++ends; });
    };
    save(12, "first");
    ServerHVMREST::UpdatePlayerBlob(12, PlayerBlobType::Quest, JsonValue::MakeMap({{"a", "quests"}}));
    save(12, "second");
    // An action between two versions: the server must have the second one when it carries this
    // out, so the third can't replace it.
    ServerHVMREST::ConvertedCrownsToResources(12, "GOLD", 1);
    save(12, "third");
    // The session belongs to player 12. Versions for another player are both sent.
    for (const char* text : {"theirs", "later"}) save(34, text);
    ServerHVMREST::FlushAllBatches();
    PlayUntilQuiet();
    // Five saves have a callback, the quests have none. The caller of the first version is told of
    // the end, too, though the second one went in its stead.
    EXPECT_EQ(ends, 5) << "also those whose version didn't leave";
    std::string bodies;
    for (const Seen& request : WhatCame()) bodies += request.body;
    EXPECT_EQ(bodies.find("first"), std::string::npos);
    // Each search begins where the last one ended, so this also checks the order. The second
    // version comes before the quests although it was saved after them, since it took the first
    // one's place.
    size_t place = 0;
    for (const char* text : {"second", "quests", "GOLD", "third", "theirs", "later"}) {
        place = bodies.find(text, place);
        EXPECT_NE(place, std::string::npos) << text;
    }
}

TEST_F(TransportTest, ASaveThatCannotBeWrittenIsNotSent) {
    JsonValue deep = JsonValue::MakeMap({{"end", 1}});
    // With the innermost map this makes 41 levels, which is more than the transport is expected to
    // write. The save is dropped, but its caller must not wait for good.
    for (int i = 0; i < 40; ++i) deep = JsonValue::MakeMap({{"x", std::move(deep)}});
    int ends = 0;
    ServerHVMREST::UpdatePlayerBlob(12, PlayerBlobType::Model, deep, [&ends] { ++ends; });
    ServerHVMREST::FlushAllBatches();
    Play(5);
    EXPECT_TRUE(WhatCame().empty());
    EXPECT_EQ(ends, 1);
}

TEST_F(TransportTest, WhatCannotBeWrittenIsNotSent) {
    JsonValue deep = 1;
    for (int i = 0; i < 40; ++i) {
        JsonValue outer = JsonValue::MakeList();
        outer.Append(std::move(deep));
        deep = std::move(outer);
    }
    // The purchase has no deep argument itself. It fails because of the player's record that this
    // hook supplies.
    ServerLayer().GetHomeBlob = [&deep](PlayerBlobType) { return deep; };
    int ends = 0;
    // Takes further arguments of any kind, so that it fits both callbacks. The raid map has no
    // callback, which is why two failures are expected from three operations.
    const auto countFailure = [&ends](const JsonValue& data, auto...) { ends += data.IsNull(); };
    ServerHVMREST::ConfirmVipStorePurchase("x", {}, countFailure);
    ServerHVMREST::InsertAttackHistory(12, deep, "replay", countFailure);
    ServerHVMREST::UpdateMasterRaidMapData("x", deep);
    Play(5);
    EXPECT_TRUE(WhatCame().empty());
    EXPECT_EQ(ends, 2);
}

TEST_F(TransportTest, PacksLargeBodiesAndReadsPackedAnswers) {
    AnswerWith("200 OK", R"({"status_code":200,"data":{"results":[{"status_code":200}]}})");
    const auto save = [](size_t size) {
        ServerHVMREST::UpdatePlayerBlob(12, PlayerBlobType::Model, JsonValue::MakeMap({{"a", std::string(size, 'a')}}));
        ServerHVMREST::FlushAllBatches();
        PlayUntilQuiet();
    };
    save(10);
    save(20000);
    ServerHVMREST::InsertAttackHistory(12, JsonValue::MakeMap({{"a", 1}}), "replay", {});
    PlayUntilQuiet();
    const auto came = WhatCame();
    ASSERT_EQ(came.size(), 3u);
    // The carriage return belongs to the check: the plain type is the beginning of the packed ones
    // and would be found in them as well.
    EXPECT_NE(came[0].head.find("application/octet-stream-rvg-json\r"), std::string::npos);
    EXPECT_NE(came[1].head.find("application/octet-stream-rvg-json-gzip\r"), std::string::npos);
    // 20000 equal letters shrink to less than a twentieth, so the body itself must be packed and
    // not just its label.
    EXPECT_LT(came[1].body.size(), 1000u);
    EXPECT_NE(came[2].head.find("application/octet-stream-rvg-json-gzip-base64\r"), std::string::npos);
    // Gzip data begins with the bytes 1F 8B, which are H4 in Base64. This request is packed
    // although its content is small.
    EXPECT_TRUE(came[2].body.starts_with("H4"));
    // 70 million equal characters pack into very little. Unpacking has to refuse what grows beyond
    // its limit, however small it arrives.
    EXPECT_FALSE(ContentType::Unpack(ContentType::JSON_GZIP, Util::CompressGZIP(std::string(70'000'000, '0'))));
}

TEST_F(TransportTest, ShowsTheMaintenanceScreenAndTriesAgain) {
    std::string message;
    ServerLayer().ShowServerMaintenanceScreen = [&message](const std::string& text) { message = text; };
    AnswerWith("200 OK", R"({"status_code":506,"message":"Back at noon"})");
    ServerHVMREST::ConvertedCrownsToResources(12, "GOLD", 1);
    ServerHVMREST::FlushAllBatches();
    Play(3);
    EXPECT_EQ(message, "Back at noon");
    // The save isn't lost over the message: it stays in the queue for another try.
    EXPECT_EQ(ServerHVMREST::GetQueueSize(), 1);
}

TEST_F(TransportTest, KeepsSessionsToTheServerAndOutOfTheLog) {
    AnswerWith("500 Internal Server Error", "");
    ServerHVMREST::GetLootTable("a&b=c", {[](const JsonValue&) {}});
    Play(10);
    for (const std::string& line : console) EXPECT_EQ(line.find("s3cret"), std::string::npos) << line;
    const auto came = WhatCame();
    ASSERT_FALSE(came.empty());
    EXPECT_NE(came[0].head.find("token=s3cret"), std::string::npos);
    // The argument has characters that separate fields in a form, so they must arrive as %26 and
    // %3D, or the server would read two fields.
    EXPECT_NE(came[0].body.find("a%26b%3Dc"), std::string::npos);

    // A redirect elsewhere is no answer.
    std::atomic<int> strangers = 0;
    tests::SocketServer stranger([&strangers](auto&) { ++strangers; });
    {
        // AnswerWith has no room for further headers, so the answer is set here, under the same
        // lock. A 307 asks for the same method and body again, so following it would hand the
        // login to the other server.
        std::lock_guard lock(mutex);
        answer = tests::HttpAnswer("307 Temporary Redirect", "", "Location: " + stranger.Url("/x") + "\r\n");
    }
    ServerHVMREST::SingleLogin({.uniqueDeviceId = "device"}, [](auto&&...) {});
    PlayUntilQuiet();
    EXPECT_EQ(strangers, 0);

    // Nothing leaves for a server that can be listened to.
    const size_t before = WhatCame().size();
    ServerHVMREST::Init({.baseAddress = "http://192.0.2.1/"});
    int32_t status = 0;
    ServerHVMREST::SingleLogin({.uniqueDeviceId = "device"},
                               [&status](int32_t answered, auto&&) { status = answered; });
    PlayUntilQuiet();
    EXPECT_EQ(status, ServerStatus::SERVER_ERROR);
    EXPECT_EQ(WhatCame().size(), before);
}

TEST_F(TransportTest, WhatIsDroppedBlocksNothing) {
    RequestLock lock;
    EXPECT_TRUE(lock.TryHold());
    EXPECT_FALSE(lock.TryHold());
    // No time passes before the reset, so neither request can be answered. The reset has to free
    // the lock, the count of speed-ups and the inventory flag without calling back, or later
    // requests would wait for answers that can't come.
    ServerHVMREST::ApplySpeedUp(12, "building", "5", {}, [](double) { ADD_FAILURE() << "it was dropped"; });
    ServerHVMREST::GetPlayerMailInventory(12);
    ServerHVMREST::ResetTransport();
    EXPECT_TRUE(lock.TryHold());
    EXPECT_EQ(GlobalVars::SpeedUpInFlight, 0);
    EXPECT_FALSE(GlobalVars::requestingInventoryUpdate);
}

TEST_F(TransportTest, NoticesThatTheDeviceClockWasMoved) {
    // The first server time is only a starting point. After that, the difference must stay near 0
    // as long as both clocks run alike, also over 30 quiet seconds.
    AnswerWith("200 OK", R"({"status_code":200,"server_time":5000000,"data":{}})");
    ServerHVMREST::GetLootTable("x", [](const JsonValue&) {});
    PlayUntilQuiet();
    EXPECT_LT(ServerHVMREST::GetSyncDelta(), 1);
    Play(30);
    EXPECT_LT(ServerHVMREST::GetSyncDelta(), 1);
    AnswerWith("200 OK", R"({"status_code":200,"server_time":5500000,"data":{}})");
    ServerHVMREST::GetLootTable("x", [](const JsonValue&) {});
    PlayUntilQuiet();
    // The server's time has gone on by 500000 milliseconds, or 500 seconds, while the game saw
    // about 30 pass: 500 - 30 = 470. The tolerance covers the seconds spent in PlayUntilQuiet.
    EXPECT_NEAR(ServerHVMREST::GetSyncDelta(), 470, 10);
}

}  // namespace
}  // namespace game
