/*
 * Checks what things cost in crowns and resources, how many buildings a city may hold, and how
 * costs and ids are read and shown. The BuyoutCalculator tests run without a fixture and change
 * static settings, so they put these back themselves. The RulesTest cases share a configuration
 * with one town hall and one house; those that need the current player put one into the main
 * context and reset it at their end.
 */
#include <gmock/gmock.h>

#include <pugixml.hpp>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/bxml/BXmlDocument.h"
#include "config/settings/ChecksSettings.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "world/EntityFixture.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilBuildingLimits.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/UtilUpgradeCosts.h"

namespace game {
namespace {

TEST(BuyoutCalculatorTest, PricesAreExact) {
    // Seconds and their price in crowns. Zero and negative times are free, and a fraction of a
    // crown is rounded up, so 60 seconds cost 1 and 61 cost 2. The price stops growing at 2419200
    // seconds, which is 28 days: 9e9 costs the same 3588.
    const std::pair<double, int> times[] = {
        {-5, 0},    {0, 0},     {1, 1},       {60, 1},      {61, 2},        {300, 3},        {600, 5},    {1800, 12},
        {3600, 23}, {7200, 36}, {86400, 300}, {86401, 301}, {604800, 1156}, {2419200, 3588}, {9e9, 3588},
    };
    for (const auto& [seconds, crowns] : times)
        EXPECT_EQ(BuyoutCalculator::ConvertTimeToGems(seconds, false), crowns) << seconds;
    // Gold is rounded up as well, 100 for 1 crown and 101 for 2, and its price stops at one
    // billion. The last amount is close to the top of int and must not overflow.
    const std::pair<int, int> gold[] = {{0, 0},
                                        {1, 1},
                                        {100, 1},
                                        {101, 2},
                                        {1000, 6},
                                        {5000, 15},
                                        {10000, 25},
                                        {100000, 144},
                                        {1000000, 693},
                                        {1000000000, 309541},
                                        {2000000000, 309541}};
    for (const auto& [amount, crowns] : gold)
        EXPECT_EQ(BuyoutCalculator::ConvertResourcesToGems(amount, TagEnum::GOLD), crowns) << amount;
    // Oil is dearer: 1000 cost 100 crowns against 6 for gold.
    const std::pair<int, int> oil[] = {{1, 1},       {50, 11},       {100, 18},        {1000, 100},
                                       {10000, 490}, {100000, 2440}, {1000000, 20930}, {15000000, 309541}};
    for (const auto& [amount, crowns] : oil)
        EXPECT_EQ(BuyoutCalculator::ConvertResourcesToGems(amount, TagEnum::OIL), crowns) << amount;
    // The way back gives 100 food for each of the 3 crowns. Gems are not bought with gems, so they
    // give 0.
    EXPECT_EQ(BuyoutCalculator::ConvertGemsToBaselineCostResources(TagEnum::FOOD, 3), 300);
    EXPECT_EQ(BuyoutCalculator::ConvertGemsToBaselineCostResources(TagEnum::GEMS, 3), 0);
}

TEST(BuyoutCalculatorTest, AShortRestIsFree) {
    // The setting is global, so it is kept here and put back at the end. The checks are EXPECTs,
    // which don't leave the test early, so the last line is reached even after a failure.
    const double before = GlobalVars::FREE_TIME;
    GlobalVars::FREE_TIME = 5;
    // With 5 free minutes, 300 seconds cost nothing. 600 seconds leave 300 to pay for and cost 3,
    // the price of 300 in the table above, instead of 5. One second later the price steps up to 5.
    for (const auto& [seconds, crowns] : {std::pair{300, 0}, {301, 1}, {400, 2}, {600, 3}, {601, 5}})
        EXPECT_EQ(BuyoutCalculator::ConvertTimeToGems(seconds, true), crowns) << seconds;
    // A setting of 0 doesn't turn the free time off: the results are the same as with 5.
    GlobalVars::FREE_TIME = 0;
    EXPECT_EQ(BuyoutCalculator::ConvertTimeToGems(300, true), 0);
    EXPECT_EQ(BuyoutCalculator::ConvertTimeToGems(400, true), 2);
    GlobalVars::FREE_TIME = before;
}

TEST(BuyoutCalculatorTest, TheConfigurationSetsCrownsAtKnownPointsOnly) {
    pugi::xml_document xml;
    // Entry 1 is the point at 60 seconds, whose price goes from 1 to 4. There is no point 99 or
    // -1, and these entries must be passed over without touching other prices.
    xml.load_string(
        R"(<tCosts><config i="1" value="4"/><config i="99" value="7"/><config i="-1" value="7"/></tCosts>)");
    BXmlDocument document;
    document.Load(xml);
    BuyoutCalculator::SetTCosts(document.Root());
    EXPECT_EQ(BuyoutCalculator::ConvertTimeToGems(60, false), 4);
    EXPECT_EQ(BuyoutCalculator::ConvertTimeToGems(3600, false), 23);
    // The prices are static. Without this, 60 seconds would still cost 4 in tests that run later
    // in the same process.
    BuyoutCalculator::ResetCosts();
}

// The numbers the tests below count with. The town hall raises MAX_house by 2 at level 1 and by 3
// at level 3, so 5 in all, and level 2 adds nothing. The house has one level with a price: 80
// gold, originally 100, and 2 citizens that override 3.
constexpr const char* RULED_KINDS = R"(
<config>
  <entity id="town_hall"><components><component type="Tag"><tags><tag value="town_hall"/></tags></component>
    <component type="EntityController"><upgradeHelper>
      <upgrade level="0"/>
      <upgrade level="1"><nonPersistentPlayerDeltas><delta name="house" amount="2"/>
        <delta name="MAX_LEVEL_HOUSE" amount="1"/><delta name="MAX_house" amount="2"/></nonPersistentPlayerDeltas></upgrade>
      <upgrade level="2"/>
      <upgrade level="3"><nonPersistentPlayerDeltas><delta name="MAX_house" amount="3"/></nonPersistentPlayerDeltas></upgrade>
    </upgradeHelper></component></components></entity>
  <entity id="house"><components><component type="Tag"><tags><tag value="house"/><tag value="building"/></tags></component>
    <component type="EntityController"><buildingHelper/><upgradeHelper>
      <upgrade level="0"/>
      <upgrade level="1" time="2.5" numCitizens="3" overrideNumCitizens="2"><persistentCostDeltas>
        <delta name="GOLD" amount="80" originalAmount="100"/></persistentCostDeltas></upgrade>
    </upgradeHelper></component></components></entity>
</config>)";

struct RulesTest : EntityFixture {
    RulesTest() : EntityFixture(RULED_KINDS) {}
};

TEST_F(RulesTest, LevelsCostWhatTheDefinitionSays) {
    const PlayerModel player;
    const EntityConfig& house = *EntityConfig::Get(TagEnum::house);
    // The first flag asks for the original amount, 100 instead of 80. With the second flag set the
    // answer is 0, and so it is for level 7, which the house doesn't have.
    EXPECT_EQ(Util::GetUpgradeResourceAmount(1, house, player, false, false), 80);
    EXPECT_EQ(Util::GetUpgradeResourceAmount(1, house, player, true, false), 100);
    EXPECT_EQ(Util::GetUpgradeResourceAmount(1, house, player, false, true), 0);
    EXPECT_EQ(Util::GetUpgradeResourceAmount(7, house, player, false, false), 0);
    // The override of 2 is what is consumed, while the original number stays 3. An undefined level
    // consumes nobody.
    EXPECT_EQ(Util::GetNumCitizensConsumed(TagEnum::house, 1), 2);
    EXPECT_EQ(Util::GetOriginalNumCitizens(TagEnum::house, 1), 3);
    EXPECT_EQ(Util::GetNumCitizensConsumed(TagEnum::house, 2), 0);
}

TEST_F(RulesTest, TheTownHallAllowsMoreHouses) {
    // Finds the first town hall level whose summed allowance exceeds the given count. For 0 that
    // is level 1, with 2 houses; for 4 it is level 3, with 2 + 3 = 5. No level allows more than 5,
    // which gives -1, unless the last argument is set.
    EXPECT_EQ(Util::GetAgeRequirement(TagEnum::house, 0, false), 1);
    EXPECT_EQ(Util::GetAgeRequirement(TagEnum::house, -1, false), 1);
    EXPECT_EQ(Util::GetAgeRequirement(TagEnum::house, 4, false), 3);
    EXPECT_EQ(Util::GetAgeRequirement(TagEnum::house, 5, false), -1);
    EXPECT_EQ(Util::GetAgeRequirement(TagEnum::house, 5, true), 1);
}

TEST_F(RulesTest, ACityThatHoldsTooMuchIsReportedAndMended) {
    const auto pm = PlayerModel::CreateForLocalPlayer();
    Main::Context().pm = pm;
    GlobalVars::validate_town_hall = true;
    // The house is listed twice for the report, yet it must appear as one surplus below.
    GlobalVars::validate_building_report_list = {TagEnum::house, TagEnum::house, TagEnum::town_hall};
    GlobalVars::validate_building_correct_list = {TagEnum::house};
    std::vector<EntityController*> houses;
    for (int i = 0; i < 4; ++i) houses.push_back(&Make(TagEnum::house));
    // A made entity isn't counted until its tag component hears that it joined the simulation.
    for (EntityController* house : houses) house->GetTagComponent()->OnAddedToSimulation();

    Util::BuildingSurplus surplus;
    std::optional<std::string> result = std::string();
    EXPECT_TRUE(Util::ValidateBuildingCounts(surplus, result)) << "an allowance of 0 that nobody expects is no reason";
    EXPECT_THAT(*result, testing::HasSubstr("limit of 0 detected for house"));
    // An allowance of 3 against 4 standing houses makes a surplus of 1.
    pm->SimAdd(TagEnum::house, 3);
    result = std::string();
    EXPECT_FALSE(Util::ValidateBuildingCounts(surplus, result));
    EXPECT_EQ(surplus.Count(), 1);
    EXPECT_EQ(*surplus.Find(TagEnum::house), 1);
    EXPECT_THAT(*result, testing::HasSubstr("BUILDING LIMIT ERROR: player has 4 house, limit is 3\n"));
    // Drops what the earlier calls logged, so that the check for an empty list speaks of the next
    // call alone.
    lines.clear();
    // Starts without a string this time; the function has to create one, or reading the result
    // below would be undefined.
    result.reset();
    EXPECT_FALSE(Util::ValidateBuildingCounts(surplus, result));
    EXPECT_TRUE(lines.empty()) << "only collected";
    EXPECT_FALSE(result->empty());
    GlobalVars::Reset();
    Main::ResetContext();
}

TEST_F(RulesTest, ButtonsShowWhatIsTooExpensive) {
    const auto pm = PlayerModel::CreateForLocalPlayer();
    Main::Context().pm = pm;
    pm->SimAdd(TagEnum::GEMS, 1000);
    using TagEnum::GEMS, TagEnum::OIL;
    // 1,200 is more than the 1000 gems held, so it gets the warning colour. The oil cost of 0 is
    // left out.
    EXPECT_EQ(Util::GetCostButtonText(GEMS, 1200, OIL, 0, false), "[f65940]1,200[-][crown]");
    // A first cost of 0 is left out, but the blank between the two costs stays in front.
    EXPECT_EQ(Util::GetCostButtonText(GEMS, 0, GEMS, 5, false), " [FFFFFF]5[-][crown]");
    // The last argument makes a cost of 0 visible. NULL_TAG drops the second cost even though its
    // amount is 5.
    EXPECT_EQ(Util::GetCostButtonText(GEMS, 0, TagEnum::NULL_TAG, 5, true), "[FFFFFF]0[-][crown]");
    const Cost<TagEnum> costs[] = {{GEMS, 0}, {GEMS, 5}};
    EXPECT_EQ(Util::GetCostButtonText(costs, false), " [FFFFFF]5[-][crown]");
    Main::ResetContext();
}

TEST_F(RulesTest, TheOwnBonusReplacesTheFreeMinutes) {
    const auto pm = PlayerModel::CreateForLocalPlayer();
    Main::Context().pm = pm;
    // The bonus makes 15 minutes, 900 seconds, free. Nothing is taken off beyond that: 901 seconds
    // cost 7, whereas one second past the usual free time costs 1.
    pm->SimAdd(TagEnum::boost_freeunderfifteen, 15);
    EXPECT_EQ(BuyoutCalculator::ConvertTimeToGems(900, true), 0);
    EXPECT_EQ(BuyoutCalculator::ConvertTimeToGems(901, true), 7);
    Main::ResetContext();
}

TEST(UtilPercentTest, RoundsHalvesToEven) {
    // Half of 5 is 2.5 and becomes 2, half of 7 is 3.5 and becomes 4. Taking off 150 percent stops
    // at 0 and doesn't go negative.
    for (const auto& [value, percent, result] :
         {std::tuple{1000.0f, -15.0f, 850}, {250, -10, 225}, {5, -50, 2}, {7, -50, 4}, {100, -150, 0}})
        EXPECT_EQ(Util::ModifyByPercent(value, percent), result);
}

TEST_F(RulesTest, KindsAreToldApart) {
    EXPECT_TRUE(Util::IsBuilding(TagEnum::house));
    EXPECT_TRUE(Util::IsPlaceableObject(TagEnum::house));
    // Here the town hall has no building tag, and the tag is what counts.
    EXPECT_FALSE(Util::IsBuilding(TagEnum::town_hall));
    EXPECT_FALSE(Util::IsResource(TagEnum::RUBIES));
    EXPECT_TRUE(Util::IsMuseumCurrency(TagEnum::ARTIFACT_SUPPLIES));
    EXPECT_EQ(Util::GetLevelFromTechID("tech_a_b_7"), 7);
    EXPECT_EQ(Util::GetLevelFromTechID("tech_a_b_x"), 1);
    // The id ends in a number but has one part too few, so the 7 isn't read as a level.
    EXPECT_EQ(Util::GetLevelFromTechID("tech_a_7"), 1);
    EXPECT_EQ(Util::GetLibraryTechWithoutLevel("tech_a_b_7"), "tech_a_b");
    EXPECT_EQ(Util::GetLibraryTechWithoutLevel("tech"), "tech");
}

TEST_F(RulesTest, RecordsOfUnknownKindsAreSkipped) {
    PlayerModel player;
    const JsonValue house = JsonValue::MakeMap({{"entityId", "house"}});
    // A record may be a map or a text that holds one, so entries 1 and 2 count. The broken text
    // and the bare number are skipped without losing the others.
    const JsonValue reply = JsonValue::MakeMap(
        {{"data", JsonValue::MakeMap({{"1", house}, {"2", R"({"entityId":"house"})"}, {"3", "{"}, {"4", 5}})}});
    EXPECT_EQ(Util::GetEntitiesFromJSONData(reply, player).size(), 2u);
    EXPECT_TRUE(Util::GetEntitiesFromJSONData({}, player).empty());
    EXPECT_EQ(Util::GetEntitiesFromEntityArray(
                  JsonValue::MakeList({house, JsonValue::MakeMap({{"entityId", "no such thing"}})}), player)
                  .size(),
              1u);
}

}  // namespace
}  // namespace game
