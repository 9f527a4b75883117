#pragma once

#include "engine/ui/Bound.h"

namespace game {

// Small pieces of the interface that code copies: each is a field here and a line in data/ui/UITemplates.ui.
class UITemplateFactory : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> confirmationPlacement{this, "confirmationPlacement"};
};

}  // namespace game
