/*
 * Shows a long list with a small number of cells that move from one end to the other as the view
 * scrolls. m_bufferedCells is ordered by list index, m_firstIndex is the index of its front cell,
 * and the cell m_numPaddingCells further on is the current one, at the view's start. Init makes
 * the cells, scrolling calls Recycle, and changes of the list go through Update_, which lays out
 * the whole buffer again. Cells whose index lies outside the list are hidden and have size 0.
 * m_isLocked keeps Recycle out while cells are being laid out.
 */
#include "ui/toolkit/RecyclingGrid.h"

#include <algorithm>

#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/Tween.h"
#include "engine/ui/Widgets.h"

namespace game {

void RecyclingGrid::Init(engine::SceneObject& cellParent, engine::SceneObject& cellPrefab, int numberBufferedCells,
                         int numberTotalCells, std::string name) {
    // Reset clears the callback, so one set before Init has to be carried past it.
    auto onCellActivated = std::move(OnCellActivated);
    Reset();
    OnCellActivated = std::move(onCellActivated);
    m_cellParent = &cellParent;
    m_cellPrefab = &cellPrefab;
    m_name = std::move(name);
    // 12 buffered cells give 3 for padding, while 6 give 1 by the division and are raised to 2.
    m_numPaddingCells = std::max(2, numberBufferedCells / 4);
    m_numBufferedCells = numberBufferedCells;
    m_numTotalCells = numberTotalCells;
    m_scrollView = cellParent.GetComponent<engine::ScrollView>();
    if (!m_scrollView) return DBG::Log("[{0}] has no scroll view", DBG::ERROR, DBG::Main, m_name);
    m_scrollView->restrictWithinPanel = false;  // the list knows its own ends
    m_scrollView->disableDragIfFits = m_scrollView->smoothDragStart = true;
    m_scrollView->disableScrollbarUpdate = true;
    m_scrollView->Init();
    // The scroll view may outlive this list, so both callbacks hold a Ref and check it. Once the
    // list is gone, scrolling is refused.
    m_scrollView->allowScroll = [grid = engine::Ref<RecyclingGrid>(this)](engine::Vector3 delta) {
        return grid ? grid->AllowScroll(delta) : engine::ScrollView::Permission{false, {}};
    };
    m_scrollView->OnMove = [grid = engine::Ref<RecyclingGrid>(this)](engine::Vector3) {
        if (grid) grid->Recycle();
    };
    if (engine::ScrollBar* bar = Bar()) bar->OnChange().AddOnce(engine::Bind<&RecyclingGrid::FollowScrollBar>(this));
    // Update looks at the front cell, so the cells must exist before it runs.
    MakeCells();
    Update();
}

void RecyclingGrid::MakeCells() {
    m_cellPrefab->SetActive(false);
    const int count = m_numPaddingCells + m_numBufferedCells + NUM_END_PADDING_CELLS;
    for (int i = 0; i < count; ++i) {
        m_bufferedCells.push_back({engine::AddChild(*m_cellParent, *m_cellPrefab)});
        if (m_shape.isHorizontal) m_bufferedCells.back().object->SetName("Cell" + std::to_string(i));
    }
    // With 3 padding cells the buffer starts at index -3, which makes item 0 the current cell.
    m_firstIndex = -m_numPaddingCells;
}

void RecyclingGrid::DestroyCells(bool immediate) {
    for (const Cell& cell : std::exchange(m_bufferedCells, {})) {
        if (cell.object) immediate ? cell.object->DestroyNow() : cell.object->Destroy();
    }
}

void RecyclingGrid::Reset() {
    DestroyCells(false);
    OnCellActivated = nullptr;
    m_scrollView = nullptr;
    m_cellParent = m_cellPrefab = nullptr;
    m_firstIndex = m_numPaddingCells = m_numBufferedCells = m_numTotalCells = 0;
}

// --- cells

void RecyclingGrid::Fill(Cell& cell, int index) const {
    const bool isItem = ValidIndex(index);
    cell.object->SetActive(isItem);
    // The callback fills in the content before the cell is measured, since the content can change
    // its size. It runs again for the same index on each new layout, so it must bear repetition.
    if (isItem && OnCellActivated) OnCellActivated(index, *cell.object);
    const engine::Vector3 extents = engine::WidgetBounds(*cell.object).extents;
    cell.size = !isItem                    ? 0
                : m_cellWidthOverride >= 0 ? m_cellWidthOverride
                                           : 2 * (m_shape.isHorizontal ? extents.x : extents.y);
}

void RecyclingGrid::Place(const Cell& cell) const {
    const engine::Bounds bounds = engine::WidgetBounds(*cell.object);
    // start is where the cell's near edge belongs, and the bounds correct for its pivot. With
    // start 200, a left bound of -50 gives x = 250. Vertical lists grow downwards, so a top bound
    // of 40 gives y = -240.
    const auto start = static_cast<float>(cell.start);
    cell.object->SetLocalPosition(m_shape.isHorizontal ? engine::Vector3{start - bounds.Min().x, 0, 0}
                                                       : engine::Vector3{0, -start - bounds.Max().y, 0});
}

// Every cell around the current one, which keeps its place.
void RecyclingGrid::UpdateBuffer(int currentIndex) {
    m_scrollView->KeepPosition();  // the cells are laid around what is in view
    m_firstIndex = currentIndex - m_numPaddingCells;
    Fill(Current(), currentIndex);
    Place(Current());
    // Goes outwards from the current cell, because each start depends on the neighbour's. If that
    // starts at 300 and this cell measures 80, it starts at 220.
    for (int i = m_numPaddingCells - 1; i >= 0; --i) {
        Cell& cell = m_bufferedCells[static_cast<size_t>(i)];
        Fill(cell, m_firstIndex + i);
        cell.start = m_bufferedCells[static_cast<size_t>(i) + 1].start - cell.size;
        Place(cell);
    }
    for (size_t i = static_cast<size_t>(m_numPaddingCells) + 1; i < m_bufferedCells.size(); ++i) {
        Fill(m_bufferedCells[i], m_firstIndex + static_cast<int>(i));
        m_bufferedCells[i].start = m_bufferedCells[i - 1].End();
        Place(m_bufferedCells[i]);
    }
}

void RecyclingGrid::ShiftForwards() {
    Cell cell = m_bufferedCells.front();
    m_bufferedCells.pop_front();
    ++m_firstIndex;
    // The size is read after the pop, so this is the index behind the last cell. With 10 cells
    // from -2 to 7, the front is now -1 and the moved cell gets -1 + 9 = 8.
    Fill(cell, m_firstIndex + static_cast<int>(m_bufferedCells.size()));
    cell.start = m_bufferedCells.back().End();
    Place(cell);
    m_bufferedCells.push_back(cell);
}

void RecyclingGrid::ShiftBackwards() {
    Cell cell = m_bufferedCells.back();
    m_bufferedCells.pop_back();
    --m_firstIndex;
    // Filled first, because the start is counted back from the old front cell by the new size.
    Fill(cell, m_firstIndex);
    cell.start = m_bufferedCells.front().start - cell.size;
    Place(cell);
    m_bufferedCells.push_front(cell);
}

// Moves cells from one end to the other until they cover the view. It stops at the list's ends, because spare cells
// have no size and would keep it going.
void RecyclingGrid::Recycle() {
    if (m_isLocked || !Initialized()) return;
    m_isLocked = true;
    // With cells of 100 from 0 and a view that starts at 250, items 0 and 1 end at 100 and 200 and
    // are passed. Item 2 ends at 300 and becomes the current one.
    const double start = ViewStart();
    while (ValidIndex(CurrentIndex() + 1) && Current().End() <= start) ShiftForwards();
    while (CurrentIndex() > 0 && Current().start > start) ShiftBackwards();
    m_isLocked = false;
    if (!m_isJumping) ClampToEnds();
    UpdateScrollBar();
}

// --- changes of the list

void RecyclingGrid::Update_(bool resetToOrigin) {
    if (!Initialized() || !m_bufferedCells.front().object) return;  // the window is gone
    m_isLocked = true;
    // If the list shrank to 5 items while 9 was current, 4 becomes current. The inner max keeps
    // the upper bound at 0 for an empty list, as std::clamp requires bounds in order.
    UpdateBuffer(resetToOrigin ? 0 : std::clamp(CurrentIndex(), 0, std::max(m_numTotalCells - 1, 0)));
    if (resetToOrigin) m_scrollView->ResetPosition();
    m_isLocked = false;
    UpdateScrollBar();
}

// Once more when the new texts have been laid out.
void RecyclingGrid::RefreshLater(bool resetToOrigin) {
    if (!m_scrollView) return;
    engine::Tween::Wait(m_scrollView.Get(), engine::Clock::FixedStep())
        .OnComplete([grid = engine::Ref<RecyclingGrid>(this), resetToOrigin] {
            if (!grid) return;
            grid->Update_(resetToOrigin);
            grid->ClampToEnds();
        });
}

// Horizontal lists aren't updated again a step later: the caller may scroll to an item right after this call, and it
// has to stay in view.
void RecyclingGrid::Update(bool resetToOrigin) {
    Update_(resetToOrigin);
    m_shape.isHorizontal ? ClampToEnds() : RefreshLater(resetToOrigin);
}

// The cells are filled at once and again a step later, so whatever OnCellActivated reads must
// already contain the change.
void RecyclingGrid::OnItemsChanged(bool resetToOrigin) {
    Update_(resetToOrigin);
    RefreshLater(resetToOrigin);
}

// The item at the view's start stays there.
void RecyclingGrid::OnAdd(int index, bool resetToOriginOnFirst) {
    // Asked before the shift below, which changes the current index.
    const bool resets = resetToOriginOnFirst && OnFirstCell();
    // With item 5 current, an insertion at 2 makes it item 6, and the buffer's indices move along.
    // An insertion at 7 changes nothing here.
    if (CurrentIndex() >= index) ++m_firstIndex;
    ++m_numTotalCells;
    OnItemsChanged(resets);
}

void RecyclingGrid::OnRemove(int index, bool resetToOriginOnFirst) {
    if (CurrentIndex() > 0 && (index < CurrentIndex() || index == m_numTotalCells - 1)) --m_firstIndex;
    --m_numTotalCells;
    OnItemsChanged(resetToOriginOnFirst && OnFirstCell());
}

void RecyclingGrid::Repopulate(engine::SceneObject& cellPrefab, int numberTotalCells) {
    if (!Initialized()) return;
    m_cellPrefab = &cellPrefab;
    m_numTotalCells = numberTotalCells;
    // Destroyed at once, so that old cells don't linger under the parent beside the new ones.
    DestroyCells(true);
    MakeCells();
    OnItemsChanged(true);
}

void RecyclingGrid::ShowElement(int index) {
    if (!Initialized() || !ValidIndex(index)) return;
    m_isLocked = true;
    // The wanted item is laid out where the current cell stood, whatever the distance, so the
    // items between are never filled. The jump then covers what is left: a start of 300 with the
    // view at 340 moves it by -40.
    UpdateBuffer(index);
    m_isLocked = false;
    JumpBy(Current().start - ViewStart());
    ClampToEnds();
    UpdateScrollBar();
}

// --- for those who use it

void RecyclingGrid::CallOnAll(const std::function<void(engine::SceneObject&)>& action) const {
    // Includes the hidden spare cells. The loop runs over a separate list, so an action that makes
    // cells change places doesn't disturb it.
    for (engine::SceneObject* cell : GetCellGameObjects()) action(*cell);
}

void RecyclingGrid::CallOnActive(const std::function<void(engine::SceneObject&)>& action) const {
    for (engine::SceneObject* cell : GetCellGameObjects())
        if (cell->IsActiveSelf()) action(*cell);
}

std::vector<engine::SceneObject*> RecyclingGrid::GetCellGameObjects() const {
    std::vector<engine::SceneObject*> objects;
    for (const Cell& cell : m_bufferedCells)
        if (cell.object) objects.push_back(cell.object.Get());
    return objects;
}

void RecyclingGrid::PrintBuffer() const {
    std::string text = TextFormat::Format("[{0}] current {1} of {2}", m_name, CurrentIndex(), m_numTotalCells);
    // Spare cells appear too, with indices below 0 or past the last item.
    int index = m_firstIndex;
    for (const Cell& cell : m_bufferedCells)
        text += TextFormat::Format("\n{0}: {1} + {2}", index++, cell.start, cell.size);
    DBG::Log(text, DBG::ERROR);
}

}  // namespace game
