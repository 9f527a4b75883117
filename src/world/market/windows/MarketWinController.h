#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/store/windows/RegionNoticesController.h"
#include "liveops/store/windows/VipSurfaceController.h"
#include "ui/manager/WindowController.h"
#include "world/market/ItemPurchaser.h"
#include "world/market/windows/MarketSlotController.h"

namespace game {

enum class TagEnum : uint16_t;

// The build market: a card for everything that the configuration sells, by category, with what the player has to pay
// with. Without a town hall it sells only that.
class MarketWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    static constexpr const char *ARMY = "army", *DEFENSES = "defenses", *ECONOMY = "economy", *WONDERS = "wonders",
                                *TREASURE = "treasure", *CITIZENS = "citizens", *DUMMY = "dummy", *CROWNS = "crowns",
                                *TREATY = "treaty", *RESOURCES = "resources";

    engine::Bound<engine::ScrollView> dragWin{this, "dragWin"};
    engine::Bound<engine::Grid> marketSlotContainer{this, "marketSlotContainer"};
    engine::Bound<MarketSlotController> marketSlot{this, "marketSlot"};  // the template of the cards
    engine::Bound<MarketSlotController> m_townhallSlot{this, "townhallSlot"};
    Part categoriesWin{this, "categoriesWin"}, backButton{this, "backButton"};
    Text noItemsLabel{this, "noItemsLabel"};

    // --- a tab for each category, in the order of TABS (MarketWinTabs.cpp)
    Part economyButton{this, "economyButton"}, defensesButton{this, "defensesButton"}, armyButton{this, "armyButton"};
    Part wonderButton{this, "wonderButton"}, treasureButton{this, "treasureButton"};

    // --- beside the treasures (MarketWinOffers.cpp): the way to the store for valued customers, a sale of crowns, and
    // notices that some countries require
    engine::Bound<VipSurfaceController> vipContainer{this, "vipContainer"};
    Part treasureSaleSprite{this, "treasureSaleSprite"};
    Text treasureTimeLabel{this, "treasureTimeLabel"};
    engine::Bound<RegionNoticesController> regionNotices{this, "regionNotices"};

    // --- what the player has
    Text goldLabel{this, "goldLabel"}, foodLabel{this, "foodLabel"}, oilLabel{this, "oilLabel"};
    Text gemLabel{this, "gemLabel"}, citizenLabel{this, "citizenLabel"};
    Part oilContainer{this, "oilContainer"};

    void Init() override;
    void Close() override;
    void OnEnable() override;
    void FixedUpdate() override;

    ItemPurchaser& itemPurchaser() { return m_itemPurchaser; }
    bool IsInUse() const;  // hidden, while the player places what was chosen
    const std::string& GetCategory() const { return m_category; }
    void SetCategory(std::string_view category);  // ShowSlots shows it
    void ReturnToTabs();                          // from a category without one
    void ShowSlots(bool show);
    void RefreshSlots();
    void RefreshImages();
    void UpdateResources();
    void UpdateTime();         // of the sale of crowns
    void CheckForCrownSale();  // begins or ends to show it
    void ShowTownhall();
    void SharedOnCloseEvent();
    void CancelInventoryClaim();
    void ResetFlippedCards();
    void SetScrollLock(bool on) { dragWin->SetLocked(on); }  // guided sequences point at a card

    static TagEnum ConvertUIStringToStat(std::string_view category);  // the stat that marks news in the category
    static int GetNotifPanelTotal();                                  // number of new items that can be built now
    static bool IsOfferWallEnabled();
    static bool IsDailyVideoRewardsEnabled();

  private:
    struct Tab {
        const char* category;
        const char* caption;
        const char* history;  // what the event history calls its click
        TagEnum newsStat;
        Part MarketWinController::*button;
    };
    static const std::array<Tab, 5> TABS;

    void MakeSlots();
    void InitTabs();
    static void RegisterSpecialDeals();
    void InitOffers();
    void ShowCountryNotices();
    void CloseEventCheck(std::string_view destination) const;
    void SetSelectedSprite();
    void UpdateNotifPanels();
    bool ShouldShow(const MarketSlotController& slot) const;
    static int CompareSlots(const engine::SceneObject& a, const engine::SceneObject& b);

    std::string m_category;
    std::vector<engine::Ref<MarketSlotController>> m_slotControllers;  // in the configuration's order
    ItemPurchaser m_itemPurchaser;                                     // of all cards
};

}  // namespace game
