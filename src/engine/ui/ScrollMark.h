#pragma once

#include "engine/Component.h"

namespace engine {

// Shows the position and the length of a vertical list that has no scroll bar. Its object is a child of the list's, but
// doesn't count as content.
class ScrollMark : public Component {
  public:
    void LateUpdate(float seconds) override;
};

}  // namespace engine
