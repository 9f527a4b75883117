/*
 * Sells the event's pass and grants it once the purchase succeeds. UpdateUI puts the button in a
 * waiting or claimed state, LoadPrice makes it ready when a price is known, and Update keeps
 * trying until then. A tap goes to InitiatePurchase, which starts the purchase with
 * OnPurchaseSuccess as its callback. Both are static, so the result can be handled without a
 * button on screen.
 */
#include "liveops/events/windows/EventPassPurchaseController.h"

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventData.h"
#include "liveops/events/EventPassConfig.h"
#include "liveops/events/windows/EventPassInfoWinController.h"
#include "liveops/events/windows/EventTaps.h"
#include "liveops/events/windows/EventWinController.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/CashPurchase.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilButtons.h"

namespace game {
namespace {

const engine::TemplateComponent<EventPassPurchaseController> s_eventPassPurchase("EventPassPurchaseController");

// Null when there is no event or the event has no pass, so callers need one check. The shared
// pointer keeps the pass alive while they use it, even if the config changes.
std::shared_ptr<const EventPassConfig> CurrentPass() {
    const auto& event = Main::gameConfig().eventConfig;
    return event ? event->eventPass : nullptr;
}

}  // namespace

void EventPassPurchaseController::Awake() {
    Controller::Awake();
    EventTaps::OnTap(&m_buyButton->Object(), "event_pass_banner_buy_click", InitiatePurchase);
}

void EventPassPurchaseController::OnEnable() {
    UpdateUI();
}

void EventPassPurchaseController::UpdateUI() {
    m_hasPrice = false;
    m_chargeUp->HideChargeUp();
    // With no player yet this counts as not bought, and Update waits for one. The value is kept so
    // that Update can notice a change.
    m_isPurchased = Main::pm() && Main::pm()->HasPurchasedEventPass();
    m_buyButtonLabel->SetText(MiscMessageMgr::GetWithLoc(m_isPurchased ? "video_ad_claimed" : "settings_please_wait"));
    Util::EnableButton(m_buyButton, false);
    m_isPurchased ? m_notices->Hide() : m_notices->Show(RegionNoticesController::Seller::Sale);
    if (!m_isPurchased) LoadPrice();
}

void EventPassPurchaseController::Update(float) {
    if (!Main::pm()) return;
    if (Main::pm()->HasPurchasedEventPass() != m_isPurchased) return UpdateUI();  // a sync may have brought the pass
    if (!m_hasPrice && !m_isPurchased) LoadPrice();
}

void EventPassPurchaseController::LoadPrice() {
    const auto pass = CurrentPass();
    const auto price = pass ? CashPurchase::GetPrice(pass->GetStoreId(), pass->priceInCents) : std::nullopt;
    // The button keeps its waiting text and stays disabled until a later try finds a price.
    if (!price) return;
    m_hasPrice = true;
    m_buyButtonLabel->SetText(*price);
    m_chargeUp->UpdateUI(pass->priceInCents);
    // A price alone isn't enough: while purchases are unavailable the button shows it but stays
    // disabled.
    Util::EnableButton(m_buyButton, !GlobalVars::purchasingUnavailable);
}

bool EventPassPurchaseController::InitiatePurchase() {
    const auto pass = CurrentPass();
    if (!pass || Main::pm()->HasPurchasedEventPass()) return false;
    Analytics::GetEvent<PaymentEvent>().ProductStep("event_pass", "click_package");
    // The token tells OnPurchaseSuccess which event's pass was paid for.
    return CashPurchase::Begin({.storeId = pass->GetStoreId(),
                                .funnelObject = "purchased_event_pass",
                                .token = pass->token,
                                .onSuccess = OnPurchaseSuccess});
}

// The server has stored the pass with the player's progress; here it counts at once. One that was bought for an event
// that is over opens nothing in the next.
void EventPassPurchaseController::OnPurchaseSuccess(const StorePurchase& bought) {
    constexpr double CENTS = 100;
    // By now this may be another event's pass, or null, so it is checked before each use below.
    const auto pass = CurrentPass();
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("purchase_successful_generic"));
    PlayerModel& player = *Main::pm();
    EventData* data = player.sm.GetEventData();
    if (pass && data && bought.token == pass->token) data->AddRequirementToken(EventRequirement::EVENT_PASS);
    if (!bought.isResumed) player.PurchasedSale(PromoWinController::EVENT_PASS_HASH);
    // The price becomes a total in whole units: 499 cents give 4.99. With no current pass the
    // total is 0.
    CashPurchase::ReportRevenue(
        bought, {.total = pass ? pass->priceInCents / CENTS : 0, .sale = "event_pass", .package = "event_pass"});
    // A window that isn't there needs no update, so neither is loaded for this.
    if (auto* window = WinMgr::eventWin(Load::Never)) window->OnEventPassBought();
    if (auto* window = WinMgr::eventWinInfo(Load::Never)) window->UpdateUI();
    if (Main::IsAtPeacefulHome())
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_EVENT_PASS_PURCHASE, "new_event_pass_purchase");
}

}  // namespace game
