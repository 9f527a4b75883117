/*
 * Brings a chosen opponent's city into the battle config and then starts the battle. A normal
 * target is loaded in steps: status, a lock where one is needed, then model, objects, server data
 * and alliance laws. Friendly and war battles get one snapshot that holds the city's parts. All
 * three ways share the battle config, which the reply handlers fill, and meet in the same start
 * function, so whatever the battle needs must be in the config before that call.
 */
#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/BattleState.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "core/flow/UtilWaits.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "server/requests/ServerAttacks.h"
#include "server/requests/ServerLaws.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "server/transport/ServerContentTypes.h"
#include "social/alliance/AllianceModel.h"
#include "social/chat/ChatMessages.h"
#include "social/war/WorldWarMgr.h"

// Loads another player's city from the server. The battle starts with the last reply; the first that fails leads home,
// and those after it are ignored.
namespace game {
namespace {

using BattleSession::FailLoad;

constexpr const char *BLOB_STEP = "battle_load_blob", *LAWS_STEP = "battle_load_laws",
                     *OBJECTS_STEP = "battle_load_objects";

// Wraps a handler for a server reply. The config is looked up when the reply comes, so handlers
// needn't hold on to it while they wait. During a soft reset the reply is logged and dropped.
template <class Handler>
auto OnLoadReply(Handler handler) {
    return BattleSession::InThisBattle([handler](const auto& reply) {
        if (GlobalVars::isInSoftReset()) return DBG::Log("RESETTING DURING BLOB LOAD", DBG::WARN);
        handler(*BattleMgr::GetBattleConfig(), reply);
    });
}

// True when the player attacks their own city, not when they merely visit it. The defender's model
// then gets the id -1, and the city isn't locked on the server.
bool IsOwnCity(const BattleConfig& config) {
    return !config.isVisiting && config.playerId.id == config.attackerModel->id();
}

// If the model can't be used, returns false after starting the way home.
bool TakeDefenderModel(BattleConfig& config, const JsonValue& blob) {
    // Stays local until the checks have passed, so a rejected blob never replaces the config's
    // defender.
    const auto defender = std::make_shared<PlayerModel>();
    if (blob.IsNull() || !defender->LoadData(blob)) {
        FailLoad("Empty player blob data");
        return false;
    }
    // A model of exactly the maximum age is still accepted.
    if (defender->GetAge() > GlobalVars::GetMaximumAllowedAge()) {
        FailLoad(TextFormat::Format(
            "Defending player exceeded maximum age | Defender playerID = {0}, Defender Age = {1}, Maximum Age = {2}",
            config.playerId.id, defender->GetAge(), GlobalVars::GetMaximumAllowedAge()));
        return false;
    }
    // The sides are told apart by their ids.
    defender->id({IsOwnCity(config) ? -1 : config.playerId.id, defender->GetPlayerName()});
    config.defenderModel = defender;
    WinMgr::FinishLoadingBarStep(BLOB_STEP);
    return true;
}

// An exception while the city is being built becomes a failed load, so the player is led home
// instead of the error leaving the reply handler.
void StartWithLoadedDefender() {
    try {
        BattleMgr::_SharedStartBattleCode([] { WinMgr::FinishLoadingBarStep(OBJECTS_STEP); });
    } catch (const std::exception& error) {
        FailLoad(error.what());
    }
}

// What the defender's alliance has researched strengthens the city. Without an answer the battle goes on without it.
void RequestDefendersLaws(const PlayerModel& defender, const std::function<void()>& onComplete) {
    // Runs once on each way through: with no laws to ask for, with laws, or with an empty answer.
    // The caller counts on that single call.
    const auto finish = [onComplete] {
        WinMgr::FinishLoadingBarStep(LAWS_STEP);
        onComplete();
    };
    if (!GlobalVars::EnableAllianceLaws || !defender.IsInAlliance()) return finish();
    ServerHVMREST::AllianceGetLaws(
        defender.GetClanId2(),
        OnLoadReply([finish](BattleConfig& config, const std::optional<AllianceLawModels>& laws) {
            // Must come before finish, which may start the battle at once.
            if (laws) config.defenderModel->am.ResearchData.PrepLawsForBattle(*laws);
            finish();
        }));
}

// The requests share a queue, so their replies come in this order; only the laws are asked for later.
void RequestDefendersCity(int32_t defender) {
    // Counts down the two things the start waits for: the laws and the server model data. The
    // number is shared because each handler holds its own copy of the lambda; separate counters
    // would both stop at 1. If the data comes first, it goes from 2 to 1, and the laws then bring
    // it to 0. If the model is rejected, 0 is never reached.
    const auto start = [waitsFor = std::make_shared<int>(2)] {
        if (--*waitsFor == 0) StartWithLoadedDefender();
    };
    ServerHVMREST::GetPlayerBlob(defender, OnLoadReply([start](BattleConfig& config, const JsonValue& blob) {
                                     if (TakeDefenderModel(config, blob))
                                         RequestDefendersLaws(*config.defenderModel, start);
                                 }));
    // Doesn't count down: this reply comes before the server model data, so the objects are in
    // place when that one counts.
    ServerHVMREST::GetPlayerObjects(defender, OnLoadReply([](BattleConfig& config, const JsonValue& reply) {
                                        if (reply.IsNull()) return FailLoad("Empty world blob data");
                                        config.worldObjectData = reply;
                                    }));
    ServerHVMREST::GetServerModelData(defender, OnLoadReply([start](BattleConfig& config, const JsonValue& data) {
                                          config.serverModelData = data;
                                          start();
                                      }));
}

// Locks the city against other attackers. The server refuses if the city can't be attacked any more.
void LookAtCity(BattleConfig& config, PlayerStatusModel& status) {
    status.attackerId = config.attackerModel->GetPlayerID();
    status.currentAttackerTime = Main::getUnwarpedTime();
    // Only a look so far. MarkDefenderUnderAttack sets this to true when the fighting starts, and
    // until then MarkBattleEnd sends nothing and SettleDefender doesn't save the city.
    status.isActuallyUnderAttack = false;
    ServerHVMREST::LookAtCity(config.playerId.id, status.ToSerializable(false, false),
                              OnLoadReply([](BattleConfig& config, bool isAllowed) {
                                  if (isAllowed) return RequestDefendersCity(config.playerId.id);
                                  // A refusal first tries another opponent, and the load fails
                                  // only if there is no replacement.
                                  if (!BattleMatchmaker::ReplaceOpponent(config.playerId.id))
                                      FailLoad("the city can't be attacked now");
                              }));
}

// The status is kept in the config because the defender's rating is read from it later. The bar's
// steps are opened before any request, since the replies close them.
void LoadPlayerWithStatus(BattleConfig& config, const std::shared_ptr<PlayerStatusModel>& status) {
    if (!status) return FailLoad("Player status model null: " + std::to_string(config.playerId.id));
    config.defenderStatusModel = status;
    WinMgr::StartLoadingBarStep(BLOB_STEP, 2);
    WinMgr::StartLoadingBarStep(LAWS_STEP, 4.5f);
    WinMgr::StartLoadingBarStep(OBJECTS_STEP, 2);
    if (config.isAttackingRealPerson && !IsOwnCity(config))
        LookAtCity(config, *status);
    else
        RequestDefendersCity(config.playerId.id);
}

// While the server can't be reached, requests stay in their queue, so the load fails after some time.
void LimitLoadingTime() {
    constexpr float SECONDS_OF_PATIENCE = 30;
    // Looks once, when the time is up. The load fails only if the attack is still starting and the
    // defender has no world objects yet.
    Util::WaitSeconds(SECONDS_OF_PATIENCE, BattleSession::InThisBattle([] {
                          const bool isBuilt = !BattleMgr::GetBattleConfig()->defenderWorldObjects.empty();
                          if (GlobalVars::inStartPlayerAttack && !isBuilt) FailLoad("the server doesn't answer");
                      }));
}

// Tells where a snapshot keeps the city's parts. Packed parts are Base64 and have to be unpacked
// before they are read as JSON.
struct SnapshotKeys {
    const char *model, *objects, *serverModel;
    bool isPacked;
};

// A missing key, a value that isn't text, a failed unpacking and an empty text all give an empty
// value instead of an error.
JsonValue ReadSnapshotPart(const JsonValue& snapshot, const char* key, bool isPacked) {
    const std::string* text = snapshot[key].AsText();
    if (!text) return {};
    const std::string json = isPacked ? ContentType::UnpackBase64(*text).value_or("") : *text;
    return json.empty() ? JsonValue() : Util::JsonDeserialize(json);
}

// The model goes first, and if it is rejected nothing else is stored. No step is opened for the
// laws, because no separate request is made for them.
bool TakeSnapshot(BattleConfig& config, const JsonValue& snapshot, const SnapshotKeys& keys) {
    if (!TakeDefenderModel(config, ReadSnapshotPart(snapshot, keys.model, keys.isPacked))) return false;
    config.serverModelData = ReadSnapshotPart(snapshot, keys.serverModel, keys.isPacked);
    config.worldObjectData = JsonValue::MakeMap({{"data", ReadSnapshotPart(snapshot, keys.objects, keys.isPacked)}});
    WinMgr::StartLoadingBarStep(OBJECTS_STEP, 2);
    return true;
}

void OnFriendlySnapshot(BattleConfig& config, const JsonValue& snapshot) {
    if (!TakeSnapshot(config, snapshot, {"model", "object", "server_model", true})) return;
    if (const auto laws = AllianceResearchModel::GetManyFromServer(snapshot["alliance_laws"]))
        config.defenderModel->am.ResearchData.PrepLawsForBattle(*laws);
    // The model has a layout in use for home and one for wars. The world sets the switch again when it is built.
    GlobalVars::useWorldWarLayout = config.isWorldWar;
    config.defenderModel->SetActiveBaseLayout(config.baseLayout, true);
    // Switched back at once, so that the war layout is chosen for this one call and doesn't leak
    // into other code.
    GlobalVars::useWorldWarLayout = false;
    StartWithLoadedDefender();
}

void OnWarSnapshot(BattleConfig& config, const JsonValue& snapshot) {
    const SnapshotKeys keys{"model_blob_snapshot", "objects_blob_snapshot", "server_model_snapshot", false};
    if (!TakeSnapshot(config, snapshot, keys)) return;
    // A visit, or a city without a territory in the war, goes on without donated troops and
    // spells.
    const WorldWarDotData* territory = config.isVisiting ? nullptr : WorldWarMgr::GetBadGuyDot(config.playerId.id);
    if (territory) {
        config.defenderModel->WorldWarSetDonatedDefenders(territory->currentDonatedTroops);
        config.defenderModel->WorldWarSetDonatedTroopSpells(territory->currentDonatedTroopSpells);
    }
    if (const AllianceLawModels* laws = WorldWarMgr::GetBadLawData())
        config.defenderModel->am.ResearchData.PrepLawsForBattle(*laws);
    StartWithLoadedDefender();
}

}  // namespace

// With a status at hand the load goes straight on. Otherwise it is asked for first, and an empty
// answer fails in LoadPlayerWithStatus.
void BattleMgr::LoadPlayer(std::shared_ptr<PlayerStatusModel> psm) {
    if (GlobalVars::isInSoftReset()) return;
    LimitLoadingTime();
    BattleConfig& config = *GetBattleConfig();
    if (psm) return LoadPlayerWithStatus(config, psm);
    PlayerStatusQuery::GetPlayerStatusData(config.playerId, OnLoadReply(&LoadPlayerWithStatus));
    // Sends the status query now instead of leaving it in a batch, as the whole load waits for it.
    ServerHVMREST::FlushAllBatches();
}

// Needs the challenge message in the config, which names the player and alliance whose snapshot is
// wanted.
void BattleMgr::LoadFriendlyBattleBase() {
    if (GlobalVars::isInSoftReset()) return;
    LimitLoadingTime();
    const ChallengeMessage& challenge = *GetBattleConfig()->challengeMessage;
    WinMgr::StartLoadingBarStep(BLOB_STEP, 2);
    ServerHVMREST::GetFriendlyBattleSnapshot(challenge.userId, challenge.allianceId, OnLoadReply(&OnFriendlySnapshot));
}

void BattleMgr::LoadWorldWarBase(int32_t targetID) {
    if (GlobalVars::isInSoftReset()) return;
    LimitLoadingTime();
    WinMgr::StartLoadingBarStep(BLOB_STEP, 2);
    ServerHVMREST::GetWorldWarSnapshot(targetID, OnLoadReply(&OnWarSnapshot));
}

}  // namespace game
