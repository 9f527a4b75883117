#pragma once

#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "liveops/inbox/BoxOpening.h"
#include "ui/manager/WindowController.h"

namespace game {

// Shows what the player has been given. When it closes, the resources go to the storages.
class ClaimRewardWinController : public WindowController {
  public:
    void Init() override;
    void Close() override;
    void SetMysteryBox(const MysteryBox& box, std::vector<LootItem> items, BoxOpening::Action onComplete);

  protected:
    void ShowRewards(const std::string& title, std::vector<LootItem> items, BoxOpening::Action onComplete, float delay);

  private:
    engine::Bound<engine::SceneObject> m_grid{this, "rewardGrid"}, m_tile{this, "lootSlot"};
    engine::Bound<engine::Button> m_collectButton{this, "collectButton"};
    std::vector<LootItem> m_items;
    BoxOpening::Action m_onComplete;
};

}  // namespace game
