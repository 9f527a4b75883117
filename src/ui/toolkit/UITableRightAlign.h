#pragma once

#include "engine/ui/Grid.h"

namespace game {

// A table whose rows begin at the right and grow to the left. In templates: `rightTable NAME columns=3 padding=4,2`.
// Its custom order sorts by name unless another comparison is set.
class UITableRightAlign : public engine::Table {
  public:
    UITableRightAlign();

    bool sortsForGood = false;  // the custom order becomes that of the children in the scene

  protected:
    engine::Rect Arrange(const std::vector<engine::SceneObject*>& children) override;
};

}  // namespace game
