/*
 * Keeps one count of lost units for the whole program and hands it to the player's retraining.
 */
#include "battle/session/BrokenBattle.h"

#include "battle/army/TroopMgr.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgrModes.h"

namespace game {

TagCounts& BrokenBattle::Lost() {
    static TagCounts lost;
    return lost;
}

void BrokenBattle::Settle(PlayerModel& player, const std::string& loot) {
    // Must come before GetCurrentTroops is read below.
    TroopMgr::GatherTroops();
    player.SetRetrainArmy(TroopMgr::GetCurrentTroops(), Lost());
    player.SetRetrainSpells();
    int32_t troops = 0;
    for (const auto& [kind, count] : Lost()) troops += count;
    // Nothing appears if no unit is missing and the loot text is empty.
    if (troops > 0 || !loot.empty()) WinMgr::ReportBrokenBattle(troops, loot);
}

}  // namespace game
