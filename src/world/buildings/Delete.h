#pragma once

#include <vector>

#include "engine/Component.h"

namespace game {

struct ActionIconData;

// For developers: an entity with this can be deleted from the action bar while the delete toggle is on.
class Delete final : public engine::Component {
  public:
    void FillActionIconDataList(std::vector<ActionIconData>& list);

  private:
    void DeleteSelected();
};

}  // namespace game
