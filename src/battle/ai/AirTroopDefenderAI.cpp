/*
 * Flies an interceptor at one target and sends it off the map after its shot. The waypointer's
 * approach callback fires the projectile, while Think moves the plane each step and starts the
 * exit once the target is no longer alive. Both routes meet in OnExitMap, whose flag m_exitingMap
 * also shuts out new targets and further shots.
 */
#include "battle/ai/AirTroopDefenderAI.h"

#include "app/simulation/MainLoops.h"
#include "battle/ai/UnitQueries.h"
#include "battle/combat/Projectile.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoTransform.h"
#include "world/grid/UtilGrid.h"

namespace game {

namespace {

// Hurts the attacker's aircraft, less with their distance.
void BurstAmongAircraft(engine::Vector3 center, float damage, int32_t wholeRadius) {
    const auto radius = static_cast<float>(wholeRadius);
    Main::ParticleGroundExplosion(IsoTransform::iso2Screen(center), wholeRadius);
    const World::EntityList units = Util::GetUnitsByTagByLocation(TagEnum::player_troop, center, radius);
    for (const EntityController::Ref& unit : units->List) {
        if (!unit || !(unit->IsAirUnit() || unit->IsAirHoverUnit())) continue;
        const float distance = engine::Vector3::Distance(UnitQueries::PositionOf(*unit), center);
        // The loss is linear: with damage 100 and radius 4, an aircraft 1 away takes 75, and one
        // at 4 or beyond takes none. The strict test also keeps a radius of 0 from being divided
        // by.
        if (distance < radius) unit->UpdateHealth(-damage * (1 - distance / radius));
    }
}

}  // namespace

AirTroopDefenderAI::AirTroopDefenderAI(TroopHelper& troop, TroopAttackHelper& attackHelper)
    : PlaneAI(troop, attackHelper) {
    m_waypointer.OnTargetApproach = [this] { OnTargetApproach(); };
}

void AirTroopDefenderAI::OnAddedToSimulation() {
    PlaneAI::OnAddedToSimulation();
    if (EntityController* target = m_currentTarget.Alive()) SetAttackTarget(*target);
    if (IsInBattleWorld() && ec.display) ec.display->ShowVehicleDust();
}

// It heads for where the target is now, and doesn't follow it.
void AirTroopDefenderAI::SetAttackTarget(EntityController& target) {
    if (m_exitingMap) return;
    SetCurrentTarget(target);
    PathTo(m_targetStartingLocation);
}

void AirTroopDefenderAI::Think() {
    Fly();
    if (!m_currentTarget.Alive()) OnExitMap();
    if (HasReachedExit()) FinishReturnToTray();
}

void AirTroopDefenderAI::OnTargetApproach() {
    EntityController* target = m_currentTarget.Alive();
    if (m_exitingMap || !target || !Util::AttackerRangeCheck2D(*target, ec, troop.attackRadius())) return;
    // The callback holds a reference and copies of the figures rather than the plane, so it
    // doesn't need the plane at impact. The burst is centred on where the target is by then.
    const auto onHit = [target = EntityController::Ref(target), damage = troop.GetDamageWithBonuses(),
                        radius = engine::RoundTowardZero(troop.splashRadius())] {
        if (target) BurstAmongAircraft(UnitQueries::PositionOf(*target), damage, radius);
    };
    Projectile::Fire(troop.projectileAnimation(), Position(), *target, onHit);
    OnExitMap();
}

void AirTroopDefenderAI::OnExitMap() {
    constexpr float TURN_AWAY_DELAY = 0.5f;
    // Think calls this on each step without a living target, so only the first call may start the
    // timer.
    if (std::exchange(m_exitingMap, true)) return;
    After(TURN_AWAY_DELAY, [this] {
        m_currentTarget = nullptr;
        HeadForExit();
    });
}

}  // namespace game
