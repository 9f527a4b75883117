/*
 * Starts, shows and queries the single deal that the game config holds. CanBeginAgeUpDeal is the
 * check to make before BeginAgeUpDeal, which uses the config without testing it and writes the end
 * date into it. Both ways to the window pass the same flag, and the building query answers only
 * for an active deal.
 */
#include <algorithm>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/Math.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "ui/popups/GlobalMessage.h"
#include "world/rules/UtilItemKinds.h"

// The deal that goes with a new age: its time begins when the player starts the age.
namespace game {

bool PromoConfig::IsAgeUpDealActive() {
    const auto& deal = Main::gameConfig().ageUpDealConfig;
    // A hash of "0" keeps the deal off even while the switch is on.
    return GlobalVars::AgeUpDealEnabled && deal && GlobalVars::AgeUpDealHash != "0" && deal->IsRunning();
}

bool PromoConfig::CanBeginAgeUpDeal() {
    return Main::gameConfig().ageUpDealConfig && !IsAgeUpDealActive();
}

void PromoConfig::BeginAgeUpDeal(const std::function<void()>& onClose) {
    const auto deal = Main::gameConfig().ageUpDealConfig;
    // Both terms are in seconds: a start at 1000 with a duration of 3600 ends at 4600, which is
    // stored as 4,600,000 milliseconds.
    const double end = Main::getUnwarpedTime() + deal->targetDuration;
    deal->endDate = FromEpochMilliseconds(engine::RoundTowardZero<int64_t>(end * 1000));
    SpecialDealMgr::ResetDeal();
    WinMgr::ReinitPromoWin();
    WinMgr::ShowPromoWin({.fromAgeUpDeal = true, .closeCallBack = onClose, .shouldSendAnalytics = true});
    GlobalMessage::ClearAging();  // the offer's window announces the new age as well
}

void PromoConfig::ShowAgeUpDeal() {
    WinMgr::ShowPromoWin({.fromAgeUpDeal = true, .shouldSendAnalytics = true});
}

std::string PromoConfig::GetAgeUpDealTitle() {
    const auto& deal = Main::gameConfig().ageUpDealConfig;
    return deal ? deal->title : std::string();
}

bool PromoConfig::IsBuildingInAgeUpDeal(TagEnum building) {
    if (!IsAgeUpDealActive()) return false;
    // A non-store building with an upgrade item is listed under that item, so the tag x is looked
    // up as item_x_upgrade.
    if (Util::NonStoreBuilding(building) && Util::HasUpgradeItem(building))
        building = Tag::FindByParts({"item_", Tag::GetStringFromTag(building), "_upgrade"});
    return std::ranges::count(Main::gameConfig().ageUpDealConfig->GetAllSaleItems(), building, &SaleItem::tag) > 0;
}

}  // namespace game
