/*
 * Checks how farms fill and are harvested, how trees are gathered and grow again, and how storages
 * limit and show what they hold. Time moves in two ways: Clock::Advance only sets the clock
 * forward, which is enough for the farms, as they work out their amount from the time gone by,
 * while Pass also lets the simulation take its steps, which the trees need. Food compares what
 * reached the storages.
 */
#include "config/settings/CitySettings.h"
#include "core/io/JsonValue.h"
#include "ui/overlays/ActionIconData.h"
#include "world/HomeFixture.h"
#include "world/production/GatherableHelper.h"
#include "world/production/HarvestHelper.h"
#include "world/production/ResourceContainerHelper.h"

namespace game {
namespace {

struct ProductionTest : HomeTest {
    EntityController& BuildFarm() {
        EntityController& farm = Build(TagEnum::food_mine, {-6, 0});
        // The food mine makes its food by this rate per hour, so 3600 is one each second; up to
        // the 300 it can hold, the amount that waits equals the seconds gone by.
        farm.GetMaxStats().Set(TagEnum::GOLD_RATE, 3600);
        farm.GetMaxStats().Set(TagEnum::FOOD, 300);
        return farm;
    }
    static int Waiting(const EntityController& farm) { return farm.Get<HarvestHelper>()->GetHarvestAmount(); }
};

TEST_F(ProductionTest, AFarmFillsUpAndKeepsWhatFindsNoRoom) {
    EntityController &storage = BuildStorage(1000, 880), &farm = BuildFarm();
    engine::Clock::Advance(50);
    EXPECT_EQ(Waiting(farm), 50);
    engine::Clock::Advance(86400);
    EXPECT_EQ(Waiting(farm), 300) << "a day away brings what it can hold";
    // The storage has room for 1000 - 880 = 120, so 300 - 120 = 180 stay in the farm.
    farm.DoHarvest({.single = true, .showParticles = false});
    EXPECT_EQ(Food(), 1000);
    EXPECT_EQ(Waiting(farm), 180);
    EXPECT_FALSE(farm.CanHarvest()) << "the storage is full";
    farm.DoHarvest({.single = true, .showParticles = false});
    EXPECT_EQ(Waiting(farm) + Food(), 1180) << "nothing is lost";
    storage.SetResource(TagEnum::FOOD, 0);
    // The save has to carry the amount itself, since no time passes between Reset and LoadObject
    // in which the farm could make it again.
    const JsonValue save = farm.Get<HarvestHelper>()->GetSaveObject();
    farm.Get<HarvestHelper>()->Reset();
    EXPECT_EQ(Waiting(farm), 0);
    farm.Get<HarvestHelper>()->LoadObject(save);
    EXPECT_EQ(Waiting(farm), 180);
    StandingBuilding::upgrading = true;
    EXPECT_EQ(Waiting(farm), 0) << "while it is upgraded";
}

TEST_F(ProductionTest, AnAttackerTakesFromWhatWasThereWhenTheBattleBegan) {
    EntityController &storage = BuildStorage(1000, 800), &farm = BuildFarm();
    engine::Clock::Advance(200);
    // The farm has made 200 by now, and this moment is what its contents in battle are measured
    // by.
    Main::Context().originalBattleStartTime = Main::getTime();
    Main::SetCurrentPlayState(GamePlayState::Replay);
    farm.InitLootableGeneratorFood(100);
    storage.InitLootableContainerFood(160);
    engine::Clock::Advance(60);  // the farm makes nothing meanwhile
    // Each loses 30 + 10 = 40, both from the share open to looting and from its contents: the farm
    // goes from 100 to 60 and from 200 to 160, the storage from 160 to 120 and from 800 to 760.
    // The initial shares stay as they were set.
    for (EntityController* looted : {&farm, &storage}) {
        looted->StealResource(TagEnum::FOOD, 30, nullptr);
        looted->StealResource(TagEnum::FOOD, 10, nullptr);
        EXPECT_EQ(looted->GetAvailableBattleResources(TagEnum::GOLD), 0);
    }
    EXPECT_EQ(farm.GetInitialBattleResourcesAvailable(TagEnum::FOOD), 100);
    EXPECT_EQ(farm.GetAvailableBattleResources(TagEnum::FOOD), 60);
    EXPECT_EQ(Waiting(farm), 160);
    EXPECT_EQ(storage.GetInitialBattleResourcesAvailable(TagEnum::FOOD), 160);
    EXPECT_EQ(storage.GetAvailableBattleResources(TagEnum::FOOD), 120);
    EXPECT_EQ(storage.GetFoodAvailable(), 760);
}

TEST_F(ProductionTest, AFarmRemindsOfTheMomentWhenItIsFull) {
    EntityController& farm = BuildFarm();
    const auto reminders = [&farm] { return farm.Get<HarvestHelper>()->onRetrieveNotif(); };
    engine::Clock::Advance(100);
    ASSERT_EQ(reminders().size(), 1u);
    // 300 fit in and 100 are made, so at one each second 200 seconds are left.
    EXPECT_DOUBLE_EQ(reminders()[0].delay, 200);
    EXPECT_EQ(reminders()[0].category, LocalNotif::Category::ResourceCollection);
    EXPECT_EQ(reminders()[0].resource, "food_mine");
    engine::Clock::Advance(201);
    EXPECT_TRUE(reminders().empty()) << "it is full already";
    // Without a rate there is no moment at which the farm is full, so there is nothing to divide
    // by and no reminder.
    farm.GetMaxStats().Set(TagEnum::GOLD_RATE, 0);
    EXPECT_TRUE(reminders().empty()) << "it never will be";
}

TEST_F(ProductionTest, OneTouchCollectsAllFarmsOnce) {
    BuildStorage(10000);
    GlobalVars::EnableOneTouchCollect = true;
    EntityController* farms[] = {&BuildFarm(), &BuildFarm(), &BuildFarm()};
    engine::Clock::Advance(100);
    // Without the single option a harvest of one farm takes in all three, 100 from each.
    farms[1]->DoHarvest({});
    EXPECT_EQ(Food(), 300);
    engine::Clock::Advance(10);
    farms[0]->DoHarvest({});
    EXPECT_EQ(Food(), 300) << "the first collection still shows";
    // The running collection ends within these three ticks. Until then a harvest is ignored and
    // its 3 * 10 food keep waiting, which brings the total to 330 afterwards.
    for (int i = 0; i < 3; ++i) Main::Context().atHomeActionScheduler->Tick();
    farms[0]->DoHarvest({});
    EXPECT_EQ(Food(), 330);
}

TEST_F(ProductionTest, ATreeIsGatheredGrowsAgainAndIsReady) {
    BuildStorage(1000);
    Build(TagEnum::house);
    EntityController& entity = Build(TagEnum::fruit_tree, {3, 3});
    auto& tree = *entity.Get<GatherableHelper>();
    Pass(0.2);
    tree.StartGather();
    EXPECT_EQ(tree.GetJobTimeTotal(0), tree.GetGatherTime()) << "also before the next step";
    // A second start must neither begin the work anew nor call more citizens.
    tree.StartGather();
    Pass(15);
    EXPECT_EQ(Food(), 0);
    EXPECT_EQ(CitizenManager::GetNumCitizensAvailable(), 0);
    // With 15 seconds nothing had arrived and with 21 it has, so the gathering ends between the
    // two.
    Pass(6);
    EXPECT_EQ(Food(), 30);
    EXPECT_EQ(CitizenManager::GetNumCitizensAvailable(), 2);
    EXPECT_FALSE(tree.IsGathering());
    EXPECT_TRUE(tree.CanShowProgress());
    tree.FinishGather(false);
    EXPECT_EQ(Food(), 30) << "only once";
    // Long enough for the tree to grow again, after which it offers its one icon for gathering.
    Pass(121);
    std::vector<ActionIconData> icons;
    tree.FillActionIconDataList(icons);
    ASSERT_EQ(icons.size(), 1u);
    EXPECT_EQ(icons[0].id.Text(), "action_gather");
}

TEST_F(ProductionTest, AGatheringThatEndedWhileAwayIsEndedOnce) {
    BuildStorage(1000);
    Build(TagEnum::house);
    EntityController& entity = Build(TagEnum::fruit_tree, {3, 3});
    auto& tree = *entity.Get<GatherableHelper>();
    Pass(0.2);
    tree.StartGather();
    const JsonValue save = tree.GetSaveObject();
    // Stands for leaving the game: Reset clears the tree alone, so its citizens are freed by a
    // separate call.
    tree.Reset();
    CitizenManager::StopCitizenJob(entity, CitizenLedgerInfo::TargetType::gather);
    engine::Clock::Advance(86400);
    tree.LoadObject(save);
    tree.OnAddedToSimulation();
    entity.OnNewWorldWakeup();
    Pass(0.5);
    // A day covers the gathering and the growth after it, yet only the one gathering that was
    // under way pays its 30.
    EXPECT_EQ(Food(), 30);
    EXPECT_FALSE(tree.CanShowProgress()) << "it has grown again meanwhile";
    EXPECT_EQ(CitizenManager::GetNumCitizensAvailable(), 2);
    // A state that nobody knows, as of a later version.
    tree.LoadObject(JsonValue::MakeMap({{"nextState", "state_dreaming"}, {"m_startTime", "1"}}));
    Pass(0.5);
    EXPECT_FALSE(tree.IsGathering());
}

TEST_F(ProductionTest, BonusesAddUpBeforeTheyCount) {
    BuildStorage(1000);
    Build(TagEnum::house);
    EntityController& farm = BuildFarm();
    auto& tree = *Build(TagEnum::fruit_tree, {3, 3}).Get<GatherableHelper>();
    for (const auto& [stat, percent] : {std::pair(TagEnum::HARVEST_FOOD_BONUS, 30),
                                        {TagEnum::food_production_increase, 20},
                                        {TagEnum::HARVEST_GOLD_BONUS, 500},
                                        {TagEnum::food_storage_increase, 10},
                                        {TagEnum::HUNTING_AND_GATHERING_BONUS, 15},
                                        {TagEnum::TECH_FRUIT_TREE_BONUS, 15},
                                        {TagEnum::TECH_GOLD_MINE_BONUS, 500},
                                        {TagEnum::TECH_GATHERING_TIME_BONUS, 150}})
        pm.AddNonPersistent(stat, percent);
    engine::Clock::Advance(100);
    // The two food bonuses are summed, 30 + 20 = 50 percent, so 100 become 150; applied one after
    // the other they would give 156. The gold bonus has no part in it.
    EXPECT_EQ(Waiting(farm), 150);
    engine::Clock::Advance(1000);
    // The storage bonus of 10 percent lifts the limit of the farm from 300 to 330.
    EXPECT_EQ(Waiting(farm), 330);
    // A bonus of 150 percent would push the time below zero, so it is held at 1.
    EXPECT_EQ(tree.GetGatherTime(), 1) << "never less";
    tree.StartGather();
    Pass(1.5);
    // The usual 30 and 15 + 15 percent more make 39; the harvest bonuses of the farm don't apply
    // to the tree.
    EXPECT_EQ(Food(), 39);
}

TEST_F(ProductionTest, AGatheringThatIsBrokenOffFreesItsCitizensAndGivesNothing) {
    BuildStorage(1000);
    Build(TagEnum::house);
    auto& tree = *Build(TagEnum::fruit_tree, {3, 3}).Get<GatherableHelper>();
    tree.StartGather();
    tree.ForceToBeReady();  // before the next step
    EXPECT_EQ(CitizenManager::GetNumCitizensAvailable(), 2);
    tree.StartGather();
    Pass(5);
    tree.CancelGather();
    tree.DoFreeBuyThrough(false);  // a popup that is answered too late
    // Longer than a whole gathering, so one that had survived the cancelling would show up as
    // food.
    Pass(30);
    EXPECT_EQ(CitizenManager::GetNumCitizensAvailable(), 2);
    EXPECT_EQ(Food(), 0);
}

TEST_F(ProductionTest, TheCheapestJobsEndToFreeCitizens) {
    BuildStorage(1000);
    for (const float x : {0.0f, 4.0f}) Build(TagEnum::house, {x, 0});
    pm.SimAdd(TagEnum::GEMS, 10);
    EntityController &first = Build(TagEnum::fruit_tree, {3, 3}), &second = Build(TagEnum::fruit_tree, {5, 3});
    for (EntityController* tree : {&first, &second}) tree->Get<GatherableHelper>()->StartGather();
    // Moves the start an hour ahead, so that this job has far more time left and costs more to end
    // than the first.
    second.Get<GatherableHelper>()->LoadObject(JsonValue::MakeMap(
        {{"nextState", GatherableHelper::STATE_GATHERING}, {"m_startTime", Main::getTime() + 3600}}));
    Pass(0.2);
    const int cheap = first.GetJobBuyThroughCost(), dear = second.GetJobBuyThroughCost();
    ASSERT_LT(cheap, dear);
    // Two people work at each tree. Two are free once the cheaper job ends, three take both jobs,
    // and five are more than the four who live here.
    EXPECT_EQ(CitizenManager::GetCostToFreeUpWorkers(2), cheap);
    EXPECT_EQ(CitizenManager::GetCostToFreeUpWorkers(3), cheap + dear);
    EXPECT_FALSE(CitizenManager::CanFreeUpWorkers(5));
    // Asks for one but gets two, as a job ends as a whole. Only the cheap one is paid for, and as
    // it is finished, not cancelled, its 30 food arrive.
    CitizenManager::FreeUpWorkers(1);
    EXPECT_EQ(CitizenManager::GetNumCitizensAvailable(), 2);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::GEMS), 10 - cheap);
    EXPECT_EQ(Food(), 30);
}

TEST_F(ProductionTest, AStorageShowsHowFullItIs) {
    EntityController& storage = BuildStorage(1000);
    // The steps lie at 10, 40 and 80 percent of 1000. Exactly 100 still shows nothing, while 400
    // and 800 already belong to the higher step.
    for (const auto& [contents, state] :
         {std::pair(100, ""), {101, "level_1_low"}, {400, "level_1_half"}, {800, "level_1_full"}}) {
        storage.SetResource(TagEnum::FOOD, contents);
        EXPECT_EQ(storage.Get<ResourceContainerHelper>()->GetFillState(), state) << contents;
    }
    // With no capacity there is no share to work out, and the state is empty.
    storage.GetMaxStats().Set(TagEnum::FOOD, 0);
    EXPECT_EQ(storage.Get<ResourceContainerHelper>()->GetFillState(), "");
}

}  // namespace
}  // namespace game
