/*
 * Answers who the player is, hands out ids for new objects and keeps the times that belong to the
 * player's game. The age is an attribute, while the tutorial flag, the id counter and the times
 * are stats that are read through GetTotalStat. A start time of 0 means that none is set, and
 * GetTotalTimePlayed then sets one. The leaderboard record gathers such values in one JSON map.
 */
#include "app/Main.h"
#include "app/simulation/MainLoops.h"
#include "app/simulation/MainSimulation.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/DataVersion.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilEncoding.h"
#include "core/text/TextNumbers.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"

// The player's identity and start time.
namespace game {

int32_t ClientModel::GetAge() const {
    // A missing or unreadable attribute counts as age 1.
    return ParseNumber<int32_t>(attribs.Get(ATTRIB_AGE)).value_or(1);
}

bool ClientModel::IsInFTUE() const {
    return GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) == 0;
}

bool ClientModel::HasName() const {
    return !m_id.name.empty() && m_id.name != Player::DEFAULT_PLAYER_NAME;
}

std::string ClientModel::GetShownName() const {
    return HasName() ? m_id.name : MiscMessageMgr::GetWithLoc("player_unnamed");
}

// Starts at the counter and moves it just past the id it returns. With the counter at 5 and ids 5
// and 6 in use, it returns 7 and adds 7 - 5 + 1 = 3, which makes 8 the next candidate.
int32_t ClientModel::GetNewUniqueId() {
    const int32_t next = GetTotalStat(TagEnum::unique_id_counter);
    int32_t uniqueId = next;
    while (uniqueId < INT32_MAX - 1 && Main::GetObjectByUniqueId(uniqueId)) ++uniqueId;  // skips ids that are in use
    SimAdd(TagEnum::unique_id_counter, uniqueId - next + 1);
    return uniqueId;
}

void ClientModel::ResetUniqueIdCounter() {
    m_stats.Set(TagEnum::unique_id_counter, 0);
}

double ClientModel::GetInitialStartTime() const {
    return GetTotalStat(TagEnum::initial_start_time);
}

void ClientModel::SetInitialStartTime(double time) {
    m_stats.Set(TagEnum::initial_start_time, engine::RoundTowardZero(time));
}

void ClientModel::InitStartTime() {
    SetInitialStartTime(Main::getTime());
    ResetWarpTime();
}

double ClientModel::GetTotalTimePlayed() {
    // Without this, a start time of 0 would make the whole clock value count as time played.
    if (GetInitialStartTime() == 0) SetInitialStartTime(Main::getTime());
    return Main::getTime() - GetInitialStartTime();
}

double ClientModel::GetTimeWarpTime() const {
    return GetTotalStat(TagEnum::time_warp_time);
}

void ClientModel::UpdateTimeWarpTime(double seconds) {
    m_stats.Update(TagEnum::time_warp_time, engine::RoundTowardZero(seconds));
}

void ClientModel::ResetWarpTime() {
    m_stats.Set(TagEnum::time_warp_time, 0);
}

// The server adds the league and the alliance.
JsonValue ClientModel::GenerateLeaderboardData() const {
    constexpr int32_t RECORD_VERSION = 2;
    // There may be no status model, in which case the record reports 0 trophies.
    const PlayerStatusModel* status = Main::psm();
    return JsonValue::MakeMap(
        {{"v", RECORD_VERSION},
         {"id", JsonValue::MakeMap({{"id", id()}, {"name", Util::Base64Encode(GetPlayerName())}})},
         {"xp", GetTotalStat(TagEnum::XP)},
         {"purchased_crowns", GetTotalStat(TagEnum::GEMS_purchased)},
         {"age", GetAge()},
         {"nation", Tag::GetStringFromTag(m_nation)},
         {"trophies", status ? engine::RoundTowardZero(status->rating) : 0},
         {"leagueId", 0},
         {"leagueDivision", 0},
         {"allianceName", ""},
         {"allianceCrest", 0},
         {"BV", DataVersion::VersionMinor()}});
}

}  // namespace game
