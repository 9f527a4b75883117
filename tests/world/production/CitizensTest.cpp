/*
 * Checks how citizens arrive with a house, walk, take jobs and leave. A house brings two people;
 * CitizenManager hands them out to an entity for a kind of work and takes them back, and the
 * ledger of the player records how many each entity uses. The tests build a small town, start or
 * stop jobs, let time pass where walking matters, and compare the three totals in ExpectCitizens.
 */
#include "world/citizens/CitizenHelper.h"

#include <algorithm>
#include <cmath>

#include "app/simulation/MainSimulation.h"
#include "battle/ai/HomeUnitTargetSelector.h"
#include "world/HomeFixture.h"
#include "world/citizens/CitizenHomeHelper.h"
#include "world/grid/UtilPaths.h"
#include "world/production/GatherableHelper.h"

namespace game {
namespace {

using TargetType = CitizenLedgerInfo::TargetType;

struct CitizensTest : HomeTest {
    // Who works stays in the total but isn't available, and the homeless are part of the total
    // too: two workers without a house are 2, 0, 2.
    static void ExpectCitizens(int total, int available, int homeless) {
        EXPECT_EQ(CitizenManager::GetTotalCitizens(), total);
        EXPECT_EQ(CitizenManager::GetNumCitizensAvailable(), available);
        EXPECT_EQ(CitizenManager::GetNumHomelessCitizens(), homeless);
    }
};

TEST_F(CitizensTest, AHouseBringsACoupleWhoWalkAbout) {
    EntityController& house = Build(TagEnum::house);
    ExpectCitizens(2, 2, 0);
    const auto citizens = house.Get<CitizenHomeHelper>()->GetCitizens();
    EXPECT_EQ(citizens[0]->GetGender(), TagEnum::Female);
    EXPECT_EQ(citizens[1]->GetGender(), TagEnum::Male);
    Pass(1);
    EXPECT_EQ(citizens[0]->Get<CitizenHelper>()->GetState(), "home");
    Build(TagEnum::house, {8, 8});
    bool hasWalked = false;
    // The moment of the first walk isn't fixed, so there are up to 600 steps, and the loop ends
    // once she is more than 2 away from the house.
    for (int i = 0; i < 600 && !hasWalked; ++i) {
        Pass(1);
        hasWalked = (citizens[0]->isobody->position() - house.isobody->position()).Length() > 2;
    }
    EXPECT_TRUE(hasWalked);
}

TEST_F(CitizensTest, WhoIsCalledToWorkLeavesTheHouseByItsWall) {
    EntityController& house = Build(TagEnum::house);
    EntityController& tree = Build(TagEnum::fruit_tree, {5, 5});
    ASSERT_TRUE(CitizenManager::StartCitizenJob(tree, TargetType::gather, 2));
    const auto citizens = house.Get<CitizenHomeHelper>()->GetCitizens();
    for (int step = 0; step < 10; ++step) {
        Pass(0.1);
        for (const auto& citizen : citizens) {
            const engine::Vector3 place = citizen->isobody->position();
            // Assumes that the house stands at the origin. A citizen is either exactly at its
            // middle, that is inside, or beyond 0.7 on one axis: (0.8, 0.1) passes, (0.5, 0.3)
            // would show somebody within the walls.
            const bool isOutside = std::fabs(place.x) > 0.7f || std::fabs(place.y) > 0.7f;
            EXPECT_TRUE(isOutside || place == house.isobody->position()) << place.x << " " << place.y;
        }
    }
}

TEST_F(CitizensTest, TheyAlsoWorkAtWhatHasAppearedAfterThem) {
    const auto citizens = Build(TagEnum::house).Get<CitizenHomeHelper>()->GetCitizens();
    Pass(1);
    Build(TagEnum::fruit_tree, {5, 5}).Get<GatherableHelper>()->StartGather();
    const auto works = [](const auto& citizen) {
        // The type of the citizen depends on the parameter, so the call needs the word template to
        // be parsed as one.
        return citizen->template Get<CitizenHelper>()->GetState() == "in_job";
    };
    for (int second = 0; second < 60 && !std::ranges::all_of(citizens, works); ++second) Pass(1);
    EXPECT_TRUE(std::ranges::all_of(citizens, works));
}

TEST_F(CitizensTest, PeopleWalkAroundBuildings) {
    // This house only supplies a citizen for the selector and stands out of the way; the town hall
    // in the middle is the obstacle.
    EntityController& house = Build(TagEnum::house, {10, 10});
    Build(TagEnum::town_hall);
    const auto citizens = house.Get<CitizenHomeHelper>()->GetCitizens();
    const HomeUnitTargetSelector selector(*citizens[0]);
    const auto path = Util::SmoothWaypoints(selector.Search({-6, 0}, {6, 0}).path);
    // Two points would be the straight line from end to end, right through the town hall.
    ASSERT_GE(path.size(), 3u);
    EXPECT_LE(path.size(), 6u) << "straight where the way is free";
    EXPECT_EQ(path.front(), (engine::Vector3{-6, 0}));
    EXPECT_EQ(path.back(), (engine::Vector3{6, 0}));
    for (size_t i = 1; i < path.size(); ++i)
        for (const float share : {0.25f, 0.5f, 0.75f, 1.0f}) {
            // Both ends of a leg can be free while the leg itself cuts the building, so points
            // along it are tested too: from (-2, 0) to (2, 0) the share 0.5 gives (0, 0), which
            // fails.
            const engine::Vector3 place = engine::Lerp(path[i - 1], path[i], share);
            EXPECT_TRUE(std::fabs(place.x) >= 1 || std::fabs(place.y) >= 1) << place.x << " " << place.y;
        }
    // A goal that can't be reached gives an empty path, not a part of the way.
    EXPECT_TRUE(selector.Search({-6, 0}, {900, 0}).path.empty());
    EXPECT_EQ(Util::SmoothWaypoints(selector.Search({-6, -9}, {6, -9}).path).size(), 2u);
}

TEST_F(CitizensTest, AJobTakesWhomItNeedsOrNobody) {
    Build(TagEnum::house);
    EntityController &tree = Build(TagEnum::fruit_tree, {5, 5}), &other = Build(TagEnum::fruit_tree, {7, 5});
    EXPECT_TRUE(CitizenManager::StartCitizenJob(tree, TargetType::gather, 2));
    EXPECT_FALSE(CitizenManager::StartCitizenJob(tree, TargetType::gather, 2)) << "a second tap";
    EXPECT_FALSE(CitizenManager::StartCitizenJob(other, TargetType::gather, 2)) << "nobody is free";
    ExpectCitizens(2, 0, 0);
    // The ledger books by kind of work and by the id of the entity, so two trees have separate
    // entries.
    EXPECT_EQ(pm.sm.GetCitizenUsed(TargetType::gather, tree.uniqueId()), 2);
    EXPECT_EQ(pm.sm.GetCitizenUsed(TargetType::gather, other.uniqueId()), 0) << "a refused start leaves nothing";
    CitizenManager::StopCitizenJob(tree, TargetType::gather);
    ExpectCitizens(2, 2, 0);
    EXPECT_EQ(pm.sm.GetCitizenUsed(TargetType::gather, tree.uniqueId()), 0);
}

TEST_F(CitizensTest, WhoLosesTheHomeAtWorkFinishesFirst) {
    EntityController& house = Build(TagEnum::house);
    EntityController& tree = Build(TagEnum::fruit_tree, {5, 5});
    ASSERT_TRUE(CitizenManager::StartCitizenJob(tree, TargetType::gather, 2));
    Main::RemoveFromSimulation(&house);
    // Losing the house doesn't take workers from their job: both remain in the total, now as
    // homeless.
    ExpectCitizens(2, 0, 2);
    EXPECT_EQ(CitizenManager::GetNumHousedCitizens(), 0);
    // A new house takes them in before it brings others.
    EntityController& next = Build(TagEnum::house, {8, 8});
    // The new house has room for two and the homeless fill it, so the total stays 2 instead of
    // rising to 4.
    ExpectCitizens(2, 0, 0);
    // The house has to go before the job ends. Then both are homeless when their work is over, and
    // whoever has neither home nor work leaves.
    Main::RemoveFromSimulation(&next);
    CitizenManager::StopCitizenJob(tree, TargetType::gather);
    ExpectCitizens(0, 0, 0);
}

TEST_F(CitizensTest, ANeighbourLeavesInPlaceOfWhoWorks) {
    EntityController& house = Build(TagEnum::house);
    EntityController& tree = Build(TagEnum::fruit_tree, {5, 5});
    ASSERT_TRUE(CitizenManager::StartCitizenJob(tree, TargetType::gather, 2));
    EntityController& neighbours = Build(TagEnum::house, {8, 8});
    // Four people are left with room for two. The idle neighbours go and the workers move into
    // their house, so the total is 2 and nobody is available.
    Main::RemoveFromSimulation(&house);
    ExpectCitizens(2, 0, 0);
    EXPECT_EQ(neighbours.Get<CitizenHomeHelper>()->NumCitizens(), 2);
    CitizenManager::StopCitizenJob(tree, TargetType::gather);
    ExpectCitizens(2, 2, 0);
}

TEST_F(CitizensTest, SomeOfSeveralJobsAtOnePlaceEnd) {
    // Three houses bring six people. The jobs of 3 and 2 leave one free, so a third job for 2 is
    // refused.
    for (float x : {0.0f, 4.0f, 8.0f}) Build(TagEnum::house, {x, 0});
    EntityController& port = Build(TagEnum::fruit_tree, {5, 8});
    EXPECT_TRUE(CitizenManager::StartCitizenMultiJob(port, 3, TargetType::exped, 7));
    EXPECT_TRUE(CitizenManager::StartCitizenMultiJob(port, 2, TargetType::exped, 8));
    EXPECT_FALSE(CitizenManager::StartCitizenMultiJob(port, 2, TargetType::exped, 9));
    const auto first = CitizenManager::GetCitizensOnJob(port);
    CitizenManager::StopCitizenMultiJob(port, 2, TargetType::exped, 8);
    // Workers are listed in the order in which their jobs began, so the three of job 7 are left
    // when job 8 ends.
    EXPECT_EQ(CitizenManager::GetCitizensOnJob(port), CitizenManager::Citizens(first.begin(), first.begin() + 3));
    // Asks for five back although job 7 has only three; the surplus is ignored.
    CitizenManager::StopCitizenMultiJob(port, 5, TargetType::exped, 7);
    ExpectCitizens(6, 6, 0);
    EXPECT_TRUE(CitizenManager::GetCitizenConsumerJobs().empty());
}

}  // namespace
}  // namespace game
