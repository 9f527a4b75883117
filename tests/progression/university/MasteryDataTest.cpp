/*
 * Feeds mastery records to a player's MasteryData and checks the levels, bonuses, XP and prices
 * that follow. The fixture puts two skills and one master into the shared configuration, and the
 * tests then load records in the server's form, the saved form or the replay form. Loading
 * compares a record with the levels already known, so the order of the loads matters: a repeated
 * or lower level changes nothing.
 */
#include "progression/university/MasteryData.h"

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerFixture.h"
#include "progression/university/MasterConfig.h"
#include "progression/university/MasteryLevels.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/UtilMastery.h"

namespace game {
namespace {

using testing::Contains;
using testing::HasSubstr;

// Skill 12 gives 10, 20, 30 % and 100, 200, 300 XP; its research takes 1000 s for 999 gold.
struct MasteryDataTest : PlayerTest {
    MasteryDataTest() {
        AddSkill(12, TagEnum::TECH_WALL_HITPOINT_BONUS);
        AddSkill(13, TagEnum::TECH_UNIVERSITY_SKILL_GOLD_COST_BONUS);
        auto master = std::make_shared<MasterConfig>();
        master->id = 1;
        for (const int32_t id : {12, 13}) master->nodeConfigs.push_back({.skillID = id});
        Main::gameConfig().masters.Set(1, master);
    }
    // The configuration is shared by the whole program, so skills left in it would reach later
    // tests.
    ~MasteryDataTest() override {
        Main::gameConfig().masterySkills.Clear();
        Main::gameConfig().masters.Clear();
    }
    static void AddSkill(int32_t id, TagEnum target) {
        auto skill = std::make_shared<MasterySkillConfig>();
        skill->id = id;
        skill->masterId = 1;
        skill->target = target;
        skill->maxLevel = 3;
        skill->civilianCost = 4;
        for (int32_t level = 1; level <= 3; ++level) {
            skill->costs.push_back(std::make_shared<MasterySkillCostConfig>(MasterySkillCostConfig{
                .costAmount = 999, .xpReward = 100 * level, .timeInSecs = 1000, .costType = TagEnum::GOLD}));
            // A growth is the total at its level and not a step: level 2 gives 20, not 10 + 20. XP
            // does add up, 100 + 200 = 300 for the same level.
            skill->growths.push_back(
                std::make_shared<MasterySkillGrowthConfig>(MasterySkillGrowthConfig{1, 10 * level}));
        }
        Main::gameConfig().masterySkills.Set(id, skill);
    }
    void Learnt(int32_t id, int32_t level) {
        masteries.LoadData(
            JsonValue::MakeMap(
                {{"researchedSkills",
                  JsonValue::MakeMap({{"a", JsonValue::MakeMap({{"skillId", id}, {"level", level}})}})}}),
            true);
    }
    int32_t Bonus() const { return pm.GetTotalStat(TagEnum::TECH_WALL_HITPOINT_BONUS); }
    int32_t Xp() const { return pm.GetTotalStat(TagEnum::XP); }

    MasteryData& masteries = pm.sm.Masteries();
};

TEST_F(MasteryDataTest, LevelsCountOnce) {
    const int32_t before = Xp();
    Learnt(12, 2);
    // The same record again must leave the bonus at 20 and the XP at 300, not double them.
    Learnt(12, 2);
    EXPECT_EQ(Bonus(), 20);
    EXPECT_EQ(Xp() - before, 300);
    Learnt(12, 1);
    EXPECT_EQ(masteries.GetSkillLevel(12), 2) << "what came later is newer";
    // The reset wipes the stat but not the levels, from which the next call restores the bonus.
    pm.ResetNonPersistentStats();
    masteries.LoadNonPersistentBonuses();
    EXPECT_EQ(Bonus(), 20);
    EXPECT_EQ(masteries.GetSaveData(), ReadJson(R"({"12":"2"})"));
    // Loaded with false, skill 13 gives no bonus, and the save lists it at level 0.
    masteries.LoadData(ReadJson(R"({"researchedSkills":{"a":{"skillId":13,"level":1}}})"), false);
    EXPECT_EQ(masteries.GetSaveData(), ReadJson(R"({"12":"2","13":"0"})")) << "a battle hasn't its bonus either";
}

TEST_F(MasteryDataTest, ABattleReadsTheLevelsAlone) {
    // Level 9 is cut to the highest, 3, which gives 30 and a line in the log. The name that is no
    // number and the unknown skill 77 are dropped, so one entry remains.
    masteries.SetDataForReplay(ReadJson(R"({"12":"9","nonsense":"1","77":"1"})"));
    EXPECT_EQ(Bonus(), 30);
    EXPECT_THAT(lines, Contains(HasSubstr("Max skill level for 12 is 3, but server has it at 9")));
    EXPECT_EQ(masteries.GetSkillData().Count(), 1);
}

TEST_F(MasteryDataTest, DamagedAndUnknownEntriesArePassedOver) {
    // Numbers written as text are accepted, as skill 13 shows, but "many" is not. Of the running
    // research only the last entry counts: 99 is unknown and the second has no start time. Its
    // 5500 ms become 5.5 s.
    masteries.LoadData(
        ReadJson(R"({"researchedSkills":{"a":{"skillId":12,"level":"many"},"b":{"skillId":"13","level":"1"}},
        "researchingSkills":[{"skillId":99,"level":1,"startTimeMS":1},{"skillId":12,"level":1},
                             {"skillId":12,"level":1,"startTimeMS":5500,"techModifiers":["GOLD"]}]})"),
        true);
    EXPECT_EQ(masteries.GetSkillLevel(13), 1);
    EXPECT_EQ(masteries.GetCurrentSkillsBeingResearched(), std::vector<int32_t>{12});
    EXPECT_EQ(masteries.GetResearchStartTime(12), 5.5);
    EXPECT_TRUE(masteries.ShouldApplyBonus(12, TagEnum::GOLD, true));
    EXPECT_EQ(masteries.GetCurrentResearchByMaster(1), 12);
}

TEST_F(MasteryDataTest, ASkillMakesWhatIsPaidInGoldCheaperButGivesNoStat) {
    EXPECT_EQ(MasterySkillConfig::Get(12)->GetLevelCostAmount(1), 999);
    Learnt(13, 2);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::TECH_UNIVERSITY_SKILL_GOLD_COST_BONUS), 0);
    // Level 2 takes off 20 %: 999 * 0.8 = 799.2, paid as 799. The discount works through the price
    // alone, as the stat stays at 0.
    EXPECT_EQ(MasterySkillConfig::Get(12)->GetLevelCostAmount(1), 799);
    const auto [cur, max] = Util::GetMasterySkillCountsByMaster(1, masteries.GetSkillData());
    EXPECT_EQ(cur, 2);
    EXPECT_EQ(max, 5);
}

}  // namespace
}  // namespace game
