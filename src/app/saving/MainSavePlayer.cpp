/*
 * Saves the player's own data together with the entities that hold part of the player's resources.
 * Most operations here only set a flag in MainContext or a mark in MarkedRecords, and
 * FlushPersistenceQueues later turns them into requests; SendModel alone sends at once.
 * SavePlayerCommon holds the checks for a full save, and its callers add their entities only if it
 * succeeds. SyncedChanges remembers model changes that arrive where they can't be saved. The last
 * two methods work out how much of a purchase was covered by paid gems.
 */
#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "app/saving/MarkedRecords.h"
#include "app/saving/SyncedChanges.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/BuyoutCalculator.h"

// Saves what belongs to the player as a whole: the model, achievements, campaign, quests.
namespace game {
namespace {

// A count and not a bool, so that the end of an inner scope doesn't end an outer one.
int s_syncsBeingApplied = 0;
// Outlives the scope that set it: it stays true until TakeWaiting reads it at home.
bool s_hasSyncedChanges = false;

void SendModel(int32_t playerId, PlayerModel& model) {
    if (model.HasBeenLoaded())  // else a half-empty record would replace the good one
        ServerHVMREST::UpdatePlayerBlob(playerId, PlayerBlobType::Model, model.GetSaveData(true, false));
}

// An entity that has two of the tags is collected twice, but UpdateEntitiesOfPlayer keeps it once.
void SaveEntitiesWithTags(std::initializer_list<TagEnum> tags) {
    Main::Entities entities;
    for (TagEnum tag : tags)
        for (const Main::EntityRef& entity : Main::Context().tagQuery->Get(tag)) entities.push_back(entity);
    Main::UpdateEntitiesOfPlayer(entities);
}

// A player's resources are spread over the model, the storages and the generators. All of it is saved in one
// batch: a crash in between must neither lose nor double anything. In the layout editor no entity is saved, so both
// wait for its end.
void SaveHarvestedEntities() {
    if (GlobalVars::inMapEditorMode) return;
    // The list is emptied before the loop, so a harvest noted while saving goes into the next
    // round.
    for (const Main::EntityRef& entity : std::exchange(Main::Context().onHarvestSaveObjects, {}))
        if (entity) Main::UpdateEntity(*entity);
}

void SaveChangedStorages() {
    if (GlobalVars::inMapEditorMode) return;
    // The map editor check comes first, so the flag stays set there and the storages are saved
    // after the editor is left.
    if (std::exchange(Main::Context().storagesChanged, false)) SaveEntitiesWithTags({TagEnum::storage});
}

// Any other resource has no paid counterpart, and IncrementPaidResourceTotal then counts nothing.
TagEnum PaidStatOf(TagEnum resource) {
    switch (resource) {
        case TagEnum::OIL:
            return TagEnum::PAID_OIL;
        case TagEnum::FOOD:
            return TagEnum::PAID_FOOD;
        case TagEnum::GOLD:
            return TagEnum::PAID_GOLD;
        default:
            return TagEnum::NULL_TAG;
    }
}

}  // namespace

// Returns true only if the player has been marked, which tells the caller to add its entities. All
// checks come before the first change, so a refused call leaves the harvest list and the flags
// waiting for a later save.
bool Main::SavePlayerCommon() {
    MainContext& main = Context();
    if (!ShouldPersist()) return false;
    if (!GlobalVars::isWorldFinishedPopulating) {
        DBG::Log("Trying to save player state while world not ready", DBG::SEVERE);
        return false;
    }
    if (GlobalVars::isResetting()) {
        DBG::Log("Trying to save player state while resetting", DBG::SEVERE);
        return false;
    }
    if (!IsAtPeacefulHome()) {
        DBG::Log("Trying to save playerstate while not at home");
        return false;
    }
    if (!main.pm || !main.pm->HasBeenLoaded()) {
        DBG::Log("Trying to save playerstate while not loaded");
        return false;
    }
    IOUtil::WriteValueToLocalProfile("starting_map", main.pm->GetPlayerName());
    SaveHarvestedEntities();
    // The complete mark takes precedence in MarkedRecords: separate marks for the model or the
    // quests in the same frame add no request.
    MarkedRecords::Mark(MarkedRecords::PlayerPart::All);
    main.savePlayerModelFlag = main.saveCampaignDataFlag = false;  // the mark above includes both
    return true;
}

void Main::SavePlayerState() {
    if (!SavePlayerCommon()) return;
    // All storages are saved by the next line anyway; a flag left set would save them again with
    // the next flush.
    Context().storagesChanged = false;
    SaveEntitiesWithTags({TagEnum::storage, TagEnum::troop_camp});
}

void Main::SavePlayerEventState() {
    if (!SavePlayerCommon()) return;
    SaveEntitiesWithTags({TagEnum::event_building, TagEnum::event_blessing});
    // Unlike SavePlayerState, this saves storages only if they have changed, because the event
    // entities are the main content here.
    SaveChangedStorages();
}

void Main::SavePlayerEventProgressState() {
    SavePlayerModelImmediate();
    MarkedRecords::Mark(MarkedRecords::PlayerPart::Quests);
}

// Only sets a flag, so many calls in one frame give one save. A model that isn't loaded is
// reported, but the request is kept, and the flush holds it back until loading is done.
void Main::SavePlayerModel() {
    MainContext& main = Context();
    if (!main.pm || !main.pm->HasBeenLoaded())
        DBG::Log("There was a problem while downloading updates, please restart the application.", DBG::SEVERE);
    // PutOffSave has to come first: in a friendly battle or a replay ShouldPersist would log an
    // error and the change would be forgotten.
    if (!SyncedChanges::PutOffSave() && ShouldPersist(true)) main.savePlayerModelFlag = true;
}

// For a model that need not be the current player's: it goes out at once under its own id, while
// marks are written for the logged-in account.
void Main::SavePlayerModel(PlayerModel& model) {
    DBG::Log("Persisting specific player model: {0}", model.id());
    SendModel(model.id(), model);
}

// Model, harvested entities and storages are marked together so that they go out in the same
// write. The model is marked without asking ShouldPersist, but the entities pass through it.
void Main::SavePlayerModelImmediate() {
    DBG::Log("Persisting player model");
    SaveHarvestedEntities();
    MarkedRecords::Mark(MarkedRecords::PlayerPart::Model);
    SaveChangedStorages();
}

void Main::SavePlayerModelImmediate_Defender() {
    DBG::Log("Persisting player model - defender");
    // Without a defender nothing is sent. The model goes out under the defender's id, not the
    // attacker's.
    if (PlayerModel* defender = BattleMgr::GetDefenderModel()) SendModel(defender->id(), *defender);
}

void Main::SaveCampaignData() {
    if (ShouldPersist(true)) Context().saveCampaignDataFlag = true;
}

SyncedChanges::SyncedChanges() {
    ++s_syncsBeingApplied;
}

SyncedChanges::~SyncedChanges() {
    --s_syncsBeingApplied;
}

// Returns true, and notes the change, only inside a sync's scope and where ShouldSaveInBattle
// refuses. Outside such a scope it returns false and the caller saves in the usual way.
bool SyncedChanges::PutOffSave() {
    if (s_syncsBeingApplied == 0 || Main::ShouldSaveInBattle()) return false;
    return s_hasSyncedChanges = true;
}

bool SyncedChanges::TakeWaiting() {
    return std::exchange(s_hasSyncedChanges, false);
}

void Main::OnStoragesChanged() {
    // Changes made while the world is still being built don't count, so filling the storages on
    // loading doesn't cause a save.
    if (IsAtPeacefulHome() && GlobalVars::isWorldFinishedPopulating) Context().storagesChanged = true;
}

void Main::OnHarvestSave(EntityController& entity) {
    // The same entity may be added repeatedly; the marks and the queue hold it only once.
    Context().onHarvestSaveObjects.emplace_back(&entity);
    Context().lastHarvestTime = GlobalVars::ON_HARVEST_SAVE_COOLDOWN;
}

void Main::ProcessOnHarvestSave() {
    if (Context().onHarvestSaveObjects.empty() && !Context().storagesChanged) return;
    // SavePlayerState would save these too, but only after all its checks have passed. Saving them
    // here first makes them independent of those checks.
    SaveHarvestedEntities();
    SavePlayerState();
}

void Main::DebugSavePlayerState() {
    Context().debugSavePlayerState = true;
}

// Two limits apply: the gems that were paid for, and the amount bought. With 30 paid gems and a
// cost of 50, only 30 are converted; if they are worth 600, a purchase of 1000 gives 600, and a
// purchase of 400 gives 400.
int32_t Main::GetPaidResourceAmount(TagEnum resource, int32_t gemCost, int32_t amount) {
    const int32_t paidGems = std::min(pm()->GetTotalStat(TagEnum::PAID_JP_GEMS), gemCost);
    return std::min(BuyoutCalculator::ConvertGemsToBaselineCostResources(resource, paidGems), amount);
}

// The result is returned even if no statistic exists for the resource. It depends on the paid gems
// held at the time of the call, so the order relative to spending them matters.
int32_t Main::IncrementPaidResourceTotal(TagEnum resource, int32_t gemCost, int32_t amount) {
    const int32_t paid = GetPaidResourceAmount(resource, gemCost, amount);
    const TagEnum stat = PaidStatOf(resource);
    if (paid > 0 && stat != TagEnum::NULL_TAG) pm()->SimAdd(stat, paid);
    return paid;
}

}  // namespace game
