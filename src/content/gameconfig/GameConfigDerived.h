#pragma once

#include <algorithm>
#include <cstdint>
#include <string>

#include "config/settings/StoreSettings.h"
#include "config/tags/TagEnum.h"
#include "core/io/JsonValue.h"
#include "core/log/Errors.h"
#include "world/entity/EntityConfig.h"

// Values derived from the configuration's lists.
namespace game {

struct BaseCrownPackage {
    int32_t price = 0, crowns = 0;
};

// The cheapest package of crowns that the market sells for money; of several, the first. Nothing: both are 0.
template <class MarketItems>
BaseCrownPackage FindBaseCrownPackage(const MarketItems& items) {
    BaseCrownPackage best;
    for (const auto& item : items) {
        if (item->purchaseType != "resource_package") continue;
        if (item->category != "treasure" && item->category != "crowns") continue;
        const EntityConfig* entity = EntityConfig::Get(item->tag);
        if (!entity || !entity->purchasedResourceHelperConfig) continue;
        if (std::ranges::count(GlobalVars::HouseBuyWinSpecialDeals, entity->tag)) continue;
        if (entity->GetResourceKey() != TagEnum::GEMS || entity->GetCostType() != TagEnum::CASH) continue;
        const int32_t price = entity->GetMarketCostAmount();
        if (best.price == 0 || price < best.price) best = {price, entity->GetResourceAmount()};
    }
    return best;
}

// The server names a rating for the start of each division, "0_0" for the first league's first. A division ends where
// the next one starts; the last league's last division has no next one and ends where it starts.
template <class Leagues>
void SetLeagueRatings(Leagues& leagues, const JsonValue& ratings) {
    const auto ratingAt = [&](size_t league, size_t division) {
        const std::string key = std::to_string(league) + "_" + std::to_string(division);
        const JsonValue* rating = ratings.Find(key);
        if (!rating) ThrowKeyNotFound(key);
        return rating->ToInt();
    };
    constexpr size_t DIVISIONS = 3;
    for (size_t league = 0; league < leagues.size(); ++league) {
        const bool isLast = league + 1 == leagues.size();
        size_t division = 0;
        for (auto& bounds : leagues[league]->divisions) {
            const int32_t min = ratingAt(league, division);
            const int32_t max = division + 1 < DIVISIONS ? ratingAt(league, division + 1)
                                : isLast                 ? ratingAt(league, DIVISIONS - 1)
                                                         : ratingAt(league + 1, 0);
            bounds.minRating = min;
            bounds.maxRating = max;
            ++division;
        }
    }
}

}  // namespace game
