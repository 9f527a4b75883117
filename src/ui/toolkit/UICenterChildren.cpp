/*
 * Shifts the active children of an object by one common step, so that the middle of their joint
 * bounds falls on the object's origin while their distances to each other stay. It runs at the
 * start, then in every frame or on request.
 */
#include "ui/toolkit/UICenterChildren.h"

#include <optional>
#include <utility>

#include "engine/ui/TemplateText.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widget.h"

namespace game {
namespace {

const engine::TemplateComponent<UICenterChildren> s_centerChildren("UICenterChildren");

}  // namespace

void UICenterChildren::ReadSettings(const engine::TemplateAttributes& attributes) {
    // The choice's index is cast, so the words must keep the order of Direction; 3 is Both.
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
        if (!all) all = bounds;
        all->Encapsulate(bounds.Min());
        all->Encapsulate(bounds.Max());
    }
    if (!all) return;
    // Children that reach from x 20 to 120 have their middle at 70, so each moves by -70.
    const engine::Vector3 way{direction == Direction::Vertical ? 0 : -all->center.x,
                              direction == Direction::Horizontal ? 0 : -all->center.y, 0};
    if (way == engine::Vector3{}) return;
    for (engine::SceneObject* child : Object().Children())
        if (child->IsActiveSelf()) child->SetLocalPosition(child->LocalPosition() + way);
}

void UICenterChildren::Update(float) {
    // The exchange stands first so that a request is used up even when everyFrame is set.
    if (std::exchange(repositionNow, false) || everyFrame) Recenter();
}

}  // namespace game
