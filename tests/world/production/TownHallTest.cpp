/*
 * Drives the town hall's helper through three of its duties: keeping donated troops across a save
 * and a load, leading to the alliance, and telling the road bonus. Each test builds its own hall,
 * and the fixture's player supplies the clan and the bonuses.
 */
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "world/HomeFixture.h"
#include "world/buildings/TownHallHelper.h"

namespace game {
namespace {

struct TownHallTest : HomeTest {};

TEST_F(TownHallTest, DonatedGroupsComeBackInTheirOrderButNotOneWithoutAKind) {
    auto* hall = Build(TagEnum::town_hall, {10, 10}).Get<TownHallHelper>();
    // The middle group has NULL_TAG as its kind and is dropped, so the soldiers move up from index
    // 2 to 1.
    hall->GetDonatedTroops() = {TroopModel(TagEnum::archer, 3, TagEnum::CHINA, 2),
                                TroopModel(TagEnum::NULL_TAG, 1, TagEnum::DEFAULT, 1),
                                TroopModel(TagEnum::soldier, 5, TagEnum::DEFAULT, 4)};
    const JsonValue save = hall->GetSaveObject();
    hall->ClearDonatedTroops();
    EXPECT_FALSE(hall->HasDonatedTroops());
    hall->LoadObject(save);
    ASSERT_EQ(hall->GetDonatedTroops().size(), 2u);
    const TroopModel& first = hall->GetDonatedTroops()[0];
    EXPECT_EQ(first.troopType, TagEnum::archer);
    EXPECT_EQ(first.nation, TagEnum::CHINA);
    EXPECT_EQ(first.level, 3);
    EXPECT_EQ(hall->GetDonatedTroops()[1].numTroops, 4);
    EXPECT_TRUE(hall->HasDonatedTroops());

    // An entry that is no troop record leaves the list empty, and the groups loaded before must
    // not linger.
    hall->LoadObject(JsonValue::MakeMap({{"m_donatedTroops", JsonValue::MakeList({JsonValue("broken")})}}));
    EXPECT_FALSE(hall->HasDonatedTroops());
}

TEST_F(TownHallTest, ItLeadsToTheAllianceOnceTheGateStands) {
    auto* hall = Build(TagEnum::town_hall, {10, 10}).Get<TownHallHelper>();
    std::vector<ActionIconData> icons;
    hall->FillActionIconDataList(icons);
    EXPECT_TRUE(icons.empty());
    Build(TagEnum::alliance_gate);
    hall->FillActionIconDataList(icons);
    ASSERT_EQ(icons.size(), 1u);
    EXPECT_EQ(icons[0].id.Text(), "action_alliance");
    EXPECT_FALSE(hall->CanDonate());
    // The gate brings the icon, but donating also waits for a clan id.
    pm.SetClanId2(7);
    EXPECT_TRUE(hall->CanDonate());
}

TEST_F(TownHallTest, TheStrengthOfRoadsIsToldWithItsTechnology) {
    auto* hall = Build(TagEnum::town_hall, {10, 10}).Get<TownHallHelper>();
    std::vector<InfoBarData> rows;
    pm.AddNonPersistent(TagEnum::TECH_ROAD_HEALTH_BONUS, 50);
    hall->FillInfoBarDataList(rows, true, false);
    EXPECT_TRUE(rows.empty());
    // The technology alone gives no row. With a road bonus of 20 the row appears and reads +30,
    // since the technology counts too.
    pm.AddNonPersistent(TagEnum::ROAD_HEALTH_BONUS, 20);
    hall->FillInfoBarDataList(rows, true, false);
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_NE(rows[0].title.find("+30"), std::string::npos) << rows[0].title;
}

}  // namespace
}  // namespace game
