/*
 * Checks what active coalitions give each side of a world war battle: stats, a summoning spell for
 * the attacker, and troops from the defender's stronghold. A test begins a battle first, because
 * the attacker's and defender's models come from BattleMgr. It then enters players into the war
 * through Join or sets a record on the model, runs the code that hands the bonuses out, and looks
 * at the result. The war's state is shared by the whole program, so it is reset after each test.
 */
#include "battle/army/TroopMgr.h"
#include "battle/defences/DonatedDefendersHelper.h"
#include "battle/rules/UtilBattleBonuses.h"
#include "battle/session/BattleConfig.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/tags/Tag.h"
#include "fights/FightFixture.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/WorldWarMgrState.h"

namespace game {
namespace {

struct WarCoalitionsTest : FightTest {
    ~WarCoalitionsTest() override { WorldWarMgr::Reset(); }

    // Appends a new participant on each call and replaces none. A second call for the same player
    // leaves two entries on that side until the war is reset.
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
    // Only the attacker gets this boost: 9 raised by 15 % is 10.35, and the stat is expected as
    // the whole number 10.
    attacker.AddNonPersistent(TagEnum::coalition_training_boost, 15);
    Util::AddProcessAttackerCoalitionWarBattleStats();
    Util::AddProcessDefenderCoalitionWarBattleStats();
    EXPECT_EQ(attacker.GetTotalStat(ATTACK), 10) << "9 and 15 %";
    EXPECT_EQ(attacker.GetTotalStat(DEFENCES), 0);
    EXPECT_EQ(defender.GetTotalStat(ATTACK), 0);
    EXPECT_EQ(defender.GetTotalStat(DEFENCES), 8);

    EXPECT_EQ(Util::GetCoalitionArmyDescription(TagEnum::coalition_mongolia, 2)->amount, 6);
    // Both a level without an army and a coalition that sends none give nullptr, so a caller must
    // check before it reads the amount.
    EXPECT_EQ(Util::GetCoalitionArmyDescription(TagEnum::coalition_mongolia, 9), nullptr);
    EXPECT_EQ(Util::GetCoalitionArmyDescription(TagEnum::coalition_egypt, 1), nullptr);
}

TEST_F(WarCoalitionsTest, TheTacticIsGivenOnlyToThoseWhoseCoalitionsSendAnArmy) {
    Add(TagEnum::barracks, {0, 0});
    for (const auto& [coalition, tactics] :
         {std::pair{TagEnum::coalition_egypt, 0}, {TagEnum::coalition_mongolia, 1}}) {
        ASSERT_TRUE(Begin());
        BattleMgr::GetBattleConfig()->isWorldWar = true;
        Join(*BattleMgr::GetAttackerModel(), true, {{coalition, 2}});
        TroopMgr::GiveOutWorldWarOffensiveCoalitionArmySpells();
        EXPECT_EQ(Main::pm()->GetSpellCount(GlobalVars::COALITION_SUMMON_ARMY_SPELL), tactics) << ToText(coalition);
        TroopMgr::CleanupWorldWarOffensiveCoalitionArmySpells(*Main::pm());
        // Without this, the second round would find the first round's coalition still on the
        // attacker's side.
        WorldWarMgr::Reset();
    }
}

// Neither the war nor the other side's allies are there any more when the battle is watched.
TEST_F(WarCoalitionsTest, TheStrongholdSendsWhatTheRecordOfItsOwnerSays) {
    const TagEnum militia = Tag::GetTagFromString("event_summon_soldier_army_level_1");
    Add(TagEnum::stronghold, {0, 0}, 3);
    ASSERT_TRUE(Begin());
    BattleMgr::GetBattleConfig()->isWorldWar = true;
    BattleMgr::GetDefenderModel()->WorldWarSetDonatedTroopSpells({{militia, 1}});
    Find(TagEnum::stronghold)->Get<DonatedDefendersHelper>()->Reset();  // it took the battle for a raid
    // The attackers are of another kind than the soldiers counted below, so this drop can't
    // satisfy the check by itself.
    Drop(TagEnum::rangedcav, {4, 0}, 1, 8);
    EXPECT_TRUE(RunUntil([] { return Count(TagEnum::soldier) > 0; }, 20));
}

}  // namespace
}  // namespace game
