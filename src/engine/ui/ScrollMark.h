#pragma once

#include "engine/Component.h"

namespace engine {

// Shows beside a vertical list without a scroll bar how much there is, and where it is. Its object stands below the
// list's, but is no part of the content.
class ScrollMark : public Component {
  public:
    void LateUpdate(float seconds) override;
};

}  // namespace engine
