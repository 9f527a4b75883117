/*
 * Takes each deployed unit through the same steps: OnTroopDeployed signals the battle start,
 * applies arrival effects, and then books the unit as donated, summoned or regular, which decides
 * the list it joins and whether the server hears of it. The TroopModel built on that path also
 * goes into the replay if a request brought the unit. Threat trackers come after the booking
 * because they read the aircraft counters it updates. Tactics take a shorter path through
 * OnSpellDeployed, and SpawnUnitsInFormation places minions around their master for either side.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/simulation/MainSimulation.h"
#include "battle/ai/ParatrooperTroopUnitHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "battle/replay/ReplayCommands.h"
#include "battle/rules/UtilTroopDrop.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "engine/Trig.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "server/requests/ServerAttacks.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Every unit and tactic that enters the battle on the attacker's side is recorded here.
namespace game {
namespace {

using BattleSession::AttackerId;

// The unit that a general's ability summons, and the ability whose "empower" effect it arrives with.
constexpr TagEnum EMPOWERED_UNIT = TagEnum::general_ability_unit, EMPOWERING_ABILITY = TagEnum::general_ability_empower;

void JumpIfParatrooper(EntityController& unit) {
    const TroopHelper* troop = unit.IsParatrooper() ? unit.Get<TroopHelper>() : nullptr;
    if (troop && troop->GetParatrooperHelper()) troop->GetParatrooperHelper()->DeployFromTransport();
}

void EmpowerAbilityUnit(EntityController& unit) {
    if (unit.entityId != EMPOWERED_UNIT || unit.IsBerserk()) return;
    const int32_t level = BattleMgr::GetAttackerModel()->GetSpellLevel(EMPOWERING_ABILITY);
    for (const SpellEffectConfig* effect : SpellConfig::GetEffects(EMPOWERING_ABILITY, level)) {
        if (effect->type != "empower") continue;
        const TagEnum particle = effect->overrideParticle;
        unit.SetBerserk(true, effect->amount, effect->damageBonus, effect->attackSpeedBonus, particle);
        // Leaving here means that the first "empower" effect is the one that counts. The wait
        // holds an EntityRef and tests it, as the unit may be gone after 0.1 seconds.
        return BattleMgr::WaitSecondsDeterministic(0.1f, [shown = BattleMgr::EntityRef(&unit), particle] {
            if (shown) Util::ShowBuffEffect(*shown, TagEnum::empower, false, particle);
        });
    }
}

// Damage 10, attack speed 2 and 300 health give 10 * 22 / 2 + 300 = 410. An attack speed of zero
// or less gives 0 before the division, whatever the health.
int32_t CombatValueOf(const EntityController& unit) {
    const TroopHelper* troop = unit.Get<TroopHelper>();
    if (!troop || troop->GetAttackSpeed() <= 0) return 0;
    return engine::RoundTowardZero(troop->damage() * 22 / troop->GetAttackSpeed() + troop->maxHealth());
}

// Blessings for barracks or air units use up a charge only in a battle that had such units.
void NoteKindsUsed(TagEnum kind) {
    if (!Main::ShouldSaveInBattle() || !BattleMgr::GetAttackerModel()) return;
    BattleConsumptionHistory& history = BattleMgr::GetAttackerModel()->battleConsumptionHistory;
    history.usedAirUnit |= Util::IsAirUnit(kind);
    history.usedBarracksUnit |= Util::IsBarracksUnit(kind) || Util::IsEventTroop(kind) || Util::IsExpeditionTroop(kind);
    BattleSession::SaveAttacker();
}

TroopModel ModelOfUnit(const EntityController& unit, TroopModel::TroopSource source) {
    TroopModel model(unit.entityId, unit.GetLevel(), unit.GetNation(), 1);
    model.SetTroopSource(source);
    return model;
}

bool IsMinion(const EntityController& unit) {
    return unit.HasTroopMaster() || unit.IsMinionInReplay();
}

// Returns how many different aircraft of the kind have flown; 0 for a ground unit.
int32_t CountSortie(const EntityController& unit, int32_t forceMaxTrayCount) {
    if (!unit.IsAirUnit()) return 0;
    auto& counters = BattleMgr::State().m_airTroopHelpers;
    if (!counters.ContainsKey(unit.entityId))
        counters.Add(unit.entityId, AirTroopBattleMgrHelper(unit.entityId, !unit.IsSingleBattleTypeUnit()));
    AirTroopBattleMgrHelper& counter = counters.At(unit.entityId);
    counter.OnTroopDeployed(forceMaxTrayCount);
    if (Main::ShouldSaveInBattle()) counter.SaveSpent();  // corrects the count: the tap added one for each sortie
    return counter.MaxUniqueDeployed();
}

// A campaign battle sends no events. Each use is reported to the server at once; otherwise a player could kill the game
// to get the tactic back.
void TakeFromStrongholdTray(TagEnum kind, int32_t level) {
    BattleMgr::State().m_troopTacticsUsed.emplace_back(kind, level);
    if (!Main::IsInSinglePlayerAttack()) return;
    ServerHVMREST::CompleteSingleCampaign(AttackerId(), {{kind, level}});
    ServerHVMREST::FlushAllBatches();
}

// The number from CountSortie stands for the aircraft: the first plane asks with 1 on its second
// flight too. When the request reports an earlier use, nothing is recorded or sent, so flying
// again does not spend another.
void UseStrongholdAirMerc(TagEnum kind, int32_t uniqueDeployment) {
    bool wasUsed = false;
    const int32_t level =
        BattleMgr::GetAttackerModel()->sm.ProcessTroopTacticsDeployRequest(kind, wasUsed, uniqueDeployment);
    if (wasUsed) return;
    TakeFromStrongholdTray(kind, level);
    ServerHVMREST::AHDTacticUsed(AttackerId(), BattleMgr::GetUniqueId(), kind, level, true);
}

void AddDeployedCount(const EntityController& unit) {
    BattleState& battle = BattleMgr::State();
    const TagEnum kind = unit.entityId;
    // This test must come before the increment, which creates the key. The key stays when
    // UncountSortie brings the count back to 0, so a kind is listed once however often it returns.
    if (!battle.m_deployedCount.ContainsKey(kind) && unit.IsSingleBattleTypeUnit())
        battle.m_deployedSingleBattleTroops.push_back(kind);
    ++battle.m_deployedCount.GetOrAdd(kind);
    if (unit.IsMercenary()) ++battle.m_deployedMercs.GetOrAdd(kind);
}

TroopModel OnRegularTroopDeployed(EntityController& unit, int32_t forceMaxTrayCount, int32_t target, int32_t master) {
    TroopModel model = ModelOfUnit(unit, TroopModel::TroopSource::TRAINED);
    model.numOffset = CountSortie(unit, forceMaxTrayCount);
    model.isMinionInReplay = IsMinion(unit) || unit.IsParatrooper();
    model.targetUniqueId = target;
    // An id passed in wins; -1 means none was given, and then the unit's own master is used.
    model.masterBattleId = master == -1 && unit.HasTroopMaster() ? unit.GetTroopMaster()->battleId : master;
    BattleMgr::OnTroopDeployedEvent(unit.entityId);
    BattleMgr::State().m_activeTroopList.emplace_back(&unit);

    // A paratrooper that is no minion is counted here but leaves at the next test, so the server
    // is not told of it. A minion is neither counted nor reported.
    if (!IsMinion(unit)) AddDeployedCount(unit);
    if (model.isMinionInReplay) return model;
    if (Util::IsStrongholdAirMerc(unit.entityId))
        UseStrongholdAirMerc(unit.entityId, model.numOffset);
    else
        ServerHVMREST::AHDTroopsUsed(AttackerId(), BattleMgr::GetUniqueId(), model);
    return model;
}

// Donated troops have a list and a count of their own and stay out of the active list and
// m_deployedCount.
TroopModel OnDonatedTroopDeployed(EntityController& unit) {
    const TroopModel model = ModelOfUnit(unit, TroopModel::TroopSource::DONATED);
    BattleMgr::State().m_donatedTroopList.emplace_back(&unit);
    BattleSession::AddDonated(BattleMgr::State().m_deployedDonatedCount, unit);
    ServerHVMREST::AHDTroopsUsed(AttackerId(), BattleMgr::GetUniqueId(), model);
    return model;
}

TroopModel OnSummonedTroopDeployed(EntityController& unit) {
    TroopModel model = ModelOfUnit(unit, TroopModel::TroopSource::TROOP_TACTIC);
    model.summoningEntity = unit.GetSummoningEntity();
    BattleMgr::State().m_summonedTroopLists.GetOrAdd(model.summoningEntity).emplace_back(&unit);
    return model;
}

// Once the defences are down, units that are alive at the end come home.
void CountAsSurvivor(const EntityController& unit) {
    if (!Main::ShouldSaveInBattle() || !BattleMgr::GetDefensiveBonus() || !unit.CanSurvive()) return;
    // Adding 1 per deployment would count the same aircraft once for each flight, so aircraft take
    // another path.
    if (unit.IsAirUnit()) return BattleSession::SaveSurvivors();
    BattleMgr::GetAttackerModel()->battleConsumptionHistory.UpdateSurvivor(unit.entityId, 1);
}

template <class Tell>
void TellThreatTrackers(const Tell& tell) {
    for (const BattleMgr::EntityRef& tracker : TagQuery::AllAlive(TagEnum::tracks_threat_level)) tell(*tracker);
}

// Ring 0 has three points at radius 1; each further ring has one more point, and one more unit of radius.
engine::Vector2 PointOfSpawnRing(int32_t ring, int32_t index) {
    // Ring 1 has 4 points a quarter turn apart at radius 2. The last term of the angle gives each
    // ring its own starting point, in radians like the rest.
    const float step = 2 * engine::PI / static_cast<float>(ring + 3);
    const float angle = static_cast<float>(index) * step + 15 * static_cast<float>(ring);
    return engine::Vector2{engine::Cos(angle), engine::Sin(angle)} * static_cast<float>(ring + 1);
}

// Each missile lands as a cast of its own, but the whole volley is one tactic.
bool BeginsVolley(BattleState& battle, TagEnum missile) {
    // The counter is read before it goes up: with 3 missiles, landings 1 and 4 begin a volley, and
    // 2, 3, 5 and 6 do not. The lower bound of 1 prevents a division by zero. The grouping holds
    // as long as the size stays the same during the battle.
    const int32_t size = std::max(1, SpellMgr::GetNumMissiles(missile, *BattleMgr::GetAttackerModel()));
    return battle.m_missilesLanded.GetOrAdd(missile)++ % size == 0;
}

void SpawnDefendingMinion(TagEnum kind, int32_t level, EntityController& master, engine::Vector3 position) {
    const BattleMgr::EntityRef unit = EntityFactory::CreateEntityByConfig(kind, *master.pm);
    if (!unit) return;
    unit->ForcePosition(position);
    unit->SetLevel(level);
    unit->SetAttackMode(true);
    unit->SetTroopMaster(&master);
    unit->SwitchToDefense();
    Main::AddToSimulation(unit.Get());
    if (unit) JumpIfParatrooper(*unit);
}

}  // namespace

void BattleMgr::OnTroopDeployed(EntityController& unit, const TroopRequest* request, int32_t forceMaxTrayCount,
                                int32_t forceTargetUniqueID, int32_t masterBattleId) {
    if (Main::IsInHomeDefense()) return;  // the scripted raid is no battle, and its raiders are nobody's troops
    SignalBattleStart(BattleStartReason::TroopDrop);
    // A forced target beats the one in the request, and -1 means that there is none, which leaves
    // the unit's default target alone.
    const int32_t target = forceTargetUniqueID != -1 ? forceTargetUniqueID
                           : request                 ? request->model->targetUniqueId
                                                     : -1;
    if (auto* troop = unit.Get<TroopHelper>(); troop && target != -1)
        troop->m_defaultDeployTarget = Main::GetObjectByUniqueId(target);
    BattleSession::OnAircraftDeployed(unit);
    JumpIfParatrooper(unit);
    EmpowerAbilityUnit(unit);
    // Kind, air flag and value are stored beside the reference, so they can still be read once the
    // unit is gone.
    State().m_deployedTroops.push_back({&unit, unit.entityId, unit.IsAirUnit(), CombatValueOf(unit)});
    NoteKindsUsed(unit.entityId);

    // Donated is tested first, and a unit with no request cannot be donated. The chosen path fills
    // the model in, so the replay entry of a regular unit carries the aircraft number, target and
    // master that were settled there.
    const TroopModel model = request && request->isDonated ? OnDonatedTroopDeployed(unit)
                             : unit.HasSummoningEntity()
                                 ? OnSummonedTroopDeployed(unit)
                                 : OnRegularTroopDeployed(unit, forceMaxTrayCount, target, masterBattleId);
    if (request) Main::AddReplayCommand(std::make_shared<TroopRequestReplayCommand>(model, request->position));
    CountAsSurvivor(unit);
    UpdateThreatTrackers_Troop(unit);
    AudioMgr::Play(unit.entityId, unit.GetLevel(), AudioClipAction::Place);
}

void BattleMgr::DeployParatrooper() {
    ++State().m_num_deployed_paratroopers;
}

// The order is that of deployment, and references to units that are gone may be empty, so test
// each one.
BattleMgr::Entities BattleMgr::GetDeployedTroops() {
    Entities units;
    for (const BattleState::Deployment& troop : State().m_deployedTroops) units.push_back(troop.unit);
    return units;
}

// Counts from 1: n = 1 gives the first unit deployed. Null means that n is out of range or that
// the unit is gone.
EntityController* BattleMgr::GetDeployedTroopByCount(int32_t n) {
    const auto& troops = State().m_deployedTroops;
    return n >= 1 && n <= std::ssize(troops) ? troops[static_cast<size_t>(n - 1)].unit.Get() : nullptr;
}

const BattleMgr::Entities& BattleMgr::GetActiveTroopList() {
    return State().m_activeTroopList;
}

int32_t BattleMgr::GetActiveDonatedCount() {
    return static_cast<int32_t>(State().m_donatedTroopList.size());
}

// Bands are summoned by a marker that all such tactics share, and known by their kinds and levels.
int32_t BattleMgr::GetActiveSummonedCount(TagEnum tactic) {
    const SpellEffectConfig* summon = SpellConfig::GetSummonTroopEffect(tactic);
    const bool isBand = summon && summon->troopType == TagEnum::summon_army_marker;
    const Entities* units = State().m_summonedTroopLists.Find(isBand ? summon->troopType : tactic);
    if (!units) return 0;
    if (!isBand || summon->summonedTroopKeys.empty()) return static_cast<int32_t>(units->size());
    // Kinds and levels are paired by position, so the shorter list sets the limit: 3 kinds and 2
    // levels make 2 pairs.
    const size_t kinds = std::min(summon->summonedTroopKeys.size(), summon->summonedTroopLevels.size());
    // A unit counts once even if several pairs fit it, and an empty reference does not count.
    return static_cast<int32_t>(std::ranges::count_if(*units, [&](const EntityRef& unit) {
        for (size_t i = 0; i < kinds; ++i)
            if (unit && unit->entityId == summon->summonedTroopKeys[i] &&
                unit->GetLevel() == summon->summonedTroopLevels[i])
                return true;
        return false;
    }));
}

// An aircraft adds threat only on its first flight.
void BattleMgr::UpdateThreatTrackers_Troop(EntityController& unit) {
    if (AirTroopBattleMgrHelper* counter = State().m_airTroopHelpers.Find(unit.entityId)) {
        // The update after this check marks the aircraft as counted, so its next flight stops
        // here. A kind without a counter, such as a ground unit, goes straight to the trackers.
        if (!counter->HasUniqueBeenDeployed()) return;
        counter->UpdateNumUniqueThreatCounted();
    }
    TellThreatTrackers([&unit](EntityController& tracker) { tracker.FindAndUpdateThreatLevel_Troop(unit); });
}

void BattleMgr::UpdateThreatTrackers_Spell(TagEnum spell) {
    TellThreatTrackers([spell](EntityController& tracker) { tracker.FindAndUpdateThreatLevel_Spell(spell); });
}

void BattleMgr::CheckAddToTroopNetwork(EntityController& unit) {
    State().mTroopNetworks.Add(unit);
}

void BattleMgr::CheckRemoveFromTroopNetworks(EntityController& unit) {
    State().mTroopNetworks.Remove(unit);
}

std::vector<engine::Vector3> BattleMgr::FindCircularDeployLocations(int32_t num, engine::Vector3 origin,
                                                                    engine::Vector3 xDir, engine::Vector3 yDir,
                                                                    int32_t radius) {
    std::vector<engine::Vector3> places;
    // Works inwards from the outer ring: a radius of 3 or more tries rings 2, 1 and 0, with 5, 4
    // and 3 points, and a radius of 1 or less tries ring 0 alone.
    for (int32_t ring = std::clamp(radius - 1, 0, 2); ring >= 0; --ring) {
        const int32_t points = ring + 3;
        // A num of 0 fails this test at once, so the division by num below is not reached.
        for (int32_t index = 0; index < points && std::ssize(places) < num; ++index) {
            const engine::Vector2 point = PointOfSpawnRing(ring, index);
            const engine::Vector3 place = origin + xDir * point.x + yDir * point.y;
            if (Util::CanDropAt(place) == Util::TroopDropResult::InvalidLocation) continue;
            places.push_back(place);
            // Spreads few units over the ring: 5 points and 2 units give 5 / 2 - 1 = 1 point to
            // skip, so points 0 and 2 are used.
            index += points / num - 1;  // with more units than points, all get this one
        }
    }
    // Units that found no valid place are put on the origin, so the result has num places even
    // where the points are blocked.
    places.resize(static_cast<size_t>(std::max(0, num)), origin);
    return places;
}

void BattleMgr::SpawnUnitsInFormation(TagEnum troop, int32_t troopLevel, EntityController* ec, int32_t num,
                                      int32_t radius, bool onOffense) {
    if (!ec) return DBG::Log("BattleMgr.SpawnUnitsInFormation(): ec is null!", DBG::ERROR);
    const engine::Vector3 facing = ec->isobody->direction();
    // With facing along x this gives (0, -1, 0), level with the ground. The first point of ring 0
    // then lies straight ahead of ec.
    const engine::Vector3 side = engine::Vector3::Cross(facing, {0, 0, 1});
    for (const engine::Vector3 place :
         FindCircularDeployLocations(num, ec->isobody->position(), facing, side, radius)) {
        if (!onOffense) {
            SpawnDefendingMinion(troop, troopLevel, *ec, place);
            continue;
        }
        const auto model = std::make_shared<TroopModel>(troop, troopLevel, ec->GetNation(), 1, true, 0, -1, -1);
        Main::QueueTroopRequest({.model = model, .position = place, .master = ec});
    }
}

void BattleMgr::OnSpellDeployed(TagEnum spell, int32_t level) {
    BattleState& battle = State();
    SignalBattleStart(BattleStartReason::TroopSpell);
    SetPlayerStartAttack();
    // Later missiles of a volley stop here, after the battle start has been signalled but before a
    // use is counted.
    if (SpellMgr::IsOffensiveMissileSpell(spell) && !BeginsVolley(battle, spell)) return;
    // The level is noted on the first use only; later casts leave it as it was, whatever level
    // they have.
    if (++battle.m_spellsUsed.GetOrAdd(spell) == 1) battle.m_spellsUsedLevels.Set(spell, level);
    if (Util::IsStrongholdSpell(spell)) {
        bool wasUsed = false;
        // The level that comes back replaces the caller's in both records below. No aircraft is
        // involved, hence the -1.
        level = GetAttackerModel()->sm.ProcessTroopTacticsDeployRequest(spell, wasUsed, -1);
        TakeFromStrongholdTray(spell, level);
    }
    ServerHVMREST::AHDTacticUsed(AttackerId(), GetUniqueId(), spell, level, false);
}

void BattleMgr::AddSpellDamage(TagEnum spell, float amount) {
    State().m_troopsTotalDamage.GetOrAdd(spell) += amount;
}

const BattleMgr::Counts& BattleMgr::GetSpellsUsed() {
    return State().m_spellsUsed;
}

int32_t BattleMgr::GetSpellUsed(TagEnum spell) {
    return CountIn(State().m_spellsUsed, spell);
}

const BattleMgr::Counts& BattleMgr::GetSpellsBrought() {
    return State().m_spellsBrought;
}

}  // namespace game
