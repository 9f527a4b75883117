#pragma once

#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/ui/Widgets.h"
#include "ui/manager/WindowController.h"
#include "ui/toolkit/UtilEntityIcons.h"
#include "world/upgrades/windows/UpgradeWinPanel.h"

namespace game {

class EntityController;
class UpgradeWinHelperBuilding;
struct InfoBarData;

// Where the player starts the next level of something: what it brings, what it costs, and how long it takes.
class UpgradeWinController : public WindowController {
  public:
    template <class T>
    using Bound = engine::Bound<T>;
    using Part = engine::Bound<engine::SceneObject>;
    using Entities = std::vector<engine::Ref<EntityController>>;

    Bound<engine::Image> iconSprite{this, "iconSprite"};
    Part iconBacking{this, "iconBacking"};
    Bound<engine::Label> nameLabel{this, "nameLabel"}, descriptionLabel{this, "descriptionLabel"};
    // Rows of figures: a small table above what the level unlocks, or a large one alone.
    Part statTopPanel{this, "statTopPanel"}, statTopLargePanel{this, "statTopLargePanel"};
    Part soloInfoBarGrid{this, "soloInfoBarGrid"}, soloInfoBar{this, "soloInfoBar"};
    Part largeInfoBarGrid{this, "largeInfoBarGrid"}, largeInfoBar{this, "largeInfoBar"};
    Part duoInfoBarGrid{this, "duoInfoBarGrid"}, duoInfoBar{this, "duoInfoBar"};
    // The level's unlocks.
    Part upgradesWin{this, "upgradesWin"}, upgradesGrid{this, "upgradesGrid"};
    Part upgradesSlot{this, "upgradesSlot"}, techSlot{this, "techSlot"};
    // The available actions, or the reason why there are none.
    Bound<engine::Label> reqLabel{this, "reqLabel"};
    Part upgradeButtonContainer{this, "upgradeButtonContainer"}, buttonGrid{this, "buttonGrid"};
    Part upgradeButton{this, "upgradeButton"}, instantButton{this, "instantButton"};
    Bound<engine::Label> upgradeLabel{this, "upgradeLabel"}, upgradeTimeLabel{this, "upgradeTimeLabel"};
    Bound<engine::Label> upgradeCaption{this, "upgradeCaption"};
    Bound<engine::Label> instantLabel{this, "instantLabel"}, instantTimeLabel{this, "instantTimeLabel"};
    Part useManualsButton{this, "useManualsButton"}, claimButton{this, "claimButton"};
    Bound<engine::Label> useManualsLabel{this, "useManualsLabel"}, useManualsTimeLabel{this, "useManualsTimeLabel"};
    Bound<engine::Label> claimButtonLabel{this, "claimButtonLabel"};
    Bound<engine::Label> claimButtonTimeLabel{this, "claimButtonTimeLabel"};
    // With a discount, these stand in the place of the price.
    Part discountContainer{this, "discountContainer"}, percentOffContainer{this, "percentOffContainer"};
    Bound<engine::Label> costDiscountLabel{this, "costDiscountLabel"}, percentOffLabel{this, "percentOffLabel"};

    UpgradeWinController() = default;
    UpgradeWinController(const UpgradeWinController&) = delete;  // its panels refer to it

    void Init() override;
    void LateUpdate(float seconds) override;
    void AddPanel(TagEnum kind, std::unique_ptr<UpgradeWinPanel> panel);

    // --- what it shows. False, logged, when there is no panel for that: the window has to stay closed then.
    void SetEntity(EntityController& target, bool useAlternateResource);
    void SetEntities(const Entities& ecs, EntityController& target, bool useAlternateResource);
    bool SetExpansion(EntityController& target);
    bool SetWonder(EntityController& target);
    bool SetWonderReplace(EntityController& target, TagEnum newWonder);
    bool SetTroopNode(TagEnum type, EntityController& armory, bool displayOnly);
    bool SetSpell(TagEnum spellType, EntityController& target, bool displayOnly);
    bool SetCoalition(TagEnum type, EntityController& target, bool displayOnly);
    bool SetMasteryNode(const MasterySkillConfig& skill, EntityController& university, bool displayOnly);
    bool SetReadOnlyMasteryNode(const MasterySkillConfig& skill, const UpgradeWinPanel::MasterySkills& masterySkills);
    TagEnum GetUpgradeType() const { return m_upgradeType; }

    // --- for the panels
    void UpdateUI(bool displayOnly);
    void Refresh() { UpdateUI(m_displayOnly); }  // what it shows has changed
    // A tap pays only what the player has read: if level, price or time have changed since, shows the new ones and
    // returns true.
    bool ShowChangedOffer();
    void UpdateReadOnlyUniversityUI(const UpgradeWinPanel::MasterySkills& masterySkills);
    void UpdateUpgradeGridAndButtonFrame(bool inventoryClaimAvailable, bool displayOnly);
    void UpdateButtonLabels(bool hasCostDiscount, bool hasCitizenDiscount, bool offersActions);
    void DisableAllUpgradeButtons(bool disableContainer);
    void ShowRequirementLabelWithText(const std::string& text);  // in the place of the buttons
    void ShowIcon(TagEnum kind, int level);
    void ShowImage(const std::string& imageId);                    // the same, for subjects that aren't buildings
    bool StorageCheck(int needAmount, TagEnum resourceKey) const;  // shows a message if it can't be stored
    bool IsTownCenter() const;
    // The building researches as much as it can: offers to finish that, or to buy a second slot.
    void OnNoResearchSlotsAvailable() const;

    // --- rows (UpgradeWinRows.cpp)
    // The crowns that the next age brings to players who have bought them. Others get a button that leads to the sale.
    void AddAdvancementRewardsInfoAndButton(engine::SceneObject& parent, const engine::SceneObject& rowTemplate);
    void RemoveAdvancementRewardsInfoAndButton();
    void AddXPDataList(engine::SceneObject& parent, const engine::SceneObject& rowTemplate) const;
    static void AddInfoDataList(engine::SceneObject& parent, const engine::SceneObject& rowTemplate,
                                std::span<const InfoBarData> rows);

    engine::Ref<EntityController> ec;

  private:
    void MakePanels();
    void WireButtons();
    bool Choose(TagEnum kind, const UpgradeWinPanel::Subject& subject);  // selects the panel, without drawing it
    bool Enter(TagEnum kind, const UpgradeWinPanel::Subject& subject, bool displayOnly);
    void ClearForPanel();
    std::string ReadOffer() const;
    void UnlessInAgeUpDeal(void (UpgradeWinPanel::*action)());
    void UseManuals();
    int GetXP() const;

    std::map<TagEnum, std::unique_ptr<UpgradeWinPanel>> m_panels;  // by the kind that each shows
    UpgradeWinHelperBuilding* buildingHelper = nullptr;            // one of them
    UpgradeWinPanel* m_panel = nullptr;                            // that of m_upgradeType
    TagEnum m_upgradeType{};
    const MasterySkillConfig* m_masterySkill = nullptr;
    bool m_displayOnly = false;                   // it was opened without buttons
    engine::Ref<engine::SceneObject> iconParent;  // holds the picture when it is put together from sprites
    Util::IconSprites iconSprites;
    engine::Ref<engine::SceneObject> advancementInfoBar;
};

}  // namespace game
