/*
 * Sends units into whole battles, lets them choose their own targets and ways, and checks what
 * they do on the field and show on the screen. A test builds a city, calls Begin, drops units and
 * then polls with RunUntil until the expected state comes or the time is up. The order of these
 * waits is part of the test, since each goes on from where the one before stopped. The last test
 * watches many kinds at once in generated cities and looks for units that do nothing.
 */
#include <gmock/gmock.h>

#include <map>

#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/combat/TroopHelper.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Particles.h"
#include "fights/FightFixture.h"
#include "presentation/display/IsoBody.h"
#include "ui/overlays/Overlay.h"
#include "world/entity/TagQuery.h"

// The sample game's units in whole battles. tests/battle/ai stages the rules one by one.
namespace game {
namespace {

using engine::Vector3;

class TroopAITest : public FightTest {
  protected:
    using enum TagEnum;
    TroopAITest() : FightTest(13) {}

    // A dropped unit is not on the field at once, so this waits up to 2 seconds for it. The index
    // tells units of one kind apart: 1 is the second.
    static Entity& Arrival(TagEnum kind, int index = 0) {
        EXPECT_TRUE(RunUntil([=] { return Find(kind, index); }, 2)) << ToText(kind);
        return *Find(kind, index);
    }
    static float Lost(const Entity& entity) { return entity.GetMaxHealth() - entity.GetHealth(); }
    static bool IsPlayingEffect(const char* image) {
        // Without such an object or an emitter below it the answer is false, so an effect not yet
        // created counts as not playing.
        const engine::SceneObject* object = engine::SceneObject::Find(image);
        const auto* effect = object ? object->GetComponentInChildren<engine::ParticleEmitter>(true) : nullptr;
        return effect && effect->IsPlaying();
    }
    // The sprite is named after its atlas, as the shadow's is.
    static const engine::SceneObject* CircleBelow(const engine::SceneObject& object) {
        if (object.Name() == "effects") return &object;
        // Goes down one branch after another and takes the first match. The shadow's branch is
        // left out, as its sprite has the same name and could be taken for the circle.
        for (const engine::SceneObject* child : object.Children())
            if (child->Name() != "shadow")
                if (const engine::SceneObject* circle = CircleBelow(*child)) return circle;
        return nullptr;
    }
    static int HighestLevel(TagEnum kind) { return TroopConfig::GetMaxLevel(kind); }
};

TEST_F(TroopAITest, ABomberComesBackToTheTrayWithItsDamage) {
    Add(town_hall, {0, 0}, 13);
    Add(house, {-20, -20});
    tray = {{bomber, 1}, {soldier, 1}};
    ASSERT_TRUE(Begin());
    Tap(bomber, {-8, 1});
    Entity& plane = Arrival(bomber);
    plane.UpdateHealth(-plane.GetMaxHealth() / 4);
    // Read after the loss of a quarter: a plane of 400 goes on with 300 and must come out of the
    // tray with that.
    const float health = plane.GetHealth();
    // The plane is gone from the field once it has flown home. The town hall must be damaged by
    // then, so it did not turn back before its attack.
    EXPECT_TRUE(RunUntil([] { return !Find(bomber); }, 40));
    EXPECT_GT(Lost(*Find(town_hall)), 0);

    Step(2);
    Tap(bomber, {-8, 1});
    EXPECT_NEAR(Arrival(bomber).GetHealth(), health, 1);
}

TEST_F(TroopAITest, ATransportsTroopersLandAndFightAlsoInTheReplay) {
    Add(town_hall, {0, 0}, 13);
    ASSERT_TRUE(Begin());
    Drop(transport, {0, 0});
    ASSERT_TRUE(RunUntil([] { return Count(paratrooper) == 4; }, 20));
    EXPECT_TRUE(Find(paratrooper)->IsFallingParatrooper());
    EXPECT_TRUE(RunUntil([] { return !Find(paratrooper)->IsFallingParatrooper(); }, 3));
    // Still whole when the first trooper has landed, so the damage awaited next comes after the
    // landing.
    EXPECT_EQ(Lost(*Find(town_hall)), 0);
    EXPECT_TRUE(RunUntil([] { return Lost(*Find(town_hall)) > 0 && !Find(transport); }, 30));
    EXPECT_EQ(CompareWithReplay(), "");
}

TEST_F(TroopAITest, ASpyDisarmsATrapThenLocksATowerDown) {
    // The trap lies between the spy's start at x = -12 and the tower at x = 2, so it is met first.
    Add(trap_spike_pit, {-8, 2});
    Add(tower_troop, {2, 0});
    ASSERT_TRUE(Begin());
    const Entity &trap = *Find(trap_spike_pit), &tower = *Find(tower_troop);
    Drop(general_veshta, {-12, 0});
    EXPECT_TRUE(RunUntil([&] { return trap.HasHighlight(); }, 5));
    EXPECT_TRUE(IsPlayingEffect("aura_red"));
    EXPECT_TRUE(RunUntil([&] { return trap.IsTrapDisarmed(); }, 15));
    EXPECT_TRUE(IsPlayingEffect("aura_green"));
    // Checked right after the disarming: the trap did not go off, and the tower's turn has not
    // come yet.
    EXPECT_FALSE(trap.IsTrapFired() || tower.IsLockdown());
    EXPECT_TRUE(RunUntil([&] { return tower.IsLockdown(); }, 20));
    EXPECT_EQ(CompareWithReplay(), "");
}

TEST_F(TroopAITest, ACircleShowsWhereHelicoptersTakeTroopsAndWhatTheyFireAt) {
    Add(town_hall, {0, 0}, 13);
    tray = {{soldier, 5}};
    ASSERT_TRUE(Begin());
    for (const auto& [kind, showsCircle] :
         {std::pair{support_heli, true}, {event_apache, true}, {attack_heli, false}}) {
        Drop(kind, {-15, 0});
        const Entity& helicopter = Arrival(kind);
        const engine::SceneObject* circle = CircleBelow(helicopter.GetOverlayComponent()->Object());
        // A missing circle and a hidden one both count as none, so the attack helicopter passes
        // either way.
        EXPECT_EQ(circle && circle->IsActiveSelf(), showsCircle) << ToText(kind);
    }
}

TEST_F(TroopAITest, AGeneralCastsWithEveryFourthAttackAndBringsOneShip) {
    Add(food_storage, {0, 0}, 10);
    ASSERT_TRUE(Begin());
    Drop(general_kavrel, {-5, 0});
    const TroopHelper& general = *Arrival(general_kavrel).GetTroopHelper();
    std::vector<bool> casts;
    for (int attack = 0; attack < 8; ++attack) {
        // Wipes out the last attack. The wait then ends with the next action that is neither
        // standing nor walking; without this it would end at once on the old one.
        general.ec.currentDisplayAction = idle;
        ASSERT_TRUE(RunUntil(
            [&] { return general.ec.currentDisplayAction != idle && general.ec.currentDisplayAction != walk; }, 10));
        casts.push_back(general.useCastOnAttackVariants);
        // Keeps the only target alive through all eight attacks.
        Find(food_storage)->FillHealth();
    }
    EXPECT_THAT(casts, testing::ElementsAre(false, false, false, true, false, false, false, true));
    Drop(general_kavrel, {-5, 2});
    Arrival(general_kavrel, 1);
    // A second general has come, and still there is one ship.
    EXPECT_EQ(Count(turtleShip), 1);
}

// One of each kind that stays on the field, against generated cities.
TEST_F(TroopAITest, NobodyStandsIdleWhileABuildingIsLeft) {
    constexpr int PATIENCE = 70;  // steps; longer than any attack interval
    constexpr TagEnum KINDS[] = {soldier,    archer,     batteringram, cavalry,     rangedcav,      rangedsiege,
                                 lightsiege, machinegun, heavytank,    bazooka,     commando,       armoredcar,
                                 afv,        apc,        mrl,          attack_heli, general_kavrel, general_veshta};
    int seed = 0;
    for (const JsonValue& city : GenerateCities({{4, 1, 0, 1}, {8, 1, 0, 2}, {12, 1, 0, 3}, {16, 0.7, 0, 4}})) {
        map = city;
        // The seed goes up with each city, so it also serves as the city's number in the failure
        // text.
        ASSERT_TRUE(Begin(++seed));
        for (int i = 0; const TagEnum kind : KINDS) {
            // Two lines on opposite sides of the city: even numbers at -28, odd ones at 22. Along
            // them the 18 kinds stand from -18 to 16, two apart in turn. The increment comes
            // second, after the first value has used i.
            const float along = static_cast<float>(i * 2 - 18), across = i++ % 2 ? 22 : -28;
            Drop(kind, {across, along}, HighestLevel(kind));
        }
        std::map<int, std::pair<Vector3, int>> lastSeen;  // by battle id: where it was, and since which step
        for (int step = 0; step < 900 && BattleMgr::GetDamagePercent() < 100; ++step) {
            // Set back before the step, so that an attack seen after it was shown during this
            // step.
            for (const auto unit : TagQuery::All(player_troop)) unit->currentDisplayAction = idle;
            Step();
            for (const auto unit : TagQuery::All(player_troop)) {
                // A unit seen for the first time gets an entry with step 0, so its patience counts
                // from the start of the battle.
                auto& [place, since] = lastSeen[unit->battleId];
                const bool attacks = unit->currentDisplayAction == attack || unit->currentDisplayAction == attack2;
                // The exchange stores the new place and returns the old one, so this compares the
                // last step with this one.
                const bool moves = std::exchange(place, unit->isobody->position()) != place;
                // A hovering unit can attack without moving or changing its displayed action, so
                // its own word is taken too.
                if (attacks || moves || (unit->IsAirHoverUnit() && unit->IsAttacking(NULL_TAG))) since = step;
                // A spy gives up on what lies behind walls.
                ASSERT_TRUE(step - since < PATIENCE || unit->IsSpy())
                    << ToText(unit->entityId) << " at " << place.x << ", " << place.y << " in city " << seed;
            }
        }
        // Being busy is not enough: units that only wandered about would pass the check above but
        // not this one.
        EXPECT_GT(BattleMgr::GetDamagePercent(), 10);
    }
}

}  // namespace
}  // namespace game
