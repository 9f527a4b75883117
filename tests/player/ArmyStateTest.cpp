/*
 * Checks how the player's experience, tactics, loot and lost troops are kept between battles and
 * starts of the game. Many tests fill the battle history, let pm process it or build the list of
 * troops to retrain, and compare what remains. Processing is often run twice, since a start of the
 * game may repeat it and must not pay or count again. Expected numbers come from the sizes and
 * levels in the fixture's configuration, limited by the room that a stat grants.
 */
#include "battle/army/TroopConfig.h"
#include "battle/session/BattleOutcome.h"
#include "battle/training/UtilTraining.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/ChecksSettings.h"
#include "player/ArmyFixture.h"

namespace game {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct ArmyStateTest : PlayerArmyTest {
    static TagCounts Counts(std::initializer_list<std::pair<TagEnum, int32_t>> entries) {
        TagCounts counts;
        for (const auto& [tag, count] : entries) counts.Set(tag, count);
        return counts;
    }
};

TEST_F(ArmyStateTest, ExperienceIsCountedAnewAndWhatBuildingsGaveStays) {
    // The stored XP of 77 is to be replaced by a new sum. The coalition's level 9 lies above its
    // two configured levels.
    Load(R"({"stats":{"XP":77,"soldier_level":2,"archer_level":2,"coalition_egypt_level":9,"EXPANSIONS_PURCHASED":2},
             "attribs":{},"m_spellLevels":{"trade_heal":2}})");
    // This share is kept apart from the persistent one, so the recount must leave it alone: 1088 +
    // 50000 = 51088.
    pm.AddNonPersistent(TagEnum::XP, 50000);
    pm.ValidatePersistentXP();
    // Soldier 1 + 10, trade_heal 3 + 30, coalition 4 + 40, and 1000 from the expansions. Neither
    // the two XP entries of 7 nor the 5000 of tier 2 are counted.
    EXPECT_EQ(pm.m_stats.GetPersistent(TagEnum::XP), 11 + 33 + 44 + 1000) << "the archer is locked";
    EXPECT_EQ(pm.GetTotalStat(TagEnum::XP), 51088);
    EXPECT_TRUE(TakeSaveRequest());
    // The sum is already right, so a second check finds nothing to change and asks for no save.
    pm.ValidatePersistentXP();
    EXPECT_FALSE(TakeSaveRequest());

    EntityConfig::Use({});
    pm.ValidatePersistentXP();
    EXPECT_EQ(pm.GetTotalStat(TagEnum::XP), 51088) << "a configuration without the sources takes nothing away";
    EXPECT_THAT(lines, Contains(HasSubstr("experience can't be checked")));
}

TEST_F(ArmyStateTest, StatsThatOnlyBonusesGiveAreNotLoaded) {
    GlobalVars::ValidatePlayerModel = true;
    // The configured boost gives STEALING_BONUS and the wonder gives BONUS_SPELLS as a player
    // stat, so stored values of these are dropped. GEMS is a key of the same wonder but with the
    // type wonder_storage, and it keeps its 5.
    Load(R"({"stats":{"STEALING_BONUS":90,"BONUS_SPELLS":9,"GEMS":5},"attribs":{}})");
    EXPECT_EQ(pm.GetTotalStat(TagEnum::STEALING_BONUS) + pm.GetTotalStat(TagEnum::BONUS_SPELLS), 0);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::GEMS), 5);
}

TEST_F(ArmyStateTest, TacticsAreHeldSpentAndResearched) {
    Load(R"({"stats":{},"attribs":{},"m_spellLevels":{"trade_decoy":9,"GOLD":2},
             "m_spellInventory":{"trade_heal":2,"trade_sabotage":4,"trade_lockdown":1,"trade_decoy":0}})");
    // Level 9 is cut to 1, the only level trade_decoy has, and GOLD is dropped because it is no
    // tactic.
    EXPECT_EQ(Text(pm.GetSpellLevels()), R"({"trade_decoy":1})");
    // Two heals take 2 places each and the lockdown takes 1. The four sabotages are exempt from
    // the cap and add nothing.
    EXPECT_EQ(pm.GetTotalSpellCount(), 2 * 2 + 1);
    for (const TagEnum tactic :
         {TagEnum::trade_heal, TagEnum::trade_heal, TagEnum::trade_lockdown, TagEnum::trade_decoy})
        pm.RemoveSpell(tactic);
    // The lockdown is a general's ability and isn't used up by RemoveSpell, while the decoy stays
    // at none.
    EXPECT_EQ(Text(pm.GetSpellInventory()), R"({"trade_sabotage":4,"trade_lockdown":1})")
        << "and never fewer than none";

    // trade_heal has two levels, so the last of these upgrades must have no effect.
    for (int i = 0; i < 3; ++i) pm.UpgradeSpell(TagEnum::trade_heal);
    EXPECT_EQ(pm.GetSpellLevel(TagEnum::trade_heal), 2);
}

TEST_F(ArmyStateTest, AFriendlyBattleUsesNoTacticUp) {
    pm.AddToSpellInventory(TagEnum::trade_heal);
    Main::SetCurrentPlayState(GamePlayState::Attack_Friendly_Battle);
    pm.MarkSpellUsed(TagEnum::trade_heal);
    pm.OnSpellCast(TagEnum::trade_heal);
    // During the friendly battle the tactic counts as used, yet at home it is still there and the
    // history holds no consumption.
    EXPECT_FALSE(pm.HasSpells());
    Main::SetCurrentPlayState(GamePlayState::Home);
    EXPECT_EQ(pm.GetSpellCount(TagEnum::trade_heal), 1);
    EXPECT_EQ(history.spellsConsumed.Count(), 0);
}

TEST_F(ArmyStateTest, LootComesHomeOnce) {
    // Room for 1000 gold with 900 in it, so only 100 of the 500 looted can be stored.
    BuildGoldStorage(1000, 900);
    GlobalVars::nextMatchCostKey = TagEnum::GOLD;
    pm.AddNonPersistent(TagEnum::COLLECTIBLES, 100);
    pm.SimAdd(TagEnum::collectible_type3, 95);
    history.goldLooted = 500;
    history.findNextMatchCost = 30;
    history.UpdateTradeGoodsLooted(TagEnum::collectible_type3, 10);
    history.UpdateLeagueBattleRewards(TagEnum::GEMS, 4);
    for (int start = 0; start < 2; ++start) {
        pm.ProcessBattleConsumptionHistory();
        // The loot is capped before the search cost is taken: 900 + 500 becomes 1000, then 1000 -
        // 30 = 970. In the other order the result would be 1000.
        EXPECT_EQ(pm.GetTotalStat(TagEnum::GOLD), 970) << "as much as finds room, less the searches";
        EXPECT_EQ(pm.GetTotalStat(TagEnum::collectible_type3), 100);
        // Only the 5 that found room under the limit of 100 count for the event, not all 10.
        EXPECT_EQ(pm.GetLifetimeQuestStat(TagEnum::event_collect_diamonds_and_ntgs), 5);
        EXPECT_EQ(pm.GetTotalStat(TagEnum::GEMS), 4);
        // The second pass finds the history already paid out, so it changes no stat and asks for
        // no save.
        EXPECT_EQ(TakeSaveRequest(), start == 0);
    }

    history.findNextMatchCost = 30;
    pm.ProcessBattleConsumptionHistory();
    EXPECT_TRUE(TakeSaveRequest()) << "else the storages are saved alone, and the next start pays again";
}

// The city's owner was home before the attack's end was known. What found no room can't go back.
TEST_F(ArmyStateTest, LateLootGoesBackOnlyIfItIsThere) {
    BuildGoldStorage(1000, 900);
    pm.AddNonPersistent(TagEnum::COLLECTIBLES, 100);
    pm.SimAdd(TagEnum::collectible_type3, 95);
    history.goldLooted = 500;
    history.UpdateTradeGoodsLooted(TagEnum::collectible_type3, 10);
    pm.attribs.Set("battleOutcome", R"({"isRaid":true})");
    pm.ProcessBattleConsumptionHistory();
    // Of the 500 looted, 400 found no room. Those are set against the 450 first, so only 50 leave
    // the storage: 1000 - 50 = 950.
    BattleSession::TakeBackLoot(TagEnum::GOLD, 450);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::GOLD), 950);
    // The same with goods: 5 of the 10 found no room, so of these 8 only 3 are taken, 100 - 3 =
    // 97.
    BattleSession::TakeBackLoot(TagEnum::collectible_type3, 8);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::collectible_type3), 97);
}

// A victory is added at the start only for a raid that was fought and not yet settled. Each case
// runs the processing twice, so a second count would show up as 2.
TEST_F(ArmyStateTest, AnAttackCountsOnceAtTheNextStartIfTheGameEndedBeforeIt) {
    constexpr const char *FOUGHT = R"({"defenderAge":"3","starRating":"2","troopsConsumed":{"soldier":2}})",
                         *LOOKED = R"({"defenderAge":"3"})", *UNKNOWN = R"({"troopsConsumed":{"soldier":2}})";
    struct Case {
        const char *name, *record, *outcome;
        int32_t victories;
    };
    pm.m_stats.Set(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);
    for (const Case& attack : {Case{"cut short", FOUGHT, R"({"isRaid":true})", 1},
                               {"settled", FOUGHT, R"({"isRaid":true,"isSettled":true})", 0},
                               {"only looked at, in a war", LOOKED, R"({"isRaid":true,"isWorldWar":true})", 0},
                               {"settled by an earlier version", FOUGHT, "", 0},
                               {"cut short in an earlier version", UNKNOWN, "", 0}}) {
        // The stat keeps growing over the cases, so each one is judged by the difference.
        const int32_t before = pm.GetLifetimeQuestStat(TagEnum::multiplayer_victory);
        history.LoadObject(ReadJson(attack.record));
        history.returningFromBattle = true;
        pm.attribs.Set("battleOutcome", attack.outcome);
        for (int start = 0; start < 2; ++start) pm.ProcessBattleConsumptionHistory();
        EXPECT_EQ(pm.GetLifetimeQuestStat(TagEnum::multiplayer_victory) - before, attack.victories) << attack.name;
    }
}

// Survivors and troops at home use up room first, and the losses fill what is left. With a
// capacity of 13 the 4 surviving soldiers leave 9. The 6 lost soldiers bring that to 3, one archer
// to 1, and a second archer no longer fits. The fighters at home are air troops and take none of
// this room, and the mrl, tagged as an event troop, is neither counted nor remembered.
TEST_F(ArmyStateTest, OfTheLostTroopsAsManyAreRememberedAsFit) {
    struct Case {
        int32_t capacity, atHome;
        const char* remembered;
    };
    // Of 10 soldiers 4 came home; archers take 2 each, spies nothing.
    for (const auto& [capacity, atHome, remembered] :
         {Case{20, 0, R"({"soldier":6,"archer":3,"spy":2})"}, Case{13, 0, R"({"soldier":6,"archer":1,"spy":2})"},
          Case{7, 0, R"({"soldier":3,"spy":2})"}, Case{7, 8, R"({"spy":2})"}}) {
        pm.m_stats.Set(TagEnum::TROOPS, capacity);
        history.UpdateSurvivors(Counts({{TagEnum::soldier, 4}, {TagEnum::mrl, 50}}));
        pm.SetRetrainArmy(
            Counts({{TagEnum::soldier, atHome}, {TagEnum::fighter, 50}}),
            Counts({{TagEnum::soldier, 10}, {TagEnum::mrl, 60}, {TagEnum::archer, 3}, {TagEnum::spy, 2}}));
        EXPECT_EQ(Text(pm.GetRetrainArmy()), remembered) << capacity << ' ' << atHome;
    }
    // 99 soldiers in camps for 7 leave less than no room, and spies, which take no place, must
    // still be remembered.
    history.UpdateSurvivor(TagEnum::soldier, 99);
    pm.SetRetrainArmy({}, Counts({{TagEnum::spy, 2}}));
    EXPECT_EQ(Text(pm.GetRetrainArmy()), R"({"spy":2})") << "overfull camps, and nothing to trim";
    Util::RememberLosses(pm, Counts({{TagEnum::soldier, 0}}));
    EXPECT_EQ(Text(pm.GetRetrainArmy()), R"({"spy":2})") << "nothing was used";
}

TEST_F(ArmyStateTest, HurtGeneralsAndAllMercenariesAreRemembered) {
    const TagCounts spent = Counts({{TagEnum::general_petra, 1}, {TagEnum::bazooka, 5}, {TagEnum::general_mongol, 1}});
    pm.SetRetrainArmy({}, spent);
    // The given order is taken over, but general_torvald was not spent and must not get into the
    // list this way.
    pm.ReorderTrainGenerals({TagEnum::general_mongol, TagEnum::general_torvald, TagEnum::general_petra});
    EXPECT_THAT(pm.GetRetrainGenerals(), ElementsAre(TagEnum::general_mongol, TagEnum::general_petra));
    // With the defensive bonus only the general whose health was recorded as reduced is
    // remembered, so general_petra drops out.
    history.defensiveBonus = true;
    history.UpdateGeneralHealthPercents(TagEnum::general_mongol, 60);
    pm.SetRetrainArmy({}, spent);
    EXPECT_THAT(pm.GetRetrainGenerals(), ElementsAre(TagEnum::general_mongol));
    pm.TryToRemoveFromRetrainGenerals(TagEnum::general_petra, true);
    EXPECT_THAT(pm.GetRetrainGenerals(), IsEmpty());

    pm.attribs.Set(PlayerModel::ATTRIB_AGE, "4");
    // Five bazookas at a mercValue of 6 cost exactly 30, so 30 is enough and 29 is not.
    pm.m_stats.Set(TagEnum::MERCENARIES, 30);
    EXPECT_FALSE(pm.CanRetrain()) << "nobody hires them";
    Build(TagEnum::mercenary_camp);
    EXPECT_TRUE(pm.CanRetrain());
    pm.m_stats.Set(TagEnum::MERCENARIES, 29);
    EXPECT_FALSE(pm.CanRetrain());
}

TEST_F(ArmyStateTest, CastTacticsAreRememberedAsFarAsThereIsRoom) {
    // The 6 decoys held leave 4 of 10 places, which two heals of 2 fill. The decoys cast find no
    // room after that, the sabotage isn't remembered, and the missile takes none of these places.
    pm.m_stats.Set(TagEnum::SPELLS, 10);
    pm.GetSpellInventory().Set(TagEnum::trade_decoy, 6);
    for (const TagEnum tactic :
         {TagEnum::trade_heal, TagEnum::trade_decoy, TagEnum::trade_sabotage, TagEnum::offensive_missile})
        for (int i = 0; i < 4; ++i) pm.OnSpellCast(tactic);
    pm.SetRetrainSpells();
    EXPECT_EQ(Text(pm.GetRetrainSpells()), R"({"trade_heal":2,"offensive_missile":1})");
    pm.TryToRemoveFromRetrainSpells(TagEnum::trade_decoy);
    EXPECT_EQ(pm.GetRetrainSpells().Count(), 2) << "exactly full";
    // Seven decoys and two heals need 7 + 4 = 11 places, one more than there are, so one heal is
    // given up.
    pm.GetSpellInventory().Set(TagEnum::trade_decoy, 7);
    pm.TryToRemoveFromRetrainSpells(TagEnum::trade_decoy);
    EXPECT_EQ(Text(pm.GetRetrainSpells()), R"({"trade_heal":1,"offensive_missile":1})");
    pm.ValidateRetrainSpells();
    EXPECT_EQ(Text(pm.GetRetrainSpells()), R"({"offensive_missile":1})") << "no factory makes the other";
}

TEST_F(ArmyStateTest, NewTroopsPushRememberedOnesOut) {
    // Sets the capacity that fits the kind of troop, air or ground, and then reports that one such
    // troop was trained. The capacities are separate, so ground troops never push out a fighter,
    // nor the other way round.
    const auto expectAfterTraining = [this](TagEnum troop, int32_t room, const char* remembered) {
        pm.m_stats.Set(TroopConfig::IsAir(troop) ? TagEnum::AIR_TROOPS : TagEnum::TROOPS, room);
        pm.TryToRemoveFromRetrainArmy(troop);
        EXPECT_EQ(Text(pm.GetRetrainArmy()), remembered) << ToText(troop) << ' ' << room;
    };
    pm.m_stats.Set(TagEnum::TROOPS, 7);
    pm.GetRetrainArmy() = Counts({{TagEnum::soldier, 4}, {TagEnum::fighter, 2}});
    // Four soldiers and one archer take 6 of 7 places. The second archer would need 8 and is
    // refused, the last soldier fits. An archer counts with its configured size of 2, although the
    // model is made with 1.
    for (const TagEnum troop : {TagEnum::mrl, TagEnum::archer, TagEnum::archer, TagEnum::soldier})
        pm.AddToRetrainArmy(TroopModel(troop, 1, TagEnum::DEFAULT, 1));
    expectAfterTraining(TagEnum::heavytank, 7, R"({"soldier":5,"fighter":2,"archer":1})");
    // The trained kind gives way first: one soldier goes, although the archer would make room too.
    expectAfterTraining(TagEnum::soldier, 6, R"({"soldier":4,"fighter":2,"archer":1})");
    // From 6 places down to 3, the archer goes and then one soldier, 6 - 2 - 1 = 3.
    expectAfterTraining(TagEnum::heavytank, 3, R"({"soldier":3,"fighter":2})");
    // Two fighters would take 6 places in the air, and only one fits into 3.
    expectAfterTraining(TagEnum::fighter, 3, R"({"soldier":3,"fighter":1})");
    expectAfterTraining(TagEnum::heavytank, -5, R"({"fighter":1})");
    pm.ValidateRetrainArmy();
    EXPECT_EQ(pm.GetRetrainArmy().Count(), 0) << "never unlocked";
}

}  // namespace
}  // namespace game
