/*
 * Keeps the one battle of the game and answers questions about it. The state, the action scheduler
 * and a generation number sit in a single object, while the configuration lies in the app's
 * context and survives Reset. The getters that read the configuration fall back to null, false or
 * Home when there is none. The BattleSession functions serve the rest of the battle code: they
 * move the phase forward, record data for replay checks and keep progress from being booked during
 * a replay.
 */
#include "battle/session/BattleMgr.h"

#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "battle/replay/ReplayDraws.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleScreens.h"
#include "battle/session/BattleState.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "engine/SceneObject.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "services/devtools/ReplayTester.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

// The scheduler outlives the state: an action that it runs may reset the battle.
struct RunningBattle {
    BattleState state;
    ActionScheduler actionScheduler;
    // Goes up with each Reset and isn't part of the state, so a callback that remembers the number
    // can tell that its battle is over.
    int32_t generation = 0;
};

// Made at the first call and never deleted, so it doesn't depend on the order in which globals are
// set up, and can still be reached while the program exits.
RunningBattle& TheBattle() {
    static auto* battle = new RunningBattle;
    return *battle;
}

}  // namespace

BattleState& BattleMgr::State() {
    return TheBattle().state;
}

void BattleMgr::Init() {
    Util::SetBattleDrawRecorder(&ReplayDraws());
    Reset();
}

void BattleMgr::Reset() {
    // Must come before the state is replaced, because the list belongs to it and the objects would
    // be left in the scene. An entry may be empty by now.
    for (const auto& highlight : State().m_highlights)
        if (highlight) highlight->Destroy();
    State() = {};
    // Lies outside the state and so needs its own reset; actions still waiting would otherwise
    // reach into the next battle.
    TheBattle().actionScheduler.Reset();
    BattleSession::NextGeneration();
    isSearching = false;
    // Set directly, since BattleSession::Enter refuses to go back to an earlier phase.
    GlobalVars::battlePhase = BattlePhase::Scouting;
    // There may be no player model yet, and the rest of the reset has to work without one.
    if (PlayerModel* home = Main::pm()) {
        home->ClearSpellsUsed();
        home->sm.ResetTroopTacticsDeployCount();  // a challenge that was left early hasn't
    }
}

// Separate from Reset, which leaves the configuration as it is.
void BattleMgr::ResetBattleConfig() {
    if (BattleConfig* config = GetBattleConfig()) config->Reset();
}

void BattleMgr::Shutdown() {
    BattleScreens::ShutDownMatchmaker();
}

BattleConfig* BattleMgr::GetBattleConfig() {
    return Main::Context().currentBattleConfig.get();
}

void BattleMgr::SetBattleConfig(std::shared_ptr<BattleConfig> config) {
    Main::SetBattleConfig(std::move(config));
}

// The pointer is borrowed from the configuration, so don't keep it across a call of
// SetBattleConfig.
PlayerModel* BattleMgr::GetAttackerModel() {
    const BattleConfig* config = GetBattleConfig();
    return config ? config->attackerModel.get() : nullptr;
}

PlayerModel* BattleMgr::GetDefenderModel() {
    const BattleConfig* config = GetBattleConfig();
    return config ? config->defenderModel.get() : nullptr;
}

PlayerStatusModel* BattleMgr::GetPlayerBeingAttackedStatusModel() {
    const BattleConfig* config = GetBattleConfig();
    return config ? config->defenderStatusModel.get() : nullptr;
}

bool BattleMgr::IsWorldWar() {
    const BattleConfig* config = GetBattleConfig();
    return config && config->isWorldWar;
}

bool BattleMgr::IsRevengeAttack() {
    const BattleConfig* config = GetBattleConfig();
    return config && config->isRevenge;
}

GamePlayState BattleMgr::GetGameState() {
    const BattleConfig* config = GetBattleConfig();
    return config ? config->gameState : GamePlayState::Home;
}

GamePlayState BattleMgr::GetBattleState() {
    return State().m_battleState;
}

int32_t BattleMgr::GetUniqueId() {
    // The fraction is cut off: a start of 1234.9 gives 1234.
    return engine::RoundTowardZero(State().m_battleActiveStart);
}

const std::string& BattleMgr::GetBattleID() {
    return State().m_battle_id;
}

const std::string& BattleMgr::GetName() {
    return State().m_name;
}

const std::string& BattleMgr::GetMapId() {
    return State().m_mapId;
}

TagEnum BattleMgr::GetBattleLifetimeStat() {
    return State().m_victoryLifetimeStat;
}

void BattleMgr::AddHighlight(engine::SceneObject& highlight) {
    State().m_highlights.emplace_back(&highlight);
}

namespace BattleSession {

// Phases may be skipped but not repeated or taken back: raging to finishing is fine, while
// entering raging twice logs an error and changes nothing.
void Enter(BattlePhase next) {
    // Indexed by the value of the phase, so the names must keep the order of BattlePhase, and a
    // new phase needs its name here.
    static constexpr const char* NAMES[] = {"scouting", "raging", "ending", "finishing", "finished", "settled"};
    BattlePhase& phase = GlobalVars::battlePhase;
    const char *from = NAMES[static_cast<size_t>(phase)], *to = NAMES[static_cast<size_t>(next)];
    if (next <= phase) return DBG::Log("A battle can't go from {0} to {1}", DBG::ERROR, DBG::Main, from, to);
    DBG::Log("Battle: {0} -> {1}", from, to);
    phase = next;
}

int32_t Generation() {
    return TheBattle().generation;
}

void NextGeneration() {
    ++TheBattle().generation;
}

ActionScheduler& Scheduler() {
    return TheBattle().actionScheduler;
}

int32_t AttackerId() {
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    return attacker ? attacker->id() : -1;
}

// The target is a real player's city and its id is the attacker's own. AttackerId gives -1 when
// there is no attacker model.
bool IsPractice() {
    const BattleConfig* config = BattleMgr::GetBattleConfig();
    return config && config->isAttackingRealPerson && config->playerId.id == AttackerId();
}

bool HasEarned(TagEnum starKind) {
    return std::ranges::count(BattleMgr::State().m_victoryMessages, starKind) > 0;
}

bool IsLogging() {
    return Main::ShouldBattleLogData() || Main::ShouldReplayLogData();
}

void LogDeath(const EntityController& entity) {
    if (!IsLogging()) return;
    // An entity without a body is recorded at a default position, so its death still appears in
    // the record.
    const engine::Vector3 place = entity.isobody ? entity.isobody->position() : engine::Vector3();
    ReplayTester::RecordReplayCall(
        "record_death", TextFormat::Format("{0}{1} {2} {3}", entity.entityId, entity.battleId, place.x, place.y));
}

void LogEndingResources() {
    if (!IsLogging()) return;
    // The label in the text, not the name of the call, tells that these are the amounts left at
    // the end.
    for (const auto& [label, resource] :
         {std::pair{"endingGold: ", TagEnum::GOLD}, {"endingFood: ", TagEnum::FOOD}, {"endingOil: ", TagEnum::OIL}})
        ReplayTester::RecordReplayCall("starting_resources", label + std::to_string(BattleMgr::GetResource(resource)));
}

// The war stat counts in addition to the first, not instead of it: 3 in a world war adds 3 to
// both. NULL_TAG as the first stat books nothing at all, even if a war stat is given.
void AddEventProgress(TagEnum stat, int32_t amount, TagEnum warStat) {
    if (Main::IsInReplay() || stat == TagEnum::NULL_TAG) return;
    Main::pm()->UpdateEventProgress(stat, amount);
    if (warStat != TagEnum::NULL_TAG && BattleMgr::IsWorldWar()) Main::pm()->UpdateEventProgress(warStat, amount);
}

void AddLifetimeStat(TagEnum stat, int32_t amount) {
    // Watching a replay mustn't count the same deeds again for the viewer.
    if (!Main::IsInReplay()) QuestMgr::AddLifetimeStat(stat, amount);
}

void SaveAttacker() {
    if (Main::ShouldSaveInBattle()) Main::SavePlayerModel();
}

}  // namespace BattleSession
}  // namespace game
