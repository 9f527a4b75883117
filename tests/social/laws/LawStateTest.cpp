/*
 * Tests how an alliance's laws load from server syncs, add stat bonuses, open other laws and
 * travel into a replay. The fixture installs the sample laws and turns each law event into text in
 * a log, so a test clears the log, acts, and compares what was heard. Syncs go through the same
 * loading code that the game uses, with JSON as the input.
 */
#include <gtest/gtest.h>

#include "config/settings/AllianceSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerFixture.h"
#include "social/alliance/AllianceModel.h"
#include "social/laws/AllianceLawMgr.h"
#include "social/laws/LawsFixture.h"

namespace game {
namespace {

using enum AllianceLaw;

class LawStateTest : public PlayerTest {
  protected:
    LawStateTest() {
        GlobalVars::EnableAllianceLaws = true;
        Main::gameConfig().allianceLawDataConfig = ReadSampleLaws();
        pm.SimAdd(TagEnum::STAT_HAS_ACTIVE_PARLIAMENT, 1);
        pm.SetClanId2(12);
        pm.am.SharedData.emplace().clanId = 12;
        // Progress is logged as a bare number, a level with a leading L, and a lock as "-" or "+"
        // before the law's name. The trailing spaces and the order count in the comparisons.
        laws.LawProgressUpdated.Add({this, [this](const LawProgressEventArgs& change) {
                                         log += std::to_string(change.Progress.NewValue) + ' ';
                                     }});
        laws.LawLevelUpdated.Add({this, [this](const LawProgressEventArgs& change) {
                                      log += 'L' + std::to_string(change.Level.NewValue) + ' ';
                                  }});
        laws.LawLockUpdated.Add({this, [this](const LawLockEventArgs& change) {
                                     log += (change.IsLocked ? "-" : "+") + std::string(ToText(change.LawId)) + ' ';
                                 }});
    }
    // One id is in lower case, one law has no progress and one is unknown, so each sync also
    // passes through these cases.
    void Sync(int32_t food, bool isFirst = false) {
        laws.Load(ReadJson(R"({"laws":[{"id":"education_food_budget","progress":)" + std::to_string(food) +
                           R"(},{"id":"EDUCATION_TIMETABLE"},{"id":"UNKNOWN_LAW"}],"highlighted":""})"),
                  isFirst);
    }
    AllianceResearchModel& laws = pm.am.ResearchData;
    std::string log;
};

TEST_F(LawStateTest, ALaterSyncOnlyRaisesALaw) {
    Sync(50, true);
    EXPECT_EQ(log, "");
    // The levels lie at 100, 300 and 600 points. 40 is below the 50 already held and is ignored;
    // 700 jumps from level 1 to 3 with a single level event; 800 is silent, as the last level was
    // reached.
    for (const auto& [progress, heard] :
         {std::pair{40, ""}, {70, "70 "}, {120, "120 L1 "}, {700, "700 L3 "}, {800, ""}}) {
        log.clear();
        Sync(progress);
        EXPECT_EQ(log, heard) << progress;
    }
    EXPECT_EQ(laws.GetLawLevel(EDUCATION_TIMETABLE), -1);
    EXPECT_EQ(laws.GetLawLevel(EDUCATION_FOOD_BUDGET), 3);
}

TEST_F(LawStateTest, LawsTakeBackExactlyWhatTheyAdded) {
    pm.AddNonPersistent(TagEnum::food_budget_reduction, 3);
    const auto total = [this] { return pm.GetTotalStat(TagEnum::food_budget_reduction); };
    Sync(100, true);
    EXPECT_EQ(total(), 8);
    // A second load must replace the law's 5 and not add it again: 3 + 5 stays 8.
    laws.LoadNonPersistentLawBonuses();
    EXPECT_EQ(total(), 8);
    // 300 points make level 2, whose 8 takes the place of the 5 from level 1, hence 3 + 8 = 11.
    laws.IncrementProgressForLaw(EDUCATION_FOOD_BUDGET, 200);
    EXPECT_EQ(total(), 11);
    AllianceLawMgr::OnLeaveAllianceHandler();
    EXPECT_EQ(total(), 3);
    EXPECT_FALSE(laws.GetLawModel(EDUCATION_FOOD_BUDGET));
}

TEST_F(LawStateTest, ALawOpensWithTheLastOfThoseThatItNeeds) {
    Sync(100, true);
    laws.UnlockLaw(EDUCATION_OIL_BUDGET);
    log.clear();
    // The gold law needs both others at level 1, so word of the food law alone opens nothing.
    AllianceLawMgr::CheckDependenciesToLaw(EDUCATION_FOOD_BUDGET, 1, false);
    EXPECT_EQ(log, "");
    AllianceLawMgr::CheckDependenciesToLaw(EDUCATION_OIL_BUDGET, 1, false);
    EXPECT_EQ(log, "+EDUCATION_GOLD_BUDGET ");
    // 90 points are below the 100 of level 1, so the gold law loses a prerequisite.
    laws.SetProgressForLaw(EDUCATION_FOOD_BUDGET, 90);
    log.clear();
    AllianceLawMgr::CheckDependenciesToLaw(EDUCATION_FOOD_BUDGET, 1, true);
    EXPECT_EQ(log, "-EDUCATION_GOLD_BUDGET ");
}

TEST_F(LawStateTest, AReplayBringsTheLawsOfItsTime) {
    Sync(150, true);
    const JsonValue recorded = laws.GetLawDataForReplay();
    PlayerModel defender;
    defender.am.ResearchData.LoadLawsForReplay(recorded);
    EXPECT_EQ(defender.am.ResearchData.GetLawLevel(EDUCATION_FOOD_BUDGET), 1);
    // A record with an entry too many is refused whole, and the laws loaded before it are gone
    // too.
    JsonValue tooLong = recorded;
    tooLong.Append(JsonValue());
    defender.am.ResearchData.LoadLawsForReplay(tooLong);
    EXPECT_EQ(defender.am.ResearchData.GetLawLevel(EDUCATION_FOOD_BUDGET), -1);
}

}  // namespace
}  // namespace game
