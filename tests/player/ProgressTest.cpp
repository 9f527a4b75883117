/*
 * Follows progress that depends on time, counters or configuration: videos, layout edits, the star
 * bonus, marbles, offers, nation bonuses and troop research. The tests set the limits in
 * GlobalVars first, act on the player and then move the clock by hand, starting from 1000. Nothing
 * passes by itself, so the exact second at which a wait ends can be checked.
 */
#include "config/settings/BattleSettings.h"
#include "config/settings/StoreSettings.h"
#include "config/settings/VideoSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerFixture.h"
#include "player/nations/NationConfig.h"

namespace game {
namespace {

struct ProgressTest : PlayerTest {};

TEST_F(ProgressTest, VideosBeginTheirTimeWhenSomebodyAsks) {
    GlobalVars::VideoRewardSpeedUpWatchAmount = 2;
    GlobalVars::VideoRewardSpeedUpRefreshTime = 100;
    // This question starts the period, which is why the reset time below is 1000 + 100.
    EXPECT_TRUE(pm.CanWatchSpeedupVideo());
    EXPECT_EQ(pm.GetSpeedupVideoResetTime(), 1100);
    pm.AddSpeedupVideoViews(2);
    EXPECT_FALSE(pm.CanWatchSpeedupVideo());
    EXPECT_EQ(pm.GetSpeedupVideosRemaining(), 0);
    // The clock now shows exactly 1100. The period counts as over in that very second, and the two
    // views are available again.
    engine::Clock::Advance(100);
    EXPECT_TRUE(pm.CanWatchSpeedupVideo());
    EXPECT_EQ(pm.GetSpeedupVideosRemaining(), 2);
}

TEST_F(ProgressTest, ALayoutMayBeChallengedSomeTimeAfterItsEdit) {
    GlobalVars::MapEditChallengeCooldownMinutes = 1;
    // Place 5 is the last of the six. Its edit at 1000 blocks it for 60 seconds, while place 4 was
    // not edited.
    pm.SetMapEditTime(5);
    EXPECT_FALSE(pm.CanChallengeLayout(5));
    EXPECT_TRUE(pm.CanChallengeLayout(4));
    EXPECT_TRUE(pm.CanChallengeLayout(60)) << "no such layout";
    engine::Clock::Advance(60);
    EXPECT_TRUE(pm.CanChallengeLayout(5));
}

TEST_F(ProgressTest, TheStarBonusWaitsUnlessItIsFull) {
    GlobalVars::maxVictoryStarBonus = 5;
    pm.SetStarBonusResetTime(2000);
    // Four of five stars: the reset time 2000 still lies ahead, so the bonus waits. The fifth star
    // fills it and ends the wait at once.
    pm.AddStarBonusProgress(4);
    EXPECT_TRUE(pm.IsStarBonusOnCooldown());
    pm.AddStarBonusProgress(1);
    EXPECT_TRUE(pm.CanClaimStarBonus() && !pm.IsStarBonusOnCooldown());
}

TEST_F(ProgressTest, AFullBagHoldsWhatItPromises) {
    // No lucky marble, some, and nothing but lucky ones. The order of drawing may vary, but
    // emptying the bag must bring out exactly the promised number.
    for (const int32_t lucky : {0, 2, 10}) {
        MarbleBag bag(10, lucky);
        int32_t drawn = 0;
        while (!bag.IsBagEmpty()) drawn += bag.CheckForLuckymarble();
        EXPECT_EQ(drawn, lucky);
    }
    EXPECT_FALSE(pm.CheckForLuckyMarble(TagEnum::deer)) << "nothing says what a deer drops";
}

TEST_F(ProgressTest, AnOfferCountsAsSeenAfterAWhile) {
    GlobalVars::MultipopViewLengthSec = 5;
    PopupInfo info;
    info.UpdateViewLength(3);
    info.UpdateSeenStats();
    // 3 is below the limit of 5, so the length is thrown away and doesn't add to the next view.
    EXPECT_EQ(info.viewLength, 0) << "too short";
    info.UpdateViewLength(6);
    info.UpdateSeenStats();
    EXPECT_TRUE(info.HasBeenSeen());
}

TEST_F(ProgressTest, ARevolutionTakesBackWhatTheFormerNationAdded) {
    const auto add = [](TagEnum nation, std::vector<DeltaConfig> deltas) {
        auto config = std::make_shared<NationConfig>();
        config->id = nation;
        config->nonPersistentPlayerDeltas = std::move(deltas);
        Main::gameConfig().nations.push_back(config);
    };
    // One bonus is positive and one negative, so that taking back is tried in both directions.
    add(TagEnum::ROME,
        {DeltaConfig::Get(TagEnum::HARVEST_GOLD_BONUS, 5), DeltaConfig::Get(TagEnum::HARVEST_FOOD_BONUS, -3)});
    add(TagEnum::KOREA, {DeltaConfig::Get(TagEnum::HARVEST_GOLD_BONUS, 2)});
    const auto bonuses = [this] {
        return std::pair(pm.GetTotalStat(TagEnum::HARVEST_GOLD_BONUS), pm.GetTotalStat(TagEnum::HARVEST_FOOD_BONUS));
    };
    // The wish alone already applies the bonuses. Making that nation the actual one must not add
    // them again.
    pm.SetDesiredNation(TagEnum::ROME, false);
    EXPECT_EQ(bonuses(), std::pair(5, -3));
    pm.SetNation(pm.GetDesiredNation());
    EXPECT_EQ(bonuses(), std::pair(5, -3)) << "once";
    // Gold goes from 5 to -1. The change to KOREA takes off ROME's 5 and adds 2, which gives -4,
    // and food returns from -3 to 0.
    pm.AddNonPersistent(TagEnum::HARVEST_GOLD_BONUS, -6);
    pm.SetNation(TagEnum::KOREA);
    EXPECT_EQ(bonuses(), std::pair(-4, 0));
    // The first round removes KOREA's 2, leaving the -6 that came from no nation. The second must
    // find nothing more to remove.
    for (int i = 0; i < 2; ++i) pm.ClearNationBonuses();
    EXPECT_EQ(bonuses(), std::pair(-6, 0));
}

TEST_F(ProgressTest, ResearchBeginsOnTheFirstLevel) {
    EXPECT_EQ(pm.GetTroopLevel(TagEnum::archer), 1);
    EXPECT_FALSE(pm.IsTroopUnlocked(TagEnum::archer));
    // The level rises while the troop is still locked: level and unlocking are kept apart.
    pm.UpgradeTroopLevel(TagEnum::archer);
    pm.UnlockTroop(TagEnum::archer);
    EXPECT_EQ(pm.GetTroopLevel(TagEnum::archer), 2);
    EXPECT_TRUE(pm.IsTroopUnlocked(TagEnum::archer));
    // Unlocking one tag that is no troop must not make another such tag look unlocked.
    pm.UnlockTroop(TagEnum::gold_mine);
    EXPECT_FALSE(pm.IsTroopUnlocked(TagEnum::command_post)) << "neither is a troop";
}

}  // namespace
}  // namespace game
