/*
 * Works out how many aircraft of one kind a battle has used up from the lowest number that was
 * left in the tray. Deployments and returns move the running count, while the lowest tray count
 * only ever falls, so a second flight of the same aircraft costs nothing more. The spent number
 * then goes into the attacker's record and to TroopMgr.
 */
#include "battle/session/AirTroopBattleMgrHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopMgr.h"
#include "battle/session/BattleState.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"

namespace game {

AirTroopBattleMgrHelper::AirTroopBattleMgrHelper(TagEnum troopType, bool canSurvive)
    : m_troopType(troopType), m_canSurvive(canSurvive) {
    if (Main::IsInReplay()) return;
    // The 1 stands for the unit that has just left: with 4 brought and 3 in the tray, both counts
    // start at 4. A replay keeps the extreme defaults until its first deployment.
    MinTrayCount = MaxTrayCount =
        std::max(TroopMgr::GetBroughtTroopsCount(troopType), TroopMgr::GetNumTroopsInTray(troopType) + 1);
}

void AirTroopBattleMgrHelper::OnTroopDeployed(int32_t forceMaxTrayCount) {
    ++NumDeployed;
    if (Main::IsInReplay()) MaxTrayCount = forceMaxTrayCount;
    // Several aircraft may leave the tray before one step. Each is counted when it is deployed.
    int32_t inTray = MaxTrayCount - NumDeployed;
    if (!Main::IsInReplay()) inTray = std::max(inTray, TroopMgr::GetNumTroopsInTray(m_troopType));
    MinTrayCount = std::min(MinTrayCount, inTray);
    // With 4 aircraft, two deployments lower the minimum to 2. If one returns and flies again, 2
    // are out as before and the maximum stays 2.
    maxUniqueDeployed = std::max(maxUniqueDeployed, MaxTrayCount - MinTrayCount);
}

void AirTroopBattleMgrHelper::OnUnitReturnsToTray() {
    if (--NumDeployed < 0) DBG::Log("Air Unit count of num in deployment is somehow negative.", DBG::WARN);
}

int32_t AirTroopBattleMgrHelper::CountSpent() const {
    return TroopMgr::GetBroughtTroopsCount(m_troopType) - MinTrayCount;
}

void AirTroopBattleMgrHelper::SaveSpent() const {
    PlayerModel& attacker = *BattleMgr::GetAttackerModel();
    attacker.battleConsumptionHistory.SetTroopsConsumed(
        TroopModel(m_troopType, attacker.GetTroopLevel(m_troopType), attacker.GetNation(), CountSpent()));
}

void AirTroopBattleMgrHelper::BookSpent() const {
    SaveSpent();
    TroopMgr::SetSpentTroop(m_troopType, CountSpent());
}

void AirTroopBattleMgrHelper::AddInUse(Counts& inUse, const Counts& deadAirUnits) const {
    // Aircraft back in the tray still count as spent, so 5 spent and 2 dead leave 3 in use.
    const int32_t alive = CountSpent() - CountIn(deadAirUnits, m_troopType);
    if (m_canSurvive && alive >= 1) inUse.Set(m_troopType, alive);
}

}  // namespace game
