/*
 * Fills a panel with a cell for each collectible and tells the player how many fit and how to make
 * room for more. Show rebuilds the cells from the game config and ends in UpdateUI, which
 * refreshes the cells already there and the two labels. UpdateUI never adds or removes cells, so a
 * newly built embassy shows its goods only after the next Show. While enabled, the panel is
 * registered with WinMgr.
 */
#include "ui/info/InventoryWinController.h"

#include "app/Main.h"
#include "config/settings/BattleSettings.h"
#include "config/tags/TagEnum.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "progression/collections/CollectibleConfig.h"
#include "progression/collections/windows/CollectionCellController.h"
#include "ui/manager/WinMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

const engine::TemplateComponent<InventoryWinController> s_inventoryWin("InventoryWinController");

// Age is tested first: at age 2 the answer is the locked text, whether or not a storehouse stands.
// From age 3 on, the storehouse decides between upgrading and opening.
const char* GetStorehouseAdvice() {
    constexpr int FIRST_AGE = 3;
    if (Main::pm()->GetAge() < FIRST_AGE) return "hud_inventory_status_label_locked";
    return TagQuery::First(TagEnum::trade_good_storage) ? "hud_inventory_status_label_upgrade"
                                                        : "hud_inventory_status_label_open";
}

}  // namespace

void InventoryWinController::Show() {
    const auto embassy = TagQuery::First(TagEnum::embassy);
    const bool showsAll = embassy && embassy->GetLevel() >= 1;
    // The old cells must go first, or each Show would append another full set.
    itemBucket->DestroyChildren(true);
    for (const auto& good : Main::gameConfig().collectibles)
        if (showsAll || CollectibleConfig::IsOriginalTradeGood(good->tag))
            itemCell->Clone(itemBucket)->GetComponent<CollectionCellController>()->Init(good->tag);
    UpdateUI();
}

void InventoryWinController::UpdateUI() {
    for (const engine::SceneObject* cell : itemBucket->Children())
        cell->GetComponent<CollectionCellController>()->UpdateUI();
    const int32_t cap = Main::pm()->GetTotalMaxStat(TagEnum::COLLECTIBLES);
    maxLabel->SetText(MiscMessageMgr::GetWithLoc("hud_inventory_max_label", NumericFormatter::ToDelimitedString(cap)));
    const auto storehouse = TagQuery::First(TagEnum::trade_good_storage);
    // Without a storehouse there is still room to grow, so the hint stays. It goes once the level
    // reaches the maximum, such as 5 of 5.
    const bool canGrow = !storehouse || storehouse->GetLevel() < storehouse->GetMaxLevel();
    increaseLabel->Object().SetActive(GlobalVars::STOREHOUSE_ENABLED && canGrow);
    increaseLabel->SetText(MiscMessageMgr::GetWithLoc(GetStorehouseAdvice()));
}

void InventoryWinController::OnEnable() {
    WinMgr::AddOpenedWindow(&Object());
}

void InventoryWinController::OnDisable() {
    WinMgr::RemoveOpenedWindow(&Object());
}

}  // namespace game
