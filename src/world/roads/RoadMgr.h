#pragma once

#include <cstdint>
#include <deque>
#include <span>

#include "core/io/JsonValue.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// All roads of a city form one network: one level, one health, one upgrade at a time. From the second age on, a single
// entity keeps the roads of a saved city, and they are made from its record at each load.
struct RoadMgr {
    using EntityRef = engine::Ref<EntityController>;
    using EntityQueue = std::deque<EntityRef>;

    // The network's data in a saved record.
    struct Network {
        JsonValue m_roadIdToPosDict;  // unique id to place, as texts; null until one is loaded
        int32_t m_roadLevel = -1, m_roadHealth = -1;
        int32_t m_upgradingRoadId = -1;  // -1: none
        JsonValue m_upgradeHelper;       // of the road that is upgraded
    };

    static void Reset();  // before each world
    // Adds the roads of the kept record to a world whose saved entities wait in the queues. A city that still saves
    // each road by itself is converted on the way.
    static void CreateRoads(EntityQueue& queue, EntityQueue& postQueue);
    static void SetData(Network network);
    static const JsonValue& GetUnreadRoads();  // entries that made no road; they are saved as they came

    // The entity that keeps the roads.
    static void SetHelper(EntityController* keeper);
    static bool HasHelper() { return GetHelperEntity() != nullptr; }
    static EntityController* GetHelperEntity();

    static void TakeNetworkLevel(EntityController& entity);  // a new road begins on it; others stay as they are
    // Makes the town hall update its road connections in the next fixed step, once for all changes until then.
    static void CheckConnectionsSoon();

    // --- the network's upgrade
    static void SetUpgradingRoad(EntityController& road);
    static EntityController* GetUpgradingRoad();
    static int32_t GetUpgradingRoadId();
    static bool IsRoadNetworkUpgrading() { return GetUpgradingRoadId() != -1; }
    static void FinishRoadUpgrade();  // once for each upgrade: more calls do nothing
    static void CancelRoadUpgrade();
    static void OnRoadRemoved(const EntityController& road);  // nothing can be upgraded through it any more
};

}  // namespace game
