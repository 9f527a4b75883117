#pragma once

#include <cstddef>
#include <vector>

#include "battle/training/TroopBucket.h"
#include "engine/ui/Bound.h"

namespace game {

// A row of unit icons with counts, which any window's template can hold. Grey slots fill up a short row.
class TroopListController : public engine::Controller {
  public:
    static constexpr size_t NUM_TROOP_SLOTS = 8;

    engine::Bound<engine::SceneObject> troopGrid{this, "troopGrid"};
    engine::Bound<engine::SceneObject> troopSlot{this, "troopSlot"};  // holds ItemSprite, AmountLabel and BackSprite

    void Init();
    void SetData(std::vector<TroopData> troops);

  private:
    void AddSlot(const TroopData* troop);  // null: an empty one

    std::vector<TroopData> m_troopDataList;
};

}  // namespace game
