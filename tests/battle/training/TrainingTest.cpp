/*
 * Runs training, generals and retraining in a small city whose definitions are written as XML by
 * the fixture. Tests fill queues directly or through Util and Retrain, let time pass, and then
 * compare units, food and crowns with sums done by hand. A restart is played by saving a helper,
 * resetting it, advancing the clock and loading it again. Losses travel through
 * pm.battleConsumptionHistory, which a camp reads when it is loaded. Many purchases are made
 * twice, to show that a second tap costs nothing.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "battle/ArmyFixture.h"
#include "battle/army/GeneralHelper.h"
#include "battle/army/TroopContainerHelper.h"
#include "battle/army/TroopMgr.h"
#include "battle/army/TroopTraySortHelper.h"
#include "battle/training/Retrain.h"
#include "battle/training/SpellFactoryHelper.h"
#include "battle/training/TroopFactoryHelper.h"
#include "battle/training/UtilGenerals.h"
#include "battle/training/UtilTraining.h"
#include "config/settings/ArmySettings.h"
#include "world/HomeFixture.h"
#include "world/rules/BuyoutCalculator.h"

namespace game {
namespace {

using enum TagEnum;
using Retrain::Group;
using Mode = Retrain::Order::Mode;

// Writes a definition with a single level. Generals use it too, with a housing of 0, so they take
// no room among the troops.
std::string Troop(TagEnum kind, const char* type, int housing, int seconds, int food) {
    return fmt::format(
        "<troop name='{}' type='{}' maxLevel='1'><config level='1' popValue='{}' buildTime='{}' "
        "buildCostType='FOOD' buildCostAmount='{}'/></troop>",
        ToText(kind), type, housing, seconds, food);
}

// The tags come by value because the building's own kind is added to them.
std::string Building(TagEnum kind, std::vector<TagEnum> tags, const std::string& helpers) {
    tags.push_back(kind);
    std::string text = ArmyTest::Kind(kind, tags, "<upgradeHelper/>" + helpers);
    // The body is put in front of the first component. The text must contain one, since insert
    // throws when find has found nothing.
    return text.insert(text.find("<component "), "<component type='IsoBody' x='3' y='3' z='2'/>");
}

// A city with room for 100 troops, 10 tactics and 3 generals. Its buildings come with the tests.
class TrainingTest : public HomeTest {
  protected:
    // The order matters: tests buy and post the generals in this order and expect the first to be
    // free or to leave first.
    static constexpr TagEnum GENERALS_OF_FORT[] = {general_torvald, general_petra, general_maelis};

    TrainingTest() {
        std::string entries =
            Troop(soldier, "troop", 1, 60, 50) + Troop(archer, "troop", 5, 120, 100) +
            Troop(cavalry, "troop", 6, 100, 50) + ArmyTest::Kind(soldier, {barracks_troop}) +
            ArmyTest::Kind(archer, {barracks_troop}) + ArmyTest::Kind(cavalry, {barracks_troop}) +
            ArmyTest::Kind(fighter, {air_unit, air_barracks_troop}) +
            "<troop name='fighter' type='troop' category='type_air'><config level='1' buildTime='900' "
            "buildCostType='FOOD' buildCostAmount='900'/></troop>";
        std::string offered;
        for (const TagEnum kind : GENERALS_OF_FORT) {
            // An odd price of 101 makes the rounding visible once the third general's multiplier
            // of 1.5 is applied.
            entries += Troop(kind, "general", 0, 5, 101) + ArmyTest::Kind(kind, {general});
            offered += "<troop type='" + ToText(kind) + "'/>";
        }
        for (const auto& [tactic, housing] : {std::pair{trade_heal, 2}, {trade_sabotage, 3}})
            entries += fmt::format(
                "<spell name='{}' popValue='{}'><config level='1' buildTime='60' buildCostKey='FOOD' "
                "buildCostAmount='10'/></spell>",
                ToText(tactic), housing);
        // The barracks both train troops and house them, so a single building is enough for most
        // tests. No building offers the fighter, which the retraining test relies on.
        entries += Building(barracks, {troop_factory, ground_factory, troop_camp, troop_camp_ground},
                            "<troopContainerHelper/><troopFactoryHelper capStat='TROOPS'><troop type='soldier'/>"
                            "<troop type='archer'/><troop type='cavalry'/></troopFactoryHelper>") +
                   Building(fort, {castle, troop_factory, troop_camp},
                            "<generalHelper/><troopContainerHelper/><troopFactoryHelper capStat='TROOPS'>" + offered +
                                "</troopFactoryHelper>") +
                   Building(general_defender, {}, "<generalDefenderHelper maxGenerals='2'/>") +
                   Building(spell_factory, {},
                            "<spellFactoryHelper><spell type='trade_heal'/><spell type='trade_sabotage'/>"
                            "</spellFactoryHelper>") +
                   Building(food_storage, {food_store, storage},
                            "<resourceContainerHelper><list><element value='FOOD'/></list></resourceContainerHelper>") +
                   Building(boost_unit_training_time, {boost},
                            "<boostHelper><config duration='60'><effect type='boost_unit_training_time' amount='50'/>"
                            "</config></boostHelper>") +
                   Building(event_boost_turkey, {boost},
                            "<boostHelper><config duration='120'><effect type='boost_unit_training_time' amount='10'/>"
                            "</config></boostHelper>");
        ArmyTest::Define(entries);
        TroopMgr::Init();
        // These are the limits that the tests fill up: 100 housing for troops, 3 generals and 10
        // housing for tactics.
        for (const auto& [stat, amount] : {std::pair{TROOPS, 100}, {GENERALS, 3}, {SPELLS, 10}})
            pm.AddNonPersistent(stat, amount);
        GlobalVars::GeneralsRequireTraining = true;
        GlobalVars::thirdGeneralCostMultiplier = 1.5f;
        GlobalVars::generalCooldownOffense = 3600;
        GlobalVars::generalCooldownDefense = 1000;
    }

    EntityController& BuildCamp(int soldiers = 0) {
        EntityController& camp = Build(barracks);
        // Far above the city's 100, so the city's total is what limits the tests and not the
        // single camp.
        camp.GetMaxStats().Set(CONTAINED_TROOPS, 1000);
        for (int i = 0; i < soldiers; ++i) camp.Get<TroopContainerHelper>()->AddTroop(soldier);
        return camp;
    }
    // Enqueue is called directly and takes no food: in the test of survivors, only the six
    // retrained soldiers are paid for. The building must have a queue, as the result of Of is
    // dereferenced.
    static TrainingQueue& Queue(EntityController& building, TagEnum kind, int count) {
        TrainingQueue& queue = *TrainingQueue::Of(&building);
        for (int i = 0; i < count; ++i) queue.Enqueue(kind);
        return queue;
    }
    // The clock moves while the helper is empty, so it can learn of the time away only from its
    // save. With 0 seconds it is a plain restart.
    static void SaveAndLoadAfter(EntityHelper& helper, double seconds) {
        const JsonValue save = helper.GetSaveObject();
        helper.Reset();
        engine::Clock::Advance(seconds);
        helper.LoadObject(save);
    }
    static int CrownsFor(double seconds) { return BuyoutCalculator::ConvertTimeToGems(seconds, false); }
    int Crowns() const { return pm.GetTotalStat(GEMS); }
    // Adds the difference, which may be negative, so the balance is exact whatever was there
    // before.
    void SetCrowns(int crowns) { pm.SimAdd(GEMS, crowns - Crowns()); }
};

TEST_F(TrainingTest, WhatIsQueuedTakesRoom) {
    const TrainingQueue& troops = Queue(BuildCamp(90), soldier, 5);
    // 90 owned and 5 queued leave room for 5: an archer takes 5 and fits, cavalry takes 6 and
    // doesn't.
    EXPECT_TRUE(troops.HasRoomToQueue(archer));
    EXPECT_FALSE(troops.HasRoomToQueue(cavalry));
    for (int i = 0; i < 3; ++i) pm.AddToSpellInventory(trade_heal);
    const TrainingQueue& tactics = Queue(Build(spell_factory), trade_heal, 1);
    // Three heals owned and one queued take 4 x 2 = 8 of 10. Another heal fits, a sabotage of 3
    // doesn't.
    EXPECT_TRUE(tactics.HasRoomToQueue(trade_heal));
    EXPECT_FALSE(tactics.HasRoomToQueue(trade_sabotage));
}

TEST_F(TrainingTest, QueuesCatchUpOnTimeAwayUntilTheRoomIsFull) {
    // A soldier takes 60 seconds, so 180 make three and 178 only two, even with the second that
    // passes after loading. With 98 owned, two places are left however long the absence is. Four
    // heals fill 8 of 10, so one more fits.
    const struct {
        TagEnum building, kind;
        int owned;
        double seconds;
        int made;
    } CASES[] = {{barracks, soldier, 0, 180, 3},
                 {barracks, soldier, 0, 178, 2},
                 {barracks, soldier, 98, 9000, 2},
                 {spell_factory, trade_heal, 0, 185, 3},
                 {spell_factory, trade_heal, 4, 9000, 1}};
    for (const auto& [kindOfBuilding, kind, owned, seconds, made] : CASES) {
        EntityController& building = kindOfBuilding == barracks ? BuildCamp(owned) : Build(spell_factory);
        // Set anew for each case, since the inventory belongs to the player and outlives the
        // building.
        pm.GetSpellInventory().Set(trade_heal, owned);
        SaveAndLoadAfter(Queue(building, kind, 4), seconds);
        Pass(1);
        EXPECT_EQ(Util::GetOwnedCount(kind), owned + made) << ToText(kind) << " after " << seconds;
        EXPECT_EQ(Util::GetQueuedCount(kind), 4 - made);
        // Buildings of earlier cases stay in the city, so their queues and troops must go, or they
        // would count in the next case.
        TrainingQueue::Of(&building)->Reset();
        building.RemoveAllTroops();
    }
}

TEST_F(TrainingTest, BlessingsAddUpAndEachChangeKeepsTheShareThatIsDone) {
    constexpr int UNITS = 100;
    // A hundred archers need 500 housing, more than the fixture's 100.
    pm.AddNonPersistent(TROOPS, 5 * UNITS);
    EntityController& camp = BuildCamp();
    const TrainingQueue& queue = Queue(camp, archer, UNITS);
    // Only a moment passes after the clock is moved, hence the tolerance for the time left, which
    // is that of the unit in work and not of the whole queue.
    const auto expectAfter = [&](double seconds, double unitTime, double left) {
        engine::Clock::Advance(seconds);
        Pass(0.2);
        EXPECT_DOUBLE_EQ(queue.QueueTime(), unitTime);
        EXPECT_NEAR(queue.RemainingTimeInQueue(), left, 2);
        EXPECT_DOUBLE_EQ(Util::GetBuildTime(archer, 1), unitTime) << "on its info page";
    };
    // Half of the first archer is done after 60 of 120 seconds. This half has to survive each
    // change of speed below.
    expectAfter(60, 120, 60);
    Build(event_boost_turkey);  // 10% for two hours
    expectAfter(0, 108, 54);
    Build(boost_unit_training_time);  // 50% for one hour
    // The percentages are added, not multiplied: 60% off 120 leaves 48, while 0.9 x 0.5 would
    // leave 54.
    expectAfter(0, 48, 24);
    // It ends while the player is away: 75 units are done then, and one more soon after.
    SaveAndLoadAfter(*camp.Get<TroopFactoryHelper>(), 3600 + 108);
    Pass(0.2);
    // 3600 seconds at 48 are 75 whole units and 108 seconds at 108 are one more, so the unit in
    // work is again half done.
    expectAfter(0, 108, 54);
    EXPECT_EQ(Util::GetOwnedCount(archer), 76);
}

TEST_F(TrainingTest, ASaveOfAnEarlierVersionKeepsItsBlessing) {
    pm.AddNonPersistent(TROOPS, 500);
    Build(boost_unit_training_time);  // 50% for one hour
    EntityController& camp = BuildCamp();
    Queue(camp, archer, 100);
    auto& factory = *camp.Get<TroopFactoryHelper>();
    JsonValue save = factory.GetSaveObject();
    // Without these keys the save has only the flag set below to tell that a blessing was running.
    for (const char* key : {"m_trainingTimeBlessingAmount", "m_trainingTimeBlessingEnd"}) save.Remove(key);
    save.Set("m_scaleTrainingTime", "True");
    factory.Reset();
    factory.LoadObject(save);
    engine::Clock::Advance(20 * 60 + 1);
    // At half the time an archer takes 60 seconds, so 1201 seconds finish 20, and these 12 aren't
    // enough for another. Without the blessing there would be 10.
    Pass(12);
    EXPECT_EQ(Util::GetOwnedCount(archer), 20);
}

TEST_F(TrainingTest, WhatIsTakenOutOfAQueueGivesBackWhatItHasCost) {
    auto& factory = *BuildCamp().Get<TroopFactoryHelper>();
    Queue(factory.Entity(), soldier, 2);
    const std::string dearer = "<config>" + Troop(soldier, "troop", 1, 60, 80) + "</config>";
    // From here on a soldier costs 80. The new list holds the soldier alone, so no other troop can
    // be used in the rest of this test.
    Main::gameConfig().troops = TroopConfig::GetManyByXml(ArmyTest::Xml(dearer).FindChildren("troop"));
    EXPECT_EQ(factory.RefundOf(soldier).Amount, 50);
    factory.Enqueue(soldier);
    SaveAndLoadAfter(factory, 0);
    int sum = 0;
    // The refund is read before the step of the loop takes the soldier out. The two bought at 50
    // and the one at 80 must come to 180, also after a restart.
    for (; factory.CountOf(soldier) > 0; factory.Dequeue(soldier)) sum += factory.RefundOf(soldier).Amount;
    EXPECT_EQ(sum, 2 * 50 + 80);

    // A save of an earlier version has no note of it.
    Queue(factory.Entity(), soldier, 2);
    JsonValue save = factory.GetSaveObject();
    save.Remove("paid");
    factory.LoadObject(save);
    // Without the note the present price counts, although these two were queued under it as well.
    EXPECT_EQ(factory.RefundOf(soldier).Amount, 80);
}

TEST_F(TrainingTest, FinishingAllPaysOnceAndOnlyForWhatFits) {
    Queue(BuildCamp(90), archer, 1);
    Queue(BuildCamp(), archer, 30);
    // Ten places are free, enough for two archers. They are priced as two times 120 seconds, not
    // as one stretch of 240, which could convert to a different sum.
    const int price = 2 * CrownsFor(120);
    EXPECT_EQ(Util::GetFinishAllTrainingCost(), price);
    SetCrowns(price - 1);
    EXPECT_FALSE(Util::FinishAllTraining({}));
    EXPECT_EQ(Util::GetOwnedCount(archer), 0);
    SetCrowns(price + 50);
    // The first tap fills the room, so the second finds nothing that fits and leaves the 50 crowns
    // alone. Of 31 queued archers 29 remain.
    for (int tap = 0; tap < 2; ++tap) Util::FinishAllTraining({});
    EXPECT_EQ(Util::GetOwnedCount(archer), 2);
    EXPECT_EQ(Util::GetQueuedCount(archer), 29);
    EXPECT_EQ(Crowns(), 50);
}

TEST_F(TrainingTest, CampsShareTheLossesAndTakeThemOnce) {
    EntityController* camps[] = {&BuildCamp(3), &BuildCamp(4)};
    pm.battleConsumptionHistory.troopsConsumed.Set("soldier", 5);
    // The first camp loses all its 3 and the second the other 2 of its 4. The second round loads
    // the same history again and must not take another soldier.
    for (int load = 0; load < 2; ++load) {
        for (EntityController* camp : camps) SaveAndLoadAfter(*camp->Get<TroopContainerHelper>(), 0);
        EXPECT_EQ(camps[0]->GetTroopCount(), 0);
        EXPECT_EQ(camps[1]->GetTroopCount(), 2);
    }
}

TEST_F(TrainingTest, TheTrayHasItsOrder) {
    TroopTraySortHelper tray;
    // Added in exactly the reverse of the expected order, so the result can't come from the order
    // of adding.
    for (const TagEnum kind : {general_petra, soldier, trade_heal, fighter, perpetual_rally})
        tray.AddItemToGroups(kind);
    std::vector<TagEnum> order;
    for (const TroopTrayGroupItem& item : tray.GetSortedItems()) order.push_back(item.entityId);
    EXPECT_EQ(order, (std::vector{perpetual_rally, fighter, trade_heal, soldier, general_petra}));
}

// --- generals

TEST_F(TrainingTest, EachFurtherGeneralCostsMore) {
    BuildStorage(1000, 1000);
    EntityController& home = Build(fort);
    // The first general is free, the second costs 101 and the third 101 x 1.5 = 151.5, which is
    // rounded down to 151.
    const int foodLeft[] = {1000, 899, 748};
    for (size_t i = 0; i < 3; ++i) {
        Util::BuyGeneral(home, GENERALS_OF_FORT[i]);
        // A general trains for 5 seconds, so each is ready before the next is bought.
        Pass(6);
        EXPECT_EQ(Food(), foodLeft[i]);
        EXPECT_EQ(home.GetActiveGenerals().size(), i + 1);
    }
}

TEST_F(TrainingTest, AGeneralRestsAfterABattleAlsoOverARestart) {
    EntityController& home = Build(fort);
    GeneralHelper& generals = *home.Get<GeneralHelper>();
    pm.AddNonPersistent(TECH_GENERAL_RECOVERY_TIME_BONUS, 25);
    pm.AddNonPersistent(TECH_GENERAL_RESPAWN_BONUS, 2);
    GlobalVars::generalRetrainTimeDiscountFlatAmount = 60;
    for (const TagEnum kind : {general_torvald, general_petra}) home.Get<TroopContainerHelper>()->AddTroop(kind);
    // Taken while both generals are active, as a save from before the battle would be. The camp is
    // loaded first and takes the loss; loading this then has to send the fallen one to rest.
    const JsonValue beforeBattle = generals.GetSaveObject();
    generals.Reset();
    pm.battleConsumptionHistory.troopsConsumed.Set("general_petra", 1);
    SaveAndLoadAfter(*home.Get<TroopContainerHelper>(), 0);
    generals.LoadObject(beforeBattle);
    EXPECT_EQ(home.GetActiveGenerals(), std::vector{general_torvald});
    // 25% off 3600 leaves 2700, and 2 x 60 comes off as well, which makes 2580.
    EXPECT_NEAR(generals.GetGeneralCooldownRemainingTime(general_petra), 2580, 1);
    // Time away counts towards the rest: 2580 - 580 = 2000.
    SaveAndLoadAfter(generals, 580);
    EXPECT_NEAR(generals.GetGeneralCooldownRemainingTime(general_petra), 2000, 1);

    const int price = Util::GetGeneralBuyoutCost(general_petra);
    SetCrowns(price - 1);
    EXPECT_FALSE(Util::FinishCooldown(general_petra));
    SetCrowns(price + 7);
    // The second tap also succeeds, as the general is ready by then, but it takes no crowns.
    for (int tap = 0; tap < 2; ++tap) EXPECT_TRUE(Util::FinishCooldown(general_petra));
    EXPECT_FALSE(generals.IsGeneralOnCooldown(general_petra));
    EXPECT_EQ(Crowns(), 7);
}

TEST_F(TrainingTest, AWoundedGeneralRestsForTheHealthThatHeLost) {
    EntityController& home = Build(fort);
    GeneralHelper& generals = *home.Get<GeneralHelper>();
    // The rest is the lost share of 3600 seconds: at 60% health 40% is missing, so 1440. With full
    // health the general stays active.
    for (const auto& [healthPercent, seconds] : {std::pair{100, 0}, {60, 1440}, {0, 3600}}) {
        SCOPED_TRACE(healthPercent);
        generals.Reset();
        generals.SetActiveGeneral(general_torvald);
        generals.DeactivateAndRecooldownGeneral(general_torvald, healthPercent);
        EXPECT_EQ(home.GetActiveGenerals().empty(), seconds > 0);
        // A remaining time below zero counts as no rest.
        EXPECT_NEAR(std::max(generals.GetGeneralCooldownRemainingTime(general_torvald), 0.0), seconds, 1);
    }
}

TEST_F(TrainingTest, AFullPostLetsItsFirstGeneralGo) {
    EntityController& post = Build(general_defender);
    for (const TagEnum kind : GENERALS_OF_FORT) Util::AddOnDefense(post, kind);
    // The post holds two, so the third to arrive pushes out the one who came first, and the others
    // keep their order.
    EXPECT_EQ(post.GetActiveGenerals(), (std::vector{general_petra, general_maelis}));
}

// --- retraining

TEST_F(TrainingTest, AnInstantRetrainTakesWhatIsThereAndCrownsForTheRest) {
    BuildStorage(1000, 300);
    BuildCamp();
    BuildCamp();
    pm.GetRetrainArmy().Set(cavalry, 10);  // 500 food and 1,000 seconds
    pm.GetRetrainArmy().Set(fighter, 1);   // no building trains it
    const Retrain::Order order{{Group::Army}, Mode::Instant};
    // Ten cavalry take 1,000 seconds, shared by two camps at 500 each and converted camp by camp.
    // Of the 500 food 300 are there, so crowns pay for 200. The fighter adds neither time nor
    // food.
    const int price = 2 * CrownsFor(500) + BuyoutCalculator::ConvertResourcesToGems(200, FOOD);
    EXPECT_EQ(Retrain::GetQuote(order).crowns, price);

    SetCrowns(price - 1);
    EXPECT_FALSE(Retrain::Buy(order));
    // One crown too few must leave everything untouched, the food included.
    EXPECT_EQ((std::tuple{Food(), Crowns(), Util::GetOwnedCount(cavalry)}), (std::tuple{300, price - 1, 0}));
    SetCrowns(price + 5);
    // The first purchase takes the cavalry off the list, so the second has nothing to charge for.
    for (int tap = 0; tap < 2; ++tap) Retrain::Buy(order);
    EXPECT_EQ((std::tuple{Food(), Crowns(), Util::GetOwnedCount(cavalry)}), (std::tuple{0, 5, 10}));
}

TEST_F(TrainingTest, SurvivorsArentRetrainedAndTheRestSpreadsOverTheQueues) {
    BuildStorage(1000, 1000);
    EntityController &busy = BuildCamp(), &idle = BuildCamp();
    Queue(busy, soldier, 4);
    pm.battleConsumptionHistory.survivors.Set("soldier", 4);
    TagCounts spent;
    spent.Set(soldier, 4);
    // All four that were spent have survived, so nothing is left to retrain. With ten spent, six
    // are.
    EXPECT_FALSE(Util::HasRetrainable({}, spent, pm));
    spent.Set(soldier, 10);
    EXPECT_TRUE(Util::HasRetrainable({}, spent, pm));
    pm.SetRetrainArmy({}, spent);
    // Queued training is paid with food alone and must work without crowns.
    SetCrowns(0);
    EXPECT_TRUE(Retrain::Buy({{Group::Army}, Mode::Queued}));
    // Six soldiers at 50 cost 300. One joins the four in the busy camp and five go to the idle
    // one, so both queues end at 5.
    EXPECT_EQ(Food(), 700);
    EXPECT_EQ(TrainingQueue::Of(&busy)->CountOf(soldier), 5);
    EXPECT_EQ(TrainingQueue::Of(&idle)->CountOf(soldier), 5);
}

TEST_F(TrainingTest, RetrainingEverythingKeepsTheListsOfMissingBuildings) {
    BuildStorage(1000, 1000);
    EntityController& home = Build(fort);
    pm.GetRetrainGenerals() = {general_torvald, general_petra};
    pm.GetRetrainSpells().Set(trade_heal, 2);
    // With a health of 0 the general gets the full rest, which the purchase has to buy out.
    home.StartGeneralCooldown(general_petra, 0);
    SetCrowns(1000);
    // Read before the purchase, because afterwards there is no rest left to price.
    const int price = Util::GetGeneralBuyoutCost(general_petra);
    EXPECT_TRUE(Retrain::Buy(Retrain::Order::All()));
    EXPECT_EQ(Food(), 899) << "the first is free";
    EXPECT_EQ(Crowns(), 1000 - price);
    EXPECT_EQ(home.GetActiveGenerals(), (std::vector{general_torvald, general_petra}));
    EXPECT_FALSE(home.IsGeneralOnCooldown(general_petra));
    // Counts kinds, not pieces: two heals are one entry. It stays because this city has no spell
    // factory.
    EXPECT_EQ(pm.GetRetrainSpells().Count(), 1);
}

}  // namespace
}  // namespace game
