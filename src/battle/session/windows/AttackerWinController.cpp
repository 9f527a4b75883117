/*
 * Shows the attacker's stock of each lootable resource against its capacity. GatherStartingInfo
 * must run first, since it reads the capacities that later updates clamp to and fills the rows at
 * once; FixedUpdate then glides them to the current amounts.
 */
#include "battle/session/windows/AttackerWinController.h"

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {
namespace {

const engine::TemplateComponent<AttackerWinController> s_attackerWin("AttackerWinController");

}  // namespace

// Caps the stock at the stored capacity: 1200 with room for 1000 shows as 1000.
int32_t AttackerWinController::GetAmount(size_t resource) const {
    return std::min(m_capacities[resource],
                    BattleMgr::GetAttackerModel()->GetTotalStat(BattleUI::LOOT_RESOURCES[resource]));
}

void AttackerWinController::GatherStartingInfo() {
    const bool isFriendly = Main::IsInFriendlyBattle();
    Util::SetActive(friendlyBattleMessage, isFriendly);
    for (size_t i = 0; i < m_capacities.size(); ++i) {
        const TagEnum resource = BattleUI::LOOT_RESOURCES[i];
        m_capacities[i] = BattleMgr::GetAttackerModel()->GetTotalMaxStat(resource);
        Util::SetActive(resources[i], !isFriendly && (resource != TagEnum::OIL || Util::ShouldShowOil(true)));
        resources[i]->Show(GetAmount(i), m_capacities[i]);
    }
}

void AttackerWinController::FixedUpdate() {
    // Friendly battles hide these rows, so there is nothing to move.
    if (!BattleMgr::GetAttackerModel() || Main::IsInFriendlyBattle()) return;
    for (size_t i = 0; i < m_capacities.size(); ++i) resources[i]->GlideTo(GetAmount(i), m_capacities[i]);
}

}  // namespace game
