#pragma once

#include "features/war/War.h"

// What an attack and a whole war bring.
namespace gameserver {

// Stores the attack's record, and pays the alliance's experience for it. Once for each attack.
// The record's totals include the attacker's bonuses. `looted` has them without, as far as they are known.
void FinishWarAttack(Call& call, const War& war, const WarAttack& attack, const JsonValue& looted = {});
JsonValue ListLootBonuses(Call& call, int64_t player);  // percentages

struct WarBonuses {
    bool hasFortyPercent = false, hasSixtyPercent = false;  // of the stars that the alliance could win
    int64_t xp = 0;                                         // of everything so far, without the victory
};
WarBonuses BonusesOf(const std::vector<WarBase>& bases, const WarScore& score, int side);

JsonValue SumOfLoot(const std::vector<WarAttack>& attacks, int64_t attacker);  // by resource
JsonValue ReadStockOfPost(Database& database, int64_t player);  // in the command post, or waiting for it; by resource

JsonValue ReadSideData(Database& database, const War& war, int side);  // the alliance as it was when the war began

// --- the end
int64_t WinnerOf(const War& war, const std::array<WarScore, 2>& scores);  // an alliance; -1: a tie
void SettleWar(Call& call, const War& war);
JsonValue ReadWarHistory(Database& database, int64_t alliance);  // texts, the newest first

}  // namespace gameserver
