/*
 * Shows a list of items as tiles and settles them on closing: the items are handed over for
 * collecting, then the caller's callback runs. SetMysteryBox is the plain entry, while ShowRewards
 * lets a derived window delay the tiles.
 */
#include "liveops/inbox/windows/ClaimRewardWinController.h"

#include <utility>

#include "liveops/inbox/InventoryItem.h"
#include "liveops/inbox/windows/LootTiles.h"
#include "liveops/inbox/windows/WinMgrBoxes.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {

void WinMgr::ShowClaimRewardWin(const MysteryBox& box, std::vector<LootItem> items, BoxOpening::Action onComplete) {
    if (Show(WindowId::claimRewardWin)) claimRewardWin()->SetMysteryBox(box, std::move(items), std::move(onComplete));
}

void ClaimRewardWinController::Init() {
    WindowController::Init();
    m_collectButton->SetOnClick(engine::Bind<&ClaimRewardWinController::Close>(this));
}

void ClaimRewardWinController::SetMysteryBox(const MysteryBox& box, std::vector<LootItem> items,
                                             BoxOpening::Action onComplete) {
    ShowRewards(UIMarkup::Escape(box.displayName), std::move(items), std::move(onComplete), 0);
}

// The items are kept in the member because Close needs them again after the tiles are drawn.
void ClaimRewardWinController::ShowRewards(const std::string& title, std::vector<LootItem> items,
                                           BoxOpening::Action onComplete, float delay) {
    m_items = std::move(items);
    m_onComplete = std::move(onComplete);
    SetTitle(title);
    ShowLootTiles(*m_grid, *m_tile, m_items, false);
    PopInLootTiles(*m_grid, delay);
}

// When another screen or a reset hides the window instead, everything waits in the inventory.
void ClaimRewardWinController::Close() {
    WindowController::Close();
    // Both members are emptied as they are used, so a second Close collects nothing twice. The
    // callback comes last and may fill this window anew without its new content being cleared.
    InventoryItem::CollectResources(std::exchange(m_items, {}));
    if (const BoxOpening::Action onComplete = std::exchange(m_onComplete, nullptr)) onComplete();
}

REGISTER_WINDOW(ClaimRewardWinController);

}  // namespace game
