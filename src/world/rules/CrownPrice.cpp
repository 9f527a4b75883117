#include "world/rules/CrownPrice.h"

#include <algorithm>

#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilCosts.h"

namespace game {

CrownPrice CrownPrice::For(const PlayerModel& player, TagEnum resource, int amount, double seconds,
                           bool freeUnderFive) {
    CrownPrice price{.resource = resource, .amount = amount, .missing = amount - player.GetTotalStat(resource)};
    if (price.missing > 0) price.resourceCrowns = BuyoutCalculator::ConvertResourcesToGems(price.missing, resource);
    price.timeCrowns = BuyoutCalculator::ConvertTimeToGems(seconds, freeUnderFive);
    return price;
}

std::string CrownPrice::GetButtonText() const {
    return Util::GetCostButtonText(resource, ShownAmount(), TagEnum::GEMS, Crowns(), false);
}

std::string CrownPrice::GetQuestion() const {
    return Crowns() < 1 ? MiscMessageMgr::GetWithLoc("popup_finish_instant_body_free")
                        : Util::GetInstantBuyoutConfirmText(resource, ShownAmount(), TagEnum::GEMS, Crowns());
}

bool CrownPrice::PayCrowns(PlayerModel& player, std::string_view category, const std::string& objectName, int level,
                           std::string_view action) const {
    if (player.GetTotalStat(TagEnum::GEMS) < Crowns()) {
        WinMgr::NotEnoughCrowns();
        return false;
    }
    Analytics::SpendEvent({.action = action,
                           .category = category,
                           .currency = TagEnum::GEMS,
                           .cost = Crowns(),
                           .objectName = objectName,
                           .objectLevel = level,
                           .wallet_size = player.GetTotalStat(TagEnum::GEMS)});
    player.DeductCrowns(resource, std::max(missing, 0), resourceCrowns, timeCrowns);
    if (missing < 1) return true;
    Analytics::EarnEvent({.action = "buy_missing",
                          .category = category,
                          .currency = resource,
                          .free_amount = missing,
                          .objectName = objectName,
                          .objectLevel = level,
                          .quantity = 0,
                          .wallet_size = player.GetTotalStat(resource),
                          .cap = player.GetTotalMaxStat(resource)});
    player.SimAdd(resource, missing);
    return true;
}

}  // namespace game
