/*
 * Draws the widgets below a host object in world space and finds the touch areas under a point.
 * Each host caches its active widgets and areas; Refresh rebuilds them once UiTree::Structure()
 * has changed, and both drawing and WorldArea call it first. Enabled hosts stand in one shared
 * list, which AddHits goes through.
 */
#include "engine/ui/WorldWidgets.h"

#include <algorithm>
#include <cmath>

#include "engine/Camera.h"
#include "engine/text/StretchedText.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/TouchArea.h"
#include "engine/ui/UiTree.h"

namespace engine {
namespace {

std::vector<WorldWidgets*>& LiveWorldWidgets() {
    // Never deleted, so that hosts disabled while the program exits still find the list.
    static auto* list = new std::vector<WorldWidgets*>;
    return *list;
}

}  // namespace

void WorldWidgets::OnEnable() {
    Drawable::OnEnable();
    LiveWorldWidgets().push_back(this);
    m_listed = 0;
}

void WorldWidgets::OnDisable() {
    std::erase(LiveWorldWidgets(), this);
    Drawable::OnDisable();
}

void WorldWidgets::Refresh() const {
    if (m_listed == UiTree::Structure()) return;
    m_listed = UiTree::Structure();
    m_widgets.clear();
    m_areas.clear();
    Object().GetComponentsInChildren(m_widgets);
    Object().GetComponentsInChildren(m_areas);
    std::erase_if(m_widgets, [](const Widget* widget) { return !widget->IsActiveAndEnabled(); });
    std::erase_if(m_areas, [](const TouchArea* area) { return !area->IsActiveAndEnabled(); });
    // Stable, so widgets of equal depth keep the order in which they were collected.
    std::stable_sort(m_widgets.begin(), m_widgets.end(),
                     [](const Widget* a, const Widget* b) { return a->Depth() < b->Depth(); });
}

Rect WorldWidgets::WorldArea() const {
    Refresh();
    if (m_widgets.empty()) return {};
    const Vector2 center = Object().Position().XY();
    float farthest = 0;  // buttons may be moved away, to stay on the screen
    for (const TouchArea* area : m_areas)
        farthest = std::max(farthest, (area->Object().Position().XY() - center).Length());
    // With the farthest area at 100, reach 450 and scale 0.5, end is 100 + 225 = 325 and the
    // square 650 wide. The absolute value allows for mirrored objects.
    const float end = farthest + reach * std::abs(Object().LossyScale().x);
    return {center.x - end, center.y - end, 2 * end, 2 * end};
}

void WorldWidgets::Draw() {
    Refresh();
    constexpr float INVISIBLE = 0.001f;
    const StretchedText stretched(zooms);
    for (Widget* widget : m_widgets) {
        if (widget->FinalAlpha() < INVISIBLE) continue;
        const Widget* above = widget->ParentWidget();
        widget->Draw(above ? above->FinalAlpha() : 1.0f);
    }
}

const std::vector<WorldWidgets*>& WorldWidgets::All() {
    return LiveWorldWidgets();
}

void WorldWidgets::AddHits(Vector2 point, std::vector<Touches::Hit>& hits) {
    const Vector2 pixel = Canvas::PointToPixel(point);
    std::vector<std::pair<float, TouchArea*>> found;  // by distance
    for (const WorldWidgets* host : LiveWorldWidgets()) {
        const Camera* camera = host->IsVisible() ? Camera::Showing(host->Object().Layer()) : nullptr;
        if (!camera) continue;
        const Vector2 place = camera->ScreenToWorld(pixel).XY();
        // WorldArea also refreshes m_areas, so it has to run before the loop below.
        if (!host->WorldArea().Contains(place)) continue;
        for (auto area = host->m_areas.rbegin(); area != host->m_areas.rend(); ++area) {
            if ((*area)->Contains(place)) found.emplace_back(host->Depth(), *area);
        }
    }
    // Stable, so that areas of one host stay front to back, as the reversed loop found them.
    std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    int depth = -1;
    // Depths run -2, -3 and so on, below any order number of a shown canvas widget.
    for (const auto& [distance, area] : found) hits.push_back({area, &area->Object(), --depth});
}

}  // namespace engine
