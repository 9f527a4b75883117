/*
 * Times one wait at a time: StartCooldown records the troop, and FixedUpdate clears the whole
 * state, troop included, when the wait ends.
 */
#include "battle/session/TransportCooldownHelper.h"

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "world/entity/EntityController.h"

namespace game {

void TransportCooldownHelper::StartCooldown(EntityController& troop) {
    m_isDeployCooldownActive = true;
    m_currentEntity = &troop;
    m_deployCooldownDuration = engine::RoundTowardZero(
        TroopConfig::GetDeployCooldownInSecondsWithBonuses(*troop.pm, troop.entityId, troop.GetLevel()));
    m_deployCooldownTimeStart = engine::RoundTowardZero<int64_t>(Main::getTime());
}

// Meaningful only while the cooldown is active. A start at 100.7 with 30.9 seconds counts as 100
// and 30, so 129.5 leaves 0.5 and ends it.
double TransportCooldownHelper::GetDeployCooldownTimeRemaining() const {
    return m_deployCooldownDuration - (Main::getTime() - static_cast<double>(m_deployCooldownTimeStart));
}

void TransportCooldownHelper::FixedUpdate() {
    if (m_isDeployCooldownActive && GetDeployCooldownTimeRemaining() < 1) *this = {};
}

}  // namespace game
