/*
 * Connects taps and placements in the world with the windows and controllers that have to react to
 * them. Window controllers are requested with Load::Never and used only if one comes back.
 * CancelPurchases goes through each source of a pending placement in turn.
 */
#include "presentation/input/GameInputWindows.h"

#include "battle/replay/windows/AttackHistoryWinController.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrQueries.h"
#include "world/buildings/ReplaceOnBuiltHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/layout/LayoutEditor.h"
#include "world/market/windows/MarketWinController.h"

namespace game {

bool GameInputWindows::IsLawsCameraInUse() {
    return WinMgr::IsAllianceLawWinActive() || WinMgr::IsLibraryWinActive();
}

void GameInputWindows::OnHomeTap() {
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->OnHomeTap();
    WinMgr::HideAchieveGoalsWin();
}

void GameInputWindows::CancelPurchases() {
    if (MarketWinController* market = WinMgr::marketWin(Load::Never)) {
        market->itemPurchaser().CancelPurchase(true);
        market->CancelInventoryClaim();
    }
    if (AttackHistoryWinController* history = WinMgr::attackHistoryWin(Load::Never)) history->CancelClaims();
    // Entities of both tags can hold a shipment, so all of them are told to cancel, and empty
    // references in the query are skipped.
    for (const TagEnum seller : {TagEnum::shipment_provider, TagEnum::temple})
        for (const auto& entity : TagQuery::All(seller))
            if (entity) entity->CancelShipment();
    ReplaceOnBuiltHelper::CancelPlacement();
    LayoutEditor::EndDragPlacing();
}

}  // namespace game
