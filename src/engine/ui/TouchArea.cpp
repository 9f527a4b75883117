/*
 * Works out where an object can be touched, and lets a click through to its handlers only once
 * Touches has granted it.
 */
#include "engine/ui/TouchArea.h"

#include "engine/ui/Touches.h"
#include "engine/ui/UiTree.h"

namespace engine {

void TouchArea::OnEnable() {
    UiTree::MarkTree();
}
void TouchArea::OnDisable() {
    UiTree::MarkTree();
}

Rect TouchArea::LocalRect() const {
    Rect rect = ownRect;
    if (rect.width <= 0) {
        const auto* widget = GetComponent<Widget>();
        if (!widget) return {};
        rect = widget->LocalRect();
    }
    // Padding grows every side: 100 by 40 with a padding of 10 becomes 120 by 60.
    return {rect.x - padding, rect.y - padding, rect.width + 2 * padding, rect.height + 2 * padding};
}

bool TouchArea::Contains(Vector2 point) const {
    return LocalRect().Contains(Object().InverseTransformPoint(point).XY());
}

TouchEvents& TouchEvents::Of(SceneObject& object) {
    object.GetOrAddComponent<TouchArea>();
    return *object.GetOrAddComponent<TouchEvents>();
}

void TouchEvents::SetOnClick(Handler handler) {
    m_click.Clear();
    if (handler) m_click.Add(std::move(handler));
}

void TouchEvents::OnClick() {
    // The empty check comes first, so that an object without handlers doesn't use up the frame's
    // only click.
    if (m_click.IsEmpty() || !Touches::TakeClick()) return;
    Touches::OnClickTaken()(&Object());
    RunOnClick();
}

bool TouchEvents::OnLongPress() {
    if (m_longPress.IsEmpty()) return false;
    m_longPress(&Object());
    return true;
}

}  // namespace engine
