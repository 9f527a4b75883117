/*
 * Looks up kinds, names, pictures, requirements and manual costs of items in one small
 * configuration written as XML. The fixture parses it into the global game config and puts a local
 * player into the main context, which is where the static Util functions find their data. Tests
 * add on top what a rule depends on, such as a standing building, a nation or a player stat, and
 * then compare the answers with the numbers in the XML.
 */
#include <gmock/gmock.h>

#include "app/Main.h"
#include "app/MainContext.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "config/bxml/DeferredConfigDictionary.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocStringConfig.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "progression/collections/CollectibleConfig.h"
#include "progression/library/TechConfig.h"
#include "ui/info/WinMgrInventory.h"
#include "world/EntityFixture.h"
#include "world/entity/StatsHelper2.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/items/ConsumableConfig.h"
#include "world/items/LootTable.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilSpriteNames.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/UtilUpgradeCosts.h"

namespace game {
namespace {

// Texts show as their ids: "<12>".
constexpr const char* ITEMS = R"(
<config>
  <entity id="archer"><components><component type="Tag"><tags><tag value="troop"/></tags></component></components></entity>
  <entity id="house"><components><component type="Tag"><tags><tag value="building"/></tags></component>
    <component type="EntityController"><buildingHelper/><upgradeHelper/></component></components></entity>
  <entity id="archive"><components><component type="Tag"><tags><tag value="archive"/></tags></component></components></entity>
  <entity id="embassy"><components><component type="Tag"><tags><tag value="embassy"/></tags></component>
    <component type="EntityController"><tradeHelper><recipe name="friends"><outputs>
      <output name="event_wolf" type="COALITION" amount="1"/></outputs></recipe></tradeHelper></component></components></entity>
  <entity id="armory"><components><component type="EntityController"><upgradeHelper>
      <upgrade level="0"/>
      <upgrade level="1"><nonPersistentItemDeltas><delta name="UNLOCK_ARCHER" amount="1"/></nonPersistentItemDeltas></upgrade>
      <upgrade level="2"><nonPersistentItemDeltas><delta name="UNLOCK_ARCHER" amount="1"/></nonPersistentItemDeltas></upgrade>
      <upgrade level="3"><nonPersistentPlayerDeltas><delta name="MAX_LEVEL_ARCHER" amount="1"/></nonPersistentPlayerDeltas></upgrade>
      <upgrade level="4"><nonPersistentPlayerDeltas><delta name="MAX_LEVEL_ARCHER" amount="5"/></nonPersistentPlayerDeltas></upgrade>
    </upgradeHelper></component></components></entity>
  <entity id="spell_factory"><components><component type="EntityController"><upgradeHelper>
      <upgrade level="0"/>
      <upgrade level="1"><nonPersistentPlayerDeltas><delta name="MAX_LEVEL_TRADE_HEAL" amount="1"/></nonPersistentPlayerDeltas></upgrade>
      <upgrade level="2"><nonPersistentPlayerDeltas><delta name="MAX_LEVEL_TRADE_HEAL" amount="1"/></nonPersistentPlayerDeltas></upgrade>
    </upgradeHelper></component></components></entity>
  <entity id="item_mercenary_contract"><components><component type="EntityController"><itemHelper>
      <effect tag="spawn_troop" extra="archer" amount="3"/></itemHelper></component></components></entity>
  <entity id="item_artifact"><components><component type="EntityController"><itemHelper>
      <effect tag="random_artifact"/></itemHelper></component></components></entity>
  <troops>
    <troop name="archer" type="troop" category="type_infantry" maxLevel="2">
      <desc nation="DEFAULT" text="shoots" textID="12"/>
      <config level="1" displayName="Archer" displayNameID="13"/>
      <config level="2" displayLevel="5" displayName="Bowman" displayNameID="14"/>
      <config level="2" displayLevel="5" nation="KOREA" displayName="Guard" displayNameID="15"/></troop>
    <troop name="general" type="general" maxLevel="1"><config level="1" isTankGeneral="1"/></troop>
    <troop name="defender_cavalry" type="defender" maxLevel="1"><config level="1"/></troop>
  </troops>
  <spells>
    <spell name="event_troop_1" displayName="Help" displayNameID="20" summonTroops="1" strongholdSpell="1">
      <display altSpriteLevel="3"/><config level="1"><effect type="summon" summonedTroopKeys="archer,,soldier"
        summonedTroopAmounts="4,2" summonedTroopLevels="2,1"/></config></spell>
    <spell name="event_troop_2" strongholdSpell="1"/>
  </spells>
  <techs><tech id="ep_a_b" displayName="Bricks" displayNameID="30">
    <nonPersistentPlayerDeltas><delta name="house" amount="2"/></nonPersistentPlayerDeltas></tech></techs>
  <collectibles>
    <collectible id="collectible_type1" name="Fruit" nameID="41" description="sweet" descriptionID="42"/>
    <collectible id="collectible_type2" name="Grain" nameID="43"/>
  </collectibles>
  <consumables><consumable id="archive_upgrade_wall" type="wall" category="upgrade_manual" title="Manual" titleID="50">
    <config level="1" amount="60" spriteName="manual"/><excludes><tag value="archive"/></excludes>
    <cost amount="10" minLevel="1" maxLevel="5"/><cost amount="20" minLevel="4" maxLevel="9"/></consumable></consumables>
</config>)";

// Uses ITEMS twice: the base class receives the text itself, and the constructor parses it again
// to fill the spell, collectible, consumable, tech and troop lists of the game config. An id used
// by a test therefore has to be in ITEMS wherever the rule under test looks for it.
struct ItemRulesTest : EntityFixture {
    // Initialised before the constructor body, which hands it to the context. Tests change this
    // player and the Util functions see the change, because both share one object.
    std::shared_ptr<PlayerModel> pm = PlayerModel::CreateForLocalPlayer();

    ItemRulesTest() : EntityFixture(ITEMS) {
        // The config readers take BXml nodes, so the text goes through pugixml first and is then
        // loaded into a BXmlDocument.
        pugi::xml_document xml;
        xml.load_string(ITEMS);
        BXmlDocument document;
        document.Load(xml);
        // Gives the children of one top-level element; "spells" yields the nodes of event_troop_1
        // and event_troop_2.
        const auto section = [&](const char* name) { return document.Root().FindChild(name).Children(); };
        GameConfig& config = Main::gameConfig();
        // ReadConfigs gives plain values while the config lists hold shared pointers, so each
        // value is copied into an object of its own. The decay turns the deduced reference back
        // into the bare type that make_shared needs.
        const auto fill = [](auto& list, auto values) {
            for (auto& value : values) list.push_back(std::make_shared<std::decay_t<decltype(value)>>(value));
        };
        fill(config.spells, ReadConfigs<SpellConfig>(section("spells")));
        fill(config.collectibles, ReadConfigs<CollectibleConfig>(section("collectibles")));
        fill(config.consumables, ReadConfigs<ConsumableConfig>(section("consumables")));
        config.techs = TechConfig::GetManyByXml(section("techs"));
        config.troops = TroopConfig::GetManyByXml(section("troops"));
        config.troopMaxLevels = TroopConfig::GetTroopMaxLevels(section("troops"));
        Main::Context().pm = pm;
    }
    ~ItemRulesTest() override { Main::ResetContext(); }
    // Makes an entity and then tells its tag component that it has joined the simulation, so that
    // rules asking for a standing building can find it. The entity is returned for tests that go
    // on to set its stats.
    EntityController& Stand(TagEnum kind) {
        EntityController& entity = Make(kind);
        entity.GetTagComponent()->OnAddedToSimulation();
        return entity;
    }
};

// Pairs of yes and no answers keep a rule from passing by saying yes to everything. The archer is
// summoned by event_troop_1, yet that makes it neither a spell nor a troop spell.
TEST_F(ItemRulesTest, ListsTellWhatAKindIs) {
    EXPECT_TRUE(Util::IsTroop(TagEnum::archer));
    EXPECT_FALSE(Util::IsTroop(TagEnum::house));
    EXPECT_TRUE(Util::IsCollectible(TagEnum::collectible_type1));
    EXPECT_FALSE(Util::IsNationalCollectible(TagEnum::collectible_type1));
    EXPECT_TRUE(Util::IsConsumable(TagEnum::archive_upgrade_wall));
    EXPECT_TRUE(Util::IsLibraryTech("ep_a_b"));
    EXPECT_TRUE(Util::IsEventTroopSpell(TagEnum::event_troop_1));
    EXPECT_FALSE(Util::IsSpell(TagEnum::archer));
    EXPECT_FALSE(Util::IsTroopSpell(TagEnum::archer));
}

TEST_F(ItemRulesTest, AllLevelsOfAnEventsTacticShareADescription) {
    Main::gameConfig().tagDescriptions.Set(
        TagEnum::event_troop_1, std::make_shared<const LocStringConfig>(LocStringConfig{"event_troop_1", LocID{60}}));
    // The text was set for event_troop_1 alone, so event_troop_2 has to borrow it; the answer is
    // the id 60 in brackets.
    EXPECT_EQ(Tag::GetTagDescription(TagEnum::event_troop_2), "<60>");
}

TEST_F(ItemRulesTest, KeysSplitIntoNameAndLevel) {
    // The number after "!" is the level, and a "_level_" part is cut from the name without being
    // used when both are there: "boost_x_level_2!1" gives boost_x at level 1, not 2. Without a
    // readable number the level is 1, as for "house" and "house!x". The last case repeats the
    // first and must give the same answer after all the others.
    const std::tuple<const char*, const char*, int> cases[] = {{"house!3", "house", 3},
                                                               {"house", "house", 1},
                                                               {"boost_x_level_2!1", "boost_x", 1},
                                                               {"house!x", "house", 1},
                                                               {"boost_x_level_", "boost_x", 1},
                                                               {"boost_x_level_!4", "boost_x", 4},
                                                               {"house!3", "house", 3}};
    for (const auto& [key, name, level] : cases) {
        // Declared inside the loop so that a name left from the previous key can't satisfy the
        // check.
        std::string found;
        EXPECT_EQ(Util::ParseInventoryKey(key, found), level) << key;
        EXPECT_EQ(found, name) << key;
    }
}

TEST_F(ItemRulesTest, AnOfferFeaturesAManualOfTheVeryLevel) {
    // GetFeaturedItem accepts this local type, so it works on lists of different item types; the
    // key and the level are all it can match by here.
    struct Item {
        std::string key;
        int level;
    };
    std::vector<Item> items{{"archive_upgrade_wall", 1}, {"archive_upgrade_wall", 2}, {"house", 7}};
    // Only levels 1 and 2 are on offer, so level 3 finds nothing and leaves the list as it was.
    EXPECT_FALSE(Util::GetFeaturedItem(items, "archive_upgrade_wall!3"));
    EXPECT_EQ(Util::GetFeaturedItem(items, "archive_upgrade_wall!2").value().level, 2);
    // This key states no level and still finds the entry of level 7, although parsing the key
    // alone would give 1.
    EXPECT_EQ(Util::GetFeaturedItem(items, "house").value().level, 7);
    // A featured item is taken out of the list. Of three entries two were found, which leaves the
    // manual of level 1.
    EXPECT_EQ(items.size(), 1u);
}

TEST_F(ItemRulesTest, EverythingHasANameAndAPicture) {
    // The two names come from different functions and may differ: in the inventory
    // collectible_type1 is the symbol [fruit], in a sale it is the text <41>.
    struct Case {
        const char* key;
        const char *name, *saleName, *icon;
    };
    // An empty name is a valid answer: item_artifact and house have no text here but still get a
    // picture. The manual's picture comes from its spriteName, while house falls back to its own
    // id.
    const Case cases[] = {
        {"archer", "<13>", "<13>", "level_1_m_archer"},
        {"event_troop_1", "<20>", "<20>", "event_troop_1"},
        {"collectible_type1", "[fruit]", "<41>", "collectible_type1"},
        {"archive_upgrade_wall", "<50>", "", "manual"},
        {"item_artifact", "", "", "artifact_token_1"},
        {"house", "", "", "house"},
    };
    for (const Case& c : cases) {
        const TagEnum kind = Tag::GetTagFromString(c.key);
        EXPECT_EQ(Util::GetInventoryItemDisplayName(c.key), c.name) << c.key;
        EXPECT_EQ(Util::GetSaleItemDisplayName(kind), c.saleName) << c.key;
        EXPECT_EQ(WinMgr::GetInventoryIcon(c.key, 1), c.icon) << c.key;
    }
    // Help joins the name, text 41, and the description, text 42, with a blank.
    EXPECT_EQ(Util::GetHelpInfo(TagEnum::collectible_type1), "<41> <42>");
    EXPECT_EQ(Util::GetInventoryItemDescription("archer", 1), "<12>");
    // The contract looks like the troop its spawn_troop effect names, the archer at level 1.
    EXPECT_EQ(Util::GetItemIcon(TagEnum::item_mercenary_contract, "x"), "level_1_m_archer");
    EXPECT_EQ(Util::GetItemIcon(TagEnum::item_artifact, "box_25"), "artifact_token_2");
    // The spell has an altSpriteLevel of 3, so at level 3 the name gets the suffix _2.
    EXPECT_EQ(Util::GetSpellSpriteName(TagEnum::event_troop_1, 3), "event_troop_1_2");
    EXPECT_EQ(Util::GetSpriteName({"event_troop_1", 7, {}}), "event_troop_1");
}

TEST_F(ItemRulesTest, UnitsLookLikeTheirNation) {
    // The nation is added with the art prefix "a" so that units without a Korean entry of their
    // own have something to fall back on.
    auto korea = std::make_shared<NationConfig>();
    korea->id = TagEnum::KOREA;
    korea->artprefix = "a";
    Main::gameConfig().nations.push_back(korea);
    // The picture carries the displayLevel, so level 2 shows as 5. No nation is given, which
    // leaves the prefix "m".
    EXPECT_EQ(Util::GetUnitSpriteName(TagEnum::archer, 2), "level_5_m_archer");
    // Level 2 has an entry of its own for KOREA, so the nation's full name is used. Level 1 has
    // none, and the next check gets the art prefix "a" instead.
    EXPECT_EQ(Util::GetUnitSpriteName(TagEnum::archer, 2, "korea"), "level_5_korea_archer");
    EXPECT_EQ(Util::GetUnitSpriteName(TagEnum::archer, 1, "korea"), "level_1_a_archer");
    // The archer ends at level 2, so level 3 gets the picture for an unknown army instead of an
    // empty name.
    EXPECT_EQ(Util::GetUnitSpriteName(TagEnum::archer, 3), "event_summon_unknown_army");
    EXPECT_EQ(Util::GetUnitSpriteName(TagEnum::general, 1), "general_tank");
    // The "defender_" part is dropped from the name, and level 4 is drawn with the picture of
    // level 1.
    EXPECT_EQ(Util::GetUnitSpriteName(TagEnum::defender_cavalry, 4), "level_1_m_cavalry");
    EXPECT_EQ(Util::GetHighestUniqueUnitDefenderLevel(), 3);
}

TEST_F(ItemRulesTest, PlayersNamesCarryNoMarkup) {
    // A colour code typed into a name would otherwise be taken as markup by the texts that show
    // it.
    EXPECT_EQ(Util::GetFormattedPlayerName("ann[ff0000]", true).find("[ff0000]"), std::string::npos);
    EXPECT_EQ(Util::GetFormattedPlayerName(pm->GetPlayerName(), true), "You");
    // The first letter takes more than one byte in UTF-8, so capitals have to be made by character
    // and not by byte.
    EXPECT_EQ(Util::GetFormattedPlayerName("élan", true), "Élan");
}

TEST_F(ItemRulesTest, RequirementsNameWhatIsMissing) {
    EXPECT_EQ(Util::GetBlacksmithRequirement(TagEnum::archer), 2) << "the last level that grants it";
    // The tech ep_a_b grants 2 houses. Asked with 1 it has more to give and is named by its text
    // <30>; asked with 2 it has not, and the answer is empty.
    EXPECT_EQ(Util::GetTechRequirement(TagEnum::house, 1), "<30>");
    EXPECT_EQ(Util::GetTechRequirement(TagEnum::house, 2), "");
    // The recipe belongs to the embassy's trade helper, so an embassy has to stand before the
    // lookup. It is found by its COALITION output, event_wolf.
    Stand(TagEnum::embassy);
    EXPECT_EQ(Util::GetCoalitionRecipeName(TagEnum::event_wolf), "friends");
    EXPECT_EQ(Util::GetCoalitionRecipeName(TagEnum::house), "");
}

TEST_F(ItemRulesTest, TroopsAskForTheirNextLevelAndTacticsForTheirOwn) {
    pm->UnlockTroop(TagEnum::archer);
    // The next answer depends on the current level, so the test stops here if unlocking doesn't
    // lead to level 1.
    ASSERT_EQ(pm->GetTroopLevel(TagEnum::archer), 1);
    // The armory's levels 3 and 4 each raise the archer's maximum. The archer is at 1 and asks for
    // 2, which is the second grant, at armory level 4.
    EXPECT_EQ(Util::GetBlacksmithRequirement(TagEnum::archer), 4);
    EXPECT_EQ(Util::GetBlacksmithTroopLevel(TagEnum::archer, 3), 1);
    // Level 9 lies beyond the last upgrade and still counts just the two grants, of 1 and of 5.
    EXPECT_EQ(Util::GetBlacksmithTroopLevel(TagEnum::archer, 9), 2) << "each grant counts once, whatever its amount";
    // A tactic asks for the level it is set to: levels 1 and 2 are granted by factory levels 1 and
    // 2. Nothing grants level 3, which gives 0.
    for (const auto& [level, factory] : {std::pair{1, 1}, {2, 2}, {3, 0}}) {
        pm->SetSpellLevel(TagEnum::trade_heal, level);
        EXPECT_EQ(Util::GetTempleRequirement(TagEnum::trade_heal), factory) << level;
    }
}

TEST_F(ItemRulesTest, ManualsRaiseWhatTheyAreFor) {
    EXPECT_FALSE(Util::GetManualUpgradeCostForLevel(TagEnum::house, 4)) << "no archive";
    EntityController& archive = Stand(TagEnum::archive);
    EXPECT_FALSE(Util::GetManualUpgradeCostForLevel(TagEnum::house, 4)) << "it can't use them yet";
    // The archive's own stat opens the manual; a standing archive without it still gives no cost.
    archive.GetStats().Set(TagEnum::archive_upgrade_wall, 1);
    const auto cost = Util::GetManualUpgradeCostForLevel(TagEnum::house, 4);
    ASSERT_TRUE(cost);
    EXPECT_EQ(cost->first, (Consumable{TagEnum::archive_upgrade_wall, 1}));
    // Level 4 lies in both price ranges, 1 to 5 and 4 to 9, and the first one listed decides: 10,
    // not 20.
    EXPECT_EQ(cost->second, 10);
    // Past the last range there is still a result, but its amount is NOT_POSSIBLE. Callers have to
    // check for that value as well as for an empty one.
    EXPECT_EQ(Util::GetManualUpgradeCostForLevel(TagEnum::house, 12)->second, ConsumableConfig::NOT_POSSIBLE);
    // The manual excludes whatever carries the archive tag, so there is no cost at all.
    EXPECT_FALSE(Util::GetManualUpgradeCostForLevel(TagEnum::archive, 4));
    pm->SimAdd(TagEnum::reduce_wall_upgrade_cost_manual, 50);
    // A reduction of 50 is more than the price of 10, and the cost stops at 1 instead of reaching
    // zero.
    EXPECT_EQ(Util::GetManualUpgradeCostForLevel(TagEnum::house, 4)->second, 1);
    // Asking for a manual the entity can't use gives nothing and also logs a line. The fixture
    // collects it in lines, and the text has to match letter by letter.
    EXPECT_FALSE(Util::GetSingleUpgradeManualCost(archive, cost->first));
    EXPECT_THAT(lines,
                testing::Contains(testing::HasSubstr("Unabled to get archive_upgrade_wall cost of entity archive")));
}

}  // namespace
}  // namespace game
