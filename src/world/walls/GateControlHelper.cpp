/*
 * Leads a unit through the gates on its path, holding at most one open at a time. A new path
 * replaces the queue and wakes the unit; each step first lets go of a gate left behind, then opens
 * the front one once it is near. Every hold has to end in CloseOpenedGate, because gates count
 * their holders.
 */
#include "world/walls/GateControlHelper.h"

#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/SleepingEntities.h"

namespace game {

namespace {

constexpr float GATE_REACH_SQUARED = 2;

float SquaredDistance(const EntityController& unit, const EntityController& gate) {
    return (unit.isobody->position() - gate.isobody->position()).LengthSquared();
}

}  // namespace

// If the first gate of the path is already held open, closes it; the next step opens it again.
void GateControlHelper::SetGatesForPath(const Gates& gates) {
    m_gates = gates;
    SleepingEntities::WakeUp(ec);
    if (m_openedGate && !m_gates.empty() && m_gates.front() == m_openedGate.Get()) CloseOpenedGate();
}

void GateControlHelper::SimTick() {
    if (m_openedGate && SquaredDistance(ec, *m_openedGate) > GATE_REACH_SQUARED) CloseOpenedGate();
    if (m_openedGate || m_gates.empty()) return;
    EntityController* next = m_gates.front().Get();
    // A gate at an offset of (1, 1) has the squared distance 2, which is not below the limit, so
    // it stays shut for now. A gate that is gone skips this test and just leaves the queue.
    if (next && !(SquaredDistance(ec, *next) < GATE_REACH_SQUARED)) return;
    m_gates.erase(m_gates.begin());
    if (!next) return;
    m_openedGate = next;
    next->OpenGate(true);
}

void GateControlHelper::CloseOpenedGate() {
    if (m_openedGate) m_openedGate->OpenGate(false);
    m_openedGate = nullptr;
}

void GateControlHelper::Forget() {
    m_gates.clear();
    CloseOpenedGate();
}

REGISTER_HELPER(GateControlHelper);

}  // namespace game
