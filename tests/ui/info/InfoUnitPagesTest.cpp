/*
 * Checks the figures on the info pages of troops, tactics, technologies, recipes and buildings
 * against a small configuration, so that each expected number can be worked out from it. SetUp
 * starts the sample game and then swaps in these troops, tactics and technologies, while the
 * entity kinds are only added to those of the city. The tests open a page through WinMgr, or build
 * its rows directly, and compare them as lines of text. Several also tap a unit's tile and close
 * its page, to see that the window finds its way back.
 */
#include <gmock/gmock.h>

#include <pugixml.hpp>

#include "app/MainFixture.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopModel.h"
#include "battle/tactics/SpellConfig.h"
#include "config/bxml/BXmlDocument.h"
#include "config/bxml/DeferredConfigDictionary.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "progression/library/TechConfig.h"
#include "progression/library/windows/BookcaseSlotController.h"
#include "ui/info/InfoBarController.h"
#include "ui/info/InfoWinController.h"
#include "ui/info/TroopInfoBars.h"
#include "ui/info/WinMgrInfo.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/trade/TradeHelperConfig.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using Lines = std::vector<std::string>;

// The figures are chosen to tell cases apart. The soldier's damage of 31 is odd, so dividing it by
// its attack speed of 2 shows where rounding happens, and the multipliers stand only at level 1.
// The general has an attack speed of 0. The technology has no third level. The extra lines of the
// soldier differ in level, group and side, and one of them is listed out of its place.
constexpr char UNIT_PAGES_CONFIG[] = R"(<config>
  <troop name="soldier" maxLevel="2">
    <config level="1" maxHealth="100" damage="31" attackSpeed="2" popValue="2"
      buildCostType="FOOD" buildCostAmount="10" buildTime="20">
      <damageMultipliers><damageMultiplier target="wall" multiplier="0.5"/><damageMultiplier target="building" multiplier="2"/>
      </damageMultipliers></config>
    <config level="2" maxHealth="400" damage="60" attackSpeed="2" buildCostType="FOOD" buildCostAmount="40"/></troop>
  <troop name="supplywagon" maxLevel="1">
    <config level="1" maxHealth="50" damage="15" attackSpeed="1" attackRadius="2.5" infoWinDpsMultiply="3" popValue="0"
      isMeleeRangeDescription="0" damageBonusTarget="receives_extra_healing" damageBonusModifier="2"/></troop>
  <troop name="mrl" type="mercenary" maxLevel="1">
    <config level="1" maxHealth="50" damage="40" attackSpeed="8" multiAttackCount="4" popValue="9"
      damageBonusTarget="wall" damageBonusModifier="2"/></troop>
  <troop name="transport" category="type_air" maxLevel="1" infoWinShowDeployedUnits="1">
    <config level="1" maxHealth="70" deployedUnitName="soldier" deployedUnitLevel="1" numUnitsDeployedPerUse="6"
      firstDeployInSeconds="5" deployCooldownInSeconds="30" popValue="1"/></troop>
  <troop name="general_torvald" type="general" generalAbility="general_summon" maxLevel="1">
    <config level="1" maxHealth="900" damage="10" attackSpeed="0" buildCostAmount="5" popValue="3"/></troop>

  <spell name="general_summon" cooldown="12"><config level="1">
    <effect type="summon" summonedTroopKeys="soldier" summonedTroopAmounts="3" summonedTroopLevels="1"/>
    <effect type="summon" summonedTroopKeys="soldier" summonedTroopAmounts="4" summonedTroopLevels="1"/></config></spell>
  <spell name="trade_radial_rally" capExempt="1" recursiveCast="1"><config level="1">
    <effect type="speed_boost" amount="5" speedBonus="1.5"/><effect type="speed_boost" amount="6" speedBonus="2"/>
    <effect type="lockdown" amount="7"/></config></spell>
  <spell name="trade_decoy" popValue="2"><display radius="1"/>
    <config level="1" buildTime="0"><effect type="damage" amount="100" damageMultiplier="2" damageMultiplierTarget="wall"/>
      <effect type="speed_boost" amount="5" speedBonus="1.5"/><effect type="speed_boost" amount="6" speedBonus="2"/></config>
    <config level="2"><effect type="damage" amount="150"/></config></spell>

  <tech id="ep_farming_a"><persistentCostDeltas><delta name="GOLD" amount="5"/></persistentCostDeltas></tech>
  <tech id="ep_farming_a_02"/><tech id="ep_farming_a_04"/>

  <entity id="soldier"><components><component type="ExtraXML"><lines>
    <line level="1" group="bottom" sorting="before" titleMiscMessageId="popup_no" bodyMiscMessageId="popup_no"/>
    <line level="1" group="range" sorting="before" titleMiscMessageId="popup_yes" bodyMiscMessageId="popup_yes"/>
    <line level="2" group="range" sorting="after" titleMiscMessageId="popup_ok" bodyMiscMessageId="popup_ok"/>
    </lines></component></components></entity>
  <entity id="supplywagon"><components><component type="Tag"><tags><tag value="healer"/></tags></component></components></entity>
  <entity id="mrl"><components><component type="Tag"><tags><tag value="multi_attack"/></tags></component></components></entity>
  <entity id="transport"><components><component type="Tag">
    <tags><tag value="cannot_attack"/><tag value="deploys_units"/></tags></component></components></entity>
  <entity id="general_torvald"/>
  <entity id="war_academy"><components><component type="Tag"><tags><tag value="war_academy"/></tags></component>
    <component type="EntityController"/></components></entity>
  <entity id="coalition_india"><components><component type="Tag"><tags><tag value="coalition"/></tags></component>
    <component type="EntityController"><coalitionHelper><config level="1">
      <effect type="TROOPS" amount="5" isPercent="1" shouldShow="1" effectTitle="popup_yes"/><effect type="SPELLS" amount="1" shouldShow="0"/>
      <coalitionTroop type="soldier" amount="8" level="2"/></config></coalitionHelper></component></components></entity>
  <entity id="boost_hitpoints"><components><component type="EntityController"><boostHelper>
    <config maxDefenseUses="3"><effect type="TROOPS" amount="10"/></config></boostHelper></component></components></entity>
</config>)";

// The sample game, with a few troops, tactics and technologies in the place of its own.
class InfoUnitPagesTest : public MainTest {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        StartAlone();
        pugi::xml_document xml;
        ASSERT_TRUE(xml.load_string(UNIT_PAGES_CONFIG));
        document.Load(xml);
        const BXmlNode root = document.Root();
        GameConfig& config = Main::gameConfig();
        config.troops = TroopConfig::GetManyByXml(root.FindChildren("troop"));
        config.troopMaxLevels = TroopConfig::GetTroopMaxLevels(root.FindChildren("troop"));
        config.spells = SpellConfig::GetManyByXml(root.FindChildren("spell"));
        config.techs = TechConfig::GetManyByXml(root.FindChildren("tech"));
        // Works on a copy of the city's table and puts it back whole, so that kinds such as the
        // town hall stay known.
        EntityConfig::Table kinds = EntityConfig::All();
        for (const auto& [tag, kind] : EntityConfig::GetManyByXml(root.FindChildren("entity"))) kinds.Set(tag, kind);
        EntityConfig::Use(std::move(kinds));
    }
    static InfoWinController& Window() { return *WinMgr::infoWin(); }
    // Gives each row as "subtitle = title", in the order of the grid. Every row must have an
    // InfoBarController.
    static Lines Shown(const engine::SceneObject& grid) {
        Frame();  // earlier rows go
        Lines lines;
        for (const engine::SceneObject* row : grid.Children()) {
            const auto& bar = *row->GetComponent<InfoBarController>();
            lines.push_back(bar.subtitleLabel->Text() + " = " + bar.titleLabel->Text());
        }
        return lines;
    }
    // Gives the number on each unit tile, or "-" where the number is hidden. It runs no frame of
    // its own.
    static Lines Amounts() {
        Lines amounts;
        for (const engine::SceneObject* tile : Window().troopsGrid->Children()) {
            const engine::SceneObject& label = *tile->FindDescendant("AmountLabel");
            amounts.push_back(label.IsActive() ? label.GetComponent<engine::Label>()->Text() : "-");
        }
        return amounts;
    }
    static void TapFirstUnit() {
        // The tile needs its place from the layout before its centre can be tapped.
        Frame();
        Tap(engine::WidgetCenter(*Window().troopsGrid->Child(0)));
    }

    // Kept in the fixture so that it lives on after SetUp, like the configurations that were read
    // from it.
    BXmlDocument document;
};

TEST_F(InfoUnitPagesTest, EachSortOfTroopHasItsOwnFigures) {
    // The soldier deals 31 / 2 = 15.5 a second, shown as 15. Against buildings that makes 31 and
    // not 30, so rounding comes after the multiplier, and walls get 7.75, shown as 7. The second
    // level takes over the multipliers: 60 / 2 * 0.5 = 15 and 60 / 2 * 2 = 60. The wagon heals 15
    // * 3 = 45, doubled to 90 for mounted units. The mrl does 40 / 8 * 2 = 10 to walls. The
    // general's attack speed of 0 must give 0 instead of a division by zero.
    const std::pair<TagEnum, Lines> cases[] = {
        {TagEnum::soldier,
         {"Hitpoints = 100 of 400", "Damage per second = 15 of 60", "Damage to walls = 7 of 15",
          "Damage to buildings = 31 of 60", "Yes = Yes", "Range = Melee", "Training cost = 10 of 40", "Troop space = 2",
          "Training time = 20s", "No = No"}},
        {TagEnum::supplywagon,
         {"Hitpoints = 50 of 50", "Healing per second = 45 of 30", "Healing of mounted units = 90", "Range = 2.5"}},
        {TagEnum::mrl,
         {"Hitpoints = 50 of 50", "Damage per hit = 40 of 80", "Damage to walls = 10 of 10", "Range = Melee",
          "Shots per volley = 4", "Time between volleys = 8s"}},
        {TagEnum::transport,
         {"Hitpoints = 70 of 70", "First deployment after = 5s", "Further deployments every = 30s",
          " per deployment = 6", ": damage per second = 15", ": hitpoints = 100", "Hangar space = 1"}},
        // The second summoning has no second troop, and names its first.
        {TagEnum::general_torvald,
         {"Hitpoints = 900 of 900", "Damage per second = 0", "Range = Melee", "Ability = ", ": Summoned troops =  x 3",
          ": Summoned troops =  x 4", ": Next one after = 12s"}},
    };
    for (const auto& [type, expected] : cases) {
        // The rows are built without opening a window, so their maximum can be read too, which the
        // labels compared elsewhere don't give.
        TroopInfoBars::Rows rows;
        TroopInfoBars::BuildAdditionalTroopNodeInfoBars(rows, *TroopConfig::Get(type), 1, TagEnum::NULL_TAG);
        Lines lines;
        // A row without a maximum above 0 gets no "of" part. The extra line for level 2 must be
        // missing, and the one of the bottom group comes last though it is configured first.
        for (const InfoBarData& row : rows)
            lines.push_back(row.subtitle + " = " + row.title +
                            (row.max > 0 ? TextFormat::Format(" of {0}", row.max) : ""));
        EXPECT_THAT(lines, ElementsAreArray(expected)) << ToText(type);
    }
}

TEST_F(InfoUnitPagesTest, ATacticTellsOfEachEffectButTheRallyOnlyOfItsFirst) {
    WinMgr::ShowSpellInfoWin(TagEnum::trade_decoy, 1);
    // A build time of 0 reads "At once" and a radius of 1 "One target". Walls take 100 * 2 = 200,
    // and a speed bonus of 1.5 is 50% more. Both boosts are listed, each with its duration.
    EXPECT_THAT(Shown(*Window().tacticInfoBarGrid),
                ElementsAre("Preparation time = At once", "Radius = One target", "Tactic space = 2", "Damage = 100",
                            "Damage to walls = 200", "Duration = 5s", "Faster march = 50%", "Duration = 6s",
                            "Faster march = 100%"));
    WinMgr::ShowSpellInfoWin(TagEnum::trade_radial_rally, 1);
    // This tactic has recursiveCast set. Its second boost, of 6 seconds, is left out, while the
    // lockdown of 7 seconds still has its row.
    EXPECT_THAT(Shown(*Window().tacticInfoBarGrid),
                ElementsAre("Duration = 5s", "Faster march = 50%", "Duration = 7s"));
}

TEST_F(InfoUnitPagesTest, AnOpenPageFollowsItsOwnResearchOnly) {
    WinMgr::ShowSpellInfoWin(TagEnum::trade_decoy, 1);
    Main::pm()->SetSpellLevel(TagEnum::trade_decoy, 2);
    // The level has changed already, but the message is about another tactic, so the page must
    // keep the old figure.
    Window().OnEntityUpgradeStateChanged(TagEnum::trade_radial_rally);
    EXPECT_EQ(Shown(*Window().tacticInfoBarGrid)[3], "Damage = 100");
    Window().OnEntityUpgradeStateChanged(TagEnum::trade_decoy);
    // The second level has a single effect, so the boosts are gone and four rows remain, the last
    // with the new damage.
    EXPECT_THAT(Shown(*Window().tacticInfoBarGrid), ElementsAre(testing::_, testing::_, testing::_, "Damage = 150"));

    WinMgr::ShowTroopInfoWin(*TroopConfig::Get(TagEnum::soldier), 0, TagEnum::NULL_TAG, TagEnum::NULL_TAG);
    Main::pm()->UpgradeTroopLevel(TagEnum::soldier);
    Window().OnEntityUpgradeStateChanged(TagEnum::soldier);
    // The page moves on to the second level with its 400 hitpoints, and the key of the further
    // text moves with it.
    EXPECT_EQ(Shown(*Window().duoInfoBarGrid)[0], "Hitpoints = 400");
    EXPECT_EQ(WinMgr::GetMoreInfoKey(), "soldier_2");

    WinMgr::ShowTechInfoWin(TechConfig::Get("ep_farming_a_04"));
    // The window showed the soldier before. News of him must not bring his page back over that of
    // the technology.
    Window().OnEntityUpgradeStateChanged(TagEnum::soldier);
    // Levels are named by their ids, so the missing third leaves a gap instead of moving the
    // fourth up.
    EXPECT_THAT(Shown(*Window().techInfoBarGrid), ElementsAre("Level 1 = ", "Level 2 = ", "Level 4 = "));
    EXPECT_FALSE(Window().unitStatTopPanel->IsActive());
}

TEST_F(InfoUnitPagesTest, ACapstoneOffersWhatItsStateAllows) {
    using enum BookcaseSlotController::CapstoneResearchState;
    // State, whether the page is for information only, and what must be visible. Information only
    // takes both buttons from an unlocked capstone, but leaves the instant button to one being
    // researched in the second slot.
    const std::tuple<BookcaseSlotController::CapstoneResearchState, bool, std::string> cases[] = {
        {LOCKED, false, "requirement"}, {UNLOCKED, false, "purchase instant "},      {UNLOCKED, true, ""},
        {RESEARCHED, false, ""},        {RESEARCHING_SECOND_SLOT, true, "instant "},
    };
    for (const auto& [state, infoOnly, expected] : cases) {
        WinMgr::ShowCapstoneInfoWin(TechConfig::Get("ep_farming_a"), static_cast<int>(state), infoOnly);
        // Joins the names of the visible parts in a fixed order, so a single comparison also
        // catches a part that should be hidden.
        EXPECT_EQ(std::string(Window().purchaseButton->IsActive() ? "purchase " : "") +
                      (Window().instantButton->IsActive() ? "instant " : "") +
                      (Window().requirementsGrp->IsActive() ? "requirement" : ""),
                  expected);
    }
}

TEST_F(InfoUnitPagesTest, DonatedTroopsAreCountedByTheirLookAndLeadBackToTheirBuilding) {
    EntityController& townHall = *TagQuery::FirstOfKind(TagEnum::town_hall);
    WinMgr::ShowInfoWin(townHall);
    EXPECT_FALSE(Window().troopsWin->IsActive());
    const std::string title = Window().titleLabel->Text();
    // Tiles go by type and level: the two donations of level 2 soldiers share the first one, and
    // the level 1 soldier has the second. The spy isn't among the configured troops and gets none.
    for (const auto& [type, level] :
         {std::pair(TagEnum::soldier, 2), {TagEnum::soldier, 1}, {TagEnum::spy, 1}, {TagEnum::soldier, 2}})
        townHall.AddDonatedTroop(TroopModel(type, level, TagEnum::DEFAULT, 2));
    WinMgr::ShowInfoWin(townHall);
    EXPECT_THAT(Amounts(), ElementsAre("2", "1"));  // the spy is unknown
    TapFirstUnit();
    // The first tile stands for level 2, hence 400 and not 100.
    EXPECT_EQ(Shown(*Window().duoInfoBarGrid)[0], "Hitpoints = 400");
    EXPECT_FALSE(Window().troopsWin->IsActive());

    bool isHudBack = false;
    // The callback refers to a local variable, so it has to run before the test ends. It tells a
    // return to the previous page from a real closing.
    WinMgr::OnShowMainHud([&isHudBack] { isHudBack = true; });
    // The first tap returns to the town hall with its title and its troops, and the HUD stays away
    // until the second.
    Tap("InfoWin/closeButton");
    EXPECT_EQ(Window().titleLabel->Text(), title);
    EXPECT_TRUE(Window().troopsWin->IsActive());
    EXPECT_FALSE(isHudBack);
    Tap("InfoWin/closeButton");
    EXPECT_FALSE(Window().IsShown());
    EXPECT_TRUE(isHudBack);
}

TEST_F(InfoUnitPagesTest, TheTacticsOfAKindLeadBackToTheKind) {
    // The decoy is added twice and makes one tile with a 2. The rally's tile hides its number.
    for (const TagEnum tactic : {TagEnum::trade_decoy, TagEnum::trade_radial_rally, TagEnum::trade_decoy})
        Main::pm()->AddToSpellInventory(tactic);
    WinMgr::ShowInfoWinSimple(TagEnum::war_academy, 1);
    EXPECT_THAT(Amounts(), ElementsAre("2", "-"));
    TapFirstUnit();
    EXPECT_TRUE(Window().tacticStatTopPanel->IsActive());
    Tap("InfoWin/closeButton");
    // The page must be built again as it was, with the same tiles in the same order.
    EXPECT_THAT(Amounts(), ElementsAre("2", "-"));
}

TEST_F(InfoUnitPagesTest, ARecipeTellsWhatItsOutputsDo) {
    RecipeConfig recipe;
    recipe.outputs = {DeltaConfig::Get(TagEnum::boost_hitpoints, 1), DeltaConfig::Get(TagEnum::GOLD, 1),
                      DeltaConfig::Get(TagEnum::coalition_india, 1)};
    WinMgr::ShowRecipeInfoWin(recipe);
    // The boost gives its 10 percent and its 3 uses in defence, and the coalition its 5 percent.
    // The coalition's second effect has shouldShow 0 and gold has nothing to tell, so neither
    // makes a row.
    EXPECT_THAT(Shown(*Window().soloInfoBarGrid), ElementsAre("Bonus = +10%", "Defenses = 3", "Yes = +5%"));
    // The 8 soldiers of the coalition become a tile on the recipe's page.
    EXPECT_THAT(Amounts(), ElementsAre("8"));
}

TEST_F(InfoUnitPagesTest, ATransportListsWhatItBrings) {
    WinMgr::ShowMercInfoWin(*TroopConfig::Get(TagEnum::transport), 12, 0, TagEnum::NULL_TAG);
    // The tile counts the 6 soldiers of one deployment, while the band's size of 12 has its own
    // label.
    EXPECT_THAT(Amounts(), ElementsAre("6"));
    EXPECT_EQ(Window().mercCountLabel->Text(), "Size of the band: 12");
    TapFirstUnit();
    // The soldier's page must not keep the tray or the band's size from the transport's page. Its
    // 100 hitpoints are those of level 1, the level that the transport deploys.
    EXPECT_FALSE(Window().troopTrayTopPanel->IsActive() || Window().mercCountLabel->Object().IsActive());
    EXPECT_EQ(Shown(*Window().duoInfoBarGrid)[0], "Hitpoints = 100");
}

}  // namespace
}  // namespace game
