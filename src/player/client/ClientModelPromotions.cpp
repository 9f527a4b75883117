/*
 * Decides whether offers may be shown and records how the player has viewed them. Each offer's
 * view is kept under its hash, in m_promoInfos or m_saleInfos, and a special deal only as the last
 * hash seen. The CanSee methods combine these views with the running configuration and cooldowns;
 * the setters update the views and save. CheckShowDailyPopup opens the offers window at most once
 * per interval. Times use the unwarped clock.
 */
#include <algorithm>
#include <chrono>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "core/collections/RemoveKeysIf.h"
#include "liveops/events/EventConfig.h"
#include "liveops/offers/ConfigEventConfig.h"
#include "liveops/offers/OfferSync.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrOpenings.h"

// The conditions for showing offers, and the time for which each was seen.
namespace game {

namespace {

constexpr double SECONDS_PER_HOUR = 3600;

// True if the offer hasn't been seen for long enough yet, and wasn't shown just now.
bool IsOfferDue(const PopupInfo* view) {
    // An offer without a view is due at once. With a cooldown of 600 seconds, one last shown at
    // 1000 but not yet seen long enough is due again from 1600 on.
    return !view || (!view->HasBeenSeen() &&
                     Main::getUnwarpedTime() >= view->lastSeenTime + GlobalVars::MultipopCooldownTimeSec);
}

// A long sale counts as unseen again after a while.
const PopupInfo* ViewOfSale(PopupInfo::Map& views, const std::string& hash, const PromoConfig& sale) {
    PopupInfo* view = views.Find(hash);
    const auto length = std::chrono::duration_cast<std::chrono::seconds>(sale.endDate - sale.startDate).count();
    // With a threshold of 7 days and a reset time of 3 days, a 10-day sale last seen 4 days ago
    // counts as unseen again, while a 5-day sale stays seen. The stored view itself is changed,
    // which is why the map isn't const.
    if (view && length >= GlobalVars::ExtendedSaleResetThresholdSec &&
        Main::getUnwarpedTime() > view->lastSeenTime + GlobalVars::ExtendedSaleViewResetTimeSec)
        view->viewLength = 0;
    return view;
}

// After the player has looked at an offer, the offers window doesn't open by itself for the rest of the day.
bool HasLookedAtOffersToday(const PopupInfo::Map& views) {
    // The day is a sliding window that ends now, not a calendar day: with a setting of 24, a view
    // from 23 hours ago still blocks the window.
    const double today = Main::getUnwarpedTime() - GlobalVars::TARGET_ELAPSED_HOURS_POPUP_DAILY * SECONDS_PER_HOUR;
    for (const auto& [hash, view] : views)
        if (view.lastSeenTime > today) return true;
    return false;
}

void NoteViewedOffer(std::vector<std::string>& hashes, const GameConfig::Offers& filed, const std::string& hash) {
    // Adds the hash only if that part of the configuration knows it, and never twice.
    if (filed.ContainsKey(hash) && std::ranges::count(hashes, hash) == 0) hashes.push_back(hash);
}

}  // namespace

// Tells whether any offer at all is worth opening the window for. Nothing is due during the
// tutorial, while a nation is being selected, or when an age that calls for a nation has none yet.
// After that, one running offer that is due is enough.
bool ClientModel::CanSeePromo() {
    if (GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1 || WinMgr::IsActive(WindowId::nationSelectWin) ||
        (!HasSelectedNation() && GetAge() == NationConfig::FIRST_AGE))
        return false;
    // A recent look at any single offer, promotion or sale, holds back all of them.
    if (HasLookedAtOffersToday(m_promoInfos) || HasLookedAtOffersToday(m_saleInfos)) return false;
    const GameConfig& config = Main::gameConfig();
    for (const auto& [hash, promotion] : config.promoConfigs)
        if (promotion->IsRunning() && IsOfferDue(m_promoInfos.Find(hash))) return true;
    for (const GameConfig::Offers* sales : {&config.saleConfigs, &config.conditionalSaleConfigs})
        for (const auto& [hash, sale] : *sales)
            if (sale->IsRunning() && IsOfferDue(ViewOfSale(m_saleInfos, hash, *sale))) return true;
    if (GlobalVars::TravelingMerchantIsActive && IsOfferDue(m_promoInfos.Find(GlobalVars::TravelingMerchantHash)))
        return true;
    return config.treasurePassEventConfigs.Count() > 0 &&
           IsOfferDue(m_promoInfos.Find(PromoWinController::TREASURE_PASS_HASH));
}

// Nothing when the hash is no sale's.
std::optional<bool> ClientModel::CanSeeSale(const std::string& hash) {
    const GameConfig& config = Main::gameConfig();
    if (hash == GlobalVars::AgeUpDealHash) {
        // The hash is known as a sale's even without a configuration, so the answer is false and
        // not empty.
        if (!config.ageUpDealConfig) return false;
        const PopupInfo* view = ViewOfSale(m_saleInfos, hash, *config.ageUpDealConfig);
        // This deal skips the cooldown and the purchase limit that apply to other sales.
        return !(view && view->HasBeenSeen()) && config.ageUpDealConfig->IsRunning();
    }
    const auto* plain = config.saleConfigs.Find(hash);
    // Plain sales take precedence if a hash is in both lists.
    const auto* sale = plain ? plain : config.conditionalSaleConfigs.Find(hash);
    if (!sale) return std::nullopt;
    // A limit below 1 means unlimited, but only for plain sales. A conditional sale always needs a
    // remaining amount above 0.
    const bool isUnlimited = plain && (*sale)->GetPurchaseLimitCount() < 1;
    return IsOfferDue(ViewOfSale(m_saleInfos, hash, **sale)) && (*sale)->IsRunning() &&
           (isUnlimited || pm.GetSaleRemainingAmount(hash) > 0);
}

// Answers for one offer and also reports through isSale whether it is a sale. Sales are tried
// first, and only a hash that belongs to none goes on to the promotions and special pages.
bool ClientModel::CanSeePromo(const std::string& hash, bool& isSale) {
    const GameConfig& config = Main::gameConfig();
    const std::optional<bool> canSeeSale = CanSeeSale(hash);
    // The age-up deal is reported as a sale only while it has a configuration, since CanSeeSale
    // answers for its hash either way.
    isSale = canSeeSale && (hash != GlobalVars::AgeUpDealHash || config.ageUpDealConfig);
    if (canSeeSale) return !IsInFTUE() && *canSeeSale;

    const bool isViewable = !IsInFTUE() && IsOfferDue(m_promoInfos.Find(hash));
    // A promotion must be running itself, and its config event must be active too.
    if (const auto* promotion = config.promoConfigs.Find(hash))
        return isViewable && (*promotion)->IsRunning() &&
               ConfigEventConfig::IsConfigEventActive((*promotion)->configEventId);
    if (hash == GlobalVars::TravelingMerchantHash) return GlobalVars::TravelingMerchantIsActive;
    if (hash == PromoWinController::TREASURE_PASS_HASH)
        return isViewable && config.treasurePassEventConfigs.Count() > 0;
    if (config.supplyDropEventConfig && hash == GlobalVars::SupplyDropHash) return isViewable;
    return !IsInFTUE();
}

bool ClientModel::HasSeenPromo(const std::string& hash, bool isSale, bool isSpecialDeal) const {
    // Only the latest special deal is remembered, so seeing another one makes the earlier one
    // count as unseen.
    if (isSpecialDeal) return m_lastSeenSpecialDeal == hash;
    const PopupInfo* view = (isSale ? m_saleInfos : m_promoInfos).Find(hash);
    return view && view->HasBeenSeen();
}

// The lists of hashes tell the server which offers this client has.
PopupInfo& ClientModel::GetOrAddView(const std::string& hash, bool isSale) {
    PopupInfo::Map& views = isSale ? m_saleInfos : m_promoInfos;
    // The hash lists are touched only when a view is first created; a known offer returns here.
    if (PopupInfo* view = views.Find(hash)) return *view;
    const GameConfig& config = Main::gameConfig();
    if (isSale) {
        NoteViewedOffer(GlobalVars::SaleHashes, config.saleConfigs, hash);
        NoteViewedOffer(GlobalVars::ConditionalSaleHashes, config.conditionalSaleConfigs, hash);
    } else {
        NoteViewedOffer(GlobalVars::PromoHashes, config.promoConfigs, hash);
    }
    return views.GetOrAdd(hash);
}

void ClientModel::SetPromoWinLastSeenTime(const std::string& hash, bool isSale, bool isSpecialDeal) {
    if (isSpecialDeal) {
        m_lastSeenSpecialDeal = hash;
    } else {
        // CleanUpPromoInfos relies on this hash to keep the merchant's view.
        if (!isSale && hash == GlobalVars::TravelingMerchantHash) m_lastSeenTravelingMerchantPopup = hash;
        GetOrAddView(hash, isSale).UpdateSeenStats();
    }
    Main::SavePlayerModel();
}

void ClientModel::UpdatePromoViewTime(const std::string& hash, bool isSale, bool isSpecialDeal, float seconds) {
    if (isSpecialDeal) return;  // these count as seen at once
    GetOrAddView(hash, isSale).UpdateViewLength(seconds);
    Main::SavePlayerModel();
}

void ClientModel::RemovePopupInfo(const std::string& hash) {
    if (m_saleInfos.Remove(hash)) std::erase(GlobalVars::SaleHashes, hash);
    if (m_promoInfos.Remove(hash)) std::erase(GlobalVars::PromoHashes, hash);
    if (m_conditionalInfos.Remove(hash)) std::erase(GlobalVars::ConditionalSaleHashes, hash);
}

void ClientModel::CleanUpPromoInfos() {
    RemoveKeysIf(m_promoInfos, [this](const std::string& hash) {
        // The treasure pass and the merchant have views but no entry among the promotions, so they
        // must be named here or their views would be lost. If no merchant was seen, the optional
        // is empty and differs from every hash.
        return !Main::gameConfig().promoConfigs.ContainsKey(hash) && hash != PromoWinController::TREASURE_PASS_HASH &&
               hash != m_lastSeenTravelingMerchantPopup;
    });
}

void ClientModel::CleanUpSaleInfos() {
    RemoveKeysIf(m_saleInfos, [](const std::string& hash) {
        return hash != GlobalVars::AgeUpDealHash && !PromoConfig::FindSale(hash);
    });
}

int32_t ClientModel::GetPromoWinViewCount(const std::string& hash) const {
    const int32_t* count = m_promoWinViewCounts.Find(hash);
    // An empty hash gives -1, which sets it apart from an offer with no views, for which the count
    // is 0.
    return hash.empty() ? -1 : count ? *count : 0;
}

// Opens the offers window if nothing stands in its way, and returns true only if it did so. The
// checks that need no offers come first, and the time stamp changes only once there is something
// to show.
bool ClientModel::CheckShowDailyPopup() {
    if (!OfferSync::isTakingPart) return false;
    if (!MayOfferPopUp(false) || EventConfig::DoesValidEventExist()) return false;
    const double now = Main::getUnwarpedTime();
    if (now - m_showedDailyPopupTimeStamp < GlobalVars::TARGET_ELAPSED_HOURS_POPUP_DAILY * SECONDS_PER_HOUR)
        return false;
    SpecialDealMgr::FixedUpdate();
    // Returning before the time stamp is set lets a later call try again, instead of losing the
    // whole interval.
    if (OfferRow::List().empty()) return false;  // waits for the first offer
    m_showedDailyPopupTimeStamp = now;
    WinMgr::ShowPromoWin({.fromAgeUpDeal = PromoConfig::IsAgeUpDealActive(), .setupFromPopupPriorityDaily = true});
    Main::SavePlayerModel();
    // The window is asked for without loading it, so there may be none; then the opening isn't
    // reported.
    if (const PromoWinController* window = WinMgr::promoWin(Load::Never))
        Analytics::GetEvent<MultiwinEvent>().Open(window->GetCurrentTabGroup(), MultiwinEvent::Source::daily_popup,
                                                  window->GetCurrentSplashURL(), window->GetCurrentPackageId());
    return true;
}

// With the stamp at 0, the interval since the last popup counts as over.
void ClientModel::ClearDailyPopupTimeStamp() {
    m_showedDailyPopupTimeStamp = 0;
    Main::SavePlayerModel();
}

// A true result also starts the next interval, so call this only when the popup will really be
// shown. A second call right after it returns false.
bool ClientModel::CheckShowDailyEventsGhostBarPopup() {
    const double now = Main::getUnwarpedTime();
    if (now - m_showedEventGhostBarPopupTimeStamp <
        GlobalVars::TARGET_ELAPSED_HOURS_EVENT_GHOST_BAR_POPUP * SECONDS_PER_HOUR)
        return false;
    m_showedEventGhostBarPopupTimeStamp = now;
    Main::SavePlayerModel();
    return true;
}

// A window that opens by itself must not disturb battles, the layout editor or guided sequences.
bool ClientModel::MayOfferPopUp(bool bypassRailsCheck) {
    // The bypass lifts only the check for guided sequences; the other conditions hold in any case.
    return Main::IsAtPeacefulHome() && !GlobalVars::isPurchasingBuilding && !WinMgr::IsActive(WindowId::mapEditorWin) &&
           (bypassRailsCheck || (!RailsMgr::IsEnabled() && RailsMgr::RailId().empty()));
}

}  // namespace game
