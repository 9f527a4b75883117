/*
 * Checks how research data is read and priced: the armory's list, a coalition's levels and the
 * ramping costs of land. The fixture parses the armory and a coalition from text and puts its own
 * player into the main context, whose bonuses then change the coalition's prices. Land is set up
 * within its test, because its costs are looked up through the shared game config. Much of the
 * input is out of order or out of range on purpose.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "progression/armory/ArmoryHelperConfig.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "world/EntityFixture.h"
#include "world/land/ExpansionsConfig.h"

namespace game {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

// Level 2 stands before level 1, and level 7 is beyond the three configs given, so the position in
// the list can't pass for the level.
constexpr const char* RESEARCHED_KINDS = R"(<entities>
    <entity id="armory" displayNameID="1"><components><component type="EntityController">
        <armoryHelper secondSlotCost="500" secondSlotCostType="MAX_GEMS">
            <troop type="soldier"/><spell type="trade_heal"/><troop type="archer"/><coalition type="coalition_egypt"/>
        </armoryHelper>
    </component></components></entity>
    <entity id="coalition_egypt" displayNameID="2"><components><component type="EntityController"><coalitionHelper>
        <config level="2" xp="20" resourceKey="OIL" amount="1000" researchTime="600">
            <coalitionTroop type="archer" amount="4" level="2"/><coalitionTroop type="soldier" amount="9" level="1"/>
        </config>
        <config level="1" xp="10" resourceKey="GOLD" amount="500"><coalitionTroop type="soldier" amount="5" level="1"/></config>
        <config level="7" xp="99"/>
    </coalitionHelper></component></components></entity>
</entities>)";

struct ResearchConfigTest : EntityFixture {
    // The member pm is set by its initializer before this body runs, so the context gets a
    // finished player.
    ResearchConfigTest() : EntityFixture(RESEARCHED_KINDS) { Main::Context().pm = pm; }
    ~ResearchConfigTest() override { Main::ResetContext(); }

    // Each call replaces the shared config, so a reference returned by an earlier call must not be
    // used after the next one.
    static const ExpansionsConfig& UseExpansions(const char* text) {
        pugi::xml_document xml;
        xml.load_string(text);
        BXmlDocument document;
        document.Load(xml);
        Main::gameConfig().expansions = std::make_shared<ExpansionsConfig>(ExpansionsConfig::GetByXml(document.Root()));
        return *Main::gameConfig().expansions;
    }

    std::shared_ptr<PlayerModel> pm = PlayerModel::CreateForLocalPlayer();
};

TEST_F(ResearchConfigTest, TheArmorySortsWhatItResearches) {
    const ArmoryHelperConfig& armory = *EntityConfig::Get(TagEnum::armory)->armoryHelperConfig;
    // Each sort keeps the order of the list, although a spell stands between the two troops. The
    // MAX_ of the slot's currency is dropped.
    EXPECT_THAT(armory.troopTypes, ElementsAre(TagEnum::soldier, TagEnum::archer));
    EXPECT_THAT(armory.spellTypes, ElementsAre(TagEnum::trade_heal));
    EXPECT_THAT(armory.coalitionTypes, ElementsAre(TagEnum::coalition_egypt));
    EXPECT_EQ(armory.secondSlotCostType, TagEnum::GEMS);
}

TEST_F(ResearchConfigTest, ACoalitionsLevelsGoByTheirNumbers) {
    const CoalitionHelperConfig& egypt = *CoalitionHelperConfig::Get(TagEnum::coalition_egypt);
    // Levels without a config give 0 XP. That includes 7, whose 99 is dropped with a logged line.
    for (const auto& [level, xp] : {std::pair{-1, 0}, {0, 0}, {1, 10}, {2, 20}, {3, 0}, {7, 0}})
        EXPECT_EQ(egypt.GetXP(level), xp) << level;
    EXPECT_THAT(lines, Contains(HasSubstr("level 7; expected 1 to 3")));
    EXPECT_EQ(egypt.GetCoalitionTroopAmount(2), 4);
    EXPECT_EQ(egypt.GetCoalitionTroopType(3), TagEnum::NULL_TAG);
    // The soldier is listed under both levels but appears once.
    EXPECT_THAT(egypt.coalitionTroopTypes, ElementsAre(TagEnum::archer, TagEnum::soldier));

    // Funding of 600 covers all of level 1's 500 gold, and what is left over doesn't make the
    // price negative. Level 2 costs oil, so only the 10 percent count: 1000 - 100 = 900. A time
    // bonus of 120 percent stops at 0 seconds.
    pm->AddNonPersistent(TagEnum::military_funding_coalitions, 600);
    pm->AddNonPersistent(TagEnum::TECH_COALITION_UPGRADE_COST_BONUS, 10);
    pm->AddNonPersistent(TagEnum::TECH_ARMORY_RESEARCH_TIME_BONUS, 120);
    EXPECT_EQ(egypt.GetResearchResourceAmount(1), 0);
    EXPECT_EQ(egypt.GetResearchResourceAmount(2), 900) << "funding doesn't pay for oil";
    EXPECT_EQ(egypt.GetResearchPercentDiscount(2), 10);
    EXPECT_EQ(egypt.GetResearchTime(2), 0);
}

TEST_F(ResearchConfigTest, TheLastPriceOfLandHoldsForAllFurtherExpansions) {
    EXPECT_EQ(ExpansionsConfig::GetRampingCost(3).amount, 0) << "no prices at all";
    const ExpansionsConfig& land = UseExpansions(R"(<expansions citizenCost="2" timeScale="1.2345">
        <ageLimits><limit age="2" amount="4"/><limit age="0" amount="9"/><limit age="99" amount="9"/></ageLimits>
        <rampingCosts><cost number="2" costAmount="80"/><cost number="1" costAmount="50" time="2.999"/></rampingCosts>
    </expansions>)");
    EXPECT_EQ(land.overrideNumCitizens, 2);
    // Digits are cut off, not rounded: 1.2345 keeps three places, and the cost's time of 2.999
    // keeps two and becomes 2.99.
    EXPECT_DOUBLE_EQ(land.timeScale, 1.234);
    // Age 2 lands at index 1. The limit for age 0 is dropped, and so is the one for age 99, which
    // is logged.
    EXPECT_THAT(std::vector(land.ageLimits.begin(), land.ageLimits.begin() + 3), ElementsAre(0, 4, 0));
    EXPECT_THAT(lines, Contains(HasSubstr("limit for age 99")));
    EXPECT_FLOAT_EQ(ExpansionsConfig::GetRampingCost(0).time, 2.99f);
    // Places count from 0 and cost numbers from 1, so place 0 has the price of number 1. Past the
    // last number its price holds, up to the largest int, where adding 1 to the place would
    // overflow.
    for (const auto& [place, price] : {std::pair{0, 50}, {1, 80}, {2, 80}, {INT32_MAX, 80}})
        EXPECT_EQ(ExpansionsConfig::GetRampingCost(place).originalAmount, price) << place;

    // From here on the config behind land is replaced. Only number 5 has a price, and place 0 must
    // take it rather than 0.
    UseExpansions(R"(<expansions><rampingCosts><cost number="5" costAmount="70"/></rampingCosts></expansions>)");
    EXPECT_EQ(ExpansionsConfig::GetRampingCost(0).amount, 70) << "a gap makes no land free";
}

}  // namespace
}  // namespace game
