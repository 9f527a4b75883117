/*
 * Keeps one record per source, with its reach, its target kinds and a list of the units near it.
 * Registering a source marks grid cells; calls for units that enter or leave them then edit the
 * list, and the queries pick from it without scanning the grid. A source must be registered before
 * its receivers. The records share one static map and stay there until the source is removed or
 * Reset runs.
 */
#include "battle/ai/AoeManager.h"

#include <algorithm>
#include <unordered_map>

#include "battle/paths/FloodNode.h"
#include "core/io/RVGUtil.h"
#include "core/log/DBG.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/WorldGrid.h"

namespace game {

namespace {

struct AoeReceiver {
    EntityController::Ref obj;
    int32_t uniqueId;
    int32_t distance;  // in thousandths of a cell, when it entered its cell
};

struct AoeSource {
    AoeManager::PossibleTargets targets;
    float max_range;
    FloodCell center;                    // of the marked cells; the source itself may have moved since
    std::vector<AoeReceiver> receivers;  // by unique id

    void MarkCells(EntityController& ec, void (*mark)(int32_t, int32_t, EntityController&)) const {
        // One cell is added because neither the source nor the unit need stand in the middle of
        // its cell: a range of 3.5 gives a reach of 4, so 9 by 9 cells. The cap keeps a huge range
        // from looping far beyond the grid.
        const int32_t reach = std::min(engine::RoundTowardZero(max_range), FloodCell::GRID_SIZE) + 1;
        for (int32_t y = center.y - reach; y <= center.y + reach; ++y)
            for (int32_t x = center.x - reach; x <= center.x + reach; ++x) mark(x, y, ec);
    }
    // Finds the first receiver whose id isn't smaller: either the unit itself or the spot to
    // insert it. Callers must check for end() and compare obj before they take it as a match. The
    // binary search needs the list to stay sorted by id.
    auto PlaceOf(const EntityController& unit) {
        return std::ranges::lower_bound(receivers, unit.uniqueId(), {}, &AoeReceiver::uniqueId);
    }
};

// The key is the id of the source's reference. Never iterate over it: the order isn't fixed.
std::unordered_map<uint64_t, AoeSource>& AoeSources() {
    static std::unordered_map<uint64_t, AoeSource> sources;
    return sources;
}

uint64_t AoeKey(const EntityController& source) {
    return EntityController::Ref::FromBase(source).Id();
}

AoeSource* FindAoeSource(const EntityController& source) {
    const auto found = AoeSources().find(AoeKey(source));
    return found == AoeSources().end() ? nullptr : &found->second;
}

float AoeDistance(const EntityController& source, const EntityController& unit) {
    return (unit.isobody->position() - source.isobody->position()).XY().Length();
}

bool IsValidAoeTarget(const EntityController& unit, AoeManager::PossibleTargets targets) {
    // Both halves must match: PlayerGroundAir (1 | 4 | 8 = 13) takes a player's ground unit but no
    // defender, and a mask with only a side takes nobody.
    const bool isOfSide = ((targets & AoeManager::PlayerTroop) && unit.HasTag(TagEnum::player_troop)) ||
                          ((targets & AoeManager::Defender) && unit.HasTag(TagEnum::defender));
    return isOfSide && (((targets & AoeManager::Ground) && unit.HasTag(TagEnum::ground_unit)) ||
                        ((targets & AoeManager::Air) && unit.HasTag(TagEnum::air_unit)) ||
                        ((targets & AoeManager::Hover) && unit.IsAirHoverUnit()));
}

// Ranks by distance, then by unique id.
EntityController* PickAoeReceiver(const EntityController& source, float minRange, bool ignoreStealth, bool farthest) {
    const AoeSource* record = FindAoeSource(source);
    if (!record) return nullptr;
    const AoeReceiver* best = nullptr;
    for (const AoeReceiver& receiver : record->receivers) {
        // On equal distances the closest search keeps the earlier entry, and the farthest search
        // moves on to the later one. With ids 1 and 2 both at 500, they return 1 and 2.
        if (best && (receiver.distance >= best->distance) != farthest) continue;
        const EntityController* unit = receiver.obj.Get();
        if (!unit || unit->IsDead() || (ignoreStealth && unit->IsStealth())) continue;
        // The ranking uses the distance stored on entry, but the minimum is tested against where
        // both stand now. A negative minRange switches that test off, so even a unit at distance 0
        // qualifies.
        if (minRange < 0 || AoeDistance(source, *unit) > minRange) best = &receiver;
    }
    return best ? best->obj.Get() : nullptr;
}

}  // namespace

bool FromText(std::string_view name, AoeManager::PossibleTargets& targets) {
    using enum AoeManager::PossibleTargets;
// The text is the enumerator's own spelling, so renaming an enumerator changes which names are
// accepted.
#define NAMED(value) std::pair<std::string_view, AoeManager::PossibleTargets>(#value, value)
    static constexpr std::array NAMES = {
        NAMED(PlayerTroop),
        NAMED(Defender),
        NAMED(Ground),
        NAMED(Air),
        NAMED(Hover),
        NAMED(PlayerGround),
        NAMED(PlayerAir),
        NAMED(PlayerHover),
        NAMED(PlayerGroundAir),
        NAMED(PlayerGroundHover),
        NAMED(PlayerAirHover),
        NAMED(PlayerAll),
        NAMED(DefenderGround),
        NAMED(DefenderAir),
        NAMED(DefenderHover),
        NAMED(DefenderGroundAir),
        NAMED(DefenderGroundHover),
        NAMED(DefenderAirHover),
        NAMED(DefenderAll),
        NAMED(Everything),
    };
#undef NAMED
    return RVGUtil::FindEnumName(NAMES, name, targets);
}

AoeManager::PossibleTargets AoeManager::GetPossibleTargetFlags(TagEnum targetKind) {
    constexpr std::pair<TagEnum, PossibleTargets> KINDS[] = {
        {TagEnum::air_unit, PlayerAir},
        {TagEnum::ground_and_air_units, PlayerGroundAir},
        {TagEnum::ground_and_hover_units, PlayerGroundHover},
        {TagEnum::air_and_hover_units, PlayerAirHover},
        {TagEnum::ground_and_air_and_hover_units, PlayerAll},
        {TagEnum::defender, DefenderAll},
    };
    for (const auto& [kind, targets] : KINDS)
        if (kind == targetKind) return targets;
    return PlayerGround;
}

void AoeManager::Reset() {
    // Only the records go. The marks in the grid's cells aren't removed here, so this suits a grid
    // that is replaced as well.
    AoeSources().clear();
}

void AoeManager::RegisterAoeSource(EntityController& source, PossibleTargets targets, float, float maxRange) {
    // An existing record is left alone and its cells aren't marked a second time. The record is
    // stored before the marking, so a receiver reported meanwhile finds its source. The minimum
    // range isn't kept; queries pass their own.
    const auto [entry, isNew] = AoeSources().try_emplace(
        AoeKey(source), AoeSource{targets, maxRange, FloodCell::At(source.isobody->position()), {}});
    if (isNew) entry->second.MarkCells(source, &World::AddAoe);
}

void AoeManager::UnregisterAoeSource(EntityController& source) {
    const AoeSource* record = FindAoeSource(source);
    if (!record)
        return DBG::Log("Attempting to remove an AOE source that is not tracked: {0}", DBG::ERROR, DBG::System,
                        source.entityId);
    // The cells are cleared while the record still exists, since it holds the centre and range
    // they were marked with, and erase() leaves `record` dangling.
    record->MarkCells(source, &World::RemoveAoe);
    AoeSources().erase(AoeKey(source));
}

bool AoeManager::IsSource(const EntityController& entity) {
    return FindAoeSource(entity) != nullptr;
}

void AoeManager::RegisterAoeReceiver(EntityController& source, EntityController& receiver) {
    AoeSource* record = FindAoeSource(source);
    if (!record) return DBG::Log("{0} is not a source AOE ERROR", DBG::ERROR, DBG::System, source.entityId);
    const float distance = AoeDistance(source, receiver);
    // The marked square is larger than the circle of the range, so a reported unit may still be
    // too far away. That is normal and isn't logged.
    if (distance > record->max_range || !IsValidAoeTarget(receiver, record->targets)) return;
    const auto place = record->PlaceOf(receiver);
    if (place != record->receivers.end() && place->obj == &receiver)
        return DBG::Log("{0} is a receiver already AOE ERROR", DBG::ERROR, DBG::System, receiver.entityId);
    // Inserting at the found place keeps the ids sorted. A distance of 2.3456 is stored as 2345.
    record->receivers.insert(place, {&receiver, receiver.uniqueId(), engine::RoundTowardZero(distance * 1000)});
}

void AoeManager::UnregisterAoeReceiver(EntityController& source, EntityController& receiver) {
    AoeSource* record = FindAoeSource(source);
    if (!record)
        return DBG::Log("The entity {0} was not present within the dictionary!", DBG::ERROR, DBG::System,
                        source.entityId);
    const auto place = record->PlaceOf(receiver);
    // Units refused at registration were never listed, so a miss here is no error.
    if (place != record->receivers.end() && place->obj == &receiver) record->receivers.erase(place);
}

EntityController* AoeManager::GetClosestReceiver(const EntityController& source, bool ignoreStealth) {
    return PickAoeReceiver(source, -1, ignoreStealth, false);
}

EntityController* AoeManager::GetClosestReceiverInRange(const EntityController& source, float minRange,
                                                        bool ignoreStealth) {
    return PickAoeReceiver(source, minRange, ignoreStealth, false);
}

EntityController* AoeManager::GetFarthestReceiverInRange(const EntityController& source, float minRange,
                                                         bool ignoreStealth) {
    return PickAoeReceiver(source, minRange, ignoreStealth, true);
}

std::vector<EntityController::Ref> AoeManager::GetReceiversInRange(const EntityController& source, bool ignoreStealth) {
    std::vector<EntityController::Ref> units;
    if (const AoeSource* record = FindAoeSource(source))
        for (const AoeReceiver& receiver : record->receivers)
            if (receiver.obj && (ignoreStealth || !receiver.obj->IsStealth())) units.push_back(receiver.obj);
    return units;
}

}  // namespace game
