/*
 * Holds the state that a city's roads share: the network's record, the road under upgrade and the
 * entity that saves them all. On loading, SetData stores the record and CreateRoads makes tiles
 * from it, after turning separately saved roads into such a record if need be. During play,
 * SetUpgradingRoad opens an upgrade, and finishing, cancelling or removing that road closes it.
 * All of this lives in one static object, so without Reset the ids and unread places of one city
 * would carry over into the next.
 */
#include "world/roads/RoadMgr.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <utility>
#include <vector>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/CitySettings.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "world/buildings/TownHallHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/roads/RoadManagementHelper.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game {

namespace {

struct RoadMgrState : RoadMgr::Network {
    RoadMgr::EntityRef m_upgradingRoad;
    int32_t m_lastUpgradingRoadId = -1;  // whose upgrade was finished last; -1 while one runs
    RoadMgr::EntityRef m_helper;
    JsonValue unreadRoads;
    uint32_t changes = 0;  // roads laid or moved so far
};

RoadMgrState& Roads() {
    // Allocated once and never deleted, so its references aren't torn down while the program
    // exits.
    static auto* state = new RoadMgrState;
    return *state;
}

using RoadQueue = RoadMgr::EntityQueue;

// Splits the queue in two: roads are returned, the rest stays in its old order, and null entries
// are dropped from both.
RoadQueue TakeRoads(RoadQueue& queue) {
    RoadQueue roads, others;
    for (const RoadMgr::EntityRef& entity : queue)
        if (entity) (entity->entityId == TagEnum::road ? roads : others).push_back(entity);
    queue = std::move(others);
    return roads;
}

void FindKeeper(const RoadQueue& queue) {
    // If the queue holds several keepers, the last one counts.
    for (const RoadMgr::EntityRef& entity : queue)
        if (entity && entity->entityId == TagEnum::roadManager) RoadMgr::SetHelper(entity.Get());
}

// Creates the entity that saves all roads from now on. Returns false if that fails.
bool MakeKeeper(const RoadQueue& roads) {
    EntityController* keeper = EntityFactory::CreateEntityByConfig(TagEnum::roadManager, *Main::pm());
    auto* helper = keeper ? keeper->Get<RoadManagementHelper>() : nullptr;
    if (!helper) return false;
    DBG::Log("[ROAD] Performing initial road conversion");
    // The roads of a city that is being loaded haven't reported their upgrade yet.
    const auto upgrading = std::ranges::find_if(roads, [](const auto& road) { return road->IsUpgrading(); });
    // Has to come before MakeRecord, which asks RoadMgr for this id, both to store it and to find
    // the road whose level and job it copies.
    if (upgrading != roads.end()) Roads().m_upgradingRoadId = (*upgrading)->uniqueId();
    // LoadObject also registers the keeper and passes the record to SetData, so CreateRoads then
    // makes the tiles just as it does from a stored record.
    helper->LoadObject(RoadManagementHelper::MakeRecord(std::vector(roads.begin(), roads.end())));
    Main::InsertEntity(*keeper);
    return true;
}

void DeleteRoads(const RoadQueue& roads) {
    DBG::Log("[ROAD] Deleting existing roads before creating them via the RoadManager");
    for (const RoadMgr::EntityRef& road : roads) {
        Main::DeleteGameObject(*road);
        EntityFactory::DismissObject(*road);
    }
}

void ConvertRoads(RoadQueue& queue, RoadQueue& postQueue) {
    // Works on a copy, so an early return leaves the caller's queue untouched.
    RoadQueue others = queue;
    const RoadQueue roads = TakeRoads(others);
    // The tests run from left to right: a keeper is made only if there is none yet and the
    // player's age is above 1.
    const bool isNew = !RoadMgr::HasHelper() && Main::pm()->GetAge() > 1 && MakeKeeper(roads);
    if (!RoadMgr::HasHelper()) return;
    if (isNew) others.emplace_back(RoadMgr::GetHelperEntity());
    if (!isNew && roads.empty()) return;
    if (!roads.empty()) DeleteRoads(roads);
    // Both queues end up alike, without the old road entities and with the keeper if it is new.
    // The roads return as tiles made from the record.
    queue = postQueue = std::move(others);
}

// Earlier versions gave a new road the place 0, 0 in all layouts but the one in use. That counts as not placed where
// the town hall covers the cell or has no place itself, and where another road stands there already.
void LeaveMiddle(EntityController& road, const EntityController& townHall, std::set<size_t>& taken) {
    std::vector<engine::Vector3> places = road.isobody->GetLayoutPositions();
    const std::vector<engine::Vector3> halls = townHall.isobody->GetLayoutPositions();
    const engine::Vector3 reach = townHall.isobody->box() / 2;
    const auto inUse = static_cast<size_t>(Main::pm()->m_currentBaseLayout);
    for (size_t i = 0; i < places.size(); ++i) {
        // In the layout in use, 0, 0 may be a place that the player chose, so it is left alone.
        if (i == inUse || places[i] != engine::Vector3()) continue;
        // A town hall box of 4 by 4 reaches 2 each way: standing at (1, 1) it covers the middle,
        // at (2, 0) it doesn't.
        const bool isCovered = std::abs(halls[i].x) < reach.x && std::abs(halls[i].y) < reach.y;
        // The insert is reached only if the first two tests fail. The first road there then claims
        // the middle of layout i and keeps it; each later one finds it taken and becomes unplaced.
        if (isCovered || halls[i] == IsoBody::NOT_PLACED_POSITION || !taken.insert(i).second)
            places[i] = IsoBody::NOT_PLACED_POSITION;
    }
    road.isobody->SetLayoutPositions(places);
}

// Null for a place that can't be read.
EntityController* MakeRoad(int32_t id, const JsonValue& place) {
    RoadMgrState& state = Roads();
    EntityController* road = EntityFactory::CreateEntityByConfig(TagEnum::road, *RoadMgr::GetHelperEntity()->pm);
    if (!road) return nullptr;
    if (!place.AsText() || !road->isobody || !road->isobody->SetIsobodyFromString(*place.AsText())) {
        EntityFactory::DismissObject(*road);
        return nullptr;
    }
    // The tile gets its saved id back, since the record names the upgrading road by that id.
    road->SetUniqueId(id);
    // A level or health of 0 or below means unset and leaves the new road's own values.
    if (state.m_roadLevel > 0) road->GetStats().Add(TagEnum::level, state.m_roadLevel);
    if (state.m_roadHealth > 0) road->GetStats().Add(TagEnum::HEALTH, state.m_roadHealth);
    if (auto* levels = road->Get<UpgradeHelper>()) levels->FinalFactory();  // the level's toll rate and capacity
    // Only the named road receives the saved job; the other tiles carry just the common level and
    // health.
    if (state.m_upgradingRoadId == id && id != -1) {
        road->SetUpgradeHelperData(state.m_upgradeHelper);
        state.m_upgradingRoad = road;
    }
    return road;
}

void MakeKeptRoads(RoadMgrState& state, const RoadQueue& city) {
    DBG::Log("[ROAD] Creating {0} roads", state.m_roadIdToPosDict.Count());
    const auto townHall = std::ranges::find_if(
        city, [](const auto& entity) { return entity && entity->entityId == TagEnum::town_hall && entity->isobody; });
    // Null away from the home city or without a town hall, and then the places at 0, 0 stay as
    // they are.
    const RoadMgr::EntityRef ownTownHall = Main::IsOnHomeBlob() && townHall != city.end() ? *townHall : nullptr;
    std::set<size_t> layoutsWithRoadInMiddle;
    for (const auto& [id, place] : state.m_roadIdToPosDict.Entries()) {
        // The keys are text. One that isn't a number is kept among the unread roads together with
        // its place, and MakeRecord saves it again.
        const auto number = JsonValue(id).To<int32_t>();
        EntityController* road = number ? MakeRoad(*number, place) : nullptr;
        if (road && ownTownHall) LeaveMiddle(*road, *ownTownHall, layoutsWithRoadInMiddle);
        if (road)
            Main::AddToSimulation(road);
        else
            state.unreadRoads.Set(id, place);
    }
}

}  // namespace

void RoadMgr::Reset() {
    Roads() = {};
}

void RoadMgr::CreateRoads(EntityQueue& queue, EntityQueue& postQueue) {
    RoadMgrState& state = Roads();
    // Comes before the conversion, so that a keeper already in the queue prevents a second one.
    FindKeeper(queue);
    if (GlobalVars::RoadManagerConversionEnabled && Main::IsOnHomeBlob()) ConvertRoads(queue, postQueue);
    // A crash just after a cancelled upgrade may have left its road named.
    if (state.m_upgradeHelper["nextState"].ToText() != UpgradeHelper::STATE_UPGRADING) state.m_upgradingRoadId = -1;
    // Follows the check of the upgrading id, because MakeRoad hands the saved job to the road with
    // that id.
    if (state.m_roadIdToPosDict.IsMap() && HasHelper()) MakeKeptRoads(state, queue);
    if (!state.m_upgradingRoad) state.m_upgradingRoadId = -1;  // a road that is no more can't be upgraded
}

void RoadMgr::SetData(Network network) {
    // Assigns only the Network part. The keeper, which LoadObject sets just before, and the unread
    // roads stay as they are.
    static_cast<Network&>(Roads()) = std::move(network);
}

const JsonValue& RoadMgr::GetUnreadRoads() {
    return Roads().unreadRoads;
}

void RoadMgr::SetHelper(EntityController* keeper) {
    Roads().m_helper = keeper;
}

EntityController* RoadMgr::GetHelperEntity() {
    return Roads().m_helper.Get();
}

void RoadMgr::TakeNetworkLevel(EntityController& entity) {
    const SimpleAttribs& attributes = Main::pm()->attribs;
    if (entity.HasTag(TagEnum::road) && attributes.Has(PlayerModel::ROAD_LEVEL))
        entity.SetLevel(static_cast<int>(attributes.GetNumber(PlayerModel::ROAD_LEVEL)));
}

void RoadMgr::CheckConnectionsSoon() {
    // Each call takes a new number and only the newest passes the test a frame later. Three calls
    // in a frame take, say, 5, 6 and 7, and the town hall is checked once, by 7.
    Util::WaitForNextFrame([change = ++Roads().changes] {
        if (change == Roads().changes) TownHallHelper::CheckCurrentTownHall(true);
    });
}

void RoadMgr::SetUpgradingRoad(EntityController& road) {
    RoadMgrState& state = Roads();
    state.m_upgradingRoadId = road.uniqueId();
    // Back to -1, or FinishRoadUpgrade would take this upgrade for one already finished and
    // return.
    state.m_lastUpgradingRoadId = -1;
    state.m_upgradingRoad = &road;
    Main::UpdateEntity(road);
}

EntityController* RoadMgr::GetUpgradingRoad() {
    return Roads().m_upgradingRoad.Get();
}

int32_t RoadMgr::GetUpgradingRoadId() {
    return Roads().m_upgradingRoadId;
}

void RoadMgr::FinishRoadUpgrade() {
    RoadMgrState& state = Roads();
    // Makes repeated calls harmless: once road 17 is finished this holds 17, and later calls
    // return here without a warning until another upgrade starts.
    if (state.m_lastUpgradingRoadId != -1) return;
    if (!state.m_upgradingRoad)
        return DBG::Log("[ROAD] Tried finishing a road upgrade when there wasn't one going on.", DBG::WARN);
    // Both fields are cleared before the road is saved, so the state no longer names an upgrading
    // road at that point.
    state.m_lastUpgradingRoadId = std::exchange(state.m_upgradingRoadId, -1);
    const EntityRef road = std::exchange(state.m_upgradingRoad, nullptr);
    Main::UpdateEntity(*road);
}

void RoadMgr::CancelRoadUpgrade() {
    // Taken first, because FinishRoadUpgrade clears the reference and the job couldn't be reached
    // afterwards.
    const EntityRef road = GetUpgradingRoad();
    // Before the job is cancelled, because that saves the network's record at once.
    FinishRoadUpgrade();
    if (road) road->CancelUpgrade();
}

void RoadMgr::OnRoadRemoved(const EntityController& road) {
    RoadMgrState& state = Roads();
    // Removing another tile doesn't touch the upgrade; only the loss of the upgrading road ends
    // it.
    if (road.uniqueId() != state.m_upgradingRoadId) return;
    state.m_upgradingRoadId = -1;
    state.m_upgradingRoad = nullptr;
}

}  // namespace game
