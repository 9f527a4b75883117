#pragma once

#include <functional>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "ui/manager/WindowController.h"
#include "world/market/ItemPurchaser.h"
#include "world/market/windows/MarketSlotController.h"

namespace game {

// Sells packages of the one resource that is missing: as much as is missing, or a share of what the storages hold.
class ResourcePurchaseWinController : public WindowController {
  public:
    engine::Bound<engine::ScrollView> dragWin{this, "dragWin"};
    engine::Bound<engine::Grid> marketSlotContainer{this, "marketSlotContainer"};
    engine::Bound<MarketSlotController> marketSlot{this, "marketSlot"};  // the template of the cards
    engine::Bound<engine::Label> descriptionLabel{this, "descriptionLabel"};

    std::function<void()> OnComplete;
    TagEnum resourceNeeded{};

    void Init() override;
    void Close() override;
    void OnEnable() override;
    ItemPurchaser& itemPurchaser() { return m_itemPurchaser; }
    void SetBuyRemaining(int amount, TagEnum resource);
    void UpdateUI();
    void RefreshSlots();

  private:
    std::vector<engine::Ref<MarketSlotController>> m_slotControllers;
    ItemPurchaser m_itemPurchaser;
};

}  // namespace game
