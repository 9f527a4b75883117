/*
 * Chooses an aircraft's next target by preference and then nearness, by what stands on a given
 * spot, or by which attacker is nearest and may be hunted. It only reads the troop and leaves
 * setting the target to the caller.
 */
#include "battle/ai/AirTroopTargetSelector.h"

#include "battle/ai/UnitQueries.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "world/grid/WorldGrid.h"

namespace game {

EntityController* AirTroopTargetSelector::PickTarget(engine::Vector3 from) const {
    // The preferred search works from troop.ec and doesn't use `from`. When it finds nothing, the
    // nearest attackable entity is taken.
    if (troop.IsAirHoverUnit() && troop.preferredTarget() != TagEnum::defender)
        if (EntityController* preferred = Util::PickPreferredTarget(troop.ec, {}, troop.preferredTarget(), {},
                                                                    troop.preferredTargetAttackRange()))
            return preferred;
    const EntityController* current = troop.GetCurrentTarget();
    return UnitQueries::FindNearest(TagEnum::attackable, from,
                                    [current](const EntityController& entity) { return &entity != current; });
}

EntityController* AirTroopTargetSelector::PickTransportTarget(engine::Vector3 from) const {
    EntityController* target = World::GetEntityWithTag(from, TagEnum::attackable);
    return target && !target->IsDead() && target != troop.GetCurrentTarget() ? target : nullptr;
}

EntityController* AirTroopTargetSelector::PickTargetDefensiveAirHover() const {
    return UnitQueries::FindNearest(
        TagEnum::player_troop, UnitQueries::PositionOf(troop.ec),
        [this](const EntityController& attacker) { return UnitQueries::CanDefenderHunt(troop, attacker); });
}

}  // namespace game
