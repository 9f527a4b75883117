/*
 * Turns the server's list of past wars into records seen from one alliance, the latest war first.
 * GetManyFromServer unpacks each entry and checks it against NEEDED_BY_HISTORY; only a complete
 * one goes on to ReadWar, which uses two HistorySide views to sort the numbered fields into own
 * and other. An incomplete war is logged and left out, and the rest still load.
 */
#include "social/war/WorldWarHistoryData.h"

#include <algorithm>
#include <cstdlib>

#include "core/io/UtilJson.h"
#include "core/log/DBG.h"

namespace game {
namespace {

constexpr const char* NEEDED_BY_HISTORY[] = {"warEndTimeMS",  "alliance1Id", "winnerAllianceId", "alliance1Name",
                                             "alliance2Name", "winnerScore", "loserScore",       "alliance_1_war_data"};

// The server numbers the alliances of a war.
struct HistorySide {
    const JsonValue& war;
    int32_t number;

    // Builds the key from the number: side 2 with "Crest" reads "alliance2Crest".
    const JsonValue& operator[](std::string_view key) const {
        return war["alliance" + std::to_string(number) + std::string(key)];
    }
    int32_t GloryDelta(bool isDraw, bool hasWon) const {
        // A draw has to be ruled out first, since hasWon can be true for one side even then.
        if (!isDraw && !hasWon && !(*this)["GloryDeltaLoss"].IsNull())
            return -std::abs((*this)["GloryDeltaLoss"].ToInt());  // the server sends losses as positive numbers
        return (*this)[isDraw ? "GloryDeltaDraw" : "GloryDeltaWin"].ToInt(WorldWarHistoryData::NO_GLORY);
    }
};

WorldWarHistoryData ReadWar(const JsonValue& war, int32_t ownAllianceId, double now) {
    const int32_t winner = war["winnerAllianceId"].ToInt(), first = war["alliance1Id"].ToInt();
    // An id other than alliance1Id is taken for the second alliance. hasWon is true when both
    // comparisons agree: with first 5 and winner 7, alliance 7 isn't first and the first didn't
    // win, so it has won; for alliance 5 they differ, so it has lost.
    const bool isFirst = ownAllianceId == first, hasWon = isFirst == (winner == first);
    const HistorySide own{war, isFirst ? 1 : 2}, other{war, isFirst ? 2 : 1};
    const int32_t members = war["alliance_1_war_data"].Count();

    WorldWarHistoryData data;
    // The end is in milliseconds and `now` in seconds: an end of 90500 becomes 90, so at 100 the
    // war ended 10 seconds ago.
    data.TimeSinceBattle = now - static_cast<double>(war["warEndTimeMS"].ToLong() / 1000);
    data.IsDraw = winner == -1;
    data.GoodAllianceTitle = own["Name"].ToText();
    data.BadAllianceTitle = other["Name"].ToText();
    data.GoodAllianceCrest = own["Crest"].ToInt(1);
    data.BadAllianceCrest = other["Crest"].ToInt(2);
    data.GoodAllianceStars = war[hasWon ? "winnerScore" : "loserScore"].ToInt();
    data.BadAllianceStars = war[hasWon ? "loserScore" : "winnerScore"].ToInt();
    data.GoodAllianceMemberCount = data.BadAllianceMemberCount = members;
    data.GoodGloryDelta = own.GloryDelta(data.IsDraw, hasWon);
    data.BadGloryDelta = other.GloryDelta(data.IsDraw, !hasWon);
    data.GoodAllianceXP = own["XPEarned"].ToInt(-1);
    data.BadAllianceXP = other["XPEarned"].ToInt(-1);
    data.GoodAllianceLevel = own["Level"].ToInt(-1);
    data.BadAllianceLevel = other["Level"].ToInt(-1);
    return data;
}

}  // namespace

std::vector<WorldWarHistoryData> WorldWarHistoryData::GetManyFromServer(const JsonValue& list, int32_t ownAllianceId,
                                                                        double now) {
    std::vector<WorldWarHistoryData> wars;
    for (const JsonValue& text : list.Items()) {
        // JSON text is nested twice: each entry is the text of an object whose war_data is text
        // again.
        const JsonValue war = Util::JsonDeserialize(Util::JsonDeserialize(text.ToText())["war_data"].ToText());
        const auto* const missing =
            std::ranges::find_if(NEEDED_BY_HISTORY, [&war](const char* key) { return war[key].IsNull(); });
        if (missing == std::end(NEEDED_BY_HISTORY))
            wars.push_back(ReadWar(war, ownAllianceId, now));
        else
            DBG::Log("A past war has no {0}, and is left out", DBG::ERROR, DBG::Server, *missing);
    }
    std::ranges::stable_sort(wars, {}, &WorldWarHistoryData::TimeSinceBattle);
    return wars;
}

}  // namespace game
