#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "liveops/offers/OfferEntry.h"

namespace game {

// A row in the list of the window of offers: a heading, or an offer that a tap opens.
class PopupWinSlotController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    Part saleSlot{this, "saleSlot"}, activeWin{this, "activeWin"}, unreadNotifWin{this, "unreadNotifWin"};
    Part chargeUpContainer{this, "chargeUpContainer"};
    engine::Bound<engine::Image> slotSprite{this, "slotSprite"};
    Text titleSlotLabel{this, "titleSlotLabel"}, titleLabel{this, "titleLabel"},
        tierRibbonLabel{this, "tierRibbonLabel"};

    void Init(const OfferRow& row);
    void UpdateUI(const OfferEntry& open);
    const OfferRow& Row() const { return m_row; }

  private:
    OfferRow m_row;
};

}  // namespace game
