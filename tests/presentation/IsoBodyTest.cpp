/*
 * Pins down where entities stand: the projection between ground and screen, the moment a move
 * takes effect, the grid cell that holds a unit, and the places a building keeps for its layouts.
 * The later tests write those places to short text records, read them back, and also read older
 * records made of named coordinates. Units and buildings differ throughout: a unit waits for the
 * next fixed step and has one place for all layouts, a building moves at once and has one for
 * each.
 */
#include "presentation/display/IsoBody.h"

#include "config/settings/GlobalVars.h"
#include "core/io/JsonValue.h"
#include "presentation/PresentationFixture.h"
#include "presentation/display/IsoTransform.h"

namespace game {
namespace {

using engine::Vector3;

struct IsoBodyTest : PresentationFixture {
    // The flag is global and one test below sets it, so it is put back even when that test fails
    // halfway.
    ~IsoBodyTest() override { GlobalVars::useWorldWarLayout = false; }
    // Runs one fixed step, which is when a unit's requested position becomes its real one.
    static void Commit(IsoBody& body) { body.FixedUpdate(); }
};

TEST(IsoTransformTest, ProjectsAndFindsTheGroundAgain) {
    const Vector3 east = IsoTransform::iso2Screen({1, 0, 0});
    EXPECT_NEAR(east.x, 62.2254f, 1e-3f);
    EXPECT_NEAR(east.y, 45.5088f, 1e-3f);
    EXPECT_FLOAT_EQ(east.z, 4);
    EXPECT_NEAR(IsoTransform::iso2Screen({0, 0, 1}).y, -60.0159f, 1e-3f);
    // The way back is checked for points on the ground, with z at 0, and within a tolerance
    // because of float rounding.
    const Vector3 ground = IsoTransform::screen2Iso(IsoTransform::iso2Screen({3, -2, 0}));
    EXPECT_NEAR(ground.x, 3, 1e-4f);
    EXPECT_NEAR(ground.y, -2, 1e-4f);
}

TEST_F(IsoBodyTest, UnitsMoveAtTheNextStepAndBuildingsAtOnce) {
    IsoBody& unit = *Create(TagEnum::soldier).isobody;
    unit.ForcePosition2({1, 1, 0});
    unit.position({2, 1, 0});
    // A second request before the step replaces the first: the unit goes from 1 to 3 and never
    // stands at 2. The direction already changes with the request, while position() still gives
    // the old place.
    unit.position({3, 1, 0});
    EXPECT_EQ(unit.position(), (Vector3{1, 1, 0}));
    EXPECT_EQ(unit.direction(), (Vector3{1, 0, 0}));
    Commit(unit);
    EXPECT_EQ(unit.position(), (Vector3{3, 1, 0}));
    EXPECT_EQ(unit.lastPosition, (Vector3{1, 1, 0}));

    IsoBody& house = *Create(TagEnum::house).isobody;
    house.position({5, 5, 0});
    EXPECT_EQ(house.position(), (Vector3{5, 5, 0}));
    // A building has nothing to move through, so its last position follows at once.
    EXPECT_EQ(house.lastPosition, house.position());
    EXPECT_EQ(house.lastUpdateDelay, 0);
}

TEST_F(IsoBodyTest, UnitsStandInOneCellOfTheGridOrInNone) {
    EntityController& unit = Create(TagEnum::soldier);
    // Searches the whole grid and not just the expected cell, so a unit left behind in its old
    // cell would be counted as a second one.
    const auto count = [&] {
        int cells = 0;
        for (int x = 0; x < World::Width(); ++x)
            for (int y = 0; y < World::Height(); ++y)
                cells += static_cast<int>(std::ranges::count(World::GetAllUnits(x, y), &unit));
        return cells;
    };
    unit.isobody->ForcePosition2({1000, 0, 0});
    // Joining the simulation outside of the grid brings the unit to the origin. A later
    // ForcePosition to the same place, below, takes it out of the grid instead, and coming back
    // enters it in one cell again.
    unit.isobody->OnAddedToSimulation();
    EXPECT_EQ(unit.isobody->position(), Vector3{}) << "outside of the grid";
    EXPECT_EQ(count(), 1);
    unit.ForcePosition({3, 3, 0});
    EXPECT_EQ(count(), 1);
    unit.ForcePosition({1000, 0, 0});
    EXPECT_EQ(count(), 0);
    unit.ForcePosition({4, 4, 0});
    EXPECT_EQ(count(), 1);
    EntityFactory::DismissObject(unit);
    EXPECT_EQ(count(), 0);
}

TEST_F(IsoBodyTest, KeepsAPlaceForEachLayout) {
    IsoBody& house = *Create(TagEnum::house).isobody;
    house.position({5, 5, 0});
    house.SyncLayouts();
    house.SetInvalidLayouts();
    // Invalidating spares layout 0, the one in which the house was placed, and clears the others.
    EXPECT_TRUE(house.IsLayoutValid(0));
    EXPECT_FALSE(house.IsLayoutValid(1));
    EXPECT_FALSE(house.IsWarLayoutValid(0));
    GlobalVars::useWorldWarLayout = true;
    // IsPositionValid answers for the layout in use, so switching the flag alone makes the same
    // house count as not placed.
    EXPECT_FALSE(house.IsPositionValid());
    house.SetLayout(1, {7, 7, 0});
    house.SetLayout(5, {9, 9, 0});  // no such layout
    EXPECT_EQ(house.GetLayout(1), (Vector3{7, 7, 0}));
    // An index outside of the layouts is ignored when set and gives layout 0 when read.
    EXPECT_EQ(house.GetLayout(5), house.GetLayout(0));

    Create(TagEnum::soldier).isobody->SetInvalidLayouts();
    EXPECT_TRUE(HasLine("should not be invalidated. ec=soldier"));
}

TEST_F(IsoBodyTest, RecordsArePreciseAndWholeOrNotAtAll) {
    struct Case {
        std::vector<Vector3> places;
        const char* record;
    };
    constexpr Vector3 NONE = IsoBody::NOT_PLACED_POSITION;
    // Each case lists six places, one for each layout, and the exact text expected for them. They
    // cover a single place, equal places in a row, none at all, and fractions and negative values
    // near the limits.
    const Case cases[] = {
        {{{3.5f, -2, 0}, NONE, NONE, NONE, NONE, NONE}, "PwHA"},
        {{{}, {}, {}, {}, {}, {}}, "BAIAABAIAABAIAA"},
        {{NONE, NONE, NONE, NONE, NONE, NONE}, "A"},
        {{{3.5f, -2, 0}, {3.5f, -2, 0}, {3.5f, -2, 0}, {10, 10, 0}, NONE, NONE}, "Pw-B_PwPFKA"},
        {{{-32.25f, 31.5f, 0}, NONE, NONE, NONE, NONE, NONE}, "B_DA"},
    };
    IsoBody& house = *Create(TagEnum::house).isobody;
    for (const Case& c : cases) {
        std::vector<Vector3> places = c.places;
        house.SetLayoutPositions(places);
        EXPECT_EQ(house.GetSaveObjectAsString(), c.record);
        // Taken before the layouts are synced, so that the comparison after loading is with what
        // the record was written from.
        const std::vector<Vector3> written = house.GetLayoutPositions();
        house.SyncLayouts();
        EXPECT_TRUE(house.SetIsobodyFromString(c.record));
        EXPECT_EQ(house.GetLayoutPositions(), written) << c.record;
    }
    // A record that can't be read in full must change nothing, so the places are kept here and
    // compared after three failed loads. The last of them has an X but no other coordinate.
    const std::vector<Vector3> before = house.GetLayoutPositions();
    EXPECT_FALSE(house.SetIsobodyFromString("B"));   // ends in the middle of a place
    EXPECT_FALSE(house.SetIsobodyFromString("P*"));  // no such character
    EXPECT_FALSE(house.LoadObject(JsonValue::MakeMap({{"positionX", "4"}})));
    EXPECT_EQ(house.GetLayoutPositions(), before);
    house.SetLayout(0, {31.75f, 0, 0});
    EXPECT_EQ(house.GetSaveObjectAsString(), "");
    EXPECT_EQ(house.GetLayout(0), (Vector3{31.75f, 0, 0}));
}

TEST_F(IsoBodyTest, APlaceThatCantBeWrittenLeavesTheStoredRecordAlone) {
    EntityController& house = Create(TagEnum::house);
    house.isobody->position({31, 0, 0});
    house.isobody->SetInvalidLayouts();
    EXPECT_FALSE(house.GetEntityRecord().IsNull());
    // 31 can still be written and 40 can't. The record is then null as a whole, and no cut-off or
    // wrapped value takes the place of the right one.
    house.isobody->position({40, 0, 0});
    EXPECT_TRUE(house.GetEntityRecord().IsNull());
    house.isobody->position({1, 0, 0});
    // The fixture starts with version 570. With 600 even a place that fits gives no record, and
    // loading is refused too, leaving the house where it was.
    player.SetObjectBlobVersion(600);
    EXPECT_TRUE(house.GetEntityRecord().IsNull());
    EXPECT_FALSE(house.isobody->LoadObject("A"));
    EXPECT_EQ(house.isobody->position(), (Vector3{1, 0, 0}));
}

TEST_F(IsoBodyTest, ReadsTheRecordsOfOldPlayers) {
    const JsonValue record = JsonValue::MakeMap({{"positionX", "4"}, {"positionY", "5"}, {"positionZ", "0"}});
    IsoBody& house = *Create(TagEnum::house).isobody;
    ASSERT_TRUE(house.LoadObject(record));
    EXPECT_EQ(house.GetLayout(0), (Vector3{4, 5, 0}));
    // Such a record knows one place only, so for a building the other layouts stay unplaced. A
    // unit takes the same place for all of them.
    EXPECT_EQ(house.GetLayout(1), IsoBody::NOT_PLACED_POSITION);
    EXPECT_FALSE(house.IsWarLayoutValid(0));
    IsoBody& unit = *Create(TagEnum::soldier).isobody;
    ASSERT_TRUE(unit.LoadObject(record));
    EXPECT_EQ(unit.GetLayout(2), (Vector3{4, 5, 0}));
    ASSERT_TRUE(unit.LoadObject("PwHA"));  // what has one place for all layouts had it in one only
    EXPECT_EQ(unit.GetLayout(2), (Vector3{3.5f, -2, 0}));
}

TEST_F(IsoBodyTest, LeansIntoCurves) {
    IsoBody& unit = *Create(TagEnum::soldier).isobody;
    // The angle comes from the change between two directions, so both are set before the logic
    // runs. An eighth of a turn gives 90 to one side and -90 to the other, while a quarter turn
    // gives 0.
    const auto bank = [&](Vector3 from, Vector3 to) {
        unit.direction(from);
        unit.direction(to);
        unit.airUnitBankingLogic();
        return unit.bankingAngle;
    };
    EXPECT_EQ(bank({1, 0, 0}, {0, 1, 0}), 0);
    EXPECT_EQ(bank({1, 0, 0}, {1, -1, 0}), 90);
    EXPECT_EQ(bank({1, 0, 0}, {1, 1, 0}), -90);
}

}  // namespace
}  // namespace game
