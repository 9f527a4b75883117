#include "battle/rules/UtilBattleBonuses.h"
#include "fights/FightFixture.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/WorldWarMgrState.h"

namespace game {
namespace {

struct WarCoalitionsTest : FightTest {
    ~WarCoalitionsTest() override { WorldWarMgr::Reset(); }

    static void Join(const PlayerModel& player, bool isGood,
                     std::initializer_list<std::pair<TagEnum, int>> coalitions) {
        const auto dot = std::make_shared<WorldWarDotData>();
        dot->clanMember.id = player.GetPlayerID();
        for (const auto& [coalition, level] : coalitions) dot->activeCoalitions.Set(coalition, level);
        WorldWarMgr::Side(isGood).guys.push_back(dot);
    }
};

TEST_F(WarCoalitionsTest, StrengthenTheirOwnSide) {
    constexpr TagEnum ATTACK = TagEnum::boost_coalition_barracks_troop_attack,
                      DEFENCES = TagEnum::boost_coalition_defensive_building_health;
    Add(TagEnum::barracks, {0, 0});
    ASSERT_TRUE(Begin());
    PlayerModel &attacker = *BattleMgr::GetAttackerModel(), &defender = *BattleMgr::GetDefenderModel();
    Join(attacker, true, {{TagEnum::coalition_egypt, 2}, {TagEnum::coalition_india, 1}});
    Join(defender, false, {{TagEnum::coalition_egypt, 2}, {TagEnum::coalition_india, 1}});
    attacker.AddNonPersistent(TagEnum::coalition_training_boost, 15);
    Util::AddProcessAttackerCoalitionWarBattleStats();
    Util::AddProcessDefenderCoalitionWarBattleStats();
    EXPECT_EQ(attacker.GetTotalStat(ATTACK), 10) << "9 and 15 %";
    EXPECT_EQ(attacker.GetTotalStat(DEFENCES), 0);
    EXPECT_EQ(defender.GetTotalStat(ATTACK), 0);
    EXPECT_EQ(defender.GetTotalStat(DEFENCES), 8);

    EXPECT_EQ(Util::GetCoalitionArmyDescription(TagEnum::coalition_mongolia, 2)->amount, 6);
    EXPECT_EQ(Util::GetCoalitionArmyDescription(TagEnum::coalition_mongolia, 9), nullptr);
    EXPECT_EQ(Util::GetCoalitionArmyDescription(TagEnum::coalition_egypt, 1), nullptr);
}

}  // namespace
}  // namespace game
