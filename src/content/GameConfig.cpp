/*
 * Passes values from a configuration on to the globals and the leagues, and empties its offers.
 */
#include "content/GameConfig.h"

#include "config/DeferredConfigDictionary.h"
#include "config/GlobalVars.h"
#include "content/GameConfigDerived.h"
#include "social/LeagueConfig.h"
#include "world/MarketItemConfig.h"

namespace game {

const GameConfig::List<BoostEffectConfig> GameConfig::EmptyEffectList;

GameConfig::GameConfig() = default;
GameConfig::~GameConfig() = default;

void GameConfig::InitializeBaseCrownPackageVals(const GameConfig& gc) {
    const BaseCrownPackage base = FindBaseCrownPackage(gc.marketItems);
    // Price and gems come from the same package, so the two globals fit together and should be set
    // together.
    GlobalVars::BaseCrownPackageCost = base.price;
    GlobalVars::BaseCrownPackageGems = base.crowns;
}

void GameConfig::PopulateLeagueRatings(GameConfig& gc, const JsonValue& leagueRatingData) {
    SetLeagueRatings(gc.leagues, leagueRatingData);
}

void GameConfig::ClearOffers() {
    // The list holds pointers, so the members themselves are emptied, not copies.
    for (auto* offers : {&promoConfigs, &saleConfigs, &conditionalSaleConfigs}) offers->Clear();
}

}  // namespace game
