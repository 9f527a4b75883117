#pragma once

#include <span>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"

namespace game {

struct SaleItem;

// A line with a place, or another name, and what it earns: items, or a number.
class EventLeagueRewardSlotController : public engine::Controller {
  public:
    void Init(const std::string& label);
    void SetAmount(const std::string& amount);
    void SetRewards(std::span<const SaleItem> rewards);

  private:
    engine::Bound<engine::Label> m_label{this, "rankLabel"}, m_amount{this, "amountLabel"};
    engine::Bound<engine::SceneObject> m_items{this, "itemGrid"}, m_tile{this, "itemTile"};
};

// A tile for each item. A tap explains it.
void ShowRewardTiles(engine::SceneObject& list, const engine::SceneObject& tile, std::span<const SaleItem> rewards);

}  // namespace game
