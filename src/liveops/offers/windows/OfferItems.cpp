#include "liveops/offers/windows/OfferItems.h"

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/offers/SaleItem.h"
#include "ui/info/InfoWinTroopController.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/items/LootTable.h"

namespace game {

void ShowOfferItems(engine::SceneObject& list, const engine::SceneObject& tile, const std::vector<SaleItem>& items,
                    bool showLevels) {
    Util::DestroyChildren(list, true);
    for (const SaleItem& item : items) {
        const LootItem loot = item.AsLoot();
        InfoWinTroopController& slot = InfoWinTroopController::Add(list, tile, loot.GetSpriteName());
        slot.InitLikeMysteryBox(loot);
        // A box and an artifact have no level of their own.
        const bool showsLevel = showLevels && item.tag != TagEnum::NULL_TAG && item.level > 0;
        slot.amountLabel->SetText(showsLevel ? MiscMessageMgr::GetWithLoc("inventory_level_label", item.level)
                                             : "x" + NumericFormatter::ToDelimitedString(item.amount));
    }
}

}  // namespace game
