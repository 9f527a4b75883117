#include <algorithm>

#include "features/Loot.h"
#include "features/alliances/Alliances.h"
#include "features/war/War.h"
#include "features/war/WarRewards.h"
#include "features/war/WarRules.h"
#include "features/war/WarService.h"

// The participants' attacks, from the lock on a base to the battle's end.
namespace gameserver {
namespace {

// From the lock on until the battle has ended. A game that has gone doesn't hold the base for long.
bool IsHeld(Call& call, const War& war, int64_t defender) {
    return call.database
        .Query("SELECT 1 FROM war_attacks WHERE war = ? AND defender = ? AND record IS NULL AND since > ?", war.id,
               defender, call.Seconds() - Rules()["war"]["lockSeconds"].ToLong())
        .Next();
}

int32_t LockBase(Call& call) {
    AdvanceWars(call);
    const War war = FindRunningWarOf(call, MembershipOf(call.database, call.player).alliance);
    if (!war || war.PhaseAt(call.Seconds()) != WarPhase::Battle) return WarStatus::DECLINED;
    const WarBase own = ReadBase(call.database, war, call.player),
                  target = ReadBase(call.database, war, call.body["target_id"].ToLong(-1));
    if (!own || !target || own.side == target.side) return WarStatus::DECLINED;
    int64_t used = 0;
    for (const WarAttack& attack : ReadAttacks(call.database, war)) {
        if (attack.attacker != call.player) continue;
        if (attack.defender == target.player) return WarStatus::DECLINED;
        ++used;
    }
    if (used >= AttacksOfEach(ReadBases(call.database, war))) return WarStatus::DECLINED;
    EndWarLocks(call);  // the player is on the war's map, so no battle of theirs begins now
    if (IsHeld(call, war, target.player)) return WarStatus::UNDER_ATTACK;
    call.database.Run("INSERT INTO war_attacks (war, attacker, defender, since) VALUES (?, ?, ?, ?)", war.id,
                      call.player, target.player, call.Seconds());
    return WarStatus::DONE;
}

Reply AnswerAttacker(Call& call) {
    return {.data = JsonValue::MakeMap({{"status", LockBase(call)}})};
}

const RouteTable WAR_ATTACK_ROUTES = {{"POST", "attack/{player}/ww_attack_lock", AnswerAttacker, Effect::Changes}};

}  // namespace

// The report of a battle that was fought without a connection may come late, so the lock's age doesn't matter.
int64_t FindLockedAttack(Call& call, int64_t defender) {
    const War war = FindRunningWarOf(call, MembershipOf(call.database, call.player).alliance);
    if (!war) return -1;
    auto lock = call.database.Query(
        "SELECT id FROM war_attacks WHERE war = ? AND attacker = ? AND defender = ? AND battle IS NULL AND record IS "
        "NULL",
        war.id, call.player, defender);
    return lock.Next() ? lock.Number(0) : -1;
}

void LinkBattle(Call& call, int64_t attack, int64_t battle) {
    call.database.Run("UPDATE war_attacks SET battle = ? WHERE id = ?", battle, attack);
}

void EndWarLocks(Call& call, int64_t defender) {
    const War war = FindRunningWarOf(call, MembershipOf(call.database, call.player).alliance);
    call.database.Run(
        "DELETE FROM war_attacks WHERE war = ? AND attacker = ? AND (?3 = -1 OR defender = ?3) AND battle IS NULL AND "
        "record IS NULL",
        war.id, call.player, defender);
}

void EndWarBattle(Call& call, int64_t battle, const JsonValue& record, const JsonValue& looted) {
    auto rows = call.database.Query("SELECT war, id FROM war_attacks WHERE battle = ? AND record IS NULL", battle);
    const War war = rows.Next() ? ReadWar(call.database, rows.Number(0)) : War();
    if (!war || war.isSettled) return;
    for (WarAttack& attack : ReadAttacks(call.database, war)) {
        if (attack.id != rows.Number(1)) continue;
        attack.record = record;
        FinishWarAttack(call, war, attack, looted);
    }
}

// A victory raises the loot, and earlier wars may have left some there, or on its way there.
bool OverflowsCommandPost(Call& call) {
    constexpr const char* RESOURCES[] = {"GOLD", "FOOD", "OIL"};
    const War war = FindRunningWarOf(call, MembershipOf(call.database, call.player).alliance);
    const auto& rooms = WarRules::Get().roomOfPost;
    const auto level = static_cast<size_t>(ReadLevelOfKind(call, call.player, "command_post"));
    if (!war || level < 1 || level >= rooms.size()) return false;
    const JsonValue taken = SumOfLoot(ReadAttacks(call.database, war), call.player);
    const JsonValue stock = ReadStockOfPost(call.database, call.player);
    for (size_t i = 0; i < std::size(RESOURCES); ++i)
        if (WarRules::Get().win.loot * taken[RESOURCES[i]].ToDouble() + stock[RESOURCES[i]].ToDouble() >
            static_cast<double>(rooms[level][i]))
            return true;
    return false;
}

}  // namespace gameserver
