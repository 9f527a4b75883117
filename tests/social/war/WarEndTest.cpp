/*
 * Tests what the end of a world war changes for the player: active coalitions vanish, and the loot
 * depends on the side. Each test feeds WorldWarMgr a server reply built by Hear. The manager's
 * state is static, so it has to be reset between wars and after each test.
 */
#include <fmt/format.h>

#include "core/io/UtilJson.h"
#include "social/war/WorldWarMgr.h"
#include "world/HomeFixture.h"

namespace game {
namespace {

struct WarEndTest : HomeTest {
    // The id must equal clan_member_user_id in the reply, which is how the war data refers to this
    // player.
    WarEndTest() { pm.LoadData(Util::JsonDeserialize(R"({"stats":{},"attribs":{},"id":5})")); }
    ~WarEndTest() override { WorldWarMgr::Reset(); }

    // The player fights alone, and the alliance 9 wins.
    static void Hear(const char* state, int alliance = -1) {
        // Doubled braces are fmt's way to write single ones; only the two plain pairs are filled
        // in, with the state and the alliance.
        const std::string reply = fmt::format(
            R"({{"war_data":{{"warId":1,"mapId":0,"warState":"{}","winnerAllianceId":9}},"alliance_2_war_data":[],)"
            R"("alliance_1_war_data":[)"
            R"({{"clan_member_user_id":5,"clan_member_alliance_id":{},"clan_member_name":"Ada","level":1,)"
            R"("nation":"roman","age":1,"position":"0_1","offensive_level":1,"defensive_level":1,"total_defenses":0,)"
            R"("successful_defenses":0,"total_attack_count":0,"best_attack_history":"{{}}","attack_histories":[]}}]}})",
            state, alliance);
        EXPECT_TRUE(WorldWarMgr::LoadWorldWarData(Util::JsonDeserialize(reply)));
    }
};

// The embassy asks the server's model after each battle.
TEST_F(WarEndTest, TakesTheCoalitionsAway) {
    pm.sm.LoadCoalitionData(
        Util::JsonDeserialize(R"({"activeCoalitions":{"a":{"coalitionName":"coalition_egypt","coalitionLevel":1}}})"));
    // The coalition must outlast a reply from a running war, which shows that the completed state
    // removes it.
    Hear("WAR_STATE_AT_WAR");
    EXPECT_EQ(pm.sm.GetActiveCoalitions().size(), 1u);
    Hear("WAR_STATE_COMPLETE");
    EXPECT_TRUE(pm.sm.GetActiveCoalitions().empty());
}

TEST_F(WarEndTest, ShowsTheLootOfTheSideForWhichThePlayerFought) {
    for (const auto& [alliance, loot] : {std::pair{9, 600}, {8, 200}}) {  // the player has left either
        Hear("WAR_STATE_COMPLETE", alliance);
        EXPECT_EQ(WorldWarMgr::GetResultWarLoot(100), loot);
        WorldWarMgr::Reset();
    }
}

}  // namespace
}  // namespace game
