#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/ui/Widgets.h"
#include "liveops/merchant/windows/TravelingMerchantSlots.h"
#include "ui/manager/WindowController.h"

namespace game {

// The trades of the merchant's visit, and what the player has to give.
class TravelingMerchantWinController : public WindowController {
  public:
    engine::Bound<engine::Label> subtitleLabel{this, "subtitleLabel"};  // the time that is left
    engine::Bound<engine::Arrangement> saleGrid{this, "saleGrid"}, resourceGrid{this, "resourceGrid"};
    engine::Bound<TravelingMerchantSlotController> saleSlot{this, "saleSlot"};  // templates
    engine::Bound<TravelingMerchantResourceSlotController> resourceSlot{this, "resourceSlot"};
    engine::Bound<engine::SceneObject> infoButton{this, "infoButton"}, flavorTextWin{this, "flavorTextWin"};
    engine::Bound<engine::SceneObject> flavorWinCloseButton{this, "flavorWinCloseButton"};
    engine::Bound<engine::Label> flavorWinTitle{this, "flavorWinTitle"}, flavorTextLabel{this, "flavorTextLabel"};

    void Init() override;
    void Close() override;
    void OnEnable() override;
    void OnDisable() override;
    void FixedUpdate() override;

    void CreateUI(const std::function<void()>& onClose);
    void UpdateUI();
    static void HideAllInfoBubbles();

  private:
    void CreateSaleGrid();
    void CreateResourceGrid();

    // Made anew only for another visit: new ones would lose the touch that is on the old.
    std::vector<TravelingMerchantSlotController*> m_slots;
    std::string m_visit;         // whose trades the grid shows
    bool m_hidesVideos = false;  // it is too late for them
    int64_t m_shownSeconds = 0;  // until the merchant leaves
    std::function<void()> m_onClose;
};

}  // namespace game
