#pragma once

#include <memory>
#include <vector>

#include "ui/manager/WindowController.h"

namespace game {

class AttackHistoryData;

// For developers: a short list of the attacks on the player's city. It pays nothing; rewards are claimed in the log.
class AttackHistoryLoginWinController : public WindowController {
  public:
    using Records = std::vector<std::shared_ptr<AttackHistoryData>>;

    engine::Bound<engine::SceneObject> attackHistoryLoginSlotContainer{this, "attackHistoryLoginSlotContainer"};
    engine::Bound<engine::SceneObject> attackHistoryLoginSlot{this, "attackHistoryLoginSlot"};

    void UpdateUI();                      // asks the server
    void _UpdateByAHDS(Records records);  // the defences, newest first
    void ShowOnLoad(Records records);     // the unseen ones, oldest first; opens when there are any
    int32_t GetDefenseNotifPanelTotal() const { return attackCount; }

  private:
    void Fill(const Records& records);

    int32_t attackCount = 0;
};

}  // namespace game
