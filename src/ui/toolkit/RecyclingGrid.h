#pragma once

#include <deque>
#include <functional>
#include <string>

#include "engine/Math.h"
#include "engine/Ref.h"
#include "engine/ui/ScrollView.h"

namespace engine {
class SceneObject;
}

namespace game {

// Shows a list of any length in a scroll view with a few cells: the one that leaves the view at one end comes back at
// the other and is filled anew. Cells may differ in size; each is measured once it is filled.
//
//     m_list.OnCellActivated = [this](int index, engine::SceneObject& cell) { Fill(cell, m_players[index]); };
//     m_list.Init(scroll, slot, 7, m_players.size(), "players");
//
// The window owns it. Lengths run from the list's start: downwards, or to the right.
class RecyclingGrid : public engine::Referable {
  public:
    static constexpr int NUM_END_PADDING_CELLS = 2;

    std::function<void(int index, engine::SceneObject& cell)> OnCellActivated;

    // numberBufferedCells: as many as cover the view.
    void Init(engine::SceneObject& cellParent, engine::SceneObject& cellPrefab, int numberBufferedCells,
              int numberTotalCells, std::string name);
    void SetNumTotalCells(int count) { m_numTotalCells = count; }                  // followed by Update
    void SetCurrentIndex(int index) { m_firstIndex = index - m_numPaddingCells; }  // followed by Update, too
    void Update_(bool resetToOrigin);                                              // fills every cell anew
    void Update(bool resetToOrigin = true);  // likewise; a list that runs downwards once more a step later
    void OnAdd(int index, bool resetToOriginOnFirst);
    void OnRemove(int index, bool resetToOriginOnFirst);
    void Repopulate(engine::SceneObject& cellPrefab, int numberTotalCells);
    void Reset();

    void CallOnAll(const std::function<void(engine::SceneObject&)>& action) const;
    void CallOnActive(const std::function<void(engine::SceneObject&)>& action) const;
    std::vector<engine::SceneObject*> GetCellGameObjects() const;  // as they follow each other
    bool OnFirstCell() const { return CurrentIndex() == 0; }
    bool ValidIndex(int index) const { return index >= 0 && index < m_numTotalCells; }
    int CurrentIndex() const { return m_firstIndex + m_numPaddingCells; }  // of the item at the view's start
    bool Initialized() const { return m_scrollView && !m_bufferedCells.empty(); }
    void PrintBuffer() const;

  protected:
    struct Shape {
        bool isHorizontal;
        double startMargin, endMargin;  // how far the view goes beyond the first and the last item
    };
    explicit RecyclingGrid(Shape shape) : m_shape(shape) {}
    void ShowElement(int index);
    double m_cellWidthOverride = -1;  // of every cell; below 0 each is measured

  private:
    struct Cell {
        engine::Ref<engine::SceneObject> object;
        double start = 0, size = 0;
        double End() const { return start + size; }
    };

    Cell& Current() { return m_bufferedCells[static_cast<size_t>(m_numPaddingCells)]; }
    void MakeCells();
    void DestroyCells(bool immediate);
    void Fill(Cell& cell, int index) const;
    void Place(const Cell& cell) const;
    void UpdateBuffer(int currentIndex);
    void RefreshLater(bool resetToOrigin);
    void OnItemsChanged(bool resetToOrigin);
    void Recycle();
    void ShiftForwards();
    void ShiftBackwards();
    void ClampToEnds();
    double StepToEnds() const;
    void JumpBy(double step);
    engine::ScrollBar* Bar() const;
    void UpdateScrollBar();
    void FollowScrollBar(float share);

    double ViewStart() const;
    double ViewLength() const;
    const Cell* FindItem(int index) const;
    std::pair<double, double> EstimateEnds() const;
    double MayMove(double step) const;  // as much of the step as the list's ends allow
    engine::Vector3 ToContent(double step, engine::Vector3 rest) const;
    engine::ScrollView::Permission AllowScroll(engine::Vector3 delta) const;

    const Shape m_shape;
    std::deque<Cell> m_bufferedCells;
    int m_firstIndex = 0;  // of the item in the first cell; below 0 for spare cells before the list
    int m_numPaddingCells = 0, m_numBufferedCells = 0, m_numTotalCells = 0;
    engine::Ref<engine::SceneObject> m_cellParent, m_cellPrefab;
    engine::Ref<engine::ScrollView> m_scrollView;
    std::string m_name;
    bool m_isLocked = false;   // while the cells change, the content doesn't move
    bool m_isJumping = false;  // any distance at once
};

class InfiniteScrollingGridHelper final : public RecyclingGrid {
  public:
    static constexpr double END_PADDING = 40;

    InfiniteScrollingGridHelper()
        : RecyclingGrid({.isHorizontal = false, .startMargin = 0, .endMargin = END_PADDING}) {}
    void GoToElement(int) {}
};

class InfiniteHorizontalScrollingGridHelper final : public RecyclingGrid {
  public:
    InfiniteHorizontalScrollingGridHelper()
        : RecyclingGrid({.isHorizontal = true, .startMargin = 10, .endMargin = 45}) {}
    void Init(engine::SceneObject& cellParent, engine::SceneObject& cellPrefab, int numberBufferedCells,
              int numberTotalCells, std::string name, double cellWidthOverride = -1) {
        m_cellWidthOverride = cellWidthOverride;
        RecyclingGrid::Init(cellParent, cellPrefab, numberBufferedCells, numberTotalCells, std::move(name));
    }
    void GoToElement(int elementNum) { ShowElement(elementNum); }
};

}  // namespace game
