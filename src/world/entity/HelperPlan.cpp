/*
 * Works out once, from a configuration, which helpers its entities have and which of them each
 * turn has to call, so that no entity needs to search or test for overridden hooks while the game
 * runs. The constructor first gives each wanted kind a place, then filters the lists of
 * HelperOrder by those places and by the hooks noted in HelperTypes, and last derives from the
 * TICK list what runs away from home. MaySleepAway combines that result with the present state of
 * one entity. Helper classes must be registered before a plan is made, since it copies what it
 * learns about them.
 */
#include "world/entity/HelperPlan.h"

#include <algorithm>
#include <iterator>

#include "world/buildings/BuildingHelper.h"
#include "world/citizens/CitizenHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/roads/RoadHelper.h"
#include "world/walls/GateControlHelper.h"
#include "world/walls/WallHelper.h"

namespace game {

namespace {

// Lets one list of classes answer both questions, so that the kinds counted as able to report
// idleness are exactly those that are asked.
template <class... Helpers>
struct HelperList {
    // HELPER_KIND_OF is set when a class registers, so this compares at run time and holds only
    // after registration.
    static bool Contains(HelperKind kind) { return ((kind == HELPER_KIND_OF<Helpers>) || ...); }
    static bool AreIdle(const EntityController& entity) {
        // A helper that the entity doesn't have can't keep it awake. The first busy one ends the
        // check.
        const auto isIdle = [](const auto* helper) { return !helper || helper->IsIdle(); };
        return (isIdle(entity.Get<Helpers>()) && ...);
    }
};
using WithIsIdle = HelperList<BuildingHelper, RoadHelper, WallHelper, CitizenHelper, GateControlHelper>;

}  // namespace

// Runs in three steps that build on each other: places, then the list of each turn, then the lists
// for ticks away from home.
HelperPlan::HelperPlan(const EntityConfig& config, bool moves) {
    // The array has no initializer, and PlaceOf relies on -1 for each kind that isn't made.
    m_place.fill(-1);
    const auto make = [this](HelperKind kind, bool wanted) {
        if (!wanted) return;
        // The size before the push is the index that the kind is about to get: SelectedInfoHelper
        // gets 0 and, if the entity moves, GateControlHelper gets 1. An int8_t holds places up to
        // 127.
        m_place[static_cast<size_t>(kind)] = static_cast<int8_t>(m_made.size());
        m_made.push_back(kind);
    };
    // These two depend on no field of the configuration, so they are made here and not through
    // Helpers.inc.
    make(HelperKind::SelectedInfoHelper, true);
    make(HelperKind::GateControlHelper, moves);
// Expands to one call for each line of Helpers.inc; a helper is made if its field in the
// configuration converts to true.
#define ENTITY_HELPER(Class, field) make(HelperKind::Class, static_cast<bool>(config.field));
#include "world/entity/Helpers.inc"
#undef ENTITY_HELPER

    // The lists lie end to end in m_turns, and m_starts holds their borders. If INIT keeps 3
    // helpers and INIT_LATE none, m_starts begins with 0, 3, 3, and Places(INIT_LATE) is empty.
    for (size_t turn = 0; turn < HelperOrder::TURN_COUNT; ++turn) {
        for (HelperKind kind : HelperOrder::BY_TURN[turn]) {
            // The shift binds tighter than the &, so RESET, which is 2, tests the mask 4. The test
            // of the place comes first because -1 would turn into 255 in the list.
            if (PlaceOf(kind) >= 0 && HelperTypes::Get(kind).turns & 1 << turn)
                m_turns.push_back(static_cast<uint8_t>(PlaceOf(kind)));
        }
        m_starts[turn + 1] = static_cast<uint16_t>(m_turns.size());
    }
    // Has to wait until m_turns is complete, because Places returns pointers into it and a later
    // push_back could move its storage.
    std::ranges::copy_if(Places(HelperOrder::Turn::TICK), std::back_inserter(m_ticksAway),
                         [this](uint8_t place) { return !HelperTypes::Get(m_made[place]).ticksAtHomeOnly; });
    // Also true for an empty list: an entity with nothing to tick away from home has nothing here
    // that keeps it awake.
    m_allTellIdle =
        std::ranges::all_of(m_ticksAway, [this](uint8_t place) { return WithIsIdle::Contains(m_made[place]); });
}

// The stored flag rules out whole kinds of entities without touching their helpers. AreIdle then
// asks each of the five classes that the entity has, even one that ticks only at home.
bool HelperPlan::MaySleepAway(const EntityController& entity) const {
    return m_allTellIdle && WithIsIdle::AreIdle(entity);
}

}  // namespace game
