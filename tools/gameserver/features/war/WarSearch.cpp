/*
 * Keeps the alliances' searches for a war in a table and turns pairs of them into wars.
 * StartSearch stores a leader's search and at once calls PairSearches, while SearchForRivals
 * stores one for an alliance without a real leader and leaves the pairing to a later call.
 * PairSearches goes from the oldest search to the newest: FindOpponent takes another search of the
 * same size or, after a wait, a side made up of rivals. BeginWar then writes the war, its sides
 * and their territories, and deletes the searches. Players' preferences decide who may be in a
 * search, and opting out or leaving the alliance ends a search that includes the player.
 */
#include "features/war/WarSearch.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "Log.h"
#include "core/io/UtilEncoding.h"
#include "features/Loot.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/alliances/Alliances.h"
#include "features/alliances/Laws.h"
#include "features/attacks/Rivals.h"
#include "features/war/WarCities.h"
#include "features/war/WarRules.h"
#include "server/requests/ServerWarStatus.h"
#include "social/war/WorldWarMgr.h"

namespace gameserver {
namespace {

namespace WarStatus = game::WarStatus;

// The primary key allows one search for an alliance, so both functions that begin one first check
// that there is none. The time is in seconds.
const Schema WAR_SEARCH_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS war_searches (
    alliance INTEGER PRIMARY KEY, size INTEGER NOT NULL, players TEXT NOT NULL, since INTEGER NOT NULL);
)"};

// Without players it means that nobody was found, which is how GatherRivals reports failure.
// Rivals have no search of their own, so their `since` stays 0.
struct Searcher {
    int64_t alliance = -1, since = 0;
    std::vector<int64_t> players;
};

std::vector<int64_t> ReadPlayerIds(const JsonValue& list) {
    // The set drops duplicates, so the number of ids is the number of different players. A
    // repeated id can't help a list to reach an allowed size.
    std::set<int64_t> ids;
    for (const JsonValue& id : list.Items()) ids.insert(id.ToLong(-1));
    return {ids.begin(), ids.end()};
}

std::vector<Searcher> ReadAllSearchers(Database& database) {
    // All rows are read before any pairing, because BeginWar deletes from this table. Searches of
    // the same second go by the alliance's number, which keeps the order fixed.
    std::vector<Searcher> searchers;
    auto rows = database.Query("SELECT alliance, since, players FROM war_searches ORDER BY since, alliance");
    while (rows.Next()) searchers.push_back({rows.Number(0), rows.Number(1), ReadPlayerIds(FromJson(rows.Text(2)))});
    return searchers;
}

void BeginSearch(Call& call, int64_t alliance, const std::vector<int64_t>& players) {
    JsonValue ids = JsonValue::MakeList();
    for (const int64_t player : players) ids.Append(player);
    call.database.Run("INSERT INTO war_searches VALUES (?, ?, ?, ?)", alliance, players.size(), ToJson(ids),
                      call.Seconds());
}

void EndSearch(Database& database, int64_t alliance) {
    // Without a search this deletes nothing. BeginWar relies on that for the alliance that gives
    // rivals its name.
    database.Run("DELETE FROM war_searches WHERE alliance = ?", alliance);
}

// --- a war begins

// Beating a more glorious alliance is worth more.
JsonValue DescribeSide(Call& call, int64_t alliance, int64_t enemy) {
    const JsonValue own = DescribeAlliance(call, alliance), other = DescribeAlliance(call, enemy);
    const WarRules& rules = WarRules::Get();
    // The division drops the remainder, so a difference smaller than one share changes nothing.
    const int64_t lead = (own["glory"].ToLong() - other["glory"].ToLong()) / Rules()["war"]["gloryShare"].ToLong(1);
    const auto delta = [&](const WarRules::Result& result, int64_t sign) {
        // With a glory of 20 and a lead of 15 shares, a win brings 20 - 15 = 5, raised to the
        // lower bound of 10, and a loss counts 20 + 15 = 35. For the weaker side the lead is -15,
        // and the two swap. The result's glory must not be negative, or the lower bound would
        // exceed the upper one, which std::clamp doesn't allow.
        return std::clamp(result.glory - sign * lead, result.glory / 2, result.glory * 2);
    };
    return JsonValue::MakeMap({{"Name", game::Util::Base64Decode(own["name64"].ToText())},
                               {"Crest", own["crest"]},
                               {"Level", own["level"]},
                               {"LawData", ListLaws(call.database, alliance)},
                               {"GloryDeltaWin", delta(rules.win, 1)},
                               {"GloryDeltaLoss", delta(rules.loss, -1)},
                               {"GloryDeltaDraw", rules.tie.glory}});
}

// The territories of an alliance lie on three continents, and are settled in turn.
std::string PositionOf(int side, int64_t place) {
    constexpr int64_t CONTINENTS_OF_SIDE = game::WorldWarConfig::CONTINENTS / 2;
    // The first number is the continent, counted from 0 across both sides, and the second the
    // territory on it, counted from 1. With three continents for a side, place 4 of side 1 is on
    // continent 3 + 4 % 3 = 4 as territory 4 / 3 + 1 = 2, so "4_2".
    return fmt::format("{}_{}", side * CONTINENTS_OF_SIDE + place % CONTINENTS_OF_SIDE, place / CONTINENTS_OF_SIDE + 1);
}

void SettleTerritories(Call& call, int64_t war, int side, const Searcher& searcher) {
    std::vector<JsonValue> bases;
    for (const int64_t player : searcher.players) bases.push_back(SurveyCity(call, player, searcher.alliance));
    const auto rankOf = [](const JsonValue& base) {
        return std::pair(base["defensive_level"].ToLong(), base["clan_member_user_id"].ToLong());
    };
    // The strongest defence gets place 0. Equal ones go by the higher player id, so the order
    // doesn't depend on that of the list.
    std::ranges::sort(bases, std::greater(), rankOf);
    for (int64_t place = 0; place < std::ssize(bases); ++place) {
        const JsonValue& base = bases[static_cast<size_t>(place)];
        // The table begins with the first age, hence the minus one. The loot is stored with the
        // base, which fixes it for this war even if the player reaches another age meanwhile.
        const JsonValue& loot = Rules()["warLootOfAge"][base["age"].ToInt(1) - 1];
        call.database.Run(
            "INSERT INTO war_bases (war, player, side, place, position, data, loot) VALUES (?, ?, ?, ?, ?, ?, ?)", war,
            base["clan_member_user_id"].ToLong(), side, place, PositionOf(side, place), ToJson(base), ToJson(loot));
    }
}

// They take some megabytes in each war, and players see only their alliance's newest one.
void ForgetCitiesOfOldWars(Database& database) {
    // A war keeps its cities while it isn't settled, or while it is the newest one of either side.
    // Both conditions must fail before they are cleared.
    database.Run(
        "UPDATE war_bases SET city = NULL WHERE city IS NOT NULL AND war IN (SELECT id FROM wars WHERE settled) AND "
        "war NOT IN (SELECT max(war) FROM war_sides GROUP BY alliance)");
}

void BeginWar(Call& call, const Searcher& first, const Searcher& second) {
    const game::WorldWarConfig& settings = WarRules::Get().settings;
    // The war's times follow from now: with a planning time of 100 seconds, a length of 200 and a
    // grace of 10, a war made at 1000 has its battle start at 1100, its last attack at 1290 and
    // its end at 1300.
    const int64_t battleStart = call.Seconds() + static_cast<int64_t>(settings.PlanningDayLength);
    const int64_t end = battleStart + static_cast<int64_t>(settings.WorldWarLength);
    // The first side's size is enough to choose the map, as FindOpponent and GatherRivals both
    // give a second side of the same size.
    const auto map = game::WorldWarMgr::GetMap(static_cast<int32_t>(first.players.size()));
    call.database.Run("INSERT INTO wars (map, battle_start, last_attack, ends) VALUES (?, ?, ?, ?)",
                      static_cast<int32_t>(map), battleStart, end - Rules()["war"]["graceSeconds"].ToLong(), end);
    // Has to be read before the inserts below, which add rows of their own.
    const int64_t war = call.database.LastId();
    // The first searcher becomes side 0. The number goes up only after the side's row and
    // territories have been written with it.
    for (int side = 0; const Searcher* searcher : {&first, &second}) {
        const int64_t enemy = searcher == &first ? second.alliance : first.alliance;
        call.database.Run("INSERT INTO war_sides (war, side, alliance, data) VALUES (?, ?, ?, ?)", war, side,
                          searcher->alliance, ToJson(DescribeSide(call, searcher->alliance, enemy)));
        SettleTerritories(call, war, side++, *searcher);
        EndSearch(call.database, searcher->alliance);
    }
    // Comes after the new sides are stored, so that this war already counts as the newest of both
    // alliances and their former ones can be cleared.
    ForgetCitiesOfOldWars(call.database);
}

// --- rivals, for those who search alone

// Chooses rivals whose age is nearest to the searchers'. They may fight in several wars at once, and come from several
// alliances. One without real members gives its name, because these would see this war in place of their own.
Searcher GatherRivals(Call& call, const Searcher& searcher) {
    EnsureAlliances(call);
    int64_t ages = 0;
    for (const int64_t player : searcher.players) ages += ReadAge(call, player);
    // The average is rounded down: ages 5, 6 and 8 give 19 / 3 = 6. There must be at least one
    // player, or this would divide by zero.
    const int64_t age = ages / std::ssize(searcher.players);
    Searcher rivals;
    auto rows = call.database.Query(
        "SELECT player, alliance, EXISTS (SELECT 1 FROM players AS member WHERE member.alliance = players.alliance AND "
        "member.id NOT IN (SELECT player FROM rivals)) FROM rivals JOIN players ON players.id = player "
        "WHERE alliance <> -1 AND alliance <> ? AND age >= ? ORDER BY abs(age - ?), player",
        searcher.alliance, Rules()["war"]["firstAge"].ToLong(), age);
    while (rows.Next()) {
        // The loop goes on when there are enough players, because the alliance that gives its name
        // may stand further down. None of its own members has to be among those chosen.
        if (rivals.players.size() < searcher.players.size()) rivals.players.push_back(rows.Number(0));
        if (rivals.alliance == -1 && !rows.Number(2)) rivals.alliance = rows.Number(1);
    }
    // A side that is too small or has no name is given up whole. The search then stays in the
    // table and is tried again later.
    if (rivals.alliance == -1 || rivals.players.size() < searcher.players.size()) return {};
    return rivals;
}

// Whether a leader who was here today could still start a war of this size.
bool MayOthersSearch(Call& call, const Searcher& searcher) {
    // Alliances that are searching already are left out, since FindOpponent compares those
    // directly. `last_sync` is compared in milliseconds, but the end of a war in seconds.
    auto leaders = call.database.Query(
        "SELECT players.id FROM players JOIN alliance_standing ON player = players.id "
        "WHERE rank >= ? AND last_sync > ? AND alliance NOT IN (-1, ?) AND "
        "(SELECT count(*) FROM players AS member WHERE member.alliance = players.alliance) >= ? AND "
        "alliance NOT IN (SELECT alliance FROM war_searches) AND "
        "alliance NOT IN (SELECT alliance FROM war_sides JOIN wars ON wars.id = war WHERE ends > ?)",
        static_cast<int32_t>(AllianceRank::COLEADER), call.now - DAY_SECONDS * 1000, searcher.alliance,
        searcher.players.size(), call.Seconds());
    // This can't be part of the query, as the answer for a player without a stored choice depends
    // on the command post.
    while (leaders.Next())
        if (TakesPartInWars(call, leaders.Number(0))) return true;
    return false;
}

bool IsTimeForRivals(Call& call, const Searcher& searcher) {
    const JsonValue& rules = Rules()["war"];
    const int64_t waited = call.Seconds() - searcher.since;
    // With waits of 60 and 600 seconds, nothing happens before 60. From then on rivals come if no
    // other leader could still search, and from 600 in any case. The costly check runs only
    // between the two.
    return waited >= rules["rivalsAfter"].ToLong() &&
           (waited >= rules["rivalsAfterOthers"].ToLong() || !MayOthersSearch(call, searcher));
}

// Real alliances first, of the same size and in the order of their searches.
void FindOpponent(Call& call, const Searcher& first, std::vector<Searcher>& others) {
    const auto other =
        std::ranges::find_if(others, [&](const Searcher& next) { return next.players.size() == first.players.size(); });
    if (other != others.end()) {
        BeginWar(call, first, *other);
        // BeginWar has deleted this search from the table, so it must leave the list too, or
        // PairSearches would use it for a second war. It is erased last because `other` is in use
        // until then.
        others.erase(other);
    } else if (IsTimeForRivals(call, first)) {
        if (const Searcher rivals = GatherRivals(call, first); !rivals.players.empty()) BeginWar(call, first, rivals);
    }
}

bool IsAtWar(Call& call, int64_t player) {
    // A war counts from its planning on, as only its end is compared. Rivals aren't asked about
    // this when they are gathered, since they may be in several wars.
    return call.database
        .Query("SELECT 1 FROM war_bases JOIN wars ON wars.id = war WHERE player = ? AND ends > ?", player,
               call.Seconds())
        .Next();
}

bool HasRealLeader(Database& database, int64_t alliance) {
    return database
        .Query(
            "SELECT 1 FROM players JOIN alliance_standing ON player = id "
            "WHERE alliance = ? AND rank >= ? AND id NOT IN (SELECT player FROM rivals)",
            alliance, static_cast<int32_t>(AllianceRank::COLEADER))
        .Next();
}

// Whether real members of the alliance are at war, or still have to see how their last one ended.
bool HasJustFought(Call& call, int64_t alliance) {
    // The rest is added to the war's end: with 3600 seconds, a war that ended half an hour ago
    // still counts. Bases are joined by side, so real players of the enemy don't matter, and a war
    // in which only rivals fought under this alliance's name doesn't either.
    return call.database
        .Query(
            "SELECT 1 FROM war_sides JOIN wars ON wars.id = war_sides.war "
            "JOIN war_bases ON war_bases.war = wars.id AND war_bases.side = war_sides.side "
            "WHERE alliance = ? AND ends > ? AND player NOT IN (SELECT player FROM rivals)",
            alliance, call.Seconds() - Rules()["war"]["rivalsRest"].ToLong())
        .Next();
}

// A leader's choice of a member, which the next search begins with.
Reply SetWarStatus(Call& call) {
    if (auto refusal = RefuseStranger(call, AllianceRank::COLEADER)) return *refusal;
    const int64_t member = call.body["member_id"].ToLong(-1);
    // The leader's rank holds for the alliance in the path, so the member has to belong to that
    // same one.
    if (MembershipOf(call.database, member).alliance != call.Part(0))
        return {Status::NOT_IN_ALLIANCE, {}, "no member", false};
    SetRecord(call.database, member, "warStatus", "", call.body["war_status"].ToBool());
    return {};
}

void AddWarToMember(Call& call, int64_t player, JsonValue& member) {
    member.Set("warPreference", TakesPartInWars(call, player));
    // A member for whom no leader has chosen yet counts as chosen.
    member.Set("warStatus", ReadRecord(call.database, player, "warStatus", "").ToBool(true));
    auto rows = call.database.Query(
        "SELECT ends FROM war_bases JOIN wars ON wars.id = war WHERE player = ? ORDER BY war DESC LIMIT 1", player);
    // The end is stored in seconds and sent in milliseconds. A player who was in no war gets no
    // such field.
    if (rows.Next()) member.Set("warEndTime", rows.Number(0) * 1000);
}

void AddPreference(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    if (MembershipOf(call.database, player).IsIn()) data.Set("warPreference", TakesPartInWars(call, player));
}

// A search goes on only with all whom the leader has chosen.
void EndSearchWith(Call& call, int64_t player, int64_t alliance) {
    // Serves both leaving the alliance and opting out. A player who isn't in the list leaves the
    // search as it is.
    const JsonValue chosen = ReadSearchers(call.database, alliance);
    if (std::ranges::count(chosen.Items(), JsonValue(player)) > 0) EndSearch(call.database, alliance);
}

Reply SetWarPreference(Call& call) {
    if (auto refusal = RefuseStranger(call)) return *refusal;
    if (call.body["member_id"].ToLong(-1) != call.player) return Reply::Decline("only for oneself");
    const bool takesPart = call.body["war_preference"].ToBool();
    SetRecord(call.database, call.player, "warPreference", "", takesPart);
    // Opting in doesn't touch a running search, because its list of players is fixed when it
    // begins.
    if (!takesPart) EndSearchWith(call, call.player, call.Part(0));
    return {};
}

const LeaveHooks WAR_SEARCH_LEAVE_HOOKS = {EndSearchWith};
const SyncParts WAR_PREFERENCE_PARTS = {AddPreference};
const MemberParts WAR_MEMBER_PARTS = {AddWarToMember};
const RouteTable WAR_SEARCH_ROUTES = {
    {"POST", "alliance/{}/warStatus", SetWarStatus, Effect::Deferrable},
    {"POST", "alliance/{}/warPreference", SetWarPreference, Effect::Deferrable},
};

}  // namespace

// Players who haven't chosen yet take part if they have a command post.
bool TakesPartInWars(Call& call, int64_t player) {
    const JsonValue preference = ReadRecord(call.database, player, "warPreference", "");
    // A stored choice comes first, even if it is a yes without a command post. Rivals need no
    // post.
    return preference.IsNull() ? IsRival(call.database, player) || ReadLevelOfKind(call, player, "command_post") > 0
                               : preference.ToBool();
}

JsonValue ReadSearchers(Database& database, int64_t alliance) {
    auto rows = database.Query("SELECT players FROM war_searches WHERE alliance = ?", alliance);
    // Null means that the alliance isn't searching, and callers test for just that.
    return rows.Next() ? FromJson(rows.Text(0)) : JsonValue();
}

int32_t StartSearch(Call& call) {
    const Membership caller = MembershipOf(call.database, call.player);
    const std::vector<int64_t> players = ReadPlayerIds(call.body["participantIds"]);
    const auto& sizes = WarRules::Get().settings.worldWarCombatants;
    // This is true for an empty list as well, so such a list has to be stopped by the check of the
    // sizes below.
    const bool isMine = std::ranges::all_of(
        players, [&](int64_t player) { return MembershipOf(call.database, player).alliance == caller.alliance; });
    if (!caller.IsIn() || caller.rank < AllianceRank::COLEADER || !isMine ||
        std::ranges::count(sizes, static_cast<int32_t>(players.size())) == 0 ||
        FindRunningWarOf(call, caller.alliance) || !ReadSearchers(call.database, caller.alliance).IsNull())
        return WarStatus::DECLINED;
    // Players are checked one by one besides the alliance, since someone may have joined while a
    // war for a former alliance is still running.
    const auto isFree = [&](int64_t player) { return TakesPartInWars(call, player) && !IsAtWar(call, player); };
    if (!std::ranges::all_of(players, isFree)) return WarStatus::OPTED_OUT;
    BeginSearch(call, caller.alliance, players);
    // The war may begin within this same request. DONE tells only that the search was accepted,
    // not that an opponent was found.
    PairSearches(call);
    return WarStatus::DONE;
}

int32_t CancelSearch(Call& call) {
    const Membership caller = MembershipOf(call.database, call.player);
    // Once a war has begun its search is gone, so it can't be cancelled here any more.
    if (caller.rank < AllianceRank::COLEADER || ReadSearchers(call.database, caller.alliance).IsNull())
        return WarStatus::DECLINED;
    EndSearch(call.database, caller.alliance);
    return WarStatus::DONE;
}

void SearchForRivals(Call& call) {
    const int64_t alliance = MembershipOf(call.database, call.player).alliance;
    if (alliance == -1 || !ReadSearchers(call.database, alliance).IsNull() || HasRealLeader(call.database, alliance) ||
        !TakesPartInWars(call, call.player) || HasJustFought(call, alliance))
        return;
    EnsureAlliances(call);  // a rival who changed the alliance later could fight on both sides
    std::vector<int64_t> members = MembersOf(call.database, alliance);
    const auto isReal = [&call](int64_t player) { return !IsRival(call.database, player); };
    // Real players must be willing and free. Rivals only need the age, as they may fight in
    // several wars at once.
    std::erase_if(members, [&](int64_t player) {
        return isReal(player) ? !TakesPartInWars(call, player) || IsAtWar(call, player)
                              : ReadAge(call, player) < Rules()["war"]["firstAge"].ToLong();
    });
    // Moves the real players to the front and returns the rest, so the difference is the number of
    // real ones. Their place in front matters for the cut below.
    const auto fighters = members.size() - std::ranges::stable_partition(members, isReal).size();
    size_t size = 0;  // the smallest with room for all players, or else the largest that can be filled
    // Needs the sizes in ascending order. With 10, 15 and 20, 12 real players among 22 members get
    // 15, but among 14 members only 10, which leaves two of them out. With 8 members, or no real
    // player, the size stays 0 and no search begins.
    for (const int32_t allowed : WarRules::Get().settings.worldWarCombatants)
        if (size < fighters && static_cast<size_t>(allowed) <= members.size()) size = static_cast<size_t>(allowed);
    // Cuts from the end, so rivals drop out before any real player does.
    members.resize(size);
    if (size > 0) BeginSearch(call, alliance, members);
}

// A search that fails ends, as it would fail again at the next request of any player.
void PairSearches(Call& call) {
    std::vector<Searcher> searchers = ReadAllSearchers(call.database);
    while (!searchers.empty()) {
        // Moved out before the erase, which would otherwise destroy it. As one search leaves the
        // list in each round, the loop ends, and those without an opponent keep their row for the
        // next call.
        const Searcher first = std::move(searchers.front());
        searchers.erase(searchers.begin());
        const std::string error = call.database.Try([&] { FindOpponent(call, first, searchers); });
        if (error.empty()) continue;
        Log(fmt::format("The war of alliance {} can't begin: {}", first.alliance, error));
        EndSearch(call.database, first.alliance);
    }
}

}  // namespace gameserver
