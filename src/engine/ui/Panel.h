#pragma once

#include "engine/ui/Widget.h"

namespace engine {

// A layer of widgets of its own: they are drawn together, and may be cut at its edges. Among its neighbours it counts
// as one widget with one depth. World sprites and particles below a panel are drawn in its order too.
class Panel : public Widget {
  public:
    bool IsClipping() const { return m_clipping; }
    void SetClipping(bool clipping);
    // The rectangle's offset from its object. Scrolling moves the object, and this the other way, so the rectangle
    // stays in place.
    Vector2 ClipOffset() const { return m_clipOffset; }
    void SetClipOffset(Vector2 offset);
    Rect LocalRect() const override;

    // Keeps the target's widgets inside the clipping rectangle by moving the target. Returns whether it had to.
    bool ConstrainTargetToBounds(SceneObject& target, bool immediate = true);

  private:
    Vector2 m_clipOffset;
    bool m_clipping = false;
};

}  // namespace engine
