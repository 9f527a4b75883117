/*
 * Decides which attackers a defender may chase and which unit a healer should go to, from the
 * current state of the units and with nothing kept between calls.
 */
#include "battle/ai/UnitQueries.h"

#include "battle/combat/TroopHelper.h"

namespace game::UnitQueries {

bool CanDefenderHunt(const TroopHelper& defender, const EntityController& attacker) {
    const bool canHit =
        attacker.HasTag(TagEnum::ground_unit) || (defender.canTargetAirHoverUnits() && attacker.IsAirHoverUnit());
    return canHit && !attacker.IsFallingParatrooper();
}

TagEnum SideOf(const EntityController& unit) {
    return unit.HasTag(TagEnum::defender) ? TagEnum::defender : TagEnum::player_troop;
}

EntityController* FindUnitToHeal(const EntityController& healer) {
    const engine::Vector3 position = PositionOf(healer);
    EntityController* best = nullptr;
    float highest = 0;
    for (const EntityController::Ref listed : TagQuery::All(SideOf(healer))) {
        EntityController* unit = listed.Get();
        const TroopHelper* troop = unit ? unit->Get<TroopHelper>() : nullptr;
        if (!troop || troop->IsDead() || troop->isHealer || unit->IsAirUnit() || troop->IsDecoy()) continue;
        // The 0.01 keeps the value just above 0 at full health, so unhurt units can still be
        // picked.
        const float missing = 1 - (troop->GetHealth() - 0.01f) / troop->GetMaxHealth();
        if (missing <= highest) continue;  // distance only lowers the priority
        // The divisor is at least 1. A unit missing 0.5 at distance 5 scores 0.5 / 6, about 0.08,
        // and loses to one missing 0.2 right beside the healer.
        const float priority = missing / (0.2f * (PositionOf(*unit) - position).LengthSquared() + 1);
        if (priority <= highest) continue;
        best = unit;
        highest = priority;
    }
    return best;
}

}  // namespace game::UnitQueries
