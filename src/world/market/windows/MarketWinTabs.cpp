/*
 * Drives the tabs from a single table that ties each category to its caption, click name, news
 * stat and button. Captions, clicks, highlighting and badges all loop over it, so a new tab needs
 * a row and a larger array size, not new code. A click passes through CloseEventCheck, SetCategory
 * and ShowSlots, and the last of these comes back here to redraw highlights and badges.
 */
#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/windows/MarketWinController.h"

// The market's tabs, and the badges that count their news.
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

// Returns null if the child is absent or carries no label; callers then leave the text alone.
engine::Label* LabelBelow(const engine::SceneObject& object, const char* name) {
    const engine::SceneObject* found = object.FindDescendant(name);
    return found ? found->GetComponent<engine::Label>() : nullptr;
}

}  // namespace

// NULL_TAG doubles as the answer "no tab": "crowns" and "resources" get it, since neither has a
// row.
TagEnum MarketWinController::ConvertUIStringToStat(std::string_view category) {
    for (const Tab& tab : TABS)
        if (tab.category == category) return tab.newsStat;
    return TagEnum::NULL_TAG;
}

void MarketWinController::InitTabs() {
    for (const Tab& tab : TABS) {
        engine::SceneObject& button = *(this->*tab.button);
        if (engine::Label* caption = LabelBelow(button, "label"))
            caption->SetText(MiscMessageMgr::GetWithLoc(tab.caption));
        // Capturing the row by reference is sound because TABS is static and outlives the
        // callbacks.
        Util::SetOnClick(&button, engine::Callback<>(this, [this, &tab] {
            DBG::AddEventHistory(tab.history);
            // Has to precede SetCategory, as it compares the new tab with the category still open.
            CloseEventCheck(tab.category);
            SetCategory(tab.category);
            ShowSlots(true);
        }));
    }
}

// In a category without a tab no row matches, so all buttons get the plain sprite.
void MarketWinController::SetSelectedSprite() {
    for (const Tab& tab : TABS)
        if (auto* button = (this->*tab.button)->GetComponent<engine::Button>())
            button->SetNormalSprite(m_category == tab.category ? "tab_active" : "tab");
}

// Counts cards, not pieces: two army cards with something to build give "2", however many of each
// are allowed. Treasure is left out of the count and so stays at 0.
void MarketWinController::UpdateNotifPanels() {
    for (const Tab& tab : TABS) {
        int count = 0;
        for (const auto& slot : m_slotControllers)
            if (slot && tab.newsStat != TagEnum::STAT_UI_TAB_TREASURE && slot->GetCategory() == tab.category &&
                slot->GetNumAvailableToBuild() > 0)
                ++count;
        PlayerModel& player = *Main::pm();
        // Nothing left to build means no news, so the flag is cleared in the player model even for
        // tabs that are not open. The panel below reads it afterwards and goes dark in the same
        // pass.
        if (count < 1 && player.ShouldShowStoreNotification(tab.newsStat))
            player.DisableStoreNotification(tab.newsStat);
        engine::SceneObject* panel = (this->*tab.button)->FindDescendant("notifPanel");
        if (!panel) continue;
        if (engine::Label* label = LabelBelow(*panel, "notifLabel")) label->SetText(std::to_string(count));
        panel->SetActive(player.ShouldShowStoreNotification(tab.newsStat));
    }
}

// Works from the configuration rather than the cards, so it needs no window, only a player model.
// If economy has news and 2 buildable items, and army has 3 but its news was seen, the total is 2.
int MarketWinController::GetNotifPanelTotal() {
    int total = 0;
    for (const auto& item : Main::gameConfig().marketItems) {
        const TagEnum news = ConvertUIStringToStat(item->category);
        if (news == TagEnum::NULL_TAG || news == TagEnum::STAT_UI_TAB_TREASURE) continue;
        if (!Main::pm()->ShouldShowStoreNotification(news)) continue;
        if (MarketRules::GetNumAvailableToBuild(item->tag, item->category) > 0) ++total;
    }
    return total;
}

}  // namespace game
