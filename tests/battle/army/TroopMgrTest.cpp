/*
 * The tray of troops that a player takes into battle is exercised here: filling it, spending from
 * it, returning units, generals sent by the fort, and room for troops. TroopMgr keeps all this in
 * static state, so the fixture defines the troops before Init and clears everything again
 * afterwards. Tests either fill the tray through Grant or let a fort supply its general.
 */
#include "battle/ArmyFixture.h"
#include "battle/army/TroopMgr.h"
#include "battle/training/TroopBucket.h"
#include "config/settings/ArmySettings.h"
#include "presentation/display/EntityFactory.h"

namespace game {
namespace {
namespace Army {

using enum TagEnum;

struct TroopMgrTest : ArmyTest {
    TroopMgrTest() {
        // The fort's helper lists the generals it can send, Torvald before Petra; that order
        // settles a tie between them.
        std::string all = Kind(
            fort, {fort},
            "<troopFactoryHelper><troop type='general_torvald'/><troop type='general_petra'/></troopFactoryHelper>");
        for (const auto& [id, sort] : {std::pair(archer, troop),
                                       {merc_bronze_soldier, mercenary},
                                       {general_torvald, general},
                                       {general_petra, general}})
            all += Kind(id, {}) + "<troop maxLevel='5' name='" + ToText(id) + "' type='" + ToText(sort) +
                   "'><config level='1' popValue='6'/></troop>";
        Define(all);
        TroopMgr::Init();
    }
    // The definitions and both managers outlive the fixture object, so leftovers would reach
    // whichever test runs next.
    ~TroopMgrTest() override {
        Define("");
        TroopMgr::Reset();
        EntityFactory::Reset();
    }
    static void Grant(TagEnum kind, int count) {
        TroopMgr::Counts counts;
        counts.Add(kind, count);
        TroopMgr::GatherTroopsPredefined(counts, {}, false);
    }
};

TEST_F(TroopMgrTest, UnitsAreSpentAndComeBack) {
    Grant(archer, 2);
    TroopMgr::SetActiveTroopType(archer);
    // numTroops is what remains in the tray after the unit has been taken: 2 - 1 = 1.
    EXPECT_EQ(TroopMgr::RequestActiveTroop()->numTroops, 1);
    TroopMgr::RequestActiveTroop(archer);
    EXPECT_FALSE(TroopMgr::HasActiveTroop());
    // The returned unit leaves the spent count, which drops from 2 to 1, and archer is active
    // again without being selected anew.
    TroopMgr::ReturnUnitToActiveStatus(archer);
    EXPECT_EQ(TroopMgr::PeekActiveTroop()->numTroops, 1);
    EXPECT_THROW(TroopMgr::RequestActiveTroop(soldier), KeyNotFoundError);
    EXPECT_EQ(std::tuple(TroopMgr::GetTroopCount(archer), TroopMgr::GetNumberOfSpentTroops(),
                         TroopMgr::GetMaxNumTroopsInTray(archer)),
              std::tuple(1, 1, 2));

    TroopMgr::Reset();
    // After a reset there is no entry for archer, so returning one has to create it.
    TroopMgr::ReturnUnitToActiveStatus(archer);
    EXPECT_EQ(TroopMgr::GetTroops().size(), 1u);
    TroopMgr::SetActiveTroopType(soldier);
    EXPECT_EQ(TroopMgr::GetActiveTroopCount(), 0);
    EXPECT_TRUE(HasLogged("Troops array does not contain active troop type of soldier"));
}

TEST_F(TroopMgrTest, MercenariesAreSpentAllAtOnce) {
    Grant(merc_bronze_soldier, 3);
    TroopMgr::SpendMercs();
    // SpendMercs has already booked all 3 as spent. Taking one out lowers the tray to 2 but must
    // not be counted a second time.
    EXPECT_EQ(TroopMgr::RequestMercenary(merc_bronze_soldier)->numTroops, 2);
    EXPECT_EQ(TroopMgr::GetSpentTroop(merc_bronze_soldier), 3);
}

TEST_F(TroopMgrTest, TheFortSendsItsBestGeneral) {
    // No general is unlocked at this point, so the fort has nothing to offer.
    Make(fort).GetTagComponent()->OnAddedToSimulation();
    EXPECT_FALSE(TroopMgr::HasTroops());
    // At level 3 each the first in the fort's list goes; Petra needs a higher level to take the
    // place. Just one general is sent.
    for (const auto& [petras, chosen] : {std::pair(3, general_torvald), {4, general_petra}}) {
        NewPlayer({{general_torvald_unlocked, 1},
                   {general_torvald_level, 3},
                   {general_petra_unlocked, 1},
                   {general_petra_level, petras}});
        EXPECT_EQ(TroopMgr::GetActiveGenerals(), std::vector{chosen});
        EXPECT_EQ(TroopMgr::RequestActiveTroop(chosen)->numTroops, 0) << "taken from the entry that held the general";
    }
    GlobalVars::GeneralsRequireTraining = true;
    EXPECT_FALSE(TroopMgr::HasTroops());
}

TEST_F(TroopMgrTest, Room) {
    // A bonus raises TROOPS alone, and a negative one is ignored. Results are cut, 13.3 to 13. For
    // 100 with 5 percent the floating-point product falls just short of 105 and becomes 104, so a
    // change in the arithmetic can shift this value.
    for (const auto& [stat, room, bonus, capacity] : {std::tuple(TROOPS, 200, 15, 230),
                                                      {TROOPS, 200, -5, 200},
                                                      {AIR_TROOPS, 50, 15, 50},
                                                      {TROOPS, 10, 33, 13},
                                                      {TROOPS, 100, 5, 104}}) {
        NewPlayer({{stat, room}, {BONUS_TROOP_PERCENT, bonus}});
        EXPECT_EQ(TroopMgr::GetTroopCapacity(stat), capacity);
    }
    NewPlayer({{TROOPS, 6}, {AIR_TROOPS, 5}});
    // One archer takes 6 places, which fits 6 exactly but not 5; the 9 does not multiply that. The
    // general also has a popValue of 6 and still passes with 5, since generals need no room.
    EXPECT_TRUE(TroopMgr::HasRoomFor({archer, 9}, TROOPS));
    EXPECT_FALSE(TroopMgr::HasRoomFor({archer, 1}, AIR_TROOPS));
    EXPECT_TRUE(TroopMgr::HasRoomFor({general_petra, 1}, AIR_TROOPS));
}

}  // namespace Army
}  // namespace
}  // namespace game
