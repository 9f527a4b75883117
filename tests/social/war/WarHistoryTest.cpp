/*
 * Tests how a finished war from the server becomes a history entry with a signed glory change for
 * each side.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "core/io/UtilJson.h"
#include "social/war/WorldWarHistoryData.h"

namespace game {
namespace {

// The server tells a loss without its sign. Destruction may decide a war in which both have as many stars.
TEST(WarHistoryTest, TellsWhatEachSideHasWonAndLost) {
    constexpr int OWN = 5, OTHER = 6;
    // The winner gains 300 and the loser's 200 turns into -200. A winner of -1 is a draw, which
    // gives both sides 10. The scores are 3 to 3 in each case, so only winnerAllianceId can tell
    // the outcome.
    for (const auto& [winner, own, other] : {std::tuple(OWN, 300, -200), {OTHER, -200, 300}, {-1, 10, 10}}) {
        const std::string war = fmt::format(
            R"({{"warEndTimeMS":1000,"winnerAllianceId":{},"winnerScore":3,"loserScore":3,"alliance_1_war_data":[1],)"
            R"("alliance1Id":5,"alliance1Name":"A","alliance2Name":"B","alliance1GloryDeltaWin":300,)"
            R"("alliance1GloryDeltaLoss":200,"alliance1GloryDeltaDraw":10,"alliance2GloryDeltaWin":300,)"
            R"("alliance2GloryDeltaLoss":200,"alliance2GloryDeltaDraw":10}})",
            winner);
        // The war is JSON text inside an entry that is itself passed as JSON text, so it is
        // encoded twice.
        const JsonValue entry = Util::JsonSerialize(JsonValue::MakeMap({{"war_data", war}}));
        const auto wars = WorldWarHistoryData::GetManyFromServer(JsonValue::MakeList({entry}), OWN, 0);
        ASSERT_EQ(wars.size(), 1u);
        EXPECT_EQ(wars[0].GoodGloryDelta, own) << winner;
        EXPECT_EQ(wars[0].BadGloryDelta, other) << winner;
    }
}

}  // namespace
}  // namespace game
