/*
 * Runs the library window, which shows one of three faces: the grid of bookcases, the tree of one
 * bookcase, or another player's library to look at. SetLibrary has to precede OnShow, which does
 * nothing without a library and otherwise picks the grid or a tree. ShowReadOnly leads to the
 * spied face. Switching goes through SetFace, and m_face also decides whether GetLibrary hands out
 * the player's library and what UpdateUIAndChild refreshes.
 */
#include "progression/library/windows/LibraryWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/library/LibraryConfig.h"
#include "progression/library/LibraryHelper.h"
#include "progression/library/TechConfig.h"
#include "ui/info/EncyclopediaConfig.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"

namespace game {

void LibraryWinController::Init() {
    WindowController::Init();
    // The template leaves the grid, so that FillBookcases can destroy the grid's children and
    // still copy it.
    m_bookcaseSlot->SetParent(&Object(), false);
    m_bookcaseSlot->SetActive(false);
    m_tree->Init(*this);
    // The first entry of m_slots becomes the first research slot and any after it the second, so
    // the order in the layout counts.
    for (bool firstSlot = true; const auto& slot : m_slots) {
        slot->Init(firstSlot, {.finish = firstSlot ? "library_tech_win_finish" : "library_tech_win_finish_second",
                               .cancel = "library_tech_win_cancel",
                               .buySecondSlot = "library_tech_win_second_slot_purchase"});
        firstSlot = false;
        slot->SetPrompt(MiscMessageMgr::GetWithLoc("library_choose"));
    }
    Util::SetOnClick(m_backButton, engine::Callback<>(this, [this] {
                         DBG::AddEventHistory("library_tree_win_back_button");
                         ShowBookcases(nullptr);
                     }));
    Util::SetOnClick(m_infoButton, engine::Callback<>(this, [] {
                         DBG::AddEventHistory("bookcase_info");
                         WinMgr::ShowEncyclopediaWin(EncyclopediaConfig::LIBRARY_BOOKCASES, {});
                     }));
}

void LibraryWinController::Close() {
    WinMgr::HideLibraryWin();
}

void LibraryWinController::OnDisable() {
    WindowController::OnDisable();
    if (Main::pm()) Main::pm()->CheckConditionalSaleStatus(false);
}

LibraryHelper* LibraryWinController::GetLibrary() const {
    // m_library may still be set while a spied library is shown, so the face is checked too.
    // Otherwise the tree could mix the player's own data into it.
    return m_library && m_face != Face::Spied ? m_library->Get<LibraryHelper>() : nullptr;
}

void LibraryWinController::SetLibrary(EntityController& library) {
    m_library = &library;
    // Has to come before GetLibrary, which returns null while the face is still Spied, and the
    // slots would then not be given their building.
    m_face = Face::Bookcases;
    if (LibraryHelper* helper = GetLibrary())
        for (const auto& slot : m_slots) slot->SetBuilding(library, *helper);
}

void LibraryWinController::OnShow(const TechConfig* forceTech) {
    if (!GetLibrary()) return;
    // A capstone belongs to the bookcase and not to a column of its tree, so it is shown in the
    // grid.
    const LibraryTreeConfig* tree =
        forceTech && !forceTech->isCapstone ? LibraryConfig::Current().GetByTechConfig(*forceTech) : nullptr;
    if (tree) return ShowTree(*tree, forceTech);
    if (forceTech && !forceTech->isCapstone)
        DBG::Log("Cannot display tech because it wasn't found in any tree", DBG::WARN, DBG::Main);
    ShowBookcases(forceTech);
    // Reached only when the grid is shown; opening straight into a tree doesn't start the lesson.
    TeachSecondSlotOnce();
}

void LibraryWinController::SetFace(Face face) {
    m_face = face;
    m_bookcases->SetActive(face == Face::Bookcases);
    // The same tree object serves the Tree and Spied faces; the back button and the slot row tell
    // them apart.
    m_tree->Object().SetActive(face != Face::Bookcases);
    m_backButton->SetActive(face == Face::Tree);
    m_infoButton->SetActive(face == Face::Bookcases);
    m_slotRow->SetActive(face != Face::Spied);
    m_resources->Object().SetActive(face != Face::Spied);
    m_spyIntel->SetActive(face == Face::Spied);
}

void LibraryWinController::FillBookcases() {
    const auto count = LibraryConfig::Current().bookcases.size();
    // The cells know their bookcase by its place, so they can be kept as long as the number of
    // bookcases stays the same.
    if (m_cases.size() == count) return;
    Util::DestroyChildren(*m_bookcaseGrid, true);
    m_cases.clear();
    for (size_t place = 0; place < count; ++place) {
        auto* slot = engine::AddChild(*m_bookcaseGrid, *m_bookcaseSlot)->GetComponent<BookcaseSlotController>();
        slot->Object().SetActive(true);
        slot->Object().SetName("bookcase" + std::to_string(place));
        slot->Init(*this, static_cast<int32_t>(place));
        m_cases.emplace_back(slot);
    }
}

void LibraryWinController::ShowBookcases(const TechConfig* forceTech) {
    SetFace(Face::Bookcases);
    SetTitle(m_library ? m_library->GetDisplayName() : std::string());
    FillBookcases();
    UpdateUIAndChild();
    m_bookcaseScroll->ResetPosition();
    const LibraryTreeConfig* tree = forceTech ? LibraryConfig::Current().GetByCapstone(forceTech->id) : nullptr;
    if (!tree || m_cases.size() < 2) return;
    // The subtraction gives the index of the bookcase, which requires GetByCapstone to return a
    // pointer into this very vector. With five bookcases, index 2 gives a share of 2 / 4 = 0.5.
    // Fewer than two have been ruled out above, so the divisor isn't zero.
    const auto place = static_cast<float>(tree - LibraryConfig::Current().bookcases.data());
    Util::WaitForNextFrame([self = engine::Ref(this), share = place / static_cast<float>(m_cases.size() - 1)] {
        if (self && self->IsActiveAndEnabled()) self->m_bookcaseScroll->SetShare(share, 0);
    });
}

void LibraryWinController::ShowTree(const LibraryTreeConfig& tree, const TechConfig* forceTech) {
    SetFace(Face::Tree);
    SetTitle(tree.GetDisplayName());
    m_tree->OnShow(tree, forceTech);
    // The tree has already drawn its leaves in OnShow; this call is needed for the resources and
    // the slots.
    UpdateUIAndChild();
}

void LibraryWinController::ShowReadOnly(int level, const std::set<std::string>& researchedTechs,
                                        const std::string& player) {
    SetFace(Face::Spied);
    SetTitle(MiscMessageMgr::GetWithLoc("spy_library_player", player));
    // A spied library shows just the bookcase with id 0.
    const LibraryTreeConfig* tree = LibraryConfig::Current().GetById(0);
    if (!tree) return;
    const auto [done, total] = tree->GetLibraryTreeProgress(researchedTechs);
    // With 12 of 48 researched the bar stands at 0.25. An empty tree gives 0 rather than a
    // division by zero.
    m_spyBar->SetValue(total > 0 ? static_cast<float>(done) / static_cast<float>(total) : 0);
    m_spyProgress->SetText(MiscMessageMgr::GetWithLoc("spy_progress_bar", done, total));
    m_tree->ShowReadOnly(*tree, level, researchedTechs);
}

void LibraryWinController::UpdateUIAndChild() {
    // Resources and slots are hidden on the spied face, and its data was filled in once by
    // ShowReadOnly.
    if (m_face == Face::Spied) return;
    m_resources->UpdateUI();
    for (const auto& slot : m_slots) slot->UpdateUI();
    if (m_face == Face::Tree) return m_tree->UpdateUI();
    for (const auto& bookcase : m_cases)
        if (bookcase) bookcase->UpdateUI();
}

// Relies on OnShow having made sure that there is a library. If a condition fails, the stat stays
// as it is, so the next OnShow that reaches the grid tries again.
void LibraryWinController::TeachSecondSlotOnce() {
    PlayerModel& player = *Main::pm();
    const LibraryHelper* library = GetLibrary();
    if (player.GetTotalStat(TagEnum::STAT_FTUE_LIBRARY_SECOND_SLOT) >= 1 || library->HasSecondSlotUnlocked() ||
        !library->IsSecondSlotEnabled() || !library->HasMoreToResearch() || RailsMgr::IsEnabled())
        return;
    RailsMgr::Go("library_second_slot");
    // Counted and saved as soon as the lesson starts, so that it doesn't start again next time,
    // even if the player leaves halfway.
    player.SimAdd(TagEnum::STAT_FTUE_LIBRARY_SECOND_SLOT, 1);
    Main::SavePlayerModel();
}

REGISTER_WINDOW(LibraryWinController);

}  // namespace game
