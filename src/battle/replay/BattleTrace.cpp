/*
 * Records a battle as a list of changed values and compares two such lists. RecordStep takes the
 * battle's totals and the state of its fighters, and Record appends the fields that differ from
 * the values last seen for that id. AddDraw folds random draws into a running hash, which is
 * traced as one of the totals, so a run that draws differently shows up even before an entity
 * does. Hash, FindDifference and the saved form work on the list of changes.
 */
#include "battle/replay/BattleTrace.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>

#include "app/simulation/MainSimulation.h"
#include "battle/combat/TroopHelper.h"
#include "battle/session/BattleMgr.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

// The order must match the values that RecordStep passes, since Describe looks names up by field
// number. The same holds for the entity's names below.
constexpr const char* TRACED_OF_BATTLE[] = {"draws", "damage", "stars", "gold left", "food left", "oil left"};
constexpr const char* TRACED_OF_ENTITY[] = {"x", "y", "z", "health", "target", "presence"};
constexpr int32_t TRACED_FLOATS = 4;  // the first fields of an entity

// Citizens, animals and scenery take no part in the fighting.
bool TakesPartInBattle(const EntityController& entity) {
    // The body is tested first because RecordStep reads the position from it.
    return entity.isobody && (entity.Has<TroopHelper>() || entity.GetMaxHealth() > 0 || entity.HasTag(TagEnum::trap));
}

int32_t TargetIdOf(const EntityController& entity) {
    const TroopHelper* troop = entity.Get<TroopHelper>();
    const EntityController* target = troop ? troop->GetCurrentTarget() : nullptr;
    return target ? target->battleId : -1;
}

}  // namespace

void BattleTrace::AddDraw(uint32_t bits) {
    // The 1 makes a draw of zero count: from 0, one such draw gives 1 and a second gives 32. The
    // sum wraps at 32 bits.
    m_draws = m_draws * 31 + bits + 1;
}

void BattleTrace::RecordStep(int32_t step) {
    // Set before the first Record, which stamps its changes with it.
    m_lastStep = step;
    Record(WHOLE_BATTLE, TagEnum::NULL_TAG,
           {static_cast<int32_t>(m_draws), BattleMgr::GetDamagePercent(), BattleMgr::GetVictoryCount(),
            BattleMgr::GetResource(TagEnum::GOLD), BattleMgr::GetResource(TagEnum::FOOD),
            BattleMgr::GetResource(TagEnum::OIL)});
    for (const Main::EntityRef& entity : Main::GetObjectsInSimulation()) {
        if (!entity || !TakesPartInBattle(*entity)) continue;
        const engine::Vector3 place = entity->isobody->position();
        // Floats are kept by their bits, so the comparison is exact and the smallest drift shows.
        // 1.0 is stored as 1065353216, and Describe turns it back.
        Record(entity->battleId, entity->entityId,
               {std::bit_cast<int32_t>(place.x), std::bit_cast<int32_t>(place.y), std::bit_cast<int32_t>(place.z),
                std::bit_cast<int32_t>(entity->GetHealth()), TargetIdOf(*entity), entity->InSimulation});
    }
}

void BattleTrace::Record(int32_t battleId, TagEnum kind, const Values& values) {
    // A new id has its six fields written even where they are 0. After that, an entity that only
    // moves along x adds one change per step.
    const auto [known, isNew] = m_values.try_emplace(battleId);
    for (size_t field = 0; field < FIELDS; ++field)
        if (isNew || known->second[field] != values[field])
            m_changes.push_back({m_lastStep, battleId, static_cast<int32_t>(field), values[field], kind});
    known->second = values;
}

uint64_t BattleTrace::Hash() const {
    uint64_t hash = 0xCBF29CE484222325;  // FNV-1a, by words
    for (const Change& change : m_changes)
        for (const int32_t word : {change.step, change.battleId, change.field, change.value})
            hash = (hash ^ static_cast<uint32_t>(word)) * 0x100000001B3;
    return hash;
}

std::string BattleTrace::Describe(const Change& change) {
    if (change.battleId == WHOLE_BATTLE)
        return fmt::format("step {}: the battle's {} = {}", change.step, TRACED_OF_BATTLE[change.field], change.value);
    const std::string value = change.field < TRACED_FLOATS ? fmt::format("{}", std::bit_cast<float>(change.value))
                                                                : std::to_string(change.value);
    return fmt::format("step {}: {} of {} {} = {}", change.step, TRACED_OF_ENTITY[change.field],
                       Tag::GetStringFromTag(change.kind), change.battleId, value);
}

std::string BattleTrace::FindDifference(const BattleTrace& other) const {
    // Stops at the first unequal pair or at the end of the shorter list. This trace is the
    // expected one and the other the found one.
    const auto [own, others] = std::ranges::mismatch(m_changes, other.m_changes);
    const bool hasOwn = own != m_changes.end(), hasOthers = others != other.m_changes.end();
    if (hasOwn || hasOthers)
        return fmt::format("expected {}; found {}", hasOwn ? Describe(*own) : "no more changes",
                           hasOthers ? Describe(*others) : "no more changes");
    // The changes may agree although one run went on longer with nothing changing.
    if (m_lastStep == other.m_lastStep) return {};
    return fmt::format("expected the end at step {}; found it at step {}", m_lastStep, other.m_lastStep);
}

JsonValue BattleTrace::GetSaveObject() const {
    JsonValue::List changes;
    for (const Change& change : m_changes)
        changes.push_back(JsonValue::MakeList({change.step, change.battleId, change.field, change.value, ToText(change.kind)}));
    return JsonValue::MakeMap({{"lastStep", m_lastStep}, {"changes", std::move(changes)}});
}

// Appends to m_changes, so it needs a fresh trace. The draws and last values aren't restored: a
// loaded trace serves for comparing, not for recording on.
bool BattleTrace::LoadObject(const JsonValue& save) {
    m_lastStep = save["lastStep"].ToInt(-1);
    for (const JsonValue& row : save["changes"].Items()) {
        const int32_t field = row[2].ToInt(-1);
        // Describe uses the field as an index into its name tables, so a number outside 0 to 5
        // must not get in.
        if (field < 0 || field >= static_cast<int32_t>(FIELDS)) return false;
        m_changes.push_back({row[0].ToInt(), row[1].ToInt(), field, row[3].ToInt(), Tag::GetTagFromString(row[4].ToText(), true)});
    }
    return !m_changes.empty();
}

}  // namespace game
