#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// Knows which units are within reach of each defence, trap and marker, so that none of them scans the battlefield. A
// source marks the cells around it; the world grid reports each unit that enters or leaves such a cell.
struct AoeManager {
    // A unit qualifies when one of its sides and one of its ways of moving are set.
    enum PossibleTargets : int32_t {
        PlayerTroop = 1,
        Defender = 2,
        Ground = 4,
        Air = 8,
        Hover = 16,
        PlayerGround = PlayerTroop | Ground,
        PlayerAir = PlayerTroop | Air,
        PlayerHover = PlayerTroop | Hover,
        PlayerGroundAir = PlayerGround | Air,
        PlayerGroundHover = PlayerGround | Hover,
        PlayerAirHover = PlayerAir | Hover,
        PlayerAll = PlayerGroundAir | Hover,
        DefenderGround = Defender | Ground,
        DefenderAir = Defender | Air,
        DefenderHover = Defender | Hover,
        DefenderGroundAir = DefenderGround | Air,
        DefenderGroundHover = DefenderGround | Hover,
        DefenderAirHover = DefenderAir | Hover,
        DefenderAll = DefenderGroundAir | Hover,
        Everything = PlayerAll | DefenderAll,
    };
    friend bool FromText(std::string_view name, PossibleTargets& targets);
    static PossibleTargets GetPossibleTargetFlags(TagEnum targetKind);

    static void Reset();  // before a new world

    // A source that is registered already keeps its first range and targets.
    static void RegisterAoeSource(EntityController& source, PossibleTargets targets, float minRange, float maxRange);
    static void UnregisterAoeSource(EntityController& source);  // logs an error for one that isn't registered
    static bool IsSource(const EntityController& entity);

    // Called by the world grid.
    static void RegisterAoeReceiver(EntityController& source, EntityController& receiver);
    static void UnregisterAoeReceiver(EntityController& source, EntityController& receiver);

    // Living receivers, ranked by their distance when they entered their cell. Here `ignoreStealth` skips stealthy
    // units. The "in range" forms also skip those that are now within minRange.
    static EntityController* GetClosestReceiver(const EntityController& source, bool ignoreStealth);
    static EntityController* GetClosestReceiverInRange(const EntityController& source, float minRange,
                                                       bool ignoreStealth);
    static EntityController* GetFarthestReceiverInRange(const EntityController& source, float minRange,
                                                        bool ignoreStealth);
    // A copy, oldest unit first, with the dead ones. Here `ignoreStealth` includes stealthy units.
    static std::vector<engine::Ref<EntityController>> GetReceiversInRange(const EntityController& source,
                                                                          bool ignoreStealth);
};

}  // namespace game
