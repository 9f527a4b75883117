/*
 * Covers roads from the grid up to the saved record: which buildings a road joins, how the road
 * manager loads and saves, which cells a dragged line fills, and how footprints turn and values
 * round. Put creates an entity of one of the kinds in ROAD_KINDS and, if it has a body, builds it
 * on the grid. RoadMgr holds state shared by all tests, so the fixture resets it before and after
 * each one.
 */
#include <gmock/gmock.h>

#include "config/settings/GlobalVars.h"
#include "presentation/display/IsoBody.h"
#include "world/EntityFixture.h"
#include "world/buildings/RotatableHelper.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/WorldGrid.h"
#include "world/market/DragLine.h"
#include "world/roads/RoadHelper.h"
#include "world/roads/RoadManagementHelper.h"
#include "world/roads/RoadMgr.h"

namespace game {

namespace {

using testing::ElementsAre;

// The sizes carry the expectations: a road fills one cell and a house 3 by 3. The roadManager has
// no IsoBody, so it never stands on the grid.
constexpr const char* ROAD_KINDS = R"(<entities>
    <entity id="road"><components>
        <component type="Tag"><tags><tag value="road"/><tag value="path_blocker"/></tags></component>
        <component type="IsoBody" x="1" y="1" z="0"/><component type="EntityController"><roadHelper/></component>
    </components></entity>
    <entity id="house"><components>
        <component type="Tag"><tags><tag value="building"/><tag value="path_blocker"/></tags></component>
        <component type="IsoBody" x="3" y="3" z="1"/>
        <component type="EntityController"><rotatableHelper/></component>
    </components></entity>
    <entity id="roadManager"><components>
        <component type="EntityController"><roadManagementHelper/></component>
    </components></entity>
</entities>)";

struct RoadTest : EntityFixture {
    RoadTest() : EntityFixture(ROAD_KINDS) { RoadMgr::Reset(); }
    ~RoadTest() override { RoadMgr::Reset(); }

    static EntityController& Put(TagEnum kind, engine::Vector3 position, int id = -1) {
        auto* object = engine::SceneObject::CreateInactive("entity");
        auto* entity = object->AddComponent<EntityController>();
        object->AddComponent<IsoBody>();
        EXPECT_TRUE(entity->InitOnceOnCreateNew(kind));
        entity->Reset();
        entity->SetUniqueId(id);
        // This is the way out for the roadManager, which has no position to force and no cells to
        // take.
        if (!entity->isobody) return *entity;
        entity->ForcePosition(position);
        World::StartObjectBuilding(*entity);
        World::CompleteObjectBuilding(*entity);
        return *entity;
    }
};

// The houses cover x from -1 to 1 and from 5 to 7, so the roads at 2, 3 and 4 close the gap. The
// road at (4, 2) meets the cell (5, 1) of the second house only at a corner, which doesn't join
// them. The starting house is part of the result, and the order is checked too.
TEST_F(RoadTest, RoadsJoinBuildingsButNotAroundCorners) {
    EntityController& house = Put(TagEnum::house, {0, 0});
    EntityController& near = Put(TagEnum::house, {6, 0});
    Put(TagEnum::house, {7, 4});
    EntityController& first = Put(TagEnum::road, {2, 0});
    EntityController& second = Put(TagEnum::road, {3, 0});
    EntityController& third = Put(TagEnum::road, {4, 0});
    Put(TagEnum::road, {4, 2});  // touches nothing of these
    const Util::RoadCircuit circuit = Util::GetBuildingsConnectedByRoad(house);
    EXPECT_THAT(circuit.buildings, ElementsAre(&house, &near));
    EXPECT_THAT(circuit.roads, ElementsAre(&first, &second, &third));
}

TEST_F(RoadTest, ADamagedRecordIsKept) {
    auto* keeper = Put(TagEnum::roadManager, {}).Get<RoadManagementHelper>();
    ASSERT_TRUE(keeper);
    // The positions should be a map but are a text here. Saving must give back the record as it
    // was loaded, sH_level included, instead of one rebuilt without the roads.
    const JsonValue damaged = JsonValue::MakeMap({{"roadIdToPositionData", "?"}, {"sH_level", 3}});
    keeper->LoadObject(damaged);
    EXPECT_TRUE(RoadMgr::HasHelper());
    GlobalVars::isWorldFinishedPopulating = true;
    EXPECT_EQ(keeper->GetSaveObject(), damaged);
    // The flag is global, so it is put back for the tests that follow.
    GlobalVars::isWorldFinishedPopulating = false;
}

TEST_F(RoadTest, TheRecordHoldsEveryRoad) {
    const std::vector<engine::Ref<EntityController>> roads{&Put(TagEnum::road, {1, 0}, 17),
                                                           &Put(TagEnum::road, {2, 0}, 18)};
    const JsonValue record = RoadManagementHelper::MakeRecord(roads);
    EXPECT_EQ(record["roadIdToPositionData"].Count(), 2);
    EXPECT_EQ(record["upgradingRoadId"], -1);
    // The copy starts at (9, 9), so reaching (2, 0) proves that the saved text was read. The
    // record is keyed by unique id, which is why the roads were given 17 and 18.
    EntityController& copy = Put(TagEnum::road, {9, 9});
    EXPECT_TRUE(copy.isobody->SetIsobodyFromString(record["roadIdToPositionData"]["18"].ToText()));
    EXPECT_EQ(copy.isobody->position(), engine::Vector3(2, 0));
}

TEST_F(RoadTest, DraggedLinesFollowTheGrid) {
    const auto points = [](engine::Vector3 dragged) { return DragLine::Make({10, 10}, dragged).points; };
    using V = engine::Vector3;
    // The line runs along the axis with the longer drag and drops the other: 13.4 rounds to 13 and
    // the 0.2 in y is lost. The start cell is left out, and dragging backwards lists the cells
    // backwards.
    EXPECT_THAT(points({13.4f, 10.2f}), ElementsAre(V(11, 10), V(12, 10), V(13, 10)));
    EXPECT_THAT(points({10.3f, 13.6f}), ElementsAre(V(10, 11), V(10, 12), V(10, 13), V(10, 14)));
    EXPECT_THAT(points({8, 10}), ElementsAre(V(9, 10), V(8, 10)));
}

TEST_F(RoadTest, CellsTurnWithTheFootprint) {
    // Indexes run from 0 to 2 in a footprint of 3. The cell (0, 1) is the middle of one edge; s
    // puts it on the opposite edge, and e and w on the two edges between.
    EXPECT_EQ(Util::RotatePointWithinGridSpace(TagEnum::s, 0, 1, 3), (engine::Vector2{2, 1}));
    EXPECT_EQ(Util::RotatePointWithinGridSpace(TagEnum::e, 0, 1, 3), (engine::Vector2{1, 2}));
    EXPECT_EQ(Util::RotatePointWithinGridSpace(TagEnum::w, 0, 1, 3), (engine::Vector2{1, 0}));
    RotatableHelper& helper = *Put(TagEnum::house, {}).Get<RotatableHelper>();
    EXPECT_EQ(helper.GetOrientation(), TagEnum::e) << "without an owner";
    helper.LoadObject(JsonValue::MakeMap({{"layout1", JsonValue::MakeMap({{"orientation", "w"}})}}));
    EXPECT_EQ(helper.GetLayout(1), TagEnum::w);
    // A layout that was never loaded gives NULL_TAG, not the orientation of layout 1.
    EXPECT_EQ(helper.GetLayout(7), TagEnum::NULL_TAG) << "the first one's";
    EXPECT_EQ(helper.GetSaveObject()["layout1"]["orientation"], "w");
}

TEST_F(RoadTest, HalvesRoundToEven) {
    const struct {
        float value, amount, result;
    } cases[] = {{2.5f, 1, 2}, {3.5f, 1, 4}, {-2.5f, 1, -2}, {-3.5f, 1, -4}, {0.7f, 0.5f, 0.5f}, {0.49999997f, 1, 1}};
    for (const auto& c : cases) EXPECT_EQ(Util::Clamp(c.value, c.amount), c.result) << c.value;
    EXPECT_FLOAT_EQ(Util::GetDistanceFromObjectBoundry(1.5f, {}, {3, 0}), 1.5f);
    // On the diagonal, the half side of 1.5 grows to 1.5 * sqrt(2) = 2.1213.
    EXPECT_NEAR(Util::GetDistanceFromObjectBoundry(1.5f, {}, {3, 3}), 2.1213f, 1e-3f);
}

}  // namespace

}  // namespace game
