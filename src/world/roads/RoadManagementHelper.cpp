/*
 * Packs all roads of a city into one record and hands a loaded record on to RoadMgr. LoadObject
 * keeps the record and registers its entity as the keeper; the tiles themselves are made later by
 * RoadMgr. GetSaveObject returns the loaded record until the world is populated, and then builds a
 * new one from the roads in the simulation. Level, health and upgrade are taken from a single
 * road, because the network shares them.
 */
#include "world/roads/RoadManagementHelper.h"

#include <string>
#include <vector>

#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/roads/RoadMgr.h"

namespace game {

namespace {

// Saving and loading both use these keys, so changing one makes the records already stored lose
// that part.
constexpr const char *ROAD_PLACES = "roadIdToPositionData", *UPGRADING_ROAD = "upgradingRoadId",
                     *NETWORK_LEVEL = "sH_level", *NETWORK_HEALTH = "sH_health", *ROAD_UPGRADE = "upgradeHelper";

// The road under upgrade, else the first.
EntityController* FindRepresentative(RoadManagementHelper::Roads roads) {
    // The road under upgrade comes first because its upgrade data describes the running job.
    for (const engine::Ref<EntityController>& road : roads)
        if (RoadMgr::IsRoadNetworkUpgrading() && road->uniqueId() == RoadMgr::GetUpgradingRoadId()) return road.Get();
    return roads.empty() ? nullptr : roads.front().Get();
}

JsonValue MapOrNothing(const JsonValue& value) {
    // Anything but a map becomes null, which RoadMgr::CreateRoads takes as no roads to make.
    return value.IsMap() ? value : JsonValue();
}

}  // namespace

JsonValue RoadManagementHelper::MakeRecord(Roads roads) {
    JsonValue places = JsonValue::MakeMap();
    for (const engine::Ref<EntityController>& road : roads)
        places.Set(std::to_string(road->uniqueId()), road->isobody->GetSaveObjectAsString());
    // Places that couldn't be turned into roads are written back as they were, so a save doesn't
    // lose them. A living road with the same id wins.
    for (const auto& [id, place] : RoadMgr::GetUnreadRoads().Entries())
        if (!places.Has(id)) places.Set(id, place);
    EntityController* road = FindRepresentative(roads);
    const JsonValue upgrade = road ? road->GetUpgradeHelperData() : JsonValue();
    // Without a road, level and health are -1, and RoadMgr applies only values above 0.
    return JsonValue::MakeMap({
        {ROAD_PLACES, std::move(places)},
        {UPGRADING_ROAD, RoadMgr::GetUpgradingRoadId()},
        {NETWORK_LEVEL, road ? road->GetStats().Get(TagEnum::level) : -1},
        {NETWORK_HEALTH, road ? road->GetStats().Get(TagEnum::HEALTH) : -1},
        {ROAD_UPGRADE, upgrade.IsMap() ? upgrade : JsonValue::MakeMap()},
    });
}

JsonValue RoadManagementHelper::GetSaveObject() {
    // Until then some roads may not be in the simulation yet, and a new record would leave them
    // out.
    if (!GlobalVars::isWorldFinishedPopulating) {
        DBG::Log("[ROAD] Trying to save before the world is populated");
        if (m_loadedSaveObj.IsNull())
            DBG::Log("[ROAD] Trying to save roads when none are available!", DBG::ERROR);
        else
            DBG::Log("[ROAD] Saving loaded object");
        return m_loadedSaveObj;
    }
    std::vector<engine::Ref<EntityController>> roads;
    for (const engine::Ref<EntityController>& road : TagQuery::All(TagEnum::road))
        if (road && road->isobody) roads.push_back(road);
    // A record that couldn't be read is kept until the city has roads again.
    if (roads.empty() && !m_loadedSaveObj.IsNull() && !m_loadedSaveObj[ROAD_PLACES].IsMap()) return m_loadedSaveObj;
    return m_loadedSaveObj = MakeRecord(roads);
}

void RoadManagementHelper::LoadObject(const JsonValue& record) {
    m_loadedSaveObj = record;
    if (!record[ROAD_PLACES].IsMap())
        DBG::Log("[ROAD] The city's roads can't be read; their record is kept", DBG::ERROR, DBG::World);
    RoadMgr::SetHelper(&ec);
    // Numbers missing from the record read as -1, meaning unset.
    RoadMgr::SetData({.m_roadIdToPosDict = MapOrNothing(record[ROAD_PLACES]),
                      .m_roadLevel = record[NETWORK_LEVEL].ToInt(-1),
                      .m_roadHealth = record[NETWORK_HEALTH].ToInt(-1),
                      .m_upgradingRoadId = record[UPGRADING_ROAD].ToInt(-1),
                      .m_upgradeHelper = MapOrNothing(record[ROAD_UPGRADE])});
}

REGISTER_HELPER(RoadManagementHelper, RoadManagementConfig);

REGISTER_HELPER_CONFIG(RoadUpgradeHelperConfig);

}  // namespace game
