/*
 * Answers what a kind costs, in which currency, how long it takes to build and how many citizens
 * it needs, by looking at which helpers its definition has. Kinds that are free by nature are
 * sorted out first; roads, packages and market data follow. Amounts and times from market data are
 * adjusted by the bonuses of the current player, so answers can change while the definition stays
 * the same.
 */
#include "app/Main.h"
#include "liveops/offers/SpecialDealHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/TagQuery.h"
#include "world/land/DebrisHelperConfig.h"
#include "world/market/MarketDataHelperConfig.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/PurchasedCollectibleHelper.h"
#include "world/market/PurchasedResourceHelper.h"
#include "world/upgrades/UtilUpgradeCosts.h"

// The price of the first copy of a kind.
namespace game {

namespace {

// The kind must have market data, which both callers check before the call.
int WithBonuses(const EntityConfig& kind, int amount) {
    return Util::GetAmountWithBonuses(amount, kind.marketDataHelperConfig->GetCostType(), 0, kind, Main::pm());
}

// The price depends on how many roads there are: with 12 of them this is the price of number 13.
DeltaConfig GetNextRoadCost() {
    const int roads = TagQuery::All(TagEnum::road).Count();
    return MarketItemConfig::GetRampingCost(TagEnum::road, roads + 1);
}

}  // namespace

// Houses. The town hall lodges citizens too, but is priced like any building.
bool EntityConfig::IsCitizenHomeWithoutTownHall() const {
    return citizenHomeHelperConfig && !townHallHelperConfig;
}

// Debris is not among these kinds, because it costs nothing here but still names a currency of its
// own; the price methods test for it separately.
bool EntityConfig::IsFreeForPricing() const {
    return expansionHelperConfig || IsCitizenHomeWithoutTownHall() || gatherableHelperConfig;
}

// The first helper that matches decides. A package's own price therefore comes before market data,
// and no bonuses are applied to it. A kind with none of these helpers costs 0.
int EntityConfig::GetMarketCostAmount() const {
    if (IsFreeForPricing() || debrisHelperConfig) return 0;
    if (roadHelperConfig) return GetNextRoadCost().amount;
    if (const auto* package = purchasedResourceHelperConfig.Get()) return package->GetCostAmount();
    if (const auto* package = purchasedCollectibleHelperConfig.Get()) return package->GetCostAmount();
    return marketDataHelperConfig ? WithBonuses(*this, marketDataHelperConfig->GetCostAmount()) : 0;
}

int EntityConfig::GetOriginalMarketCostAmount() const {
    if (IsFreeForPricing() || debrisHelperConfig) return 0;
    // Uses the same step of the road prices as GetMarketCostAmount, so both amounts are for the
    // same next road.
    if (roadHelperConfig) return GetNextRoadCost().originalAmount;
    return marketDataHelperConfig ? WithBonuses(*this, marketDataHelperConfig->GetOriginalCostAmount()) : 0;
}

int EntityConfig::GetPercentDiscount() const {
    return marketDataHelperConfig && !IsFreeForPricing() ? marketDataHelperConfig->GetCostPercentDiscount() : 0;
}

// Kinds that cost nothing still get GEMS, so NULL_TAG is left for those without any price data.
TagEnum EntityConfig::GetCostType() const {
    if (expansionHelperConfig) return TagEnum::GEMS;
    // Must come before IsFreeForPricing, or debris that also has a helper from that group would be
    // given GEMS instead of its own type.
    if (debrisHelperConfig) return debrisHelperConfig->costType;
    if (IsFreeForPricing()) return TagEnum::GEMS;
    if (marketDataHelperConfig) return marketDataHelperConfig->GetCostType();
    if (const auto* package = purchasedResourceHelperConfig.Get()) return package->GetCostType();
    if (const auto* package = purchasedCollectibleHelperConfig.Get()) return package->GetCostType();
    return TagEnum::NULL_TAG;
}

float EntityConfig::GetBuildTime() const {
    // This is narrower than IsFreeForPricing: a gatherable keeps the build time of its market
    // data.
    const bool atOnce = expansionHelperConfig || IsCitizenHomeWithoutTownHall();
    if (!marketDataHelperConfig || atOnce) return 0;
    return Util::GetTimeWithBonuses(marketDataHelperConfig->GetBuildTime(), *this, Main::pm());
}

int EntityConfig::GetPercentFaster() const {
    return marketDataHelperConfig ? marketDataHelperConfig->GetPercentFaster() : 0;
}

// Wonders have a price but take no citizens from here, hence the extra test.
int EntityConfig::GetNumRequiredCitizens() const {
    const bool alone = IsFreeForPricing() || wonderHelperConfig;
    return marketDataHelperConfig && !alone ? marketDataHelperConfig->GetNumRequiredCitizens() : 0;
}

int EntityConfig::GetOverrideNumCitizens() const {
    const bool alone = IsFreeForPricing() || wonderHelperConfig;
    return marketDataHelperConfig && !alone ? marketDataHelperConfig->GetOverrideNumCitizens() : 0;
}

// The resource methods from here on read only the resource package; other kinds get NULL_TAG, 0 or
// false.
TagEnum EntityConfig::GetResourceKey() const {
    const auto* package = purchasedResourceHelperConfig.Get();
    return package ? package->resourceKey : TagEnum::NULL_TAG;
}

int EntityConfig::GetResourceAmount() const {
    const auto* package = purchasedResourceHelperConfig.Get();
    return package ? package->amount : 0;
}

float EntityConfig::GetFillResourcePercent() const {
    const auto* package = purchasedResourceHelperConfig.Get();
    return package ? package->fillPercent : 0;
}

bool EntityConfig::IsFillResource() const {
    const auto* package = purchasedResourceHelperConfig.Get();
    return package && package->isFill;
}

// The name of the market item comes first; without an item the kind's general name is used, with
// no entity given.
std::string EntityConfig::GetMarketDisplayName() const {
    const MarketItemConfig* item = MarketItemConfig::GetByName(tag);
    return item ? item->GetDisplayName() : GetDisplayName();
}

// A resource package comes before a special deal, and -1 stands for a kind with neither.
int EntityConfig::GetStoreId() const {
    if (const auto* package = purchasedResourceHelperConfig.Get()) return package->storeId;
    if (const auto* deal = specialDealHelperConfig.Get()) return deal->GetStoreId();
    return -1;
}

// Asks in the same order as GetStoreId, so that the id and the price belong to the same offer.
double EntityConfig::GetStoreCostAmount() const {
    if (const auto* package = purchasedResourceHelperConfig.Get()) return package->GetStoreCostAmount();
    if (const auto* deal = specialDealHelperConfig.Get()) return deal->GetStoreCostAmount();
    return 0;
}

}  // namespace game
