/*
 * Fills the mercenary window for the current building with rows of recipes and cells of trade
 * goods. A change of building rebuilds both lists; Refresh then redraws the controllers that they
 * hold and the capacity, without looking for new recipes.
 */
#include "battle/training/windows/MercWinController.h"

#include <algorithm>

#include "battle/army/TroopMgr.h"
#include "battle/training/windows/UnitCardController.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "progression/collections/windows/CollectionCellController.h"
#include "progression/collections/windows/CollectionRowController.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/TradeHelper.h"
#include "world/trade/UtilRecipes.h"

namespace game {
namespace {

// A shipment is listed from minLevel to maxLevel. For other recipes an ordinary building checks
// maxLevel alone, while an event building also needs its level to equal minLevel. With levels 3 to
// 5, an ordinary building of level 2 lists the recipe unless it is a shipment; an event building
// of level 4 lists it only if it is one.
bool IsListedAt(const RecipeConfig& recipe, const EntityController& camp) {
    const int32_t level = camp.GetLevel();
    if (recipe.maxLevel < level) return false;
    if (recipe.Type() == TagEnum::SHIPMENT) return level >= recipe.minLevel;
    return !camp.IsEventBuilding() || level == recipe.minLevel;
}

}  // namespace

void MercWinController::OnBuildingChanged() {
    InitRecipeList();
    InitItems();
    ShowCounter(TagEnum::NULL_TAG);
    scrollView->ResetPosition();
}

void MercWinController::InitRecipeList() {
    EntityController& camp = *GetBuilding();
    std::vector<const RecipeConfig*> recipes;
    for (const RecipeConfig& recipe : camp.Get<TradeHelper>()->GetRecipes())
        if (IsListedAt(recipe, camp)) recipes.push_back(&recipe);
    // The recipes are gathered first because the grid needs their number. Row i then belongs to
    // recipe i.
    m_rowControllers = ResizeSlotList<CollectionRowController>(*grid, *collectionRow, recipes.size());
    for (size_t i = 0; i < recipes.size(); ++i) m_rowControllers[i]->Init(camp, *recipes[i]);
}

void MercWinController::InitItems() {
    m_cellControllers = ResizeSlotList<CollectionCellController>(*itemBucket, *itemCell, std::size(MERCENARY_GOODS));
    for (size_t i = 0; i < m_cellControllers.size(); ++i) m_cellControllers[i]->Init(MERCENARY_GOODS[i]);
    // One maximum, that of the COLLECTIBLES stat, is shown for the goods together.
    itemCapLabel->SetText(
        MiscMessageMgr::GetWithLoc("collectible_max", GetBuilding()->pm->GetTotalMaxStat(TagEnum::COLLECTIBLES)));
}

void MercWinController::Refresh() {
    for (CollectionRowController* row : m_rowControllers) row->UpdateUI();
    for (CollectionCellController* cell : m_cellControllers) cell->UpdateUI();
    const EntityController& camp = *GetBuilding();
    Util::SetActive(capacityLabel, camp.HasTag(TagEnum::mercenary_camp));
    // Both numbers go through the same conversion to blocks, so they can be compared. The first is
    // a total from TroopMgr, the second the cap of this building.
    ShowCapacity("action_sub_merc_army_cap",
                 std::to_string(Util::ToMercenaryBlocks(TroopMgr::GetTotalMercenaryPopulation())),
                 std::to_string(Util::ToMercenaryBlocks(camp.GetMercenaryCap())));
}

REGISTER_WINDOW(MercWinController);

}  // namespace game
