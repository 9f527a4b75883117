/*
 * Declares the window for treasure passes and the two kinds of slot it uses, one for its tabs and
 * one for the days of its log. A single selected id stands for what the window shows: GetOffer
 * resolves it as an offer for sale, GetPass as a pass that the player owns, and each gives null if
 * the id isn't of its kind. The parts of the layout are reached by name through engine::Bound, so
 * an object renamed in the layout has to be renamed here too.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/Ref.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/passes/WinMgrPasses.h"
#include "liveops/offers/windows/SaleSurfaceBannerController.h"
#include "liveops/store/windows/RegionNoticesController.h"
#include "ui/manager/WindowController.h"

namespace game {

// An incomplete type is enough for these, as this header names them only in references, pointers,
// engine::Ref and std::shared_ptr. A source file that uses their members has to include their
// headers.
class DailyLoginBonusData;
class EntityController;
struct StorePurchase;
struct TreasurePassEventConfig;

// A tab for a pass, or with the title alone a heading between tabs.
class CrownPassTabSlotController : public engine::Controller {
  public:
    void InitTitle(const std::string& title);
    // The callable is passed by value, so the slot can keep it after the caller's copy is gone.
    // Whatever it captures by reference, or as this, must still be alive when it is called.
    void InitTabSlot(const std::string& title, const std::string& slotSprite, bool isSelected,
                     std::function<void()> select);

  private:
    engine::Bound<engine::SceneObject> m_saleSlot{this, "saleSlot"}, m_selected{this, "saleSlotSelectedWin"};
    engine::Bound<engine::Label> m_saleTitle{this, "saleTitleLabel"}, m_title{this, "titleSlot"};
    engine::Bound<engine::Image> m_sprite{this, "saleSprite"};
};

// A day of a pass, and what has become of its shipment.
class CaptainLogSlotController : public engine::Controller {
  public:
    void Init(const DailyLoginBonusData& pass, int32_t claimDay);

  private:
    engine::Bound<engine::Label> m_day{this, "dayLabel"}, m_outcome{this, "outcomeLabel"};
};

// The window that sells treasure passes and shows those that the player owns. A finished pass is shown alone; the
// button and the back key then remove it.
class CrownPassWinController : public WindowController {
  public:
    void Init() override;
    void Close() override;
    void Update(float seconds) override;

    void Show(EntityController& crownDock, const WinMgr::CrownPassRequest& request);
    void Reinit();  // offers or passes have changed
    // Returned by value, so the caller's string doesn't change when the window moves on to another
    // selection.
    std::string GetPassId() const;

    // Also called for a purchase that completes after a restart.
    static void HandlePurchaseSuccess(const TreasurePassEventConfig& offer, const StorePurchase& bought);

  private:
    using OfferPtr = std::shared_ptr<const TreasurePassEventConfig>;

    // The shared pointer keeps the offer alive for as long as the caller holds it, even if the
    // configuration is replaced meanwhile.
    OfferPtr GetOffer() const;                   // null unless an offer is selected
    // This pointer owns nothing, unlike that of GetOffer, so it shouldn't be kept across a change
    // of the player's passes.
    const DailyLoginBonusData* GetPass() const;  // null unless an owned pass is
    void ChooseSelection();
    void ActivateSlot(const std::string& id);
    void CreateTabSlots();
    void AddTab(const std::string& id, const std::string& title, const std::string& slotSprite);
    // Takes the id of a text, whereas AddTab takes the title itself.
    void AddHeading(const char* textId);
    // Takes a reference, as does ShowPass, so the possibly null result of GetOffer or GetPass has
    // to be tested before the call.
    void ShowOffer(const TreasurePassEventConfig& offer);
    void ShowPass(const DailyLoginBonusData& pass);
    void UpdatePrice();
    void UpdateCaptainsLog(const DailyLoginBonusData& pass);

    void OnBuyButtonClick();
    void OnOkButtonClick();

    engine::Bound<engine::ScrollView> m_logScroll{this, "captainsLogScrollview"};
    engine::Bound<engine::Widget> m_window{this, "window"};
    engine::Bound<engine::SceneObject> m_tabContainer{this, "tabContainer"}, m_tabGrid{this, "tabGrid"};
    engine::Bound<CrownPassTabSlotController> m_tabSlot{this, "tabSlot"};
    engine::Bound<engine::SceneObject> m_itemSlot{this, "lootSlot"};
    engine::Bound<engine::SceneObject> m_purchaseWin{this, "purchaseWin"}, m_activeShipWin{this, "activeShipWin"};
    engine::Bound<engine::SceneObject> m_instantPanel{this, "instantPanel"}, m_instantGrid{this, "instantlyGetGrid"};
    engine::Bound<engine::SceneObject> m_dailyGrid{this, "dailyShipmentsGrid"};
    engine::Bound<engine::Label> m_dailyLabel{this, "dailyShipmentsLabel"}, m_utcLabel{this, "currentUTCLabel"};
    engine::Bound<engine::Label> m_instantStay{this, "instantStayLabel"}, m_dailyStay{this, "dailyStayLabel"};
    engine::Bound<engine::Label> m_arriveLabel{this, "shipmentsUTCLabel"};
    engine::Bound<SaleSurfaceBannerController> m_chargeUp{this, "chargeUpLabel"};
    engine::Bound<engine::Button> m_buyButton{this, "buyButton"}, m_okButton{this, "okButton"};
    engine::Bound<engine::Label> m_buyLabel{this, "buyButtonLabel"};
    engine::Bound<RegionNoticesController> m_notices{this, "regionNotices"};
    engine::Bound<engine::SceneObject> m_infoButton{this, "infoButton"}, m_infoPanel{this, "infoPanel"};
    engine::Bound<engine::Label> m_infoLabel{this, "infoPanelLabel"};
    engine::Bound<engine::SceneObject> m_futurePanel{this, "futureShipmentsContainer"};
    engine::Bound<engine::SceneObject> m_futureGrid{this, "futureShipmentsGrid"};
    engine::Bound<engine::Label> m_futureLabel{this, "futureShipmentsLabel"};
    engine::Bound<engine::Label> m_completeLabel{this, "shipmentsCompleteLabel"};
    engine::Bound<engine::SceneObject> m_logGrid{this, "captainsLogGrid"};
    engine::Bound<CaptainLogSlotController> m_logSlot{this, "captainsLogSlot"};

    engine::Ref<EntityController> m_crownDock;
    // An id keeps its meaning when the objects behind it are replaced, which a stored pointer
    // would not.
    std::string m_selectedId;
    bool m_isFinalClaim = false, m_hasPrice = false;
    double m_nextUpdate = 0;
    int m_numPasses = 0;  // that are listed
};

}  // namespace game
