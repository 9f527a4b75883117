/*
 * Runs the life of a special deal on each fixed step: a search picks one, the HUD shows it, and
 * expiry, a lost requirement or a purchase takes it away. FixedUpdate is the driver and turns
 * refreshSpecialDealsFlag into calls of RefreshSpecialDeals, which either ends the current deal or
 * looks for a new one. The current id lives only in memory, while the deal's index, expiry and
 * cooldown are kept in PlayerModel, so a restart can pick the deal up again. A purchase closes the
 * offer until ResetWaitingForSync is called.
 */
#include "liveops/offers/SpecialDealMgr.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "liveops/offers/OfferSync.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/SpecialDealHelper.h"
#include "liveops/offers/SpecialDealRules.h"
#include "liveops/store/CashPurchase.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/Analytics.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrQueries.h"
#include "world/entity/EntityConfig.h"
#include "world/market/PurchasedResourceHelper.h"

namespace game {
namespace {

struct DealState {
    // This is a deal's id, whereas PlayerModel saves the deal's position in the configuration's
    // list. The two mustn't be mixed up.
    int32_t currentDealID = SpecialDealMgr::NO_DEAL;
    // Starts as true, so no deal is offered after launch until ResetWaitingForSync has been
    // called.
    bool isWaitingForSync = true;
    std::vector<TagEnum> pendingPurchaseObjects;
};

// The state is allocated once and never destroyed, so it can still be used while other static
// objects are being destroyed.
DealState& Deals() {
    static auto* state = new DealState;
    return *state;
}

// The cooldown counts from the deal's expiry, not from now. With an expiry at 1000 and a cooldown
// of 600 it lasts until 1600, even if the end is noticed at 1500 or the deal is withdrawn at 900.
void BeginCooldown(const SpecialDealConfig& deal) {
    PlayerModel& player = *Main::pm();
    player.SetSpecialDealCooldownTime(deal.id, player.GetSpecialDealExpireTime() + deal.cooldownInSeconds);
    Main::SavePlayerModel();
}

// A deal whose configuration no longer exists is withdrawn too, but there is no cooldown to record
// for it.
void EndIfOver(const SpecialDealConfig* deal) {
    if (deal && SpecialDealRules::CanGoOn(*deal)) return;
    if (deal) BeginCooldown(*deal);
    SpecialDealMgr::ResetDeal();
}

// A deal that a restart has interrupted goes on until its time is over. Otherwise the search begins after the last
// deal.
void OfferNext(HudWinController& hud) {
    // An empty configuration gives a count of 0, so the loop below, with its division by count,
    // doesn't run. The range checks on the saved index matter because the list may have become
    // shorter since it was saved.
    PlayerModel& player = *Main::pm();
    const auto& deals = Main::gameConfig().specialDeals;
    const auto count = static_cast<int32_t>(deals.size());
    const int32_t saved = player.GetSpecialDealIndex();
    const auto at = [&deals](int32_t index) -> const SpecialDealConfig& { return *deals[static_cast<size_t>(index)]; };
    const double expiry = player.GetSpecialDealExpireTime();
    const bool isOver = expiry < Main::getUnwarpedTime();
    // It has ended while the game was closed.
    if (isOver && expiry > 0 && saved >= 0 && saved < count && player.GetSpecialDealCooldownTime(at(saved).id) < expiry)
        BeginCooldown(at(saved));
    // With 5 deals and 3 saved, a deal that is over gives the order 4, 0, 1, 2, 3, so the last one
    // is tried again only after the others. If its time is still running, the order is 3, 4, 0, 1,
    // 2.
    const int32_t first = (saved >= 1 && saved < count ? saved : 0) + (isOver ? 1 : 0);
    for (int32_t i = 0; i < count; ++i) {
        const int32_t index = (first + i) % count;
        const SpecialDealConfig& deal = at(index);
        if (!SpecialDealRules::CanStart(deal)) continue;
        Deals().currentDealID = deal.id;
        hud.StartSpecialDeal(deal.id);
        // A resumed deal keeps its saved expiry. Going on to the lines below would give it a new
        // full duration at each restart.
        if (index == saved && !isOver) return;
        player.SetSpecialDealIndex(index);
        player.SetSpecialDealExpireTime(deal.durationInSeconds);
        return Main::SavePlayerModel();
    }
}

// Callers may use Main::pm() without a check once this has returned true.
bool IsHomeCalm() {
    return GlobalVars::isWorldFinishedPopulating && !GlobalVars::isInBattleCompletion() &&
           !GlobalVars::inPersistenceError && !GlobalVars::inMapEditorMode && !GlobalVars::isResetting() &&
           Main::IsAtPeacefulHome() && Main::pm();
}

// Records the crowns of a package as bought, and returns their number. The server adds them to the player.
int32_t CountPaidCrowns(const EntityConfig& package) {
    // A package may list crowns in several entries, so they are added up. Without crowns nothing
    // is recorded, saved or reported.
    int32_t crowns = 0;
    for (const auto& [resource, amount] : package.specialDealHelperConfig->resources)
        if (resource == TagEnum::GEMS) crowns += amount;
    if (crowns < 1) return 0;
    const PlayerModel& player = *Main::pm();
    CashPurchase::CountPaidCrowns(crowns, crowns);
    Main::SavePlayerModel();
    Analytics::EarnEvent({.action = "buy",
                          .category = "purchase",
                          .classification = "special_deal",
                          .currency = TagEnum::GEMS,
                          .objectName = ToText(package.tag),
                          .paid_amount = crowns,
                          .wallet_size = player.GetTotalStat(TagEnum::GEMS),
                          .cap = player.GetTotalMaxStat(TagEnum::GEMS)});
    return crowns;
}

}  // namespace

// --- what is on offer

bool SpecialDealMgr::HasSales() {
    // The special deal itself doesn't count as a sale here; FixedUpdate looks at it separately.
    return PromoConfig::IsAgeUpDealActive() || Main::gameConfig().supplyDropEventPromoConfig ||
           !PromoConfig::GetHiPriSaleHash().empty() || !PromoConfig::GetFirstPromoHash().empty();
}

// The order of the early returns matters. The sale button is handled before the tutorial check, so
// it works for new players too, while everything about special deals comes after it.
void SpecialDealMgr::FixedUpdate() {
    HudWinController* hud = IsHomeCalm() ? WinMgr::hudWin(Load::Never) : nullptr;
    if (!hud) return;
    const bool isClosed = GlobalVars::purchasingUnavailable, hasSales = !isClosed && HasSales();
    const bool hasDeal = GetCurrentDealID() != NO_DEAL;
    // A closed store hides the promotion window in any case. In an open store without sales, a
    // current deal or the travelling merchant is enough to keep it.
    if (!hasSales && (isClosed || (!hasDeal && !GlobalVars::TravelingMerchantIsActive)) && WinMgr::IsPromoWinActive())
        WinMgr::HidePromoWin();
    const bool isBuying = PurchaseMgr::IsInPurchase();
    if (WinMgr::IsHudWinActive()) hasSales && !isBuying ? hud->ActivateSale() : hud->DeactivateSale();
    if (Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1) return;
    // Returning before the flag is read keeps a requested refresh pending until the sync has come
    // and the purchase is over.
    if (IsWaitingForSync() || isClosed || isBuying) return hud->HideSpecialDealButton();
    if (GlobalVars::TravelingMerchantIsActive && !hud->specialDealButton->IsActiveSelf())
        hud->ShowTravelingMerchantButton();
    if (hasDeal) hud->ShowSpecialDealButton();
    // The flag is cleared before the refresh, so a request that is made during the refresh
    // survives for the next step.
    if (std::exchange(refreshSpecialDealsFlag, false)) return RefreshSpecialDeals();
    // Reached only with the flag down. An expired deal raises it here, and the next step then ends
    // that deal.
    refreshSpecialDealsFlag = hasDeal && !PromoConfig::IsAgeUpDealActive() &&
                              Main::pm()->GetSpecialDealExpireTime() < Main::getUnwarpedTime();
}

// One call either ends a deal or offers one, never both. A player who isn't taking part gets no
// new deal, but a current one is still checked and ended.
void SpecialDealMgr::RefreshSpecialDeals() {
    HudWinController* hud = WinMgr::hudWin(Load::Never);
    if (!hud || !Main::pm()) return;
    if (PromoConfig::IsAgeUpDealActive()) {
        // Forgetting the index keeps OfferNext from resuming the withdrawn deal as the saved one
        // or starting a cooldown for it later.
        Main::pm()->SetSpecialDealIndex(NO_DEAL);
        return ResetDeal();
    }
    if (GetCurrentDealID() != NO_DEAL)
        EndIfOver(SpecialDealConfig::Get(GetCurrentDealID()));
    else if (OfferSync::isTakingPart)
        OfferNext(*hud);
    if (GlobalVars::TravelingMerchantIsActive) hud->ShowTravelingMerchantButton();
}

bool SpecialDealMgr::HasMetSpecialDealRequirements(int32_t dealId) {
    const SpecialDealConfig* deal = SpecialDealConfig::Get(dealId);
    return deal && Main::pm() && SpecialDealRules::CanStart(*deal);
}

// The saved index and expiry stay as they are. A deal that is withdrawn before its expiry can
// therefore come back with its remaining time, if CanStart still accepts it.
void SpecialDealMgr::ResetDeal() {
    Deals().currentDealID = NO_DEAL;
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->StopSpecialDeal();
}

int32_t SpecialDealMgr::GetCurrentDealID() {
    return Deals().currentDealID;
}

bool SpecialDealMgr::IsWaitingForSync() {
    return Deals().isWaitingForSync;
}
// The flag goes up even if no sync can be requested now, for example before login or while one is
// already waiting. It is raised before the call, so a reset that happens during Sync isn't
// overwritten.
void SpecialDealMgr::SetWaitingForSync() {
    Deals().isWaitingForSync = true;
    Player* player = Main::player();
    const PlayerStatusModel* status = player && Main::IsLoggedIn() ? player->GetPlayerStatusModel() : nullptr;
    if (status && status->playerId.id != -1 && !ServerHVMREST::IsSyncWaiting())
        player->Sync(status->playerId.id, false);
}
void SpecialDealMgr::ResetWaitingForSync() {
    Deals().isWaitingForSync = false;
}

// --- what was bought

void SpecialDealMgr::AddPendingPurchaseObject(TagEnum kind) {
    // Duplicates are kept on purpose: two packages with the same kind of building give a count of
    // 2.
    Deals().pendingPurchaseObjects.push_back(kind);
}
int32_t SpecialDealMgr::GetNumPendingPurchaseObjects(TagEnum kind) {
    return static_cast<int32_t>(std::ranges::count(Deals().pendingPurchaseObjects, kind));
}
void SpecialDealMgr::ClearPendingPurchaseObjects() {
    Deals().pendingPurchaseObjects.clear();
}

// The refresh request, the wait for a sync and the withdrawal come before the lookups, so they
// happen even if the deal's configuration is missing. In that case no revenue, crowns or buildings
// are recorded.
void SpecialDealMgr::HandlePurchaseSuccess(int32_t dealId, const StorePurchase& bought) {
    refreshSpecialDealsFlag = true;
    SetWaitingForSync();
    ResetDeal();
    const SpecialDealConfig* deal = SpecialDealConfig::Get(dealId);
    const EntityConfig* package = deal ? EntityConfig::Get(deal->packageKey) : nullptr;
    if (!package || !deal->Package()) {
        DBG::Log("{0} was null in HandlePurchaseSuccess", DBG::WARN, DBG::Main, deal ? "itemConfig" : "m_deal");
        return;
    }
    const int32_t crowns = CountPaidCrowns(*package);
    const double cents = package->GetStoreCostAmount();
    // A resumed purchase doesn't advance these sales, though its revenue is still reported below.
    // The price is passed in whole cents, so 499 stays 499, while the report gets 4.99.
    if (!bought.isResumed) PromoConfig::IncrementAllChargeUpSales(static_cast<int32_t>(cents));
    CashPurchase::ReportRevenue(bought, {.sku = ToText(package->tag), .total = cents / 100, .crownsPurchased = crowns});
    for (const auto& [kind, amount] : deal->Package()->entities) AddPendingPurchaseObject(kind);
}

}  // namespace game
