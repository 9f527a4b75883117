#pragma once

#include <cstdint>
#include <string>

#include "battle/session/windows/BattleUI.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

enum class TagEnum : uint16_t;
struct TravelingMerchantSaleItem;

// One of the merchant's trades. It looks the trade up each time: a sync may replace the visit.
class TravelingMerchantSlotController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<engine::Image> backing{this, "backing"}, banner{this, "banner"};
    engine::Bound<engine::Label> targetedLabel{this, "targetedLabel"};
    engine::Bound<ArmyPicture> givePicture{this, "givePicture"}, getPicture{this, "getPicture"};
    Text youGiveTitle{this, "youGiveTitle"}, youGetTitle{this, "youGetTitle"};
    Text giveAmount{this, "giveAmount"}, getAmount{this, "getAmount"};
    Part giveInfoButton{this, "giveInfoButton"}, getInfoButton{this, "getInfoButton"};

    // --- while it can be made
    Part activeSlot{this, "activeSlot"}, tradeButton{this, "tradeButton"}, videoButton{this, "videoButton"};
    Part loadingSnake{this, "loadingSnake"};
    Text tradeCount{this, "tradeCount"};
    // --- while it can't
    Part lockedSlot{this, "lockedSlot"};
    Text lockedTitle{this, "lockedTitle"}, lockedInfo{this, "lockedInfo"};

    // --- bubbles
    Part infoPanel{this, "infoPanel"}, timerButton{this, "timerButton"}, expirationPanel{this, "expirationPanel"};
    Text infoLabel{this, "infoLabel"}, expirationLabel{this, "expirationLabel"};

    void Init(int32_t slotId);
    void UpdateUI();
    void HideInfoPanels();

  private:
    enum class State : uint8_t { Open, Locked, UsedUp };

    void ShowState(State state);
    void ShowLock(const TravelingMerchantSaleItem& trade);
    void ShowPrice(const TravelingMerchantSaleItem& trade);
    void ShowGoods(const TravelingMerchantSaleItem& trade);
    void Explain(bool isGoods);
    void ShowHelp(const std::string& text);

    int32_t m_slotId = 0;
};

// What the player has of a resource; a tap tells what it is for. The template part is `resourceStock`
// (data/ui/merchant/merchantParts.ui).
class TravelingMerchantResourceSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Image> icon{this, "icon"};
    engine::Bound<engine::Label> amountLabel{this, "amountLabel"};
    engine::Bound<engine::SceneObject> details{this, "details"}, detailsFlip{this, "detailsFlip"};
    engine::Bound<engine::Label> detailsLabel{this, "detailsLabel"}, detailsLabelFlip{this, "detailsLabelFlip"};

    void SetupWithResource(TagEnum resource, bool flipTooltip);
    void SetupTooltip(const std::string& text, bool flipped);
};

}  // namespace game
