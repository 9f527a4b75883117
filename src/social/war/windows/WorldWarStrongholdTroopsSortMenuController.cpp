/*
 * Runs the dropdown menu that sets the sort order of a list of troops or tactics. Init creates one
 * button per row of SORT_ROWS, and the same buttons serve both lists. Each choice, reset or change
 * of list ends in ApplySort, which updates the texts, calls the owner's callback and closes the
 * menu. The callback takes no arguments, so the owner reads the new order through Current. Init
 * must come first, because the label and the callback are used unchecked.
 */
#include "social/war/windows/WorldWarStrongholdTroopsSortMenuController.h"

#include <algorithm>

#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {
namespace {

const engine::TemplateComponent<WorldWarStrongholdTroopsSortMenuController> s_sortMenu(
    "WorldWarStrongholdTroopsSortMenuController");

using SortType = TroopComparer::SortType;

// One button of the menu, with its meaning and label for each list. Only the first differs in its
// sort: UNLOCK for troops, RECENT for tactics.
struct SortRow {
    SortType troops, tactics;
    const char *troopLabel, *tacticLabel;
};
constexpr SortRow SORT_ROWS[] = {
    {SortType::UNLOCK, SortType::RECENT, "sort_unlock_label", "sort_recent_label"},
    {SortType::ALPHA, SortType::ALPHA, "sort_alphabetical_label", "sort_alphabetical_label"},
    {SortType::LEVEL, SortType::LEVEL, "sort_troop_level_label", "sort_troop_tactics_level_label"},
    {SortType::COUNT, SortType::COUNT, "sort_troop_count_label", "sort_troop_tactics_count_label"},
};

// Texts for the dropdown's label. Every sort used in SORT_ROWS or Reset needs an entry, because
// ShowTexts uses the search result without a check.
struct SortTexts {
    SortType sort;
    const char *ascending, *descending;
};
constexpr SortTexts SORT_TEXTS[] = {
    {SortType::RECENT, "sort_troop_recent_ascending", "sort_troop_recent_decending"},
    {SortType::ALPHA, "sort_troop_alphabetical_ascending", "sort_troop_alphabetical_decending"},
    {SortType::COUNT, "sort_troop_count_ascending", "sort_troop_count_decending"},
    {SortType::LEVEL, "sort_troop_level_ascending", "sort_troop_level_decending"},
    {SortType::UNLOCK, "sort_troop_unlock_ascending", "sort_troop_unlock_decending"},
};

}  // namespace

void WorldWarStrongholdTroopsSortMenuController::Init(engine::Label& dropdownLabel, std::function<void()> onSort) {
    sortDropdownLabel = &dropdownLabel;
    m_onSort = std::move(onSort);
    buttonSlot->SetActive(false);
    for (const SortRow& row : SORT_ROWS) {
        engine::SceneObject* button = engine::AddChild(*grid, *buttonSlot);
        button->SetActive(true);
        // The list is looked up at the tap, not here, so the buttons need no new handlers when the
        // tab changes.
        Util::OnTap(button, "world_war_sort_click",
                    [this, &row] { Choose(m_isSortingTroopSpells ? row.tactics : row.troops); });
    }
    Object().SetActive(false);
}

void WorldWarStrongholdTroopsSortMenuController::OnEnable() {
    // Registered with WinMgr only while enabled; OnDisable must remove the same object.
    WinMgr::AddOpenedWindow(&Object());
}
void WorldWarStrongholdTroopsSortMenuController::OnDisable() {
    WinMgr::RemoveOpenedWindow(&Object());
}

// The newest tactics come first.
void WorldWarStrongholdTroopsSortMenuController::Reset() {
    // Index 0 is for troops and 1 for tactics, which is how the bool m_isSortingTroopSpells can
    // select the order. All three fields must be set before ApplySort, since the callback reads
    // them.
    m_orders[0] = {SortType::UNLOCK, true};
    m_orders[1] = {SortType::RECENT, false};
    m_isSortingTroopSpells = false;
    ApplySort();
}

void WorldWarStrongholdTroopsSortMenuController::UpdateSorting(bool showTactics) {
    // For the same tab nothing happens: the list is not sorted again, and an open menu stays open.
    if (m_isSortingTroopSpells == showTactics) return;
    m_isSortingTroopSpells = showTactics;
    ApplySort();
}

void WorldWarStrongholdTroopsSortMenuController::Choose(SortType sort) {
    Order& order = m_orders[m_isSortingTroopSpells];
    // A new sort starts ascending, a repeated one flips. With ALPHA ascending, another tap on
    // ALPHA gives descending and a third gives ascending again. The right side is computed from
    // the old order before it is overwritten.
    order = {sort, order.sort != sort || !order.isAscending};
    ApplySort();
}

void WorldWarStrongholdTroopsSortMenuController::ApplySort() {
    ShowTexts();
    m_onSort();
    Object().SetActive(false);
}

void WorldWarStrongholdTroopsSortMenuController::ShowTexts() {
    const Order order = Current();
    const auto texts = std::ranges::find(SORT_TEXTS, order.sort, &SortTexts::sort);
    sortDropdownLabel->SetText(MiscMessageMgr::GetWithLoc(order.isAscending ? texts->ascending : texts->descending));
    // Button i belongs to SORT_ROWS[i] only because Init added them in that order, so the grid
    // must have no other children before them.
    for (size_t i = 0; i < std::size(SORT_ROWS); ++i)
        grid->Child(static_cast<int>(i))
            ->GetComponentInChildren<engine::Label>(true)
            ->SetText(MiscMessageMgr::GetWithLoc(m_isSortingTroopSpells ? SORT_ROWS[i].tacticLabel
                                                                        : SORT_ROWS[i].troopLabel));
}

}  // namespace game
