/*
 * Gives a panel a rectangle that can be shifted against its object, and moves a target back when
 * it strays from there.
 */
#include "engine/ui/Panel.h"

#include "engine/ui/UiTree.h"

namespace engine {

void Panel::SetClipping(bool clipping) {
    if (m_clipping == clipping) return;
    m_clipping = clipping;
    UiTree::MarkOrder();
}

void Panel::SetClipOffset(Vector2 offset) {
    m_clipOffset = offset;
}

Rect Panel::LocalRect() const {
    Rect rect = Widget::LocalRect();
    rect.x += m_clipOffset.x;
    rect.y += m_clipOffset.y;
    return rect;
}

bool Panel::ConstrainTargetToBounds(SceneObject& target, bool immediate) {
    const Bounds bounds = WidgetBounds(Object(), target);
    const Rect clip = LocalRect();
    // A target smaller than the view must lie inside it, a larger one must leave no gap: in a view
    // from 0 to 100, -20 to 60 moves by 20, and 10 to 160 by -10.
    const auto shift = [](float low, float high, float from, float to) {
        if (high - low > to - from) return low > from ? from - low : high < to ? to - high : 0.0f;
        return low < from ? from - low : high > to ? to - high : 0.0f;
    };
    const Vector3 low = bounds.Min(), high = bounds.Max();
    const Vector3 move{shift(low.x, high.x, clip.x, clip.XMax()), shift(low.y, high.y, clip.y, clip.YMax())};
    if (move == Vector3{}) return false;
    target.SetLocalPosition(target.LocalPosition() + move);
    return true;
}

}  // namespace engine
