/*
 * Stores wars, their sides, bases and attacks, and turns the rows into the structs that the other
 * war features use. Nothing here changes a war: a phase is worked out from the stored times and
 * the given second, and a score from the attacks each time it is asked for. Reads that find
 * nothing return a default struct, which is false as a condition, so callers test the result
 * instead of catching an error. A score comes from ReadBases and ReadAttacks, whose lists go to
 * ScoreOf, which picks the best attack on each enemy base.
 */
#include "features/war/War.h"

#include <algorithm>
#include <tuple>

#include "features/war/WarRules.h"

namespace gameserver {
namespace {

// City: packed texts, as they stood when the battle day began. An attack without battle and record is a lock on a base,
// whose battle hasn't begun.
const Schema WAR_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS wars (
    id INTEGER PRIMARY KEY AUTOINCREMENT, map INTEGER NOT NULL, battle_start INTEGER NOT NULL,
    last_attack INTEGER NOT NULL, ends INTEGER NOT NULL, frozen INTEGER NOT NULL DEFAULT 0,
    settled INTEGER NOT NULL DEFAULT 0);
CREATE TABLE IF NOT EXISTS war_sides (
    war INTEGER NOT NULL REFERENCES wars, side INTEGER NOT NULL, alliance INTEGER NOT NULL, data TEXT NOT NULL,
    PRIMARY KEY (war, side)) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS war_sides_by_alliance ON war_sides (alliance);
CREATE TABLE IF NOT EXISTS war_bases (
    war INTEGER NOT NULL REFERENCES wars, player INTEGER NOT NULL REFERENCES players, side INTEGER NOT NULL,
    place INTEGER NOT NULL, position TEXT NOT NULL, data TEXT NOT NULL, loot TEXT NOT NULL,
    message TEXT NOT NULL DEFAULT '', xp INTEGER NOT NULL DEFAULT 0, beaten INTEGER NOT NULL DEFAULT 0,
    city TEXT, PRIMARY KEY (war, player));
CREATE TABLE IF NOT EXISTS war_attacks (
    id INTEGER PRIMARY KEY AUTOINCREMENT, war INTEGER NOT NULL REFERENCES wars, attacker INTEGER NOT NULL,
    defender INTEGER NOT NULL, since INTEGER NOT NULL, battle INTEGER, record TEXT);
CREATE INDEX IF NOT EXISTS war_attacks_by_war ON war_attacks (war);
CREATE INDEX IF NOT EXISTS war_attacks_by_battle ON war_attacks (battle);
)"};

// The columns are taken by number, in the order of ReadWar's query: the two alliances come last,
// after the columns of the war itself. Change both together.
War TakeWar(Database::Rows rows) {
    if (!rows.Next()) return {};
    return {.id = rows.Number(0),
            .map = static_cast<int32_t>(rows.Number(1)),
            .battleStart = rows.Number(2),
            .lastAttack = rows.Number(3),
            .end = rows.Number(4),
            .alliances = {rows.Number(7), rows.Number(8)},
            .isFrozen = rows.Number(5) != 0,
            .isSettled = rows.Number(6) != 0};
}

// The queries of ReadBases, ReadBase and ReadBaseAt must select the same ten columns in this
// order. They leave out the city, a large text that is read on its own.
std::vector<WarBase> TakeBases(Database::Rows rows) {
    std::vector<WarBase> bases;
    while (rows.Next())
        bases.push_back({.war = rows.Number(0),
                         .player = rows.Number(1),
                         .side = static_cast<int>(rows.Number(2)),
                         .rank = static_cast<int>(rows.Number(3)),
                         .position = rows.Text(4),
                         .data = FromJson(rows.Text(5)),
                         .loot = FromJson(rows.Text(6)),
                         .message = rows.Text(7),
                         .xp = rows.Number(8),
                         .isBeaten = rows.Number(9) != 0});
    return bases;
}

WarBase FirstOf(std::vector<WarBase> bases) {
    return bases.empty() ? WarBase() : std::move(bases.front());
}

}  // namespace

// Each time belongs to the phase that it begins. With a battle start of 100, a last attack of 200
// and an end of 210, second 99 is Planning, 100 is Battle, 200 is Grace and 210 is Over.
WarPhase War::PhaseAt(int64_t seconds) const {
    return seconds < battleStart  ? WarPhase::Planning
           : seconds < lastAttack ? WarPhase::Battle
           : seconds < end        ? WarPhase::Grace
                                  : WarPhase::Over;
}

int War::SideOf(int64_t alliance) const {
    const auto* const found = std::ranges::find(alliances, alliance);
    // A default war holds -1 for both alliances. Without the first test, a player without an
    // alliance would be on side 0 of it.
    return alliance == -1 || found == alliances.end() ? -1 : static_cast<int>(found - alliances.begin());
}

// Both joins must find their row, so a war without its two sides reads as none.
War ReadWar(Database& database, int64_t id) {
    return TakeWar(database.Query(
        "SELECT wars.id, map, battle_start, last_attack, ends, frozen, settled, one.alliance, two.alliance FROM wars "
        "JOIN war_sides AS one ON one.war = wars.id AND one.side = 0 "
        "JOIN war_sides AS two ON two.war = wars.id AND two.side = 1 WHERE wars.id = ?",
        id));
}

War FindWarOf(Database& database, int64_t alliance) {
    auto newest = database.Query("SELECT max(war) FROM war_sides WHERE alliance = ?", alliance);
    // max() gives a row even for an alliance without wars, with NULL in it, so Next() alone
    // doesn't tell. Ids only grow, which makes the highest the newest.
    return newest.Next() && !newest.IsNull(0) ? ReadWar(database, newest.Number(0)) : War();
}

// A war in its grace time still counts as running; only one that is over gives an empty war.
War FindRunningWarOf(Call& call, int64_t alliance) {
    const War war = FindWarOf(call.database, alliance);
    return war && war.PhaseAt(call.Seconds()) != WarPhase::Over ? war : War();
}

std::vector<WarBase> ReadBases(Database& database, const War& war) {
    return TakeBases(database.Query(
        "SELECT war, player, side, place, position, data, loot, message, xp, beaten FROM war_bases WHERE war = "
        "? ORDER BY side, place",
        war.id));
}

WarBase ReadBase(Database& database, const War& war, int64_t player) {
    return FirstOf(TakeBases(database.Query(
        "SELECT war, player, side, place, position, data, loot, message, xp, beaten FROM war_bases WHERE war = "
        "? AND player = ?",
        war.id, player)));
}

WarBase ReadBaseAt(Database& database, const War& war, const std::string& position) {
    return FirstOf(TakeBases(database.Query(
        "SELECT war, player, side, place, position, data, loot, message, xp, beaten FROM war_bases WHERE war = "
        "? AND position = ?",
        war.id, position)));
}

// --- attacks and the score

bool WarAttack::IsBetterThan(const WarAttack& other) const {
    // Compared in order: more stars, then more damage, then less time, which is why the seconds
    // are negated. With 3 stars and 80 percent each, 90 seconds beat 120, as -90 > -120. Equal
    // attacks are not better than each other.
    return std::tuple(Stars(), Damage(), -Seconds()) > std::tuple(other.Stars(), other.Damage(), -other.Seconds());
}

std::vector<WarAttack> ReadAttacks(Database& database, const War& war) {
    std::vector<WarAttack> attacks;
    // Leaves out bare locks, which have neither battle nor record, so they don't use up an attack.
    // A battle still being fought is included; its missing record becomes a JSON null, for which
    // IsOver is false.
    auto rows = database.Query(
        "SELECT id, attacker, defender, since, coalesce(battle, -1), coalesce(record, 'null') FROM war_attacks WHERE "
        "war = ? AND (battle IS NOT NULL OR record IS NOT NULL) ORDER BY since, id",
        war.id);
    while (rows.Next())
        attacks.push_back({.id = rows.Number(0),
                           .attacker = rows.Number(1),
                           .defender = rows.Number(2),
                           .since = rows.Number(3),
                           .battle = rows.Number(4),
                           .record = FromJson(rows.Text(5))});
    return attacks;
}

int64_t AttacksOfEach(const std::vector<WarBase>& bases) {
    // Counting side 1 serves players of both sides. With 2 bases there and 3 attacks in the
    // settings, each has 2.
    const int64_t enemies = std::ranges::count(bases, 1, &WarBase::side);  // both sides are equally many
    return std::min<int64_t>(WarRules::Get().settings.PlayerAttackCount, enemies);
}

// The result points into the given list and is valid only while that list lives unchanged. Of
// equal attacks the first stays, which is the oldest in the order of ReadAttacks. Null if no
// attack on the base has ended.
const WarAttack* FindBestAttackOn(const std::vector<WarAttack>& attacks, int64_t defender) {
    const WarAttack* best = nullptr;
    for (const WarAttack& attack : attacks)
        if (attack.defender == defender && attack.IsOver() && (!best || attack.IsBetterThan(*best))) best = &attack;
    return best;
}

// The side is the attacking one: its own bases are skipped, and attacks on the others count for
// it.
WarScore ScoreOf(const std::vector<WarBase>& bases, const std::vector<WarAttack>& attacks, int side) {
    WarScore score;
    int32_t attacked = 0;
    for (const WarBase& base : bases) {
        const WarAttack* best = base.side == side ? nullptr : FindBestAttackOn(attacks, base.player);
        if (!best) continue;
        ++attacked;
        score.stars += best->Stars();
        score.damage += best->Damage();
        score.seconds += best->Seconds();
    }
    // The average is over the bases that were attacked, not over all: 100 and 50 percent on two of
    // ten bases make 75. Without an attack the damage stays 0 instead of being divided by zero.
    if (attacked > 0) score.damage /= attacked;
    return score;
}

}  // namespace gameserver
