/*
 * Steers aircraft in a battle: they look for a target, fly to it, attack or drop troops, and go
 * home. Think drives this, but attacks start inside Fly, when the waypointer calls
 * OnTargetApproachDepart. That function counts strafing and bombing runs or notes a transport's
 * pass, and ShouldReturnToTray reads these to end the mission. Once m_returningToTray is set,
 * Think no longer looks for targets and only waits for the exit.
 */
#include "battle/ai/AirTroopAI.h"

#include <algorithm>
#include <utility>

#include "app/MainContext.h"
#include "battle/ai/UnitQueries.h"
#include "battle/army/TroopModel.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "world/grid/UtilGrid.h"

namespace game {

namespace {

// Used twice: as the time before a scout may finish its return, and as the time a fighter flies on
// after its last run before it heads for the exit.
constexpr float PLANE_RETURN_DELAY = 0.75f;

}  // namespace

AirTroopAI::AirTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper)
    : PlaneAI(troop, attackHelper), m_targetSelector(troop) {
    m_waypointer.OnTargetApproach = [this] { OnTargetApproachDepart(); };
    // Bombers and transports get a second chance to act as they leave the target. The cooldown and
    // ShouldAttack decide whether the second call does anything.
    if (ec.IsBomberTypeUnit() || ec.IsTransportTypeUnit()) m_waypointer.OnTargetDepart = m_waypointer.OnTargetApproach;
}

void AirTroopAI::OnAddedToSimulation() {
    PlaneAI::OnAddedToSimulation();
    if (ec.display) ec.display->DoFighterFlippedSpriteWorkAround();
}

void AirTroopAI::SetTargetLocation(engine::Vector3 dropPoint) {
    m_targetLocation = dropPoint;
    if (!ec.IsScoutTypeUnit()) return;
    // Blocks only the end of the return in Think, not the flight towards the exit.
    m_canReturn = false;
    After(PLANE_RETURN_DELAY, [this] { m_canReturn = true; });
}

void AirTroopAI::ResetForNewTarget() {
    PlaneAI::ResetForNewTarget();
    // Clearing the spell mark lets the unit cast again when it reaches the next target.
    m_isTravelingToDirectTarget = m_didReachTargetOnceForSpell = false;
}

void AirTroopAI::Think() {
    // Comes first, so that an attack made in this step already counts when ShouldReturnToTray is
    // asked below.
    Fly();  // also starts the attacks, through the waypointer's callbacks
    if (m_returningToTray) {
        if (m_canReturn && HasReachedExit()) FinishReturnToTray();
    } else if (!ShouldReturnToTray()) {
        KeepUpTarget();
    } else if (ec.IsFighterTypeUnit()) {
        // Set before the delay is over, so that the next Think doesn't start a second timer.
        // StartReturnToTray follows after 0.75 seconds.
        m_returningToTray = true;
        After(PLANE_RETURN_DELAY, [this] { StartReturnToTray(); });
    } else {
        StartReturnToTray();
    }
}

// --- targets

void AirTroopAI::KeepUpTarget() {
    // A target that was never set calls for a search, while one that was set but is no longer
    // alive is handled below.
    if (!m_currentTarget.IsSet()) return SearchForTarget();
    EntityController* target = m_currentTarget.Alive();
    if (!target) {
        // Bombers and transports finish their run anyway.
        if (!ec.IsBomberTypeUnit() && !ec.IsTransportTypeUnit()) ResetForNewTarget();
    } else if (target->Moves() && ShouldAimAgain(*target)) {
        // The reset comes before aiming, since it would otherwise undo the new aim. The same
        // target is kept; only the path to it is renewed.
        ResetForNewTarget();
        AimAt(*target);
    }
}

bool AirTroopAI::ShouldAimAgain(const EntityController& target) const {
    if (ec.IsFighterTypeUnit() || ec.IsScoutTypeUnit()) return HasTargetTurnedAway(target, 0.75f, 3);
    return HasTargetTurnedAway(target, 0.9f, 1);
}

void AirTroopAI::SearchForTarget() {
    // A transport already on its way to the drop point has no target set, so KeepUpTarget calls
    // this each time; without the check it would search and plan the path again.
    if (m_isTravelingToDirectTarget) return;
    const bool isTransport = ec.IsTransportTypeUnit();
    if (EntityController* target = m_targetSelector.Search(isTransport && !ec.IsScoutTypeUnit(), m_targetLocation)) {
        target->PlayParticle(TagEnum::air_target);
        return AimAt(*target);
    }
    // Without a target a transport still flies to the chosen point and drops its troops there, but
    // other aircraft turn back.
    if (!isTransport) return StartReturnToTray();
    ParticleEffectsMgr::Play(TagEnum::air_target, IsoTransform::iso2Screen(m_targetLocation), 3);
    m_isTravelingToDirectTarget = true;
    PathTo(m_targetLocation);
}

void AirTroopAI::AimAt(EntityController& target) {
    SetCurrentTarget(target);
    PathTo(m_targetStartingLocation);
}

engine::Vector3 AirTroopAI::AimPoint() const {
    // Three cases: the target's present position, the location it was aimed at if the target is
    // gone, and the player's drop point if there never was one.
    if (const EntityController* target = m_currentTarget.Get()) return UnitQueries::PositionOf(*target);
    return m_currentTarget.IsSet() ? m_targetStartingLocation : m_targetLocation;
}

// --- attacks

void AirTroopAI::OnTargetApproachDepart() {
    if (attackCooldown > 0 || !ShouldAttack()) return;
    if (ec.IsTransportTypeUnit()) {
        // Set in a replay as well, although nothing is dropped here, because it is what sends the
        // transport home.
        m_attemptedTransportPass = true;
        if (!Main::IsInReplay()) DropParatroopers();  // a replay has them as commands of their own
    } else {
        // Only attacks that passed ShouldAttack are counted. With strafingRuns at 2, the second
        // one makes ShouldReturnToTray true for a fighter.
        ++m_attackCount;
        attackCooldown = troop.GetAttackSpeedWithBonuses();
        attackHelper.attackTarget = m_currentTarget.Get();
        attackHelper.PlaneAttack();
    }
    OnTargetReachedOnceForSpell();
}

bool AirTroopAI::ShouldAttack() {
    const float distance = engine::Vector3::Distance(AimPoint(), Util::V2D(Position()));
    // A transport needs no target, since AimPoint falls back to the drop point, and it gets one
    // pass.
    if (ec.IsTransportTypeUnit()) return !m_attemptedTransportPass && distance <= troop.attackRadius();
    if (!m_currentTarget.IsSet()) return false;
    if (troop.strafingRuns() >= 1) {  // also on its way home
        const EntityController* target = m_currentTarget.Get();
        // Strafing needs a target that still exists, unlike bombing, which can go on towards the
        // place where it was.
        return target && Util::AttackerRangeCheck2D(*target, ec, troop.attackRadius());
    }
    if (troop.bombingRuns() < 1 || ShouldReturnToTray()) return false;
    // Once the first bomb is away, the others follow at any distance.
    return m_startBombing |= distance <= static_cast<float>(troop.bombingDistance());
}

void AirTroopAI::OnTargetReachedOnceForSpell() {
    // The mark is set even if the unit has no tactic to cast, so the lookup is made once for each
    // target.
    if (std::exchange(m_didReachTargetOnceForSpell, true) || !SpellConfig::Get(troop.castSpell())) return;
    SpellMgr::CastUnitSpell(troop.castSpell(), troop.spellLevel(), AimPoint(), &ec);
}

void AirTroopAI::ShootAtTarget(EntityController& target) {
    attackHelper.attackTarget = &target;
    // The cooldown below is added even if the unit can't attack, on top of what is left, whereas a
    // plane's run replaces it.
    if (!ec.HasTag(TagEnum::cannot_attack)) Strike({});
    attackCooldown += troop.GetAttackSpeedWithBonuses();
}

// --- paratroopers

void AirTroopAI::DropParatroopers() {
    const EntityController* target = m_currentTarget.Get();
    // The landing ring grows with the target: a box 10 wide gives a radius of 6. Without a target
    // it is 3.
    const float radius = target ? 0.6f * target->isobody->box().x : 3;
    const int32_t count = troop.numUnitsDeployedPerUse();
    const Places places =
        FindParatrooperDropLocations(radius, count, PrecomputeParatrooperDropOffsets(count), Position());
    // Queued from the back, so troops that found no place of their own, and land at the centre,
    // come first.
    for (auto place = places.rbegin(); place != places.rend(); ++place) {
        auto trooper = std::make_shared<TroopModel>(troop.GetDeployedUnitName(), troop.deployedUnitLevel(),
                                                    ec.GetNation(), 1, true, 0, target ? target->uniqueId() : -1, -1);
        Main::QueueTroopRequest({std::move(trooper), *place});
    }
}

AirTroopAI::Places AirTroopAI::PrecomputeParatrooperDropOffsets(int32_t count) {
    Places offsets;
    // Points lie on the four sides of a square from -1 to 1, followed by its corners. For a count
    // of 4, i runs from -2 to 1 and along takes -0.5, -0.25, 0 and 0.25, which makes 16 points and
    // 4 corners. A count of 1 still gives one point for each side.
    const int32_t half = std::max(0, count / 2);
    for (int32_t i = -half; i < std::max(half, 1); ++i) {
        // Zero is handled apart, so a count of 0 doesn't divide by itself.
        const float along = i == 0 ? 0 : static_cast<float>(i) / static_cast<float>(count);
        offsets.insert(offsets.end(), {{along, 1}, {1, along}, {along, -1}, {-1, along}});
    }
    offsets.insert(offsets.end(), {{1, -1}, {-1, -1}, {-1, 1}, {1, 1}});
    return offsets;
}

AirTroopAI::Places AirTroopAI::FindParatrooperDropLocations(float radius, int32_t count, const Places& offsets,
                                                            engine::Vector3 center) {
    Places places;
    for (const engine::Vector3 offset : offsets)
        if (const engine::Vector3 place = center + offset * radius; CanPlaceParatrooper(place)) places.push_back(place);
    // Makes the list exactly count long. For 4 troops, six allowed places are cut to the first
    // four, and two are filled up with the centre twice; the centre is not tested. A negative
    // count gives an empty list.
    places.resize(static_cast<size_t>(std::max(0, count)), center);
    return places;
}

bool AirTroopAI::CanPlaceParatrooper(engine::Vector3 point) {
    using Code = World::GridCode;
    const FloodCell cell = FloodCell::At(point);
    if (!cell.IsValid()) return false;
    const int32_t codes = World::GetCodes(cell.x, cell.y);
    // The order of these tests matters: a road cell is allowed even if it is also marked as
    // blocked, and an expansion cell is decided by PartialExpansion alone, without a look at
    // Blocked or Unplayable.
    if (codes & Code::Road) return true;
    if ((codes & Code::BufferTroopZone) && !Main::IsInSinglePlayerAttack()) return true;
    if (codes & Code::Expansion) return (codes & Code::PartialExpansion) != 0;
    return !(codes & (Code::Blocked | Code::Unplayable));
}

// --- the way home

bool AirTroopAI::ShouldReturnToTray() const {
    if (ec.IsFighterTypeUnit()) return m_attackCount >= troop.strafingRuns();
    if (ec.IsBomberTypeUnit()) return m_attackCount >= BOMBER_ATTACKS;
    // A transport goes home after its one pass. A unit that is neither fighter, bomber nor
    // transport may return at once.
    return !ec.IsTransportTypeUnit() || m_attemptedTransportPass;
}

void AirTroopAI::StartReturnToTray() {
    m_returningToTray = true;
    // The flight to the drop point is over, so the mark must not outlast it.
    m_isTravelingToDirectTarget = false;
    HeadForExit();
}

void AirTroopAI::OnLeftMap() {
    BattleMgr::OnUnitReturnsToTray(ec);
}

}  // namespace game
