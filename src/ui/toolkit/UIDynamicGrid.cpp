/*
 * Lays out equally large children in rows or columns and scales them so that a full line fills the
 * widget. Arrange asks FitLine for the number per line and the scale, works out each child's
 * centre from the pivot, and hands it to Put, which moves the child at once or lets it glide.
 * Adding or removing a child here only sets repositionNow.
 */
#include "ui/toolkit/UIDynamicGrid.h"

#include <algorithm>
#include <cmath>

#include "core/log/DBG.h"
#include "engine/Tween.h"
#include "engine/ui/TemplateText.h"
#include "engine/ui/Templates.h"

namespace game {
namespace {

void BuildDynamicGrid(engine::SceneObject& object, const engine::TemplateAttributes& attributes) {
    auto* grid = object.AddComponent<UIDynamicGrid>();
    grid->ReadOrder(attributes);
    grid->preferedElementSize = attributes.Pair("element", grid->preferedElementSize);
    grid->preferedContainerSize = attributes.Pair("container", grid->preferedContainerSize);
    if (const auto limits = attributes.Numbers("scale"); limits.size() == 2) grid->scaleLimit = {limits[0], limits[1]};
    if (attributes.Flag("columns")) grid->arrangement = UIDynamicGrid::LineDirection::Vertical;
    // The index of the word is cast to Pivot, so the order of the words must match that enum.
    grid->gridPivot = static_cast<engine::Pivot>(attributes.Choice(
        "align", {"top-left", "top", "top-right", "left", "center", "right", "bottom-left", "bottom", "bottom-right"},
        0));
    grid->animateSmoothly = attributes.Flag("smooth");
}
const bool s_dynamicGrid = (engine::Templates::AddKind("dynamicGrid", BuildDynamicGrid), true);

}  // namespace

engine::SceneObject* UIDynamicGrid::GetChild(int index) const {
    const auto children = GetChildList();
    return index >= 0 && index < static_cast<int>(children.size()) ? children[static_cast<size_t>(index)] : nullptr;
}

void UIDynamicGrid::AddChild(const engine::SceneObject* child) {
    if (child) repositionNow = true;
}

void UIDynamicGrid::AddChild(const engine::SceneObject* child, int) {
    if (child && sorting != Sorting::None)
        DBG::Log("The Grid has sorting enabled, so AddChild at index may not work as expected.", DBG::WARN);
    AddChild(child);
}

engine::SceneObject* UIDynamicGrid::RemoveChild(int index) {
    engine::SceneObject* child = GetChild(index);
    if (child) repositionNow = true;
    return child;
}

bool UIDynamicGrid::RemoveChild(const engine::SceneObject* child) {
    const bool isChild = std::ranges::count(GetChildList(), child) > 0;
    if (isChild) repositionNow = true;
    return isChild;
}

// Works along the line: widths for rows, heights for columns. The result is at least 1, which
// Arrange relies on when it divides by it.
int UIDynamicGrid::FitLine(float room) {
    const bool rows = arrangement == LineDirection::Horizontal;
    const float element = rows ? preferedElementSize.x : preferedElementSize.y;
    const float container = rows ? preferedContainerSize.x : preferedContainerSize.y;
    const float ratio = room / container;
    realScale = 1;
    // Written as negated comparisons so that NaN ends here, too; a container of size 0 gives a
    // ratio that isn't finite.
    if (!(element > 0) || !(room > 0) || !std::isfinite(ratio)) return 1;
    float count = std::floor(room / element);
    // Within the limits the number stays that of the preferred container and only the scale
    // changes: with elements of 100, a container of 500 and a room of 540, five children stand at
    // 1.08.
    if (ratio >= scaleLimit.x && ratio <= scaleLimit.y) {
        realScale = ratio;
        return std::max(engine::RoundTowardZero(container / element), 1);
    }
    // Outside the limits the number changes. A room of 430 has a ratio of 0.86, below 0.9: four
    // fit, and 430 / 110 rounded up is four as well, so four stand at 1.075.
    if (ratio < scaleLimit.x)
        count = std::max(count, std::ceil(room / (scaleLimit.y * element)));
    else
        count = std::min(count, std::floor(room / (scaleLimit.x * element)));
    count = std::max(count, 1.0f);
    // The scale follows from the whole number, so that the line fills the room exactly; it isn't
    // clamped to scaleLimit.
    realScale = room / (count * element);
    return engine::RoundTowardZero(count);
}

void UIDynamicGrid::Put(engine::SceneObject& child, engine::Vector2 center) {
    constexpr float GLIDE_SECONDS = 0.25f;
    const engine::Vector3 place{center, child.LocalPosition().z};
    child.SetLocalScale({realScale, realScale, child.LocalScale().z});
    // The first arrangement places children directly, since they have no earlier place in the grid
    // to glide from.
    if (animateSmoothly && m_isArranged)
        engine::Tween::Move(&child, place, GLIDE_SECONDS).With(engine::Ease::CubicOut);
    else
        child.SetLocalPosition(place);
}

engine::Rect UIDynamicGrid::Arrange(const std::vector<engine::SceneObject*>& children) {
    const bool rows = arrangement == LineDirection::Horizontal;
    const engine::Rect own = OwnRect();
    const engine::Vector2 pivot = engine::PivotPoint(gridPivot);  // 0 to 1 from the lower left
    // FitLine also sets realScale, so it must run before the element's size is computed from it.
    const int count = static_cast<int>(children.size()), perLine = FitLine(rows ? own.width : own.height);
    // Rounds up: seven children at three per line make three lines, with a rest of 1.
    const int lines = (count + perLine - 1) / perLine, rest = count % perLine;
    const engine::Vector2 element = preferedElementSize * realScale;
    const float block = static_cast<float>(lines) * (rows ? element.y : element.x);
    // The line that isn't full is at the end opposite the pivot.
    const bool restComesFirst = rest > 0 && (rows ? pivot.y == 0 : pivot.x == 1);

    for (int i = 0; i < count; ++i) {
        const int shifted = restComesFirst ? i + perLine - rest : i;
        const int line = shifted / perLine;
        const bool isRest = rest > 0 && line == (restComesFirst ? 0 : lines - 1);
        const int place = restComesFirst && line == 0 ? i : shifted % perLine;
        const float missing = isRest ? static_cast<float>(perLine - rest) : 0;
        const float across = static_cast<float>(line) + 0.5f;
        // The pivot shares out the gaps of a short line: one child of three with pivot.x 0.5 gets
        // 0 + 2 * 0.5 + 0.5 = 1.5, the middle. Columns run down from the top, hence 1 - pivot.y.
        const float along = static_cast<float>(place) + missing * (rows ? pivot.x : 1 - pivot.y) + 0.5f;
        const engine::Vector2 center =
            rows ? engine::Vector2{own.x + along * element.x,
                                   own.y + block + (own.height - block) * pivot.y - across * element.y}
                 : engine::Vector2{own.x + (own.width - block) * pivot.x + across * element.x,
                                   own.YMax() - along * element.y};
        Put(*children[static_cast<size_t>(i)], center);
    }
    m_isArranged = true;
    return own;
}

}  // namespace game
