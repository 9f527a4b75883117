/*
 * Loads, counts, stores and ranks what one player has achieved in one event round. The constructor
 * reads the saved row, picks the event definition for the starting age and language, and fills the
 * event data with both. Callers change that data and then call Save, which also assigns a
 * leaderboard group. XP, its time and the group are copied into columns, so ranks are computed in
 * SQL from what was last saved.
 */
#include "features/events/EventProgress.h"

#include <fmt/format.h>

#include <algorithm>
#include <iterator>

#include "features/Loot.h"
#include "features/Stock.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventLeaderboardConfig.h"

namespace gameserver {
namespace {

using game::EventRewardSource;

// Both indexes follow the order in which CountBetter compares players: more XP, then the earlier
// time, then the lower id. The second leaves out players without a group.
const Schema EVENTS_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS event_progress (
    player INTEGER NOT NULL REFERENCES players, round TEXT NOT NULL, data TEXT NOT NULL, xp INTEGER NOT NULL,
    xp_time INTEGER NOT NULL, team TEXT NOT NULL, PRIMARY KEY (player, round)) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS event_ranking ON event_progress (round, xp DESC, xp_time, player);
CREATE INDEX IF NOT EXISTS event_teams ON event_progress (team, xp DESC, xp_time, player) WHERE team <> '';
)"};

game::DateTime TimeForEvents(const EventRound& round, int64_t now) {
    // A late save is counted as if it came in the last millisecond of the active phase. Otherwise
    // its progress would fall into the summary, when the event is over.
    const bool isLateSave = now >= round.summary && round.CountsAt(now);
    return game::FromEpochMilliseconds(isLateSave ? round.summary - 1 : now);
}

}  // namespace

bool TakesPartInEvents(Call& call, int64_t player) {
    return ReadAge(call, player) >= Rules()["liveEvents"]["firstAge"].ToInt();
}

EventProgress::EventProgress(Call& call, int64_t player, const EventRound& round, int64_t time)
    : m_call(call),
      m_player(player),
      m_round(round),
      m_data(nullptr, [now = TimeForEvents(round, time)] { return now; }) {
    JsonValue record;
    auto rows = call.database.Query("SELECT data, xp, xp_time FROM event_progress WHERE player = ? AND round = ?",
                                    player, round.id);
    if (rows.Next()) {
        record = FromJson(rows.Text(0));
        m_savedXp = static_cast<int32_t>(rows.Number(1));
        m_xpTime = rows.Number(2);
    }
    // The starting age is kept from the first reading, so growing older during a round doesn't
    // change the player's goals and rewards.
    const int32_t startingAge = record["startingAge"].ToInt(ReadAge(call, player));
    const std::string language = ReadRecord(call.database, player, "language", "").ToText();
    // The definition depends on the saved record, which is why the data is created without a
    // config and gets it only now.
    m_definition = &EventDefinition::Of(round, startingAge, language);
    m_data.ReinitConfigs(m_definition->config);
    m_data.LoadData(record);
    m_data.EventId = round.id;
    m_data.StartingAge = startingAge;
    // The first reading stores a row at once, which fixes the starting age.
    if (record.IsNull()) Save();
}

void EventProgress::Save() {
    // The time moves only when the XP has changed, since it decides ties: a save without a gain
    // must not cost a rank.
    if (m_data.EventXp.amount != m_savedXp) m_xpTime = m_call.now;
    m_savedXp = m_data.EventXp.amount;
    for (const auto& reward : m_data.EarnedRewards)
        if (reward->EarnedTime == 0) reward->EarnedTime = m_call.now;
    // A group is assigned once and then stays.
    if (m_data.LeaderboardGroup.empty() && m_data.CanBeOnLeaderboards()) JoinGroup();
    m_call.database.Run("INSERT OR REPLACE INTO event_progress VALUES (?, ?, ?, ?, ?, ?)", m_player, m_round.id,
                        ToJson(m_data.GetSaveObject()), m_savedXp, m_xpTime, m_data.LeaderboardGroup);
}

// Groups fill up one after the other.
void EventProgress::JoinGroup() {
    const int64_t size = Config().leaderboardConfig->groupSize;
    auto rows = m_call.database.Query("SELECT count(*) FROM event_progress WHERE round = ? AND team <> ''", m_round.id);
    const int64_t members = rows.Next() ? rows.Number(0) : 0;
    // With groups of 50, the members 0 to 49 before this one lead to group 1, and the 50th opens
    // group 2. The player isn't counted yet, as their own row has no group. A size below 1 puts
    // everybody into group 1 and avoids a division by zero.
    m_data.LeaderboardGroup = fmt::format("{}_{}", m_round.id, size < 1 ? 1 : members / size + 1);
}

// --- ranks

int64_t EventProgress::CountBetter(const std::string& group) const {
    // An empty group means the whole round. As the player id settles the last ties, no two players
    // share a rank.
    auto rows = m_call.database.Query(
        "SELECT count(*) FROM event_progress WHERE round = ?1 AND (?2 = '' OR team = ?2) AND team <> '' AND "
        "(xp > ?3 OR (xp = ?3 AND (xp_time < ?4 OR (xp_time = ?4 AND player < ?5))))",
        m_round.id, group, m_savedXp, m_xpTime, m_player);
    return rows.Next() ? rows.Number(0) : 0;
}

int64_t EventProgress::GlobalRank() const {
    return m_data.CanBeOnLeaderboards() ? CountBetter("") + 1 : 0;
}

int64_t EventProgress::GroupRank() const {
    return m_data.CanBeOnLeaderboards() && !m_data.LeaderboardGroup.empty() ? CountBetter(m_data.LeaderboardGroup) + 1
                                                                            : 0;
}

void EventProgress::EarnBoardRewards() {
    // Before the claim time ranks can still change, so nothing is given out.
    if (m_call.now < m_round.claim || !Config().leaderboardConfig) return;
    const auto earn = [this](EventRewardSource board, int64_t rank) {
        const auto& brackets = Config().leaderboardConfig->GetBrackets(board);
        // Brackets are keyed by their lowest rank, so the one before the first greater key fits:
        // with 1, 2 and 11, rank 5 finds 11 and steps back to 2. Ranks beyond the last key get the
        // last bracket, and rank 0 gets nothing.
        const auto next = brackets.upper_bound(static_cast<int32_t>(rank));
        if (rank > 0 && next != brackets.begin())
            m_data.AddEarnedReward({.Source = board, .RewardSourceId = std::prev(next)->first});
    };
    // This relies on the order of the enum: board sources start at GLOBAL_LEADERBOARD, with no
    // other kind after them.
    const auto isOfBoard = [](const auto& reward) { return reward->Source >= EventRewardSource::GLOBAL_LEADERBOARD; };
    // One board reward is enough to show that the boards were already evaluated, so a second call
    // adds nothing.
    if (std::ranges::any_of(m_data.EarnedRewards, isOfBoard)) return;
    earn(EventRewardSource::GLOBAL_LEADERBOARD, GlobalRank());
    earn(EventRewardSource::GROUP_LEADERBOARD, GroupRank());
    if (std::ranges::any_of(m_data.EarnedRewards, isOfBoard)) Save();
}

}  // namespace gameserver
