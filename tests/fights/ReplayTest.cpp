/*
 * Fights whole battles with random attacks on generated cities, and checks that they keep the
 * rules and that their replays come out the same. FightToTheEnd() lets the attack act, steps the
 * simulation and has a Referee look at the result, until the battle finishes or a limit is
 * reached. The recorded battle is then played again, in this process by CompareWithReplay() or in
 * a separate one by PlayInAnotherProcess(). Two smaller tests alter a record on purpose and expect
 * the change to be noticed.
 */
#include <fmt/format.h>

#include <fstream>
#include <map>
#include <set>

#include "app/simulation/MainSimulation.h"
#include "battle/combat/TroopHelper.h"
#include "battle/replay/AttackHistoryData.h"
#include "config/settings/ReplaySettings.h"
#include "fights/FightFixture.h"
#include "presentation/display/EntityFactory.h"
#include "support/RandomAttack.h"

// Whole battles against generated cities, and their replays.
namespace game {
namespace {

using tests::RandomAttack;

// Ends the loop in FightToTheEnd() for a battle that does not finish by itself, as can happen in
// the first age, which has no time limit.
constexpr int LONGEST_BATTLE_STEPS = 3000;

std::string NameOf(TagEnum kind) {
    return ToText(kind);
}

// Watches a battle for what must never happen.
class Referee {
  public:
    // What can be looted at this moment becomes the upper bound for the whole battle, so a Referee
    // must be made after the battle has begun and before the first step.
    Referee() {
        for (const TagEnum resource : RESOURCES) m_offered[resource] = BattleMgr::GetResource(resource);
    }

    // Call it once after each step. Damage and stars are compared with the step before and may not
    // fall, while the loot left must stay between 0 and what was offered.
    void Watch() {
        Check(BattleMgr::GetDamagePercent() >= m_damage && BattleMgr::GetDamagePercent() <= 100,
              "the damage is out of bounds");
        Check(BattleMgr::GetVictoryCount() >= m_stars && BattleMgr::GetVictoryCount() <= 5,
              "the stars are out of bounds");
        m_damage = BattleMgr::GetDamagePercent();
        m_stars = BattleMgr::GetVictoryCount();
        for (const auto& [resource, offered] : m_offered)
            Check(BattleMgr::GetResource(resource) >= 0 && BattleMgr::GetResource(resource) <= offered,
                  "the loot is out of bounds");
        for (const Main::EntityRef& unit : TagQuery::All(TagEnum::player_troop))
            Check(unit && unit->InSimulation, "a unit that has gone is still listed");
        for (const Main::EntityRef& entity : Main::GetObjectsInSimulation())
            if (entity && entity->InSimulation) WatchEntity(*entity);
    }

    // A set, so a rule broken in a hundred steps is still reported once.
    std::set<std::string> faults;
    std::set<TagEnum> kindsSeen;

  private:
    static constexpr TagEnum RESOURCES[] = {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL};
    // About 20 seconds, at some 0.13 s a step.
    static constexpr int MOST_IDLE_STEPS = 150;
    struct Activity {
        engine::Vector3 place;
        float targetHealth = 0;
        int idleSteps = 0;
    };

    void Check(bool holds, const char* fault) {
        if (!holds) faults.insert(fault);
    }

    void WatchEntity(EntityController& entity) {
        kindsSeen.insert(entity.entityId);
        // Written as a negation so that a health that is not a number is a fault too. The 1 leaves
        // room for rounding.
        if (!(entity.GetHealth() <= entity.GetMaxHealth() + 1))
            faults.insert(NameOf(entity.entityId) + " has too much health");
        const TroopHelper* troop = entity.Get<TroopHelper>();
        // From here on only living attackers are watched for standing idle, and only while
        // something is left to destroy: at 100% they have a reason to stand still.
        if (!troop || !entity.HasTag(TagEnum::player_troop) || entity.IsDead() || m_damage == 100) return;
        if (TroopConfig::IsHealer(entity.entityId) || entity.HasTag(TagEnum::decoy_troop) ||
            entity.HasTag(TagEnum::support_heli))
            return;

        const EntityController* target = troop->GetCurrentTarget();
        const Activity now{entity.isobody->position(), target ? target->GetHealth() : 0};
        // Kept by battleId, not by kind, so two soldiers do not reset each other's count. A unit
        // seen for the first time gets an entry with zeros.
        Activity& last = m_activities[entity.battleId];
        // Moving or a change in the target's health starts the count afresh, since now carries 0
        // idle steps. The step of the change itself then counts as 1, so the fault comes 149
        // unchanged steps later. The test for equality reports each standstill once, however long
        // it lasts.
        if (now.place != last.place || now.targetHealth != last.targetHealth) last = now;
        if (++last.idleSteps == MOST_IDLE_STEPS)
            faults.insert(fmt::format("{} {} stands idle at ({}, {}) until step {}, with {} as its target",
                                      NameOf(entity.entityId), entity.battleId, now.place.x, now.place.y,
                                      Main::GetFixedUpdateCount(), target ? NameOf(target->entityId) : "nothing"));
    }

    int m_damage = 0, m_stars = 0;
    std::map<TagEnum, int32_t> m_offered;
    std::map<int, Activity> m_activities;
};

// The attack acts before the step, so its orders are part of that step, and the referee sees the
// state right after it. The battle must already have begun.
Referee FightToTheEnd(RandomAttack& attack) {
    Referee referee;
    while (!BattleMgr::IsFinishingBattle() && Main::GetFixedUpdateCount() < LONGEST_BATTLE_STEPS) {
        attack.Act();
        BattleStage::Step();
        referee.Watch();
    }
    return referee;
}

// The same battle in a process of its own, whose local player is somebody else and which has fought nothing before.
int PlayInAnotherProcess(const RecordedBattle& battle, const std::string& file) {
    // The unnamed stream is closed at the end of this statement, so the file is complete before
    // the other process opens it.
    std::ofstream(file) << battle.ToText();
    const std::string command =
        fmt::format("{0}/citygame --replay {1} --files {0}/data --data {1}.data > {1}.out", BUILD_DIR, file);
    // std::system gives a wait status, from which this takes the exit code: the tests expect 0 for
    // a replay that agrees and 1 for one that departs from the record.
    return WEXITSTATUS(std::system(command.c_str()));
}

// A text that is not a number gives 0, not the usual value, for that is what atoi returns.
int NumberFromEnvironment(const char* name, int usual) {
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : usual;
}

TEST(ReplayTest, EveryKindPlaysTheSameAtAnyPaceAndOnAnyClient) {
    constexpr int AGES[] = {16, 16, 9, 3};
    std::set<TagEnum> used;
    for (size_t number = 0; number < std::size(AGES); ++number) {
        SCOPED_TRACE(number);
        const int age = AGES[number];
        BattleStage stage(age);
        stage.map = BattleStage::GenerateCities({{.age = age, .seed = static_cast<int>(number)}}).front();
        RandomAttack attack(stage, age, static_cast<uint32_t>(number));
        attack.Bring(RandomAttack::AllTroops(), 3, RandomAttack::AllTactics());
        ASSERT_TRUE(stage.Begin(static_cast<int32_t>(number)));
        // Collects the kinds over all four battles, as the checks after the loop ask only that
        // each kind occurs in one of them.
        used.merge(FightToTheEnd(attack).kindsSeen);
        for (const auto& [tactic, count] : BattleMgr::GetSpellsUsed())
            if (count > 0) used.insert(tactic);

        EXPECT_EQ(PlayInAnotherProcess(stage.End(), fmt::format(BUILD_DIR "/recorded-battle-{}.json", number)), 0);
        EXPECT_EQ(stage.CompareWithReplay({10, 1}), "");
        EXPECT_EQ(stage.CompareWithReplay({10, 4}), "");
        // Empties the pool, so that the last replay cannot lean on entities left over from the
        // earlier ones.
        EntityFactory::FlushEntityPool();
        EXPECT_EQ(stage.CompareWithReplay({144, number == 3 ? 1.0f : 4.0f}), "");
        EXPECT_EQ(BattleStage::Errors(), std::vector<std::string>());
    }
    for (const auto& kinds : {RandomAttack::AllTroops(), RandomAttack::AllTactics()})
        for (const TagEnum kind : kinds) EXPECT_TRUE(used.contains(kind)) << NameOf(kind);
    // Goes by the config, so a new defensive kind or trap fails here until one of the four cities
    // contains it.
    for (const TagEnum kind : Main::gameConfig().entities.Keys()) {
        if (!Util::KindHasTag(kind, TagEnum::defensive) && !Util::KindHasTag(kind, TagEnum::trap)) continue;
        EXPECT_TRUE(used.contains(kind)) << NameOf(kind);
    }
}

TEST(ReplayTest, AChangedInputIsNamedByStepEntityAndField) {
    BattleStage stage;
    stage.Add(TagEnum::town_hall, {0, 0}, 3);
    ASSERT_TRUE(stage.Begin());
    stage.Drop(TagEnum::soldier, {-9, 0});
    stage.Run(3);
    RecordedBattle changed = stage.End();
    JsonValue::List commands = changed.record["commands"].Items();
    // Moves the only drop from x = -9 to -8 while the rest of the record stays as it was, so the
    // replay must depart from it and name the soldier's x. The list is then set back into the
    // record.
    commands.front().Set("posX", -8);
    changed.record.Set("commands", commands);

    const std::string file = BUILD_DIR "/changed-battle.json";
    EXPECT_EQ(PlayInAnotherProcess(changed, file), 1);
    std::ifstream output(file + ".out");
    const std::string printed(std::istreambuf_iterator<char>(output), {});
    EXPECT_NE(printed.find(": x of soldier "), std::string::npos) << printed;
}

TEST(ReplayTest, ABattleOfAClientWithOlderRulesIsNotOffered) {
    const BattleStage stage;
    // There are two sources for the rules: the number inside the record and the version given
    // beside it.
    const auto isOffered = [](const JsonValue& record, int32_t version) {
        AttackHistoryData attack;
        EXPECT_TRUE(attack.LoadObjectWorldWar(record, "http://localhost/replays/1", version, 0));
        return attack.ReplayValidForCurrentConfig();
    };
    JsonValue record = AttackHistoryData().GetSaveObject();
    EXPECT_EQ(record["battleRules"].ToInt(), GlobalVars::ReplayDataVersion) << "both are raised together";
    EXPECT_TRUE(isOffered(record, GlobalVars::ReplayDataVersion));
    // Without its own number the record is refused, even though the version beside it is the
    // current one.
    record.Remove("battleRules");
    EXPECT_FALSE(isOffered(record, GlobalVars::ReplayDataVersion));
}

// FIRST_BATTLE and BATTLES choose others: docs/battles.md.
TEST(ReplayTest, RandomArmiesFightGeneratedCitiesByTheRules) {
    const int first = NumberFromEnvironment("FIRST_BATTLE", 0), count = NumberFromEnvironment("BATTLES", 16);
    std::vector<BattleStage::CityPlan> plans;
    // Each plan follows from its seed alone, so a battle can be repeated by its number, whichever
    // comes first. Seed 3 gives age 4, then 0.6 because 3 divides it, and 1 because 3 % 5 / 3 is 1
    // in whole numbers. Seed 4 gives age 5, 1 and 1. Sixteen seeds in a row cover each age once.
    for (int seed = first; seed < first + count; ++seed)
        plans.push_back({1 + seed % 16, seed % 3 ? 1 : 0.6, seed % 5 / 3, seed});
    const std::vector<JsonValue> cities = BattleStage::GenerateCities(plans);

    for (size_t i = 0; i < plans.size(); ++i) {
        SCOPED_TRACE(fmt::format("battle {}", plans[i].seed));
        BattleStage stage(plans[i].age);
        stage.map = cities[i];
        RandomAttack attack(stage, plans[i].age, static_cast<uint32_t>(plans[i].seed));
        const auto troops = attack.SomeOf(RandomAttack::AllTroops(), 6);
        // The older the age, the larger the number passed for the troops: 5 at age 1 and 20 at age
        // 16.
        attack.Bring(troops, 4 + plans[i].age, attack.SomeOf(RandomAttack::AllTactics(), 3));
        ASSERT_TRUE(stage.Begin(plans[i].seed));
        EXPECT_EQ(FightToTheEnd(attack).faults, std::set<std::string>());
        EXPECT_TRUE(BattleMgr::IsFinishingBattle() || plans[i].age == 1) << "only the first age has no time limit";
        EXPECT_EQ(stage.CompareWithReplay(), "");
        EXPECT_EQ(BattleStage::Errors(), std::vector<std::string>());
    }
}

}  // namespace
}  // namespace game
