#pragma once

#include <array>

#include "battle/session/windows/BattleUI.h"

namespace game {

// The attacker's own gold, food and oil, which grow with the loot.
class AttackerWinController : public engine::Controller {
  public:
    engine::BoundList<LootRow> resources{this, "resource"};  // in the order of BattleUI::LOOT_RESOURCES
    engine::Bound<engine::Label> friendlyBattleMessage{this, "friendlyBattleMessage"};

    void GatherStartingInfo();
    void FixedUpdate() override;

  private:
    int32_t GetAmount(size_t resource) const;

    std::array<int32_t, std::size(BattleUI::LOOT_RESOURCES)> m_capacities{};
};

}  // namespace game
