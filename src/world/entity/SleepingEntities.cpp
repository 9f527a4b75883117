/*
 * Records sleepers by writing an entity's generation into its slot, so adding, waking and looking
 * up need no search.
 */
#include "world/entity/SleepingEntities.h"

#include "world/entity/EntityController.h"

namespace game {

void SleepingEntities::Add(const EntityController& entity) {
    const EntityRef ref = EntityRef::FromBase(entity);
    // Slots that are skipped over get 0.
    if (SlotOf(ref) >= s_sleepers.size()) s_sleepers.resize(SlotOf(ref) + 1);
    s_sleepers[SlotOf(ref)] = GenerationOf(ref);
}

void SleepingEntities::WakeUp(const EntityController& entity) {
    const EntityRef ref = EntityRef::FromBase(entity);
    // The check leaves the slot alone if it holds another generation, and 0 is also what a slot
    // never slept in holds.
    if (Contains(ref)) s_sleepers[SlotOf(ref)] = 0;
}

}  // namespace game
