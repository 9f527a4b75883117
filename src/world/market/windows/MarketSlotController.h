#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "world/market/MarketRules.h"

namespace game {

class ConfirmationOverlay;
class EntityConfig;
class EntityController;
class ItemPurchaser;
class MarketItemConfig;
struct PeaceTreatyConfig;

// One card of the build market: what a kind costs, how long it takes to build, how many there may be and what is
// missing for one more. A tap on it buys; its info button turns it round. The store of crowns and the window that sells
// resources show the same cards.
class MarketSlotController : public engine::Controller {
  public:
    using Places = std::vector<engine::Vector3>;
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    using Picture = engine::Bound<engine::Image>;
    static constexpr engine::Need Optional = engine::Need::Optional;

    // How a thing is bought: MarketItemConfig::purchaseType.
    static constexpr const char *RESOURCE_PACKAGE = "resource_package", *TREASURE_PASS = "treasure_pass",
                                *TREATY = "treaty", *UPGRADEABLE_BUILDING = "upgradeable_building", *WONDER = "wonder",
                                *OFFERWALL = "offerwall", *WATCH_VIDEO = "watch_video";

    Text titleLabel{this, "titleLabel"}, costLabel{this, "costLabel"}, limitLabel{this, "limitLabel"};
    Text timeLabel{this, "timeLabel"}, citizenLabel{this, "citizenLabel"}, unlockMoreLabel{this, "unlockMoreLabel"};
    Text descriptionLabel{this, "descriptionLabel"}, cooldownLabel{this, "cooldownLabel", Optional};
    Text offerwallLabel{this, "offerwallLabel", Optional};
    Picture descriptionSprite{this, "descriptionSprite"}, frontSprite{this, "frontSprite"};
    Picture backSprite{this, "backSprite"}, buttonSprite{this, "buttonSprite"};
    Picture blueButtonSprite{this, "blueButtonSprite", Optional};
    Part infoButton{this, "infoButton"};

    // --- badges
    Picture saleSprite{this, "saleSprite", Optional};
    Text salePercentLabel{this, "salePercentLabel", Optional}, saleText{this, "saleText", Optional};
    Text bestValueLabel{this, "bestValueLabel", Optional};
    Part bestValueRibbon{this, "bestValueRibbon", Optional};
    Text chargeUpInfoLabel{this, "chargeUpInfoLabel", Optional};

    // --- what a sale of buildings changes, beside what it was before
    Part discountWin{this, "discountWin", Optional}, citizenDiscount{this, "citizenDiscount", Optional};
    Part timeDiscount{this, "timeDiscount", Optional}, costDiscount{this, "costDiscount", Optional};
    Text citizenDiscountLabel{this, "citizenDiscountLabel", Optional};
    Text originalCitizenLabel{this, "originalCitizenLabel", Optional};
    Text timeDiscountLabel{this, "timeDiscountLabel", Optional};
    Text costDiscountLabel{this, "costDiscountLabel", Optional}, percentOffLabel{this, "percentOffLabel", Optional};

    std::shared_ptr<const MarketItemConfig> marketItemConfig;
    bool showInMarket = true;
    int order = 0;                          // among the cards of its window
    std::function<void()> SuccessCallback;  // after a purchase with real money

    // --- set up and shown (MarketSlotController.cpp, MarketSlotRefresh.cpp, MarketSlotPrice.cpp, MarketSlotLook.cpp)
    // A copy of this card beside it, which sells the item.
    MarketSlotController& AddCopy(ItemPurchaser& itemPurchaser, std::shared_ptr<const MarketItemConfig> item,
                                  int order) const;
    void init(ItemPurchaser& itemPurchaser, const std::string& name, const std::string& category);
    void InitTreasurePass();
    void RefreshImage();
    void SetBuyRemaining(int amount);  // of a resource that is sold by the unit
    void UpdateUI();
    void FlipCard();
    void ResetFlipCard() { m_isFlipped = false; }
    void CloseInfo() { ShowDescription(false); }
    void OnEnable() override;
    void Update(float) override { UpdateTimeUI(); }

    // --- what it is
    const std::string& GetCategory() const { return m_category; }
    TagEnum GetEntityType() const { return m_type; }
    bool IsEnabled() const { return m_enabled; }
    int GetMinimumAgeReq() const;
    bool IsWonder() const;
    bool IsTreasure() const;
    bool IsTreaty() const { return IsBoughtAs(TREATY); }
    bool IsOfferWall() const { return IsBoughtAs(OFFERWALL); }
    bool IsResourcePackage() const { return IsBoughtAs(RESOURCE_PACKAGE); }
    bool IsWatchVideo() const { return IsBoughtAs(WATCH_VIDEO); }
    bool IsTreasurePass() const { return IsBoughtAs(TREASURE_PASS); }
    bool IsCrownPackage() const;
    bool IsExistingWonderSlot() const;
    std::string GetSpriteNameForCrownPackage() const;  // "percent_25": more crowns for the money; empty for none

    int GetNumAvailableToBuild() const { return MarketRules::GetNumAvailableToBuild(m_type, m_category); }

    // --- a tap (MarketSlotChecks.cpp, MarketSlotActions.cpp, MarketSlotPlacement.cpp, MarketSlotClaim.cpp)
    void OnClickHandler();
    // Whether a purchase may begin; if interactive, the player learns why not and is offered what is missing.
    bool CheckPurchaseRequirements(bool interactive, int modifier, bool ignoreCostChecks);
    void CancelInventoryClaim();
    bool IsClaiming() const { return static_cast<bool>(m_inventoryBuilding); }

  private:
    static constexpr TagEnum CAPSTONE_TECH = TagEnum::TECH_LEADER_CAPSTONE;  // a master of the university unlocks it

    using Stock = MarketRules::Stock;

    // For a button or an answer: does nothing once the card is gone.
    template <class Method, class... Args>
    std::function<void()> Later(Method method, Args... args) {
        return [slot = engine::Ref(this), method, args...] {
            if (slot) (slot.Get()->*method)(args...);
        };
    }

    bool IsBoughtAs(const char* purchaseType) const;
    void InitKind();
    void InitUpgradeableBuildingSlot();
    void InitResourcePackageSlot();
    void InitTreatySlot();
    void InitWonder();
    void InitOfferWall();
    void InitWatchVideo();
    void ShowKind();  // its name, description and picture
    void ShowDescription(bool isShown);

    void RefreshPrice(const Stock& stock);
    void RefreshCitizens();
    bool IsAvailable(const Stock& stock) const;
    bool IsTooDear() const;
    std::string PriceCaption(bool inInventory) const;
    std::string CashCaption() const;
    std::string GetCostLabelForWonder() const;
    std::string CitizenCaption(bool inInventory) const;
    void ShowPrice(bool inInventory);
    void ShowTime(bool inInventory);
    void ShowLimit(const Stock& stock);
    std::string LimitCaption(const Stock& stock) const;
    std::string UnlockCaption(const Stock& stock) const;
    void ShowPackage();
    void ShowCitizens(bool inInventory);
    void ShowTreaty();
    static std::string TreatyLengthText(const PeaceTreatyConfig& treaty);
    void SetEnabled(bool enabled);
    void ToggleNoOfferText();
    void ToggleNoVideosText();
    void UpdateTimeUI();
    void CheckForSale();
    void UpdateBestValueLabel();
    void UpdateEventButton();
    int GetPercentDiscount() const;
    int GetPercentFaster() const;

    static void ShowStorePopup(const char* title, const char* body);
    static void Refuse(const std::string& message);
    static bool Allow(const std::string& refusal);  // shows it unless it is empty
    bool CheckRoomForPackage() const;
    bool CheckLimit(bool interactive, int modifier) const;
    bool CheckPrice(bool interactive, const std::function<void()>& again);
    bool CheckTreatyPurchaseRequirements();
    static bool CheckOfferWallRequirements();
    static bool CheckWatchVideoRequirements();

    void AskBeforePayingCrowns();
    void BeginPurchase();
    void EndClick();
    static void OpenDailyVideoWin();
    static void OpenCrownDock();
    void BeginCashPurchase();
    void BeginResourcePackagePurchase() const;  // for crowns
    void BeginTreatyPurchase();
    void TryBeginUpgradeableBuildingPurchase(bool first);
    void BeginUpgradeableBuildingPurchase(bool firstPlacement);
    void ConfirmPlacement(bool firstPlacement);
    void CancelPlacement();
    void ContinueLine(const Places& bought);
    void TryWonder();
    void BeginWonderPurchase();
    void ConfirmWonder();
    void BeginInventoryClaim();
    void ConfirmInventoryClaim(const std::string& key);
    void EndInventoryClaim(bool dismiss);

    std::string m_name, m_displayName, m_category;
    TagEnum m_type{}, m_costType{}, m_fillResourceKey{};
    int m_costAmount = 0;  // CASH: in cents
    int m_resourceAmount = 0;
    float m_fillResourcePercent = 0;
    int m_numCitizensBonus = 0;
    int m_numCitizensRequired = 0, m_originalNumCitizensRequired = 0;
    bool m_enabled = true, m_isFlipped = false, m_isOnSale = false;
    bool m_draggablePurchase = false;                   // bought as a line
    ItemPurchaser* m_itemPurchaser = nullptr;           // of its window, which lives longer
    std::shared_ptr<const EntityConfig> m_marketItem;   // none: a treaty
    engine::Ref<EntityController> m_inventoryBuilding;  // being claimed
    engine::Ref<ConfirmationOverlay> m_confirmationOverlay;
};

}  // namespace game
