/*
 * Builds the tree of one bookcase, a column for each branch and a leaf for each book found in the
 * configuration, and scrolls to the column that matters. It works on the player's library or on a
 * spied one, and m_spiedLevel tells which: below zero means the player's own. OnShow and
 * ShowReadOnly set it before Fill, because the leaves ask back through HasResearched and
 * GetLibraryLevel while they are drawn. Init must have run before either, to supply the window and
 * put the templates aside.
 */
#include "progression/library/windows/LibraryTreeWinController.h"

#include <algorithm>

#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "engine/ui/Templates.h"
#include "progression/library/LibraryConfig.h"
#include "progression/library/LibraryHelper.h"
#include "progression/library/TechConfig.h"
#include "progression/library/windows/LibraryWinController.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"

namespace game {

namespace {

const engine::TemplateComponent<LibraryTreeWinController> s_libraryTree("LibraryTreeWinController");

constexpr int32_t COLUMNS_THAT_FIT = 2;

}  // namespace

void LibraryTreeWinController::Init(LibraryWinController& window) {
    m_window = &window;
    // Both templates move directly under this window, so that Fill can clear the columns without
    // destroying them and a copied column doesn't bring a leaf template along.
    for (auto* part : {&m_column, &m_leaf}) {
        (*part)->SetParent(&Object(), false);
        (*part)->SetActive(false);
    }
}

LibraryHelper* LibraryTreeWinController::GetLibrary() const {
    // Null for a spied library makes the two queries below fall back on the stored set and level.
    return m_spiedLevel < 0 && m_window ? m_window->GetLibrary() : nullptr;
}

bool LibraryTreeWinController::HasResearched(const std::string& techId) const {
    const LibraryHelper* library = GetLibrary();
    return library ? library->HasResearchedTech(techId) : m_spiedTechs.contains(techId);
}

int32_t LibraryTreeWinController::GetLibraryLevel() const {
    const LibraryHelper* library = GetLibrary();
    return library ? library->Entity().GetLevel() : m_spiedLevel;
}

void LibraryTreeWinController::OnShow(const LibraryTreeConfig& tree, const TechConfig* forceTech) {
    m_spiedLevel = -1;
    Fill(tree);
    ScrollTo(tree, forceTech);
}

void LibraryTreeWinController::ShowReadOnly(const LibraryTreeConfig& tree, int32_t level,
                                            const std::set<std::string>& researched) {
    // Held at zero or more, since a level of -1 would switch the tree back to the player's own
    // library.
    m_spiedLevel = std::max(level, 0);
    m_spiedTechs = researched;
    Fill(tree);
    m_scroll->ResetPosition();
}

void LibraryTreeWinController::Fill(const LibraryTreeConfig& tree) {
    Util::DestroyChildren(*m_columns, true);
    m_leaves.clear();
    for (const LibraryBranchConfig& branch : tree.branches) {
        engine::SceneObject* column = engine::AddChild(*m_columns, *m_column);
        column->SetActive(true);
        column->FindDescendant("branchLevelLabel")
            ->GetComponent<engine::Label>()
            ->SetText(branch.level < 1 ? std::string() : MiscMessageMgr::GetWithLoc("library_level", branch.level));
        engine::SceneObject& list = *column->FindDescendant("leaves");
        for (int row = 0; row < static_cast<int>(branch.techs.size()); ++row) {
            const TechConfig* book = TechConfig::TryGet(branch.techs[static_cast<size_t>(row)]);
            // A skipped book still uses up its row, so the row handed to TechLink::Find stays the
            // place within the branch.
            if (!book) continue;
            auto* leaf = engine::AddChild(list, *m_leaf)->GetComponent<LibraryLeafController>();
            leaf->Object().SetActive(true);
            leaf->Init(*this, *book);
            leaf->SetUpLinks(TechLink::Find(tree, branch, row));
            m_leaves.emplace_back(leaf);
        }
    }
    UpdateUI();
}

void LibraryTreeWinController::UpdateUI() {
    for (const auto& leaf : m_leaves)
        if (leaf) leaf->UpdateUI();
}

// The column of that technology. Without one, the last where something is being researched, or else the first that
// isn't complete.
int32_t LibraryTreeWinController::FindColumn(const LibraryTreeConfig& tree, const TechConfig* forceTech) const {
    // With four columns, where the first is complete, the second isn't and the fourth has a
    // running research, the result is 3. Without the research it is 1, and with everything
    // complete it is 0.
    const LibraryHelper* library = GetLibrary();
    int32_t column = 0, running = -1, open = -1;
    for (const LibraryBranchConfig& branch : tree.branches) {
        for (const std::string& book : branch.techs) {
            // The forced technology is a chapter, whose id begins with that of its book, hence the
            // comparison by prefix.
            if (forceTech && forceTech->id.starts_with(book)) return column;
            for (const bool firstSlot : {true, false})
                if (library && library->GetSlot(firstSlot).id.starts_with(book)) running = column;
            // A book counts as complete once its last chapter is researched; the earlier ones
            // aren't looked at.
            if (open < 0 && !HasResearched(LibraryConfig::ChapterOf(book, LibraryTreeConfig::CHAPTERS_PER_BOOK)))
                open = column;
        }
        ++column;
    }
    return std::max(running >= 0 ? running : open, 0);
}

void LibraryTreeWinController::ScrollTo(const LibraryTreeConfig& tree, const TechConfig* forceTech) {
    m_scroll->ResetPosition();
    // The scroll share is measured against the columns that don't fit. With five branches three
    // are hidden, so column 1 gives a share of 1/3, and column 4 gives 4/3, which is cut to 1. If
    // everything fits, the view stays at the start, which also avoids dividing by zero.
    const int32_t hidden = static_cast<int32_t>(tree.branches.size()) - COLUMNS_THAT_FIT;
    const int32_t column = FindColumn(tree, forceTech);
    if (hidden < 1 || column < 1) return;
    const float share = std::min(static_cast<float>(column) / static_cast<float>(hidden), 1.0f);
    Util::WaitForNextFrame([self = engine::Ref(this), share] {
        // The window may be closed or destroyed before the next frame, so the reference is checked
        // first.
        if (self && self->IsActiveAndEnabled()) self->m_scroll->SetShare(share, 0);
    });
}

}  // namespace game
