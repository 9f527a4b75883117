/*
 * Takes a support helicopter from its flight to the drop point over to healing its own side.
 * BehaviorTransport chooses one destination and, on arrival, hands over to
 * BehaviorTransportHealer, which drops unsuitable targets and leaves healing and following to
 * HealOrFollow. As long as the remaining capacity is enough for the smallest troop on the tray,
 * the capacity bar is kept up to date; after that, the mode changes to SupportHeal and capacity is
 * no longer checked.
 */
#include <algorithm>

#include "battle/ai/HeliTroopAI.h"
#include "battle/ai/UnitQueries.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "battle/rules/UtilTroopDrop.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "ui/overlays/Overlay.h"

namespace game {

namespace {

// This reads the local player's tray. That is harmless in a replay: it decides only what is shown and may be tapped.
bool HasRoomForATroop(const TroopHelper& helicopter) {
    if (helicopter.m_remainingPopCap < 1) return false;
    const int32_t smallest = Util::GetMinValidSupplyHelicopterDeployTroopValueOnTray();
    // With 4 left and a smallest troop of 5 there is no room. A smallest value of zero counts as
    // no room either, however much is left.
    return smallest > 0 && helicopter.m_remainingPopCap >= smallest;
}

void DisableTransportingVisuals(EntityController& helicopter) {
    if (Overlay* overlay = helicopter.GetOverlayComponent())
        overlay->SetProgressBarActive(false, TagEnum::deploy_timer);
    helicopter.HideRangeRadiusGraphic();
}

}  // namespace

void HeliTroopAI::InitTransport(TroopHelper& troop) {
    if (!IsInBattleWorld()) return DisableTransportingVisuals(troop.ec);
    troop.m_remainingPopCap = troop.numUnitsDeployedPerUse();
    if (HasRoomForATroop(troop) || troop.persistentAttackRadius() >= 1)
        troop.ec.ShowRangeRadiusGraphic();
    else
        DisableTransportingVisuals(troop.ec);
}

bool HeliTroopAI::ShowCapacity() const {
    if (!HasRoomForATroop(troop)) {
        DisableTransportingVisuals(ec);
        return false;
    }
    if (Overlay* overlay = ec.GetOverlayComponent()) {
        overlay->SetProgressBarActive(true, TagEnum::deploy_timer);
        // The casts keep the fraction: 3 left of 12 gives 0.25, where integer division would give
        // 0.
        overlay->UpdateProgressBarSlider(static_cast<float>(troop.m_remainingPopCap) /
                                         static_cast<float>(troop.numUnitsDeployedPerUse()));
    }
    return true;
}

void HeliTroopAI::FlyTo(engine::Vector3 place) {
    m_waypointer.ResetHeliState();
    m_waypointer.SetAllWaypointsForPath({place});
}

// --- the flight to the drop point

void HeliTroopAI::BehaviorTransport() {
    if (HasArrived()) return BeginBehaviorTransportHealer();
    ShowCapacity();
    if (!m_isTravelingToDirectTarget && !m_isRallying && !m_currentTarget.IsSet()) ChooseTransportDestination();
    Move();
}

// Dropped on free ground, it heads for the nearest enemy; dropped inside the city, for that very spot.
void HeliTroopAI::ChooseTransportDestination() {
    const bool isInsideCity = Util::CanPlaceTroops(m_targetLocation) != Util::TroopDropResult::CanPlace;
    EntityController* target = m_targetSelector.Search(isInsideCity, m_targetLocation);
    // When no target is found, this flag alone keeps BehaviorTransport from choosing a destination
    // again in every step.
    m_isTravelingToDirectTarget = true;
    m_currentTarget = target;
    if (!target) {
        ParticleEffectsMgr::Play(TagEnum::air_target, IsoTransform::iso2Screen(m_targetLocation), 3);
        return FlyTo(m_targetLocation);
    }
    const engine::Bounds bounds = target->GetAttackBounds();
    // Clamping gives the point of the target's bounds that is nearest to the helicopter: from (2,
    // 9), bounds of 4 to 6 on both axes give (4, 6).
    FlyTo({std::clamp(Position().x, bounds.Min().x, bounds.Max().x),
           std::clamp(Position().y, bounds.Min().y, bounds.Max().y)});
    target->PlayParticle(TagEnum::air_target);
}

// --- healing

void HeliTroopAI::BeginBehaviorTransportHealer() {
    ResetForNewTarget();
    troop.m_currentHelicopterMode = EHelicopterMode::SupportTransportHeal;
}

void HeliTroopAI::BehaviorTransportHealer() {
    constexpr float DISTANCE_TOO_FAR_FROM_HEALING_TARGET = 0.3f;
    if (troop.m_currentHelicopterMode == EHelicopterMode::SupportTransportHeal && !ShowCapacity())
        troop.m_currentHelicopterMode = EHelicopterMode::SupportHeal;
    if (m_isRallying && !HasArrived()) return Move();
    m_isRallying = false;
    if (m_currentTarget.IsSet()) {
        // An order can have given it an enemy as its target.
        const EntityController* target = m_currentTarget.Alive();
        // The course leads to m_targetStartingLocation and not to the unit itself. A unit that has
        // moved more than 0.3 from there is therefore dropped, and the next step chooses again and
        // sets a new course.
        if (!target || !target->HasTag(UnitQueries::SideOf(ec)) ||
            engine::Vector3::Distance(UnitQueries::PositionOf(*target), m_targetStartingLocation) >
                DISTANCE_TOO_FAR_FROM_HEALING_TARGET)
            return ResetForNewTarget();
    }
    HealOrFollow();
}

void HeliTroopAI::HealOrFollow() {
    EntityController* target = m_currentTarget.Get();
    // The current target is kept until it has had its turn, and only then is another one looked
    // for. If the same unit comes back, the course stays as it is and the unit is healed again
    // after the cooldown.
    EntityController* best = target && !m_healed_target ? target : UnitQueries::FindUnitToHeal(ec);
    if (!best) return;
    const bool inRange = target && Util::RangeCheck(troop.attackRadius(), Position(), *target);
    if (inRange && attackCooldown <= 0) {
        // This is set even at full health, so a unit that needs nothing uses up no strike and no
        // cooldown, yet the helicopter can move on.
        m_healed_target = true;
        if (target->GetHealth() < target->GetMaxHealth()) {
            attackHelper.attackTarget = target;
            // Adding keeps what the cooldown has run below zero: at -0.02, an attack speed of 1
            // gives 0.98.
            attackCooldown += troop.GetAttackSpeedWithBonuses();
            Strike({});
        }
    }
    // A healed target out of range is left only when its course is finished, so the helicopter
    // doesn't turn round halfway.
    if (best != target && (!target || inRange || HasArrived())) {
        m_healed_target = false;
        SetCurrentTarget(*best);
        FlyTo(m_targetStartingLocation);
    }
    if (ec.currentDisplayAction != TagEnum::walk) StartMoveAnimation();
    // The value of inRange still belongs to the old target here, so after a change made within
    // range the flight to the new one begins in the next step.
    MoveOrStop(!inRange && !HasArrived());
}

}  // namespace game
