/*
 * Works out from a configuration which helpers an entity gets and in what order they are called at
 * each turn. The constructor first gives each wanted kind a place in m_made, then flattens the
 * orders of the turns into m_turns, which stores places instead of kinds.
 */
#include "world/HelperPlan.h"

#include "world/EntityConfig.h"
#include "world/HelperTypes.h"

namespace game {

namespace {

std::span<const HelperKind> OrderOf(HelperOrder::Turn turn) {
    switch (turn) {
        using namespace HelperOrder;
        case Turn::INIT:
            return INIT;
        case Turn::INIT_LATE:
            return INIT_LATE;
        case Turn::RESET:
            return RESET;
        case Turn::PRE_ADDED:
            return PRE_ADDED;
        case Turn::ADDED:
            return ADDED;
        case Turn::POST_ADDED:
            return POST_ADDED;
        case Turn::REMOVED_FIRST:
            return REMOVED_FIRST;
        case Turn::REMOVED:
            return REMOVED;
        case Turn::WAKEUP:
            return WAKEUP;
        case Turn::SOFT_RESET:
            return SOFT_RESET;
        case Turn::TICK:
            return TICK;
        case Turn::FRAME:
            return FRAME;
        case Turn::COUNT:
            break;
    }
    return {};
}

}  // namespace

HelperPlan::HelperPlan(const EntityConfig& config, bool moves) {
    m_place.fill(-1);
    // A kind that is unwanted or has no create function keeps the place -1 and so drops out of the
    // turns below.
    const auto make = [this](HelperKind kind, bool wanted) {
        if (!wanted || !HelperTypes::Get(kind).create) return;
        m_place[static_cast<size_t>(kind)] = static_cast<int8_t>(m_made.size());
        m_made.push_back(kind);
    };
    make(HelperKind::SelectedInfoHelper, true);
    make(HelperKind::GateControlHelper, moves);
#define ENTITY_HELPER(Class, field) make(HelperKind::Class, static_cast<bool>(config.field));
#include "world/Helpers.inc"
#undef ENTITY_HELPER

    for (size_t turn = 0; turn < HelperOrder::TURN_COUNT; ++turn) {
        for (HelperKind kind : OrderOf(static_cast<HelperOrder::Turn>(turn))) {
            // The shift binds tighter than the bitwise and, so this tests the bit of this turn.
            if (PlaceOf(kind) >= 0 && HelperTypes::Get(kind).turns & 1 << turn)
                m_turns.push_back(static_cast<uint8_t>(PlaceOf(kind)));
        }
        // Each turn ends where the next begins: with 3 entries in the first turn and 2 in the
        // second, m_starts[1] is 3 and m_starts[2] is 5.
        m_starts[turn + 1] = static_cast<uint16_t>(m_turns.size());
    }
}

}  // namespace game
