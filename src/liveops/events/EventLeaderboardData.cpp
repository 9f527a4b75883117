/*
 * Turns the server's leaderboard records into rows and makes sure that the home player is on the
 * board. Records are read in the order they come; if none has the player's id, a row is built from
 * the local player model and put at the end. The player model must exist before a board is read.
 */
#include "liveops/events/EventLeaderboardData.h"

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"

namespace game {

EventLeaderboardData EventLeaderboardData::GetByServer(const JsonValue& record) {
    const JsonValue& player = record["gameData"];
    const std::string* nation = player["nation"].AsText();
    return {.userId = record["userID"].ToInt(),
            .eventXP = record["eventXP"].ToInt(),
            .rank = record["rank"].ToInt(),
            .name = player["name"].IsText() ? *player["name"].AsText() : std::string(),
            .age = player["level"].ToInt(),
            .nation = nation ? Tag::GetTagFromString(*nation) : TagEnum::NULL_TAG};
}

EventLeaderboardData EventLeaderboardData::OfPlayer(int32_t rank) {
    const PlayerModel& player = *Main::pm();
    return {.userId = player.id(),
            .eventXP = player.GetEventXP(),
            .rank = rank,
            .name = player.GetPlayerID().name,
            .age = player.GetAge(),
            .nation = player.GetNation()};
}

EventLeaderboardData::Board EventLeaderboardData::GetLeaderboardData(const JsonValue& records) {
    Board board;
    for (const JsonValue& record : records.Items()) {
        const EventLeaderboardData& row = board.rows.emplace_back(GetByServer(record));
        if (row.userId != Main::pm()->id()) continue;
        board.rank = row.rank;
        // The row was just appended, so its index is the size less one.
        board.position = static_cast<int32_t>(board.rows.size()) - 1;
    }
    if (board.rank != -1) return board;
    board.rank = 1;  // of an empty board
    // The player shares the rank of the last row, or comes one after it if that row has more XP.
    // Behind rank 50 with 300 XP, a player with 200 XP gets 51 and one with 300 gets 50.
    if (!board.rows.empty())
        board.rank = board.rows.back().rank + (board.rows.back().eventXP > Main::pm()->GetEventXP());
    board.rows.push_back(OfPlayer(board.rank));
    return board;
}

}  // namespace game
