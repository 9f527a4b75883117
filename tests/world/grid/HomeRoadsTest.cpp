/*
 * Follows buildings in a home city while they are moved and checks what depends on their place:
 * the road link to the town hall, the bonuses that the link gives, the workers on a job and the
 * packing of a crowded city. The bonuses are read as totals from the fixture's pm, so a test sees
 * both the giving and the taking back.
 */
#include <utility>

#include "app/saving/MainSaving.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVarsHooks.h"
#include "world/HomeFixture.h"
#include "world/buildings/TownHallHelper.h"
#include "world/citizens/CitizenHelper.h"
#include "world/grid/WorldGrid.h"

namespace game {
namespace {

struct HomeRoadsTest : HomeTest {
    // The order matters: the building is taken off the grid at its old position, which must be
    // read before the new one is set, and is then entered again at the new place.
    static void MoveTo(EntityController& entity, engine::Vector3 place) {
        entity.OnMoveStart(true);
        World::RemoveObjectBuildingFromLocation(&entity, entity.isobody->position());
        entity.isobody->position(place);
        World::StartObjectBuilding(entity);
        World::CompleteObjectBuilding(entity);
        entity.OnMoveComplete({.saveEntity = false, .playSFX = false});
    }
};

TEST_F(HomeRoadsTest, WhatIsMovedLosesOrGainsItsRoadToTheTownHall) {
    GlobalVars::RoadNetworkBonus = 3;
    EntityController& hall = Build(TagEnum::town_hall, {10, 10});
    Build(TagEnum::road, {12, 10});
    EntityController& post = Build(TagEnum::command_post, {14, 10});
    const auto* connections = hall.Get<TownHallHelper>();
    // Called by hand once after building. The later checks follow MoveTo directly, so the move
    // itself has to refresh the connections.
    TownHallHelper::CheckCurrentTownHall(false);
    EXPECT_TRUE(connections->IsConnected(post));
    EXPECT_EQ(pm.GetTotalStat(TagEnum::TOWN_HALL_TOLL_BONUS), 3);
    MoveTo(post, {20, 20});
    EXPECT_FALSE(connections->IsConnected(post));
    EXPECT_EQ(pm.GetTotalStat(TagEnum::TOWN_HALL_TOLL_BONUS), 0);
    MoveTo(post, {14, 10});
    EXPECT_TRUE(connections->IsConnected(post));
}

TEST_F(HomeRoadsTest, ACutRoadTakesBackTheStrengthThatItGave) {
    int roadLevel = 1;
    GlobalVars::m_roadNetworkHealthBonus = {5, 9};
    // The lambda refers to a local variable, so the usual hook must be back before the test
    // returns. An ASSERT in between could leave early and skip that.
    const auto usual = std::exchange(SettingsHooks().GetRoadLevel, [&roadLevel] { return roadLevel; });
    Build(TagEnum::town_hall, {10, 10});
    Build(TagEnum::road, {12, 10});
    EntityController& post = Build(TagEnum::command_post, {14, 10});
    TownHallHelper::CheckCurrentTownHall(false);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::ROAD_HEALTH_BONUS), 5);
    pm.AddNonPersistent(TagEnum::ROAD_HEALTH_BONUS, 100);  // of others, so that too much can be taken
    // The link gave 5 at level 1, but level 2 stands for 9. Cutting it must take back the 5 that
    // was given: 105 - 5 = 100, while 9 would leave 96.
    roadLevel = 2;
    MoveTo(post, {20, 20});
    EXPECT_EQ(pm.GetTotalStat(TagEnum::ROAD_HEALTH_BONUS), 100);
    SettingsHooks().GetRoadLevel = usual;
}

TEST_F(HomeRoadsTest, WorkersFollowTheBuildingThatTheyWorkAt) {
    Build(TagEnum::house, {5, 5});
    EntityController& post = Build(TagEnum::command_post, {14, 10});
    ASSERT_TRUE(CitizenManager::StartCitizenMultiJob(post, 1, CitizenLedgerInfo::TargetType::uni, 7));
    const auto workers = CitizenManager::GetCitizensOnJob(post);
    ASSERT_EQ(workers.size(), 1u);
    const auto* worker = workers[0]->Get<CitizenHelper>();
    Pass(1);
    post.OnMoveStart(true);
    Pass(1);
    EXPECT_EQ(worker->GetState(), "waiting_for_talk");
    // The move is done in steps instead of through MoveTo, so that the worker's state can be read
    // while the building is still lifted.
    post.UpdatePositionAndWorldGrid({25, 25});
    post.OnMoveComplete({.saveEntity = false, .playSFX = false});
    Pass(1);
    EXPECT_NE(worker->GetState(), "waiting_for_talk");
}

TEST_F(HomeRoadsTest, AFullCityIsPutCloserTogether) {
    const EntityController& hall = Build(TagEnum::town_hall, {-20, -20});
    const EntityController& post = Build(TagEnum::command_post, {20, 20});
    Main::SqueezeBase();
    const engine::Vector3 apart = hall.isobody->position() - post.isobody->position();
    EXPECT_LT(apart.Length(), 6);
    // Centres 3 or more apart on one axis keep two footprints of 3 by 3 cells from overlapping.
    EXPECT_GE(std::max(std::abs(apart.x), std::abs(apart.y)), 3);
    EXPECT_EQ(World::GetBuildsInEntityOfType(hall, TagEnum::command_post)->List.size(), 0u);
}

}  // namespace
}  // namespace game
