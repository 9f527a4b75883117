/*
 * Checks which donated troops a player takes in, when more may be asked for, and how a donation
 * made to someone else is tracked until the server has answered. The fixture adds a town hall to
 * the home player, and Accepts tries one gift at a time. The last test runs a small HTTP server
 * and drives the request queue by hand, since no game loop is there to do it.
 */
#include <mutex>

#include "config/settings/AllianceSettings.h"
#include "config/settings/LoggingSettings.h"
#include "engine/net/Http.h"
#include "player/ArmyFixture.h"
#include "player/session/PlayerStatusModel.h"
#include "server/ServerHVMREST.h"
#include "server/ServerRequests.h"
#include "social/chat/ChatMessages.h"
#include "support/SocketServer.h"

namespace game {
namespace {

using testing::Contains;
using testing::HasSubstr;

struct DonationTest : PlayerArmyTest {
    DonationTest() { Build(TagEnum::town_hall).pm = &pm; }

    // Tells by the growing list whether the gift was taken, so a refused troop shows as an
    // unchanged size.
    bool Accepts(TagEnum kind, int32_t level, int32_t housing, int32_t offset = 0) {
        const size_t before = pm.GetDonatedTroops2().size();
        pm.AddDonatedTroop2(TroopModel(kind, level, TagEnum::DEFAULT, housing, offset));
        return pm.GetDonatedTroops2().size() > before;
    }
};

TEST_F(DonationTest, OnlyWhatIsATroopOfThisGameIsTakenIn) {
    // Plenty of room, so that each refusal below must come from the troop itself and not from a
    // lack of space.
    pm.m_stats.Set(TagEnum::DONATE, 100);
    struct Gift {
        TagEnum kind;
        int32_t level, housing, offset;
    };
    // Kinds that are no troops, levels outside 1 to 3, and sizes that don't fit. In the rows for
    // heavytank housing and offset add up to the configured 10, yet a housing of 0, of -90 or
    // above 10 is still refused. A soldier may not be made smaller at all, even if 1 + 1 gives the
    // right 2.
    const Gift unsound[] = {
        {TagEnum::town_hall, 1, 0, 0},  {TagEnum::NULL_TAG, 1, 1, 0},      {TagEnum::soldier, 0, 1, 0},
        {TagEnum::soldier, 4, 2, 0},    {TagEnum::soldier, 3, 1, 0},       {TagEnum::soldier, 3, 1, 1},
        {TagEnum::heavytank, 1, 0, 10}, {TagEnum::heavytank, 1, -90, 100}, {TagEnum::heavytank, 1, 11, -1},
    };
    for (const auto& [kind, level, housing, offset] : unsound) {
        // Cleared for each gift, so that every refusal has to write its own line.
        lines.clear();
        EXPECT_FALSE(Accepts(kind, level, housing, offset)) << ToText(kind) << ' ' << level << ' ' << housing;
        EXPECT_THAT(lines, Contains(HasSubstr("accepting this donated troop 1")));
    }
    EXPECT_TRUE(Accepts(TagEnum::soldier, 3, 2));
    EXPECT_TRUE(Accepts(TagEnum::heavytank, 1, 8, 2)) << "smaller by the donor's research";
}

TEST_F(DonationTest, AskingAndTakingGoByTheRoomThatIsLeft) {
    GlobalVars::troopRequestCooldown = 10;
    pm.SetLastTroopRequestTime(700);
    // A cooldown of 10 lasts 600 seconds. From 700 it ends at 1300, and 300 remaining means that
    // the clock stands at 1000.
    EXPECT_EQ(pm.GetTroopRequestTimeRemaining(), 300);
    EXPECT_FALSE(pm.CanTroopRequest());
    engine::Clock::Advance(300);
    EXPECT_TRUE(pm.CanTroopRequest()) << "who has none may ask, even without room";

    // The stat and the alliance's perk add up to 3 places. One archer takes 2, a second doesn't
    // fit, and a soldier fills the last one.
    pm.m_stats.Set(TagEnum::DONATE, 2);
    pm.m_stats.Set(TagEnum::alliance_perk_donate_cap, 1);
    EXPECT_TRUE(Accepts(TagEnum::archer, 1, 2));
    EXPECT_FALSE(Accepts(TagEnum::archer, 1, 2));
    EXPECT_TRUE(pm.CanTroopRequestBump());
    EXPECT_TRUE(Accepts(TagEnum::soldier, 1, 1));
    EXPECT_FALSE(pm.CanTroopRequestBump());
}

TEST_F(DonationTest, TroopsDroppedInABattleAreGoneAtHome) {
    pm.m_stats.Set(TagEnum::DONATE, 5);
    ASSERT_TRUE(Accepts(TagEnum::soldier, 1, 1));
    // The battle works with what was gathered here. Clearing the troops while away leaves those at
    // home untouched until the history is processed.
    pm.GatherHomeResourcesForBattle();
    Main::SetCurrentPlayState(GamePlayState::Attack_Multi_Player);
    EXPECT_TRUE(pm.HasDonatedTroops2());
    EXPECT_FALSE(Accepts(TagEnum::soldier, 1, 1)) << "away";
    pm.ClearDonatedTroops2();
    Main::SetCurrentPlayState(GamePlayState::Home);
    EXPECT_TRUE(pm.HasDonatedTroops2());
    pm.ProcessBattleConsumptionHistory();
    EXPECT_FALSE(pm.HasDonatedTroops2());
}

TEST_F(DonationTest, TheAlliancesPerkRaisesTroopsToItsAge) {
    // The soldier's level 2 names age 5 and level 3 names age 7. A later age such as 12 stays at
    // the highest level.
    for (const auto& [age, level] : {std::pair{0, 1}, {4, 1}, {5, 2}, {6, 1}, {7, 3}, {12, 3}}) {
        pm.m_stats.Set(TagEnum::alliance_perk_donation_upgrade, age);
        EXPECT_EQ(pm.GetDonateLevel(TagEnum::soldier), level) << age;
    }
    EXPECT_EQ(pm.GetDonateLevel(TagEnum::archer), 1) << "its levels name no ages";
}

TEST_F(DonationTest, ADonationIsPendingUntilTheServerAnswers) {
    // Declared before the server, so that they are destroyed after it, as its handler holds
    // references to both.
    std::mutex mutex;
    std::string sent;
    tests::SocketServer server([&](tests::SocketServer::Connection& connection) {
        for (std::string head; !(head = connection.ReadUntil("\r\n\r\n")).empty();) {
            // Content-Length and the colon and space after it are 16 characters, and std::stoul
            // stops at the end of the digits.
            const std::string body = connection.Read(std::stoul(head.substr(head.find("Content-Length: ") + 16)));
            const std::lock_guard lock(mutex);
            sent = body;
            connection.Write(tests::HttpAnswer("200 OK", R"({"status_code":200,"data":{"success":1}})"));
        }
    });
    GlobalVars::MasterSplunkEnable = false;
    ServerHVMREST::Init({.pathPrefix = "krb/", .baseAddress = server.Url("/")});
    ServerRequests::SetSession({.playerId = 12, .token = "s3cret", .apiVersion = 2});
    const auto status = Main::Context().psm = std::make_shared<PlayerStatusModel>();

    // Makes a heavy tank smaller by 2, so each counts as 10 - 2 = 8 and two pending ones as 16.
    pm.m_stats.Set(TagEnum::TECH_HEAVY_TANK_POP_BONUS, 2);
    for (int i = 0; i < 2; ++i) {  // their message is gone before the answers come
        const auto request = std::make_shared<TroopRequestMessage>();
        request->userId = 34;
        request->time = 900.5;
        pm.DonateTroop(request, TagEnum::heavytank);
    }
    EXPECT_EQ(status->pendingTroopDonationsByType[TagEnum::heavytank], 2);
    EXPECT_EQ(status->pendingTroopDonationsByUserAsPop[34], 16);
    // Ends as soon as nothing is pending. The limit of 200 rounds makes a missing answer fail the
    // checks below instead of hanging the test.
    for (int frame = 0; frame < 200 && status->pendingTroopDonationsByUser[34] > 0; ++frame) {
        engine::Http::Wait(0.05);
        engine::Http::Update();
        ServerHVMREST::Update();
    }
    ServerHVMREST::Close();
    engine::Http::Stop();
    EXPECT_EQ(status->pendingTroopDonationsByType[TagEnum::heavytank], 0);
    EXPECT_EQ(status->pendingTroopDonationsByUserAsPop[34], 0);
    EXPECT_EQ(pm.GetLifetimeQuestStat(TagEnum::event_donate_troop), 0) << "no camp held one";
    const std::lock_guard lock(mutex);
    EXPECT_THAT(sent, HasSubstr("900.5"));
}

}  // namespace
}  // namespace game
