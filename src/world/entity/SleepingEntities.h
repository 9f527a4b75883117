#pragma once

#include <cstdint>
#include <vector>

#include "engine/Ref.h"

namespace game {

class EntityController;

// Most walls, roads and citizens, who hide, have nothing to do in a battle's fixed step. After such a step they sleep,
// and the next steps pass them by. Whatever gives an entity something to do wakes it up; it then ticks in its usual
// place.
class SleepingEntities {
  public:
    using EntityRef = engine::Ref<EntityController>;

    static void Add(const EntityController& entity);
    static void WakeUp(const EntityController& entity);
    static bool Contains(const EntityRef& entity) {
        const uint32_t slot = SlotOf(entity);
        return slot < s_sleepers.size() && s_sleepers[slot] == GenerationOf(entity);
    }

  private:
    static uint32_t SlotOf(const EntityRef& entity) { return static_cast<uint32_t>(entity.Id()); }
    static uint32_t GenerationOf(const EntityRef& entity) { return static_cast<uint32_t>(entity.Id() >> 32); }

    // Generations of sleeping entities, indexed by slot. An entity that reuses a slot has a new generation, so it
    // counts as awake.
    static inline std::vector<uint32_t> s_sleepers;
};

}  // namespace game
