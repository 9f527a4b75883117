/*
 * Exercises fights and battle windows in the whole running game: a raid on the home city, the
 * refund of stolen loot, the spy report, the loading globe and a refused search for an opponent.
 * The tests call the operation directly, let game time pass with Run or RunUntil, and then read
 * the global state behind Main, WinMgr and GlobalVars. That state is shared, so a test that
 * changes a window also puts it back before it ends.
 */
#include "app/MainContext.h"
#include "app/loading/LoadingGlobeWinController.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/Revenge.h"
#include "battle/replay/SpyData.h"
#include "battle/replay/windows/SpyWinController.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/HomeAttackSequence.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Label.h"
#include "engine/ui/Touches.h"
#include "fights/FightFixture.h"
#include "ui/manager/WinMgr.h"
#include "world/entity/TagQuery.h"

// Operations that no tap reaches yet, tested in the whole game at home.
namespace game {
namespace {

using AttackingTest = FightTest;

// Polled in both directions: true shows that the raiders have landed a blow, false that each
// building is full again.
bool IsCityDamaged() {
    for (const auto& building : TagQuery::All(TagEnum::building))
        if (building && building->GetHealth() < building->GetMaxHealth()) return true;
    return false;
}

TEST_F(AttackingTest, EightBarbariansRaidTheHomeCityUntilTheyAreDead) {
    // The houses, built at age 1, can bear more at this age.
    for (const auto& building : TagQuery::All(TagEnum::building)) building->FillHealth();
    Main::StartSequence(std::make_shared<HomeAttackSequence>());
    ASSERT_TRUE(RunUntil(&IsCityDamaged, 30));
    EXPECT_EQ(Count(TagEnum::home_attacker), 8);
    // One blow of a million per raider, so that the return to peace follows from their deaths
    // rather than from a long fight.
    for (const auto& raider : TagQuery::AllAlive(TagEnum::home_attacker)) raider->ApplyAttackDamage(1e6f, Main::pm());
    EXPECT_TRUE(RunUntil(&Main::IsAtPeacefulHome, 10));
    EXPECT_FALSE(Main::Context().currentSequence || Main::IsInHomeDefense());
    // Buildings recover over time, hence the wait of up to 60 s instead of an immediate check.
    EXPECT_TRUE(RunUntil([] { return !IsCityDamaged(); }, 60));
}

TEST_F(AttackingTest, ADefenceRefundsItsShareOfTheLootOnce) {
    AttackHistoryData defense;
    defense.goldStolen = 1001;
    // A percentage: 40% of 1001 is 400.4, and whole gold is paid out, so 400 is expected below.
    defense.boost_storage_refund = 40;
    Main::pm()->SimSubtract(TagEnum::GOLD, 400);  // the stores may be full
    const int32_t gold = Main::pm()->GetTotalStat(TagEnum::GOLD);
    EXPECT_TRUE(DefenseReward::Claim(defense));
    // The second claim must fail and pay nothing, or the total would rise by 800.
    EXPECT_FALSE(DefenseReward::Claim(defense));
    EXPECT_EQ(Main::pm()->GetTotalStat(TagEnum::GOLD), gold + 400);
}

TEST_F(AttackingTest, EachLevelOfSpyingUncoversOnePanel) {
    // Panels open in a fixed order: level 1 gives the library, level 2 adds the university, level
    // 3 the museum.
    for (int32_t level = 1; level <= 3; ++level) {
        SpyData report;
        report.spyLevel = level;
        WinMgr::ShowSpyWin(&report, "Bob");
        const SpyWinController& window = *WinMgr::spyWinController();
        EXPECT_TRUE(window.librarySlot->IsFullReportAvailable());
        EXPECT_EQ(window.universitySlot->IsFullReportAvailable(), level >= 2);
        EXPECT_EQ(window.museumSlot->IsFullReportAvailable(), level >= 3);
        // The report is a local passed by address, so the window is closed before the round ends.
        WinMgr::HideSpyWin(true);
    }
}

TEST_F(AttackingTest, AGlobeThatStaysUpIsReportedOnce) {
    Run(3);  // the last test's way home may still be opening the clouds
    WinMgr::loadinGlobeWin()->LeaveWorld();
    Run(115);
    EXPECT_TRUE(Errors().empty());
    // The limit lies between 115 and 250 s; once it has passed, no second report may follow.
    Run(135);
    // Taking the list also empties it, so the expected error isn't left behind for a later check.
    EXPECT_EQ(std::exchange(Errors(), {}).size(), 1u);
    WinMgr::loadinGlobeWin()->EnterWorld({});
    Run(2);
}

// Starts the fixture at age 2, which is too young to search for an opponent.
class SecondAgeTest : public FightTest {
  protected:
    SecondAgeTest() : FightTest(2) {}
};

TEST_F(SecondAgeTest, ASearchForAnOpponentIsRefused) {
    BattleMatchmaker::FindNextMatch(true);
    Run(0.5);
    EXPECT_FALSE(GlobalVars::inFindingNextMatch);
    engine::SceneObject* banner = engine::FindWidget("GlobalMessageLabel");
    ASSERT_TRUE(banner);
    EXPECT_NE(
        banner->GetComponentInChildren<engine::Label>()->Text().find(MiscMessageMgr::GetWithLoc("combat_age_required")),
        std::string::npos);
}

}  // namespace
}  // namespace game
