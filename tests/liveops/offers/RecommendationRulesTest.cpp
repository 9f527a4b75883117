/*
 * Checks which barracks is suggested for an upgrade, which level goes with the suggestion, and
 * which package is put on sale. The fixture loads two kinds of buildings from XML and connects the
 * tag index to the context. The tests then change stats and levels and ask the rules again. The
 * barracks stat limits how many may stand, so raising it opens the way to a new building.
 */
#include "liveops/offers/RecommendationRules.h"

#include "config/tags/TagEnum.h"
#include "world/HomeFixture.h"
#include "world/rules/UtilUnlocks.h"

namespace game {
namespace {

using namespace RecommendationRules;

// Levels 2 and 3 have a time, so a barracks that starts to rise from level 1 is still upgrading
// when the test looks at it.
constexpr const char* SUGGESTED_KINDS = R"(<entities>
    <entity id="barracks" displayNameID="1"><components>
        <component type="IsoBody" x="3" y="3" z="2"/>
        <component type="Tag"><tags><tag value="building"/><tag value="barracks"/></tags></component>
        <component type="EntityController"><upgradeHelper>
            <upgrade level="0"/><upgrade level="1"/><upgrade level="2" time="1"/><upgrade level="3" time="1"/>
        </upgradeHelper></component></components></entity>
    <entity id="starter_house" displayNameID="2"><components>
        <component type="IsoBody" x="2" y="2" z="2"/>
        <component type="Tag"><tags><tag value="starter_house"/></tags></component>
        <component type="EntityController"/></components></entity>
</entities>)";

struct RecommendationTest : HomeTest {
    RecommendationTest() {
        HelperTypes::Reset();  // real upgrades
        pugi::xml_document xml;
        xml.load_string(SUGGESTED_KINDS);
        BXmlDocument document;
        document.Load(xml);
        EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
        // The aliasing constructor with an empty owner gives a pointer that never deletes index,
        // which belongs to the fixture and not to the context.
        Main::Context().tagQuery = std::shared_ptr<TagQuery>(std::shared_ptr<void>(), &index);
        pm.SimAdd(Util::GetLevelKey(TagEnum::barracks), 3);
    }
    EntityController& BuildBarracks(int level, float x) {
        EntityController& barracks = Build(TagEnum::barracks, {x, 5});
        barracks.SetLevel(level);
        return barracks;
    }
};

TEST_F(RecommendationTest, TheLowestBuildingThatCanRiseIsSuggested) {
    pm.SimAdd(TagEnum::barracks, 2);
    EXPECT_EQ(GetBuildingLevel(TagEnum::barracks), 1) << "a new one";
    EntityController &high = BuildBarracks(2, 5), &low = BuildBarracks(1, 15);
    EXPECT_EQ(FindBuildingToUpgrade(TagEnum::barracks), &low);
    // The level named is the one the lowest barracks would reach, 1 + 1 = 2.
    EXPECT_EQ(GetBuildingLevel(TagEnum::barracks), 2);

    low.StartUpgrade(false);
    ASSERT_TRUE(low.IsUpgrading());
    EXPECT_EQ(FindBuildingToUpgrade(TagEnum::barracks), &high);
    pm.SimAdd(TagEnum::barracks, 1);
    EXPECT_TRUE(CanBuildAnother(TagEnum::barracks));
    EXPECT_EQ(FindBuildingToUpgrade(TagEnum::barracks), &low) << "it rises already, and a third one can be built";

    pm.SimSubtract(TagEnum::barracks, 1);
    // Level 3 is the last one configured, so no barracks is found and the level stays at 3 instead
    // of becoming 4.
    for (EntityController* barracks : {&high, &low}) barracks->SetLevel(3);
    EXPECT_EQ(FindBuildingToUpgrade(TagEnum::barracks), nullptr);
    EXPECT_EQ(GetBuildingLevel(TagEnum::barracks), 3);
}

TEST_F(RecommendationTest, APackageThatIsBoughtOnceGivesWayToCrowns) {
    EXPECT_EQ(GetPackageOnSale("purchased_crowns_starter"), "purchased_crowns_starter");
    // The stat alone decides here, as no starter house is built.
    pm.SimAdd(TagEnum::STAT_STARTER_PACK_PURCHASED, 1);  // its house may still lie in the inventory
    EXPECT_EQ(GetPackageOnSale("purchased_crowns_starter"), "purchased_crowns_smalltest");
    EXPECT_EQ(GetPackageOnSale("purchased_atomic_house"), "purchased_atomic_house");
}

}  // namespace
}  // namespace game
