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

// A lock without a battle ends by itself. Its attack is used up all the same.
bool HoldsBase(Call& call, const WarAttack& attack) {
    return !attack.IsOver() && call.Seconds() < attack.since + Rules()["war"]["lockSeconds"].ToLong();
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
        const bool isMine = attack.attacker == call.player, isThere = attack.defender == target.player;
        if (isMine) ++used;
        if (isMine && isThere) return WarStatus::DECLINED;
        if (isThere && HoldsBase(call, attack)) return WarStatus::UNDER_ATTACK;
    }
    if (used >= WarRules::Get().settings.PlayerAttackCount) return WarStatus::DECLINED;
    call.database.Run("INSERT INTO war_attacks (war, attacker, defender, since) VALUES (?, ?, ?, ?)", war.id,
                      call.player, target.player, call.Seconds());
    return WarStatus::DONE;
}

Reply AnswerAttacker(Call& call) {
    return {.data = JsonValue::MakeMap({{"status", LockBase(call)}})};
}

const RouteTable WAR_ATTACK_ROUTES = {{"POST", "attack/{player}/ww_attack_lock", AnswerAttacker, Effect::Changes}};

}  // namespace

int64_t FindLockedAttack(Call& call, int64_t defender) {
    const War war = FindRunningWarOf(call, MembershipOf(call.database, call.player).alliance);
    if (!war) return -1;
    for (const WarAttack& attack : ReadAttacks(call.database, war))
        if (attack.attacker == call.player && attack.defender == defender && attack.battle == -1 &&
            HoldsBase(call, attack))
            return attack.id;
    return -1;
}

void LinkBattle(Call& call, int64_t attack, int64_t battle) {
    call.database.Run("UPDATE war_attacks SET battle = ? WHERE id = ?", battle, attack);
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

// With what earlier wars have left there, or on its way there.
bool OverflowsCommandPost(Call& call) {
    constexpr const char* RESOURCES[] = {"GOLD", "FOOD", "OIL"};
    const War war = FindRunningWarOf(call, MembershipOf(call.database, call.player).alliance);
    const auto& rooms = WarRules::Get().roomOfPost;
    const auto level = static_cast<size_t>(ReadLevelOfKind(call, call.player, "command_post"));
    if (!war || level < 1 || level >= rooms.size()) return false;
    const JsonValue taken = SumOfLoot(ReadAttacks(call.database, war), call.player);
    const JsonValue stock = ReadStockOfPost(call.database, call.player);
    for (size_t i = 0; i < std::size(RESOURCES); ++i)
        if (taken[RESOURCES[i]].ToLong() + stock[RESOURCES[i]].ToLong() > rooms[level][i]) return true;
    return false;
}

}  // namespace gameserver
