/*
 * Keeps the books on units that can fly more than once in a battle. A deployment starts a cooldown
 * for a transport and looks up how often a plane that may go undetected has flown; a return to the
 * tray stores the damage by kind, and the next unit of that kind to ask takes it over. Destruction
 * removes the records tied to that unit. The lists live in BattleMgr::State(), where flights are
 * matched by entity and waiting damage by kind.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopMgr.h"
#include "battle/combat/TroopHelper.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleScreens.h"
#include "battle/session/BattleState.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "core/log/DBG.h"
#include "world/entity/EntityController.h"

// Aircraft return to the tray and can fly again. They keep their damage, may need a cooldown, and some are undetectable
// on their first flights.
namespace game {
namespace {

using PlaneSorties = BattleState::PlaneSorties;

const std::vector<TransportCooldownHelper>& CooldownsOf(TagEnum kind) {
    static const std::vector<TransportCooldownHelper> NONE;
    const auto* cooldowns = BattleMgr::State().m_busyTransportCooldowns.Find(kind);
    return cooldowns ? *cooldowns : NONE;
}

// The plane that came back last flies again before a fresh one does.
PlaneSorties& TakePlaneFromTray(EntityController& plane) {
    auto& planes = BattleMgr::State().m_trackerTimesPlaneDeployed;
    // The search runs from the back, and a reused entry keeps its place, so the latest appended
    // entry that waits is chosen.
    const auto waiting = std::find_if(planes.rbegin(), planes.rend(), [&plane](const PlaneSorties& entry) {
        return entry.isInTray && entry.kind == plane.entityId;
    });
    PlaneSorties& sorties =
        waiting != planes.rend() ? *waiting : planes.emplace_back(PlaneSorties{.kind = plane.entityId});
    // Binds the flight count to the entity now in the air, since a return or a loss is matched by
    // entity.
    sorties.ec_ref = &plane;
    sorties.isInTray = false;
    return sorties;
}

// Deploying two planes and getting one back leaves 1, and its next flight makes it 2 again, so
// flights do not pile up in the count.
void UncountSortie(BattleState& battle, const EntityController& unit) {
    const TagEnum kind = unit.entityId;
    if (int32_t* deployed = battle.m_deployedCount.Find(kind)) --*deployed;
    const auto donated =
        std::ranges::find(battle.m_deployedDonatedCount, kind, [](const auto& entry) { return entry.first.troopType; });
    if (donated != battle.m_deployedDonatedCount.end()) --donated->second;
}

}  // namespace

void BattleSession::OnAircraftDeployed(EntityController& unit) {
    if (unit.IsTransportTypeUnit())
        BattleMgr::State().m_busyTransportCooldowns.GetOrAdd(unit.entityId).emplace_back().StartCooldown(unit);
    // The count is compared before it goes up: with a limit of 2, planes with 0 or 1 earlier
    // flights go undetected and one with 2 does not.
    if (const auto* troop = unit.Get<TroopHelper>(); troop && unit.HasTag(TagEnum::potentially_undetectable))
        unit.SetUndetectable(TakePlaneFromTray(unit).timesDeployed++ < troop->DeployCountUndectable());
}

void BattleSession::OnAircraftDestroyed(const EntityController& unit) {
    BattleState& battle = BattleMgr::State();
    if (unit.IsAirUnit() && !unit.IsSingleBattleTypeUnit()) ++battle.m_deadAirUnits.GetOrAdd(unit.entityId);
    std::erase_if(battle.m_trackerTimesPlaneDeployed,
                  [&unit](const PlaneSorties& plane) { return plane.ec_ref == &unit; });
    if (!unit.IsTransportTypeUnit()) return;
    // A lost transport must leave the list, or its running cooldown would still be set against the
    // living transports in IsAnyTransportDeployable.
    if (auto* cooldowns = battle.m_busyTransportCooldowns.Find(unit.entityId))
        std::erase_if(*cooldowns, [&unit](const auto& cooldown) { return cooldown.CurretEntityRef() == &unit; });
    else
        DBG::Log("Attempted to remove cooldown on un-tracked transport?: {0}", DBG::WARN, DBG::Main, unit.entityId);
}

BattleMgr::Counts BattleSession::CountAirUnitsInUse() {
    const BattleState& battle = BattleMgr::State();
    BattleMgr::Counts inUse;
    for (const auto& [kind, counter] : battle.m_airTroopHelpers) counter.AddInUse(inUse, battle.m_deadAirUnits);
    return inUse;
}

void BattleMgr::OnUnitReturnsToTray(EntityController& unit) {
    BattleState& battle = State();
    const TagEnum kind = unit.entityId;
    // Only a unit still on the active list is uncounted, so a second call cannot lower the counts
    // again.
    if (std::erase(battle.m_activeTroopList, &unit) > 0) {
        if (!Main::IsInReplay()) UncountSortie(battle, unit);
        if (AirTroopBattleMgrHelper* counter = battle.m_airTroopHelpers.Find(kind)) counter->OnUnitReturnsToTray();
        BattleSession::AddDamageDealt(unit);
    }
    for (PlaneSorties& plane : battle.m_trackerTimesPlaneDeployed) plane.isInTray |= plane.ec_ref == &unit;

    // Each value loses its fraction before the subtraction: 100 and 40.7 give 60, not 59.
    const int32_t missing = engine::RoundTowardZero(unit.GetMaxHealth()) - engine::RoundTowardZero(unit.GetHealth());
    std::vector<int32_t>& returned = battle.m_unitHealth.GetOrAdd(kind);
    // Keeps the list in ascending order: 25 put into {0, 60} gives {0, 25, 60}, so the front is
    // the least damaged unit.
    returned.insert(std::ranges::upper_bound(returned, missing), missing);

    if (Main::IsInReplay()) return;  // it has no tray
    TroopMgr::ReturnUnitToActiveStatus(kind);
    BattleScreens::RefreshTray();
    // A transport's slot flashes later, when UpdateTransportCooldowns drops its ended cooldown.
    if (!Util::IsTransportType(kind)) BattleScreens::FlashUnitSlot(kind);
}

// Gives the unit the smallest stored damage of its kind and removes that entry, so one return is
// used for one deployment. With nothing stored the unit keeps its health.
void BattleMgr::UpdateReturnedUnitHealth(EntityController& unit) {
    std::vector<int32_t>* returned = State().m_unitHealth.Find(unit.entityId);
    if (!returned || returned->empty()) return;
    const int32_t missing = returned->front();
    returned->erase(returned->begin());
    unit.UpdateHealth(-static_cast<float>(missing));
}

const AirTroopBattleMgrHelper* BattleMgr::GetAirTroopHelper(TagEnum kind) {
    return State().m_airTroopHelpers.Find(kind);
}

int32_t BattleMgr::GetAirMinTrayCount(TagEnum kind) {
    const AirTroopBattleMgrHelper* counter = GetAirTroopHelper(kind);
    return counter ? counter->MinTrayCount : TroopMgr::GetNumTroopsInTray(kind);
}

void BattleMgr::UpdateTransportCooldowns() {
    for (const TagEnum kind : GlobalVars::airTransportTypes) {
        auto* cooldowns = State().m_busyTransportCooldowns.Find(kind);
        if (!cooldowns) continue;
        // Advancing comes before erasing, so a cooldown that ends in this step is gone in the same
        // step.
        for (TransportCooldownHelper& cooldown : *cooldowns) cooldown.FixedUpdate();
        if (std::erase_if(*cooldowns, [](const auto& cooldown) { return !cooldown.IsCooldownActive(); }) > 0)
            BattleScreens::FlashUnitSlot(kind);
    }
}

int32_t BattleMgr::GetNumberTransportCooldownsActive(TagEnum kind) {
    return static_cast<int32_t>(std::ranges::count_if(CooldownsOf(kind), &TransportCooldownHelper::IsCooldownActive));
}

int32_t BattleMgr::GetNumTransportsInCooldown(TagEnum kind) {
    return static_cast<int32_t>(CooldownsOf(kind).size());
}

double BattleMgr::GetSmallestTransportCooldown(TagEnum kind) {
    const auto& cooldowns = CooldownsOf(kind);
    if (cooldowns.empty()) return 0;
    const auto remaining = &TransportCooldownHelper::GetDeployCooldownTimeRemaining;
    return std::ranges::min(cooldowns, {}, remaining).GetDeployCooldownTimeRemaining();
}

int32_t BattleMgr::GetNumTransportsAliveInCombat(TagEnum kind) {
    return TroopMgr::GetBroughtTroopsCount(kind) - GetDeadTroopsCount(kind);
}

// Of 3 brought with 1 lost, 2 remain; 1 active cooldown leaves one free, while 2 leave none.
bool BattleMgr::IsAnyTransportDeployable(TagEnum kind) {
    return GetNumberTransportCooldownsActive(kind) < GetNumTransportsAliveInCombat(kind);
}

int32_t BattleMgr::GetMaxNumTroopsInTray(TagEnum kind) {
    return TroopMgr::GetBroughtTroopsCount(kind);
}

}  // namespace game
