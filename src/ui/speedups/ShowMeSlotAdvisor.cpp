/*
 * Fills a row from one recommendation of the advisor and decides what its icon and button do.
 * InitAdvisor either explains why there is nothing to recommend or passes name, level and two
 * actions to Show, then adds cost, time and icon. The entity id tells the cases apart: NULL_TAG
 * for no recommendation, none for a technology, and otherwise a building, where m_bIsUpgrade
 * separates an upgrade from a new one. The actions carry a copy of the advice and look up the
 * library or the building again when tapped, so they act on the city as it is then.
 */
#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "progression/advisor/AdvisorModel.h"
#include "progression/armory/windows/ResearchClaimWinController.h"
#include "progression/library/TechConfig.h"
#include "progression/library/windows/BookcaseSlotController.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/ShowMeSlotController.h"
#include "ui/speedups/ShowMeWinController.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilCamera.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "world/buildings/Age.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/MarketRules.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/UtilUpgradeCosts.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// The row of one of the advisor's recommendations: an upgrade, a new building or a technology.
namespace game {
namespace {

// Holds only for a real recommendation. An empty one has NULL_TAG instead, and InitAdvisor deals
// with it before asking this.
bool IsTechAdvice(const AdvisorElement& advice) {
    return advice.m_entityID == TagEnum::none;
}

// An empty recommendation still has its category, so the text is chosen by category and not by
// IsTechAdvice, which would be false here. A missing library is reported before anything about the
// age.
std::string ExplainMissingAdvice(const AdvisorElement& advice) {
    const bool isTech = advice.m_category == EAdvisorCategory::Techs;
    if (isTech && !TagQuery::First(TagEnum::library)) return MiscMessageMgr::GetWithLoc("tech_advisor_must_build");
    const int32_t age = Main::pm()->GetAge();
    const bool isLastAge = age >= GlobalVars::NUM_AGES;
    if (isTech)
        return MiscMessageMgr::GetWithLoc(isLastAge ? "tech_advisor_finished_all_upgrades"
                                                    : "tech_advisor_must_upgrade");
    const std::string category = AdvisorModel::GetAdvisorCategoryLocString(advice.m_category);
    // The name of the next age is asked for only below the last age, so age + 1 never passes
    // NUM_AGES.
    return isLastAge ? MiscMessageMgr::GetWithLoc("advisor_finished_all_upgrades", category)
                     : MiscMessageMgr::GetWithLoc("buildings_advisor_must_upgrade", category, Age::GetAgeName(age + 1));
}

// Returns whether the advised new building is in the inventory. One in the inventory doesn't help with an upgrade.
bool IsInInventory(const AdvisorElement& advice) {
    return !advice.m_bIsUpgrade && Util::IsBuildingInInventory(advice.m_entityID);
}

// The advised level is the one after the upgrade, so advice for level 5 matches a building that
// stands at level 4. Returns null if no such building is free, for instance because its upgrade
// has begun since the list was made; callers have to check.
EntityController* FindAdvisedBuilding(const AdvisorElement& advice) {
    for (const auto& building : Main::GetSimulationObjectsUsingTag(advice.m_entityID))
        if (building->entityId == advice.m_entityID && !building->IsUpgrading() &&
            building->GetLevel() + 1 == advice.m_level)
            return building.Get();
    return nullptr;
}

// The first case that fits wins: a building in the inventory shows the inventory text, a total of
// zero shows the free text, and the rest shows a price, followed by the workers if some are
// needed.
std::string GetAdvisorDisplayCost(const AdvisorElement& advice) {
    if (IsInInventory(advice)) return MiscMessageMgr::GetWithLoc("inventory_button");
    if (advice.m_crownCost + advice.m_resourceCost == 0) return MiscMessageMgr::GetWithLoc("action_free");
    const TagEnum currency = advice.m_resourceCostType;
    // A price in GEMS is held in m_crownCost, one in another currency in m_resourceCost. Only the
    // latter is formatted together with the player's stock.
    const std::string price = currency == TagEnum::GEMS ? Util::FormatPrice(advice.m_crownCost, currency)
                                                        : Util::FormatPrice(advice.m_resourceCost, currency,
                                                                            Main::pm()->GetTotalStat(currency));

    const int32_t discount = Util::GetCitizenDiscount(advice.m_entityID);
    // The discount is taken off before display: 3 workers with a discount of 1 show as 2, in the
    // discount colour. If nothing remains, the price stands alone.
    const int32_t citizens = Util::GetNumCitizensConsumed(advice.m_entityID, advice.m_level) - discount;
    if (citizens < 1) return price;
    const std::string workers =
        Util::FormatPrice(citizens, TagEnum::BUILDERS, CitizenManager::GetNumCitizensAvailable());
    return price + " " + (discount >= 1 ? Extensions::Colorized(workers, UIMarkup::discountColor) : workers);
}

// A technology takes its time from its config, and a new building from the market rules unless it
// waits in the inventory, which takes none. An upgrade asks the building itself, and shows 0 if
// that building can't be found any more.
double GetAdvisorDisplayTime(const AdvisorElement& advice) {
    if (IsTechAdvice(advice)) return TechConfig::Get(advice.m_stringID).GetTime(false);
    if (IsInInventory(advice)) return 0;
    if (!advice.m_bIsUpgrade) return MarketRules::GetBuildTime(*EntityConfig::Get(advice.m_entityID));
    const EntityController* building = FindAdvisedBuilding(advice);
    return building ? building->GetUpgradeTime() : 0;
}

// The technology windows need a library, so without one the player gets only a message. Buildings
// go to the general info window at the advised level.
void ExplainAdvice(const AdvisorElement& advice) {
    if (!IsTechAdvice(advice)) return WinMgr::ShowInfoWinSimple(advice.m_entityID, advice.m_level);
    if (!TagQuery::First(TagEnum::library))
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("library_requires_level", 1));
    const TechConfig& tech = TechConfig::Get(advice.m_stringID);
    constexpr auto UNLOCKED = static_cast<int>(BookcaseSlotController::CapstoneResearchState::UNLOCKED);
    tech.isCapstone ? WinMgr::ShowCapstoneInfoWin(tech, UNLOCKED, true) : WinMgr::ShowTechInfoWin(tech);
}

// Research that is done is collected first, and the library opens when the player has seen its result.
void GoToLibrary(const AdvisorElement& advice) {
    const auto library = TagQuery::First(TagEnum::library);
    // Without a library the technology can't be followed yet, so the market opens at the category
    // "economy" instead.
    if (!library) return WinMgr::ShowMarketCategory("economy");
    if (library->GetLevel() < 1 || library->IsUpgrading())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("library_finish_upgrading"));
    // Harvesting comes before the check for the claim window below, because that check decides
    // whether the library opens now or only after the player continues.
    if (library->CanHarvest()) library->DoHarvest({});
    const auto open = [library, id = advice.m_stringID] {
        // The callback may run later, when the claim window is left, so the handle is tested again
        // before it is used.
        if (!library) return;
        Util::LookAt(*library);
        WinMgr::ShowLibraryWin(*library, TechConfig::TryGet(id));
    };
    WinMgr::IsResearchClaimWinActive() ? WinMgr::researchClaimWin()->AddOnContinue(open) : open();
}

// Techs lead to the library, new buildings to a market category and upgrades to the building's
// upgrade window. Categories other than Army and Defenses end up in "economy".
void FollowAdvice(const AdvisorElement& advice) {
    WinMgr::HideAdvisor();
    // The click is recorded before any branch, while the show-me window hasn't been hidden yet. It
    // is logged under the technology's id, or under the building's tag where that id is empty.
    Analytics::GetEvent<PopupEvent>(WinMgr::showMeWin(Load::Never))
        .Click(advice.m_stringID.empty() ? ToText(advice.m_entityID) : advice.m_stringID);
    if (advice.m_category == EAdvisorCategory::Techs) return GoToLibrary(advice);
    if (!advice.m_bIsUpgrade)
        return WinMgr::ShowMarketCategory(advice.m_category == EAdvisorCategory::Army       ? "army"
                                          : advice.m_category == EAdvisorCategory::Defenses ? "defenses"
                                                                                            : "economy");
    EntityController* building = FindAdvisedBuilding(advice);
    // The building may have started its upgrade since the row was filled. Then the show-me window
    // stays open and no upgrade window follows.
    if (!building) return;
    Util::LookAt(*building);
    WinMgr::HideShowMeWin();
    WinMgr::ShowUpgradeWin(*building, false);
}

}  // namespace

void ShowMeSlotController::InitAdvisor(const AdvisorElement& advice) {
    if (advice.m_entityID == TagEnum::NULL_TAG) {
        // This branch doesn't go through Show, so it has to drop the job of a reused row itself.
        // Otherwise FixedUpdate would go on updating that job in the hidden content.
        m_speedableItem = nullptr;
        content->SetActive(false);
        noUpgradesLabel->Object().SetActive(true);
        return noUpgradesLabel->SetText(ExplainMissingAdvice(advice));
    }
    const bool isTech = IsTechAdvice(advice);
    Show(
        advice.GetDisplayName(advice.m_level),
        isTech                                    ? MiscMessageMgr::GetWithLoc("library_info_bar_title", advice.m_level)
        : advice.m_entityID == TagEnum::town_hall ? Age::GetAgeName(advice.m_level)
                                                  : DescribeLevel(advice.m_level),
        [advice] { ExplainAdvice(advice); }, [advice] { FollowAdvice(advice); });
    content->SetName(isTech ? advice.m_stringID : ToText(advice.m_entityID));
    // Cost and time are set after Show, which resets the row but leaves these two labels as the
    // previous use left them.
    buyButtonLabel->SetText(GetAdvisorDisplayCost(advice));
    ShowTime(GetAdvisorDisplayTime(advice));
    if (isTech)
        icon->ShowTech(Util::GetLibraryTechWithoutLevel(advice.m_stringID),
                       TechConfig::Get(advice.m_stringID).isCapstone);
    else
        icon->ShowKind(advice.m_entityID, advice.m_level);
}

}  // namespace game
