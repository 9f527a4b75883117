/*
 * Follows gold, crowns and experience through SimAdd, SimSubtract and the totals. At home gold
 * lies in the storages, and a persistent stat holds what has no place there; away from home the
 * player works with amounts gathered beforehand. The fixture records the currency changes that are
 * announced, so the tests can check the totals as well as what listeners were told.
 */
#include "config/tags/ResourceEnum.h"
#include "player/PlayerFixture.h"
#include "world/rules/UtilResources.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::Pair;

struct ResourcesTest : PlayerTest {
    std::vector<std::pair<int32_t, int32_t>> changes;  // as others are told
    ResourcesTest() {
        pm.CurrencyChanged.Add([this](const ClientModel::CurrencyChangeEventArgs& change) {
            changes.emplace_back(change.OldValue, change.NewValue);
        });
    }
    // Just the part kept as a stat, without what lies in the storages.
    int32_t Stored() const { return pm.m_stats.GetPersistent(TagEnum::GOLD); }
};

TEST_F(ResourcesTest, StoragesHoldTheGold) {
    // One storage is full from the start, so the next 100 have to find their way to the other.
    EntityController &small = BuildGoldStorage(300, 300), &large = BuildGoldStorage(1000, 200);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::GOLD), 500);
    EXPECT_EQ(pm.GetTotalMaxStat(TagEnum::GOLD), 1300);
    EXPECT_EQ(pm.SimAdd(TagEnum::GOLD, 100), 0);
    EXPECT_EQ(small.GetResourceAvailable(TagEnum::GOLD) + large.GetResourceAvailable(TagEnum::GOLD), 600);
    pm.SimSubtract(TagEnum::GOLD, 550);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::GOLD), 50);
    // 1300 - 50 leaves room for 1250, so 750 of the 2000 are returned.
    EXPECT_EQ(pm.SimAdd(TagEnum::GOLD, 2000), 750) << "what finds no room";
    // One notice for a whole change, however many storages it touched, and with the total really
    // reached: 1300, not 2050.
    EXPECT_THAT(changes, ElementsAre(Pair(500, 600), Pair(600, 50), Pair(50, 1300)));
    EXPECT_FALSE(pm.CanHoldMoreResource(TagEnum::GOLD));
}

TEST_F(ResourcesTest, SharesAreEvenAndWhatIsOverGoesOn) {
    EntityController &a = BuildGoldStorage(1000), &b = BuildGoldStorage(100), &c = BuildGoldStorage(300);
    const auto contents = [&] {
        return std::vector{a.GetResourceAvailable(TagEnum::GOLD), b.GetResourceAvailable(TagEnum::GOLD),
                           c.GetResourceAvailable(TagEnum::GOLD)};
    };
    // An even share of 1000 is 333, but b holds only 100. The other 900 would be 450 each, of
    // which c takes 300, and a gets the remaining 600.
    EXPECT_EQ(Util::RedistributeResources(TagEnum::GOLD, 1000), 0);
    EXPECT_THAT(contents(), ElementsAre(600, 100, 300));
    // The amount replaces the contents instead of adding to them. 10 makes 3 each, and the 1 left
    // over goes to b.
    EXPECT_EQ(Util::RedistributeResources(TagEnum::GOLD, 10), 0);
    EXPECT_THAT(contents(), ElementsAre(3, 4, 3)) << "the smallest gets the rest";
    // Together they hold 1400, so 100 are returned.
    EXPECT_EQ(Util::RedistributeResources(TagEnum::GOLD, 1500), 100);
}

// Gold that old saves keep as a stat, or that found no room, is neither doubled nor lost.
TEST_F(ResourcesTest, GoldKeptAsAStatMovesOnceThereIsRoom) {
    pm.m_stats.Set(TagEnum::GOLD, 500);
    pm.MoveResourcesToStorages();
    EXPECT_EQ(Stored(), 500) << "no storage stands yet";
    BuildGoldStorage(300);
    pm.MoveResourcesToStorages();
    // 300 moved into the new storage and the other 200 wait as a stat. The total stays 500.
    EXPECT_EQ(Stored(), 200);
    EXPECT_EQ(pm.SimAdd(TagEnum::GOLD, 10), 10) << "full";
    EXPECT_EQ(pm.GetTotalStat(TagEnum::GOLD), 500);
    // The stat is used up before the storages: 200 becomes 50. The next 100 take that 50 and
    // another 50 from the storage, which leaves 250 there.
    pm.SimSubtract(TagEnum::GOLD, 150);
    EXPECT_EQ(Stored(), 50);
    pm.SimSubtract(TagEnum::GOLD, 100);
    EXPECT_EQ(Stored(), 0);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::GOLD), 250);
}

TEST_F(ResourcesTest, AwayFromHomeTheLootCountsAndForeignStoragesAreLeftAlone) {
    EntityController& storage = BuildGoldStorage(1000, 400);
    // Has to happen before leaving home, as it is the source of the 400 in the totals below.
    pm.GatherHomeResourcesForBattle();
    Main::SetCurrentPlayState(GamePlayState::Replay);
    pm.m_stats.SetNonPersistent(TagEnum::STEALING_BONUS, 20);
    pm.OnResourceLooted(TagEnum::GOLD, 55);
    // 55 and a bonus of 20 percent make 66.
    EXPECT_EQ(pm.GetGoldLooted(), 66);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::GOLD), 466);
    EXPECT_EQ(pm.GetTotalMaxStat(TagEnum::GOLD), 1000);
    pm.SimAdd(TagEnum::GOLD, 30);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::GOLD), 496);
    EXPECT_EQ(pm.GetTotalMaxStat(TagEnum::GOLD), 1000);
    EXPECT_EQ(storage.GetResourceAvailable(TagEnum::GOLD), 400);
    Main::SetCurrentPlayState(GamePlayState::Home);
    pm.MoveResourcesToStorages();
    // Back home, the 30 from SimAdd move into the storage. The 66 looted are not part of this
    // move.
    EXPECT_EQ(storage.GetResourceAvailable(TagEnum::GOLD), 430);
}

TEST_F(ResourcesTest, PaidCrownsGoBeforeGiftedOnes) {
    for (const auto& [stat, amount] :
         {std::pair{TagEnum::PAID_GEMS, 3}, {TagEnum::GIFTED_GEMS, 10}, {TagEnum::GEMS, 13}})
        pm.m_stats.Set(stat, amount);
    // The server's 7 come on top of the 13 that are kept here.
    pm.SetServerStats(7, {});
    EXPECT_EQ(pm.GetTotalStat(TagEnum::GEMS), 20);
    // The 3 paid ones go first and the other 2 come from the gifted ones, 10 to 8.
    pm.SimSubtract(TagEnum::GEMS, 5);
    EXPECT_EQ(pm.m_stats.Get(TagEnum::PAID_GEMS), 0);
    EXPECT_EQ(pm.m_stats.Get(TagEnum::GIFTED_GEMS), 8);
    EXPECT_THAT(changes, ElementsAre(Pair(20, 15)));
}

TEST_F(ResourcesTest, LevelsFollowFromExperience) {
    // The first level takes 100 points and each later one 105 more than the one before: 100, 205,
    // 310. Level 3 thus begins at 305 and level 10 at 4680. The pairs lie on both sides of such
    // borders, below zero and beyond the last level, 499.
    const std::pair<double, int32_t> levels[] = {{-1, 1},    {99, 1},         {100, 2},        {304, 2},  {305, 3},
                                                 {4680, 10}, {13043864, 498}, {13043865, 499}, {2e9, 499}};
    for (const auto& [xp, level] : levels) EXPECT_EQ(PlayerModel::GetLevel(xp), level) << xp;
    pm.SimAdd(TagEnum::XP, 400);
    // 400 is 95 past the start of level 3, which is 310 points long.
    EXPECT_EQ(pm.GetXPTowardsNextLevel(), 95);
    EXPECT_EQ(pm.GetXPForNextLevel(), 310);
    EXPECT_TRUE(Main::Context().scheduledPlayerLevelUpRewards);
    EXPECT_EQ(pm.GetPlayerLevel(), 0) << "until its gain has been processed";
    pm.m_stats.Set(TagEnum::XP, 13043870);
    EXPECT_EQ(pm.GetXPForNextLevel(), 0);
    EXPECT_TRUE(pm.PlayerIsMaxLevel());
}

TEST_F(ResourcesTest, BoostsOfTheCityAreFlags) {
    EXPECT_EQ(pm.GetPlayerBoosts(), 0);
    Build(TagEnum::wonder_hanging_gardens);
    Build(TagEnum::event_power_plant);
    // The two buildings set different bits, 16 and 1, so their sum shows both.
    EXPECT_EQ(pm.GetPlayerBoosts(), 17);
}

}  // namespace
}  // namespace game
