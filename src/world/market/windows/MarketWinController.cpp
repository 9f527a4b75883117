/*
 * Fills and runs the market window. Init builds one card per configured item once, and from then
 * on cards are switched on and off rather than made anew; until it is done, OnEnable, FixedUpdate
 * and ShowSlots leave early. SetCategory only records the choice, so ShowSlots has to follow
 * before the cards match it. Without a town hall, OnEnable takes the path through ShowTownhall,
 * which swaps tabs and grid for a single card. That card and those of the grid share one
 * purchaser.
 */
#include "world/market/windows/MarketWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "app/saving/MainSaving.h"
#include "battle/session/BattleMatchmaker.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "config/settings/VideoSettings.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/UtilPlatform.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Widget.h"
#include "liveops/store/AdMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/windows/WinMgrMarket.h"

namespace game {

namespace {

// Treaties and the house that the citizens' button leads to have cards, but no tab.
bool HasTab(std::string_view category) {
    // "army" finds its row in TABS and gets a stat, while "treaty" matches no row and yields
    // NULL_TAG.
    return MarketWinController::ConvertUIStringToStat(category) != TagEnum::NULL_TAG;
}

// The tab that was open last, if the market still sells something there.
std::string FirstCategory(const PlayerModel& player) {
    const std::string last = player.GetCurrentStoreTab();
    const auto isOfLast = [&last](const auto& item) { return item->category == last; };
    // With "treaty" as the last category, HasTab fails and economy is chosen. Only the configured
    // category of the items counts here; age and offers are weighed later, in ShouldShow.
    return HasTab(last) && std::ranges::any_of(Main::gameConfig().marketItems, isOfLast) ? last
                                                                                         : MarketWinController::ECONOMY;
}

// Uses the player model unchecked, so OnEnable and FixedUpdate test Main::pm() before they reach
// UpdateResources.
void SetTotal(engine::Label& label, TagEnum resource) {
    label.SetText(NumericFormatter::ToDelimitedString(Main::pm()->GetTotalStat(resource)));
}

}  // namespace

void MarketWinController::Init() {
    WindowController::Init();
    SetInitializing();
    // The template is not in m_slotControllers, so ShowSlots would never hide it; it has to be
    // switched off here.
    marketSlot->Object().SetActive(false);
    noItemsLabel->SetText(MiscMessageMgr::GetWithLoc("market_no_wonders_remaining"));
    InitTabs();
    Util::SetOnClick(backButton, engine::Callback<>(this, [this] {
                         ShowSlots(false);
                         DBG::AddEventHistory("market_win_back_click");
                     }));
    InitOffers();
    MakeSlots();
    marketSlotContainer->sorting = engine::Arrangement::Sorting::Custom;
    marketSlotContainer->onCustomSort = &MarketWinController::CompareSlots;
    SetInitialized();
}

void MarketWinController::MakeSlots() {
    for (const auto& item : Main::gameConfig().marketItems) {
        // An item that is disabled at this moment gets no card for the life of the window, because
        // cards are made only here.
        if (GlobalVars::IsTagFunctionalityDisabled(item->tag)) continue;
        // The size before the append is the card's position, so skipped items leave no gap: if the
        // second of three items is disabled, the third gets order 1.
        const int order = static_cast<int>(m_slotControllers.size());
        m_slotControllers.emplace_back(&marketSlot->AddCopy(m_itemPurchaser, item, order));
    }
}

// Available items come first; among wonders, those that aren't built yet.
int MarketWinController::CompareSlots(const engine::SceneObject& a, const engine::SceneObject& b) {
    const auto *first = a.GetComponent<MarketSlotController>(), *second = b.GetComponent<MarketSlotController>();
    // Objects without a card count as equal, since there is nothing to compare them by.
    if (!first || !second) return 0;
    if (first->IsEnabled() != second->IsEnabled()) return first->IsEnabled() ? -1 : 1;
    if (first->IsExistingWonderSlot() != second->IsExistingWonderSlot()) return first->IsExistingWonderSlot() ? 1 : -1;
    // A negative result puts the first card ahead: orders 2 and 5 give -3. Orders are unique, so
    // two different cards never tie here.
    return first->order - second->order;
}

void MarketWinController::OnEnable() {
    WindowController::OnEnable();
    if (!IsInitialized() || !Main::pm()) return;
    if (TagQuery::FirstOfKind(TagEnum::town_hall)) {
        // A category chosen during an earlier opening is kept; the saved tab is consulted only
        // while none is set.
        if (m_category.empty()) SetCategory(FirstCategory(*Main::pm()));
        for (const auto& slot : m_slotControllers)
            if (slot && slot->IsTreasurePass()) slot->InitTreasurePass();
        ShowSlots(true);
        if (m_category == TREASURE) Analytics::GetEvent<PaymentEvent>().EnterFunnel("market", "view_treasure_tab");
    } else {
        ShowTownhall();
    }
    // Besides showing the sale, this sets whether its time label is active, which UpdateTime reads
    // to notice that the sale has ended.
    CheckForCrownSale();
    UpdateResources();
}

// Totals are polled rather than pushed, so spending or earning while the market is open shows up
// without anyone telling the window.
void MarketWinController::FixedUpdate() {
    if (!IsInitialized() || !Main::pm()) return;
    UpdateResources();
    UpdateTime();
}

void MarketWinController::SetCategory(std::string_view category) {
    // Compared before m_category is overwritten below, so a tap on the treasure tab while it is
    // already open does not enter the funnel again.
    if (category == TREASURE && m_category != TREASURE)
        Analytics::GetEvent<PaymentEvent>().EnterFunnel("market", "view_treasure_tab");
    m_category = category;
    if (!Main::pm()) return;
    // Categories without a tab are not saved, which leaves the last real tab in place for
    // ReturnToTabs.
    if (HasTab(category)) Main::pm()->SetStoreTab(category);
    const bool hasVip = GlobalVars::vipBonusEnabled && category == TREASURE &&
                        Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) > 0;
    vipContainer->Object().SetActive(hasVip);
    if (hasVip) vipContainer->Refresh();
}

// Gets back to the tab that was open before a detour such as treaties, because SetCategory did not
// save the detour. If nothing is configured there any more, FirstCategory falls back to economy.
// The cards change only with the next ShowSlots.
void MarketWinController::ReturnToTabs() {
    if (Main::pm() && !HasTab(m_category)) SetCategory(FirstCategory(*Main::pm()));
}

// Needs a player model, which ShowSlots has checked. The tests that hold for every card come
// first: market flag, category and age. Then the special kinds answer for themselves, and whatever
// is left is shown.
bool MarketWinController::ShouldShow(const MarketSlotController& slot) const {
    const PlayerModel& player = *Main::pm();
    const int age = player.GetAge();
    if (!slot.showInMarket || slot.GetCategory() != m_category || slot.GetMinimumAgeReq() > age) return false;
    if (slot.IsTreaty() && age < BattleMatchmaker::FIRST_AGE) return false;
    if (slot.IsOfferWall()) return IsOfferWallEnabled();
    if (slot.IsWatchVideo()) return IsDailyVideoRewardsEnabled();
    switch (slot.GetEntityType()) {
        case TagEnum::purchased_estate:
            // One estate is the limit: the card goes away as soon as the stat reaches 1.
            return player.GetTotalStat(TagEnum::STAT_ESTATE_PURCHASED) < 1;
        case TagEnum::purchased_digital_house:  // not while both earlier packs are on offer
            // With both earlier packs on offer the house stays hidden. Once either of them is
            // gone, it falls through and is judged by ShouldShowStarterPack with its own tag, like
            // the other two.
            if (Util::ShouldShowStarterPack(TagEnum::purchased_crowns_starter) &&
                Util::ShouldShowStarterPack(TagEnum::purchased_atomic_house))
                return false;
            [[fallthrough]];
        case TagEnum::purchased_crowns_starter:
        case TagEnum::purchased_atomic_house:
            return Util::ShouldShowStarterPack(slot.GetEntityType());
        default:
            return true;
    }
}

// Applies m_category to the cards and everything around them. With show false the cards keep their
// state and only their container is hidden.
void MarketWinController::ShowSlots(bool show) {
    if (!IsInitialized() || !Main::pm()) return;
    int count = 0;
    for (const auto& slot : m_slotControllers) {
        if (!show || !slot) continue;
        slot->ResetFlipCard();
        const bool isShown = ShouldShow(*slot);
        // Read before SetActive changes it. A card that was already on does not appear anew and so
        // needs the explicit UpdateUI, while one that just came on would otherwise be refreshed
        // twice.
        const bool wasShown = slot->Object().IsActive();
        slot->Object().SetActive(isShown);  // it refreshes itself when it appears
        if (isShown && wasShown) slot->UpdateUI();
        // Counted after the refresh, so a card that is off by then is left out.
        if (isShown && slot->Object().IsActiveSelf()) ++count;
    }
    marketSlotContainer->Object().SetActive(show);
    // This and the town hall card being switched off below undo what ShowTownhall did, for the
    // time after the town hall has been built.
    categoriesWin->SetActive(true);
    backButton->SetActive(show);
    m_townhallSlot->Object().SetActive(false);
    SetSelectedSprite();
    // Opening a category marks its news as seen. It has to happen before UpdateNotifPanels, which
    // reads the same flags to decide on the badges.
    if (show) Main::pm()->DisableStoreNotification(ConvertUIStringToStat(m_category));
    // Laid out only after the cards were switched, so that the grid arranges the new selection.
    marketSlotContainer->Reposition();
    dragWin->ResetPosition();
    UpdateNotifPanels();
    noItemsLabel->Object().SetActive(m_category == WONDERS && count < 1);
    ShowCountryNotices();
}

// Updates the cards that are on without choosing them again; that takes ShowSlots. Their order may
// still change, since being enabled or already built feeds CompareSlots, hence the new layout at
// the end.
void MarketWinController::RefreshSlots() {
    vipContainer->Refresh();
    for (const auto& slot : m_slotControllers)
        if (slot && slot->Object().IsActive()) slot->UpdateUI();
    if (m_townhallSlot->Object().IsActive()) m_townhallSlot->UpdateUI();
    marketSlotContainer->repositionNow = true;
}

void MarketWinController::RefreshImages() {
    for (const auto& slot : m_slotControllers)
        if (slot) slot->RefreshImage();
}

// Hides the tabs too, so no tap can lead to the other categories. The card is set up again at each
// call and before it is activated.
void MarketWinController::ShowTownhall() {
    categoriesWin->SetActive(false);
    backButton->SetActive(false);
    marketSlotContainer->Object().SetActive(false);
    noItemsLabel->Object().SetActive(false);
    m_townhallSlot->init(m_itemPurchaser, Tag::GetStringFromTag(TagEnum::town_hall), "initial");
    m_townhallSlot->Object().SetActive(true);
    m_townhallSlot->UpdateUI();
    dragWin->ResetPosition();
}

void MarketWinController::UpdateResources() {
    SetTotal(*goldLabel, TagEnum::GOLD);
    SetTotal(*foodLabel, TagEnum::FOOD);
    SetTotal(*gemLabel, TagEnum::GEMS);
    const bool hasOil = Util::ShouldShowOil(true);
    oilContainer->SetActive(hasOil);
    if (hasOil) SetTotal(*oilLabel, TagEnum::OIL);
    // With 3 citizens free out of 10 housed this reads "3/10", led by the bonus colour while a
    // villa is active.
    citizenLabel->SetText((Util::HasActiveVilla() ? std::string(UIMarkup::bonusColor) : std::string()) +
                          std::to_string(CitizenManager::GetNumCitizensAvailable()) + "/" +
                          std::to_string(CitizenManager::GetNumHousedCitizens()));
}

void MarketWinController::Close() {
    DBG::AddEventHistory("market_win_close_click");
    SharedOnCloseEvent();
}

// The way out for both the close button and the VIP panel, so that either leaves the same state
// behind.
void MarketWinController::SharedOnCloseEvent() {
    ShowSlots(false);
    WinMgr::HideMarket();
    // The empty destination differs from crowns and treasure, so closing from either of them
    // counts as leaving the packages.
    CloseEventCheck({});
    Main::SavePlayerState();
}

// Must run before SetCategory, as m_category still has to name the category being left. Going from
// treasure to army records the step; tapping treasure while in treasure does not.
void MarketWinController::CloseEventCheck(std::string_view destination) const {
    if (m_category != destination && (m_category == CROWNS || m_category == TREASURE))
        Analytics::GetEvent<PaymentEvent>().Step("close_packages");
}

// A purchase under way in the shared purchaser is enough, and so is a claim by a single card.
bool MarketWinController::IsInUse() const {
    return m_itemPurchaser.ItemToPurchase() ||
           std::ranges::any_of(m_slotControllers, [](const auto& slot) { return slot && slot->IsClaiming(); });
}

void MarketWinController::CancelInventoryClaim() {
    for (const auto& slot : m_slotControllers)
        if (slot) slot->CancelInventoryClaim();
}

void MarketWinController::ResetFlippedCards() {
    for (const auto& slot : m_slotControllers)
        if (slot) slot->ResetFlipCard();
}

bool MarketWinController::IsOfferWallEnabled() {
    // Static, so it can be asked before a player is loaded; the model is tested ahead of GetAge
    // for that reason.
    return AdMgr::IsServiceEnabled() && GlobalVars::offerWallEnabled && !ScalabilityMgr::IsLowEndDevice() &&
           Main::pm() && Main::pm()->GetAge() >= GlobalVars::offerWallStartAge && !Util::IsIOS8();
}

bool MarketWinController::IsDailyVideoRewardsEnabled() {
    return GlobalVars::EnableVideoRewardsDaily && AdMgr::VideosEnabled();
}

REGISTER_WINDOW(MarketWinController);

}  // namespace game
