/*
 * Feeds broken cities and broken replays to the game and checks that it refuses them or plays on.
 * Damage swaps a random value in a JSON tree for a hostile one; each round seeds its generator
 * with its own number, so a failing round can be repeated. After the broken rounds each test
 * checks that sound data still works.
 */
#include <random>

#include "battle/session/MainBattle.h"
#include "core/io/UtilJson.h"
#include "fights/FightFixture.h"
#include "support/RandomAttack.h"

// Cities and replays come from other players' devices. Whatever is wrong with them, the game plays on or goes home.
namespace game {
namespace {

// JSON texts of the wrong type, at the limits of 32-bit integers, beyond the range of a float, or
// valid names in places where they don't belong.
constexpr const char* HOSTILE_VALUES[] = {
    "null", "-1", "0",     "999",      "2147483647",   "-2147483648",    "1e30",        "-1e308",     "0.5",  "true",
    "[]",   "{}", R"("")", R"("NaN")", R"("soldier")", R"("town_hall")", R"("bomber")", R"("1e999")", "[[1]]"};

// Replaces one value somewhere below this one.
JsonValue Damage(JsonValue value, std::mt19937& random) {
    // A plain value or an empty container is replaced at once. A filled one is replaced whole in
    // one case of twelve; otherwise the walk goes one level down. The brackets let a bare value be
    // parsed as the element of a list.
    if (value.Count() == 0 || (!value.IsList() && !value.IsMap()) || random() % 12 == 0)
        return Util::JsonDeserialize(std::string("[") + HOSTILE_VALUES[random() % std::size(HOSTILE_VALUES)] + "]")[0];
    size_t index = random() % static_cast<size_t>(value.Count());
    if (value.IsList()) {
        JsonValue::List items = value.Items();
        items[index] = Damage(items[index], random);
        return items;
    }
    JsonValue damaged = value;
    // The loop reads the original while the copy changes. After the hit the unsigned index wraps
    // around to a huge number, so no second entry is chosen.
    for (const auto& [key, entry] : value.Entries())
        if (index-- == 0) damaged.Set(key, Damage(entry, random));
    return damaged;
}

class DamagedInputTest : public FightTest {
  protected:
    DamagedInputTest() : FightTest(12) { map = GenerateCities({{.age = 12, .fullness = 0.3}}).front(); }
    void TearDown() override { GoHome(); }  // errors are logged on purpose

    // The environment variable allows longer runs than the usual 40 rounds.
    static uint32_t Rounds() {
        return std::getenv("DAMAGED_ROUNDS") ? static_cast<uint32_t>(std::atoi(std::getenv("DAMAGED_ROUNDS"))) : 40;
    }
    static void RunBriefly() {
        RunUntil([] { return Main::IsAtPeacefulHome() || BattleMgr::IsFinishingBattle(); }, 15);
    }
};

TEST_F(DamagedInputTest, ADamagedCityIsFoughtOrRefused) {
    const JsonValue sound = map;
    for (uint32_t round = 0; round < Rounds(); ++round) {
        std::mt19937 random(round);
        map = sound;
        // Damages the player's part in every fourth round, and below about one entity in eight.
        map.Set("player", round % 4 == 0 ? Damage(map["player"], random) : map["player"]);
        JsonValue::List entities = map["entities"].Items();
        for (JsonValue& entity : entities)
            if (random() % 8 == 0) entity = Damage(entity, random);
        map.Set("entities", entities);
        // A refusal is a good outcome too, so the round just ends.
        if (!Begin()) continue;
        Drop(TagEnum::heavytank, {-6, -6}, 3, 4);
        RunBriefly();
        EXPECT_LE(BattleMgr::GetDamagePercent(), 100) << round;
    }
    // Text in place of the list can't be read as a city at all, so this one has to be refused.
    map.Set("entities", "none");
    EXPECT_FALSE(Begin());
    map = sound;
    EXPECT_TRUE(Begin()) << "a refusal blocks nothing";
}

TEST_F(DamagedInputTest, ADamagedReplayIsPlayedOrRefused) {
    tests::RandomAttack attack(*this, 12, 1);
    attack.Bring(tests::RandomAttack::AllTroops(), 1, tests::RandomAttack::AllTactics());
    ASSERT_TRUE(Begin());
    for (int step = 0; step < 100; ++step, Step()) attack.Act();
    const RecordedBattle sound = End();
    for (uint32_t round = 0; round < Rounds(); ++round) {
        std::mt19937 random(round);
        // Each round starts from the sound recording, so damage doesn't pile up over the rounds.
        RecordedBattle battle{sound.handle, sound.record, {}};
        for (const char* part : {"commands", "m_serializableAttackerModel"})
            battle.record.Set(part, Damage(battle.record[part], random));
        // Odd rounds are hit once more, anywhere in the record, even at its root.
        if (round % 2) battle.record = Damage(battle.record, random);
        if (StartReplay(battle)) RunBriefly();
    }
    EXPECT_EQ(CompareWithReplay(), "") << "nothing of them stays behind";
}

}  // namespace
}  // namespace game
