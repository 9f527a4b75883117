/*
 * Lowers a paratrooper to the ground in fixed steps. DeployFromTransport sets the height and
 * raises the falling flag; SimTick then lets it fall until no distance is left, and a defender
 * changes to idle. The distance and the body's z belong together: z starts at minus the distance
 * and rises to 0.
 */
#include "battle/ai/ParatrooperTroopUnitHelper.h"

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/combat/TroopHelper.h"
#include "battle/session/BattleMgr.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"

namespace game {

// Every paratrooper starts at the same height, whichever plane dropped it.
void ParatrooperTroopUnitHelper::DeployFromTransport() {
    const auto transport = TroopConfig::Get(TagEnum::transport);
    const bool hasHeight = transport && !transport->troopLevelConfigs.empty();
    m_distanceToFall = hasHeight ? transport->troopLevelConfigs.front().minHeight : 0;
    m_isFalling = true;
    ec.isobody->ForcePosition2({ec.isobody->position().XY(), -m_distanceToFall});
    ec.ChangeDisplayState(TagEnum::jump);
    BattleMgr::DeployParatrooper();
}

void ParatrooperTroopUnitHelper::SimTick() {
    if (!m_isFalling) return;
    Fall();
    if (m_distanceToFall > 0) return;
    m_isFalling = false;
    if (ec.Get<TroopHelper>()->isOnDefense && ec.InSimulation) ec.ChangeDisplayState(TagEnum::idle);
}

// Without a fall speed it lands at once.
void ParatrooperTroopUnitHelper::Fall() {
    const float drop = Main::FIXED_UPDATE_TIME * ec.isobody->fallSpeed;
    // The small extra lets a remainder left by rounding end the fall: a height of 1 with drops of
    // 0.25 takes four steps, not five.
    m_distanceToFall = drop > 0 ? m_distanceToFall - (drop + 0.00001f) : 0;
    engine::Vector3 position = ec.isobody->position();
    position.z = m_distanceToFall > 0 ? position.z + drop : 0;
    ec.UpdatePositionAndWorldGrid(position);
}

}  // namespace game
