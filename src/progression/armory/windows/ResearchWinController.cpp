/*
 * Runs the armory's window: category tabs, research slots and a scrolling list with a row for each
 * unit that the armory's config gives a category. Init wires up slots and tabs, SetArmory fills
 * the window for one building, and SetCategory picks the rows to show. Rows of all categories are
 * built together, so changing the tab only switches them on or off. UpdateUI redraws tabs, slots,
 * active rows and resources, and does nothing while there is no armory with a helper.
 */
#include "progression/armory/windows/ResearchWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainLoops.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "engine/ui/Arrangement.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "progression/armory/ArmoryHelper.h"
#include "progression/armory/windows/WinMgrResearch.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"

namespace game {

namespace {

// The levels from which a kind of troop is replaced by the nation's unique unit.
constexpr std::pair<TagEnum, int32_t> UNIQUE_UNIT_LEVELS[] = {
    {TagEnum::soldier, 3}, {TagEnum::cavalry, 1}, {TagEnum::archer, 2}};

// Without a config for the nation the unit is NULL_TAG, which matches no entry in the table, so
// the answer is false.
bool IsUniqueUnitUnlocked(const PlayerModel& player) {
    const auto nation = NationConfig::Get(player.GetNation());
    const TagEnum unit = nation ? nation->uniqueUnit : TagEnum::NULL_TAG;
    return std::ranges::any_of(UNIQUE_UNIT_LEVELS, [&](const auto& entry) {
        return entry.first == unit && player.GetTroopLevel(unit) == entry.second;
    });
}

}  // namespace

bool WinMgr::IsResearchWinActive() {
    return IsActive(WindowId::researchWin);
}

void ResearchWinController::Init() {
    WindowController::Init();
    // The card is the template that FillRows copies. Under the window itself it is not among the
    // grid's children, which FillRows destroys.
    m_card->SetParent(&Object(), false);
    m_card->SetActive(false);
    // Only the first pass has firstSlot set; it selects the ids for finish and cancel, while the
    // id for buying the second slot is the same for both.
    for (bool firstSlot = true; const auto& slot : m_slots) {
        slot->Init(firstSlot, {.finish = firstSlot ? "research_win_finish" : "research_win_finish_second_slot",
                               .cancel = firstSlot ? "research_win_cancel" : "research_win_cancel_second_slot",
                               .buySecondSlot = "research_win_second_slot_purchase"});
        firstSlot = false;
    }
    int32_t index = 0;
    for (const auto& tab : m_tabs) {
        const ResearchCategory& category = ResearchCategory::At(index);
        tab->Object().GetComponentInChildren<engine::Label>(true)->SetText(MiscMessageMgr::GetWithLoc(category.tab));
        // The index is captured by value because the loop goes on counting. A click on the tab
        // already selected is logged but changes nothing, so the list keeps its scroll position.
        Util::SetOnClick(&tab->Object(), engine::Callback<>(this, [this, index, &category] {
            DBG::AddEventHistory(category.clickName);
            if (index != m_category) SetCategory(index);
        }));
        ++index;
    }
}

void ResearchWinController::OnDisable() {
    WindowController::OnDisable();
    // The player model can be gone when the window is disabled, hence the check.
    if (Main::pm()) Main::pm()->CheckConditionalSaleStatus(false);
}

void ResearchWinController::Close() {
    WinMgr::HideResearchTroopsWin();
}

// The order matters: FillRows reads m_armory, and TeachOnce may change m_category, which
// SetCategory then applies to the new rows. An entity without an ArmoryHelper leaves the window as
// it was.
void ResearchWinController::SetArmory(EntityController& armory) {
    auto* helper = armory.Get<ArmoryHelper>();
    if (!helper) return;
    m_armory = &armory;
    SetTitle(armory.GetDisplayName());
    for (const auto& slot : m_slots) slot->SetBuilding(armory, *helper);
    FillRows(*helper);
    TeachOnce(armory, *helper);
    SetCategory(m_category);
}

void ResearchWinController::FillRows(const ArmoryHelper& armory) {
    Util::DestroyChildren(*m_grid, true);
    // The references go together with the objects they point to, so that no later loop meets rows
    // of the previous filling.
    m_rows.clear();
    for (const ResearchCategory& category : ResearchCategory::All())
        for (const TagEnum unit : category.KindsOf(armory.Config())) {
            auto* row = engine::AddChild(*m_grid, *m_card)->GetComponent<ResearchSlotController>();
            row->Init(unit, *m_armory, category);
            m_rows.emplace_back(row);
        }
}

void ResearchWinController::SetCategory(int32_t category) {
    m_category = category;
    bool hasRows = false;
    for (const auto& row : m_rows) {
        // Categories are compared by address, so a row shows only if the category given to its
        // Init is the same object that At returns for this index; a copy would never match.
        const bool isShown = &row->GetCategory() == &ResearchCategory::At(category);
        row->Object().SetActive(isShown);
        hasRows |= isShown;
    }
    m_none->Object().SetActive(!hasRows);
    for (const auto& slot : m_slots) slot->SetPrompt(MiscMessageMgr::GetWithLoc(ResearchCategory::At(category).prompt));
    UpdateUI();
    // Comes after UpdateUI, which brings each visible row's enabled flag up to date; the search
    // for the first open row relies on it.
    ScrollToFirstOpenRow();
}

void ResearchWinController::UpdateUI() {
    const ArmoryHelper* armory = m_armory ? m_armory->Get<ArmoryHelper>() : nullptr;
    if (!armory) return;
    UpdateTabs(*armory);
    for (const auto& slot : m_slots) slot->UpdateUI();
    // FixedUpdate goes first because it renews the row's look, which UpdateUI only reads. UpdateUI
    // then redraws even if the look is the same, so price and level are current too.
    for (const auto& row : m_rows)
        if (row && row->Object().IsActiveSelf()) row->FixedUpdate(), row->UpdateUI();
    m_resources->UpdateUI();
}

// A tab has a mark while something of its category is being researched.
void ResearchWinController::UpdateTabs(const ArmoryHelper& armory) {
    int32_t index = 0;
    for (const auto& tab : m_tabs) {
        const std::vector<TagEnum>& kinds = ResearchCategory::At(index).KindsOf(armory.Config());
        const bool isResearching =
            std::ranges::any_of(kinds, [&armory](TagEnum unit) { return armory.IsItemBeingResearched(unit); });
        tab->SetNormalSprite(index == m_category ? "tab_active" : "tab");
        // The selected tab goes without the mark, since its rows already show what is in research.
        Util::SetActive(tab->Object().FindChild("upgradingMark"), isResearching && index != m_category);
        ++index;
    }
}

void ResearchWinController::ScrollToFirstOpenRow() {
    m_scroll->ResetPosition();
    // The window may be destroyed or hidden before the next frame, so both are checked then. The
    // rows are read from m_rows at that time too, not captured now.
    Util::WaitForNextFrame([self = engine::Ref(this)] {
        if (!self || !self->IsActiveAndEnabled()) return;
        std::vector<ResearchSlotController*> shown;
        for (const auto& row : self->m_rows)
            if (row && row->Object().IsActiveSelf()) shown.push_back(row.Get());
        const auto open = std::ranges::find_if(shown, &ResearchSlotController::IsEnabled);
        constexpr int32_t ROWS_THAT_FIT = 5;
        // The rows beyond the five that fit are the range to scroll. With 9 rows shown, hidden is
        // 4: a first open row at index 2 gives 2 / 4 = 0.5, and one at index 6 gives 1.5, capped
        // at 1.0. With five rows or fewer, or none open, the list stays at its reset position.
        const auto hidden = static_cast<int32_t>(shown.size()) - ROWS_THAT_FIT;
        if (open == shown.end() || hidden < 1) return;
        const auto before = static_cast<int32_t>(open - shown.begin());
        self->m_scroll->SetShare(std::min(static_cast<float>(before) / static_cast<float>(hidden), 1.0f), 0);
    });
}

// Starts at most one guide per call. A stat is raised and saved along with each start, so the same
// guide doesn't come again; the one for the unique unit gets its turn only when the conditions for
// the second slot's guide don't hold.
void ResearchWinController::TeachOnce(EntityController& armory, const ArmoryHelper& helper) {
    PlayerModel& player = *Main::pm();
    if (player.GetTotalStat(TagEnum::STAT_FTUE_BLACKSMITH_SECOND_SLOT) < 1 && !helper.HasSecondSlotUnlocked() &&
        helper.HasMoreToResearch()) {
        // Nothing is counted while rails are enabled, so the stat stays below 1 and the next
        // SetArmory tries again.
        if (RailsMgr::IsEnabled()) return;
        RailsMgr::Go("blacksmith_second_slot", true);
        player.SimAdd(TagEnum::STAT_FTUE_BLACKSMITH_SECOND_SLOT, 1);
        Main::SavePlayerModel();
    } else if (player.GetTotalStat(TagEnum::STAT_FTUE_UNIQUE_UNIT) < 1 && !RailsMgr::IsEnabled() &&
               armory.GetLevel() >= 2 && IsUniqueUnitUnlocked(player)) {
        RailsMgr::Go("unique_unit_" + ToLowerLetters(ToText(player.GetNation())), true);
        player.SimAdd(TagEnum::STAT_FTUE_UNIQUE_UNIT, 1);
        Main::SavePlayerModel();
        // The caller runs SetCategory afterwards, which opens the window on the troops.
        m_category = CATEGORY_TROOPS;
    }
}

void WinMgr::ShowResearchTroopsWin(EntityController& armory) {
    // SetArmory does the filling from within the callback, so the rows are rebuilt whenever it
    // runs, even for the same armory.
    Open(researchWin(), CLOSE_OTHERS | ASK_FIRST, [&](auto& win) { win.SetArmory(armory); });
}

REGISTER_WINDOW(ResearchWinController);

}  // namespace game
