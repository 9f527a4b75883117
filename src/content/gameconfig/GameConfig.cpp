/*
 * Copies values worked out from the lists into the global settings and hands the server's league
 * ratings on to the code that spreads them over the divisions.
 */
#include "content/gameconfig/GameConfig.h"

#include "config/bxml/DeferredConfigDictionary.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfigDerived.h"
#include "social/leagues/LeagueConfig.h"
#include "world/market/MarketItemConfig.h"

namespace game {

const GameConfig::List<BoostEffectConfig> GameConfig::EmptyEffectList;

GameConfig::GameConfig() = default;
GameConfig::~GameConfig() = default;

void GameConfig::InitializeBaseCrownPackageVals(const GameConfig& gc) {
    const BaseCrownPackage base = FindBaseCrownPackage(gc.marketItems);
    // Overwrites whatever a former configuration left in these two globals, even with 0 if no
    // package fits.
    GlobalVars::BaseCrownPackageCost = base.price;
    GlobalVars::BaseCrownPackageGems = base.crowns;
}

void GameConfig::PopulateLeagueRatings(GameConfig& gc, const JsonValue& leagueRatingData) {
    SetLeagueRatings(gc.leagues, leagueRatingData);
}

void GameConfig::ClearOffers() {
    // Goes through pointers, so the members themselves are emptied and not copies.
    for (auto* offers : {&promoConfigs, &saleConfigs, &conditionalSaleConfigs}) offers->Clear();
}

}  // namespace game
