/*
 * Arranges the children of an object, either as a table that fills from the right edge or by
 * moving them together around the centre. The table measures its columns and rows first and places
 * the children in a second pass, as a cell's size depends on its whole column and row.
 */
#include "ui/UITableRightAlign.h"

#include <algorithm>
#include <optional>

#include "engine/ui/TemplateText.h"
#include "engine/ui/Templates.h"

namespace game {
namespace {

void BuildRightTable(engine::SceneObject& object, const engine::TemplateAttributes& attributes) {
    auto* table = object.AddComponent<UITableRightAlign>();
    table->ReadOrder(attributes);
    table->columns = attributes.Whole("columns");
    if (attributes.Flag("upwards")) table->direction = UITableRightAlign::Direction::Up;
    // A single number serves both axes, since front and back are then the same.
    if (const auto padding = attributes.Numbers("padding"); !padding.empty())
        table->padding = {padding.front(), padding.back()};
}
// The constant exists only so that the kind is registered during static initialization.
const bool s_rightTable = (engine::Templates::AddKind("rightTable", BuildRightTable), true);
const engine::TemplateComponent<UICenterChildren> s_centerChildren("UICenterChildren");

}  // namespace

engine::Rect UITableRightAlign::Arrange(const std::vector<engine::SceneObject*>& children) {
    if (children.empty()) return {};
    // Without a number of columns everything goes into one row. The row count below rounds up: 7
    // children in 3 columns make 3 rows.
    const size_t perRow = columns > 0 ? static_cast<size_t>(columns) : children.size();
    std::vector<float> widths(std::min(perRow, children.size())), heights((children.size() + perRow - 1) / perRow);
    for (size_t i = 0; i < children.size(); ++i) {
        const engine::Rect rect = RectOf(*children[i]);
        widths[i % perRow] = std::max(widths[i % perRow], rect.width + padding.x * 2);
        heights[i / perRow] = std::max(heights[i / perRow], rect.height + padding.y * 2);
    }
    const engine::Rect own = OwnRect();
    const float step = direction == Direction::Down ? -1.0f : 1.0f;
    float y = direction == Direction::Down ? own.YMax() : own.y, x = own.XMax();
    float width = 0, height = 0;
    for (const float w : widths) width += w;
    for (size_t i = 0; i < children.size(); ++i) {
        const size_t column = i % perRow, row = i / perRow;
        if (column == 0) x = own.XMax();
        // Column 0 is the rightmost. From an edge at 100, widths of 30 and 20 put the cells at 70
        // and 50.
        x -= widths[column];
        const float middle = y + step * heights[row] * 0.5f;
        MoveTo(*children[i], {x + padding.x, middle - RectOf(*children[i]).height * 0.5f});
        // The last row may be short, so the last child closes it as well.
        if (column + 1 == perRow || i + 1 == children.size()) {
            y += step * heights[row];
            height += heights[row];
        }
    }
    return {own.XMax() - width, direction == Direction::Down ? own.YMax() - height : own.y, width, height};
}

void UICenterChildren::ReadSettings(const engine::TemplateAttributes& attributes) {
    // The index is cast, so the names must stand in the order of the Direction values.
    direction = static_cast<Direction>(attributes.Choice("center", {"none", "x", "y", "both"}, 3));
    everyFrame = !attributes.Flag("once");
}

// Its own widget doesn't count: children that fit into that would never move.
void UICenterChildren::Recenter() {
    if (direction == Direction::None) return;
    std::optional<engine::Bounds> all;
    for (const engine::SceneObject* child : Object().Children()) {
        if (!child->IsActiveSelf()) continue;
        const engine::Bounds bounds = engine::WidgetBounds(Object(), *child);
        // Starting with the first child keeps the origin out of the bounds, which would pull the
        // centre towards it.
        if (!all) all = bounds;
        all->Encapsulate(bounds.Min());
        all->Encapsulate(bounds.Max());
    }
    if (!all) return;
    // A centre at (20, -5) moves all children by (-20, 5). After that the way is zero, and the
    // next call changes nothing.
    const engine::Vector3 way{direction == Direction::Vertical ? 0 : -all->center.x,
                              direction == Direction::Horizontal ? 0 : -all->center.y, 0};
    if (way == engine::Vector3{}) return;
    for (engine::SceneObject* child : Object().Children())
        if (child->IsActiveSelf()) child->SetLocalPosition(child->LocalPosition() + way);
}

void UICenterChildren::Update(float) {
    if (everyFrame || std::exchange(repositionNow, false)) Recenter();
}

}  // namespace game
