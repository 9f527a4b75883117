/*
 * Runs the market window, which offers market items by category. Init makes the slots once from
 * the game config, and later calls only show, hide, refresh or sort them. A tab click and the
 * first opening both pass through SetCategory and then ShowSlots, in that order, because ShowSlots
 * picks its slots by m_category. Without a town hall the window offers the town hall alone and
 * hides the categories. Notification counts come from what the slots or the config say can be
 * built, while the player model remembers which tabs still have news.
 */
#include "ui/MarketWinController.h"

#include "app/Main.h"
#include "app/ScalabilityMgr.h"
#include "config/GlobalVars.h"
#include "config/Tag.h"
#include "config/TagQuery.h"
#include "content/GameConfig.h"
#include "content/MiscMessageMgr.h"
#include "core/DBG.h"
#include "core/NumericFormatter.h"
#include "core/UtilPlatform.h"
#include "engine/Pending.h"
#include "engine/ui/Widget.h"
#include "player/PlayerModel.h"
#include "services/Analytics.h"
#include "ui/UIMarkup.h"
#include "ui/UtilWidgets.h"
#include "ui/WinMgrMarket.h"
#include "world/CitizenManager.h"
#include "world/EntityController.h"
#include "world/MarketItemConfig.h"
#include "world/UtilInventoryBuildings.h"
#include "world/UtilWorldQueries.h"

namespace game {

// clang-format off
const std::array<MarketWinController::Tab, 5> MarketWinController::TABS{{
    {ECONOMY, "store_category_economy", "market_win_eco_click", TagEnum::STAT_UI_TAB_ECONOMY, &MarketWinController::economyButton},
    {DEFENSES, "store_category_defense", "market_win_defenses_click", TagEnum::STAT_UI_TAB_DEFENSES, &MarketWinController::defensesButton},
    {ARMY, "store_category_army", "market_win_army_click", TagEnum::STAT_UI_TAB_ARMY, &MarketWinController::armyButton},
    {WONDERS, "store_category_wonders", "market_win_wonder_click", TagEnum::STAT_UI_TAB_WONDERS, &MarketWinController::wonderButton},
    {TREASURE, "store_category_treasure", "market_win_treasure_click", TagEnum::STAT_UI_TAB_TREASURE, &MarketWinController::treasureButton},
}};
// clang-format on

namespace {

// Treaties stay hidden below this age even if their own minimum age is lower.
constexpr int TREATIES_FROM_AGE = 3;

// Gives null if either the object or its Label is missing, so callers test the result before they
// write a text.
engine::Label* LabelBelow(const engine::SceneObject& object, const char* name) {
    const engine::SceneObject* found = object.FindDescendant(name);
    return found ? found->GetComponent<engine::Label>() : nullptr;
}

// Where the player was last. A new one begins with houses and farms: treasures come with the second age.
std::string FirstCategory(const PlayerModel& player) {
    const std::string last = player.GetCurrentStoreTab();
    // A player of age 1 whose last tab was the treasures gets economy instead; from age 2 on the
    // treasure tab opens again.
    const bool isOpen = last != MarketWinController::TREASURE || player.GetAge() > 1;
    // The list of bonuses keeps its tab in the same place.
    using Market = MarketWinController;
    // A stored tab that is none of these five falls back to economy. Taken over as it is, it would
    // match no tab button.
    const std::array categories{Market::ECONOMY, Market::DEFENSES, Market::ARMY, Market::WONDERS, Market::TREASURE};
    const bool isKnown = std::find(categories.begin(), categories.end(), last) != categories.end();
    return isOpen && isKnown ? last : MarketWinController::ECONOMY;
}

// Needs a player model, as it reads the total without a test. OnEnable and FixedUpdate return
// early while there is none.
void SetTotal(engine::Label& label, TagEnum resource) {
    label.SetText(NumericFormatter::ToDelimitedString(Main::pm()->GetTotalStat(resource)));
}

}  // namespace

// NULL_TAG means that no tab carries this category. GetNotifPanelTotal relies on that to pass over
// such items.
TagEnum MarketWinController::ConvertUIStringToStat(std::string_view category) {
    for (const Tab& tab : TABS)
        if (tab.category == category) return tab.newsStat;
    return TagEnum::NULL_TAG;
}

// SetInitialized has to come last: until then OnEnable, FixedUpdate and ShowSlots return at once,
// so none of them meets half the slots.
void MarketWinController::Init() {
    WindowController::Init();
    SetInitializing();
    // This slot is only the pattern that MakeSlots copies, so it must not appear as a card itself.
    marketSlot->Object().SetActive(false);
    noItemsLabel->SetText(MiscMessageMgr::GetWithLoc("market_no_wonders_remaining"));
    InitTabs();
    InitOffers();
    MakeSlots();
    marketSlotContainer->sorting = engine::Arrangement::Sorting::Custom;
    marketSlotContainer->onCustomSort = &MarketWinController::CompareSlots;
    SetInitialized();
}

void MarketWinController::InitTabs() {
    for (const Tab& tab : TABS) {
        engine::SceneObject& button = *(this->*tab.button);
        if (engine::Label* caption = LabelBelow(button, "label"))
            caption->SetText(MiscMessageMgr::GetWithLoc(tab.caption));
        // Holding the tab by reference is fine because TABS lives as long as the program.
        // CloseEventCheck has to run before SetCategory, since it compares the destination with
        // the category that is being left.
        Util::SetOnClick(&button, engine::Callback<>(this, [this, &tab] {
            DBG::AddEventHistory(tab.history);
            CloseEventCheck(tab.category);
            SetCategory(tab.category);
            ShowSlots(true);
        }));
    }
}

void MarketWinController::MakeSlots() {
    for (const auto& item : Main::gameConfig().marketItems) {
        // An item that is switched off gets no slot at all, so nothing later has to filter it out.
        if (GlobalVars::IsTagFunctionalityDisabled(item->tag)) continue;
        engine::SceneObject* object = engine::AddChild(marketSlotContainer->Object(), marketSlot->Object());
        object->SetName(Tag::GetStringFromTag(item->tag));
        auto* slot = object->GetComponent<MarketSlotController>();
        slot->init(m_itemPurchaser, object->Name(), item->category);
        // The number is taken before the slot joins the list, so it equals the slot's index there.
        // Items passed over take no number: with the second of three switched off, the others get
        // 0 and 1.
        slot->order = static_cast<int>(m_slotControllers.size());
        slot->marketItemConfig = item;
        m_slotControllers.emplace_back(slot);
    }
}

// What can be bought comes first, and of wonders those that don't stand yet.
int MarketWinController::CompareSlots(const engine::SceneObject& a, const engine::SceneObject& b) {
    const auto *first = a.GetComponent<MarketSlotController>(), *second = b.GetComponent<MarketSlotController>();
    // Objects without a slot controller count as equal to everything.
    if (!first || !second) return 0;
    if (first->IsEnabled() != second->IsEnabled()) return first->IsEnabled() ? -1 : 1;
    if (first->IsExistingWonderSlot() != second->IsExistingWonderSlot()) return first->IsExistingWonderSlot() ? 1 : -1;
    // Slots alike in both respects keep the order of the config: 2 against 5 gives -3, which puts
    // the first one ahead.
    return first->order - second->order;
}

void MarketWinController::OnEnable() {
    WindowController::OnEnable();
    // The object can be enabled before Init has finished or before there is a player; then nothing
    // is shown yet.
    if (!IsInitialized() || !Main::pm()) return;
    if (TagQuery::FirstOfKind(TagEnum::town_hall)) {
        // The stored tab matters only while no category is set. Later openings stay with the
        // category the window already has.
        if (m_category.empty()) SetCategory(FirstCategory(*Main::pm()));
        ShowSlots(true);
        if (m_category == TREASURE) Analytics::PaymentEvent("view_treasure_tab");
    } else {
        ShowTownhall();
    }
    CheckForCrownSale();
    UpdateResources();
}

// The totals are read again on each fixed step, so a change shows up without anyone having to tell
// the window.
void MarketWinController::FixedUpdate() {
    if (!IsInitialized() || !Main::pm()) return;
    UpdateResources();
    UpdateTime();
}

// Changes the state and the VIP panel but not the slots; the callers here follow it with
// ShowSlots.
void MarketWinController::SetCategory(std::string_view category) {
    // Must stand before the assignment, as it needs the old category. A second click on the
    // treasure tab therefore reports nothing.
    if (category == TREASURE && m_category != TREASURE) Analytics::PaymentEvent("view_treasure_tab");
    m_category = category;
    // The category is kept even without a player; only storing it and the VIP panel need one.
    if (!Main::pm()) return;
    Main::pm()->SetStoreTab(category);
    const bool hasVip = GlobalVars::vipBonusEnabled && category == TREASURE &&
                        Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) > 0;
    vipContainer->SetActive(hasVip);
    if (hasVip) UpdateVIPLabels();
}

// The general conditions come first, and then the kinds of slot that have a rule of their own. It
// reads the player without a test, which ShowSlots makes before calling it.
bool MarketWinController::ShouldShow(const MarketSlotController& slot) const {
    const PlayerModel& player = *Main::pm();
    const int age = player.GetAge();
    if (!slot.showInMarket || slot.GetCategory() != m_category || slot.GetMinimumAgeReq() > age) return false;
    if (slot.IsTreaty() && age < TREATIES_FROM_AGE) return false;
    if (slot.IsOfferWall()) return IsOfferWallEnabled();
    if (slot.IsWatchVideo()) return IsDailyVideoRewardsEnabled();
    switch (slot.GetEntityType()) {
        case TagEnum::purchased_estate:
            // The estate is on offer until it has been bought once.
            return player.GetTotalStat(TagEnum::STAT_ESTATE_PURCHASED) < 1;
        case TagEnum::purchased_digital_house:  // one offer of a house less at a time
            // The digital house gives way only while both other packs are on offer. As soon as one
            // of them is gone, it falls through to the same starter pack test as they have, with
            // its own type.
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

// With show set to false the slots keep their own state, and only their container is hidden.
void MarketWinController::ShowSlots(bool show) {
    if (!IsInitialized() || !Main::pm()) return;
    int count = 0;
    for (const auto& slot : m_slotControllers) {
        if (!show || !slot) continue;
        slot->ResetFlipCard();
        const bool isShown = ShouldShow(*slot);
        // Has to be read before SetActive. A slot that was visible already doesn't appear anew, so
        // it needs the explicit UpdateUI below.
        const bool wasShown = slot->Object().IsActive();
        slot->Object().SetActive(isShown);  // it refreshes itself when it appears
        if (isShown && wasShown) slot->UpdateUI();
        if (isShown && slot->Object().IsActiveSelf()) ++count;
    }
    marketSlotContainer->Object().SetActive(show);
    // This and the next line undo what ShowTownhall did, for the time when the town hall has been
    // built.
    categoriesWin->SetActive(true);
    m_townhallSlot->Object().SetActive(false);
    SetSelectedSprite();
    // Opening a category counts as having seen its news. This comes before UpdateNotifPanels so
    // that the panel on the open tab goes away in the same pass.
    if (show) Main::pm()->DisableStoreNotification(ConvertUIStringToStat(m_category));
    marketSlotContainer->Reposition();
    dragWin->ResetPosition();
    UpdateNotifPanels();
    // Only the wonders have a text for an empty list; other categories simply stay empty.
    noItemsLabel->Object().SetActive(m_category == WONDERS && count < 1);
    ShowCountryNotices();
}

// Refreshes what is visible without deciding again which slots belong there; that takes ShowSlots.
// The slots are arranged anew because CompareSlots depends on whether they are enabled.
void MarketWinController::RefreshSlots() {
    UpdateVIPLabels();
    for (const auto& slot : m_slotControllers)
        if (slot && slot->Object().IsActive()) slot->UpdateUI();
    if (m_townhallSlot->Object().IsActive()) m_townhallSlot->UpdateUI();
    marketSlotContainer->repositionNow = true;
}

void MarketWinController::RefreshImages() {
    for (const auto& slot : m_slotControllers)
        if (slot) slot->RefreshImage();
}

// The counterpart of ShowSlots: it hides the categories, the slots and the notice, and sets up the
// one slot before showing it.
void MarketWinController::ShowTownhall() {
    categoriesWin->SetActive(false);
    marketSlotContainer->Object().SetActive(false);
    noItemsLabel->Object().SetActive(false);
    m_townhallSlot->init(m_itemPurchaser, Tag::GetStringFromTag(TagEnum::town_hall), "initial");
    m_townhallSlot->Object().SetActive(true);
    m_townhallSlot->UpdateUI();
    dragWin->ResetPosition();
}

void MarketWinController::SetSelectedSprite() {
    for (const Tab& tab : TABS)
        if (auto* button = (this->*tab.button)->GetComponent<engine::Button>())
            button->SetNormalSprite(m_category == tab.category ? "tab_active" : "tab");
}

void MarketWinController::UpdateNotifPanels() {
    for (const Tab& tab : TABS) {
        int count = 0;
        // Counts slots, not buildings: two slots with 4 and 1 left to build give 2. Treasures are
        // left out, so their count stays 0.
        for (const auto& slot : m_slotControllers)
            if (slot && tab.newsStat != TagEnum::STAT_UI_TAB_TREASURE && slot->GetCategory() == tab.category &&
                slot->GetNumAvailableToBuild() > 0)
                ++count;
        PlayerModel& player = *Main::pm();
        // With nothing to build the news is withdrawn first, so the panel below isn't shown with a
        // zero.
        if (count < 1 && player.ShouldShowStoreNotification(tab.newsStat))
            player.DisableStoreNotification(tab.newsStat);
        engine::SceneObject* panel = (this->*tab.button)->FindDescendant("notifPanel");
        if (!panel) continue;
        if (engine::Label* label = LabelBelow(*panel, "notifLabel")) label->SetText(std::to_string(count));
        panel->SetActive(player.ShouldShowStoreNotification(tab.newsStat));
    }
}

// Works from the config instead of the slots, so it doesn't depend on their having been made.
// Items of a tab whose news has been seen add nothing: once the army tab has been opened, its
// items leave the total.
int MarketWinController::GetNotifPanelTotal() {
    int total = 0;
    for (const auto& item : Main::gameConfig().marketItems) {
        const TagEnum news = ConvertUIStringToStat(item->category);
        if (news == TagEnum::NULL_TAG || news == TagEnum::STAT_UI_TAB_TREASURE) continue;
        if (!Main::pm()->ShouldShowStoreNotification(news)) continue;
        if (MarketSlotController::GetNumAvailableToBuild(item->tag, item->category) > 0) ++total;
    }
    return total;
}

void MarketWinController::UpdateResources() {
    SetTotal(*goldLabel, TagEnum::GOLD);
    SetTotal(*foodLabel, TagEnum::FOOD);
    SetTotal(*gemLabel, TagEnum::GEMS);
    const bool hasOil = Util::ShouldShowOil(true);
    oilContainer->SetActive(hasOil);
    if (hasOil) SetTotal(*oilLabel, TagEnum::OIL);
    // The colour code stands in front, so with an active villa it tints both numbers. With 3
    // citizens available and 20 housed the text is 3/20.
    citizenLabel->SetText((Util::HasActiveVilla() ? std::string(UIMarkup::bonusColor) : std::string()) +
                          std::to_string(CitizenManager::GetNumCitizensAvailable()) + "/" +
                          std::to_string(CitizenManager::GetNumHousedCitizens()));
}

void MarketWinController::SharedOnCloseEvent() {
    DBG::AddEventHistory("market_win_close_click");
    WinMgr::HideMarket();
    // Closing leads to no category, hence the empty destination: leaving the packages this way is
    // reported too.
    CloseEventCheck({});
    Main::SavePlayerState();
}

// Reports only a real departure from the packages; choosing the same category again sends nothing.
// CROWNS has no entry in TABS but counts as packages here.
void MarketWinController::CloseEventCheck(std::string_view destination) const {
    if (m_category != destination && (m_category == CROWNS || m_category == TREASURE))
        Analytics::PaymentEvent("close_packages");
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
    // The player is tested before the age is read, so without one the answer is simply no.
    return GlobalVars::offerWallEnabled && !ScalabilityMgr::IsLowEndDevice() && Main::pm() &&
           Main::pm()->GetAge() >= GlobalVars::offerWallStartAge && !Util::IsIOS8();
}

bool MarketWinController::IsDailyVideoRewardsEnabled() {
    PENDING("quests: whether their window offers videos");
    return GlobalVars::EnableVideoRewardsDaily;
}

}  // namespace game
