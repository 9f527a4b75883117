/*
 * Drives buildings through whole upgrades: paying, waiting, cancelling, saving and loading, and
 * what each level gives. A test builds an entity of a small made-up kind, starts a job and moves
 * the clock on by hand, then compares the level and the player's totals. Entities act only when
 * ticked, so the clock alone changes nothing. All buildings of a test share one player, whose 1000
 * rubies are the balance that the expected numbers start from.
 */
#include <gmock/gmock.h>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "ui/overlays/ActionIconData.h"
#include "world/EntityFixture.h"
#include "world/entity/StatsHelper2.h"
#include "world/upgrades/ExpandSelectionHelper.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::Pair;

// Rubies are a plain stat: they need no storage.
constexpr const char* UPGRADED_KINDS = R"(<entities>
    <entity id="fort" displayNameID="1"><components>
        <component type="Tag"><tags><tag value="fort"/></tags></component>
        <component type="EntityController"><upgradeHelper>
            <upgrade level="0"><nonPersistentItemDeltas><delta name="RANGE" amount="1"/></nonPersistentItemDeltas></upgrade>
            <upgrade level="1" time="1" numCitizens="1">
                <persistentCostDeltas><delta name="RUBIES" amount="100"/><delta name="COLLECTIBLES" amount="7"/></persistentCostDeltas>
                <nonPersistentPlayerDeltas><delta name="XP" amount="50"/><delta name="MAX_house" amount="2"/></nonPersistentPlayerDeltas>
                <nonPersistentItemDeltas><delta name="RANGE" amount="2"/><delta name="UNLOCK_SOLDIER" amount="1"/></nonPersistentItemDeltas>
            </upgrade>
            <upgrade level="2" time="2">
                <persistentCostDeltas><delta name="RUBIES" amount="201"/></persistentCostDeltas>
                <persistentPlayerDeltas><delta name="TENDS" amount="3"/></persistentPlayerDeltas>
                <nonPersistentPlayerDeltas><delta name="XP" amount="70"/><delta name="MAX_LEVEL_BARRACKS" amount="1"/></nonPersistentPlayerDeltas>
                <nonPersistentItemDeltas><delta name="RANGE" amount="4"/></nonPersistentItemDeltas>
            </upgrade>
        </upgradeHelper></component>
    </components></entity>
    <entity id="town_hall" displayNameID="2"><components>
        <component type="Tag"><tags><tag value="town_hall"/></tags></component>
        <component type="EntityController"><upgradeHelper>
            <upgrade level="0"/><upgrade level="1"/><upgrade level="2" time="1"/><upgrade level="3" time="1"/>
        </upgradeHelper></component>
    </components></entity>
    <entity id="road" displayNameID="4"><components>
        <component type="Tag"><tags><tag value="road"/></tags></component>
        <component type="EntityController"><upgradeHelper><upgrade level="0"/><upgrade level="1"/></upgradeHelper></component>
    </components></entity>
    <entity id="wall" displayNameID="3"><components>
        <component type="IsoBody" x="1" y="1" z="1"/>
        <component type="Tag"><tags><tag value="wall"/><tag value="can_be_expanded"/><tag value="path_blocker"/></tags></component>
        <component type="EntityController"><expandSelectionHelper/><upgradeHelper>
            <upgrade level="0"/>
            <upgrade level="1"><persistentCostDeltas><delta name="RUBIES" amount="5"/></persistentCostDeltas></upgrade>
            <upgrade level="2"><persistentCostDeltas><delta name="RUBIES" amount="10"/></persistentCostDeltas></upgrade>
            <upgrade level="3"><persistentCostDeltas><delta name="RUBIES" amount="20"/></persistentCostDeltas></upgrade>
        </upgradeHelper></component>
    </components></entity>
</entities>)";

// Gives each test a player with 1000 rubies as the main context's player, and undoes changes to
// the context and to GlobalVars at the end, so tests may set globals freely.
struct UpgradeTest : EntityFixture {
    UpgradeTest() : EntityFixture(UPGRADED_KINDS) {
        engine::Clock::Advance(1000);
        Main::Context().pm = home;
        pm.SimAdd(TagEnum::RUBIES, 1000);
    }
    ~UpgradeTest() override {
        Main::ResetContext();
        GlobalVars::Reset();
    }
    // Takes an entity through the steps of a newly placed building, in an order that matters: the
    // kind is set before the level, and the level before OnPreAddedToSimulation, which hands the
    // level's stats to the player. Position and construction apply only to entities with an
    // isobody. The returned entity is idle at the given level.
    EntityController& Build(TagEnum kind, int level, engine::Vector3 position = {}) {
        auto* object = engine::SceneObject::CreateInactive("entity");
        auto* entity = object->AddComponent<EntityController>();
        object->AddComponent<IsoBody>();
        EXPECT_TRUE(entity->InitOnceOnCreateNew(kind));
        entity->pm = &pm;
        entity->Reset();
        entity->SetLevel(level);
        entity->FinalFactoryCall();
        if (entity->isobody) {
            entity->ForcePosition(position);
            World::StartObjectBuilding(*entity);
            World::CompleteObjectBuilding(*entity);
        }
        entity->OnPreAddedToSimulation();
        entity->OnAddedToSimulation();
        entity->SimTick(true);
        return *entity;
    }
    static void Wait(EntityController& entity, double seconds) {
        engine::Clock::Advance(seconds);
        // The clock jumps once and then stands still for both ticks, so a change of state begun in
        // the first can take hold in the second.
        for (int i = 0; i < 2; ++i) entity.SimTick(true);
    }
    int Total(TagEnum stat) const { return pm.GetTotalStat(stat); }

    std::shared_ptr<PlayerModel> home = PlayerModel::CreateForLocalPlayer();
    // Must stay below home, since members are set in the order of their declaration and this one
    // dereferences it.
    PlayerModel& pm = *home;
};

TEST_F(UpgradeTest, AJobIsPaidAtOnceAndGivesItsLevelInTime) {
    EntityController& fort = Build(TagEnum::fort, 1);
    // Read after Build, so that the XP of the levels already reached doesn't count.
    const int xp = Total(TagEnum::XP);
    fort.StartUpgrade(false);
    fort.StartUpgrade(false);  // a second tap
    // Paid once: 1000 - 201 = 799, where a second payment would leave 598.
    EXPECT_EQ(Total(TagEnum::RUBIES), 799);
    EXPECT_TRUE(fort.IsUpgrading());
    // The config gives times in minutes, so time="2" runs 120 seconds: after 118 nothing has
    // changed, and 2 more end it.
    Wait(fort, 118);
    EXPECT_EQ(fort.GetLevel(), 1);
    Wait(fort, 2);
    EXPECT_EQ(fort.GetLevel(), 2);
    EXPECT_FALSE(fort.IsUpgrading());
    // Item deltas of all levels add up, 1 + 2 + 4, whereas the job itself brings only the 70 XP of
    // the level it reached.
    EXPECT_EQ(fort.GetStats().Get(TagEnum::RANGE), 7);
    EXPECT_EQ(Total(TagEnum::XP), xp + 70);
    EXPECT_EQ(Total(TagEnum::TENDS), 3);
    // An answer about the job that comes too late, and a level that doesn't exist.
    EXPECT_FALSE(fort.Get<UpgradeHelper>()->TrySetUpgradeStartTime(0, 0));
    fort.InstantUpgrade();
    EXPECT_EQ(fort.GetLevel(), 2);
}

// In a guided sequence the market doesn't insist on free citizens.
TEST_F(UpgradeTest, OnlyWhatWasJustPlacedIsBuiltWithoutCitizens) {
    // Level 1 asks for one citizen and the player has none, so the plain start is refused before
    // anything is paid. A placement skips that check but still costs its 100 rubies and takes its
    // minute.
    EntityController& fort = Build(TagEnum::fort, 0);
    fort.StartUpgrade(false);
    EXPECT_FALSE(fort.IsUpgrading());
    EXPECT_EQ(Total(TagEnum::RUBIES), 1000);
    fort.Get<UpgradeHelper>()->StartUpgrade({.isPlacement = true});
    EXPECT_EQ(Total(TagEnum::RUBIES), 900);
    Wait(fort, 61);
    EXPECT_EQ(fort.GetLevel(), 1);
}

TEST_F(UpgradeTest, OnlyARunningJobRemindsOfItsEnd) {
    EntityController& fort = Build(TagEnum::fort, 1);
    const auto reminders = [&fort] { return fort.Get<UpgradeHelper>()->onRetrieveNotif(); };
    EXPECT_TRUE(reminders().empty());
    fort.StartUpgrade(false);
    Wait(fort, 20);
    // Stops the test here if the list is empty, as the next lines index into it. The delay is what
    // remains of the job: 120 - 20 = 100 seconds.
    ASSERT_EQ(reminders().size(), 1u);
    EXPECT_DOUBLE_EQ(reminders()[0].delay, 100);
    EXPECT_EQ(reminders()[0].resource, "fort");
    fort.CancelUpgrade();
    EXPECT_TRUE(reminders().empty());
}

TEST_F(UpgradeTest, ARoadOfALevelThatIsNoMoreShowsTheHighest) {
    // Roads know levels 0 and 1 only, so 7 is brought down to 1, while a valid level, 0 included,
    // stays as it is.
    EXPECT_EQ(Build(TagEnum::road, 7).GetLevel(), 1);
    EXPECT_EQ(Build(TagEnum::road, 1).GetLevel(), 1);
    EXPECT_EQ(Build(TagEnum::road, 0).GetLevel(), 0);
}

TEST_F(UpgradeTest, CancellingGivesBackWhatWasPaid) {
    struct Case {
        double after;
        int refund;
    };
    // Within 10 seconds the whole price comes back, later half of it, rounded down: 201 / 2 = 100.
    // The fixture's destructor restores the setting.
    GlobalVars::FREE_CANCEL_BUFFER = 10;
    for (const auto& [after, refund] : {Case{5, 201}, Case{15, 100}}) {
        EntityController& fort = Build(TagEnum::fort, 1);
        const int before = Total(TagEnum::RUBIES);
        fort.StartUpgrade(false);
        Wait(fort, after);
        fort.CancelUpgrade();
        // A second cancel finds no job and must not refund again.
        fort.CancelUpgrade();
        EXPECT_EQ(Total(TagEnum::RUBIES), before - 201 + refund) << after;
        EXPECT_EQ(fort.GetLevel(), 1);
        // Far longer than the job would have taken, so a timer left running would show as a new
        // level.
        Wait(fort, 1000);
        EXPECT_EQ(fort.GetLevel(), 1) << "the job is gone";
    }
}

TEST_F(UpgradeTest, ASavedJobGoesOn) {
    EntityController& fort = Build(TagEnum::fort, 1);
    fort.StartUpgrade(false);
    Wait(fort, 20);
    // Taken 20 seconds into a job of 120, so whoever loads it has 100 seconds left and half the
    // price as refund.
    const JsonValue save = fort.GetUpgradeHelperData();
    EXPECT_EQ(save["nextState"], JsonValue("state_upgrading"));

    EntityController& loaded = Build(TagEnum::fort, 1);
    loaded.SetUpgradeHelperData(save);
    EXPECT_NEAR(loaded.GetJobTimeLeft(), 100, 0.01);
    EXPECT_EQ(loaded.GetRefund(), std::pair(TagEnum::RUBIES, 100));
    // Saving what was loaded gives the same data, so repeated saving and loading doesn't shift the
    // job.
    EXPECT_EQ(loaded.GetUpgradeHelperData(), save);
    Wait(loaded, 1000);
    EXPECT_EQ(loaded.GetLevel(), 2) << "while the game was closed";

    // Damaged: the timer begins anew, instead of giving the level away.
    JsonValue damaged = save;
    // An unreadable start time keeps the job but restarts its full 120 seconds. If the state's
    // name is unknown as well, there is no job at all.
    damaged.Set("m_startTime", "?");
    EntityController& other = Build(TagEnum::fort, 1);
    other.SetUpgradeHelperData(damaged);
    EXPECT_NEAR(other.GetJobTimeLeft(), 120, 0.01);
    damaged.Set("nextState", "state_dancing");
    EntityController& idle = Build(TagEnum::fort, 1);
    idle.SetUpgradeHelperData(damaged);
    EXPECT_FALSE(idle.IsUpgrading());
}

TEST_F(UpgradeTest, WhatTheLevelsGiveIsGivenOnce) {
    const int xp = Total(TagEnum::XP);
    EntityController& fort = Build(TagEnum::fort, 2);
    // A building made at level 2 hands over the XP of both levels, 50 + 70 = 120. Calling
    // OnPreAddedToSimulation again must add nothing.
    EXPECT_EQ(Total(TagEnum::XP), xp + 120);
    fort.OnPreAddedToSimulation();  // it was moved
    EXPECT_EQ(Total(TagEnum::XP), xp + 120);
    EXPECT_EQ(Total(TagEnum::house), 2);
    // Takes back the house limit and the item's own stats. XP is the exception: it stands among
    // the non-persistent deltas too, yet the player keeps it.
    fort.RemoveNonPersistentStats();
    EXPECT_EQ(Total(TagEnum::house), 0);
    EXPECT_EQ(Total(TagEnum::XP), xp + 120) << "experience stays";
    EXPECT_EQ(fort.GetStats().Get(TagEnum::RANGE), 0);
}

TEST_F(UpgradeTest, PricesFollowBonuses) {
    EntityController& fort = Build(TagEnum::fort, 0);
    const auto& levels = *fort.Get<UpgradeHelper>();
    // The second delta of a level's cost is the alternate price; the first is the normal one.
    EXPECT_EQ(levels.GetAlternateUpgradeType(), TagEnum::COLLECTIBLES);
    EXPECT_EQ(levels.GetAlternateUpgradeAmount(), 7);
    // The base price is 100, so the expected price is also the percentage of the 60 seconds that
    // remains: 10 percent off gives 90 rubies and 54 seconds. Bonuses above 100 percent stop at 0.
    for (const auto& [percent, price] : {std::pair(0, 100), {10, 90}, {100, 0}, {150, 0}}) {
        pm.AddNonPersistent(TagEnum::TECH_UPGRADE_COST_REDUCTION, percent);
        pm.AddNonPersistent(TagEnum::UPGRADE_BONUS, percent);
        EXPECT_EQ(levels.GetUpgradeAmount(), price) << percent;
        EXPECT_FLOAT_EQ(levels.GetUpgradeTime(), static_cast<float>(60 * price) / 100) << percent;
        // Without this the bonuses of the rounds would add up.
        pm.ResetNonPersistentStats();
    }
    // At the highest level the currency can still be asked for, but price and time are 0.
    fort.SetLevel(2);
    EXPECT_EQ(levels.GetUpgradeType(), TagEnum::RUBIES);
    EXPECT_EQ(levels.GetUpgradeAmount(), 0);
    EXPECT_EQ(levels.GetUpgradeTime(), 0);
    EXPECT_FALSE(levels.HasNextUpgradeLevel());
}

TEST_F(UpgradeTest, WindowsAskWhatLevelsAdd) {
    EntityController& fort = Build(TagEnum::fort, 1);
    const auto& levels = *fort.Get<UpgradeHelper>();
    // Current and highest are sums, 1 + 2 and 1 + 2 + 4, whereas next is only what the coming
    // level adds.
    EXPECT_EQ(levels.GetCurrentLevelAmount(TagEnum::RANGE), 3);
    EXPECT_EQ(levels.GetNextLevelAmount(TagEnum::RANGE), 4);
    EXPECT_EQ(levels.GetMaxLevelAmount(TagEnum::RANGE), 7);
    // The prefix of a delta's name decides where it is listed: MAX_ raises a quantity, MAX_LEVEL_
    // a level cap, and UNLOCK_ opens a kind. A level that doesn't exist gives an empty list.
    EXPECT_THAT(levels.GetQuantityIncreases(1), ElementsAre(Pair(TagEnum::house, 2)));
    EXPECT_THAT(levels.GetLevelCapIncreases(2), ElementsAre(Pair(TagEnum::barracks, 1)));
    EXPECT_THAT(levels.GetUnlocks(1), ElementsAre(TagEnum::soldier));
    EXPECT_TRUE(levels.GetUnlocks(3).empty());
}

TEST_F(UpgradeTest, ATownHallWaitsForItsPlayerBeforeANewAge) {
    EntityController& hall = Build(TagEnum::town_hall, 2);
    hall.StartUpgrade(false);
    Wait(hall, 61);
    // The minute is over, but the hall keeps its level and turns harvestable instead. Until AgeUp
    // is called, neither kind of start does anything.
    EXPECT_EQ(hall.GetLevel(), 2);
    EXPECT_TRUE(hall.CanHarvest());
    EXPECT_FALSE(hall.IsUpgrading());
    hall.StartUpgrade(false);
    hall.StartInstantUpgrade(false);
    EXPECT_EQ(hall.GetLevel(), 2) << "it has been paid for already";
    EXPECT_FALSE(hall.IsUpgrading());
    hall.Get<UpgradeHelper>()->AgeUp();
    // A repeated call changes nothing more.
    hall.Get<UpgradeHelper>()->AgeUp();
    Wait(hall, 1);
    EXPECT_EQ(hall.GetLevel(), 3);
    EXPECT_FALSE(hall.CanHarvest());
}

TEST_F(UpgradeTest, TheLowestWallsOfARunRiseTogether) {
    std::vector<EntityController*> walls;
    // Five walls in a row at levels 1, 1, 1, 2, 1, with the selection starting from the second.
    for (int i = 0; i < 5; ++i) walls.push_back(&Build(TagEnum::wall, i == 3 ? 2 : 1, {static_cast<float>(i), 0, 0}));
    Build(TagEnum::wall, 1, {2, 1, 0});  // a branch
    auto& run = *walls[1]->Get<ExpandSelectionHelper>();
    // Each call reaches one wall further along the row: first walls 0 to 2, then also wall 3, as
    // nothing stands before wall 0. The branch beside wall 2 is not in line and stays out.
    run.ExpandSelection();
    EXPECT_EQ(run.GetAllSelected().size(), 3u);
    run.ExpandSelection();
    EXPECT_EQ(run.GetAllSelected().size(), 4u);
    EXPECT_EQ(run.GetLowestLevelInSelection(), 1);
    // Only the selected walls at the lowest level are charged: three times 10 for level 2. Wall 3
    // is there already.
    EXPECT_EQ(run.GetUpgradeSelectionAmount(false), 30);

    const int rubies = Total(TagEnum::RUBIES);
    // Started on one wall, it raises all three at once, as wall levels have no time. Wall 4 was
    // not selected and stays at 1.
    walls[1]->StartUpgrade_WithoutPay(false);
    EXPECT_EQ(Total(TagEnum::RUBIES), rubies - 30) << "each is paid once";
    std::vector<int> levels;
    for (const EntityController* wall : walls) levels.push_back(wall->GetLevel());
    EXPECT_THAT(levels, ElementsAre(2, 2, 2, 2, 1));
    run.ClearSelection();
    EXPECT_FALSE(walls[2]->Get<ExpandSelectionHelper>()->IsChild);
}

}  // namespace
}  // namespace game
