/*
 * Gives BubbleText::Fire the label of a bubble, which it fills and then fades.
 */
#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"

namespace game {

class BubbleTextController : public engine::Controller {
  public:
    engine::Bound<engine::Label> label{this, "label"};
};

}  // namespace game
