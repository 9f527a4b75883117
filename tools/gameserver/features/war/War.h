#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "Service.h"

// Wars between alliances; docs/protocol/war.md. A war's days follow from its stored times, so that it goes on over a
// restart. Whoever reads a war calls AdvanceWars first, which does what has become due.
namespace gameserver {

enum class WarPhase : uint8_t { Planning, Battle, Grace, Over };

struct War {
    int64_t id = -1;
    int32_t map = 0;
    int64_t battleStart = 0, lastAttack = 0, end = 0;  // seconds
    std::array<int64_t, 2> alliances{-1, -1};
    bool isFrozen = false, isSettled = false;

    explicit operator bool() const { return id != -1; }
    WarPhase PhaseAt(int64_t seconds) const;
    int SideOf(int64_t alliance) const;  // 0 or 1; -1: neither
};

void AdvanceWars(Call& call);
War ReadWar(Database& database, int64_t id);
// The newest war of the alliance.
War FindWarOf(Database& database, int64_t alliance);
// The war that an alliance fights or plans now.
War FindRunningWarOf(Call& call, int64_t alliance);

// A participant, with the base that was counted when the war began.
struct WarBase {
    int64_t war = -1, player = -1;
    int side = 0, rank = 0;  // the strongest defence has rank 0
    std::string position;    // its territory: the continent's number and its own there, "2_7"
    JsonValue data;          // of the participant's record, as clients read it
    JsonValue loot;          // still to be taken
    std::string message;     // the request for troops
    int64_t xp = 0;          // that this participant has earned for the alliance
    bool isBeaten = false;

    explicit operator bool() const { return player != -1; }
    int64_t Age() const { return data["age"].ToLong(1); }
};
std::vector<WarBase> ReadBases(Database& database, const War& war);  // of both sides, by rank
WarBase ReadBase(Database& database, const War& war, int64_t player);
WarBase ReadBaseAt(Database& database, const War& war, const std::string& position);

// One attack that a participant has used, from the battle's beginning on.
struct WarAttack {
    int64_t id = -1, attacker = -1, defender = -1, since = 0, battle = -1;
    JsonValue record;  // null until the battle has ended

    int32_t Stars() const { return record["stars"].ToInt(); }
    int32_t Damage() const { return record["damage"].ToInt(); }
    double Seconds() const { return record["attackLength"].ToDouble(); }
    bool IsOver() const { return record.IsMap(); }
    bool IsBetterThan(const WarAttack& other) const;
};
std::vector<WarAttack> ReadAttacks(Database& database, const War& war);  // the oldest first
// How many attacks each participant has: nobody attacks the same base twice.
int64_t AttacksOfEach(const std::vector<WarBase>& bases);

// What an alliance has won: the best attack on each enemy base counts.
struct WarScore {
    int32_t stars = 0;
    double damage = 0;   // percent, on average
    double seconds = 0;  // of those attacks together
};
const WarAttack* FindBestAttackOn(const std::vector<WarAttack>& attacks, int64_t defender);
WarScore ScoreOf(const std::vector<WarBase>& bases, const std::vector<WarAttack>& attacks, int side);

// --- for other features
bool IsOnBattleDay(Call& call, int64_t player);  // as a participant, who can't change what the war uses

// A battle begins: the attack for which the player holds the lock on that base, or -1.
int64_t FindLockedAttack(Call& call, int64_t defender);
void LinkBattle(Call& call, int64_t attack, int64_t battle);
// The caller's locks without a battle end: on this player's base, or on any (-1).
void EndWarLocks(Call& call, int64_t defender = -1);
void EndWarBattle(Call& call, int64_t battle, const JsonValue& record, const JsonValue& looted);  // see FinishWarAttack
bool OverflowsCommandPost(Call& call);  // the loot that the player has taken in the running war

}  // namespace gameserver
