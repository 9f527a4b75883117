/*
 * Tests the World grid, which keeps codes, buildings and units for each cell. Game positions have
 * their origin in the middle of the grid, so position (0, 0) is cell (30, 30), and the tests
 * switch between the two. MakeAt creates an entity without entering it in the grid; Build also
 * starts and completes it as a building, while units are entered by AddUnit. Queries return list
 * handles, which In turns into plain pointers for comparison.
 */
#include <gmock/gmock.h>

#include <set>

#include "app/Main.h"
#include "presentation/display/IsoBody.h"
#include "world/EntityFixture.h"
#include "world/grid/WorldGrid.h"

namespace game {

namespace {

using Code = World::GridCode;
using testing::ElementsAre;

// The bodies have no size here, because MakeAt gives each entity its own.
constexpr const char* GRID_KINDS = R"(<entities>
    <entity id="house"><components>
        <component type="Tag"><tags><tag value="building"/><tag value="path_blocker"/></tags></component>
        <component type="IsoBody"/><component type="EntityController"/>
    </components></entity>
    <entity id="road"><components>
        <component type="Tag"><tags><tag value="road"/><tag value="path_blocker"/></tags></component>
        <component type="IsoBody"/><component type="EntityController"/>
    </components></entity>
    <entity id="soldier"><components>
        <component type="Tag"><tags><tag value="player_troop"/></tags></component>
        <component type="IsoBody"/><component type="EntityController"/>
    </components></entity>
</entities>)";

struct WorldGridTest : EntityFixture {
    WorldGridTest() : EntityFixture(GRID_KINDS) {}

    // The box is set before anything is built, since the cells to block follow from size and
    // position together.
    static EntityController& MakeAt(TagEnum kind, engine::Vector3 position, float size) {
        auto* object = engine::SceneObject::CreateInactive("entity");
        auto* entity = object->AddComponent<EntityController>();
        object->AddComponent<IsoBody>();
        EXPECT_TRUE(entity->InitOnceOnCreateNew(kind));
        entity->Reset();
        entity->isobody->box({size, size, 1});
        entity->ForcePosition(position);
        return *entity;
    }
    static EntityController& Build(TagEnum kind, engine::Vector3 position, float size) {
        EntityController& entity = MakeAt(kind, position, size);
        World::StartObjectBuilding(entity);
        World::CompleteObjectBuilding(entity);
        return entity;
    }
    static std::vector<EntityController*> In(const World::EntityList& list) {
        std::vector<EntityController*> entities;
        for (const auto& entity : list->List) entities.push_back(entity.Get());
        return entities;
    }
};

TEST_F(WorldGridTest, ThePlayableAreaHasABufferAndABorder) {
    // Free cells run from (3, 9) to (50, 56). In x, the buffer still holds at 53 and is gone at
    // 54, where Unplayable stands alone. Cells such as (-1, 0) give 0 as well, so a 0 by itself
    // doesn't prove that a cell is playable.
    constexpr int32_t BUFFER = Code::Unplayable | Code::BufferTroopZone;
    const struct {
        int32_t x, y, codes;
    } cells[] = {{3, 9, 0},
                 {50, 56, 0},
                 {2, 30, BUFFER},
                 {51, 56, BUFFER},
                 {3, 8, BUFFER},
                 {53, 59, BUFFER},
                 {54, 30, Code::Unplayable},
                 {30, 5, Code::Unplayable},
                 {-1, 0, 0},
                 {60, 0, 0}};
    for (const auto& cell : cells) EXPECT_EQ(World::GetCodes(cell.x, cell.y), cell.codes) << cell.x << " " << cell.y;
}

TEST_F(WorldGridTest, PositionsBelongToTheNearestCell) {
    // A half goes up: 0.5 becomes 1 and -0.5 becomes 0, then 30 is added.
    EXPECT_EQ(World::GamePosToWorldPosX({0.5f, 0}), 31);
    EXPECT_EQ(World::GamePosToWorldPosX({0.49f, 0}), 30);
    EXPECT_EQ(World::GamePosToWorldPosX({-0.5f, 0}), 30);
    // Both ends of a range are included. Size 4 around 0.5 reaches from -1.5 to 2.5, which is the
    // four cells 29 to 32; an even size needs a centre on a half to fill whole cells.
    const CellRange one = World::GetEntityExtents({0, 0}, {1, 1}), four = World::GetEntityExtents({0.5f, 0.5f}, {4, 4});
    EXPECT_TRUE(one.IsSingle() && one.startx == 30 && one.starty == 30);
    EXPECT_TRUE(four.startx == 29 && four.endx == 32 && four.starty == 29 && four.endy == 32);
}

TEST_F(WorldGridTest, ABuildingBlocksItsCellsAndFreesThemAgain) {
    EntityController& house = Build(TagEnum::house, {0, 0}, 3);
    // Of the cells 29 to 31, the middle one is fully blocked. Those at the rim are partly blocked
    // and name the sides on which they lie, two of them at a corner.
    EXPECT_EQ(World::GetCodes(30, 30), Code::Blocked | Code::Building | Code::NoTroopZone);
    EXPECT_EQ(World::GetCodes(29, 29) & Code::PartialMask,
              Code::PartialBlocked | Code::PartialNegX | Code::PartialNegY);
    EXPECT_EQ(World::GetCodes(31, 30) & Code::PartialMask, Code::PartialBlocked | Code::PartialPosX);
    EXPECT_EQ(World::GetBuildingAt(31, 31), &house);
    // The zone reaches one cell beyond the building on each side: 5 * 5 = 25 cells, from 28 to 32.
    EXPECT_EQ(World::GetNoTroopCells().size(), 25u);
    EXPECT_TRUE(World::IsNoTroopZone(28, 28) && !World::IsNoTroopZone(27, 28));

    World::RemoveObjectBuilding(house);
    // The area is wider than the zone was, so a code left behind anywhere around the house would
    // show.
    EXPECT_EQ(World::GetGridCodesInArea(27, 27, 34, 34), 0);
    EXPECT_TRUE(World::GetEntities(30, 30).empty() && World::GetNoTroopCells().empty());
}

TEST_F(WorldGridTest, WhatReachesOutOfTheWorldGoesToItsMiddle) {
    // A size of 3 around x = 29 needs the cells 58 to 60, which is too far out. The house is
    // entered at (30, 30) instead, none of it stays at the edge, and a message is left in lines.
    EntityController& house = MakeAt(TagEnum::house, {29, 0}, 3);
    World::StartObjectBuilding(house);
    EXPECT_EQ(World::GetBuildingAt(30, 30), &house);
    EXPECT_TRUE(World::GetEntities(58, 30).empty());
    EXPECT_FALSE(lines.empty());
}

TEST_F(WorldGridTest, ZonesOverlapAndMayCarveHoles) {
    const engine::Vector3 cell(0, 0), size(1, 1);
    World::SetNoTroopZoneInArea(cell, size, true);
    // Zones are counted per cell, so two overlapping buildings can each take back their own. The
    // cell is listed once, and it stays closed until the second zone is gone as well.
    World::SetNoTroopZoneInArea(cell, size, true);
    EXPECT_EQ(World::GetNoTroopCells().size(), 1u);
    World::SetNoTroopZoneInArea(cell, size, false);
    EXPECT_TRUE(World::HasCode(30, 30, Code::NoTroopZone));
    World::SetNoTroopZoneInArea(cell, size, false);
    EXPECT_FALSE(World::HasCode(30, 30, Code::NoTroopZone));
    // This hole outweighs the two zones that come after it: -2 + 1 + 1 = 0, so the cell stays
    // open.
    World::SetNoTroopZoneInArea(cell, size, false, 2, true);
    World::SetNoTroopZoneInArea(cell, size, true);
    World::SetNoTroopZoneInArea(cell, size, true);
    EXPECT_FALSE(World::IsNoTroopZone(30, 30) || World::HasCode(30, 30, Code::NoTroopZone));
}

TEST_F(WorldGridTest, DiscsGrowRingByRingAndListEachEntityOnce) {
    // A unit in every cell shows which cells a disc visits.
    World::Init(61, 61);
    // The units all have the same position; the cell passed to AddUnit decides where they are
    // found.
    for (int32_t x = 0; x < 61; ++x)
        for (int32_t y = 0; y < 61; ++y) World::AddUnit(x, y, MakeAt(TagEnum::soldier, {}, 1));
    const auto count = [](int32_t x, int32_t y, int32_t radius) {
        return World::GetUnitsInAreaOfType(x, y, radius, TagEnum::NULL_TAG)->List.size();
    };
    EXPECT_EQ(count(30, 30, 0), 1u);
    EXPECT_EQ(count(30, 30, 1), 9u);
    EXPECT_EQ(count(30, 30, 2), 25u);
    // From here on the disc is rounder than a square: 7 * 7 = 49 cells without the four corners.
    EXPECT_EQ(count(30, 30, 3), 45u);
    EXPECT_EQ(count(30, 30, 30), 2997u);
    // Radius 45 finds no more than 30 does, although the grid has 61 * 61 = 3721 units. At the
    // corner (0, 0), the cells outside the grid are simply skipped.
    EXPECT_EQ(count(30, 30, 45), 2997u);
    EXPECT_EQ(count(0, 0, 1), 4u);

    EntityController& house = Build(TagEnum::house, {-0.5f, -0.5f}, 3);
    // The house stands in several of the visited cells but must be listed once.
    EXPECT_THAT(In(World::GetBuildsInAreaofType(30, 30, 3, TagEnum::building)), ElementsAre(&house));
    const auto all = In(World::GetAllInAreaOfType(30, 30, 0, TagEnum::NULL_TAG));
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[1], &house) << "units come first";
    // The handles above were temporaries and are gone by now, so Update must find no list still in
    // use.
    World::Update();
    EXPECT_THAT(lines, testing::Not(testing::Contains("Not all EntityLists returned")));
}

TEST_F(WorldGridTest, NeighboursComeInAFixedOrder) {
    Build(TagEnum::road, {0, 0}, 1);
    EntityController& south = Build(TagEnum::road, {0, -1}, 1);
    EntityController& north = Build(TagEnum::road, {0, 1}, 1);
    EntityController& east = Build(TagEnum::road, {1, 0}, 1);
    EntityController& west = Build(TagEnum::road, {-1, 0}, 1);
    // The order is -x, +x, +y, -y. The roads were built in another order, so the result can't come
    // from that, and the road in the middle isn't its own neighbour.
    EXPECT_THAT(In(World::GetSurroundingBuildsOfType({0, 0}, TagEnum::road)),
                ElementsAre(&west, &east, &north, &south));
    EXPECT_TRUE(World::IsRoad(30, 30) && !World::HasCode(30, 30, Code::Building));
}

TEST_F(WorldGridTest, AUnitIsInOneCell) {
    EntityController& soldier = MakeAt(TagEnum::soldier, {}, 1);
    World::AddUnit(10, 10, soldier);
    World::MoveUnit(10, 10, 11, 10, soldier);
    EXPECT_TRUE(World::GetAllUnits(10, 10).empty());
    // The soldier is in (11, 10) by now, so a move that names (10, 10) as its origin is refused
    // and leaves it where it was. Otherwise it could stand in two cells at once.
    World::MoveUnit(10, 10, 12, 10, soldier);
    EXPECT_TRUE(World::GetAllUnits(12, 10).empty()) << "it wasn't where it was said to be";
    EXPECT_THAT(In(World::GetUnitsOfType(11, 10, TagEnum::player_troop, TagEnum::NULL_TAG)), ElementsAre(&soldier));
    // The soldier was never removed from its cell; once its references are invalid, a query must
    // pass over it.
    soldier.InvalidateRefs();
    EXPECT_TRUE(World::GetUnitsInAreaOfType(11, 10, 1, TagEnum::NULL_TAG)->List.empty()) << "back in its pool";
}

}  // namespace

}  // namespace game
