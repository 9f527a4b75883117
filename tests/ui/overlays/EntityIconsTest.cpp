/*
 * Draws the icon of an entity kind out of the pictures that its config lists for one level, and
 * checks which parts come out and how they are scaled, placed and ordered. The constructor puts a
 * small config in use, and Draw then fills the shared list of sprites next to the plain icon.
 * Where a level has no such pictures, the list ends up empty and the plain icon is shown again, so
 * a test can draw several times in a row.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/PresentationSettings.h"
#include "engine/ui/Image.h"
#include "player/PlayerModel.h"
#include "presentation/PresentationFixture.h"
#include "ui/toolkit/UIImageConfig.h"
#include "ui/toolkit/UtilEntityIcons.h"

namespace game {
namespace {

// A state's name starts with the level and may go on with an age or with the directions of a road.
// The mine has two pictures for level 2 at age 3 and one for level 2 as such; the road has a
// middle and two opposite arms.
constexpr const char* PICTURED_KINDS = R"(
<config>
  <entity id="tower_air"><components>
    <component type="I2" x="4" y="4" z="1"/>
    <component type="Display"><assets>
      <asset state="level_2" layer="OBJECT" assetName="tower"/>
      <asset state="level_2" layer="OBJECT_SPLAT" assetName="tower"/>
      <asset state="level_2" layer="TERRAIN" assetName="tower" flipH="1"/>
      <asset state="level_2" layer="OBJECT" assetName="sparks"/>
    </assets></component>
    <component type="EntityController"><upgradeHelper/><rotatingShooterHelper>
      <display path="drawn" animation="tower"/><display path="drawn" animation="step_1" sourceOffsetZ="-1"/>
    </rotatingShooterHelper></component>
  </components></entity>
  <entity id="food_mine"><components>
    <component type="Display"><assets>
      <asset state="level_2" layer="OBJECT" assetName="tower"/>
      <asset state="level_2_age_3" layer="OBJECT" assetName="tower"/>
      <asset state="level_2_age_3" layer="OBJECT" assetName="tower"/>
    </assets></component>
    <component type="EntityController"><upgradeHelper/></component>
  </components></entity>
  <entity id="road"><components>
    <component type="I2" x="1" y="1" z="1"/>
    <component type="Display"><assets>
      <asset state="level_2_ne_nw_se_sw" layer="TERRAIN" assetName="tower"/>
      <asset state="level_2_se" layer="OBJECT" assetName="tower"/>
      <asset state="level_2_nw" layer="OBJECT" assetName="tower"/>
    </assets></component>
    <component type="EntityController"><upgradeHelper/><roadHelper/></component>
  </components></entity>
</config>)";

// Pictures of kinds that are put together from what they show in the city.
class EntityIconsTest : public PresentationFixture {
  protected:
    // Draw finds its kinds in the config in use, so this has to happen before the first Draw of a
    // test.
    EntityIconsTest() {
        pugi::xml_document xml;
        xml.load_string(PICTURED_KINDS);
        BXmlDocument document;
        document.Load(xml);
        EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
    }
    ~EntityIconsTest() override { GlobalVars::EnableKit2dUI = wasComposite; }
    void Draw(TagEnum kind, int level) { Util::SetUISprite(kind, level, *icon, *parent, sprites, &image, 1.5f); }

    // The exchange keeps the old value and switches the flag on in one step; the destructor puts
    // the old one back, or later tests would run with it on.
    const bool wasComposite = std::exchange(GlobalVars::EnableKit2dUI, true);
    const UIImageConfig image{.tkSpriteName = "tower"};
    engine::SceneObject* parent = engine::SceneObject::Create("parent");
    engine::Image* icon = engine::SceneObject::Create("icon")->AddComponent<engine::Image>();
    Util::IconSprites sprites;
};

TEST_F(EntityIconsTest, AWideBuildingShrinksAndCarriesTheTurretOfItsLevel) {
    Draw(TagEnum::tower_air, 2);
    // The references below index the list, so a wrong count has to end the test here.
    ASSERT_EQ(sprites.size(), 3u);  // neither its patch of ground nor its sparks
    const engine::Image &building = *sprites[0], &ground = *sprites[1], &turret = *sprites[2];
    EXPECT_EQ(building.Object().LocalScale().x, 1.125f);
    // A flipped picture gets a negative x scale of the same size: 1.125 is the 1.5 given to Draw
    // times 0.75, for a building 4 wide.
    EXPECT_EQ(ground.Object().LocalScale().x, -1.125f);
    EXPECT_EQ(turret.SpriteName(), "step_1");
    EXPECT_GT(turret.Object().LocalPosition().y, 0);
    EXPECT_GT(turret.Depth(), ground.Depth());
    EXPECT_GT(building.Depth(), ground.Depth());
    EXPECT_FALSE(icon->Object().IsActiveSelf());
}

TEST_F(EntityIconsTest, ARoadLiesAboveItsArms) {
    Draw(TagEnum::road, 2);
    ASSERT_EQ(sprites.size(), 3u);
    EXPECT_GT(sprites[0]->Depth(), sprites[1]->Depth());
    // The arms lie opposite each other, so one's place is the other's with both signs turned.
    EXPECT_EQ(sprites[1]->Object().LocalPosition().XY(), sprites[2]->Object().LocalPosition().XY() * -1);
}

TEST_F(EntityIconsTest, ABuildingLooksAsInACityOfThePlayersAge) {
    Main::Context().pm = std::make_shared<PlayerModel>();
    // Age 3 has its own state with two pictures. Ages 2 and 4 have none and fall back to level_2
    // with one, so the last round also shows that the parts of the round before are gone.
    for (const auto& [age, parts] : {std::pair("2", 1u), {"3", 2u}, {"4", 1u}}) {
        Main::pm()->attribs.Set("AGE", age);
        Draw(TagEnum::food_mine, 2);
        EXPECT_EQ(sprites.size(), parts) << age;
    }
    Main::ResetContext();
}

TEST_F(EntityIconsTest, WithoutAStateThePlainPictureComesBack) {
    for (const int level : {1, 3}) {
        // Level 2 is drawn first in each round, so that there are parts to clear away and a hidden
        // icon to bring back.
        Draw(TagEnum::tower_air, 2);
        Draw(TagEnum::tower_air, level);
        EXPECT_TRUE(sprites.empty() && icon->Object().IsActiveSelf()) << level;
        EXPECT_EQ(HasLine("Unable to find DisplayAssetConfig"), level == 3);
    }
}

}  // namespace
}  // namespace game
