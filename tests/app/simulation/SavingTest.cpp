/*
 * Checks when changes are saved and how entities enter and leave the simulation around that.
 * Main::ShouldPersist decides by play state; at home a change is marked until the end of the
 * frame, and in an attack it waits in updateEntityQueue. Adding and removing are queued too and
 * take effect in Main's FixedUpdate, after which a removed entity is back in its pool and must no
 * longer be found or written. The last part covers roads, which from the second age on are kept by
 * a single helper entity.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <cerrno>

#include "app/MainFixture.h"
#include "app/saving/MainSaving.h"
#include "app/saving/MarkedRecords.h"
#include "app/simulation/MainSimulation.h"
#include "battle/session/BattleConfig.h"
#include "config/settings/GlobalVars.h"
#include "core/ApplicationHooks.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/roads/RoadMgr.h"

namespace game {
namespace {

class SavingTest : public MainTest {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        StartAlone();
        Main::Context().isPlayerLoaded = true;
    }
    static void Attack(GamePlayState state, bool realPerson) {
        auto config = std::make_shared<BattleConfig>();
        config->isAttackingRealPerson = realPerson;
        Main::SetBattleConfig(std::move(config));
        Main::SetCurrentPlayState(state);
    }
    static EntityController& Make(TagEnum kind) { return *EntityFactory::CreateEntityByConfig(kind, *Main::pm()); }
};

TEST_F(SavingTest, WhereThePlayerIsDecidesWhatMayBeSaved) {
    const struct {
        GamePlayState state;
        // The column entities is the expected answer of ShouldPersist() and model that of
        // ShouldPersist(true). A real opponent alone isn't enough: a friendly battle saves
        // neither, while an attack on a computer's city saves just the model.
        bool realPerson, entities, model;
    } cases[] = {
        {GamePlayState::Home, false, true, true},
        {GamePlayState::Home_Defense, false, true, true},
        {GamePlayState::Visit, false, false, false},
        {GamePlayState::Replay, false, false, false},
        {GamePlayState::Attack_Friendly_Battle, true, false, false},
        {GamePlayState::Attack_Single_Player, false, false, true},
        {GamePlayState::Attack_Multi_Player, true, true, true},
    };
    for (const auto& c : cases) {
        Attack(c.state, c.realPerson);
        EXPECT_EQ(Main::ShouldPersist(), c.entities) << ToText(c.state);
        EXPECT_EQ(Main::ShouldPersist(true), c.model) << ToText(c.state);
    }
    // The last case left an attack behind, so the state goes back to Home, where both would be
    // allowed; the switch must win over that.
    Main::DisablePersistence();
    Main::SetCurrentPlayState(GamePlayState::Home);
    EXPECT_FALSE(Main::ShouldPersist());
}

TEST_F(SavingTest, ChangesInAnAttackWaitOnceForEachEntity) {
    EntityController& house = Make(TagEnum::house);
    const auto& queue = Main::Context().updateEntityQueue;
    Main::UpdateEntity(house);
    EXPECT_TRUE(queue.empty()) << "at home it goes at once";
    Attack(GamePlayState::Attack_Multi_Player, true);
    Main::UpdateEntity(house);
    Main::UpdateEntity(house);
    EXPECT_EQ(queue.size(), 1u);
    // Sending takes the entity out of the queue, so it isn't written a second time later.
    Main::SendQueuedUpdate(house);
    EXPECT_TRUE(queue.empty());
}

TEST_F(SavingTest, AFullDiskCostsNoBattle) {
    Attack(GamePlayState::Attack_Multi_Player, true);
    // The same failure is reported twice. During the attack it is passed over, and back at home it
    // raises the error.
    Application().OnWriteTextFileFailed(ENOSPC);
    EXPECT_FALSE(GlobalVars::inPersistenceError);
    Main::SetCurrentPlayState(GamePlayState::Home);
    Application().OnWriteTextFileFailed(ENOSPC);
    EXPECT_TRUE(GlobalVars::inPersistenceError) << "the player reads of it, and starts again";
}

TEST_F(SavingTest, ChangesAtHomeWaitOnceForTheEndOfTheFrame) {
    const auto& marked = MarkedRecords::Entities();
    EntityController& house = Make(TagEnum::house);
    Main::InsertEntity(house);
    // Two updates after the insert share its one mark, which must stay isNew, or an entity never
    // written before would be treated as a known one. Their callbacks are collected; the insert
    // brought none, hence two.
    for (int i = 0; i < 2; ++i) Main::UpdateEntity(house, [] {});
    ASSERT_EQ(marked.size(), 1u);
    EXPECT_TRUE(marked[0].isNew);
    EXPECT_EQ(marked[0].onSaved.size(), 2u) << "both callers wait for the end";
    // This house was never marked, so dismissing it must leave the other's mark alone.
    EntityFactory::DismissObject(Make(TagEnum::house));
    EXPECT_EQ(marked.size(), 1u);
    EntityFactory::DismissObject(house);
    EXPECT_TRUE(marked.empty()) << "in its pool it couldn't be written any more";
}

TEST_F(SavingTest, AnEntityLivesInTheSimulationUntilAStepAfterItsEnd) {
    MainContext& main = Main::Context();
    const auto countHouses = [&] {  // animals come and go
        return std::ranges::count_if(main.entitiesInSimulation,
                                     [](const auto& entity) { return entity && entity->entityId == TagEnum::house; });
    };
    const auto before = countHouses();
    EntityController& house = Make(TagEnum::house);
    house.SetUniqueId(4711);
    const engine::Ref<EntityController> ref = &house;
    // Added twice before the step, and once more when it is already inside; all three must end in
    // one entry.
    Main::AddToSimulation(&house);
    Main::AddToSimulation(&house);
    EXPECT_TRUE(Main::IsInAddToSimulationQueue(TagEnum::building));
    EXPECT_EQ(countHouses(), before);
    Main::GetInstance()->FixedUpdate();
    EXPECT_EQ(Main::GetObjectByUniqueId(4711), &house);
    EXPECT_TRUE(house.InSimulation);
    Main::AddToSimulation(&house);
    Main::GetInstance()->FixedUpdate();
    EXPECT_EQ(countHouses(), before + 1) << "else it would tick twice";
    PlayerModel& owner = *house.pm;
    // Adding the difference sets the counter to exactly 4711, whatever it was, so the next id
    // collides with the house's.
    owner.SimAdd(TagEnum::unique_id_counter, 4711 - owner.GetTotalStat(TagEnum::unique_id_counter));
    EXPECT_EQ(owner.GetNewUniqueId(), 4712) << "an id that is taken is passed over";

    Main::RemoveFromSimulation(&house);
    Main::RemoveFromSimulation(&house);
    // The second removal adds no entry, and until the step runs the house is only waiting to go.
    EXPECT_EQ(main.entitiesToRemove.size(), 1u);
    Main::GetInstance()->FixedUpdate();
    EXPECT_FALSE(ref);
    EXPECT_EQ(Main::GetObjectByUniqueId(4711), nullptr) << "nobody may find it in its pool";
    EXPECT_EQ(countHouses(), before);
}

TEST_F(SavingTest, FromTheSecondAgeOnOneEntityKeepsAllRoads) {
    // The manager's state is static, so it is cleared here and again at the end, lest a helper
    // reach another test.
    RoadMgr::Reset();
    std::deque<engine::Ref<EntityController>> queue, postQueue;
    for (int i = 0; i < 3; ++i) {
        EntityController& road = Make(TagEnum::road);
        road.SetUniqueId(500 + i);
        road.ForcePosition({static_cast<float>(i), 12});
        road.SyncLayouts();
        queue.emplace_back(&road);
    }
    postQueue = queue;
    // Emptied so that afterwards it holds just the roads that CreateRoads hands over.
    Main::Context().entitiesToAddQueue.clear();
    RoadMgr::CreateRoads(queue, postQueue);
    EXPECT_EQ(queue.size(), 3u) << "in the first age each keeps itself";
    EXPECT_FALSE(RoadMgr::HasHelper());

    // The age is read from this attribute, kept as text. The same queue now shrinks to the helper,
    // while the three roads move to entitiesToAddQueue.
    Main::pm()->attribs.Set(PlayerModel::ATTRIB_AGE, "2");
    RoadMgr::CreateRoads(queue, postQueue);
    ASSERT_TRUE(RoadMgr::HasHelper());
    ASSERT_EQ(queue.size(), 1u);
    EXPECT_EQ(queue[0], RoadMgr::GetHelperEntity());
    const auto& made = Main::Context().entitiesToAddQueue;
    ASSERT_EQ(made.size(), 3u);
    // Ids were given as 500 + i and places as (i, 12), so the second road must come out as 501 at
    // (1, 12): order, id and position all survive.
    EXPECT_EQ(made[1]->uniqueId(), 501);
    EXPECT_EQ(made[1]->isobody->position(), engine::Vector3(1, 12));
    RoadMgr::Reset();
}

}  // namespace
}  // namespace game
