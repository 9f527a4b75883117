#include <algorithm>

#include "engine/ui/Widgets.h"
#include "ui/toolkit/RecyclingGrid.h"

// Which part of the list is in view, how far that may move, and the bar that shows it.
namespace game {
namespace {

constexpr double MAX_STEP = 600;  // of the content at once, so that no frame fills cells without end

}  // namespace

double RecyclingGrid::ViewStart() const {
    const engine::Rect view = m_scrollView->GetPanel()->LocalRect();
    return m_shape.isHorizontal ? view.x : -view.YMax();
}

double RecyclingGrid::ViewLength() const {
    const engine::Rect view = m_scrollView->GetPanel()->LocalRect();
    return m_shape.isHorizontal ? view.width : view.height;
}

const RecyclingGrid::Cell* RecyclingGrid::FindItem(int index) const {
    const int place = index - m_firstIndex;
    return place >= 0 && place < static_cast<int>(m_bufferedCells.size()) ? &m_bufferedCells[static_cast<size_t>(place)]
                                                                          : nullptr;
}

// An end whose item has no cell yet is further away than one step goes.
double RecyclingGrid::MayMove(double step) const {
    step = std::clamp(step, -MAX_STEP, MAX_STEP);
    const Cell* first = FindItem(0);
    const Cell* last = FindItem(m_numTotalCells - 1);
    if (step < 0 && first) return std::min(std::max(step, first->start - m_shape.startMargin - ViewStart()), 0.0);
    if (step > 0 && last)
        return std::max(std::min(step, last->End() + m_shape.endMargin - ViewStart() - ViewLength()), 0.0);
    return step;
}

engine::Vector3 RecyclingGrid::ToContent(double step, engine::Vector3 rest) const {
    const auto way = static_cast<float>(step);
    return m_shape.isHorizontal ? engine::Vector3{-way, rest.y, rest.z} : engine::Vector3{rest.x, way, rest.z};
}

engine::ScrollView::Permission RecyclingGrid::AllowScroll(engine::Vector3 delta) const {
    if (m_isJumping) return {true, delta};
    if (m_isLocked || m_numTotalCells == 0 || !Initialized()) return {false, {}};
    return {true, ToContent(MayMove(m_shape.isHorizontal ? -delta.x : delta.y), delta)};
}

// Back to an end of the list when the view has got beyond it: by a step towards items that had no cell yet, or because
// items were removed. Each jump may bring an end into the cells. In a hidden window, whose items have no size, the two
// ends would send the view to each other for ever.
void RecyclingGrid::ClampToEnds() {
    constexpr int MOST_JUMPS = 100;
    for (int i = 0; i < MOST_JUMPS; ++i) {
        const double step = StepToEnds();
        if (step == 0) return;
        JumpBy(step);
    }
}

double RecyclingGrid::StepToEnds() const {
    if (!Initialized() || m_numTotalCells == 0) return 0;
    constexpr double CLOSE_ENOUGH = 0.5;
    const Cell* first = FindItem(0);
    const Cell* last = FindItem(m_numTotalCells - 1);
    const double before = first ? first->start - m_shape.startMargin - ViewStart() : 0;
    const double beyond = last ? ViewStart() + ViewLength() - last->End() - m_shape.endMargin : 0;
    if (before > CLOSE_ENOUGH) return before;
    if (beyond <= CLOSE_ENOUGH) return 0;
    // A list that is shorter than the view stays where it began, without the margin that a finger may uncover.
    const double toFirst = first ? std::min(first->start - ViewStart(), 0.0) : -MAX_STEP;
    return std::max(MayMove(-beyond), toFirst);
}

void RecyclingGrid::JumpBy(double step) {
    if (step == 0) return;
    m_isJumping = true;
    m_scrollView->MoveRelative(ToContent(step, {}));
    m_isJumping = false;
}

engine::ScrollBar* RecyclingGrid::Bar() const {
    return (m_shape.isHorizontal ? m_scrollView->horizontalScrollBar : m_scrollView->verticalScrollBar).Get();
}

// Where the list begins and ends, as if the items without a cell were as big as those with one are on average.
std::pair<double, double> RecyclingGrid::EstimateEnds() const {
    const int first = std::max(m_firstIndex, 0);
    const int end = std::min(m_firstIndex + static_cast<int>(m_bufferedCells.size()), m_numTotalCells);
    if (end <= first) return {};
    const double from = FindItem(first)->start, to = FindItem(end - 1)->End(), size = (to - from) / (end - first);
    return {from - size * first, to + size * (m_numTotalCells - end)};
}

void RecyclingGrid::UpdateScrollBar() {
    engine::ScrollBar* bar = Bar();
    if (!bar) return;
    const auto [start, end] = EstimateEnds();
    const double all = end - start + m_shape.endMargin, shown = ViewLength();
    bar->mIgnoreCallbacks = true;
    bar->SetBarSize(all > shown ? static_cast<float>(shown / all) : 1);
    bar->SetValue(all > shown ? static_cast<float>((ViewStart() - start) / (all - shown)) : 0);
    bar->mIgnoreCallbacks = false;
}

// Scrolls the list when the player drags the scroll bar.
void RecyclingGrid::FollowScrollBar(float share) {
    if (!Initialized() || Bar()->mIgnoreCallbacks) return;
    ShowElement(engine::RoundHalfAway(share * static_cast<float>(m_numTotalCells - 1)));
}

}  // namespace game
