/*
 * Checks that troops donated to a town hall survive a save and a load, and that a broken save
 * leaves none behind.
 */
#include "world/HomeFixture.h"
#include "world/TownHallHelper.h"

namespace game {
namespace {

struct TownHallTest : HomeTest {};

TEST_F(TownHallTest, DonatedGroupsComeBackInTheirOrderButNotOneWithoutAKind) {
    auto* hall = Build(TagEnum::town_hall, {10, 10}).Get<TownHallHelper>();
    // Three groups go in and two come back: 2 archers of level 3 and 4 soldiers of level 5. The
    // one with NULL_TAG is dropped.
    hall->GetDonatedTroops() = {TroopModel(TagEnum::archer, 3, TagEnum::CHINA, 2),
                                TroopModel(TagEnum::NULL_TAG, 1, TagEnum::DEFAULT, 1),
                                TroopModel(TagEnum::soldier, 5, TagEnum::DEFAULT, 4)};
    const JsonValue save = hall->GetSaveObject();
    // Emptied first, so that what is found later can only come from the save.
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

    // The entry is a string and not a group; the two groups loaded before must not remain either.
    hall->LoadObject(JsonValue::MakeMap({{"m_donatedTroops", JsonValue::MakeList({JsonValue("broken")})}}));
    EXPECT_FALSE(hall->HasDonatedTroops());
}

}  // namespace
}  // namespace game
