#pragma once

#include <vector>

#include "battle/ai/AirTroopTargetSelector.h"
#include "battle/ai/PlaneAI.h"

namespace game {

// An attacking plane makes passes over a target near its drop point: a fighter strafes, a bomber drops five bombs, a
// transport drops its paratroopers. Then it flies back to the tray.
class AirTroopAI final : public PlaneAI {
  public:
    static constexpr int32_t BOMBER_ATTACKS = 5;
    using Places = std::vector<engine::Vector3>;

    AirTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper);

    void OnAddedToSimulation() override;
    void SetTargetLocation(engine::Vector3 dropPoint) override;
    void ShootAtTarget(EntityController& target) override;

    // On the square of half size 1: its sides first, then its corners.
    static Places PrecomputeParatrooperDropOffsets(int32_t count);
    // Each trooper takes the first unused offset that leads to free ground, or else the centre.
    static Places FindParatrooperDropLocations(float radius, int32_t count, const Places& offsets,
                                               engine::Vector3 center);
    static bool CanPlaceParatrooper(engine::Vector3 point);

  private:
    void Think() override;
    void ResetForNewTarget() override;
    void OnLeftMap() override;

    void KeepUpTarget();
    void SearchForTarget();
    void AimAt(EntityController& target);
    bool ShouldAimAgain(const EntityController& target) const;
    engine::Vector3 AimPoint() const;

    void OnTargetApproachDepart();
    bool ShouldAttack();
    void DropParatroopers();
    void OnTargetReachedOnceForSpell();
    bool ShouldReturnToTray() const;
    void StartReturnToTray();

    AirTroopTargetSelector m_targetSelector;
    engine::Vector3 m_targetLocation;  // the drop point
    int32_t m_attackCount = 0;
    bool m_isTravelingToDirectTarget = false;  // a transport that flies to the drop point itself
    bool m_startBombing = false, m_attemptedTransportPass = false, m_didReachTargetOnceForSpell = false;
    bool m_returningToTray = false;
    bool m_canReturn = true;  // a scout stays for a moment at least
};

}  // namespace game
