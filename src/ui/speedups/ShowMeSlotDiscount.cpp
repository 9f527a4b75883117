/*
 * Fills a row from a discounted item and sends the player to where the discount can be used.
 * InitShowMe looks for a building that stands one level below the discounted one: if there is one,
 * ShowUpgrade takes the figures from it, and if not, ShowNewBuilding takes them from the config.
 * GoToDiscount repeats the search at the tap, so the button follows the current city and not the
 * one the row was drawn from.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/replay/windows/AttackHistoryWinController.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/speedups/ShowMeItem.h"
#include "ui/speedups/ShowMeSlotController.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/MarketRules.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/roads/RoadMgr.h"
#include "world/rules/UtilItemKinds.h"
#include "world/upgrades/UtilUpgradeCosts.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// The row of something that an event makes cheaper: an upgrade, a building of the inventory, or one of the market.
namespace game {
namespace {

// Returns the first building of the kind whose next level is the discounted one.
EntityController* FindDiscountedBuilding(const ShowMeItem& item) {
    // While the road network is upgrading, no single road is offered, whatever its own state.
    if (item.tag == TagEnum::road && RoadMgr::IsRoadNetworkUpgrading()) return nullptr;
    for (const auto& building : Main::GetSimulationObjectsUsingTag(item.tag))
        if (building->entityId == item.tag && !building->IsEventBuilding() && !building->IsUpgrading() &&
            !building->AtMaxUpgrades() && building->GetLevel() + 1 == item.curLevel)
            return building.Get();
    return nullptr;
}

// Buildings still in the queue count too: with a maximum of 4, three standing and one queued leave
// no room.
bool CanBuyAnother(TagEnum kind) {
    return Util::IsBuilding(kind) && Main::GetNumInSimulationAndQueue(kind) < Main::pm()->GetTotalMaxStat(kind);
}

// Finished research has to be collected before its building can be upgraded.
void GoToUpgrade(EntityController& target, bool useAlternateResource) {
    WinMgr::CloseUIs();
    Util::VisitEntity(target, [useAlternateResource](EntityController& building) {
        const bool researches = building.HasTag(TagEnum::armory) || building.HasTag(TagEnum::library) ||
                                building.HasTag(TagEnum::university);
        // If finished research is still waiting in one of these three buildings, the visit ends
        // without the upgrade window. Other buildings open it even when they have something to
        // harvest.
        if (!researches || !building.CanHarvest()) WinMgr::ShowUpgradeWin(building, useAlternateResource);
    });
}

// An upgrade comes before the inventory, and the inventory before the market. If the item fits
// none of them, for instance because the limit is reached, the tap does nothing and the window
// stays open.
void GoToDiscount(const ShowMeItem& item) {
    if (EntityController* building = FindDiscountedBuilding(item))
        return GoToUpgrade(*building, item.useAlternateResource);
    if (Util::IsBuildingInInventory(item.tag)) {
        WinMgr::CloseUIs();
        WinMgr::ShowInventoryWin(static_cast<int32_t>(AttackHistoryWinController::GetInventoryCategory(item.key)));
    } else if (CanBuyAnother(item.tag)) {
        WinMgr::ShowMarketFor(item.tag);
    }
}

}  // namespace

void ShowMeSlotController::InitShowMe(const ShowMeItem& item) {
    Show(
        item.GetDisplayName(), DescribeLevel(item.curLevel),
        [item] { WinMgr::ShowInfoWinSimple(item.tag, item.curLevel); }, [item] { GoToDiscount(item); });
    EntityController* building = FindDiscountedBuilding(item);
    building ? ShowUpgrade(item, *building) : ShowNewBuilding(item);
}

// All figures come from the building itself. The flag switches currency, amount and original
// amount together, while time and workers are the same for both resources.
void ShowMeSlotController::ShowUpgrade(const ShowMeItem& item, EntityController& building) {
    const bool isAlternate = item.useAlternateResource;
    icon->ShowEntity(building);
    ShowTime(building.GetUpgradeTime());
    ShowPrice({.currency = isAlternate ? building.GetAlternateUpgradeType() : building.GetUpgradeType(),
               .amount = isAlternate ? building.GetAlternateUpgradeAmount() : building.GetUpgradeAmount(),
               .originalAmount =
                   isAlternate ? building.GetOriginalAlternateUpgradeAmount() : building.GetOriginalCostAmount(),
               .citizens = building.NumCitizensConsumed(),
               .originalCitizens = building.GetOriginalNumCitizens()});
}

void ShowMeSlotController::ShowNewBuilding(const ShowMeItem& item) {
    const EntityConfig* kind = EntityConfig::Get(item.tag);
    // Show has just made the content visible, so a kind without a config must hide it again. The
    // next Show turns it back on for a reused row.
    if (!kind) return content->SetActive(false);
    icon->ShowKind(item.tag, item.curLevel);
    const int32_t required = kind->GetNumRequiredCitizens(), reduced = kind->GetOverrideNumCitizens();
    // Outside the inventory the row shows the market's build time and price. The values follow the
    // order of Price: currency, amount, original amount, workers, original workers.
    if (!Util::IsBuildingInInventory(item.tag)) {
        ShowTime(MarketRules::GetBuildTime(*kind));
        return ShowPrice(
            {kind->GetCostType(), kind->GetMarketCostAmount(), kind->GetOriginalMarketCostAmount(), reduced, required});
    }
    // A building from the inventory is priced as the step to level 1, once with the discount and
    // once without, in the resource that the item selects.
    const auto cost = [&](bool original) {
        return Util::GetUpgradeResourceAmount(1, *kind, *Main::pm(), original, item.useAlternateResource);
    };
    ShowTime(0);
    // The smaller number of workers is shown, so an override can lower the need but not raise it:
    // 2 required with an override of 3 stays 2, and an override of 1 gives 1.
    ShowPrice({item.GetUpgradeType(), cost(false), cost(true), std::min(required, reduced), required});
    // This must follow ShowPrice, which writes the price on the same button. The struck-through
    // labels keep what ShowPrice gave them.
    buyButtonLabel->SetText(MiscMessageMgr::GetWithLoc("inventory_button"));
}

}  // namespace game
