#include "core/io/JsonValue.h"
#include "engine/Scene.h"
#include "world/EntityFixture.h"
#include "world/buildings/BuildingHelper.h"
#include "world/entity/HelperKinds.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"

namespace game {
namespace {

// The temple lists two maxima, of which the tests see the first, 1000. The wall lacks the
// attackable tag, which the last test relies on.
constexpr const char* BUILDINGS = R"(<entities>
    <entity id="temple"><components>
        <component type="Tag"><tags><tag value="temple"/><tag value="attackable"/></tags></component>
        <component type="EntityController"><buildingHelper><maxHealth amount="1000"/><maxHealth amount="5000"/>
        </buildingHelper><upgradeHelper/></component>
    </components></entity>
    <entity id="wall"><components>
        <component type="Tag"><tags><tag value="wall"/></tags></component>
        <component type="EntityController"><buildingHelper><maxHealth amount="1000"/></buildingHelper>
        <upgradeHelper/></component>
    </components></entity>
</entities>)";

struct Built : EntityHelper {
    using EntityHelper::EntityHelper;
    bool IsConstructed() const override { return done; }
    inline static bool done = true;
};

struct BuildingHealthTest : EntityFixture {
    BuildingHealthTest() : EntityFixture((HelperTypes::AddAs<Built>(HelperKind::UpgradeHelper), BUILDINGS)) {
        Built::done = true;
    }
    EntityController& Build(TagEnum kind) {
        EntityController& building = Make(kind);
        building.OnAddedToSimulation();
        building.OnPostAddedToSimulation();
        return building;
    }
};

TEST_F(BuildingHealthTest, TheMaximumFollowsAgeLevelAndBonuses) {
    EntityController& building = Build(TagEnum::temple);
    EXPECT_EQ(building.GetMaxHealth(), 1000);
    // A maximum among the entity's own stats takes precedence over the 1000 of the definition.
    building.GetMaxStats().Set(TagEnum::HEALTH, 2000);
    EXPECT_EQ(building.GetMaxHealth(), 2000) << "of its level";
    Built::done = false;
    // An unfinished building has a fifth of its maximum here: 400 of 2000.
    EXPECT_EQ(building.GetMaxHealth(), 400) << "a building site";
    Built::done = true;
    // The bonus is a percentage: 25 turns 2000 into 2500. With -90 only 200 would be left, but the
    // result stops at 300, as it does for -500.
    for (const auto& [bonus, health] : {std::pair(25, 2500), {-90, 300}, {-500, 300}}) {
        building.GetStats().Set(TagEnum::CONNECTED_ROAD_HP, bonus);
        // The stat was set directly, so the bonus is worked out anew before the maximum is read.
        building.Get<BuildingHelper>()->FindHealthBonus();
        EXPECT_EQ(building.GetMaxHealth(), health) << bonus;
    }
}

TEST_F(BuildingHealthTest, DamageIsCountedInWholePointsUntilDeath) {
    EntityController& building = Build(TagEnum::temple);
    // Each hit is cut to whole points and no fraction is carried over: 0.9 takes nothing and 1.5
    // takes one, though together they are 2.4. The last hit is far larger than the health left and
    // ends at 0, not below.
    for (const auto& [damage, left] : {std::pair(0.9f, 1000), {1.5f, 999}, {1e9f, 0}}) {
        building.UpdateHealth(-damage);
        EXPECT_EQ(building.GetHealth(), left) << damage;
    }
    EXPECT_TRUE(building.IsDead());
    EXPECT_FALSE(building.CanBeAttacked());
    building.UpdateHealth(100);
    EXPECT_EQ(building.GetHealth(), 0) << "the dead stay dead";
    EXPECT_EQ(building.ApplyAttackDamage(10, nullptr), 0);
}

TEST_F(BuildingHealthTest, ADamagedBuildingIsWholeAgainAfterSomeSecondsAtHome) {
    // Made without Build, because the health has to be 0 before the building joins.
    EntityController& building = Make(TagEnum::temple);
    building.GetStats().Set(TagEnum::HEALTH, 0);  // as it was saved
    building.OnAddedToSimulation();
    building.OnPostAddedToSimulation();
    EXPECT_TRUE(building.IsRegenerating());
    double seconds = 0;
    // The clock moves before the frame and the tick, so both see the new time. The limit of 20
    // seconds ends the loop if the building never recovers.
    for (; building.IsRegenerating() && seconds < 20; seconds += 0.1) {
        engine::Clock::Advance(0.1);
        engine::Scene::RunFrame();
        building.SimTick(false);
    }
    EXPECT_EQ(building.GetHealth(), 1000);
    EXPECT_FALSE(building.IsDead());
    EXPECT_NEAR(seconds, 6, 0.5);
}

TEST_F(BuildingHealthTest, AWholeBuildingStaysWholeWhenItsMaximumRisesBeforeTheNextStart) {
    const JsonValue save = Build(TagEnum::temple).GetSaveObject();
    EntityController& building = Make(TagEnum::temple);
    building.LoadObject(save);
    // The save was written at 1000 of 1000. Health must follow the new maximum instead of standing
    // at 1000 of 2000 and having to regrow.
    building.GetMaxStats().Set(TagEnum::HEALTH, 2000);
    building.OnAddedToSimulation();
    building.OnPostAddedToSimulation();
    EXPECT_FALSE(building.IsRegenerating());
    EXPECT_EQ(building.GetHealth(), 2000);
}

TEST_F(BuildingHealthTest, WhoCanBeAttacked) {
    EntityController& building = Build(TagEnum::temple);
    EntityController& wall = Build(TagEnum::wall);
    EXPECT_TRUE(building.CanBeAttacked(&wall));
    EXPECT_FALSE(building.CanBeAttacked(&building)) << "those who can be attacked don't attack each other";
    EXPECT_FALSE(wall.CanBeAttacked());
    // Being open to a nuke doesn't depend on the attackable tag.
    EXPECT_TRUE(wall.CanBeNuked());
}

}  // namespace
}  // namespace game
