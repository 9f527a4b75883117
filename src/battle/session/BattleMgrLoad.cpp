/*
 * Turns a chosen battle configuration into a running world. Start makes the configuration current
 * and picks a loading route by its flags; the map route and the replay route both end in
 * BuildBattleWorld, which leaves the rest to a callback. The routes share BattleMgr's
 * configuration and BattleState, so the order of steps matters: checks come before payment, home
 * is saved before the world is reset, and the clock and seed are set before entities are made. A
 * load that can't go on ends in FailLoad, which takes the player home with a message.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainHome.h"
#include "battle/army/TroopMgr.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/BattleScreens.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonText.h"
#include "core/io/UtilFiles.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/devtools/ReplayTester.h"
#include "social/chat/ChatMessages.h"
#include "social/war/WorldWarMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"

// From a battle's configuration to its world. Live battles and replays build it in the same way, from the same records.
namespace game {
namespace {

using BattleSession::FailLoad;
using BattleSession::InThisBattle;

constexpr const char *LOAD_FILE_STEP = "battle_load_file", *PLAY_REPLAY_STEP = "play_replay",
                     *POPULATE_REPLAY_STEP = "populate_new_world_replay";

// Null for a map that is missing or damaged. loadFromFile accepts plain names only.
JsonValue ReadBattleMap(const std::string& name) {
    JsonValue map;
    std::string error;
    // A failed parse and a failed digest check both end in a null value, so the caller has a
    // single test to make. The text of the parse error is dropped.
    if (!ReadJson(Util::loadFromFile(name, "").value_or(""), map, error)) return {};
    return Util::CheckMapDigests(map) ? map : JsonValue();
}

// The practice price and the gathered resources change the attacker before the save, so that the
// save comes after both. A visit doesn't gather.
void LeaveHomeForBattle(const BattleConfig& config) {
    if (BattleSession::IsPractice()) config.attackerModel->SimSubtract(TagEnum::GEMS, BattleMatchmaker::PRACTICE_COST);
    if (!config.isVisiting) config.attackerModel->GatherHomeResourcesForBattle();
    Main::ProcessOnHarvestSave();
    Main::SavePlayerState();
    GameInputArbitrator::OnStartAttack();
    if (config.gatherHomeTroops) TroopMgr::GatherTroops();
    if (config.isWorldWar && config.isAttackingRealPerson) {
        TroopMgr::CleanupWorldWarOffensiveCoalitionArmySpells(*config.attackerModel);
        TroopMgr::GiveOutWorldWarOffensiveCoalitionArmySpells();
    }
    Main::CacheHomeObjects();  // last, so that it has all that happened while the opponent was loading
}

// The battle's clock and random stream are set first, because entities use them while they are created.
void BuildBattleWorld(BattleConfig& config, const JsonValue& records, double startTime, int32_t seed,
                      BattleMgr::Action onBuilt) {
    Main::CreateTimeSinceReplayAndBattleStartTime(startTime);
    GlobalVars::useWorldWarLayout = config.isWorldWar;
    Util::SetGlobalRandomSeedForBattle(seed);
    // Ids begin anew before the first entity is made, so that the same records give the same ids
    // in the battle and in its replay.
    EntityController::ResetBattleIds();
    ReplayTester::ResetReplayCalls();
    config.defenderWorldObjects = Util::GetEntitiesFromEntityArray(records, *config.defenderModel);
    Main::InitializeNewWorld(config.defenderModel, config.defenderWorldObjects, InThisBattle(std::move(onBuilt)));
}

void OnLiveWorldBuilt(const BattleConfig& config) {
    // A visit takes no starting stats and doesn't count as an attack; it goes straight on to the
    // preloading.
    if (!config.isVisiting) {
        BattleMgr::GatherStartingStats();
        if (Main::IsAtPeacefulHome()) return;  // GatherStartingStats has given up the attack
        RailsMgr::OnPlayerAttacked();
    }
    if (config.gatherHomeTroops && config.isWorldWar) {
        BattleMgr::isSearching = true;
        if (!Main::IsInFriendlyBattle()) BattleMgr::SetPlayerStartAttack();
    }
    BattleMgr::PreloadAssets();
}

void OnReplayWorldBuilt(Replay& replay) {
    TroopMgr::Reset();
    // The stats are taken from the untouched city, so this has to come before StartPlayback.
    BattleMgr::GatherStartingStats();
    if (Main::IsAtPeacefulHome()) return;
    BattleMgr::DeselectAllBuildings();
    WinMgr::FinishLoadingBarStep(POPULATE_REPLAY_STEP);
    replay.StartPlayback();

    BattleState& battle = BattleMgr::State();
    battle.m_lastReplayCommandTime = replay.GetLastCommandTimeInSeconds();
    // The search lasts until the first command, but no longer than the limit. If the limit were 30
    // seconds, a first command at 12 would give 12, and one at 45 would give 30.
    battle.m_replaySearchDuration =
        std::min<double>(GlobalVars::MAX_SEARCH_TIME, replay.GetFirstCommandTimeInSeconds());
    // While this is set, the replay is still being prepared, which is what OnReplayRecordLoaded
    // asks before it does anything.
    GlobalVars::isInReplayInitialization = false;
    BattleScreens::OnReplayWorldBuilt();
}

void OnReplayRecordLoaded(bool isLoaded) {
    // An answer that comes when no replay is being prepared any more is dropped without a message.
    if (!GlobalVars::isInReplayInitialization) return;
    BattleConfig& config = *BattleMgr::GetBattleConfig();
    // The pointer is copied, and copied again into the callback below, so the replay lives until
    // its world is built even if the configuration is replaced meanwhile.
    const std::shared_ptr<Replay> replay = config.replay;
    if (!isLoaded) return FailLoad("the replay didn't come, or can't be read");
    const ReplayData& data = replay->data;
    // The ids are taken from the replay's own attacker and defender, while the names stay those in
    // the recorded models.
    data.attackerModel->id({replay->attacker.id, data.attackerModel->GetPlayerName()});
    data.defenderModel->id({replay->defender.id, data.defenderModel->GetPlayerName()});
    // The check gives null for a city without faults, otherwise the text for the log.
    if (const char* fault = BattleSession::FindFaultInCity(data.GetWorldObjects())) return FailLoad(fault);

    WinMgr::FinishLoadingBarStep(PLAY_REPLAY_STEP);
    WinMgr::StartLoadingBarStep(POPULATE_REPLAY_STEP, 5);
    // The flag is raised but not lowered here, and before BuildBattleWorld, which chooses the
    // layout by it.
    if (data.IsWorldWar() && !data.IsFriendlyChallenge()) config.isWorldWar = true;
    // WarLootTotalOf reads the war's loot from this record, so a record without it is refused
    // before a world is built.
    if (BattleSession::HasWarLoot() && data.GetWarLoot().IsNull()) return FailLoad("it doesn't tell the war's loot");
    BuildBattleWorld(config, data.GetWorldObjects(), data.GetOriginalBattleStartTime(), data.GetStartingRandomSeed(),
                     [replay] { OnReplayWorldBuilt(*replay); });
}

// The old defender's entities are still in the world, and need their owner until they are dismissed.
void KeepOwnersOfShownWorld(const BattleConfig* shown) {
    if (!shown) return;
    for (const auto& owner : {shown->attackerModel, shown->defenderModel})
        if (owner) Main::Context().formerPlayers.push_back(owner);
}

}  // namespace

void BattleMgr::Start(std::shared_ptr<BattleConfig> config, std::shared_ptr<PlayerStatusModel> psm,
                      std::shared_ptr<AttackHistoryData> ahd) {
    // Must come before SetBattleConfig, because it reads the configuration that is about to be
    // replaced.
    KeepOwnersOfShownWorld(GetBattleConfig());
    SetBattleConfig(config);
    BattleSession::NextGeneration();
    isSearching = false;
    Main::CacheHomeObjects();
    if (Main::IsAtPeacefulHome()) Main::pm()->StoreResearchedTechs();
    Main::pm()->StoreMasterySkills();

    // The first match wins when several flags are set: a friendly challenge goes before a replay,
    // a replay before a map file, and a map file before a war base. In the war's debug mode a war
    // battle falls through to LoadPlayer, if it is against a real person or a visit. With no match
    // nothing is loaded.
    if (config->gameState == GamePlayState::Attack_Friendly_Battle && config->challengeMessage)
        LoadFriendlyBattleBase();
    else if (config->isReplay)
        LoadReplay();
    else if (config->isFakeMultiplayerAttack || config->isSinglePlayerAttack)
        LoadFile();
    else if (config->isWorldWar && !WorldWarMgr::IsDebugMode())
        LoadWorldWarBase(config->playerId.id);
    else if (config->isAttackingRealPerson || config->isVisiting)
        LoadPlayer(std::move(psm));
    // Stored after the route has been started, since LoadReplay and _SharedStartBattleCode call
    // Reset on their way.
    State().m_replay_attack_history_data = std::move(ahd);
}

void BattleMgr::LoadFile() {
    BattleConfig& config = *GetBattleConfig();
    WinMgr::RegisterLoadingBar(2);
    WinMgr::StartLoadingBarStep(LOAD_FILE_STEP, 2);
    // The map is read and checked before _SharedStartBattleCode, so a bad one ends here, before
    // the attacker's resources are touched.
    const JsonValue map = ReadBattleMap(config.localMapLoadId);
    const auto defender = std::make_shared<PlayerModel>();
    if (map.IsNull() || !defender->LoadData(map["player"]))
        return FailLoad("the map \"" + config.localMapLoadId + "\" is missing or damaged");

    defender->id({-1, config.localMapLoadId});
    config.defenderModel = defender;
    config.entitiesArray = map["entities"];
    // The rail's name is copied into the callback, which then doesn't depend on this configuration
    // when the world is ready.
    _SharedStartBattleCode([rail = config.ftue] {
        if (!rail.empty()) RailsMgr::Go(rail, true);
        WinMgr::FinishLoadingBarStep(LOAD_FILE_STEP);
    });
}

void BattleMgr::LoadReplay() {
    const BattleConfig& config = *GetBattleConfig();
    if (Main::IsAtPeacefulHome()) {
        Main::ProcessOnHarvestSave();  // nothing can be saved while it plays
        Main::QueueChanges();
        GameInputArbitrator::OnStartAttack();
    }
    Reset();
    // Has to be set before InitializeForPlayback, as OnReplayRecordLoaded returns at once without
    // it.
    GlobalVars::isInReplayInitialization = true;
    BattleScreens::CancelPurchases();
    Main::SetCurrentPlayState(GamePlayState::Replay);
    BattleScreens::ShowReplayLoading(config.isWorldWar);
    WinMgr::StartLoadingBarStep(PLAY_REPLAY_STEP, 5);
    Main::ResetForNewWorldLoad();
    config.replay->InitializeForPlayback(InThisBattle(&OnReplayRecordLoaded));
}

void BattleMgr::_SharedStartBattleCode(Action onComplete) {
    BattleConfig& config = *GetBattleConfig();
    // LoadFile has filled the array from the map already. Otherwise it is made here from the raw
    // world data, which is let go afterwards.
    if (config.entitiesArray.IsNull())
        config.entitiesArray = Util::GetEntityArray(config.worldObjectData, config.playerId.id);
    config.worldObjectData = {};
    // Checked before the search is paid and home is left, so that a refused city costs the player
    // neither.
    if (const char* fault = BattleSession::FindFaultInCity(config.entitiesArray)) return FailLoad(fault);

    ++battleCounter;
    BattleMatchmaker::PaySearch(config.playerId.id);
    if (Main::IsAtPeacefulHome()) LeaveHomeForBattle(config);
    const double startTime = Main::getUnwarpedTime() + Main::GetTimeOffset();
    Main::SetCurrentPlayState(config.gameState);
    Main::ResetForNewWorldLoad();
    Reset();

    BattleState& battle = State();
    // A battle without a local map counts as an attack on a player, and takes its name and map id
    // from the defender.
    battle.playerAttack = config.localMapLoadId.empty();
    if (battle.playerAttack) {
        battle.m_name = config.defenderModel->GetShownName();
        battle.m_mapId = std::to_string(config.playerId.id);
    }
    // The configuration is looked up again when the callback runs. A captured reference would
    // dangle if the configuration had been replaced by then.
    BuildBattleWorld(config, config.entitiesArray, startTime, config.startingRandomSeed, [onComplete] {
        OnLiveWorldBuilt(*GetBattleConfig());
        if (onComplete) onComplete();
    });
    // BuildBattleWorld has turned the records into config.defenderWorldObjects by now, so they
    // needn't be kept for the length of the battle.
    config.entitiesArray = {};
}

void BattleMgr::PreloadAssets() {
    // The results aren't kept. The calls are made for what they leave ready in the pool.
    for (const TagEnum effect : {TagEnum::attackTap, TagEnum::troop_target})
        ParticleEffectsMgr::GetTemplateFromPool(effect, 1);
}

void BattleMgr::DeselectAllBuildings() {
    // A building may have no display, and then has no selection to clear.
    for (const EntityRef& building : TagQuery::All(TagEnum::building))
        if (building->display) building->display->SetSelectMode(false);
}

void BattleSession::FailLoad(const std::string& reason) {
    const BattleConfig& config = *BattleMgr::GetBattleConfig();
    DBG::Log("Problem loading map for battle: {0}: {1}", DBG::ERROR, DBG::Main, config.GetDebugString(), reason);
    if (const auto& challenge = config.challengeMessage) challenge->Release();
    // The message is a string literal, so the callback can hold the bare pointer after this
    // function has returned. Failures other than a replay's share one message; the exact reason
    // goes to the log only.
    const char* message = config.isReplay ? "error_replay_unreadable" : "error_worldwar_load_player_data";
    Main::GoHomeAfterFailure([message] { GlobalMessage::Add(MiscMessageMgr::GetWithLoc(message)); });
}

}  // namespace game
