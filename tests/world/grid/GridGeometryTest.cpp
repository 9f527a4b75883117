/*
 * Pins down the grid's geometry functions with worked positions: lines of sight, the ways of
 * planes, free spots around buildings, steps across walls and the walk along a line. Tests that
 * need an obstacle place houses of 3 by 3 cells through PlaceHouse, which enters them in the
 * shared World grid; the others work on coordinates alone. A house at (0, 0) covers the cells -1
 * to 1 on both axes, and many expected numbers follow from that.
 */
#include <gmock/gmock.h>

#include <set>

#include "core/random/UtilRandom.h"
#include "presentation/display/IsoBody.h"
#include "world/EntityFixture.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPathShapes.h"
#include "world/grid/UtilPaths.h"
#include "world/grid/UtilPlacement.h"
#include "world/walls/UtilWalls.h"

namespace game {
namespace {

using engine::Vector3;

struct GridGeometry : EntityFixture {
    GridGeometry()
        : EntityFixture(R"(<entities><entity id="house"><components>
        <component type="Tag"><tags><tag value="building"/><tag value="path_blocker"/></tags></component>
        <component type="IsoBody" x="3" y="3" z="1"/><component type="EntityController"/>
    </components></entity></entities>)") {
        // The searches for a spot choose at random among the cells that fit, so the generator must
        // be ready before a test body runs.
        Util::InitPRNG();
    }

    // The position is set before the building is started, because the grid cells are taken from
    // it. EXPECT is used here since gtest's ASSERT macros can't stand in a function that returns a
    // value.
    static EntityController& PlaceHouse(Vector3 place) {
        auto* object = engine::SceneObject::Create("house");
        auto* entity = object->AddComponent<EntityController>();
        object->AddComponent<IsoBody>();
        EXPECT_TRUE(entity->InitOnceOnCreateNew(TagEnum::house));
        entity->Reset();
        entity->ForcePosition(place);
        World::StartObjectBuilding(*entity);
        World::CompleteObjectBuilding(*entity);
        return *entity;
    }
    static void ExpectNear(Vector3 actual, Vector3 expected) {
        EXPECT_LT(Vector3::Distance(actual, expected), 1e-4f)
            << actual.x << ", " << actual.y << " is not " << expected.x << ", " << expected.y;
    }
};

TEST_F(GridGeometry, SightIgnoresTheEndsOfALineAndPathsKeepTheirCorners) {
    const EntityController& house = PlaceHouse({0, 0});
    EXPECT_FALSE(Util::HasLineOfSight({-5, 0}, Vector3{5, 0}));
    // The house begins at -1.5, so -1.3 already lies in its cell. The line is still clear because
    // the cells at its ends don't count; otherwise no unit could see the building it aims at.
    EXPECT_TRUE(Util::HasLineOfSight({-5, 0}, Vector3{-1.3f, 0}));
    EXPECT_TRUE(Util::HasLineOfSight({-5, 1}, house));
    EXPECT_FALSE(Util::HasWallBlockingLineOfSight({-5, 0}, {5, 0}));
    EXPECT_TRUE(Util::HasWallBlockingLineOfSight({25, 0}, {35, 0}));  // leaves the grid
    // The line from the middle towards (-6, 3) meets the edge at x = -1.5, where y is 1.5 * 3 / 6
    // = 0.75.
    ExpectNear(Util::GetPointOnEdgeOfTarget({-6, 3}, house), {-1.5f, 0.75f});
    EXPECT_NEAR(Util::GetDistanceFromObjectBoundry(1.5f, {}, {3, 3}), 2.1213f, 1e-4f);

    // (0, 2) lies straight between (-2, 2) and (2, 2), so it can go. Being shorter isn't enough:
    // each leg that is left must still clear the house.
    const Util::Waypoints around = Util::SmoothWaypoints({{-4, 0}, {-3, 1}, {-2, 2}, {0, 2}, {2, 2}, {3, 1}, {4, 0}});
    EXPECT_LT(around.size(), 7u);
    for (size_t i = 1; i < around.size(); ++i) EXPECT_TRUE(Util::HasLineOfSight(around[i - 1], around[i])) << i;
}

TEST_F(GridGeometry, PlanesEnterAndLeaveAlongTheLargerAxis) {
    EXPECT_EQ(Util::GetPlaneDestination({5, -20}, false), Vector3(5, -28));
    EXPECT_EQ(Util::GetPlaneDestination({-3, 2}, false), Vector3(-22, 2));
    // On a tie, y counts as the larger axis: x stays 4 and y goes out to 22.
    EXPECT_EQ(Util::GetPlaneDestination({4, 4}, false), Vector3(4, 22));
    EXPECT_EQ(Util::GetPlaneDestination({-3, 2}, true), Vector3(-26, 2));
}

TEST_F(GridGeometry, SpotsAroundABuildingLieOnTheNearestRingThatHasOne) {
    const EntityController& house = PlaceHouse({0, 0});
    PlaceHouse({3, 0});
    const TagEnum building[] = {TagEnum::building};
    std::set<std::pair<float, float>> vacant, built;
    for (int i = 0; i < 300; ++i) {
        const Vector3 free = *Util::FindVacantAroundForBattle(house),
                      taken = *Util::FindSpotAround(house, {}, building);
        vacant.emplace(free.x, free.y);
        built.emplace(taken.x, taken.y);
    }
    // The ring next to the house is the border of a 5 by 5 square, 16 cells. The second house
    // covers three of them, those with x = 2 and y from -1 to 1.
    EXPECT_EQ(vacant.size(), 16u - 3);
    EXPECT_THAT(built, testing::ElementsAre(std::pair(2.f, -1.f), std::pair(2.f, 0.f), std::pair(2.f, 1.f)));
    EXPECT_FALSE(Util::FindSpotAroundForBattle(house, 1, building, building));
    // Size 3 spans x from -3 to -1 and meets the house; size 2 spans -3 to -2 and misses it.
    EXPECT_TRUE(Util::CheckIfAreaIsBlocked({-2, 0}, 3));
    EXPECT_FALSE(Util::CheckIfAreaIsBlocked({-2, 0}, 2));  // the cell itself is the high corner
}

TEST_F(GridGeometry, AUnitOnAWallsCellStaysOnItsSideOfEveryShape) {
    constexpr Vector3 WALL{10, 20};
    // The unit ends 0.6 from the wall's middle, just past the cell's edge at 0.5, on the side
    // where it already stood.
    ExpectNear(Util::GetFirstPositionFromWall({10.3f, 20.3f}, WALL, WallType::NE), {10.3f, 20.6f});
    ExpectNear(Util::GetFirstPositionFromWall({10.3f, 19.8f}, WALL, WallType::NE), {10.3f, 19.4f});
    ExpectNear(Util::GetFirstPositionFromWall({9.8f, 19.8f}, WALL, WallType::N), {9.4f, 19.4f});
    ExpectNear(Util::GetFirstPositionFromWall({10.3f, 20.1f}, WALL, WallType::N), {10.6f, 20.1f});

    // Into which quadrants a unit in each quadrant may step: upper right, upper left, lower left, lower right.
    const std::pair<WallType, const char*> SHAPES[] = {
        {WallType::NE, "aabb"},   {WallType::NW, "abba"},   {WallType::N, "aaba"},    {WallType::S, "baaa"},
        {WallType::E, "abaa"},    {WallType::W, "aaab"},    {WallType::X, "abcd"},    {WallType::NE_T, "abbc"},
        {WallType::NW_T, "abcc"}, {WallType::SE_T, "aabc"}, {WallType::SW_T, "abca"}, {WallType::NONE, "aaaa"},
    };
    // These follow the order of the letters in SHAPES and lie inside the wall's cell. Equal
    // letters mean free passage: with "aabb" a unit gets from the upper right to the upper left,
    // but not to the lower left.
    constexpr Vector3 QUADRANTS[] = {{0.3f, 0.2f}, {-0.3f, 0.2f}, {-0.3f, -0.2f}, {0.3f, -0.2f}};
    for (const auto& [type, regions] : SHAPES)
        for (int from = 0; from < 4; ++from) {
            const Vector3 position = WALL + QUADRANTS[from];
            for (int to = 0; to < 4; ++to)
                EXPECT_EQ(Util::CanMoveThroughWall(position, WALL + QUADRANTS[to], WALL, type),
                          regions[from] == regions[to])
                    << ToText(type) << " from " << from << " to " << to;
            // Ties the two functions together: pushing a unit off the wall must not carry it
            // through to the other side.
            EXPECT_TRUE(
                Util::CanMoveThroughWall(position, Util::GetFirstPositionFromWall(position, WALL, type), WALL, type))
                << ToText(type) << " off from " << from;
        }
}

TEST_F(GridGeometry, ALineWalkVisitsEachCellUpToItsEnd) {
    std::vector<std::pair<float, float>> cells;
    // The start cell isn't reported, but the end is. At x = 1, 2 and 3 the line has y = 0.33, 0.67
    // and 1, rounded to 0, 1 and 1; then the walk comes back empty and the loop ends.
    std::optional walk = Util::StartLineWalk(0, 0, 3, 1);
    while ((walk = Util::ContinueLineWalk(*walk))) cells.emplace_back(walk->curX, walk->curY);
    EXPECT_EQ(cells, (decltype(cells){{1.0f, 0.0f}, {2.0f, 1.0f}, {3.0f, 1.0f}}));
}

}  // namespace
}  // namespace game
