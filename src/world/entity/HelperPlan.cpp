#include "world/entity/HelperPlan.h"

#include <algorithm>
#include <iterator>

#include "world/entity/EntityConfig.h"
#include "world/entity/HelperTypes.h"

namespace game {

namespace {

constexpr HelperKind WITH_IS_IDLE[] = {HelperKind::BuildingHelper, HelperKind::RoadHelper, HelperKind::WallHelper};

}  // namespace

HelperPlan::HelperPlan(const EntityConfig& config, bool moves) {
    m_place.fill(-1);
    const auto make = [this](HelperKind kind, bool wanted) {
        if (!wanted) return;
        m_place[static_cast<size_t>(kind)] = static_cast<int8_t>(m_made.size());
        m_made.push_back(kind);
    };
    make(HelperKind::SelectedInfoHelper, true);
    make(HelperKind::GateControlHelper, moves);
#define ENTITY_HELPER(Class, field) make(HelperKind::Class, static_cast<bool>(config.field));
#include "world/entity/Helpers.inc"
#undef ENTITY_HELPER

    for (size_t turn = 0; turn < HelperOrder::TURN_COUNT; ++turn) {
        for (HelperKind kind : HelperOrder::BY_TURN[turn]) {
            if (PlaceOf(kind) >= 0 && HelperTypes::Get(kind).turns & 1 << turn)
                m_turns.push_back(static_cast<uint8_t>(PlaceOf(kind)));
        }
        m_starts[turn + 1] = static_cast<uint16_t>(m_turns.size());
    }
    std::ranges::copy_if(Places(HelperOrder::Turn::TICK), std::back_inserter(m_ticksAway),
                         [this](uint8_t place) { return !HelperTypes::Get(m_made[place]).ticksAtHomeOnly; });
    m_maySleepAway = std::ranges::all_of(
        m_ticksAway, [this](uint8_t place) { return std::ranges::count(WITH_IS_IDLE, m_made[place]) > 0; });
}

}  // namespace game
