/*
 * Runs the offers window: it picks an entry, lists the rows, shows the page and moves on when the
 * entry ends. SetupWindow chooses the entry and the mode, FillList rebuilds the rows, and OpenPage
 * makes an entry the open one, m_entry, on which the getters, the buying and the reports rely.
 * Update reports viewing time about once a second and drops what has ended, while Reinit does the
 * same job after the offers change. Closing the daily popup only sets a flag, and the next Update
 * turns the window into the full one.
 */
#include "liveops/offers/windows/PromoWinController.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/windows/EventPassPurchaseController.h"
#include "liveops/events/windows/WinMgrEvents.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SalePurchase.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/windows/FollowRecommendation.h"
#include "liveops/offers/windows/OfferLinks.h"
#include "liveops/offers/windows/PopupWinSlotController.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/analytics/events/StoreEvents.h"
#include "services/platform/DeepLinkHandler.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {

using Kind = OfferEntry::Kind;

namespace {

constexpr float WIDTH = 916, WIDTH_WITHOUT_LIST = 672;

// How analytics call a picture: its file, without folder and extension.
std::string GetSplashName(const std::string& address) {
    const size_t slash = address.rfind('/'), dot = address.rfind('.');
    // With "art/promo/summer.png" the slash is at 9 and the dot at 16, so 6 characters from 10 on
    // give "summer". An address without a slash, or with its last dot before the name, is returned
    // whole.
    const bool hasName = slash != address.npos && slash > 0 && dot != address.npos && slash + 1 < dot;
    return hasName ? address.substr(slash + 1, dot - slash - 1) : address;
}

// Entries that don't stay selected when the offers change.
bool IsPassedOver(Kind kind) {
    return kind == Kind::TravelingMerchant || kind == Kind::SupplyDrop || kind == Kind::TreasurePass;
}

// The first field that is set decides. If its entry isn't valid the result is empty, without a try
// of the later fields, and SetupWindow falls back to FindFirst.
std::optional<OfferEntry> FindWanted(const WinMgr::PromoRequest& request) {
    const auto valid = [](OfferEntry entry) {
        return entry.IsValid() ? std::optional(std::move(entry)) : std::nullopt;
    };
    if (request.fromSpecialDeal) return valid(OfferEntry::OfDeal(request.specialDealID));
    if (request.fromAgeUpDeal) return valid(OfferEntry::OfSale(GlobalVars::AgeUpDealHash));
    if (request.fromTravelingMerchant) return valid({Kind::TravelingMerchant, GlobalVars::TravelingMerchantHash});
    if (request.fromSupplyDrop) return valid({Kind::SupplyDrop, request.supplyDropHash});
    if (!request.displaySaleHash.empty()) return valid(OfferEntry::OfSale(request.displaySaleHash));
    if (!request.displayPromoHash.empty()) return valid({Kind::Promotion, request.displayPromoHash});
    if (request.fromTreasurePass) return valid({Kind::TreasurePass, PromoWinController::TREASURE_PASS_HASH});
    return std::nullopt;
}

// The first that the player hasn't had enough of; else the first of all.
const OfferEntry* FindFirst(const std::vector<OfferRow>& rows) {
    const OfferEntry* first = nullptr;
    for (const OfferRow& row : rows) {
        if (row.isHeading) continue;
        bool isSale = false;
        if (Main::pm()->CanSeePromo(row.entry.hash, isSale)) return &row.entry;
        if (!first) first = &row.entry;
    }
    return first;
}

}  // namespace

void PromoWinController::Init() {
    WindowController::Init();
    // The row in the layout is just the pattern that FillList clones, so it stays hidden itself.
    slot->SetActive(false);
    page->Init();
    page->linkButton->SetOnClick([this](engine::SceneObject*) { FollowOfferLink(*this); });
    page->price->buyButton->SetOnClick([this](engine::SceneObject*) { Buy(); });
    page->specialDeal->onPurchaseBegins = [this] {
        // The panel calls this only after it has found its deal and begun a purchase, so there is
        // a deal to dereference.
        const SpecialDealConfig& deal = *page->specialDeal->GetDeal();
        Analytics::GetEvent<MultiwinEvent>().Purchase(MultiwinEvent::TabGroup::sales, ToText(deal.packageKey),
                                                      deal.productId);
        Hide();
    };
    page->onRecommendation = [this](const std::string& key, SuggestedType type) {
        if (IsHeldByGuide()) return;
        isOpenAsDailyPopup = false;  // the player has used the window, so it no longer acts as the daily popup
        FollowRecommendation(key, type);
    };
}

// --- opening

void PromoWinController::SetupWindow(const WinMgr::PromoRequest& request) {
    const bool isChosenHere = request.setupFromPopupPriority || request.setupFromPopupPriorityDaily;
    const std::vector<OfferRow> rows = OfferRow::List();
    auto entry = isChosenHere ? OfferRow::Choose(rows, m_lastDailyPromoHash) : FindWanted(request);
    // This is settled before the fallback below, so an entry that comes from FindFirst isn't
    // counted as a view.
    const bool isCounted = isChosenHere && entry;
    if (const OfferEntry* first = entry ? nullptr : FindFirst(rows)) entry = *first;
    // Nothing is on offer at all, so the window closes before any of its state is touched.
    if (!entry) return Hide();
    // A full window that was due in the next frame is called off, as this setup takes its place.
    m_turnsIntoFullWindow = false;
    // If a request sets both flags, the full window wins.
    isOpenAsDailyPopup = request.setupFromPopupPriorityDaily && !request.setupFromPopupPriority;
    if (isOpenAsDailyPopup) m_lastDailyPromoHash = entry->hash;
    // An entry chosen here drops the request's callback and the former one. TurnIntoFullWindow
    // therefore saves its callback across this call.
    m_closeCallback = isChosenHere ? std::function<void()>() : request.closeCallBack;
    tray->SetActive(!isOpenAsDailyPopup);
    window->GetComponent<engine::Widget>()->SetWidth(isOpenAsDailyPopup ? WIDTH_WITHOUT_LIST : WIDTH);
    // The rows have to exist before the page opens, since OpenPage updates the marks of each row
    // in m_slots.
    FillList();
    OpenPage(*entry);
    if (isCounted) Main::pm()->AddPromoWinViewCount(entry->hash);
    slotScroll->ResetPosition();
    // The scrolling waits for a later callback, and the window may be gone by then, which is why
    // the reference is tested.
    Util::WaitForUI([self = engine::Ref(this)] {
        if (self) self->ScrollToOpenEntry();
    });
}

void PromoWinController::ScrollToOpenEntry() {
    constexpr size_t SEEN_AT_ONCE = 6;
    const auto open = std::ranges::find_if(m_rows, [this](const OfferRow& row) { return row.entry == m_entry; });
    const auto place = static_cast<size_t>(open - m_rows.begin());
    // Headings count as places too. In a list of 11 rows place 5 needs no scrolling, and place 6
    // gives 6 / 10 = 0.6. A place of 6 or more implies at least 7 rows, so the divisor can't be
    // zero.
    if (open != m_rows.end() && place >= SEEN_AT_ONCE)
        slotScroll->SetShare(0, static_cast<float>(place) / static_cast<float>(m_rows.size() - 1));
}

void PromoWinController::OpenPage(const OfferEntry& entry) {
    // The seconds gathered so far belong to the former entry, so they are reported before m_entry
    // changes.
    ReportViewTime();
    m_entry = entry;
    page->Show(m_entry);
    SetTitle(page->GetTitle());
    // The sight is recorded before the rows are updated, because their unread marks ask whether
    // the player has seen the entry.
    Main::pm()->SetPromoWinLastSeenTime(m_entry.hash, m_entry.IsSale(), m_entry.IsSpecialDeal());
    for (PopupWinSlotController* row : m_slots) row->UpdateUI(m_entry);
    const SpecialDealConfig* deal = SpecialDealConfig::Get(m_entry.GetDealId());
    const std::string package = deal ? ToText(deal->packageKey) : GetCurrentPackageId();
    // A special deal reports its package in both places. A sale reports its picture and package,
    // and any other entry its picture and hash.
    Analytics::GetEvent<PopupEvent>(this).SetDetails(deal ? package : GetSplashName(GetCurrentSplashURL()),
                                                     deal || m_entry.IsSale() ? package : m_entry.hash);
}

// Unlike a bare OpenPage, this counts a view and saves the player. Besides taps, OpenNextEntry
// comes through here when it replaces an entry.
void PromoWinController::ActivateSlot(const OfferEntry& entry) {
    OpenPage(entry);
    Analytics::GetEvent<PopupEvent>(this).Click("tab");
    Main::pm()->AddPromoWinViewCount(m_entry.hash);
    Main::SavePlayerModel();
}

// --- the list

void PromoWinController::FillList() {
    m_rows = OfferRow::List();
    // Rows are added but not removed: with 8 slots and 5 offers and headings, slots 0 to 4 are
    // filled and 5 to 7 are hidden for later use.
    while (m_slots.size() < m_rows.size()) {
        PopupWinSlotController* row = slot->Clone(slotGrid)->GetComponent<PopupWinSlotController>();
        Util::SetOnClick(row->saleSlot, [this, row](engine::SceneObject*) {
            // The handler asks the slot for its row at the time of the tap, as a reused slot may
            // hold another offer by then. A tap on the open entry isn't counted again.
            if (row->Row().entry == m_entry) return;
            ActivateSlot(row->Row().entry);
            // This comes after ActivateSlot, so that the getters describe the new entry.
            Analytics::GetEvent<MultiwinEvent>().View(GetCurrentTabGroup(), GetCurrentSplashURL(),
                                                      GetCurrentPackageId());
        });
        m_slots.push_back(row);
    }
    for (size_t i = 0; i < m_slots.size(); ++i) {
        m_slots[i]->Object().SetActive(i < m_rows.size());
        if (i < m_rows.size()) m_slots[i]->Init(m_rows[i]);
        // The row reads what Init has stored, hence the order. The mark follows m_entry, which
        // SetupWindow changes only afterwards, and OpenPage then updates the rows once more.
        m_slots[i]->UpdateUI(m_entry);
    }
}

void PromoWinController::DropEndedRows() {
    // FillList replaces m_rows, so it must wait until the loop over them is done.
    bool hasEnded = false;
    for (const OfferRow& row : m_rows) {
        if (row.isHeading || row.entry.IsValid()) continue;
        hasEnded = true;
        if (!row.entry.IsSale()) Main::pm()->RemovePopupInfo(row.entry.hash);
    }
    if (hasEnded) FillList();
}

void PromoWinController::Reinit() {
    if (!IsShown()) return;
    FillList();
    // The list is already fresh here, as OpenNextEntry searches it. Merchant, supply drop and
    // treasure pass give way even while they are valid.
    if (!m_entry.IsValid() || IsPassedOver(m_entry.kind)) return OpenNextEntry();
    if (page->HasChanged()) page->Show(m_entry);
}

void PromoWinController::OpenNextEntry() {
    // A link that waits to be followed will choose what to show, so nothing is opened or closed
    // here.
    if (DeepLinkHandler::HasDeepLinkAction()) return;
    // The order of kinds goes before the order of the list: a valid sale at the bottom beats a
    // promotion at the top. A merchant can be chosen again if nothing of the earlier kinds is
    // left.
    for (const Kind kind : {Kind::Sale, Kind::Promotion, Kind::SpecialDeal, Kind::TravelingMerchant, Kind::SupplyDrop,
                            Kind::TreasurePass})
        for (const OfferRow& row : m_rows)
            if (!row.isHeading && row.entry.kind == kind && row.entry.IsValid())
                return ActivateSlot(OfferEntry(row.entry));
    Hide();
}

// --- while it is open

void PromoWinController::Update(float seconds) {
    constexpr float INTERVAL = 1;
    // The flag is cleared as it is read, so the change happens once. The rest of the frame is
    // skipped, because the window may have closed in the meantime.
    if (std::exchange(m_turnsIntoFullWindow, false)) return TurnIntoFullWindow();
    page->UpdateTime();
    m_viewSeconds += seconds;
    if (m_viewSeconds < INTERVAL) return;
    // This also sets the counter back to zero and so starts the next interval. With frames of 0.4
    // seconds the third one reaches 1.2, and the whole 1.2 is reported.
    ReportViewTime();
    DropEndedRows();
    if (!m_entry.IsValid()) return OpenNextEntry();
    page->UpdateRecommendations();
}

void PromoWinController::ReportViewTime() {
    // The time is taken off the counter before the checks, so seconds that can't be recorded are
    // lost rather than credited to the next entry.
    const float seconds = std::exchange(m_viewSeconds, 0.0f);
    if (!Main::IsAtPeacefulHome()) return;  // the city isn't saved if a battle has started meanwhile
    if (seconds > 0 && !m_entry.hash.empty() && Main::pm())
        Main::pm()->UpdatePromoViewTime(m_entry.hash, m_entry.IsSale(), m_entry.IsSpecialDeal(), seconds);
}

// The guide holds the window only while rails are enabled, and then either by one of two rails or
// by the rule that just the show-me button may act. Both Close and the recommendations obey this.
bool PromoWinController::IsHeldByGuide() const {
    const std::string& guide = RailsMgr::RailId();
    return RailsMgr::IsEnabled() &&
           (guide == "sale_win_ftue" || guide == "promo_win" || RailsMgr::PopupWinOnlyAllowShowMeButtonAction());
}

void PromoWinController::Buy() {
    const auto offer = m_entry.Find();
    // The entry may have ended since the page was drawn, and a charge-up sale can still be locked.
    // Either way the tap does nothing.
    if (!offer || !m_entry.IsValid() || offer->IsChargeUpSaleLocked()) return;
    Analytics::GetEvent<PopupEvent>(this).Click("buy");
    if (offer->GetResourceType() == TagEnum::CASH) PurchaseMgr::SetLastPackageOfInterest(GetCurrentPackageId());
    Analytics::GetEvent<MultiwinEvent>().Purchase(GetCurrentTabGroup(), GetCurrentSplashURL(), GetCurrentPackageId());
    // An event pass has its own way of purchase. The window closes only if the purchase has begun,
    // so a failed start leaves the offer open.
    if (offer->isEventPass ? EventPassPurchaseController::InitiatePurchase() : SalePurchase::Begin(m_entry)) Hide();
}

// --- closing

// Closes the window even if it is the daily popup, which Close would turn into the full window.
void PromoWinController::Hide() {
    isOpenAsDailyPopup = false;
    WinMgr::HidePromoWin();
}

void PromoWinController::Close() {
    DBG::AddEventHistory("promowin_close_click");
    if (IsHeldByGuide()) return;
    if (isOpenAsDailyPopup) {
        // This callback isn't for now: it is kept through the change to the full window and runs
        // when that one is closed.
        m_closeCallback = EventConfig::DoesValidEventExist() ? WinMgr::ShowEventWin : WinMgr::ShowDailyAllianceWin;
        if (OnCloseDailyPopup()) return;
    }
    // The callback is taken out first and run last, so it starts with the window hidden and may
    // set a new one without having it wiped.
    const auto onClose = std::exchange(m_closeCallback, {});
    Hide();
    Analytics::GetEvent<PopupEvent>(this).Close();
    Analytics::GetEvent<MultiwinEvent>().Close();
    if (onClose) onClose();
}

void PromoWinController::OnDisable() {
    WindowController::OnDisable();
    // The last part of a second, which Update hasn't reported yet, is recorded here.
    ReportViewTime();
    isOpenAsDailyPopup = m_turnsIntoFullWindow = false;
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->SetParticlesActive(true);
}

// Works once for each popup: the first call clears the mode and sets the flag for Update, and a
// second call returns false, so Close then goes on to hide the window.
bool PromoWinController::OnCloseDailyPopup() {
    if (!std::exchange(isOpenAsDailyPopup, false)) return false;
    m_turnsIntoFullWindow = true;
    return true;
}

void PromoWinController::TurnIntoFullWindow() {
    // SetupWindow clears the callback for an entry that it chooses itself, so a copy is kept and
    // put back below.
    const auto onClose = m_closeCallback;
    if (!Main::IsAtPeacefulHome() || RailsMgr::IsEnabled()) return Hide();  // a battle or a guide has started
    SetupWindow({.setupFromPopupPriority = true});
    // With no offers left SetupWindow has hidden the window, and there is nothing to report as
    // opened.
    if (!IsShown()) return;
    m_closeCallback = onClose;
    Analytics::GetEvent<MultiwinEvent>().Close();  // which ends the event
    Analytics::GetEvent<MultiwinEvent>().Open(GetCurrentTabGroup(), MultiwinEvent::Source::targeted_popup,
                                              GetCurrentSplashURL(), GetCurrentPackageId());
}

// --- what others ask about the open entry

std::string_view PromoWinController::GetCurrentTabGroup() const {
    if (m_entry.IsSale()) return MultiwinEvent::TabGroup::sales;
    const auto offer = m_entry.Find();
    return offer && !offer->configEventId.empty() ? MultiwinEvent::TabGroup::events
                                                  : MultiwinEvent::TabGroup::announcements;
}

std::string PromoWinController::GetCurrentSplashURL() const {
    const auto offer = m_entry.Find();
    return offer ? offer->GetSplashURL() : std::string();
}

std::string PromoWinController::GetCurrentPackageId() const {
    const auto offer = m_entry.Find();
    return offer ? offer->GetPackageId() : std::string();
}

// Reports on the entry of whichever offers window is shown. A special deal is tried first, then a
// sale, and other kinds send nothing. An event pass is named by the current event's id instead of
// its package.
void PromoWinController::SendEnterFunnelAnalytics(std::string_view clickAction) {
    const PromoWinController* offers = WinMgr::promoWin(Load::Never);
    if (!offers || !offers->IsShown()) return;
    PaymentEvent& payment = Analytics::GetEvent<PaymentEvent>();
    const OfferEntry& entry = offers->OpenEntry();
    if (const SpecialDealConfig* deal = SpecialDealConfig::Get(entry.GetDealId()))
        return payment.EnterFunnel("special_deal", clickAction, ToText(deal->packageKey));
    const auto offer = entry.IsSale() ? entry.Find() : nullptr;
    if (offer)
        payment.EnterFunnel("sale", clickAction, offer->isEventPass ? GlobalVars::EventId : offer->GetPackageId());
}

void WinMgr::ReinitPromoWin() {
    // A sync must not bring up the window by itself, so one that doesn't exist yet is left alone.
    if (PromoWinController* window = promoWin(Load::Never)) window->Reinit();
}

REGISTER_WINDOW(PromoWinController);

}  // namespace game
