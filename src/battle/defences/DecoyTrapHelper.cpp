/*
 * Runs a decoy that draws attackers to itself in pulses until its time is up. ActivateDecoy moves
 * the state machine from idle to active, where units in range are rallied on entry and again from
 * ActiveTick. Once the duration has passed, the cleaning-up state takes the decoy off the grid and
 * tells the trap that it came from. Reset must leave the states, the clock and the trap as new
 * before another use.
 */
#include "battle/defences/DecoyTrapHelper.h"

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/WorldGrid.h"

namespace game {

DecoyTrapHelperConfig::DecoyTrapHelperConfig(const BXmlNode& node)
    : possibleTargets(Util::BXmlEnum(node, "possibleTargets", AoeManager::PlayerGround)) {}

void DecoyTrapHelper::InitOnceOnCreateNew() {
    using enum StateMachine2::StateAction;
    m_stateMachine.Register(STATE_ACTIVE, ON_ENTER, [this] { Pulse(); });
    m_stateMachine.Register(STATE_ACTIVE, ON_TICK, [this] { ActiveTick(); });
    m_stateMachine.Register(STATE_CLEANING_UP, ON_ENTER, [this] { OnDeath(); });
}

void DecoyTrapHelper::Reset() {
    // Both are set, so that a change of state still waiting is dropped as well.
    m_stateMachine.currentState = m_stateMachine.nextState = STATE_IDLE;
    m_decoyTrapEc = nullptr;
    m_battleTimer = m_pulseStart = 0;
    m_hasPulsed = false;
}

void DecoyTrapHelper::OnAddedToSimulation() {
    AoeManager::RegisterAoeSource(ec, ec.c->decoyTrapHelperConfig->possibleTargets, 0, GetRange());
    // Only moving units are listed in their grid cell automatically, and shells hit only listed entities.
    const engine::Vector3 position = ec.isobody->position();
    World::AddUnit(World::GamePosToWorldPosX(position), World::GamePosToWorldPosY(position), ec);
}

float DecoyTrapHelper::GetRange() const {
    return static_cast<float>(ec.GetStats().Get(TagEnum::RANGE));
}

float DecoyTrapHelper::GetDuration() const {
    return static_cast<float>(ec.GetStats().Get(TagEnum::DURATION));
}

void DecoyTrapHelper::ActivateDecoy(EntityController& trap) {
    // Stored before the state changes, since OnDeath needs it to report back.
    SetDecoyTrapEc(trap);
    m_stateMachine.NextState(STATE_ACTIVE);
}

void DecoyTrapHelper::SimTick() {
    // The clock moves on before the states run, so they compare with the present tick's time. It
    // also runs while idle.
    m_battleTimer = Util::FixedPoint(m_battleTimer + Main::FIXED_UPDATE_TIME, 1000);
    m_stateMachine.Tick();
}

void DecoyTrapHelper::Pulse() {
    for (const auto& unit : AoeManager::GetReceiversInRange(ec, true)) {
        if (!unit) continue;
        unit->RallyToTarget(&ec, [] {});
        unit->StartQuickMarch(GetDuration(), 1, false);
        if (unit->display) unit->display->Blip();
    }
    m_pulseStart = m_battleTimer;
}

void DecoyTrapHelper::ActiveTick() {
    const auto pulse = static_cast<float>(ec.GetStats().Get(TagEnum::PULSE_RATE));
    // With a pulse rate of 3 and the last pulse at second 1, the next comes on the first tick
    // after second 4. Without a rate, m_hasPulsed limits this method to one pulse.
    if (pulse > 0 ? m_pulseStart + pulse < m_battleTimer : !m_hasPulsed) {
        Pulse();
        m_hasPulsed = true;
    }
    if (GetDuration() < m_battleTimer) m_stateMachine.NextState(STATE_CLEANING_UP);
}

void DecoyTrapHelper::OnDeath() {
    const engine::Vector3 position = ec.isobody->position();
    // Undoes the AddUnit in OnAddedToSimulation, which nothing else here does.
    World::RemoveUnit(World::GamePosToWorldPosX(position), World::GamePosToWorldPosY(position), ec);
    ParticleEffectsMgr::Play(TagEnum::decoy_tank_death, ec);
    // The reference is cleared before the call, so the trap hears of the death once even if
    // OnDeath runs again.
    if (const auto trap = std::exchange(m_decoyTrapEc, nullptr)) trap->NotifyDecoyKilled();
}

REGISTER_HELPER(DecoyTrapHelper, DecoyTrapHelperConfig);

}  // namespace game
