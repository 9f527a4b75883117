/*
 * Works out what it costs in crowns to have something at once, words that price for a button and a
 * question, and charges it. For fills the numbers from what the player holds at that moment, and
 * the texts and the payment work from them, so StillHolds compares an old price with a new one
 * before it is charged. PayCrowns checks the crowns, reports the spending and then takes them.
 */
#include "world/rules/CrownPrice.h"

#include <algorithm>

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilCosts.h"

namespace game {

CrownPrice CrownPrice::For(const PlayerModel& player, TagEnum resource, int amount, double seconds,
                           bool freeUnderFive) {
    // The missing part goes negative when the player holds more than enough: for an amount of 500
    // it is 200 with 300 held, and -100 with 600 held. Code that uses it clamps it or tests its
    // sign.
    CrownPrice price{.resource = resource, .amount = amount, .missing = amount - player.GetTotalStat(resource)};
    if (resource == TagEnum::GEMS)
        price.resourceCrowns = amount;
    else if (price.missing > 0)
        price.resourceCrowns = BuyoutCalculator::ConvertResourcesToGems(price.missing, resource);
    price.timeCrowns = BuyoutCalculator::ConvertTimeToGems(seconds, freeUnderFive);
    return price;
}

std::string CrownPrice::GetButtonText() const {
    return resource == TagEnum::GEMS ? Util::AmountWithIcon(Crowns(), TagEnum::GEMS)
                                     : Util::GetCostButtonText(resource, ShownAmount(), TagEnum::GEMS, Crowns(), false);
}

std::string CrownPrice::GetQuestion() const {
    if (Crowns() < 1) return MiscMessageMgr::GetWithLoc("popup_finish_instant_body_free");
    if (resource == TagEnum::GEMS)
        return MiscMessageMgr::GetWithLoc("popup_finish_instant_body", NumericFormatter::ToDelimitedString(Crowns()),
                                          UIMarkup::GetResourceTextIcon(TagEnum::GEMS));
    return Util::GetInstantBuyoutConfirmText(resource, ShownAmount(), TagEnum::GEMS, Crowns());
}

// A price asked with 200 missing still holds if 150 are missing now, but not if 250 are. Clamping
// to 0 lets a player who had plenty spend some of it, as long as enough is left.
bool CrownPrice::StillHolds(const CrownPrice& now) const {
    return now.resource == resource && now.amount == amount && now.timeCrowns == timeCrowns &&
           std::max(now.missing, 0) <= std::max(missing, 0);
}

bool CrownPrice::PayCrowns(PlayerModel& player, const Subject& subject) const {
    if (!CheckCrowns(player)) return false;
    // Sent before TakeCrowns, so the wallet size is the balance before the purchase. If the
    // resource is crowns, its amount is left out here, because the caller takes that itself.
    Analytics::SpendEvent({.action = subject.action,
                           .category = subject.category,
                           .classification = subject.classification,
                           .currency = TagEnum::GEMS,
                           .cost = resource == TagEnum::GEMS ? timeCrowns : Crowns(),
                           .objectName = subject.name,
                           .objectLevel = subject.level,
                           .wallet_size = player.GetTotalStat(TagEnum::GEMS)});
    TakeCrowns(player, subject);
    return true;
}

bool CrownPrice::CheckCrowns(const PlayerModel& player) const {
    const bool suffices = player.GetTotalStat(TagEnum::GEMS) >= Crowns();
    if (!suffices) WinMgr::NotEnoughCrowns();
    return suffices;
}

void CrownPrice::TakeCrowns(PlayerModel& player, const Subject& subject) const {
    // CheckCrowns has asked for the amount and the time together, but only the crowns for the time
    // go here. Taking the amount too would charge it twice.
    if (resource == TagEnum::GEMS) {
        player.SimSubtract(TagEnum::GEMS, timeCrowns);
        return;
    }
    player.DeductCrowns(resource, std::max(missing, 0), resourceCrowns, timeCrowns);
    if (missing < 1) return;
    // Must come before SimAdd, so that the wallet size doesn't yet include what was bought.
    Analytics::EarnEvent({.action = "buy_missing",
                          .category = subject.category,
                          .classification = subject.classification,
                          .currency = resource,
                          .free_amount = missing,
                          .objectName = subject.name,
                          .objectLevel = subject.level,
                          .quantity = 0,
                          .wallet_size = player.GetTotalStat(resource),
                          .cap = player.GetTotalMaxStat(resource)});
    player.SimAdd(resource, missing);
}

}  // namespace game
