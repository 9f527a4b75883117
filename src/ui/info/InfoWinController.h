#pragma once

#include <span>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/ui/Widgets.h"
#include "ui/info/DetailsWinController.h"
#include "ui/info/InfoReturnTarget.h"
#include "ui/manager/WindowController.h"
#include "ui/toolkit/UtilEntityIcons.h"

namespace game {

class EntityController;
class InfoWinTroopController;
struct CoalitionTroopConfig;
struct DeltaConfig;
struct GlobalExpirationData;
struct InfoBarData;
struct MasterySkillConfig;
struct RecipeConfig;
struct SpellConfig;
struct TechConfig;
struct TroopConfig;
struct TroopLevelConfig;

// Windows that show an upgradable thing hear when its upgrade begins or ends.
class IUpgradeWinSource {
  public:
    virtual ~IUpgradeWinSource() = default;
    virtual void OnEntityUpgradeStateChanged(TagEnum upgradedType) = 0;
};

// The one window that explains things. Each page has a source of its own; it starts with ResetInfoWindow.
class InfoWinController : public WindowController, public IUpgradeWinSource {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    using Picture = engine::Bound<engine::Image>;
    using Rows = std::vector<InfoBarData>;

    // --- the frame and the picture
    engine::Bound<engine::Widget> window{this, "window"};
    Part infoWinContainer{this, "infoWinContainer"};
    Text descriptionLabel{this, "descriptionLabel"}, hintLabel{this, "hintLabel"};
    Part upgradeButton{this, "upgradeButton"}, moreInfoWin{this, "moreInfoWin"};  // a button, too
    Text upgradeButtonLabel{this, "upgradeButtonLabel"};
    engine::Bound<DetailsWinController> detailsWin{this, "detailsWin"};
    Part iconBacking{this, "iconBacking"}, techBook{this, "techBook"};
    Picture iconSprite{this, "iconSprite"}, unitSprite{this, "unitSprite"}, techBookSprite{this, "techBookSprite"};

    // --- the figures: each panel with its list, and the row that is copied into it
    Part statTopPanel{this, "statTopPanel"}, soloInfoBarGrid{this, "soloInfoBarGrid"}, soloInfoBar{this, "soloInfoBar"};
    Part unitStatTopPanel{this, "unitStatTopPanel"};
    Part duoInfoBarGrid{this, "duoInfoBarGrid"}, duoInfoBar{this, "duoInfoBar"};
    Part unitSoloInfoBarGrid{this, "unitSoloInfoBarGrid"}, unitSoloInfoBar{this, "unitSoloInfoBar"};
    Part troopTrayTopPanel{this, "troopTrayTopPanel"};
    Part troopTrayInfoBarGrid{this, "troopTrayInfoBarGrid"}, troopTrayInfoBar{this, "troopTrayInfoBar"};
    Part tacticStatTopPanel{this, "tacticStatTopPanel"}, tacticInfoBarGrid{this, "tacticInfoBarGrid"};
    Part dynamicPanel{this, "dynamicPanel"}, dynamicTable{this, "dynamicTable"};
    Part dynamicInfoBar{this, "dynamicInfoBar"};
    Part techTopPanel{this, "techTopPanel"}, techInfoBarGrid{this, "techInfoBarGrid"}, techInfoBar{this, "techInfoBar"};

    // --- what a unit or a tactic is good and bad at
    Text troopTrayStrengthTitle{this, "troopTrayStrengthTitle"}, troopTrayStrengthDesc{this, "troopTrayStrengthDesc"};
    Text troopTrayWeaknessTitle{this, "troopTrayWeaknessTitle"}, troopTrayWeaknessDesc{this, "troopTrayWeaknessDesc"};
    Text troopTrayFavoriteTitle{this, "troopTrayFavoriteTitle"}, troopTrayFavoriteDesc{this, "troopTrayFavoriteDesc"};
    Text tacticStrengthTitle{this, "tacticStrengthTitle"}, tacticStrengthDesc{this, "tacticStrengthDesc"};
    Text tacticWeaknessTitle{this, "tacticWeaknessTitle"}, tacticWeaknessDesc{this, "tacticWeaknessDesc"};

    // --- the units that belong to it
    Part troopsWin{this, "troopsWin"}, troopsGrid{this, "troopsGrid"}, troopSlot{this, "troopSlot"};
    Part noUnitsLabel{this, "noUnitsLabel"};
    engine::Bound<engine::ScrollView> troopScroll{this, "troopScroll"};
    Text troopTitle{this, "troopTitle"}, mercCountLabel{this, "mercCountLabel"};

    Part donateBar{this, "donateBar"}, backButton{this, "backButton"}, nextButton{this, "nextButton"};
    Part donateCancelButton{this, "donateCancelButton"}, donateButton{this, "donateButton"};

    // --- how a capstone is researched
    Part purchaseGrp{this, "purchaseGrp"}, purchaseSlotSprite{this, "purchaseSlotSprite"};
    Part purchaseButton{this, "purchaseButton"}, instantButton{this, "instantButton"};
    Part requirementsGrp{this, "requirementsGrp"};
    Text purchaseButtonLabel{this, "purchaseButtonLabel"}, purchaseTimeLabel{this, "purchaseTimeLabel"};
    Text instantButtonLabel{this, "instantButtonLabel"}, instantTimeLabel{this, "instantTimeLabel"};
    Text requirementsLabel{this, "requirementsLabel"};

    void Init() override;
    void OnEnable() override;
    void OnDisable() override;
    void Close() override;  // or back to the page from which this one was opened

    // --- what all pages share
    void ResetInfoWindow();
    void ResetInfoBars();
    // Rows from destroyIndex on are replaced.
    void BuildInfoBars(engine::SceneObject& targetPanel, engine::SceneObject& targetGrid,
                       const engine::SceneObject& targetBar, std::span<const InfoBarData> rows, int destroyIndex = 0);
    void BuildInfoBarsWithoutDestroyingChildren(engine::SceneObject& targetPanel, engine::SceneObject& targetGrid,
                                                const engine::SceneObject& targetBar,
                                                std::span<const InfoBarData> rows);
    static InfoBarData& AddInfoBar(Rows& rows, std::string subtitle, std::string title, std::string spriteId);
    const std::string& GetMoreInfoKey() const { return m_moreInfoTag; }
    void EnableUpgradeButton(TagEnum type);  // it leads to the research of a troop or a tactic
    void OnEntityUpgradeStateChanged(TagEnum upgradedType) override;

    void SetInfoWinCloseOverride(InfoReturnTarget target) { m_returnTarget = std::move(target); }
    void CloseDetailsWin();

    // --- the list of units (InfoWinUnits.cpp)
    void ResetTroopBar();
    InfoWinTroopController& BuildTroopBar(const std::string& spriteName, std::string_view amount,
                                          bool shouldShowAmount = true);
    void BuildCoalitionTroopBar(std::span<const CoalitionTroopConfig> troops, const InfoReturnTarget& previous,
                                bool isOffensive);

    // --- the page of an entity (InfoWinEntity.cpp). simple: as a kind, out of its city.
    void SetGameObject(EntityController& ec, bool simple);
    void SetGameObjectSimple(TagEnum tag, int level, const GlobalExpirationData* expirationData, bool hasParliament,
                             bool isWWEnemy);
    // --- the pages of items (InfoWinItem.cpp)
    void SetInventoryItem(TagEnum item, int level);
    void SetConsumableItem(TagEnum item, int level);

    // --- the pages of a blessing and of an alliance law (InfoWinBlessing.cpp)
    void SetBlessing(TagEnum blessing, int level, bool showBlessingBonus);
    void BuildBrokenPeaceTreatyInfoBar();
    void SetAllianceLaw(int lawId, int currentLevel);  // -1: none is reached
    // --- the page of a troop (InfoWinTroop.cpp). A level below 1 and no nation stand for the player's. troopTactic is
    // the tactic that brings it, if any.
    void SetTroopNode(const TroopConfig& node, int levelOverride, TagEnum nationOverride, TagEnum troopTactic);
    void SetMercTroopAmount(int amount);
    void BuildTeutonicFuryInfoBar();  // what a victory adds to a nation's attack
    // --- the pages of an army that enters a battle as one item (InfoWinArmyMarker.cpp)
    void SetArmyMarker(TagEnum markerType);
    void SetDonateArmyMarker(TagEnum markerType, std::vector<TagEnum> allTactics,
                             std::function<void(TagEnum)> donateAction);
    static TagEnum GetNextMarkerType(TagEnum markerType, const std::vector<TagEnum>& tactics, bool isIncrement);
    // --- the page of a tactic (InfoWinTactic.cpp)
    void SetSpell(TagEnum spellType, int spellLevel);
    void BuildSpellInfoBars(const SpellConfig& tactic, int spellLevel);
    // --- the pages of the library and the university (InfoWinTech.cpp), of buildings that trade (InfoWinRecipe.cpp)
    void SetTech(const TechConfig& tech);
    void BuildTechInfoBars(const std::string& techId);
    void SetCapstone(const TechConfig& tech, int capstoneState, bool infoOnly);
    void BuildCapstoneInfoBars(const std::string& techId);
    void SetMasterySkillNode(const MasterySkillConfig& config, const EntityController& university);
    void SetRecipe(const RecipeConfig& recipe);
    void BuildRecipeInfoBars(std::span<const DeltaConfig> outputs);

  private:
    bool Return(const InfoReturnTarget& target);
    void ShowMoreInfo();
    void SetMoreInfo(std::string key);
    void MakeTall();  // for long lists
    void ShowIcon(const std::string& imageId);
    void ShowStats(std::span<const InfoBarData> rows);
    static void ShowTrait(engine::Label& title, std::string_view titleId, engine::Label& text, std::string_view trait);
    void RefreshCoalitionTroop(TagEnum coalition);

    void ShowEntity(EntityController& ec, bool simple, const InfoReturnTarget& self);
    void FillUnits(const EntityController& ec, bool simple, const InfoReturnTarget& self);
    void ShowItem(TagEnum item, std::string_view title, std::string_view description, const std::string& imageId);
    void ShowTroopTraits(const TroopConfig& node, TagEnum nation, int level, const TroopLevelConfig& config);
    void ShowTroopTray(const TroopConfig& node, TagEnum nation, int level, const TroopLevelConfig& config);
    void ShowArmyMarker(const InfoReturnTarget& self);
    void ShowBook(const TechConfig& tech, const std::string& coverId);
    void OfferSpeedUp(bool firstSlot);
    void OfferResearch(const TechConfig& tech);

    Util::IconSprites iconSprites;  // of pictures that are put together
    engine::Ref<engine::SceneObject> iconParent;
    engine::Vector2 m_iconSize;  // as the template has it
    float m_windowHeight = 0;    // likewise
    TagEnum m_entityType{};
    std::string m_moreInfoTag;
    InfoReturnTarget m_returnTarget;
    bool m_wasUpgradeWin = false;  // the upgrade window was open, and is hidden while this one shows
};

}  // namespace game
