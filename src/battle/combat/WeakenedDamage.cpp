/*
 * Turns the target's own weakened bonus plus the attacker's scan research, a percentage, into one
 * multiplier: research of 20 adds 0.2, and without an attacker model nothing is added.
 */
#include "battle/combat/WeakenedDamage.h"

#include "battle/army/TroopBonusRules.h"
#include "battle/session/BattleMgr.h"
#include "world/entity/EntityController.h"

namespace game {

float WeakenedDamageFactor(const EntityController& target) {
    if (!target.IsWeakened()) return 1;
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    const float research = attacker ? TotalAsReal(*attacker, TagEnum::TECH_SCOUT_SCAN_DAMAGE_BONUS) : 0;
    return target.GetWeakenedDamageTakenBonus() + research / 100;
}

}  // namespace game
