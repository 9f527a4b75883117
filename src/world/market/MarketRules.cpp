#include "world/market/MarketRules.h"

#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "presentation/display/EntityFactory.h"
#include "progression/university/UtilMastery.h"
#include "progression/wonders/PeaceTreatyConfig.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/buildings/Age.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilPlacement.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/PurchasedResourceHelper.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/UtilUpgradeCosts.h"

namespace game::MarketRules {
namespace {

// A purchase made a moment ago counts, too: it joins the simulation with the next step.
int CountOf(TagEnum kind) {
    return Main::GetNumInSimulationAndQueue(kind);
}

int MaxOf(TagEnum kind) {
    const PlayerModel* player = Main::pm();
    if (!player) return 0;
    if (kind == TagEnum::town_hall) return 1;
    // Each GoldMine, up to two, allows one GoldMine2 on top of the technology's number: with a
    // stat of 1 and three GoldMines the limit is 1 + 2 = 3.
    if (kind == TagEnum::GoldMine2)
        return player->GetTotalStat(TagEnum::TECH_PURCHASE_GOLDMINE) + std::min(CountOf(TagEnum::GoldMine), 2);
    if (kind != TagEnum::house) return player->GetTotalMaxStat(kind);
    // Paid houses never count against the limit, and one that waits in the inventory can be placed.
    return player->GetTotalMaxStat(kind) + Util::GetStarterHouseAmount() +
           (Util::GetHouseInInventory() != TagEnum::NULL_TAG ? 1 : 0);
}

}  // namespace

// Adds what stands in for the kind and takes off what is counted separately, so the result can
// differ from the plain count of entities.
int GetNumberOnWorld(TagEnum kind) {
    return CountOf(kind) + Util::GetNumStandIns(kind) - Util::GetNumCountedApart(kind);
}

Stock CountStock(TagEnum kind) {
    return {GetNumberOnWorld(kind), MaxOf(kind)};
}

int GetNumAvailableToBuild(TagEnum kind, std::string_view category) {
    // Starter houses are taken off the number here, whereas MaxOf adds them to the limit. With 12
    // houses, 2 of them starters, and a maximum of 15, there are 15 - 10 = 5 left. A house in the
    // inventory doesn't raise this figure.
    const int number = GetNumberOnWorld(kind) - (kind == TagEnum::house ? Util::GetStarterHouseAmount() : 0);
    const int max = Main::pm() ? Main::pm()->GetTotalMaxStat(kind) : 0;
    const bool isWonder = category == "wonders";
    // A wonder is sold out once it stands or once its age has had a wonder built, whatever the
    // maximum says.
    if (isWonder && (number > 0 || HasWonderBeenBuiltForAge(Util::GetAgeRequirement(kind, 0, true)))) return 0;
    return max - number;
}

// Composes the name from the age, so age 3 looks up AGE_3_WONDER_BUILT.
TagEnum WonderStatOfAge(int age) {
    return Tag::FindByParts({"AGE_", std::to_string(age), "_WONDER_BUILT"});
}

bool HasWonderBeenBuiltForAge(int age) {
    const TagEnum stat = WonderStatOfAge(age);
    // An age without such a stat counts as having no wonder.
    return stat != TagEnum::NULL_TAG && Main::pm() && Main::pm()->GetTotalStat(stat) > 0;
}

bool IsUnlocked(const MarketItemConfig& item) {
    const bool hasTech = item.techPreReq == TagEnum::NULL_TAG || Main::pm()->GetTotalStat(item.techPreReq) >= 1;
    return hasTech && item.IsBuildingRequirementMet();
}

Price GetPrice(const MarketItemConfig& item, const EntityConfig* kind, Price listPrice, const Stock& stock) {
    if (MarketItemConfig::HasRampingCosts(item.tag)) {  // of the kind's first entry, when it is sold in two categories
        // The number excludes the copy being bought and the list counts it, hence the 1: with two
        // standing, the price is that of the third.
        const DeltaConfig next = MarketItemConfig::GetRampingCost(item.tag, stock.number + 1);
        return {next.tag, next.GetAmount()};
    }
    const bool isBuilding = kind && item.purchaseType == "upgradeable_building";
    // Only the amount is replaced by the kind's own; the resource stays that of the list price.
    return isBuilding ? Price{listPrice.resource, kind->GetMarketCostAmount()} : listPrice;
}

float GetBuildTime(const EntityConfig& kind) {
    if (!MarketItemConfig::HasRampingBuildTimes(kind.tag)) return kind.GetBuildTime();
    // Listed times are raw seconds, so the player's bonuses have to be applied here.
    const int seconds = MarketItemConfig::GetRampingBuildTime(kind.tag, GetNumberOnWorld(kind.tag) + 1);
    return Util::GetTimeWithBonuses(static_cast<float>(seconds), kind, Main::pm());
}

// The difference is not cut off at 0: a price of 500 with 300 owned gives 200, and with 800 owned
// gives -300, which means nothing is missing.
Shortage GetShortage(Price price, int citizens) {
    return {price.amount - Main::pm()->GetTotalStat(price.resource),
            CitizenManager::GetNumCitizensAvailable() < citizens};
}

std::string CapstoneRequirement() {
    return MiscMessageMgr::GetWithLoc("market_requires_capstone",
                                      Util::GetUniversityLeaderForCapstoneTech(TagEnum::TECH_LEADER_CAPSTONE));
}

// Names what would raise the limit: a required age comes first, then a technology, and with
// neither the maximum is final. A negative age means that no age is required. The wording also
// depends on whether the player has none yet or wants another one.
std::string CheckLimit(TagEnum kind, const std::string& displayName, int modifier) {
    const Stock stock = CountStock(kind);
    if (!stock.IsFull()) return {};
    const int age = Util::GetAgeRequirement(kind, modifier, false);
    const std::string tech = Util::GetTechRequirement(kind, modifier);
    const bool isFirst = stock.number < 1;
    if (age >= 0) {
        const std::string ageName = Age::GetAgeName(age);
        return isFirst ? MiscMessageMgr::GetWithLoc("market_age_requires", ageName)
                       : MiscMessageMgr::GetWithLoc("market_add_age_requires", displayName, ageName);
    }
    if (tech.empty()) return MiscMessageMgr::GetWithLoc("market_max_built", displayName);
    // The capstone is recognized by its tag's text and gets a message of its own, which names the
    // leader.
    if (tech == ToText(TagEnum::TECH_LEADER_CAPSTONE)) return CapstoneRequirement();
    return isFirst ? MiscMessageMgr::GetWithLoc("market_add_tech_requires", tech)
                   : MiscMessageMgr::GetWithLoc("market_add_more_tech_requires", displayName, tech);
}

std::string CheckWonder(TagEnum kind) {
    const int age = Util::GetAgeRequirement(kind, 0, false);
    return Main::pm()->GetAge() >= age ? "" : MiscMessageMgr::GetWithLoc("global_requires_age", Age::GetAgeName(age));
}

// With a start at 1000, a cooldown of 600 and a current time of 1200, 400 seconds are left. The
// result is negative once the cooldown is over, and 0 for a treaty without configuration.
double TreatyCooldownLeft(TagEnum treaty) {
    const PeaceTreatyConfig* config = PeaceTreatyConfig::Get(treaty);
    const int start = Main::pm()->GetTotalStat(Tag::FindByParts({ToText(treaty), "_cooldown_start"}));
    return config ? double{config->cooldown} + start - Main::getTime() : 0;
}

std::string CheckTreaty(TagEnum treaty) {
    const PlayerStatusModel* status = Main::psm();
    // A hidden shield doesn't block the purchase, nor does one whose end time has passed.
    if (status && !status->shieldHidden && status->shieldEndTime > Main::getTime())
        return MiscMessageMgr::GetWithLoc("market_treaty_active");
    const double left = TreatyCooldownLeft(treaty);
    // An unknown treaty has 0 left and returns here, so the configuration used below is never
    // null.
    if (left <= 0) return {};
    return MiscMessageMgr::GetWithLoc("market_treaty_cooldown", PeaceTreatyConfig::Get(treaty)->GetDisplayName(),
                                      UIMarkup::GetTimeString(left));
}

std::string CheckRoomForPackage(const EntityConfig* package) {
    const auto* contents = package ? package->purchasedResourceHelperConfig.Get() : nullptr;
    if (!contents || contents->building == TagEnum::NULL_TAG) return {};
    constexpr int RADIUS = 50;
    // The search for a place needs a real entity, so one is created for the trial and dismissed
    // whether or not a place is found. The search starts from where the camera looks, so the
    // answer can change as the player scrolls. A building that can't be created is reported as
    // having no room.
    EntityController* building = EntityFactory::CreateEntityByConfig(contents->building, *Main::pm(), false);
    const bool hasRoom = building && Util::FindCanPlaceSpot(*building, Util::GetCameraIsoPosition(), RADIUS);
    if (building) EntityFactory::DismissObject(*building, false);
    return hasRoom ? "" : MiscMessageMgr::GetWithLoc("purchasedresource_building_nospace");
}

}  // namespace game::MarketRules
