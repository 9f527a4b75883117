/*
 * Brings entities into the simulation, takes them out and finds them by tag or id. AddToSimulation
 * checks an entity and queues it; the Process methods then register it with World, activate it and
 * notify it, either spread over frames by coroutines or within one call. RemoveFromSimulation
 * unregisters an entity at once but leaves the release to a later step. All of them share the
 * queues and lists in MainContext, whose EntityRef handles can be empty and are tested before use.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/loading/MainContent.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/ai/TroopSpreader.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "engine/Scene.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "ui/hud/MainHud.h"
#include "world/citizens/CitizenHomeHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/WorldGrid.h"

// The entities that take part in the shown city or battle: how they enter, leave and are found. An accepted entity
// passes through two queues: the first adds it, the second notifies it once the others have been added, too.
namespace game {
namespace {

// An entity that is added twice must not tick twice.
bool IsThereAlready(const MainContext& main, EntityController& entity) {
    return std::ranges::count(main.entitiesToAddQueue, &entity) > 0 ||
           std::ranges::count(main.entitiesInSimulation, &entity) > 0;
}

// World wars leave out decorations and things to gather.
bool IsUnwantedHere(const EntityController& entity) {
    return !Main::IsAtPeacefulHome() && BattleMgr::IsWorldWar() && entity.IsNonCritical();
}

bool MayEnter(const EntityController& entity) {
    // A town hall may come with an invalid position, because AddToSimulation resets it. Other
    // entities with one get in only at home or with the verification switched off.
    return entity.entityId == TagEnum::town_hall || entity.IsPositionValid() || Main::IsAtPeacefulHome() ||
           GlobalVars::DisableIsobodyVerification;
}

bool IsForAnotherPlayState(const EntityController& entity) {
    // Asked when an entity leaves the queue, not when it is added, so the state at that moment
    // counts. At home everything stays; elsewhere supply drops go, and merchants stay only on a
    // visit.
    if (Main::IsAtPeacefulHome()) return false;
    const bool isDrop = entity.HasTag(TagEnum::supplydrop) || entity.HasTag(TagEnum::emissary_supplydrop);
    return isDrop || (!Main::IsVisiting() && entity.HasTag(TagEnum::merchant));
}

PlayerModel* OwnerOfShownCity() {
    return Main::IsAtPeacefulHome() ? Main::pm() : BattleMgr::GetDefenderModel();
}

// Until the city has grown to the larger map, these stand at its old edge.
void PlaceAtOldEdge(EntityController& entity) {
    if (!GlobalVars::DoMapExpansion || Main::IsInSinglePlayerAttack()) return;
    if (!entity.HasTag(TagEnum::alliance_gate) && !entity.HasTag(TagEnum::emissary_spawn_point)) return;
    const PlayerModel* owner = OwnerOfShownCity();
    // An unknown owner or at least one expansion leaves the entity where it is.
    if (!owner || owner->GetTotalStat(TagEnum::STAT_MAP_EXPANSION) >= 1) return;
    entity.ForcePosition({0, 28, 0});
    entity.SyncLayouts();
    if (Main::IsAtPeacefulHome()) Main::UpdateEntity(entity);
}

void EnterSimulation(MainContext& main, EntityController& entity) {
    main.entitiesByUniqueId.Set(entity.uniqueId(), Main::EntityRef(&entity));
    // Has to come before the two building calls, so that World registers the entity at its final
    // place.
    PlaceAtOldEdge(entity);
    main.entitiesInSimulation.emplace_back(&entity);
    World::StartObjectBuilding(entity);
    World::CompleteObjectBuilding(entity);
    entity.Object().SetActive(true);
    if (auto* home = entity.Get<CitizenHomeHelper>()) home->FillIfEmpty();
    entity.OnAddedToSimulation();
    // Comes last, when the entity is registered, active and has had its notice of being added.
    if (Main::IsInAttackState() || Main::IsInReplay()) entity.OnAttackModeInit();
}

Main::EntityRef TakeFirst(std::deque<Main::EntityRef>& queue) {
    // The queue mustn't be empty, so callers test that first. The handle is copied, because a
    // reference to the front would dangle after the pop.
    const Main::EntityRef entity = queue.front();
    queue.pop_front();
    return entity;
}

// All time-sliced loaders share one counter.
bool IsSliceOver() {
    // Looks at the frame's time only on every InitSpeed-th call: with a speed of 4 and a counter
    // that starts at 0, calls 1, 5 and 9 do so and the others return false at once. The max keeps
    // a speed of 0 from causing a division by zero.
    return GlobalVars::initCounter++ % std::max(1, GlobalVars::InitSpeed) == 0 && !engine::Scene::HasTimeLeft();
}

engine::Task ProcessQueue(Main::Action OnComplete, int32_t timeslice) {
    MainContext& main = Main::Context();
    while (Main::ShouldPauseForBundleDownload()) co_await engine::NextFrame();
    // Goes by index and reads the size anew, because the call may add entities, which would
    // invalidate the iterators of a deque. Those added at the end still get their call.
    for (size_t i = 0; i < main.entitiesToAddQueue.size(); ++i)
        if (EntityController* entity = main.entitiesToAddQueue[i].Get()) entity->OnPreAddedToSimulation();
    co_await engine::NextFrame();
    // Entities that are queued during the loop are handled, too. The second queue isn't touched
    // here.
    while (!main.entitiesToAddQueue.empty()) {
        Main::ProcessElementFromEntityQueue();
        // With a timeslice of 0 the queue is emptied without a break; with any other value
        // IsSliceOver decides when to go on in the next frame.
        if (timeslice != 0 && IsSliceOver()) co_await engine::NextFrame();
    }
    if (OnComplete) OnComplete();
}

// Owns its list, which has to last over several frames. A handle can become empty during a pause
// and is therefore tested just before its use.
engine::Task AddAll(Main::Entities entities, Main::Action OnComplete) {
    static constexpr int ENTITIES_PER_FRAME = 50;
    int added = 0;
    for (const Main::EntityRef& entity : entities) {
        if (entity) Main::AddToSimulation(entity.Get());
        // Empty handles count as well, so the pauses come after places 50, 100 and so on in the
        // list.
        if (++added % ENTITIES_PER_FRAME == 0) co_await engine::NextFrame();
    }
    if (OnComplete) OnComplete();
}

EntityController* MakeFromRecord(PlayerModel& owner, const JsonValue& record) {
    const std::string kind = record["entityId"].ToText();
    const TagEnum tag = Tag::GetTagFromString(kind);
    // A name without a tag and a tag that the factory can't make both end in null, which the
    // caller skips.
    EntityController* entity =
        tag != TagEnum::NULL_TAG ? EntityFactory::CreateEntityByConfig(tag, owner, &record) : nullptr;
    if (!entity) DBG::Log("Unable to deserialized object {0} : it can't be made", DBG::ERROR, DBG::Main, kind);
    return entity;
}

engine::Task MakeAllFromRecords(std::shared_ptr<PlayerModel> model, JsonValue records,
                                Main::EntitiesAction OnComplete) {
    Main::Entities entities;
    for (const JsonValue& record : records.Items()) {
        if (record.IsNull()) continue;  // lists of saved entities may end in empty places
        if (EntityController* entity = MakeFromRecord(*model, record)) entities.emplace_back(entity);
        if (IsSliceOver()) co_await engine::NextFrame();
    }
    // Called without a test, so a callback must be given. It gets an empty list if nothing could
    // be made.
    OnComplete(std::move(entities));
}

}  // namespace

void Main::AddToSimulation(EntityController* entity) {
    MainContext& main = Context();
    // An entity that is there already is ignored rather than dismissed, because it is still in
    // use.
    if (!entity || IsThereAlready(main, *entity)) return;
    if (IsUnwantedHere(*entity) || !MayEnter(*entity)) return EntityFactory::DismissObject(*entity);
    // Town halls get here with an invalid position, as do other entities at home or without
    // verification. The town hall is reset, a forest_template is deleted and dismissed, and the
    // rest are queued as they are.
    if (!entity->IsPositionValid()) {
        if (entity->HasTag(TagEnum::town_hall)) entity->ResetPosition();
        if (entity->entityId == TagEnum::forest_template) {
            DeleteGameObject(*entity);
            return EntityFactory::DismissObject(*entity);
        }
    }
    main.entitiesToAddQueue.emplace_back(entity);
    main.entitiesToPostAddQueue.emplace_back(entity);
    if (!GlobalVars::isWorldFinishedPopulating && entity->HasTag(TagEnum::path_blocker))
        UpdatePathingGraphs(entity->GetBounds());
}

void Main::AddToSimulation(std::span<const EntityRef> entities) {
    // Loops over a copy, so that a change to the list behind the span can't disturb it.
    for (const EntityRef& entity : Entities(entities.begin(), entities.end())) AddToSimulation(entity.Get());
}

void Main::AddToSimulation(Entities entities, Action OnComplete) {
    // The adding pauses between frames, so a caller that needs all entities queued has to wait for
    // OnComplete.
    GetInstance()->StartTask(AddAll(std::move(entities), std::move(OnComplete)));
}

void Main::ProcessAddToSimulationQueue(Action OnComplete, int32_t timeslice) {
    GetInstance()->StartTask(ProcessQueue(std::move(OnComplete), timeslice));
}

void Main::EmptyAddToSimulationQueue() {
    // The queue is emptied before the first dismissal, so nothing called from there meets
    // half-dismissed entries. Entities wait in both queues, so the second is only cleared;
    // dismissing from it, too, would do so twice.
    for (const EntityRef& entity : std::exchange(Context().entitiesToAddQueue, {}))
        if (entity) EntityFactory::DismissObject(*entity);
    Context().entitiesToPostAddQueue.clear();
}

void Main::ProcessAddToSimulationQueueNow() {
    // The first queue has to be empty before the second is begun, or a notice could reach an
    // entity whose neighbours haven't entered yet.
    MainContext& main = Context();
    while (!main.entitiesToAddQueue.empty()) ProcessElementFromEntityQueue();
    while (!main.entitiesToPostAddQueue.empty()) ProcessElementFromPostEntityQueue();
}

void Main::ProcessElementFromEntityQueue() {
    MainContext& main = Context();
    const EntityRef entity = TakeFirst(main.entitiesToAddQueue);
    // The entity may have gone while it was waiting.
    if (!entity) return;
    if (IsForAnotherPlayState(*entity)) return EntityFactory::DismissObject(*entity);
    EnterSimulation(main, *entity);
}

void Main::ProcessElementFromPostEntityQueue() {
    if (const EntityRef entity = TakeFirst(Context().entitiesToPostAddQueue)) entity->OnPostAddedToSimulation();
}

bool Main::IsInAddToSimulationQueue(TagEnum tag) {
    return std::ranges::any_of(Context().entitiesToAddQueue,
                               [tag](const EntityRef& entity) { return entity && entity->HasTag(tag); });
}

int32_t Main::GetNumInSimulationAndQueue(TagEnum tag) {
    const MainContext& main = Context();
    const auto count = [tag](const auto& entities) {
        return static_cast<int32_t>(
            std::ranges::count_if(entities, [tag](const EntityRef& entity) { return entity && entity->HasTag(tag); }));
    };
    // The index doesn't list all kinds of buildings.
    const bool isListed = main.tagQuery && TagQuery::TagIsOnWhiteListHashSet(tag);
    // Waiting entities aren't in the simulation yet, so nothing is counted twice: 2 in the queue
    // and 5 in the simulation give 7. Without the index, or for a tag it doesn't list, the whole
    // simulation is searched.
    return count(main.entitiesToAddQueue) +
           (isListed ? main.tagQuery->Get(tag).Count() : count(main.entitiesInSimulation));
}

void Main::RemoveFromSimulation(EntityController* entity) {
    MainContext& main = Context();
    // An entity that waits for its removal already is left alone, so that it isn't unregistered
    // and notified twice.
    if (!entity || std::ranges::count(main.entitiesToRemove, entity)) return;
    TroopSpreader::FreeTarget(*entity);
    if (entity->IsPositionValid()) World::RemoveObjectBuilding(*entity);
    if (entity->Moves()) {
        const engine::Vector3 position = entity->isobody->position();
        // Units are registered by grid coordinates, so the present position is converted to find
        // the entry.
        World::RemoveUnit(World::GamePosToWorldPosX(position), World::GamePosToWorldPosY(position), *entity);
    }
    entity->OnRemovedFromSimulation();
    main.entitiesToRemove.emplace_back(entity);  // the fixed step gives it back to its pool
    // Skipped while the world is being populated.
    if (GlobalVars::isWorldFinishedPopulating) updateHud(pm());
}

void Main::RemoveCitizenFromSimulation(EntityController* entity) {
    if (!entity) return;
    // Unlike RemoveFromSimulation, this neither unregisters the citizen from World nor puts it on
    // the list of entities to remove.
    entity->OnRemovedFromSimulation();
    updateHud(pm());
}

EntityController* Main::GetObjectByUniqueId(int32_t id) {
    const EntityRef* found = Context().entitiesByUniqueId.Find(id);
    // Null stands for an unknown id as well as for an entity that has gone since it was indexed.
    return found ? found->Get() : nullptr;
}

Main::Entities Main::GetSimulationObjectsUsingTag(TagEnum tag) {
    return GetObjectsUsingTagFromList(Context().entitiesInSimulation, tag);
}

Main::Entities Main::GetObjectsUsingTagFromList(std::span<const EntityRef> entities, TagEnum tag) {
    Entities found;
    std::ranges::copy_if(entities, std::back_inserter(found),
                         [tag](const EntityRef& entity) { return entity && entity->HasTag(tag); });
    return found;
}

const Main::Entities& Main::GetObjectsInSimulation() {
    // The reference shows later changes. A loop whose body may add or remove entities needs
    // GetSimEntitiesCopy instead.
    return Context().entitiesInSimulation;
}

Main::Entities Main::GetSimEntitiesCopy() {
    return Context().entitiesInSimulation;
}

void Main::UpdatePathingGraphs() {
    constexpr auto HALF = static_cast<float>(PATHFINDING_GRID_SIZE) / 2;
    UpdatePathingGraphs(engine::Bounds{{}, {HALF, HALF, HALF}});
}

void Main::UpdatePathingGraphs(const engine::Bounds&) {
    // The area makes no difference: each request sets the same flag, so several of them before it
    // is read amount to one.
    Context().needsMeshRebuild = true;
}

void Main::RequestDelayedNavGridUpdate(const engine::Bounds& area) {
    Context().delayedNavGridUpdates.push_back(area);
}

void Main::DoDelayedGridUpdates() {
    // The list is taken out first, so a request made during the loop waits for the next call.
    for (const engine::Bounds& area : std::exchange(Context().delayedNavGridUpdates, {})) UpdatePathingGraphs(area);
}

void Main::RefreshAllDisplays() {
    for (const EntityRef& entity : GetSimEntitiesCopy()) {
        if (!entity) continue;
        // The cached art has to go before the update, which could otherwise use the old one.
        entity->InvalidateCachedArtset();
        entity->RefreshGarrisonedDefenderArt();
        entity->UpdateDisplay(false);
    }
}

void Main::RefreshAllDisplaysNow() {
    // The second loop starts when all entities have been through the first, and takes a new copy
    // of the list.
    RefreshAllDisplays();
    for (const EntityRef& entity : GetSimEntitiesCopy())
        if (entity) entity->UpdateDisplayState();
}

bool Main::ShouldFixedUpdateEntities() {
    // Each of these conditions is enough to hold all entities still. Being under attack does so
    // only without forceLogin.
    return GlobalVars::isWorldFinishedPopulating && !GlobalVars::isInBattleCompletion() &&
           !GlobalVars::inPersistenceError && !GlobalVars::isInRequiresAppUpdate && !GlobalVars::inMapEditorMode &&
           !GlobalVars::isLoadingPlayer && !(GlobalVars::isUnderAttack && !Context().forceLogin) &&
           !GlobalVars::isResetting();
}

void Main::DeserializeEntityJSONObjects(std::shared_ptr<PlayerModel> model, JsonValue records,
                                        EntitiesAction OnComplete) {
    // The task shares ownership of the model, so the owner lives on while entities are made over
    // several frames.
    GetInstance()->StartTask(MakeAllFromRecords(std::move(model), std::move(records), std::move(OnComplete)));
}

}  // namespace game
