/*
 * Declares a window that keeps one card for each package and refreshes those cards in place, with
 * a banner for a running sale and a way to the VIP window.
 */
#pragma once

#include <functional>
#include <vector>

#include "engine/ui/Widgets.h"
#include "liveops/store/windows/RegionNoticesController.h"
#include "liveops/store/windows/VipSurfaceController.h"
#include "ui/manager/WindowController.h"
#include "world/market/ItemPurchaser.h"
#include "world/market/windows/MarketSlotController.h"

namespace game {

// The packages of crowns, on cards like the market's.
class CrownPurchaseWinController : public WindowController {
  public:
    engine::Bound<engine::Grid> slotGrid{this, "slotGrid"};
    engine::Bound<MarketSlotController> crownSlot{this, "crownSlot"};  // the template of the cards
    engine::Bound<VipSurfaceController> vipContainer{this, "vipContainer"};
    engine::Bound<RegionNoticesController> regionNotices{this, "regionNotices"};
    engine::Bound<engine::SceneObject> saleBanner{this, "saleBanner"};
    engine::Bound<engine::Label> saleTimeLabel{this, "saleTimeLabel"};

    void Init() override;
    void OnEnable() override;
    void OnDisable() override;
    void Close() override;
    // Keeps the sale's countdown going between refreshes.
    void FixedUpdate() override;

    // Reaches the cards that exist at the time of the call, so it has to come after Init. An empty
    // function clears the callback.
    void SetPurchaseSuccessCallback(const std::function<void()>& onPurchaseSuccess);
    void UpdateUI();

  private:
    void OpenVipWin();
    void ShowSaleTime();

    std::vector<MarketSlotController*> m_slots;  // they live as long as the window
    // One purchaser for the whole window, handed to each card as it is made.
    ItemPurchaser m_itemPurchaser;
};

}  // namespace game
