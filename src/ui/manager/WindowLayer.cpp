#include "ui/manager/WindowLayer.h"

#include "engine/SceneObject.h"

namespace game {

// Objects that aren't windows, such as the action bar, lie just above the HUD.
void WindowLayer::OnEnable() {
    int index = 0, place = 0;
    for (const engine::SceneObject* sibling : Object().Parent()->Children()) {
        if (sibling == &Object()) continue;
        ++index;
        const auto* layer = sibling->GetComponent<WindowLayer>();
        const bool isBelow = height > Height::Hud ? !layer || layer->height <= height : layer && layer->height < height;
        if (isBelow) place = index;
    }
    Object().SetSiblingIndex(place);
}

}  // namespace game
