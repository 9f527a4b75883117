/*
 * Keeps the city supplied with the boxes of the current event. A tick either asks the server for
 * drops or places at most one waiting drop, and does neither while a request is under way. The
 * reply refills the queue, sets the time of the next request and removes the oldest boxes above
 * the event's limit. The queue isn't saved: drops not yet placed are listed by the server again.
 */
#include "world/visitors/SupplyDropSpawnerHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "server/requests/ServerItems.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilPlacement.h"
#include "world/visitors/SupplyDropEventConfig.h"
#include "world/visitors/SupplyDropHelper.h"

namespace game {
namespace {

constexpr double SUPPLY_DROP_RETRY_SECONDS = 60;  // also the least time between two requests

// The oldest first.
EntityController::Entities EventBoxes() {
    // Emissary boxes share the tag but must neither count towards the event's limit nor be deleted
    // for it.
    EntityController::Entities boxes = TagQuery::AllAlive(TagEnum::supplydrop);
    std::erase_if(boxes, [](const auto& box) { return !box->IsEventSupplyDrop(); });
    std::ranges::stable_sort(boxes, {}, [](const auto& box) { return box->uniqueId(); });
    return boxes;
}

}  // namespace

// This can run on every sync, so it also counts spawners that are still queued; otherwise two
// calls in a row would add two.
void SupplyDropSpawnerHelper::EnsureSpawner() {
    if (!Main::IsAtPeacefulHome() || !Main::gameConfig().supplyDropEventConfig ||
        Main::GetNumInSimulationAndQueue(TagEnum::supplydrop_spawner) > 0)
        return;
    if (auto* spawner = EntityFactory::CreateEntityByConfig(TagEnum::supplydrop_spawner, *Main::pm()))
        Main::AddToSimulation(spawner);
}

// With both times at 0, the next tick that gets through the checks fetches at once.
void SupplyDropSpawnerHelper::Reset() {
    m_supplyDropsToSpawn.clear();
    m_eventHash.clear();
    m_nextFetchTime = m_nextPlaceTime = 0;
    m_fetchingSupplyDrops = false;
}

void SupplyDropSpawnerHelper::SimTick() {
    // A copy of the shared pointer keeps this event alive for the whole tick, even if the config
    // is replaced.
    const auto event = Main::gameConfig().supplyDropEventConfig;
    if (!Main::IsAtPeacefulHome() || GlobalVars::inMapEditorMode || !event || event->lootTableId.empty()) return;
    if (m_fetchingSupplyDrops) return;
    // Drops of an earlier event must not be placed under the new one, so the queue and the times
    // start afresh.
    if (m_eventHash != event->dataHash) {
        Reset();
        m_eventHash = event->dataHash;
    }
    const double now = Main::getTime();
    if (now > m_nextFetchTime) return Fetch(*event);
    if (m_supplyDropsToSpawn.empty() || now < m_nextPlaceTime) return;
    // A drop that finds no place stays at the front and is tried again after 60 seconds, because
    // the search is likely to fail again on the next tick.
    if (Place(m_supplyDropsToSpawn.front(), *event))
        m_supplyDropsToSpawn.pop_front();
    else
        m_nextPlaceTime = now + SUPPLY_DROP_RETRY_SECONDS;
}

void SupplyDropSpawnerHelper::Fetch(const SupplyDropEventConfig& event) {
    m_fetchingSupplyDrops = true;
    ServerHVMREST::FlushAllBatches();  // the server sends a drop until it finds it in a saved box
    // The callback holds its own copy of the event, since the parameter is only a reference, and a
    // Ref to the entity, which may be gone when the reply comes.
    ServerHVMREST::GetSupplyDrops(event.dataHash,
                                  [spawner = EntityController::Ref(&ec), event](const JsonValue& reply) {
                                      if (spawner)
                                          spawner->Get<SupplyDropSpawnerHelper>()->GetSupplyDropsCallback(event, reply);
                                  });
}

// The flag is cleared and a retry time set before any return, so a failed request neither blocks
// the spawner nor repeats on the next tick.
void SupplyDropSpawnerHelper::GetSupplyDropsCallback(const SupplyDropEventConfig& event, const JsonValue& reply) {
    const double now = Main::getTime();
    m_fetchingSupplyDrops = false;
    m_nextFetchTime = now + SUPPLY_DROP_RETRY_SECONDS;
    if (reply.IsNull() || !Main::IsAtPeacefulHome()) return;
    const double lastDrop = reply["last_drop"].IsNumber() ? reply["last_drop"].ToDouble() / 1000 : now;
    // With a last drop at 1000 and a rate of 3600, the next request is due after 4600. If it is
    // already 5000, the minimum wait applies and gives 5060.
    m_nextFetchTime = std::max(m_nextFetchTime, lastDrop + event.respawnRateSeconds);

    // The reply lists all drops that the server hasn't seen in the city, so it replaces those that still wait.
    m_supplyDropsToSpawn.clear();
    const EntityController::Entities boxes = EventBoxes();
    for (const JsonValue& drop : reply["drops"].Items()) {
        SupplyDropLoot loot = SupplyDropLoot::LoadFromServer(drop);
        loot.eventHash = event.dataHash;
        loot.endDate = event.endDate;
        loot.lootTableName = reply["lootTableName"].ToText();
        // The server may list a drop whose box already stands in the city; comparing ids keeps it
        // from being placed twice.
        const auto holdsIt = [&](const auto& box) { return box->GetSupplyDropLoot()->id == loot.id; };
        if (std::ranges::none_of(boxes, holdsIt)) m_supplyDropsToSpawn.push_back(std::move(loot));
    }
    // Runs after the queue is filled, because waiting drops count towards the limit too.
    DeleteOldSupplyDrops(event);
}

// With 4 boxes, 3 waiting drops and a limit of 5, the excess is 2 and the two oldest boxes go.
// Waiting drops are not removed, and an excess of 0 or less deletes nothing.
void SupplyDropSpawnerHelper::DeleteOldSupplyDrops(const SupplyDropEventConfig& event) {
    const EntityController::Entities boxes = EventBoxes();
    auto excess = std::ssize(boxes) + std::ssize(m_supplyDropsToSpawn) - event.maxSupplyDrops;
    for (const auto& box : boxes)
        if (excess-- > 0) box->Get<SupplyDropHelper>()->DeleteSelf();
}

// Halfway to the edge of the land, where the player will see it, or at the nearest free place.
bool SupplyDropSpawnerHelper::Place(const SupplyDropLoot& loot, const SupplyDropEventConfig& event) {
    constexpr int SEARCH_RADIUS = 30;
    EntityController* box = EntityFactory::CreateEntityByConfig(TagEnum::supplydrop, *ec.pm);
    if (!box) return false;
    // Without a destination area the search starts at the origin. An area at x = 40 makes it start
    // at x = 20.
    const auto spot =
        Util::FindCanPlaceSpot(*box, Util::TryToGetDestinationArea().value_or(engine::Vector3{}) * 0.5f, SEARCH_RADIUS);
    // The box was created to test whether it fits, so it has to be dismissed when it doesn't.
    if (!spot) {
        EntityFactory::DismissObject(*box);
        return false;
    }
    // The details must be set before the box enters the simulation, as its display then reads the
    // sprite name and its tick checks the event hash.
    box->SetSupplyDropDetails(loot, event);
    box->ForcePosition(*spot);
    Main::AddToSimulation(box);
    Main::InsertEntity(*box);
    return true;
}

REGISTER_HELPER(SupplyDropSpawnerHelper, SupplyDropSpawnerHelperConfig);

}  // namespace game
