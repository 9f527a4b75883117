/*
 * Runs the window in which the player looks at treasure passes, buys one, follows the shipments of
 * an owned one and dismisses a finished one. The selected id drives it: it is looked up among
 * owned passes first, then among offers, and that decides the panel. Opening goes through Reinit,
 * which settles selection and mode, to ActivateSlot, which rebuilds the tabs and fills the panel.
 * Update then fetches the price and refreshes the clock and the log. Purchases end in a handler
 * that needs no open window, since they can complete after a restart.
 */
#include "liveops/events/passes/windows/CrownPassWinController.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "liveops/events/buildings/EventBuildingHelper.h"
#include "liveops/events/passes/CrownDockHelper.h"
#include "liveops/events/passes/DailyLoginBonusData.h"
#include "liveops/events/passes/TreasurePassEventConfig.h"
#include "liveops/events/passes/TreasurePasses.h"
#include "liveops/inbox/MysteryBox.h"
#include "liveops/inbox/windows/LootTiles.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/CashPurchase.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/requests/ServerTreasurePasses.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/analytics/events/StoreEvents.h"
#include "services/platform/DeepLinkHandler.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilCosts.h"

namespace game {
namespace {

const engine::TemplateComponent<CrownPassTabSlotController> s_crownPassTab("CrownPassTabSlotController");
const engine::TemplateComponent<CaptainLogSlotController> s_captainLogSlot("CaptainLogSlotController");

constexpr double SECONDS_PER_DAY = 86400;

void ShowShipment(engine::SceneObject& list, const engine::SceneObject& tile, const std::vector<SaleItem>& items) {
    std::vector<LootItem> loot;
    for (const SaleItem& item : items) {
        loot.push_back({.key = item.key, .amount = item.amount, .level = item.level});
        // A mystery box doesn't fit the plain fields of a loot item, so its saved form travels
        // along as JSON text.
        if (item.mysteryBox) loot.back().extraData = Util::JsonSerialize(item.mysteryBox->GetSaveObject());
    }
    ShowLootTiles(list, tile, loot, false);
}

// Of the buildings that go after a while.
std::string DescribeStays(const std::vector<SaleItem>& items) {
    std::string stays;
    for (const SaleItem& item : items) {
        const std::string stay = EventBuildingHelper::DescribeStay(item.tag);
        // Items without a stay are left out, and the comma is put before an entry only if one
        // precedes it: two such items give "A: x, B: y", and a list without any gives an empty
        // text.
        if (!stay.empty()) stays += (stays.empty() ? "" : ", ") + WinMgr::GetDisplayName(item) + ": " + stay;
    }
    return stays;
}

bool HasAnyTreasurePass() {
    // Counts the offers of the config unfiltered, so one that the player already owns is enough
    // here.
    return Main::gameConfig().treasurePassEventConfigs.Count() > 0 || Main::pm()->sm.HasDailyLoginBonus();
}

std::string ClaimTimeText(const char* textId) {
    // The claim time is itself a localized text, which is looked up first and then set into the
    // outer one.
    return MiscMessageMgr::GetWithLoc(textId, MiscMessageMgr::GetWithLoc("crown_pass_claim_time"));
}

void TellOfMissingPasses() {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("treasure_pass_none_available"));
}

// Links advertise offers, so without an offer they do nothing, even if the player owns a pass.
void OpenLinkedDock(const DeepLinkParameters&) {
    const auto dock = TagQuery::First(TagEnum::crown_dock);
    if (!dock || Main::gameConfig().treasurePassEventConfigs.Count() == 0) return TellOfMissingPasses();
    WinMgr::ShowCrownPassWin(*dock, {});
}

const DeepLinkActions DOCK_LINK = {{"dock", OpenLinkedDock}};

}  // namespace

void WinMgr::ShowCrownPassWin(EntityController& crownDock, const CrownPassRequest& request) {
    // Both refusals come before CloseUIs, so a call that leads to no window leaves the open ones
    // alone. A final claim that was missed goes to the dock and overrides whatever the request
    // asked for.
    if (!HasAnyTreasurePass()) return TellOfMissingPasses();
    if (crownDock.IsTreasurePassMissedFinalClaim()) return crownDock.HandleTreasurePassMissedFinalClaim();
    CloseUIs();
    GameInputArbitrator::OnOpenWindow();
    if (!Show(WindowId::crownPassWin)) return;
    CrownPassWinController& window = *crownPassWin();
    // Must run before the report below: the request may carry no id, and the window settles on a
    // pass only here. The report thus has both the id asked for and the package that is really
    // shown.
    window.Show(crownDock, request);
    using Event = TreasurePassWinEvent;
    // The first flag that is set wins. Without any the source is the dock, which is also what
    // openings from a link or a mail report.
    const auto source = request.fromMarketWin       ? Event::Source::market_win
                        : request.fromPromoWin      ? Event::Source::multiwin
                        : request.fromFinalClaimWin ? Event::Source::final_claim_win
                                                    : Event::Source::crown_dock;
    Analytics::GetEvent<Event>().Open(request.isFinalClaim ? Event::TabGroup::active : Event::TabGroup::available,
                                      source, request.id, window.GetPassId());
}

void WinMgr::ShowTreasurePassOffer(const std::string& passId) {
    const auto dock = TagQuery::First(TagEnum::crown_dock);
    dock ? ShowCrownPassWin(*dock, {.id = passId}) : TellOfMissingPasses();
}

// --- tabs

void CrownPassTabSlotController::InitTitle(const std::string& title) {
    Object().SetActive(true);
    // One template serves as heading and as tab, so each of the two methods switches on its own
    // part and switches off the other's.
    m_saleSlot->SetActive(false);
    m_title->Object().SetActive(true);
    m_title->SetText(title);
}

void CrownPassTabSlotController::InitTabSlot(const std::string& title, const std::string& slotSprite, bool isSelected,
                                             std::function<void()> select) {
    Object().SetActive(true);
    m_saleSlot->SetActive(true);
    m_title->Object().SetActive(false);
    m_selected->SetActive(isSelected);
    // The title comes from the server, so it is escaped to keep its characters from being read as
    // markup. Headings are the game's own texts and go in as they are.
    m_saleTitle->SetText(UIMarkup::Escape(title));
    Extensions::SetUISpriteNameUsingXmlId(m_sprite, slotSprite);
    Util::SetOnClick(m_saleSlot, engine::Callback<>(std::move(select)));
}

void CrownPassWinController::AddHeading(const char* textId) {
    Util::AddCopy(*m_tabSlot, *m_tabGrid).InitTitle(MiscMessageMgr::GetWithLoc(textId));
}

void CrownPassWinController::AddTab(const std::string& id, const std::string& title, const std::string& slotSprite) {
    CrownPassTabSlotController& tab = Util::AddCopy(*m_tabSlot, *m_tabGrid);
    tab.Object().SetName("pass_" + id);
    // The id is captured by value, because the parameter refers to a string inside an offer or
    // pass that may be gone when the tab is tapped.
    tab.InitTabSlot(title, slotSprite, id == m_selectedId, [this, id] {
        // Tapping the selected tab neither rebuilds the window nor counts as a view.
        if (id == m_selectedId) return;
        DBG::AddEventHistory("treasure_pass_" + id + "_do_click");
        ActivateSlot(id);
        using Event = TreasurePassWinEvent;
        Analytics::GetEvent<Event>().View(GetPass() ? Event::TabGroup::active : Event::TabGroup::available, id,
                                          GetPassId());
    });
}

void CrownPassWinController::CreateTabSlots() {
    Util::DestroyChildren(*m_tabGrid, true);
    const auto offers = Util::GetPrioritizedListOfTreasurePassConfig();
    // A heading appears only above a group that has entries. An owned pass doesn't show up in the
    // first group as well, since the list of offers leaves it out.
    if (!offers.empty()) AddHeading("treasure_pass_category_available");
    for (const TreasurePassEventConfig* offer : offers) AddTab(offer->id, offer->title, offer->slotSprite);
    const auto passes = Main::pm()->sm.GetPrioritizedListOfDailyLoginBonus();
    if (!passes.empty()) AddHeading("treasure_pass_category_active");
    for (const DailyLoginBonusData* pass : passes) AddTab(pass->id, pass->title, pass->slotSprite);
}

// --- the selection

CrownPassWinController::OfferPtr CrownPassWinController::GetOffer() const {
    // An owned pass hides an offer of the same id. That is how the view turns from offer to pass
    // after a purchase while the selection stays the same.
    const auto* offer = GetPass() ? nullptr : Main::gameConfig().treasurePassEventConfigs.Find(m_selectedId);
    return offer ? *offer : nullptr;
}

const DailyLoginBonusData* CrownPassWinController::GetPass() const {
    // Update reaches this each second, even at times when there is no player model.
    if (!Main::pm()) return nullptr;
    const auto* pass = Main::pm()->sm.GetDailyLoginBonuses().Find(m_selectedId);
    return pass ? pass->get() : nullptr;
}

std::string CrownPassWinController::GetPassId() const {
    if (const DailyLoginBonusData* pass = GetPass()) return pass->passId;
    const OfferPtr offer = GetOffer();
    return offer ? offer->passId : std::string();
}

// Offers come before the player's own passes.
void CrownPassWinController::ChooseSelection() {
    // A selection that still exists is kept, so a refresh doesn't throw the player back to the
    // first tab. An empty id, or one whose offer has ended, gets replaced; if there is nothing to
    // choose, it stays as it was.
    if (GetPass() || GetOffer()) return;
    if (const TreasurePassEventConfig* offer = Util::GetHighestPriorityTreasurePassConfig())
        m_selectedId = offer->id;
    else if (const DailyLoginBonusData* pass = Main::pm()->sm.GetHighestPriorityDailyLoginBonus())
        m_selectedId = pass->id;
}

void CrownPassWinController::Init() {
    WindowController::Init();
    m_infoLabel->SetText(ClaimTimeText("treasure_pass_info"));
    m_buyButton->SetOnClick(engine::Bind<&CrownPassWinController::OnBuyButtonClick>(this));
    m_okButton->SetOnClick(engine::Bind<&CrownPassWinController::OnOkButtonClick>(this));
    Util::SetOnClick(m_infoButton,
                     engine::Callback<>([this] { m_infoPanel->SetActive(!m_infoPanel->IsActiveSelf()); }));
}

void CrownPassWinController::Show(EntityController& crownDock, const WinMgr::CrownPassRequest& request) {
    // The request is stored before Reinit, which works from these fields alone and can therefore
    // be repeated later without a request.
    m_crownDock = &crownDock;
    m_isFinalClaim = request.isFinalClaim;
    m_selectedId = request.id;
    Reinit();
}

void CrownPassWinController::Reinit() {
    constexpr float WIDTH = 920, WIDTH_WITHOUT_TABS = 674;
    // A sync calls this on a window that is loaded but perhaps not open. Nothing is lost by
    // leaving then, as Show runs it again.
    if (!IsShown()) return;
    ChooseSelection();
    // Taking leave needs an owned pass. If the selection has ended up on an offer or on nothing,
    // the window falls back to its normal form with tabs and close button.
    m_isFinalClaim = m_isFinalClaim && GetPass();
    m_tabContainer->SetActive(!m_isFinalClaim);
    m_window->SetWidth(m_isFinalClaim ? WIDTH_WITHOUT_TABS : WIDTH);
    Util::SetActive(closeButton.Get(), !m_isFinalClaim);
    ActivateSlot(m_selectedId);
}

void CrownPassWinController::ActivateSlot(const std::string& id) {
    m_selectedId = id;
    // The number of passes is noted for Update, which takes a higher count as the sign that a new
    // one has arrived.
    m_numPasses = Main::pm()->sm.GetDailyLoginBonuses().Count();
    // Comes after the new id is set, since the tabs compare themselves with it to show which is
    // selected.
    CreateTabSlots();
    const DailyLoginBonusData* pass = GetPass();
    const OfferPtr offer = GetOffer();
    // At most one of the two pointers is set, so the panels exclude each other; if both are null,
    // both stay hidden.
    m_activeShipWin->SetActive(pass != nullptr);
    m_purchaseWin->SetActive(offer != nullptr);
    m_infoButton->SetActive(!m_isFinalClaim);
    m_infoPanel->SetActive(false);
    if (pass) ShowPass(*pass);
    if (offer) ShowOffer(*offer);
}

void CrownPassWinController::Update(float) {
    // The price is asked for on each frame until there is one, ahead of the limit below, which
    // holds the remaining work to about once a second.
    if (!m_hasPrice) UpdatePrice();
    if (Main::getTime() < m_nextUpdate) return;
    m_nextUpdate = Main::getTime() + 1;
    // A pass may have come while its offer was shown.
    if (Main::pm() && Main::pm()->sm.GetDailyLoginBonuses().Count() > m_numPasses) Reinit();
    if (const DailyLoginBonusData* pass = GetPass()) UpdateCaptainsLog(*pass);
    // Cutting the time to whole seconds and then taking off the start of its day leaves the time
    // since midnight UTC, which splits into hours, minutes and seconds.
    const auto now = std::chrono::floor<std::chrono::seconds>(Main::GetUnwarpedDateTime());
    const std::chrono::hh_mm_ss time(now - std::chrono::floor<std::chrono::days>(now));
    m_utcLabel->SetText(MiscMessageMgr::GetWithLoc(
        "treasure_pass_current_utc",
        fmt::format("{:02}:{:02}:{:02}", time.hours().count(), time.minutes().count(), time.seconds().count())));
    // A pass that is bought late in the day begins with a shipment that won't wait for long.
    const std::chrono::seconds left = std::chrono::days(1) - time.to_duration();
    // At 22:15:00 there are 1 hour 45 minutes left, so the text counts down from 6300 seconds. At
    // 20:00:00 there are 4 hours left and the general arrival text stays. Exactly 3 hours already
    // counts down.
    m_arriveLabel->SetText(left <= std::chrono::hours(3)
                               ? MiscMessageMgr::GetWithLoc("treasure_pass_ship_leaves",
                                                            UIMarkup::GetTimeString(static_cast<double>(left.count())))
                               : ClaimTimeText("treasure_pass_shipments_arrive"));
}

// --- an offer

void CrownPassWinController::ShowOffer(const TreasurePassEventConfig& offer) {
    SetTitle(UIMarkup::Escape(offer.title));
    m_instantPanel->SetActive(!offer.initialRewards.empty());
    ShowShipment(*m_instantGrid, *m_itemSlot, offer.initialRewards);
    m_instantStay->SetText(DescribeStays(offer.initialRewards));
    m_dailyLabel->SetText(MiscMessageMgr::GetWithLoc("treasure_pass_daily_shipments", offer.numDays));
    ShowShipment(*m_dailyGrid, *m_itemSlot, offer.dailyRewards);
    m_dailyStay->SetText(DescribeStays(offer.dailyRewards));
    m_notices->Show(RegionNoticesController::Seller::Pass);
    m_chargeUp->HideChargeUp();
    m_buyLabel->SetText(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    // The button stays off and its label asks for patience until UpdatePrice succeeds. Clearing
    // m_hasPrice below is what makes Update start asking, and it also discards the price of the
    // offer shown before.
    Util::EnableButton(m_buyButton, false);
    if (!PurchaseMgr::CanCurrentlyPurchase()) Analytics::GetEvent<PaymentEvent>(this).Step("saw_please_wait");
    m_hasPrice = false;
    // Only the first look at an offer goes further: it is recorded as seen, and the dock then
    // brings its notifications up to date.
    if (Main::pm()->HasSeenTreasurePassId(offer.id)) return;
    Main::pm()->AddTreasurePassIdSeen(offer.id);
    if (m_crownDock) m_crownDock->UpdateOffScreenNotifications();
}

void CrownPassWinController::UpdatePrice() {
    constexpr int32_t CENTS_OF_WHAT_CANT_BE_BOUGHT = 499;
    const OfferPtr offer = GetOffer();
    if (!offer) return;
    const bool isSold = offer->GetStoreId() >= 0;
    const auto price =
        CashPurchase::GetPrice(offer->GetStoreId(), isSold ? offer->purchaseCost : CENTS_OF_WHAT_CANT_BE_BOUGHT);
    // Without a price the flag stays false and the next frame tries again, so a slow store only
    // delays the button.
    if (!price) return;
    m_hasPrice = true;
    m_buyLabel->SetText(*price);
    // An offer without a store id adds nothing to the charge-up, whatever cost its record names.
    m_chargeUp->UpdateUI(isSold ? offer->purchaseCost : 0);
    Util::EnableButton(m_buyButton, true);
}

// The callback keeps the offer that was tapped, as the selection may change before the purchase completes.
void CrownPassWinController::OnBuyButtonClick() {
    const OfferPtr offer = GetOffer();
    // A tap counts only with an offer selected, a purchase allowed to begin and a price on
    // display. These checks precede the reports, so a refused tap isn't recorded as a click.
    if (!offer || !CashPurchase::CanBegin(ToText(TagEnum::purchased_crown_pass_always_on)) || !m_hasPrice) return;
    Analytics::GetEvent<PopupEvent>(this).Click("buy");
    Analytics::GetEvent<TreasurePassWinEvent>().Purchase(TreasurePassWinEvent::TabGroup::available, offer->id,
                                                         offer->passId);
    Analytics::GetEvent<PaymentEvent>().ProductStep("treasure_pass", "click_package");
    CashPurchase::Begin({.storeId = offer->GetStoreId(),
                         .funnelObject = ToText(TagEnum::purchased_crown_pass_always_on),
                         .token = offer->GetToken(),
                         .onSuccess = [offer](const StorePurchase& bought) { HandlePurchaseSuccess(*offer, bought); }});
}

// The server has paid out the pass; here its crowns only count as bought ones. The player may be in a battle by now.
void CrownPassWinController::HandlePurchaseSuccess(const TreasurePassEventConfig& offer, const StorePurchase& bought) {
    constexpr double CENTS = 100;
    PlayerModel& player = *Main::pm();
    // Windows are closed only at a peaceful home, so a purchase that completes elsewhere doesn't
    // disturb what the player is doing.
    if (Main::IsAtPeacefulHome()) WinMgr::CloseUIs();
    const SaleItem* item = Util::GetCrownsSaleItem(offer.initialRewards);
    // A pass may hold no crowns among its initial rewards. The item is then null, the count is 0,
    // and the whole block on bought crowns below is skipped.
    const int32_t crowns = item ? item->amount : 0, wallet = player.GetTotalStat(TagEnum::GEMS);
    // A resumed purchase is left out of the charge-up sales, though its revenue is still reported.
    if (!bought.isResumed) PromoConfig::IncrementAllChargeUpSales(offer.purchaseCost);
    CashPurchase::ReportRevenue(
        bought,
        {.total = offer.purchaseCost / CENTS, .crownsPurchased = crowns, .sale = offer.id, .package = offer.passId});
    if (crowns > 0) {
        Analytics::EarnEvent({.action = "buy",
                              .category = "purchase",
                              .currency = TagEnum::GEMS,
                              .objectName = offer.id,
                              .paid_amount = crowns,
                              .quantity = 0,
                              .wallet_size = wallet,
                              .cap = wallet});
        player.SimAdd(TagEnum::PAID_GEMS, crowns);
        player.SimAdd(TagEnum::PAID_JP_GEMS, crowns);
        player.UpdateConditional(ConditionalID::BuyCrowns, crowns, {}, true);
    }
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("purchase_successful"));

    const auto dock = TagQuery::First(TagEnum::crown_dock);
    // Buying a pass shows that the player needs no introduction to it. Each stat is raised only
    // while it is below 1, so later purchases leave both alone and don't touch the dock.
    if (player.GetTotalStat(TagEnum::STAT_FTUE_TREASURE_PASS_UPDATE) < 1) {
        if (player.GetTotalStat(TagEnum::STAT_FTUE_CROWN_PASS_INTRO) < 1)
            player.SimAdd(TagEnum::STAT_FTUE_CROWN_PASS_INTRO, 1);
        player.SimAdd(TagEnum::STAT_FTUE_TREASURE_PASS_UPDATE, 1);
        if (dock) dock->DisableFTUE();
    }
    // Saved once the stats above are changed, so that they are kept even if the request below gets
    // no answer.
    Main::SavePlayerModel();
    if (player.GetTotalStat(TagEnum::STAT_FTUE_CROWN_PASS_PURCHASE) < 1) RailsMgr::GoOrQueue("CrownPass_FirstPurchase");
    // The reply is used here only to tell failure: null shows an error message in the error
    // colour, and other data is ignored by this callback.
    ServerHVMREST::GetTreasurePassInfo([](const JsonValue& data) {
        if (data.IsNull())
            GlobalMessage::Add(std::string(UIMarkup::errorColor) + MiscMessageMgr::GetWithLoc("crown_pass_error"));
    });
}

// --- a pass that the player owns

void CrownPassWinController::ShowPass(const DailyLoginBonusData& pass) {
    constexpr int32_t MANY = 2;
    SetTitle(UIMarkup::Escape(pass.title));
    m_futurePanel->SetActive(!m_isFinalClaim);
    m_okButton->Object().SetActive(m_isFinalClaim);
    m_completeLabel->Object().SetActive(m_isFinalClaim);
    // The plural text begins at 2, so both 0 and 1 take the other one.
    m_futureLabel->SetText(MiscMessageMgr::GetWithLoc(
        pass.numDaysLeft >= MANY ? "treasure_pass_future_shipments" : "treasure_pass_future_shipment",
        pass.numDaysLeft));
    ShowShipment(*m_futureGrid, *m_itemSlot, pass.dailyRewards);
    UpdateCaptainsLog(pass);
    // The scroll position is reset here and not in UpdateCaptainsLog, which runs each second and
    // would keep pulling the player back to the start.
    m_logScroll->ResetPosition();
}

void CrownPassWinController::UpdateCaptainsLog(const DailyLoginBonusData& pass) {
    const size_t days = pass.claimedDays.size();
    // Rows are rebuilt only when the number of days differs; otherwise they are reused and just
    // their texts change. The loop below finds rows by index, so the old ones must be gone from
    // the grid by then.
    if (m_logGrid->Children().size() != days) {
        Util::DestroyChildren(*m_logGrid, true);
        for (size_t day = 0; day < days; ++day) Util::AddCopy(*m_logSlot, *m_logGrid).Object().SetActive(true);
    }
    for (size_t day = 0; day < days; ++day)
        m_logGrid->Children()[day]->GetComponent<CaptainLogSlotController>()->Init(pass, static_cast<int32_t>(day));
}

void CaptainLogSlotController::Init(const DailyLoginBonusData& pass, int32_t claimDay) {
    Object().SetName("day_" + std::to_string(claimDay + 1));
    m_day->SetText(MiscMessageMgr::GetWithLoc("treasure_pass_day", claimDay + 1));
    // Negative for days gone by, 0 for the current one. With 30 days and 28 left the current index
    // is 2, so row 1 gives -1 and row 4 gives 2.
    const int32_t daysAhead = claimDay - pass.GetCurrentDay();
    const double left =
        Main::ConvertToUnixEpochMilliSeconds(pass.nextClaimTime) + daysAhead * SECONDS_PER_DAY - Main::getTime();
    // Only days gone by read their claim flag. The current day and later ones are described by the
    // time that is left.
    if (daysAhead < 0) {
        const bool isClaimed = pass.claimedDays[static_cast<size_t>(claimDay)];
        m_outcome->SetText(MiscMessageMgr::GetWithLoc(isClaimed ? "treasure_pass_claimed" : "treasure_pass_missed"));
    } else if (left <= 0) {
        m_outcome->SetText(MiscMessageMgr::GetWithLoc("treasure_pass_available"));
    } else {
        m_outcome->SetText(MiscMessageMgr::GetWithLoc(
            left <= SECONDS_PER_DAY ? "treasure_pass_soon" : "treasure_pass_later", UIMarkup::GetTimeString(left)));
    }
}

void CrownPassWinController::Close() {
    DBG::AddEventHistory(m_isFinalClaim ? "treasure_pass_window_back_button_ok"
                                        : "treasure_pass_window_back_button_close");
    // Closing by the back button must dismiss the finished pass just as the OK button does, or it
    // would remain to be shown again.
    if (m_isFinalClaim) return OnOkButtonClick();
    WindowController::Close();
    Analytics::GetEvent<TreasurePassWinEvent>().Close();
}

// Goes on to the next finished pass, and after the last one to the remaining passes.
void CrownPassWinController::OnOkButtonClick() {
    // Reads the flag and clears it in one step, so a second tap does nothing and the pass is
    // dismissed once.
    if (!std::exchange(m_isFinalClaim, false)) return;
    // Reported before the pass is cleared, because GetPassId looks it up by the selected id.
    Analytics::GetEvent<TreasurePassWinEvent>().Click(TreasurePassWinEvent::TabGroup::active, m_selectedId,
                                                      GetPassId());
    ServerModel& passes = Main::pm()->sm;
    passes.ClearDailyLoginBonus(m_selectedId);
    Main::player()->Sync(Main::player()->id(), false);  // the server tells of an end until it was shown
    // Calls the base method, as the class's own Close would also report an ordinary closing.
    WindowController::Close();
    // Asked after the clearing, so that the pass just dismissed isn't the answer. With no further
    // finished pass the id is empty, and the reopened window chooses for itself; with no pass or
    // offer at all it stays closed.
    const auto next = passes.GetNextFinishedDailyLoginBonus();
    if (m_crownDock && (next || HasAnyTreasurePass()))
        WinMgr::ShowCrownPassWin(
            *m_crownDock,
            {.fromFinalClaimWin = true, .id = next.value_or(std::string()), .isFinalClaim = next.has_value()});
}

REGISTER_WINDOW(CrownPassWinController);

}  // namespace game
