/*
 * Shows at the right edge of the parent's scroll view how much of the content is visible and
 * where, and turns transparent when no more than one unit is hidden.
 */
#include "engine/ui/ScrollMark.h"

#include <algorithm>

#include "engine/ui/ScrollView.h"

namespace engine {

void ScrollMark::LateUpdate(float) {
    constexpr float WIDTH = 8, SHORTEST = 36, BESIDE = 1, ALPHA = 0.7f;
    auto* mark = GetComponent<Widget>();
    const SceneObject* parent = Object().Parent();
    const auto* list = parent ? parent->GetComponent<ScrollView>() : nullptr;
    if (!mark || !list || !list->GetPanel()) return;
    const Rect content = list->ContentRect(), view = list->GetPanel()->LocalRect();
    const float hidden = content.height - view.height;
    mark->SetAlpha(hidden > 1 ? ALPHA : 0);
    if (hidden <= 1) return;
    // A view of 200 on content of 800 gives a length of 50, which leaves 150 to travel; scrolled
    // halfway, the mark stands 75 below the top.
    const float length = std::min(view.height, std::max(SHORTEST, view.height * view.height / content.height));
    const float way = (view.height - length) * Clamp01((content.YMax() - view.YMax()) / hidden);
    const Rect place{view.XMax() - WIDTH + BESIDE, view.YMax() - length - way, WIDTH, length};
    if (place != mark->RectInParent()) mark->SetRect(place);
}

}  // namespace engine
