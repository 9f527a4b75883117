/*
 * Decides whether a change to the player's entities may be saved now and, if so, which path it
 * takes. Outside an attack a change becomes a mark in MarkedRecords; during an attack it waits in
 * updateEntityQueue; deletions and full replacements go straight to the server calls.
 * FlushPersistenceQueues sends the queue, turns waiting saves of the player into marks and then
 * writes the marks. Roads take a detour: where a helper entity exists, it is saved in their place.
 * Most of the shared state is in MainContext; the list of deleted entities is kept here.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "app/saving/MarkedRecords.h"
#include "app/saving/SyncedChanges.h"
#include "app/simulation/MainHome.h"
#include "app/simulation/MainSimulation.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVars.h"
#include "core/io/BlobDesc.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "liveops/quests/AchievementMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/display/IsoBody.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerGameObjects.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "server/transport/ServerTransportData.h"
#include "world/entity/EntityController.h"
#include "world/roads/RoadMgr.h"

// Every change of the player's own entities goes to the server through here.
namespace game {
namespace {

constexpr int32_t SAVE_DEPTH = 25;

// While either holds, MayPersistNow and ShouldQueuePersist both refuse.
bool IsTesting() {
    return GlobalVars::isDoingCombatTest || Main::GodMode();
}

// In a world war, or when no real person is attacked, entity saves are refused while saves of the
// player model still pass. That is the whole difference between ShouldPersist() and
// ShouldPersist(true).
bool MayPersistInAttack(bool fromPlayerModel) {
    return fromPlayerModel || (!BattleMgr::IsWorldWar() && Main::IsAttackingRealPerson());
}

// Login, map editor and tests are checked first because they forbid saving in every state of play.
// After that the peaceful home and a home defence allow every save, and an attack allows what
// MayPersistInAttack lets through.
bool MayPersistNow(bool fromPlayerModel) {
    if (!Main::IsLoggedIn() || GlobalVars::inMapEditorMode || IsTesting()) return false;
    if (Main::IsAtPeacefulHome() || Main::State() == GamePlayState::Home_Defense) return true;
    return Main::IsInAttackState() && MayPersistInAttack(fromPlayerModel);
}

// True for what must never be saved; the server would make it a part of the city.
bool IsRefusedDefender(const EntityController& entity) {
    if (!entity.HasTag(TagEnum::defender)) return false;
    DBG::Log("Tried to save gameObject that has a defender tag!", DBG::ERROR);
    return true;
}

// From the second age on, one entity stores all roads.
EntityController* KeeperOf(const EntityController& entity) {
    // Null means that the entity is saved under its own record. That holds for everything but
    // roads, and for roads as long as there is no helper.
    return entity.HasTag(TagEnum::road) && RoadMgr::HasHelper() ? RoadMgr::GetHelperEntity() : nullptr;
}

// Only reports. An entity without a model counts as owner 0 and is logged, but the caller goes on
// and saves it.
void ReportMissingOwner(const EntityController& entity) {
    const int32_t id = entity.pm ? entity.pm->id() : 0;
    if (id >= 1) return;
    DBG::Log("PM server id invalid, invalidId={0} goName={1} goUniqueId={2} ", DBG::SEVERE, DBG::Main, id,
             entity.Name(), entity.uniqueId());
}

// The flag matters only for an entity whose multi-layout is already valid: its layouts are
// invalidated unless the caller wants them preserved. An entity without a valid one is synced in
// both cases.
void PrepareLayoutsOfNew(EntityController& entity, bool preserveOthers) {
    if (!entity.IsValidMultiLayout())
        entity.SyncLayouts();
    else if (!preserveOthers)
        entity.SetInvalidLayouts();
    if (entity.isobody) entity.isobody->MarkPositionSafeForPersistence();
}

// The search is linear, but it keeps the order of first insertion, and an entity that changes five
// times in a battle is still sent once.
void AddOnce(Main::Entities& entities, EntityController& entity) {
    if (!std::ranges::count(entities, &entity)) entities.emplace_back(&entity);
}

// Allocated once and never freed, so the list can still be used while other static objects are
// being destroyed at the program's end.
Main::Entities& DeletedObjects() {
    static auto* entities = new Main::Entities;
    return *entities;
}

int32_t LoggedInPlayer() {
    return Main::player() ? Main::player()->GetPlayerID().id : -1;
}

// The result is always as long as the input: wanted records come first and default values fill the
// rest. With five entities, of which two are wanted, it holds two records and then three default
// values.
JsonValue SaveListOf(const Main::Entities& entities, bool (*isWanted)(const EntityController&)) {
    JsonValue::List list;
    for (const Main::EntityRef& entity : entities)
        if (entity && isWanted(*entity)) list.push_back(entity->GetEntityRecord());
    list.resize(entities.size());
    return list;
}

}  // namespace

// The login keep is asked first and overrides everything below, even the login check. Replays and
// friendly battles are logged as errors because no caller should try to save there; the refusals
// of MayPersistNow are silent.
bool Main::ShouldPersist(bool fromPlayerModel) {
    if (Context().isInLoginKeep) return true;
    if (IsInReplay() || IsInFriendlyBattle()) {
        DBG::Log(IsInReplay() ? "Trying to persist something during a replay"
                              : "Trying to persist something during a friendly battle",
                 DBG::ERROR);
        return false;
    }
    return MayPersistNow(fromPlayerModel);
}

// Looks only at the state of play, not at who is attacked, so UpdateEntity asks ShouldPersist
// before it.
bool Main::ShouldQueuePersist() {
    return IsLoggedIn() && !IsTesting() && IsInAttackState();
}

void Main::InsertEntity(EntityController& entity, std::string_view source) {
    if (!ShouldPersist() || entity.HasTag(TagEnum::should_not_persist)) return;
    if (IsRefusedDefender(entity)) return;
    PrepareLayoutsOfNew(entity, false);
    // A new road gets no record of its own where a helper exists. The request is only noted, so
    // placing ten roads before the next FinishDelayedRoadUpdate leads to one update of the helper.
    if (KeeperOf(entity)) return DelayedUpdateRoadManager();
    // An entity that was deleted and is now inserted again must no longer count as deleted in
    // IsDeleted.
    std::erase(DeletedObjects(), &entity);
    MarkedRecords::Mark(entity, true, {}, source);
}

void Main::UpdateEntity(EntityController& entity, Action OnComplete, std::string_view source) {
    if (!ShouldPersist() || entity.HasTag(TagEnum::should_not_persist)) return;
    // The helper passes through the whole function again, so its own tags decide whether it is
    // saved and whether it is queued.
    if (EntityController* keeper = KeeperOf(entity)) return UpdateEntity(*keeper);
    ReportMissingOwner(entity);
    if (IsRefusedDefender(entity)) return;
    // During an attack the update waits for the next flush, or for SendQueuedUpdate if the entity
    // goes away earlier.
    if (ShouldQueuePersist()) return QueueEntityUpdate(entity);
    MarkedRecords::Mark(entity, false, std::move(OnComplete), source);
}

void Main::QueueEntityUpdate(EntityController& entity) {
    AddOnce(Context().updateEntityQueue, entity);
}

// Both waiting places have to be emptied for this entity, since its state can't be read any more
// once it has been reused. A mark is written together with all other marks, which keeps the
// records of one frame in one batch; a queued update is taken out and sent alone.
void Main::SendQueuedUpdate(EntityController& entity) {
    if (std::ranges::count(MarkedRecords::Entities(), &entity, &MarkedRecords::Entity::entity)) MarkedRecords::Write();
    Entities& queue = Context().updateEntityQueue;
    const auto queued = std::ranges::find(queue, &entity);
    if (queued == queue.end()) return;
    queue.erase(queued);
    ServerHVMREST::UpdateGameObject(entity);
}

// Called when the entity begins a job. It also sends where nothing else is saved, because the caller needs the answer;
// but after a persistence error no batch is sent at all.
void Main::UpdateEntityAndGetData(EntityController& entity, std::function<void(const JsonValue&)> OnComplete) {
    EntityController* keeper = KeeperOf(entity);
    // The time that the bonus saves, rounded to a whole number with halves going to the even
    // neighbour: 2.5 becomes 2 and 3.5 becomes 4.
    const float saved = entity.GetUpgradeTime() - entity.GetUpgradeTimeWithBurjBonus();
    ServerHVMREST::UpdateGameObjectAndGetData(keeper ? *keeper : entity, engine::RoundHalfEven(saved),
                                              std::move(OnComplete));
}

void Main::InsertEntitiesOfPlayer(std::span<const EntityRef> entities) {
    if (!ShouldPersist()) return;
    // The request to preserve layouts holds for one call: it is read and cleared together. A call
    // refused by ShouldPersist returns earlier and leaves it set for the next one.
    const bool preserveOthers = std::exchange(Context().preserveLayoutsOfInsertedEntities, false);
    Entities inserted;
    bool hasRoads = false;
    for (const EntityRef& entity : entities) {
        if (!entity || entity->HasTag(TagEnum::should_not_persist)) continue;
        // One defender refuses the whole list. Marks and the road update come only after the loop,
        // so nothing has been requested by then.
        if (IsRefusedDefender(*entity)) return;
        PrepareLayoutsOfNew(*entity, preserveOthers);
        if (KeeperOf(*entity)) {
            hasRoads = true;
            continue;
        }
        ReportMissingOwner(*entity);
        inserted.push_back(entity);
    }
    if (hasRoads) DelayedUpdateRoadManager();
    for (const EntityRef& entity : inserted) MarkedRecords::Mark(*entity, true);
}

void Main::UpdateEntitiesOfPlayer(std::span<const EntityRef> entities) {
    if (!ShouldPersist()) return;
    Entities changed;
    for (const EntityRef& entity : entities) {
        if (!entity) continue;
        EntityController* keeper = KeeperOf(*entity);
        if (!keeper && IsRefusedDefender(*entity)) return;
        // Many roads lead to the same helper. Three roads and one house therefore give two
        // entries, not four.
        AddOnce(changed, keeper ? *keeper : *entity);
    }
    // In an attack on a real player the changes join the queue that the next flush sends as one
    // group; otherwise they are marked.
    if (IsInRealMultiplayerPlayerAttack()) {
        for (const EntityRef& entity : changed) QueueEntityUpdate(*entity);
        return;
    }
    for (const EntityRef& entity : changed)
        if (!entity->HasTag(TagEnum::should_not_persist)) MarkedRecords::Mark(*entity, false);
}

void Main::DeleteGameObject(EntityController& entity, std::string_view source) {
    if (!ShouldPersist()) return;
    // References that have become null are dropped here, so the list doesn't grow with entities
    // that are gone.
    std::erase(DeletedObjects(), nullptr);
    AddOnce(DeletedObjects(), entity);
    ServerHVMREST::DeleteGameObject(entity, source);
}

bool Main::IsDeleted(const EntityController& entity) {
    // Compares identity, not ids: another object with the same unique id doesn't count as deleted.
    return std::ranges::any_of(DeletedObjects(), [&](const EntityRef& deleted) { return deleted.Get() == &entity; });
}

void Main::DelayedUpdateRoadManager() {
    Context().roadUpdateWaits = true;
}

void Main::FinishDelayedRoadUpdate() {
    // Clearing the flag while reading it means that one request gives at most one update. If there
    // is no helper by now, the request ends here.
    if (!std::exchange(Context().roadUpdateWaits, false)) return;
    if (EntityController* keeper = RoadMgr::GetHelperEntity()) UpdateEntity(*keeper);
}

namespace {

void SendQueuedUpdates(MainContext& main) {
    // The queue is emptied before anything is sent, so an update queued during the sending waits
    // for the next flush and isn't lost.
    Main::Entities changed = std::exchange(main.updateEntityQueue, {});
    // An entity may have gone since it was queued; its reference is then null and has no state to
    // send.
    std::erase(changed, nullptr);
    if (changed.empty()) return;
    DBG::Log("Persisting {0} queued objects", changed.size());
    ServerHVMREST::UpdateGameObjectsOfPlayer(changed);
}

void MarkWaitingSaves(MainContext& main) {
    // Continuous harvesting postpones the save, but a crash may lose at most one interval.
    if (Main::IsAtPeacefulHome()) {
        // This may clear savePlayerModelFlag, since a full save of the player includes the model.
        // It therefore has to run before the flag is tested below.
        Main::ProcessOnHarvestSave();
        // The operator doesn't short-circuit, so TakeWaiting runs and clears its note even if the
        // flag is already set.
        main.savePlayerModelFlag |= SyncedChanges::TakeWaiting();
    }
    // Before the model has loaded, the flag stays set and the save is tried again with each later
    // flush.
    if (main.savePlayerModelFlag && main.pm->HasBeenLoaded()) {
        main.savePlayerModelFlag = false;
        Main::SavePlayerModelImmediate();
    }
}

}  // namespace

void Main::FlushPersistenceQueues() {
    MainContext& main = Context();
    SendQueuedUpdates(main);
    // Player saves wait until the world is complete, because until then storages and generators
    // may not all exist.
    if (GlobalVars::isWorldFinishedPopulating) MarkWaitingSaves(main);
    // Has to follow MarkWaitingSaves: the marks made there go out in this flush and not in the
    // next. Marks of entities are written even while the world is still being built.
    MarkedRecords::Write();
    if (!GlobalVars::isWorldFinishedPopulating) return;
    // Campaign data is sent directly and not as a mark. A full player save has already cleared
    // this flag, so the data isn't sent twice.
    if (std::exchange(main.saveCampaignDataFlag, false)) {
        DBG::Log("Persisting campaign data");
        ServerHVMREST::UpdatePlayerCampaignBlob(main.pm->id());
    }
}

// Each entity first takes its current model's id as its initial owner, so that the records made
// from it afterwards carry that owner.
void Main::SaveWorld() {
    if (!ShouldPersist() || !player()) return;
    const Entities& entities = GetObjectsInSimulation();
    for (const EntityRef& entity : entities)
        if (entity && entity->pm) entity->initialOwnerId = entity->pm->id();
    InsertEntitiesOfPlayer(GetPersistentObjectsFromList(entities));
}

// Sets a flag and sends nothing itself.
void Main::SaveEverything() {
    Context().dirty = true;
}

void Main::DeleteAndInsertEverything() {
    if (ShouldPersist())
        ServerHVMREST::DeleteAndInsertEverything(LoggedInPlayer(),
                                                 GetPersistentObjectsFromList(GetObjectsInSimulation()));
}

// The result can be shorter than the input, because null entities and those without a record are
// left out; a position in one list says nothing about the other.
std::vector<BlobDesc> Main::CreateBulkSaveItemsFromTags(std::span<const EntityRef> entities) {
    std::vector<BlobDesc> records;
    for (const EntityRef& entity : entities) {
        if (!entity) continue;
        const JsonValue object = entity->GetEntityRecord();
        std::string save = object.IsNull() ? std::string() : Util::JsonSerialize(object, SAVE_DEPTH);
        if (save.empty()) continue;  // already logged; an empty record would replace the stored one
        BlobDesc& record = records.emplace_back();
        record.PlayerId(LoggedInPlayer());
        record.PlayerName(player() ? player()->GetPlayerID().name : std::string());
        record.BlobType("objects");
        record.BlobKey(entity->uniqueId());
        record.Data = std::move(save);
    }
    return records;
}

// The callback runs before this method returns. The copied list of entities keeps the set fixed
// while the other parts are collected.
void Main::GetSaveData(std::function<void(JsonValue)> OnComplete, bool savePlayerId) {
    const Entities entities = GetPersistentObjectsFromList(GetObjectsInSimulation());
    OnComplete(JsonValue::MakeMap({
        {"version", "2"},
        {"player", pm()->GetSaveData(savePlayerId, false)},
        {"campaign", CampaignMgr::GetSaveObject()},
        {"achievements", AchievementMgr::GetSaveObject()},
        {"QuestMgr", QuestMgr::GetSaveData()},
        {"entities", SaveListOf(entities, [](const EntityController&) { return true; })},
    }));
}

// As SaveListOf pads its result, the list is as long as the whole simulation, with the play area
// and backgrounds at its front.
JsonValue Main::GetPlayAreaSaveData() {
    return JsonValue::MakeMap({{"entities", SaveListOf(GetObjectsInSimulation(), [](const EntityController& entity) {
                                    return entity.HasTag(TagEnum::play_area) ||
                                           entity.HasTag(TagEnum::fixed_background);
                                })}});
}

// A failure is logged and nothing is sent again from here.
void Main::InternalSaveDataCallback(const ServerTransportData& request) {
    if (!request.Success) DBG::Log("Failed to save blob", DBG::WARN, DBG::Server);
}

// Marks and queued updates that already exist are left as they are; MarkedRecords::Forget is what
// drops marks.
void Main::DisablePersistence() {
    Context().isPlayerLoaded = false;
}

}  // namespace game
