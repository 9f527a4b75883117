/*
 * Opens the window of promotions and sales, and reports to analytics which entry it opened on.
 * ShowPromoWin does the work for the other functions here: it checks that the window may open,
 * clears the screen, sets the window up from the request and then reports.
 * ShowStepUpPromoAfterRails adds its own conditions before it asks for the sale that was bought
 * last.
 */
#include "liveops/offers/windows/WinMgrOffers.h"

#include "app/Main.h"
#include "liveops/offers/ConfigEventConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/hud/HudWinController.h"

namespace game::WinMgr {
namespace {

// What the store's analytics call the entry that was asked for.
void ReportOpening(const PromoRequest& request, const PromoWinController& window) {
    using Source = MultiwinEvent::Source;
    using TabGroup = MultiwinEvent::TabGroup;
    // The order decides: the first flag that is set determines the report, and a special deal gets
    // none here.
    if (request.fromSpecialDeal) return;
    MultiwinEvent& report = Analytics::GetEvent<MultiwinEvent>();
    const std::string splash = window.GetCurrentSplashURL();
    if (request.fromAgeUpDeal)
        return report.Open(TabGroup::sales, Source::player_open, splash, window.GetCurrentPackageId());
    if (request.fromTreasurePass) return report.Open(TabGroup::sales, Source::player_open, splash, "treasure_pass");
    if (request.fromTravelingMerchant)
        return report.Open(TabGroup::sales, Source::player_open, "traveling_merchant", "");
    if (request.fromSupplyDrop) return report.Open(TabGroup::events, Source::player_open, "supply_drop", "");
    // An entry named by its hash keeps the source noted earlier; otherwise the opening counts as
    // the player's own.
    const bool isNamed = !request.displaySaleHash.empty() || !request.displayPromoHash.empty();
    report.Open(window.GetCurrentTabGroup(), isNamed ? MultiwinEvent::prevSource : std::string(Source::player_open),
                splash, window.GetCurrentPackageId());
}

}  // namespace

void ShowPromoWin(const PromoRequest& request) {
    // Away from the peaceful home even the callback is left alone. With no offers or no window it
    // runs at once, so whoever waits for the closing can go on.
    if (!Main::IsAtPeacefulHome()) return;
    PromoWinController* window = OfferRow::List().empty() ? nullptr : promoWin();
    if (!window) {
        if (request.closeCallBack) request.closeCallBack();
        return;
    }
    CloseUIs();
    GameInputArbitrator::OnOpenWindow();
    ConfigEventConfig::SetAllTargets();
    // The particles are switched off if the HUD exists; it isn't loaded for this.
    if (HudWinController* hud = hudWin(Load::Never)) hud->SetParticlesActive(false);
    SetActiveAnimated(&window->Object(), true);
    window->SetupWindow(request);
    Analytics::GetEvent<PopupEvent>(window).Open(request.setupFromPopupPriorityDaily ? PopupEvent::Name::daily_popup
                                                                                     : PopupEvent::Name::popup);
    // Must follow SetupWindow, as the report reads the tab, splash and package that the window has
    // chosen.
    if (request.shouldSendAnalytics) ReportOpening(request, *window);
    Main::pm()->TryPromoWinFtue();
}

void ShowSaleWin() {
    ShowPromoWin({.shouldSendAnalytics = true});
}

void ShowStepUpPromoAfterRails() {
    PlayerModel* player = Main::pm();
    const auto& sale = player ? player->sm.lastPurchasedSale : nullptr;
    if (!sale) return;
    const std::string hash = player->sm.lastPurchasedHash.value_or("");
    // A sale with a single package has no next step to show.
    const bool hasSteps = sale->NumSalePackages() > 1;
    if (player->CheckConditionalSaleStatus(true) || !hasSteps || IsActive(WindowId::mapEditorWin)) return;
    // Any remaining amount other than 0 lets the window open, a negative one included.
    if (player->GetSaleRemainingAmount(hash) != 0) ShowPromoWin({.displaySaleHash = hash, .shouldSendAnalytics = true});
}

}  // namespace game::WinMgr
