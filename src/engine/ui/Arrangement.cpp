/*
 * The common part of components that lay out the children of an object. Setting the request to
 * true puts the component on UiTree's list; Reposition then collects and sorts the children, hands
 * them to Arrange and keeps what it returns in m_content. The rectangle helpers work in the
 * parent's coordinates, so an Arrange can place children without regard to their pivot or scale.
 */
#include "engine/ui/Arrangement.h"

#include <algorithm>

#include "engine/ui/TemplateText.h"
#include "engine/ui/UiTree.h"

namespace engine {

// What isn't listed, such as m_busy and m_onReposition, starts from its default, so a copy isn't
// born in the middle of a pass and takes no listeners along.
Arrangement::Arrangement(const Arrangement& other)
    : Component(other),
      hideInactive(other.hideInactive),
      autoReposition(other.autoReposition),
      sorting(other.sorting),
      onCustomSort(other.onCustomSort),
      m_content(other.m_content) {}

Arrangement::Request& Arrangement::Request::operator=(bool due) {
    // Only the change from not due to due adds to the list, so repeated requests add one entry. A
    // request made while inactive is dropped, which leaves the way free for a later one.
    if (due && !m_due && m_owner->IsActiveAndEnabled()) UiTree::AddArrangement(m_owner);
    m_due = due && m_owner->IsActiveAndEnabled();
    return *this;
}

std::vector<SceneObject*> Arrangement::GetChildList() const {
    std::vector<SceneObject*> children;
    children.reserve(Object().Children().size());
    for (SceneObject* child : Object().Children()) {
        if (child->IsDying() || (hideInactive && !child->IsActiveSelf())) continue;
        const auto* widget = child->GetComponent<Widget>();
        // Children without a widget take part too; only a widget can opt out.
        if (!widget || !widget->ignoreLayout) children.push_back(child);
    }
    const auto sort = [&children](auto comesFirst) {
        // A stable sort keeps children that compare equal in their order under the parent, so they
        // don't swap places from one pass to the next.
        std::stable_sort(children.begin(), children.end(),
                         [comesFirst](const SceneObject* a, const SceneObject* b) { return comesFirst(*a, *b); });
    };
    using Child = const SceneObject&;
    switch (sorting) {
        case Sorting::None:
            break;
        case Sorting::Alphabetic:
            sort([](Child a, Child b) { return a.Name() < b.Name(); });
            break;
        case Sorting::Horizontal:
            sort([](Child a, Child b) { return a.LocalPosition().x < b.LocalPosition().x; });
            break;
        case Sorting::Vertical:
            // y counts upwards, so the larger value comes first and the list runs from top to
            // bottom.
            sort([](Child a, Child b) { return a.LocalPosition().y > b.LocalPosition().y; });
            break;
        case Sorting::Custom:
            if (onCustomSort) sort([this](Child a, Child b) { return onCustomSort(a, b) < 0; });
            break;
    }
    return children;
}

void Arrangement::Reposition() {
    // Moving children can lead back here, and the inner call must not start a second pass.
    if (m_busy) return;
    m_busy = true;
    // Cleared before arranging, so a request that comes up meanwhile is put on the list again and
    // not lost.
    repositionNow = false;
    m_content = Arrange(GetChildList());
    m_busy = false;
    // Called after m_busy is cleared, so a listener may call Reposition itself.
    if (!m_onReposition.IsEmpty()) m_onReposition();
}

void Arrangement::ReadOrder(const TemplateAttributes& attributes) {
    // The choice is cast straight to Sorting, so the names must stay in the order of its values.
    sorting = static_cast<Sorting>(attributes.Choice("sort", {"none", "name", "x", "y", "custom"}, 0));
    hideInactive = attributes.Flag("hide-inactive", true);
}

Rect Arrangement::OwnRect() const {
    const auto* widget = GetComponent<Widget>();
    return widget ? widget->LocalRect() : Rect{};
}

Rect Arrangement::RectOf(const SceneObject& child) {
    const Vector3 scale = child.LocalScale(), place = child.LocalPosition();
    Rect local;
    if (const auto* widget = child.GetComponent<Widget>()) {
        local = widget->LocalRect();
    } else {
        const Bounds bounds = WidgetBounds(child);
        local = {bounds.Min().x, bounds.Min().y, bounds.Size().x, bounds.Size().y};
    }
    // With a position of 200, a local left edge of -50, a width of 100 and a scale of 0.5, the
    // rectangle starts at 175 and is 50 wide.
    return {place.x + local.x * scale.x, place.y + local.y * scale.y, local.width * scale.x, local.height * scale.y};
}

void Arrangement::MoveTo(SceneObject& child, Vector2 lowerLeft) {
    const Rect now = RectOf(child);
    const Vector3 place = child.LocalPosition();
    // Moves by the difference between the wanted and the present corner: a child at 200 whose left
    // edge is at 175 goes to 25 to start at 0. The depth stays.
    child.SetLocalPosition({place.x + lowerLeft.x - now.x, place.y + lowerLeft.y - now.y, place.z});
}

}  // namespace engine
