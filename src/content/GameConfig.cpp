#include "content/GameConfig.h"

#include "config/DeferredConfigDictionary.h"
#include "config/GlobalVars.h"
#include "content/GameConfigDerived.h"
#include "engine/Pending.h"

namespace game {

const GameConfig::List<BoostEffectConfig> GameConfig::EmptyEffectList;

GameConfig::GameConfig() = default;
GameConfig::~GameConfig() = default;

void GameConfig::InitializeBaseCrownPackageVals(const GameConfig& gc) {
    PENDING("the build market's items: FindBaseCrownPackage(gc.marketItems)");
    const BaseCrownPackage base;
    GlobalVars::BaseCrownPackageCost = base.price;
    GlobalVars::BaseCrownPackageGems = base.crowns;
}

void GameConfig::PopulateLeagueRatings(GameConfig& gc, const JsonValue& leagueRatingData) {
    PENDING("leagues: SetLeagueRatings(gc.leagues, leagueRatingData)");
}

void GameConfig::ClearOffers() {
    for (auto* offers : {&promoConfigs, &saleConfigs, &conditionalSaleConfigs}) offers->Clear();
}

}  // namespace game
