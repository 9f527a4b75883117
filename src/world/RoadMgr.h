#pragma once

#include <cstdint>
#include <deque>
#include <span>
#include <string>

#include "core/JsonValue.h"
#include "engine/Ref.h"

namespace game {

class EntityController;
class RoadManagementHelper;

// All roads of a city form one network: one level, one health, one upgrade at a time. From the second age on, a single
// entity keeps the roads of a saved city, and the roads are made from its record at each load.
struct RoadMgr {
    using EntityRef = engine::Ref<EntityController>;
    using EntityQueue = std::deque<EntityRef>;

    static void Reset();  // before each world
    // Adds the roads of the kept record to a world whose saved entities wait in the queues. A city that still saves
    // each road by itself is converted on the way.
    static void CreateRoads(EntityQueue& queue, EntityQueue& postQueue);

    // The network's record: which roads there are, and what they have in common.
    struct Network {
        JsonValue m_roadIdToPosDict;  // unique id to place, as texts; null until one is loaded
        int32_t m_roadLevel = -1, m_roadHealth = -1;
        int32_t m_upgradingRoadId = -1;  // -1: none
        JsonValue m_upgradeHelper;       // of the road that is upgraded
    };
    static void SetData(std::span<const EntityRef> roads);
    static void SetData(Network network);
    static const Network& GetData();

    // The entity that keeps the roads.
    static void SetHelper(RoadManagementHelper* helper);
    static bool HasHelper();
    static EntityController* GetHelperEntity();

    // --- the network's upgrade
    static void SetUpgradingRoad(EntityController& road);
    static EntityController* GetUpgradingRoad();
    static bool IsRoadNetworkUpgrading();
    static void FinishRoadUpgrade();  // once for each upgrade; more calls do nothing
    static void CancelRoadUpgrade();
    static void OnRoadRemoved(const EntityController& road);  // it can't be upgraded any more
};

}  // namespace game
