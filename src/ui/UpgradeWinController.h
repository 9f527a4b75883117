#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "config/TagEnum.h"
#include "engine/ui/Widgets.h"
#include "ui/UtilEntityIcons.h"
#include "ui/WindowController.h"

namespace game {

class EntityController;
class UpgradeWinController;
struct InfoBarData;

// What the window shows and does for one sort of thing that can be upgraded.
class UpgradeWinPanel {
  public:
    explicit UpgradeWinPanel(UpgradeWinController& window) : upgradeWin(window) {}
    virtual ~UpgradeWinPanel() = default;

    virtual void UpdateUI(bool displayOnly) = 0;
    virtual void Upgrade() = 0;     // in its time
    virtual void Instant() = 0;     // for crowns
    virtual void UseManuals() {}    // of the archive
    virtual void ClaimUpgrade() {}  // an item of the inventory

  protected:
    UpgradeWinController& upgradeWin;
};

class UpgradeWinHelperBuilding;

// Where the player starts the next level of something: what it brings, what it costs, and how long it takes.
class UpgradeWinController : public WindowController {
  public:
    template <class T>
    using Bound = engine::Bound<T>;
    using Part = engine::Bound<engine::SceneObject>;
    using Entities = std::vector<engine::Ref<EntityController>>;

    Bound<engine::Image> iconSprite{this, "iconSprite"};
    Part iconBacking{this, "iconBacking"};
    // Rows of figures: a small table above what the level unlocks, or a large one alone.
    Part statTopPanel{this, "statTopPanel"}, statTopLargePanel{this, "statTopLargePanel"};
    Part soloInfoBarGrid{this, "soloInfoBarGrid"}, soloInfoBar{this, "soloInfoBar"};
    Part largeInfoBarGrid{this, "largeInfoBarGrid"}, largeInfoBar{this, "largeInfoBar"};
    Part duoInfoBarGrid{this, "duoInfoBarGrid"}, duoInfoBar{this, "duoInfoBar"};
    // What the level unlocks.
    Part upgradesWin{this, "upgradesWin"}, upgradesGrid{this, "upgradesGrid"}, upgradesSlot{this, "upgradesSlot"};
    // What can be done, or why it can't.
    Bound<engine::Label> reqLabel{this, "reqLabel"};
    Part upgradeButtonContainer{this, "upgradeButtonContainer"}, buttonGrid{this, "buttonGrid"};
    Part upgradeButton{this, "upgradeButton"}, instantButton{this, "instantButton"};
    Bound<engine::Label> upgradeLabel{this, "upgradeLabel"}, upgradeTimeLabel{this, "upgradeTimeLabel"};
    Bound<engine::Label> instantLabel{this, "instantLabel"}, instantTimeLabel{this, "instantTimeLabel"};
    Part useManualsButton{this, "useManualsButton"}, claimButton{this, "claimButton"};
    Bound<engine::Label> useManualsLabel{this, "useManualsLabel"}, useManualsTimeLabel{this, "useManualsTimeLabel"};
    Bound<engine::Label> claimButtonLabel{this, "claimButtonLabel"};
    Bound<engine::Label> claimButtonTimeLabel{this, "claimButtonTimeLabel"};
    // With a discount, these stand in the place of the price.
    Part discountContainer{this, "discountContainer"}, percentOffContainer{this, "percentOffContainer"};
    Bound<engine::Label> costDiscountLabel{this, "costDiscountLabel"}, percentOffLabel{this, "percentOffLabel"};

    UpgradeWinController();
    ~UpgradeWinController() override;

    void Init() override;
    void LateUpdate(float seconds) override;
    // The window shows already.
    void SetEntity(EntityController& target, bool useAlternateResource);
    void SetEntities(const Entities& ecs, EntityController& target, bool useAlternateResource);

    // --- for the panels
    void UpdateUI(bool displayOnly);
    void UpdateButtonLabels(bool hasCostDiscount, bool hasCitizenDiscount, bool offersActions);
    void DisableAllUpgradeButtons(bool disableContainer);
    void ShowRequirementLabelWithText(const std::string& text);  // in the place of the buttons
    void ShowIcon(TagEnum kind, int level);
    bool StorageCheck(int needAmount, TagEnum resourceKey) const;  // says so when it couldn't be held
    bool IsTownCenter() const;
    // Crowns that a new age brings to who has bought them; to others, the way to their sale.
    void AddAdvancementRewardsInfoAndButton(engine::SceneObject& parent, const engine::SceneObject& rowTemplate);
    void RemoveAdvancementRewardsInfoAndButton();
    void AddXPDataList(engine::SceneObject& parent, const engine::SceneObject& rowTemplate) const;
    static void AddInfoDataList(engine::SceneObject& parent, const engine::SceneObject& rowTemplate,
                                std::span<const InfoBarData> rows);

    engine::Ref<EntityController> ec;

  private:
    void UpdateUpgradeGridAndButtonFrame(bool inventoryClaimAvailable, bool displayOnly);
    void UnlessInAgeUpDeal(void (UpgradeWinPanel::*action)());
    void UseManuals();

    std::unique_ptr<UpgradeWinHelperBuilding> buildingHelper;
    UpgradeWinPanel* m_panel = nullptr;           // of the sort that is shown
    engine::Ref<engine::SceneObject> iconParent;  // holds the picture when it is put together from sprites
    Util::IconSprites iconSprites;
    engine::Ref<engine::SceneObject> advancementInfoBar;
    int m_framesToArrange = 0;
};

}  // namespace game
