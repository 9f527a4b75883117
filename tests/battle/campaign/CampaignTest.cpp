/*
 * Campaign progress is played through without real battles: stars open dots, the last dot offers
 * the advance, and rewards are paid once. Fight stands in for a battle by calling CampaignMgr in
 * the order StartAttack, SaveResources, EndAttack. Reload sends the progress through its JSON
 * form, so the checks after it see what was saved and not what was merely in memory. Rewards are
 * measured as a change in the player's GEMS.
 */
#include "app/MainFixture.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/campaign/windows/CampaignAdvanceWinController.h"
#include "battle/campaign/windows/CombatSelectWinController.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgr.h"

// The sample game's campaigns. In each, dot 1 is the start, 2 to 6 are the maps, and 6 is the last.
namespace game {
namespace {

class CampaignTest : public MainTest {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        StartAlone();
        CampaignMgr::SetCampaign(1);
    }
    // Looks in the current campaign, so the same number means a different dot after SetCampaign.
    // The dot must exist, as the result is dereferenced unchecked.
    static const CampaignDotConfig& Dot(int32_t id) {
        return *CampaignConfig::GetCampaignConfig(CampaignMgr::GetCurrentCampaign())->FindDot(id);
    }
    // As a battle does it: the stars are saved with the loot, before the end.
    static void Fight(int32_t dot, int32_t stars, int32_t goldLeft = 0, bool hasEnd = true) {
        TagCounts record;
        record.Add(TagEnum::STARS, stars);
        record.Add(TagEnum::GOLD, goldLeft);
        CampaignMgr::StartAttack(Dot(dot));
        CampaignMgr::SaveResources(record);
        // Leaving this out imitates a battle that was cut off after its stars had been saved.
        if (hasEnd) CampaignMgr::EndAttack(record);
    }
    static void Reload() {
        const JsonValue saved = CampaignMgr::GetSaveObject();
        // Clearing in between ensures that whatever is found later came from the saved object.
        CampaignMgr::ResetCampaigns();
        ASSERT_TRUE(CampaignMgr::LoadObject(saved));
    }
};

TEST_F(CampaignTest, AStarOpensTheNextDotAndAWorseTryKeepsTheStars) {
    // The tries build on one another. Stars keep their best value, so 2 after 4 leaves 4, and the
    // first star is enough to open dot 3.
    const struct {
        int32_t stars, goldLeft, starsKept;
    } tries[] = {{0, 390, 0}, {1, 300, 1}, {4, 100, 4}, {2, 0, 4}};
    for (const auto& attempt : tries) {
        Fight(2, attempt.stars, attempt.goldLeft);
        Reload();
        EXPECT_EQ(CampaignMgr::GetStars(CampaignMgr::GetCampaign(1), 2), attempt.starsKept);
        EXPECT_EQ(CampaignMgr::CanBeReached(Dot(3)), attempt.starsKept > 0);
        // Unlike the stars, the gold left is that of the latest try, even a worse one: it ends at
        // 0.
        EXPECT_EQ(
            CampaignMgr::GetResourceForCampaign(CampaignMgr::GetMapID(CampaignMgr::GetCampaign(1), 2), TagEnum::GOLD),
            attempt.goldLeft);
    }
}

TEST_F(CampaignTest, TheLastDotOffersTheAdvanceAndAllStarsPayOnce) {
    const int32_t crowns = Main::pm()->GetTotalStat(TagEnum::GEMS);
    for (int32_t dot = 2; dot <= 6; ++dot) {
        // Asked before each fight, including the one on dot 6: four won dots are not yet enough
        // for the advance or the reward.
        EXPECT_FALSE(CampaignMgr::ShouldAdvanceCampaign());
        EXPECT_FALSE(CampaignMgr::GiveCampaignRewards(CampaignMgr::GetCampaign(1)));
        Fight(dot, 5);
    }
    EXPECT_TRUE(CampaignMgr::ShouldAdvanceCampaign());
    EXPECT_FALSE(CampaignMgr::CanAccess(CampaignMgr::GetCampaign(3))) << "its dot 6 is that of another campaign";
    EXPECT_TRUE(CampaignMgr::GiveCampaignRewards(CampaignMgr::GetCampaign(1)));
    // The payment has to be part of the save, or the reward could be collected again after each
    // restart.
    Reload();
    EXPECT_FALSE(CampaignMgr::GiveCampaignRewards(CampaignMgr::GetCampaign(1)));
    EXPECT_EQ(Main::pm()->GetTotalStat(TagEnum::GEMS), crowns + 25);
}

TEST_F(CampaignTest, EachWonCampaignOffersItsAdvanceOnce) {
    for (const int32_t campaign : {1, 2}) {
        CampaignMgr::SetCampaign(campaign);
        // The stars saved for dot 6 must be enough to count the campaign as won, even though
        // EndAttack never runs for it.
        for (int32_t dot = 2; dot <= 6; ++dot) Fight(dot, 1, 0, dot < 6);  // a crash cuts the last battle short
    }
    CampaignMgr::SetCampaign(1);
    Reload();
    EXPECT_TRUE(CampaignMgr::ShouldAdvanceCampaign()) << "it was left without its reward";
    // Settles campaign 1 only. Campaign 2 keeps its own offer, as the check at its return shows.
    CampaignMgr::AdvanceToNextCampaign();
    CampaignMgr::SetCampaign(1);
    Reload();
    EXPECT_FALSE(CampaignMgr::ShouldAdvanceCampaign());
    CampaignMgr::SetCampaign(2);
    EXPECT_TRUE(CampaignMgr::ShouldAdvanceCampaign());

    JsonValue older = CampaignMgr::GetSaveObject();
    // A save without this list cannot tell which wins are still unsettled. The offer then goes to
    // campaign 2, the latest one won, and not to campaign 1, although that is the current one.
    older.Remove("wonCampaigns");
    older.Set("m_currentCampaignIndex", 1);
    CampaignMgr::LoadObject(older);
    EXPECT_FALSE(CampaignMgr::ShouldAdvanceCampaign()) << "the latest one was meant";
    CampaignMgr::SetCampaign(2);
    EXPECT_TRUE(CampaignMgr::ShouldAdvanceCampaign());
}

TEST_F(CampaignTest, TheLastCampaignPaysItsRewardToo) {
    CampaignMgr::SetCampaign(CampaignMgr::GetNumCampaigns());
    const int32_t reward = CampaignMgr::GetCampaignCrownRewards(CampaignMgr::GetCurrentCampaign());
    const int32_t crowns = Main::pm()->GetTotalStat(TagEnum::GEMS);
    for (int32_t dot = 2; dot <= 6; ++dot) Fight(dot, 1);
    CombatSelectWinController& window = *WinMgr::combatSelectWin();
    // The second round finds the offer hidden, and advancing again must not pay again.
    for (const bool isOffered : {true, false}) {
        window.Show();
        // The argument true includes inactive objects; without it the hidden offer of the second
        // round would not be found.
        auto* offer = window.Object().GetComponentInChildren<CampaignAdvanceWinController>(true);
        ASSERT_TRUE(offer);
        EXPECT_EQ(offer->Object().IsActiveSelf(), isOffered);
        offer->AdvanceToNextCampaign();
        EXPECT_EQ(Main::pm()->GetTotalStat(TagEnum::GEMS), crowns + reward);
        window.Close();
    }
}

TEST_F(CampaignTest, TheCurrentCampaignAlwaysExists) {
    // There is nothing before campaign 1, so going back stays there. A saved index beyond the end
    // is brought down to the last campaign.
    CampaignMgr::RevertToPreviousCampaign();
    EXPECT_EQ(CampaignMgr::GetCurrentCampaignIndex(), 1);
    JsonValue saved = CampaignMgr::GetSaveObject();
    saved.Set("m_currentCampaignIndex", 99);
    CampaignMgr::LoadObject(saved);
    EXPECT_EQ(CampaignMgr::GetCurrentCampaignIndex(), CampaignMgr::GetNumCampaigns());
}

}  // namespace
}  // namespace game
