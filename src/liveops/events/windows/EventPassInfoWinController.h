/*
 * Holds the window's widgets and one callback. ShowWin comes first, since it stores the callback
 * and fills the widgets; UpdateUI may follow whenever the purchase state changes, and OnDisable
 * runs the callback to tell the opener that the window is gone.
 */
#pragma once

#include <functional>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/windows/EventPassPurchaseController.h"
#include "liveops/events/windows/EventRewardSlotController.h"
#include "ui/manager/WindowController.h"

namespace game {

// Explains a live event's pass: its boosts, what it adds to the event's goals, and its greatest reward.
class EventPassInfoWinController : public WindowController {
  public:
    void ShowWin(std::function<void()> onClose);
    void UpdateUI();
    void Close() override;
    void OnDisable() override;

  private:
    void AddBonus(engine::SceneObject& list, const std::string& title, const std::string& amount);

    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    Text m_time{this, "passTimeLabel"}, m_unlock{this, "rewardUnlockLabel"};
    engine::Bound<engine::TextureView> m_splash{this, "splashImage"};
    Part m_baseBonus{this, "baseBonus"}, m_baseList{this, "baseBonusList"}, m_xpList{this, "xpBonusList"};
    Part m_bonusSlot{this, "bonusSlot"};
    // The two lists are opposites: the labels show once the pass is bought, the locks until then.
    engine::BoundList<engine::SceneObject> m_activeLabels{this, "activeLabel"}, m_lockedSprites{this, "lockedSprite"};
    engine::Bound<EventRewardSlotController> m_rewardSlot{this, "passReward"};
    engine::Bound<EventPassPurchaseController> m_purchase{this, "passPurchase"};
    // May be empty, and is again after it has run; a new ShowWin replaces it.
    std::function<void()> m_onClose;
};

}  // namespace game
