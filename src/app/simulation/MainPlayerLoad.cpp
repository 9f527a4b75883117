/*
 * Turns the login reply into a loaded player with a world. LoadPlayer is a coroutine that waits
 * over several frames for assets, home and texts, resets the old world, takes the account and then
 * starts one of three ways to get a world. MainContext carries the flags and the player model from
 * step to step, so the order of the steps matters. The attack history is requested along the way
 * and arrives through a callback, which files the records into one list of attacks and one of
 * defenses.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/MainContent.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainHome.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/replay/AttackHistoryData.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GuideSettings.h"
#include "core/io/IOUtil.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/Task.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerAttacks.h"
#include "server/requests/ServerGameObjects.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "server/transport/ServerDataTransferHVMREST.h"
#include "services/analytics/events/LoadEvents.h"
#include "services/devtools/MainDeveloper.h"
#include "social/war/WorldWarMgr.h"
#include "ui/manager/WinMgrModes.h"

// Loads the player after the login: the account, then its world, then the attacks by others in the meantime.
namespace game {
namespace {

using History = std::vector<std::shared_ptr<AttackHistoryData>>;

// The tutorial's flags are packed, 32 to a number, in the order of GlobalVars::FtueStats.
bool HasFtueBit(const JsonValue& packed, TagEnum stat) {
    const auto found = std::ranges::find(GlobalVars::FtueStats, stat);
    // A flag that isn't in the list has no bit and counts as not set.
    if (found == GlobalVars::FtueStats.end()) return false;
    const auto bit = static_cast<uint32_t>(found - GlobalVars::FtueStats.begin());
    // Position 37 is bit 5 of packed[1], as 37 / 32 is 1 and 37 % 32 is 5. The % binds tighter
    // than the shift, and the shift tighter than the &, so the number is shifted first and then
    // cut to its lowest bit.
    return (static_cast<uint32_t>(packed[bit / 32].ToInt()) >> bit % 32 & 1) != 0;
}

bool HasFinishedFirstTutorial(const JsonValue& model) {
    // The flag can be in either of two places, a counter of its own or the packed bits, and one of
    // them is enough.
    return model["stats"]["STAT_FTUE_INITIAL_FINISHED"].ToInt() > 0 ||
           HasFtueBit(model["ftueStats"], TagEnum::STAT_FTUE_INITIAL_FINISHED);
}

void TakeAccount(MainContext& main, int32_t playerId, const JsonValue& reply) {
    // Comes first, because the lines below take the player's id and name from it.
    main.player->Init(playerId, reply);
    Main::GatherPermissions();
    main.isPlayerLoaded = main.initPlayerComplete = true;
    // FileAttack compares this id with both sides of an attack, so it has to be set before the
    // history is filed.
    main.pm->id(main.player->GetPlayerID());
    IOUtil::WriteValueToLocalProfile("starting_map", main.player->GetPlayerID().name);
    if (!Main::IsAtPeacefulHome()) return;
    main.pm->sm.LoadMuseumData(Main::GetBatchedBlobObject(reply, "museum"));
    main.pm->sm.LoadDailyMuseumData(Main::GetBatchedBlobObject(reply, "dailyMuseum"));
    main.pm->sm.SyncAvailableFTUEEmissaryRewards(reply);
}

void GetWorld(MainContext& main, std::shared_ptr<const JsonValue> blobs, bool newUser) {
    // A world that stands already wins over everything else. Next, an empty specificNation means
    // that the blobs of the reply are used; otherwise the world is prepared for the given age and
    // nation.
    if (main.isInLoginKeep)
        Main::PreparePlayerWithExistingWorld();
    else if (main.specificNation.empty())
        Main::PreparePlayerWorld(std::move(blobs), newUser);
    else
        Main::PreparePlayerAtSpecificAge(main.specificAge, main.specificNation);
}

void JoinWorldWar(const PlayerModel& model) {
    if (model.GetClanId2() == -1)
        WorldWarMgr::LeaveAlliance();
    else
        WorldWarMgr::ServerLoadData();
}

void SortNewestFirst(History& history) {
    // Attacks with the same time keep the order in which they were filed.
    std::ranges::stable_sort(history, std::ranges::greater(), [](const auto& attack) { return attack->attackTime; });
}

void FileAttack(MainContext& main, const JsonValue& record) {
    std::shared_ptr<AttackHistoryData> attack = AttackHistoryData::FromServer(record);
    // Records that give no attack are dropped here, as are those of world wars.
    if (!attack || attack->isWorldWar) return;
    const int32_t home = main.pm->id();
    // The attacker is tested first, so an attack lands in one list at most. If the player is on
    // neither side, it is dropped.
    if (attack->attacker.id == home)
        main.filteredAttackHistory.push_back(std::move(attack));
    else if (attack->attackee.id == home)
        main.filteredDefenseHistory.push_back(std::move(attack));
}

void FileAttacks(MainContext& main, const JsonValue& records) {
    // Both lists are built anew, so loading the history again doesn't double its entries.
    main.filteredAttackHistory.clear();
    main.filteredDefenseHistory.clear();
    for (const JsonValue& record : records.Items()) FileAttack(main, record);
    SortNewestFirst(main.filteredAttackHistory);
    SortNewestFirst(main.filteredDefenseHistory);
}

}  // namespace

// The parameters are taken by value because the coroutine goes on after its caller has returned;
// references could dangle after the first wait.
engine::Task Main::LoadPlayer(int32_t playerId, bool newUser, std::shared_ptr<const JsonValue> reply) {
    MainContext& main = Context();
    // Points at the blobs but shares ownership of the whole reply, so they stay valid for as long
    // as a copy of this pointer is kept.
    const std::shared_ptr<const JsonValue> blobs(reply, &(*reply)["blobs"]);
    main.postFTUEAssetsRequired = HasFinishedFirstTutorial(GetBatchedBlobObject(*blobs, PlayerBlobType::Model));
    // If a download is still needed, this sends the loop below into waiting even when the assets
    // counted as complete before.
    if (!main.disableAssetBundles && ShouldPauseForBundleDownload()) main.initAssetsComplete = false;
    while (!main.initAssetsComplete || !main.stuffNeedsHomeReady || !main.initLocComplete) {
        // Graphics that are there needn't wait for the next fixed step.
        if (!main.initAssetsComplete && !ShouldPauseForBundleDownload()) BundleSyncTick();
        co_await engine::NextFrame();
    }

    // First of all: a load that runs already must not lose its half-built world.
    if (GlobalVars::isLoadingPlayer || GlobalVars::isInWorldInitialization) co_return;
    // Opened after the check above, so a load that gives up there leaves no open step on the bar.
    // The same name closes it at the end.
    WinMgr::StartLoadingBarStep("loadPlayer", LOADING_ESTIMATE_LOAD_PLAYER);
    ResetEverything();
    ResetForNewWorldLoad();
    // From here on, a second load gives up at the check above, and ShouldFixedUpdateEntities keeps
    // the entities still. There is no wait between that check and this line, so no other load can
    // slip in on the same thread.
    GlobalVars::isLoadingPlayer = true;
    LoadStepEvent::PassOpenStep("4_LoadingPlayer");
    TakeAccount(main, playerId, *reply);
    GetWorld(main, blobs, newUser);
    main.pm->SaveTreatyTimes();
    // Nothing here waits for the answer; the lists are filled whenever it arrives.
    LoadAttackAndDefenseHistory({});
    // GetWorld has read it by now. Clearing it makes the choice count for this load alone.
    main.specificNation.clear();
    if (!GlobalVars::isUnderAttack) {
        main.player->PlayerSyncCallback(*reply, true);
        WinMgr::ShowPlayerIdWhileLoading(pid() + " " + main.player->ServerIdString());
    }
    JoinWorldWar(*main.pm);
    if (WinMgr::IsInWorldWar()) WinMgr::PrepareUIForDefaultPlay();
    WinMgr::FinishLoadingBarStep("loadPlayer");
}

JsonValue Main::GetBatchedBlobObject(const JsonValue& blobs, PlayerBlobType type) {
    return GetBatchedBlobObject(blobs, ServerDataTransferHVMREST::BlobTypeToServerString(type));
}

JsonValue Main::GetBatchedBlobObject(const JsonValue& blobs, std::string_view key) {
    const std::string* text = blobs[key].AsText();
    // Each blob is a text that holds JSON of its own, hence the second parsing. A missing key or a
    // value that isn't text gives a default JsonValue.
    return text ? Util::JsonDeserialize(*text) : JsonValue();
}

// Keeps the world that stands and writes it to the server under the player's id. The world is
// saved once the insertion of the blobs reports back, and isInLoginKeep stays set until that save
// has been called.
void Main::PreparePlayerWithExistingWorld() {
    GlobalVars::isLoadingPlayer = false;
    ServerHVMREST::DeleteAllPlayerObjects(player()->GetPlayerID().id, {});
    InsertNewPlayerState([] {
        // Switched on for this one save and then put back to what it was.
        const bool persistedRails = std::exchange(RailsMgr::persistenceEnabledThisStep, true);
        SaveWorld();
        RailsMgr::persistenceEnabledThisStep = persistedRails;
        Context().isInLoginKeep = false;
    });
}

void Main::InsertNewPlayerState(Action OnComplete) {
    const PlayerID& id = player()->GetPlayerID();
    PlayerStatusQuery::Reset(id);
    ServerHVMREST::InsertPlayerBlobs(id.id, std::move(OnComplete));
}

void Main::LoadAttackAndDefenseHistory(Action OnComplete) {
    // Cleared before the request, so that a failed answer can set it again.
    Context().attackHistoryDirty = false;
    ServerHVMREST::LoadFullAttackHistory(player()->GetPlayerID().id, [OnComplete](const JsonValue& records) {
        MainContext& main = Context();
        if (records.IsList())
            FileAttacks(main, records);
        else
            main.attackHistoryDirty = true;  // the logs stay as they were, and are asked for again
        if (OnComplete) OnComplete();
    });
}

const History& Main::getPlayerAttackHistory() {
    return Context().filteredAttackHistory;
}

const History& Main::getPlayerDefenseHistory() {
    return Context().filteredDefenseHistory;
}

bool Main::IsAttackHistoryDirty() {
    return Context().attackHistoryDirty;
}

}  // namespace game
