/*
 * The banner stores no purchase state: UpdateUI reads it from the player, so the description and
 * the glow change when someone calls it.
 */
#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/windows/EventPassPurchaseController.h"

namespace game {

// Offers the event's pass at the bottom of the event's window.
class EventPassBannerController : public engine::Controller {
  public:
    void Init();
    void UpdateUI();
    // Passes on to a static function and drops its result, so the caller can't tell whether a
    // purchase began.
    void InitiatePurchase() { EventPassPurchaseController::InitiatePurchase(); }
    void PlayConfetti();

  private:
    engine::Bound<engine::Label> m_descriptionLabel{this, "passDescription"};
    engine::Bound<engine::SceneObject> m_infoButton{this, "passInfoButton"}, m_glow{this, "passGlow"};
    engine::Bound<engine::SceneObject> m_confetti{this, "passConfetti"};
    engine::Bound<EventPassPurchaseController> m_purchase{this, "passPurchase"};
};

}  // namespace game
