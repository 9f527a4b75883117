/*
 * Turns the server's reply about a war into the shared WorldWarMgrState. LoadWorldWarData reads
 * the war's state first, lets LoadWar fill in the participants and the totals of both sides, and
 * last hands the states before and after to BeginDay, which reacts to the change. LoadWar has to
 * settle which numbered alliance is the player's own before it reads anything that belongs to one
 * side. AskForMembers works from the participants already loaded, and fills in their ranks when
 * the answers arrive.
 */
#include <algorithm>
#include <functional>
#include <ranges>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/SpyReportUtils.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerAlliances.h"
#include "social/war/WorldWarMgrState.h"
#include "social/war/windows/WinMgrWar.h"
#include "ui/manager/WinMgrModes.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Reads the server's data of a war, and applies what changes with a new day.
namespace game {
namespace {

// Two names lead to BATTLE_DAY, so the grace period can't be told from the state alone:
// LoadWorldWarData keeps it in m_inGracePeriod.
constexpr std::pair<std::string_view, WorldWarState> WAR_STATES[] = {
    {"NOT_IN_ALLIANCE", WorldWarState::NOT_IN_ALLIANCE},
    {"WAR_STATE_NONE", WorldWarState::IDLE},
    {"WAR_STATE_LOOKING_FOR_OPPONENT", WorldWarState::SEARCHING},
    {"WAR_STATE_PLANNING", WorldWarState::PLANNING_DAY},
    {"WAR_STATE_AT_WAR", WorldWarState::BATTLE_DAY},
    {"WAR_STATE_GRACE_PERIOD", WorldWarState::BATTLE_DAY},
    {"WAR_STATE_COMPLETE", WorldWarState::RESULTS}};

// The server numbers the alliances; the player's own may be either.
struct WarReply {
    // Only references are held, so the reply has to outlive this struct. As own is 1 or 2, 3 - own
    // is the other alliance.
    const JsonValue &reply, &war;
    int32_t own = 1;

    // The participants are either at the top of the reply or inside the war's data.
    const JsonValue& ParticipantsOf(int32_t alliance) const {
        const std::string key = "alliance_" + std::to_string(alliance) + "_war_data";
        return reply.Has(key) ? reply[key] : war[key];
    }
    // With own at 2, the key AvgDmg reads alliance2AvgDmg for the good side and alliance1AvgDmg
    // for the bad one.
    const JsonValue& Of(bool good, std::string_view key) const {
        return war["alliance" + std::to_string(good ? own : 3 - own) + std::string(key)];
    }
};

template <class T>
void TakeFromWar(const JsonValue& value, T& field) {
    // Null keeps the field's earlier value, whereas a value that doesn't convert to T resets the
    // field to T().
    if (!value.IsNull()) field = value.To<T>().value_or(T());
}

void SortByRank(WorldWarMgr::Dots& guys) {
    // Highest level first. The id decides between equal levels, as this sort doesn't keep their
    // order by itself.
    std::ranges::sort(guys, std::greater(),
                      [](const WorldWarDot& dot) { return std::pair(dot->defensiveLevel, dot->Player().id); });
}

// A participant keeps the place in the list; later ones come last.
void LoadParticipants(const JsonValue& records, WorldWarSide& side) {
    WorldWarMgrState& war = WorldWarMgr::State();
    const bool isFirstLoad = side.guys.empty();
    for (const JsonValue& record : records.Items()) {
        // A known participant is updated in place, so m_myDotData and other holders of the same
        // object see the new values.
        if (WorldWarDotData* known = WorldWarMgr::GetDot(record["clan_member_user_id"].ToInt(-1))) {
            known->LoadObject(record);
            continue;
        }
        const auto dot = std::make_shared<WorldWarDotData>();
        dot->LoadObject(record);
        dot->clanMember.defensiveRating = dot->defensiveLevel;
        side.guys.push_back(dot);
        if (dot->IsPlayer()) war.m_myDotData = dot;
    }
    // Ranks are places in this list, so sorting again after a later load could change them in the
    // middle of a war.
    if (isFirstLoad) SortByRank(side.guys);
}

void LoadSide(const WarReply& reply, bool good) {
    WorldWarSide& side = WorldWarMgr::Side(good);
    TakeFromWar(reply.Of(good, "AvgDmg"), side.averageDamage);
    TakeFromWar(reply.Of(good, "TotalAttackTime"), side.totalAttackTime);
    if (const JsonValue& laws = reply.Of(good, "LawData"); laws.IsList())
        side.laws = AllianceResearchModel::GetManyFromServer(laws);
}

// Older servers sent one number for both alliances' victory, and one for their defeat.
void LoadGlory(const WarReply& reply) {
    WorldWarMgrState& war = WorldWarMgr::State();
    // With own at 2 and no alliance2GloryDeltaWin in the reply, the victory's number comes from
    // alliance1GloryDelta: in that old form the digit stands for the outcome, not for the
    // alliance.
    const auto take = [&](std::string_view key, const char* legacyKey, int32_t& delta) {
        const JsonValue& own = reply.Of(true, key);
        TakeFromWar(own.IsNull() ? reply.war[legacyKey] : own, delta);
        if (own.IsNull() && reply.war.Has(legacyKey)) war.isLegacyGlory = true;
    };
    take("GloryDeltaWin", "alliance1GloryDelta", war.gloryDeltaWin);
    take("GloryDeltaLoss", "alliance2GloryDelta", war.gloryDeltaLose);
    TakeFromWar(reply.Of(true, "GloryDeltaDraw"), war.gloryDeltaDraw);
}

void LoadWar(WarReply reply) {
    WorldWarMgrState& war = WorldWarMgr::State();
    // A different id means that the state still describes another war. The reset comes before the
    // reads below, or it could undo them.
    if (const int32_t id = reply.war["warId"].ToInt(-1); id != war.m_warID) {
        WorldWarMgr::ResetData();
        war.m_warID = id;
    }
    TakeFromWar(reply.war["currentDataFrame"], war.m_dataFrame);
    if (const int32_t map = reply.war["mapId"].ToInt(-1); map >= 0 && map < static_cast<int32_t>(WorldWarMap::NONE))
        war.m_map = static_cast<WorldWarMap>(map);
    // ParticipantsOf doesn't depend on own, so it can be used to find it. Someone who belongs to
    // neither alliance gets 2, and sees the second one as the good side.
    const bool isFirst = reply.ParticipantsOf(1)[0]["clan_member_alliance_id"].ToInt(-1) == Main::pm()->GetClanId2();
    reply.own = isFirst ? 1 : 2;
    const bool isNewWar = war.good.guys.empty();
    LoadParticipants(reply.ParticipantsOf(reply.own), war.good);
    LoadParticipants(reply.ParticipantsOf(3 - reply.own), war.bad);
    if (isNewWar) WinMgr::RebuildWorldWarMap();

    // The server counts in milliseconds, the state in seconds: 90000 becomes 90.
    if (reply.war.Has("warStartTimeMS")) war.startTime = reply.war["warStartTimeMS"].ToDouble() / 1000;
    if (reply.war.Has("warEndTimeMS")) war.warEndTime = reply.war["warEndTimeMS"].ToDouble() / 1000;
    TakeFromWar(reply.war["winnerAllianceId"], war.winner);
    LoadSide(reply, true);
    LoadSide(reply, false);
    LoadGlory(reply);
    TakeFromWar(reply.Of(true, "XP40PercentStarsBonusAwarded"), war.experience.hasFortyPercent);
    TakeFromWar(reply.Of(true, "XP60PercentStarsBonusAwarded"), war.experience.hasSixtyPercent);
    TakeFromWar(reply.Of(true, "XPEarned"), war.earnedXP);
    TakeFromWar(reply.war["bonusXPActive"], war.bonusXPActive);
}

// --- a new day

// The server has ended the war's coalitions. Left in the player's model, they would return to the embassy after the
// next battle.
void LeaveCoalitionsOfWar() {
    Main::pm()->sm.LoadCoalitionData(JsonValue::MakeMap({{"activeCoalitions", JsonValue::MakeMap()}}));
    if (!Main::IsAtPeacefulHome()) return;
    const auto embassy = TagQuery::First(TagEnum::embassy);
    if (!embassy) return;
    embassy->ClearCoalitions();
    Main::UpdateEntity(*embassy);
}

void BeginDay(WorldWarState before, WorldWarState now) {
    // A reload within the same day ends here, so the steps below run once per change.
    if (before == now) return;
    const bool battleBegins = before == WorldWarState::PLANNING_DAY && now == WorldWarState::BATTLE_DAY;
    if (now == WorldWarState::PLANNING_DAY || battleBegins) SpyReportUtils::ShouldRequestNewSpyData = true;
    // Observers had no part in the war, so their coalitions stay.
    const bool hasFought =
        before == WorldWarState::BATTLE_DAY && now == WorldWarState::RESULTS && !WorldWarMgr::IsObserver();
    if (hasFought) LeaveCoalitionsOfWar();
    if ((battleBegins || hasFought) && WinMgr::IsSpyWinActive()) WinMgr::HideSpyWin(true);
}

}  // namespace

std::optional<WorldWarState> WorldWarLoads::ReadState(std::string_view name) {
    const auto* known = std::ranges::find(WAR_STATES, name, &std::pair<std::string_view, WorldWarState>::first);
    return known == std::end(WAR_STATES) ? std::nullopt : std::optional(known->second);
}

bool WorldWarMgr::LoadWorldWarData(const JsonValue& reply) {
    const JsonValue& data = reply["war_data"];
    if (!data.IsMap()) {
        DBG::Log("WAR DATA IS NULL, WORLD WAR DID NOT LOAD", DBG::SEVERE, DBG::World);
        return false;
    }
    if (reply.Has("axp_enabled")) GlobalVars::WorldWarAXPEnabled = reply["axp_enabled"].ToBool();
    WorldWarMgrState& war = State();
    const WorldWarState before = war.m_state;
    const std::string name = data["warState"].ToText();
    // An unknown name keeps the state as it was.
    war.m_state = WorldWarLoads::ReadState(name).value_or(before);
    war.m_inGracePeriod = name == "WAR_STATE_GRACE_PERIOD";
    if (war.m_state == WorldWarState::SEARCHING) {
        // Emptied first, or repeated loads during the search would add the same ids again.
        war.warParticipants.clear();
        for (const JsonValue& id : data["good_guys"].Items()) war.warParticipants.push_back(id.ToInt(-1));
    }
    war.ResetTotals();
    try {
        if (war.HasWar()) LoadWar({reply, data});
    } catch (const std::exception& error) {
        DBG::Log("The war's data can't be read: {0}", DBG::SEVERE, DBG::World, error.what());
        return false;
    }
    BeginDay(before, war.m_state);
    return true;
}

// One alliance is enough to go on with. When the other one comes later, the windows show it then.
void WorldWarLoads::AskForMembers(const LoadPtr& load) {
    for (const bool good : {true, false}) {
        WorldWarSide& side = WorldWarMgr::Side(good);
        const int32_t alliance = side.guys.empty() ? -1 : side.guys.back()->clanMember.allianceId;
        ServerHVMREST::GetAllianceMembers(
            alliance, [load, good, warId = WorldWarMgr::GetWarID()](const Alliance* found) {
                // The answer may arrive after another war was loaded, and must not be written into
                // that one.
                if (WorldWarMgr::GetWarID() != warId) return End(load);
                WorldWarSide& side = WorldWarMgr::Side(good);
                side.alliance = found ? std::optional(*found) : std::nullopt;
                for (const ClanMember& member : found ? found->members : std::vector<ClanMember>())
                    if (WorldWarDotData* dot = WorldWarMgr::GetDot(member.id.id)) dot->clanMember.rank = member.rank;
                // While this load is still the current one, the answer ends it. Otherwise the game
                // has gone on already, and just an open map needs the new ranks.
                if (WorldWarMgr::State().load == load) return End(load);
                if (WinMgr::IsWorldWarActive()) WinMgr::RefreshWorldWarMap();
            });
    }
}

}  // namespace game
