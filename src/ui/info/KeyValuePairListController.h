#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/ui/Bound.h"

namespace game {

// Rows of a title and its value, such as the bonuses of a nation.
class KeyValuePairListController : public engine::Controller {
  public:
    using Pairs = std::vector<std::pair<std::string, std::string>>;

    engine::Bound<engine::Grid> kvpGrid{this, "kvpGrid"};
    engine::Bound<engine::SceneObject> kvpSlot{this, "kvpSlot"};  // with a TitleLabel and a ValueLabel

    void Init();  // once
    void SetData(const Pairs& kvpList);
};

}  // namespace game
