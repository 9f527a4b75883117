/*
 * Collects the attacker's requests for troops, spells, missiles and army drops, and applies them
 * when the fixed step calls RunBattleInputs. In a live battle RunQueuedInputs empties the queues
 * in a set order, and spell and missile casts are added to the recording as they take effect. In a
 * replay the queues are left alone and Replay::Tick runs the recorded commands for that step.
 * Since InternalCastQueuedSpellNow and DeployTroopByModel can also serve a replay, whatever
 * charges or informs the live player is kept behind a check or in the queue helpers.
 */
#include <algorithm>

#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/replay/Replay.h"
#include "battle/replay/ReplayCommands.h"
#include "battle/session/BattleScreens.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "battle/tactics/SpellMgr.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "server/ServerHVMREST.h"
#include "services/devtools/ReplayTester.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilPaths.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/rules/UtilNames.h"

// The attacker's inputs wait in queues, and take effect at the same place of the fixed step as a replay's commands.
namespace game {
namespace {

// Halves go to the even neighbour in the default rounding mode: 2.25 becomes 22.5, then 22, and
// returns 2.2.
float RoundToTenth(float value) {
    return static_cast<float>(std::nearbyint(static_cast<double>(value) * 10) / 10);
}

// A friendly battle only marks the tactic as used. Elsewhere it is removed from the player, and
// when the battle persists, the model is saved and the batches are flushed at once, without
// waiting for a later save.
void SpendTactic(TagEnum tactic) {
    if (Main::IsInFriendlyBattle()) return Main::pm()->MarkSpellUsed(tactic);
    Main::pm()->RemoveSpell(tactic);
    if (!Main::ShouldPersist(true)) return;
    Main::SavePlayerModelImmediate();
    ServerHVMREST::FlushAllBatches();
}

// The cooldown goes first because it is the more exact reason. When neither test holds, the cast
// fails without a message.
void ReportFailedCast(TagEnum tactic) {
    if (SpellMgr::OnCooldown(tactic))
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("action_cooldown"));
    else if (SpellMgr::ShouldDisplayTacticCastFailed(tactic))
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("tactic_cast_failed"));
}

// Without a caster the answer is false, so a cast that names no unit counts as the attacker's.
bool IsDefendersUnit(const EntityController* caster) {
    return caster && caster->pm == BattleMgr::GetDefenderModel();
}

// An index past the last location ends the volley: with three locations, 0, 1 and 2 are launched
// and the call with 3 returns.
void ScheduleMissile(TagEnum missile, int32_t index) {
    if (index >= std::ssize(SpellMgr::GetMissileCastLocations(missile))) return;
    // The timer only queues the launch. The missile itself waits for RunQueuedInputs, so that it
    // starts on a fixed step under which it can be recorded.
    SpellMgr::AwaitEffect(GlobalVars::MissileLaunchDelay, [=] {
        BattleMgr::State().missileLaunches.push_back({missile, index});
    });
}

// The whole volley costs one tactic.
void LaunchMissile(const BattleState::MissileLaunch& launch) {
    const auto& targets = SpellMgr::GetMissileCastLocations(launch.missile);
    // Checked again because the battle may have ended during the delay. Returning here also ends
    // the volley, as the next missile is scheduled only after a launch.
    if (!BattleMgr::IsBattleRaging() || launch.index >= std::ssize(targets)) return;
    // Only the first missile pays; those with index 1 and up follow without a further check of the
    // stock.
    if (launch.index == 0) {
        if (Main::pm()->GetSpellCount(launch.missile) < 1) return;  // a second tap on the launcher
        SpendTactic(launch.missile);
    }
    const SpellCastConfig cast{launch.missile, targets[static_cast<size_t>(launch.index)].location, nullptr, false};
    Main::AddReplayCommand(std::make_shared<SpellCastReplayCommand>(cast));
    SpellMgr::CastMissileSpell(launch.index, launch.missile);
    ScheduleMissile(launch.missile, launch.index + 1);
}

// In the order of the replay's command: the marker, then the start.
void DropArmy(const BattleState::ArmyDrop& drop) {
    using Reason = BattleMgr::BattleStartReason;
    // Any marker other than donated_troops_marker is handled as the mercenary army.
    const bool isDonated = drop.marker == TagEnum::donated_troops_marker;
    if (isDonated)
        Main::pm()->DropDonatedTroops(drop.position);
    else
        Main::pm()->DropMercenaryArmy(drop.position);
    BattleMgr::SignalBattleStart(isDonated ? Reason::DonatedTroopDrop : Reason::MercTroopDrop);
    BattleMgr::SetPlayerStartAttack();
}

// Only units that were trained in the player's own camps return home.
bool CanSurvive(const EntityController& troop, const TroopRequest& request) {
    // Reads what DeployTroopByModel has set on the unit, such as its master and summoning entity,
    // so it can be asked only after the deployment.
    if (request.isDonated || troop.HasSummoningEntity()) return false;
    return !troop.IsGeneral() && !troop.IsMercenary() && !troop.IsParatrooper() && !troop.HasTroopMaster() &&
           !troop.IsMinionInReplay();
}

void DeployRequested(const TroopRequest& request) {
    NoTroopsZoneManager::Hide();
    // A copy, so that the summoning entity set below doesn't change the model that the request
    // points to.
    TroopModel model = *request.model;
    if (request.summoningEntity != TagEnum::NULL_TAG) model.summoningEntity = request.summoningEntity;
    EntityController* troop = Main::DeployTroopByModel(model, request.position, *Main::pm(), request.master.Get());
    // A refused unit ends here, before it is reported to RailsMgr or BattleMgr.
    if (!troop) return;
    troop->SetCanSurvive(CanSurvive(*troop, request));
    RailsMgr::OnSummonTroops(troop->entityId, 1);
    if (!Main::IsInHomeDefense()) BattleMgr::OnTroopDeployed(*troop, &request);  // that raid has no attacker
}

// Each queue is swapped for an empty one before its entries run, so an input added meanwhile can't
// disturb the loop. Troops come last: a request that a spell adds is still met in this step, while
// an army drop queued by a deployment waits for the next one.
void RunQueuedInputs(MainContext& main) {
    BattleState& battle = BattleMgr::State();
    for (const BattleState::ArmyDrop& drop : std::exchange(battle.armyDrops, {})) DropArmy(drop);
    if (const auto cast = std::exchange(main.queuedSpellToCast, {})) Main::InternalCastQueuedSpellNow(*cast);
    for (const BattleState::MissileLaunch& launch : std::exchange(battle.missileLaunches, {})) LaunchMissile(launch);
    for (const TroopRequest& request : std::exchange(main.troopRequests, {})) DeployRequested(request);
}

// The unit starts at the point that GetPlaneDestination gives and travels to the target. Negating
// the start turns it towards the origin: from (30, 10) it faces (-30, -10).
void EnterFromMapEdge(EntityController& unit, engine::Vector3 target) {
    const engine::Vector3 start = Util::GetPlaneDestination(target, false);
    unit.ForcePosition(start);
    unit.SetTargetLocation(target);
    unit.ForceDirection(-start);
    if (unit.display) unit.display->FadeIn();
}

// The display may be missing; the unit is then only placed and turned towards the origin.
void EnterOnGround(EntityController& unit, engine::Vector3 position) {
    if (unit.display && unit.ShouldWarpIn())
        unit.display->DoWarpInTween();
    else if (unit.display)
        unit.display->FadeIn({}, 0.5f);
    unit.ForcePosition(position);
    unit.ForceDirection(-position);
}

}  // namespace

void Main::QueueTroopRequest(TroopRequest request) {
    request.position.z = 0;  // the replay command stores no height
    if (!IsInReplay()) Context().troopRequests.push_back(std::move(request));
}

void Main::QueueSpellCast(TagEnum spell, engine::Vector3 position, EntityController* caster, bool ignoreCooldown) {
    // There is room for one cast. Until the next fixed step takes it, a further cast is dropped
    // and doesn't replace the first.
    std::optional<SpellCastConfig>& queued = Context().queuedSpellToCast;
    if (!queued && !IsInReplay())
        queued = {spell, {position.x, position.y}, caster, ignoreCooldown || IsDefendersUnit(caster)};
}

void Main::QueueArmyDrop(TagEnum marker, engine::Vector3 position) {
    BattleMgr::State().armyDrops.push_back({marker, {position.x, position.y}});
}

// True only while the drop waits: RunQueuedInputs empties the queue before it carries out the
// first drop.
bool Main::IsArmyDropQueued(TagEnum marker) {
    return std::ranges::count(BattleMgr::State().armyDrops, marker, &BattleState::ArmyDrop::marker) > 0;
}

bool Main::TakesBattleInputs() {
    return !BattleMgr::IsFinishingBattle() && !BattleSession::IsTimeUp();
}

// The first missile waits for the launch delay too, and the tactic is not spent before
// LaunchMissile runs.
void Main::CastMissileSpell(TagEnum missile) {
    if (IsInAttackState()) ScheduleMissile(missile, 0);
}

void Main::StartOffensiveMissileScan() {
    if (IsInAttackState()) BattleScreens::StartMissileScan();
}

void Main::RunBattleInputs() {
    MainContext& main = Context();
    if (IsAtPeacefulHome() || GlobalVars::isInBattleCompletion() || GlobalVars::isInReplayInitialization) return;
    if (GlobalVars::inFindingNextMatch) return;
    // The state is recorded before the inputs change it, and the position hash, when logging is
    // on, after them.
    ReplayTester::RecordState();
    if (!IsInReplay()) {
        RunQueuedInputs(main);
    } else if (const std::shared_ptr<Replay> replay = main.replay) {  // keeps it alive: a command may end the replay
        replay->Tick(main.fixedUpdateCount);
        GlobalVars::lastInputTime = GetLocalTime();  // watching doesn't count as being idle
    }
    if (BattleSession::IsLogging()) ReplayTester::RecordPositionHash();
}

void Main::InternalCastQueuedSpellNow(SpellCastConfig cast) {
    // Not recorded, as a replay may allow it.
    if (!IsInReplay() && !cast.ignoreCooldown && SpellMgr::OnCooldown(cast.spell)) return ReportFailedCast(cast.spell);
    // Rounded before both the recording and the cast, so live battle and replay use the same
    // point: 12.34 becomes 12.3 in both.
    cast.position = {RoundToTenth(cast.position.x), RoundToTenth(cast.position.y)};
    // Recorded first: units that the cast brings are commands of their own, and have to follow it.
    AddReplayCommand(std::make_shared<SpellCastReplayCommand>(cast));
    const bool isAttackers = !IsDefendersUnit(cast.caster.Get());
    // A failed cast stays in the recording, but it doesn't start the battle and costs nothing. The
    // player gets a message only for an own cast in a live battle.
    if (!SpellMgr::CastSpell(cast.spell, cast.position, cast.caster.Get(), cast.ignoreCooldown)) {
        if (isAttackers && !IsInReplay()) ReportFailedCast(cast.spell);
        return;
    }
    AudioMgr::Play(Util::GetAudioTag(cast.spell), AudioClipAction::Place);
    BattleMgr::SignalBattleStart(BattleMgr::BattleStartReason::TroopSpell);
    BattleMgr::SetPlayerStartAttack();
    // Paid only after the cast has succeeded; a replay and the defender's casts don't touch the
    // player's stock.
    if (isAttackers && !IsInReplay()) SpendTactic(cast.spell);
}

// Creates the unit, gives it its nation, level, tags and links, and places it before
// AddToSimulation takes it over. The caller must check the result for null, and the owner need not
// be the local player.
EntityController* Main::DeployTroopByModel(const TroopModel& model, engine::Vector3 position, PlayerModel& owner,
                                           EntityController* master) {
    const EntityRef unit = EntityFactory::CreateEntityByConfig(model.troopType, owner);
    if (!unit) return nullptr;
    unit->OverrideNation(model.nation);
    unit->SetLevel(model.level);
    unit->SetAttackMode(true);
    unit->ChangeDisplayState(TagEnum::idle);
    if (!unit->HasTag(TagEnum::player_troop)) unit->GetTagComponent()->AddTag(TagEnum::player_troop);
    unit->SetSummoningEntity(model.summoningEntity);
    unit->SetIsMinionInReplayFlag(model.isMinionInReplay);

    if (unit->HasTag(TagEnum::air_unit) || unit->HasTag(TagEnum::support_heli))
        EnterFromMapEdge(*unit, position);
    else
        EnterOnGround(*unit, position);
    unit->UpdateDisplayState();
    // A master that the caller passes wins over the model's masterBattleId. If the search finds
    // none either, the unit has no master.
    if (!master) master = Util::FindBattleEntity(model.masterBattleId);
    if (master) unit->SetTroopMaster(master);
    AddToSimulation(unit.Get());
    return unit.Get();  // missing if it was refused, and has gone back to its pool
}

}  // namespace game
