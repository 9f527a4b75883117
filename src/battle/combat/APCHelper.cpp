/*
 * Times and spawns the waves of units that a carrier unloads. Reset prepares the timers, SimTick
 * advances the clock and calls SpawnUnits when a wave is due, and OnMinionDeath frees room for
 * later waves. One pulse governs the first wave and another those after it, both measured on
 * m_timer. SpawnUnits counts the units and OnMinionSpawn lists them, so the counters and m_minions
 * are kept separately.
 */
#include "battle/combat/APCHelper.h"

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/combat/TroopHelper.h"
#include "battle/session/BattleMgr.h"
#include "presentation/display/Display.h"
#include "ui/overlays/Overlay.h"
#include "world/entity/EntityController.h"

namespace game {

void APCHelper::Reset() {
    m_timer = 0;
    m_unitSpawnPulse = mFirstSpawnPulse = {};
    m_FirstSpawn = false;
    numCurOffenseUnits = numCurDefenseUnits = 0;
    m_minions.clear();
    // Has to follow the clearing above, which would otherwise wipe the delays it sets.
    SetupTimers();
    HideProgress();
}

void APCHelper::SetupTimers() {
    if (!m_ec.pm) return;
    const int level = m_ec.GetLevel();
    m_unitSpawnPulse.m_delay = TroopConfig::GetDeployCooldownInSecondsWithBonuses(*m_ec.pm, m_ec.entityId, level);
    mFirstSpawnPulse.m_delay = TroopConfig::GetFirstDeployInSecondsWithBonuses(*m_ec.pm, m_ec.entityId, level);
    m_FirstSpawn = mFirstSpawnPulse.m_delay > 0;
}

// A wave that finds no room doesn't restart the timer, so it comes as soon as a unit dies.
void APCHelper::SimTick() {
    if (Main::IsAtPeacefulHome()) return;
    const bool isOnlyWave = m_troop.PlainConfig().onlyDeploySingleWave;
    if (m_FirstSpawn || !isOnlyWave) {
        const Pulse& pulse = m_FirstSpawn ? mFirstSpawnPulse : m_unitSpawnPulse;
        ShowProgress(pulse);
        if (pulse.CanTrigger(m_timer) && SpawnUnits() > 0) {
            // The first wave also starts the regular pulse: with delays of 5 and 10 seconds, waves
            // come at 5 and 15, given room.
            m_unitSpawnPulse.m_timeLastStart = m_timer;
            if (m_FirstSpawn) OnFirstWave(isOnlyWave);
        }
    }
    m_timer += Main::FIXED_UPDATE_TIME;
}

void APCHelper::OnFirstWave(bool isOnlyWave) {
    m_FirstSpawn = false;
    if (isOnlyWave) HideProgress();
    if (!m_ec.HasTag(TagEnum::event_super_stallion) || !m_ec.display) return;
    m_ec.display->displayMode = TagEnum::display_mode_b;  // without its load
    m_ec.display->ClearCachedAnimation();
    m_ec.UpdateDisplayState();
}

void APCHelper::ShowProgress(const Pulse& pulse) const {
    Overlay* overlay = m_ec.GetOverlayComponent();
    if (!overlay) return;
    if (!overlay->IsProgressBarActive()) overlay->SetProgressBarActive(true, TagEnum::deploy_timer);
    // With the last start at 5, a delay of 10 and the timer at 8, 7 seconds remain and the bar
    // stands at 0.3.
    const float remaining = pulse.m_timeLastStart + pulse.m_delay - m_timer;
    overlay->UpdateProgressBarSlider(pulse.m_delay > 0 ? engine::Clamp01(1 - remaining / pulse.m_delay) : 1);
}

void APCHelper::HideProgress() const {
    Overlay* overlay = m_ec.GetOverlayComponent();
    if (overlay && overlay->IsProgressBarActive()) overlay->SetProgressBarActive(false, TagEnum::deploy_timer);
}

int APCHelper::SpawnUnits() {
    int& alive = m_troop.isOnOffense ? numCurOffenseUnits : numCurDefenseUnits;
    // A wave is cut to the room left: 4 per use, a maximum of 10 and 8 alive give 2.
    const int count = std::min(m_troop.numUnitsDeployedPerUse(), m_troop.maxNumUnitsDeployed() - alive);
    if (count < 1) return 0;
    BattleMgr::SpawnUnitsInFormation(m_troop.GetDeployedUnitName(), m_troop.GetDeployedUnitLevel(), &m_ec, count, 1,
                                     m_troop.isOnOffense);
    alive += count;
    return count;
}

void APCHelper::OnDeath() {
    // Only a carrier whose first wave is still to come does this, so that wave isn't lost with it.
    if (m_FirstSpawn && m_ec.HasTag(TagEnum::event_super_stallion)) SpawnUnits();
}

void APCHelper::OnMinionSpawn(EntityController& minion) {
    m_minions.emplace_back(&minion);
}

void APCHelper::OnMinionDeath(EntityController& minion) {
    std::erase(m_minions, &minion);
    if (minion.HasTag(TagEnum::player_troop))
        --numCurOffenseUnits;
    else if (minion.HasTag(TagEnum::defender))
        --numCurDefenseUnits;
}

void APCHelper::DirectMinionsToAttack(EntityController* target) {
    // Index and size are read afresh each round, so the loop stays in bounds even if the list
    // changes during a call. Empty references are skipped.
    for (size_t i = 0; i < m_minions.size(); ++i)
        if (m_minions[i]) m_minions[i]->ForceAttackTarget(target);
}

}  // namespace game
