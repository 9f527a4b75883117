/*
 * Places the children of grids, tables and flows. Each Arrange measures the children, fits its own
 * widget to them if asked, reads its rectangle again and then moves the children, as fitting can
 * change the rectangle that places are counted from. The result is the area taken up, in the
 * object's own coordinates. Lines run downwards from the upper edge although y grows upwards,
 * unless a table is set to grow upwards.
 */
#include "engine/ui/Grid.h"

#include <algorithm>

#include "engine/ui/Panel.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TemplateText.h"

namespace engine {
namespace {

// The widget of an arrangement takes the size of its content and keeps its upper left corner. Where its anchors stretch
// it, they decide.
void FitTo(const Component& arrangement, float width, float height) {
    auto* widget = arrangement.GetComponent<Widget>();
    // A panel keeps its size, whatever it contains.
    if (!widget || dynamic_cast<Panel*>(widget)) return;
    const Rect rect = widget->RectInParent();
    const Anchors& anchors = widget->GetAnchors();
    if (anchors.left.on && anchors.right.on) width = rect.width;
    if (anchors.bottom.on && anchors.top.on) height = rect.height;
    // The lower edge moves so that the upper one stays: from y 0 and height 100 to height 40 gives
    // y 60.
    widget->SetRect({rect.x, rect.YMax() - height, width, height});
}

}  // namespace

// --- grid

int Grid::PerLine(int count) const {
    if (maxPerLine > 0) return maxPerLine;
    // Zero puts all children in one line; below zero, as many as the rectangle has room for. The
    // result is at least 1, because Arrange divides by it.
    if (maxPerLine == 0 || !HasRect()) return std::max(count, 1);
    const Rect own = OwnRect();
    const float room = direction == Direction::Horizontal ? own.width / cellWidth : own.height / cellHeight;
    // The small addition keeps a cell that fits exactly but comes out as 2.9999 after the
    // division.
    return std::max(RoundDown(room + 0.001), 1);
}

Rect Grid::Arrange(const std::vector<SceneObject*>& children) {
    const int count = static_cast<int>(children.size());
    const bool rows = direction == Direction::Horizontal;
    m_perLine = PerLine(count);
    // Rounds up: 7 children with 3 per line make 3 lines. No children make 0 lines and an empty
    // area.
    const int lines = (count + m_perLine - 1) / m_perLine, inLine = std::min(count, m_perLine);
    const float width = cellWidth * static_cast<float>(rows ? inLine : lines);
    const float height = cellHeight * static_cast<float>(rows ? lines : inLine);

    const bool hasRect = HasRect();
    if (hasRect && fitsContent) {
        const Rect own = OwnRect();
        // Where the line's length decides how many cells fit, that length is kept. Shrinking it to
        // the cells would feed back into the next count.
        FitTo(*this, rows && maxPerLine < 0 ? own.width : width, !rows && maxPerLine < 0 ? own.height : height);
    }
    const Rect own = OwnRect();
    const Vector2 pivot = PivotPoint(align);
    // Spare room is split by the pivot: 300 wide with 240 of cells and a pivot of 0.5 starts 30
    // from the left. Without a widget, half a cell of offset puts the first child's centre on the
    // origin.
    m_firstCorner =
        hasRect ? Vector2{own.x + (own.width - width) * pivot.x, own.YMax() - (own.height - height) * (1 - pivot.y)}
                : Vector2{-cellWidth * 0.5f, cellHeight * 0.5f};

    // ChildrenIn may work out cells from child indices only if child i sits in cell i, so nothing
    // may be sorted or left out.
    m_plain = sorting == Sorting::None && count == Object().ChildCount();
    for (int i = 0; i < count; ++i) {
        const int line = i / m_perLine, place = i % m_perLine;
        // Cells lacking in an incomplete last line. With 7 children in threes, the last line lacks
        // 2, and a pivot of 0.5 shifts its single child by 1 cell, into the middle. A single line
        // needs no shift, as the width or height already counts just its cells.
        const int missing = line == lines - 1 && lines > 1 ? m_perLine - (count - line * m_perLine) : 0;
        const float shift = static_cast<float>(missing) * (rows ? pivot.x : 1 - pivot.y);
        const float column = rows ? static_cast<float>(place) + shift : static_cast<float>(line);
        const float row = rows ? static_cast<float>(line) : static_cast<float>(place) + shift;
        const Vector2 center{m_firstCorner.x + (column + 0.5f) * cellWidth,
                             m_firstCorner.y - (row + 0.5f) * cellHeight};
        SceneObject& child = *children[static_cast<size_t>(i)];
        if (hasRect) {
            const Rect now = RectOf(child);
            // Children keep their size and are centred in the cell; MoveTo wants the lower left
            // corner.
            MoveTo(child, center - now.Size() * 0.5f);
        } else {
            child.SetLocalPosition({center, child.LocalPosition().z});
        }
    }
    return {m_firstCorner.x, m_firstCorner.y - height, width, height};
}

std::pair<int, int> Grid::ChildrenIn(const Rect& local) const {
    const int count = Object().ChildCount();
    if (!m_plain || count == 0) return {0, count};
    const bool rows = direction == Direction::Horizontal;
    // A line's neighbours count too: a cell's content may be a little bigger than the cell.
    const float from = rows ? (m_firstCorner.y - local.YMax()) / cellHeight : (local.x - m_firstCorner.x) / cellWidth;
    const float to = rows ? (m_firstCorner.y - local.y) / cellHeight : (local.XMax() - m_firstCorner.x) / cellWidth;
    const int64_t first = std::max<int64_t>(RoundDown(from) - int64_t{1}, 0), last = RoundDown(to) + int64_t{2};
    return {static_cast<int>(std::clamp<int64_t>(first * m_perLine, 0, count)),
            static_cast<int>(std::clamp<int64_t>(last * m_perLine, 0, count))};
}

// --- table

void Table::ReadLayout(const TemplateAttributes& attributes) {
    ReadOrder(attributes);
    columns = attributes.Whole("columns");
    direction = attributes.Flag("upwards") ? Direction::Up : Direction::Down;
    keepWithinPanel = attributes.Flag("within-panel");
    // A single number is front and back at once, so it serves for both axes.
    if (const auto around = attributes.Numbers("padding"); !around.empty()) padding = {around.front(), around.back()};
}

Rect Table::Arrange(const std::vector<SceneObject*>& children) {
    if (children.empty()) return {};
    // Without a number of columns, everything stands in one row.
    const size_t perRow = columns > 0 ? static_cast<size_t>(columns) : children.size();
    std::vector<float> widths(std::min(perRow, children.size())), heights((children.size() + perRow - 1) / perRow);
    for (size_t i = 0; i < children.size(); ++i) {
        const Rect rect = RectOf(*children[i]);
        // A column is as wide as its widest child and a row as high as its highest, each with
        // padding on both sides.
        widths[i % perRow] = std::max(widths[i % perRow], rect.width + padding.x * 2);
        heights[i / perRow] = std::max(heights[i / perRow], rect.height + padding.y * 2);
    }
    float width = 0, height = 0;
    for (const float w : widths) width += w;
    for (const float h : heights) height += h;
    if (fitsContent) FitTo(*this, width, height);

    const Rect own = OwnRect();
    const float step = direction == Direction::Down ? -1.0f : 1.0f;
    float y = direction == Direction::Down ? own.YMax() : own.y;
    for (size_t row = 0; row < heights.size(); ++row) {
        float taken = 0;
        const float middle = y + step * heights[row] * 0.5f;
        for (size_t i = row * perRow; i < std::min((row + 1) * perRow, children.size()); ++i) {
            // Gives the column's left edge in both cases. Growing left from 200, columns of 50 and
            // 80 start at 150 and 70.
            const float x = growsLeft ? own.XMax() - taken - widths[i % perRow] : own.x + taken;
            // Children stand at the left of their column but in the vertical middle of their row.
            MoveTo(*children[i], {x + padding.x, middle - RectOf(*children[i]).height * 0.5f});
            taken += widths[i % perRow];
        }
        y += step * heights[row];
    }
    if (keepWithinPanel) {
        // The search starts at the parent, so a panel on the table's own object isn't taken. It
        // comes after the placing, because the bounds depend on where the children stand.
        auto* panel = Object().Parent() ? Object().Parent()->GetComponentInParent<Panel>() : nullptr;
        if (panel) panel->ConstrainTargetToBounds(Object());
        if (auto* scroll = panel ? panel->GetComponent<ScrollView>() : nullptr) scroll->UpdateScrollbars();
    }
    return {growsLeft ? own.XMax() - width : own.x, direction == Direction::Down ? own.YMax() - height : own.y, width,
            height};
}

// --- row, column and stack

namespace {

// Sizes a child along one axis, if it has a size of its own to set.
void SetExtent(SceneObject& child, bool horizontal, float extent) {
    if (auto* widget = child.GetComponent<Widget>()) {
        horizontal ? widget->SetWidth(extent) : widget->SetHeight(extent);
    }
}

// Start and Stretch both give the near edge. An extent of 40 in a room of 100 from 0 goes to 30
// when centred and to 60 at the end; one larger than the room sticks out.
float Aligned(Flow::Align align, float from, float room, float extent) {
    switch (align) {
        case Flow::Align::Center:
            return from + (room - extent) * 0.5f;
        case Flow::Align::End:
            return from + room - extent;
        default:
            return from;
    }
}

}  // namespace

// Children of a stack lie over each other, each aligned in both directions by the same setting.
Rect Flow::ArrangeStack(const std::vector<SceneObject*>& children, const Rect& inner) {
    for (SceneObject* child : children) {
        if (align == Align::Stretch) {
            SetExtent(*child, true, inner.width);
            SetExtent(*child, false, inner.height);
        }
        const Vector2 size = RectOf(*child).Size();
        const float top = Aligned(align, 0, inner.height, size.y);  // start is the top
        MoveTo(*child, {Aligned(align, inner.x, inner.width, size.x), inner.YMax() - top - size.y});
    }
    return inner;
}

Rect Flow::Arrange(const std::vector<SceneObject*>& children) {
    const bool row = axis == Axis::Row, stack = axis == Axis::Stack;
    // A flow that takes its length from its content has no spare room to share out, so grow is
    // ignored there and such children count with their own size.
    const bool grows = !stack && !(row ? fitsWidth : fitsHeight);
    // Children are stretched across first, because a wrapped text answers with another height.
    const auto innerRect = [this] {
        const Rect own = OwnRect();
        return Rect{own.x + paddingLeft, own.y + paddingBottom, std::max(own.width - paddingLeft - paddingRight, 0.0f),
                    std::max(own.height - paddingTop - paddingBottom, 0.0f)};
    };
    Rect inner = innerRect();
    // One gap fewer than children: 3 with a spacing of 10 take 20. The test for empty matters, as
    // the unsigned size minus 1 would wrap around.
    float along = children.empty() || stack ? 0 : spacing * static_cast<float>(children.size() - 1);
    float across = 0, grown = 0;
    for (SceneObject* child : children) {
        const auto* widget = child->GetComponent<Widget>();
        // If the size across comes from the content, it isn't known yet, and stretching waits for
        // the second loop.
        if (align == Align::Stretch && !stack && !(row ? fitsHeight : fitsWidth)) {
            SetExtent(*child, !row, row ? inner.height : inner.width);
        }
        const Vector2 size = RectOf(*child).Size();
        // A growing child adds its weight instead of its present size, which would otherwise eat
        // into the room that it is about to get.
        const float grow = widget && grows ? widget->grow : 0;
        grown += grow;
        if (stack) {
            // In a stack the children share the height, so the highest counts instead of the sum.
            along = std::max(along, size.y);
        } else if (grow <= 0) {
            along += row ? size.x : size.y;
        }
        across = std::max(across, row ? size.y : size.x);
    }
    if (fitsWidth || fitsHeight) {
        const Rect own = OwnRect();
        const float width = (row ? along : across) + paddingLeft + paddingRight;
        const float height = (row ? across : along) + paddingTop + paddingBottom;
        // Each axis is fitted by itself; one that isn't fitted keeps its present size.
        FitTo(*this, fitsWidth ? width : own.width, fitsHeight ? height : own.height);
        inner = innerRect();
    }
    if (stack) return ArrangeStack(children, inner);

    const float room = row ? inner.width : inner.height, crossRoom = row ? inner.height : inner.width;
    // With a room of 300, gaps of 20 and a fixed child of 80, 200 are free; weights of 1 and 3 get
    // 50 and 150. Children that need more than the room leave 0, not a negative size.
    const float free = std::max(room - along, 0.0f);
    // Growing children fill the room, which leaves justify nothing to distribute.
    float at = grown > 0 ? 0 : Aligned(justify, 0, room, along);
    for (SceneObject* child : children) {
        const auto* widget = child->GetComponent<Widget>();
        if (grown > 0 && widget && widget->grow > 0) SetExtent(*child, row, free * widget->grow / grown);
        // Done again for children stretched above, because fitting may have changed the room
        // across.
        if (align == Align::Stretch) SetExtent(*child, !row, crossRoom);
        // Measured only now, since both calls above can change the size that the next child's
        // place depends on.
        const Vector2 size = RectOf(*child).Size();
        const float cross = Aligned(align, 0, crossRoom, row ? size.y : size.x);
        MoveTo(*child, row ? Vector2{inner.x + at, inner.YMax() - cross - size.y}
                           : Vector2{inner.x + cross, inner.YMax() - at - size.y});
        at += (row ? size.x : size.y) + spacing;
    }
    // This is the padded inside of the flow, even if the children take less or more.
    return inner;
}

}  // namespace engine
