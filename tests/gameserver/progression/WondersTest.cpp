/*
 * Plays wonders through their whole life: a site is begun, its stages are paid, its power is
 * collected, and it is exchanged for another. The fixture makes the price small and the work
 * short, and the tests compare the client's totals with what the server has stored. A restart or
 * an exchange makes new objects, so wonders are then looked up again by kind. The embassy and its
 * coalitions are tested here too, and a last test checks the texts of the info windows.
 */
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/tags/Tag.h"
#include "features/Stock.h"
#include "gameserver/PurchasesFixture.h"
#include "progression/collections/CoalitionConfig.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "progression/collections/EmbassyHelper.h"
#include "progression/wonders/TreatyHelper.h"
#include "progression/wonders/WonderHelper.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "ui/info/WinMgrInfo.h"
#include "world/entity/StatsHelper2.h"

namespace game {
namespace {

// Begin() gives an unfinished site, Finish() pays for the rest, and BuildWonder() does both.
// Wonders that stand at the same time in one test get different places, such as 0, 5 and 9.
class WondersTest : public PurchasesTest {
  protected:
    // The rules belong to the shared configuration, so a change made here holds for all wonders of
    // that kind, also for one that is already begun.
    static WonderHelperConfig& Rules(TagEnum kind) {
        return const_cast<WonderHelperConfig&>(*EntityConfig::Get(kind)->wonderHelperConfig);
    }
    // It costs 1000 food, in three stages of a minute.
    static void Ease(TagEnum kind) {
        WonderHelperConfig& rules = Rules(kind);
        rules.contributionType = TagEnum::FOOD;
        rules.contributionAmount = rules.originalContributionAmount = 1000;
        rules.workTime = 60;
        rules.numCitizens = rules.overrideNumCitizens = 1;
    }
    // The rules are eased before the site is built, and the site is inserted before its
    // construction starts, so the server knows the building when the first stage is reported.
    static WonderHelper& Begin(TagEnum kind, int place = 0) {
        Ease(kind);
        EntityController& site = Build(kind, 1, place);
        Main::InsertEntity(site);
        auto& wonder = *site.Get<WonderHelper>();
        wonder.StartConstruction();
        Pass(0.5);
        return wonder;
    }
    // Food is filled up before each stage, so no earlier spending can stop the work. The loop has
    // no other limit: the kind has to be eased first, or 1000 food may not pay for a stage.
    // Completing the last stage is not enough, FinishConstruction() is a step of its own.
    static WonderHelper& Finish(WonderHelper& wonder) {
        while (wonder.IsUnderConstruction()) {
            SetTotal(TagEnum::FOOD, 1000);
            wonder.InstantContributeResources();
            Pass(0.3);
        }
        wonder.FinishConstruction();
        Pass(0.3);
        EXPECT_TRUE(wonder.IsConstructed());
        return wonder;
    }
    static WonderHelper& BuildWonder(TagEnum kind, int place = 0) { return Finish(Begin(kind, place)); }
    // Looks the wonder up anew on each call, for references taken before a Restart() or
    // ReplaceWonder() no longer lead to the current one. One of that kind must exist, as the
    // result is used unchecked.
    static WonderHelper& Find(TagEnum kind) { return *TagQuery::FirstOfKind(kind)->Get<WonderHelper>(); }
    // Crowns are kept as GEMS in the stats of the player's saved model. The answer is -1 if no
    // model is stored.
    int64_t StoredCrowns() const {
        gameserver::Database database = Stored();
        auto rows = database.Query("SELECT data ->> '$.stats.GEMS' FROM blobs WHERE player = ? AND type = 'model'",
                                   Main::GetUserId());
        return rows.Next() ? rows.Number(0) : -1;
    }
    // Reads the server's own account, while Total() tells what the client believes. Besides
    // currencies it holds notes such as when a wonder was last paid.
    int64_t Amount(const std::string& name) const {
        gameserver::Database database = Stored();
        return gameserver::ReadAmount(database, Main::GetUserId(), name);
    }
};

// A stage costs a third of 1000, rounded down to 333, which leaves 667. Cancelled after Pass(2) it
// returns everything; after Pass(12) it returns half, 333 / 2 = 166, so 833 remain. No stage
// counts as complete in either case.
TEST_P(WondersTest, StagesArePaidAndACancelledOneGivesPartBack) {
    AdvanceTo(3);
    WonderHelper& wonder = Begin(TagEnum::wonder_pyramid);
    SetTotal(TagEnum::FOOD, 1000);
    ASSERT_TRUE(wonder.CanContribute());
    wonder.ContributeResources();
    EXPECT_EQ(Total(TagEnum::FOOD), 667);
    Pass(2);
    wonder.CancelWork();  // at once
    EXPECT_EQ(Total(TagEnum::FOOD), 1000);
    Pass(0.5);
    wonder.ContributeResources();
    Pass(12);
    wonder.CancelWork();
    EXPECT_EQ(Total(TagEnum::FOOD), 1000 - 333 + 166);
    EXPECT_EQ(wonder.NumStagesComplete(), 0);

    Pass(0.5);
    wonder.ContributeResources();
    // The running stage must have reached the server before the restart, or there would be nothing
    // to continue.
    Settle();
    Restart();
    EXPECT_TRUE(Find(TagEnum::wonder_pyramid).IsUpgrading());
    // Drops what was logged up to and during the restart, so the check at the end judges only what
    // comes after it.
    log.clear();
    Ease(TagEnum::wonder_pyramid);
    // The limit of 100 rounds, 200 in all against a work time of 60, lets a stage that never ends
    // fail the test instead of hanging it.
    for (int i = 0; i < 100 && Find(TagEnum::wonder_pyramid).IsUpgrading(); ++i) Pass(2);  // the clocks differ
    EXPECT_FALSE(Find(TagEnum::wonder_pyramid).IsUpgrading());
    const int xp = Total(TagEnum::XP);
    Finish(Find(TagEnum::wonder_pyramid));
    // The first stage ended before the XP was read, so only the other two of the three are
    // counted.
    EXPECT_EQ(Total(TagEnum::XP) - xp, Find(TagEnum::wonder_pyramid).GetStageXp() * 2);
    EXPECT_TRUE(log.empty()) << log;
}

TEST_P(WondersTest, WhatAWonderGivesGrowsWithTheAgeAtOnce) {
    AdvanceTo(5);
    const EntityController &pyramid = BuildWonder(TagEnum::wonder_pyramid).Entity(),
                           &colosseum = BuildWonder(TagEnum::wonder_colosseum, 5).Entity();
    // Reads both wonders at the time of the call. The pyramid's gift is a higher maximum of gold,
    // the colosseum's is a stat of its own, so both kinds of stats are covered.
    const auto given = [&] {
        return std::pair(pyramid.GetMaxStats().Get(TagEnum::GOLD), colosseum.GetStats().Get(TagEnum::wonder_heal));
    };
    const auto before = given();
    AdvanceTo(6);
    const auto after = given();
    EXPECT_GT(after.first, before.first);
    EXPECT_GT(after.second, before.second);
    // Applying the stats a second time has to replace them and not add to them, so the values must
    // stay as they were.
    for (const TagEnum kind : {TagEnum::wonder_pyramid, TagEnum::wonder_colosseum})
        Find(kind).ApplyLibraryDependentStats();  // as after a restart
    EXPECT_EQ(given(), after);
}

TEST_P(WondersTest, APowerIsCollectedOnceInItsCooldown) {
    AdvanceTo(9);
    const int64_t before = Amount("RUBIES");
    WonderHelper& statue = BuildWonder(TagEnum::wonder_statue_of_liberty);
    statue.DoHarvest({.single = true});
    // The second tap comes before any answer to the first and must bring nothing.
    statue.DoHarvest({.single = true});
    Settle();
    const int64_t given = Amount("RUBIES") - before;
    EXPECT_GE(given, 5);
    EXPECT_LT(given, 16);
    EXPECT_FALSE(statue.IsReady());
    Restart();
    WonderHelper& stored = Find(TagEnum::wonder_statue_of_liberty);
    EXPECT_FALSE(stored.IsReady());
    EXPECT_EQ(Main::pm()->sm.GetCurrency(TagEnum::RUBIES), before + given);

    WonderHelper& pyramid = BuildWonder(TagEnum::wonder_pyramid, 5);
    const int64_t items = Held("archive_speedup_building!2");
    pyramid.DoHarvest({.single = true});
    Settle();
    // Saves the pyramid once more after its harvest. That must not bring a second item, so the
    // count stays at one more than before.
    Main::UpdateEntity(*TagQuery::FirstOfKind(TagEnum::wonder_pyramid));
    Settle();
    EXPECT_EQ(Held("archive_speedup_building!2"), items + 1);
    // The pyramid is exchanged for the gardens and back. Its cooldown has to outlast the absence,
    // or a round trip would make the power ready again.
    pyramid.ReplaceWonder(TagEnum::wonder_hanging_gardens, {.instant = true});
    Pass(2);
    Find(TagEnum::wonder_hanging_gardens).ReplaceWonder(TagEnum::wonder_pyramid, {.instant = true});
    Pass(2);
    EXPECT_TRUE(Find(TagEnum::wonder_pyramid).OnCooldown()) << "also after it was away";

    // Without this the checks below would prove nothing, since a statue that is ready anyway needs
    // no atomium.
    ASSERT_TRUE(Find(TagEnum::wonder_statue_of_liberty).OnCooldown());
    // The atomium makes the other wonders ready, after a question that has to be confirmed, and
    // goes into its own cooldown.
    BuildWonder(TagEnum::wonder_atomium, 9).DoHarvest({.single = true});
    Pass(0.5);
    Press("OkCancelWin/doButton");
    EXPECT_TRUE(Find(TagEnum::wonder_statue_of_liberty).IsReady());
    EXPECT_TRUE(Find(TagEnum::wonder_pyramid).IsReady());
    EXPECT_FALSE(Find(TagEnum::wonder_atomium).IsReady());

    // As an earlier version has stored it.
    const int64_t rubies = Amount("RUBIES"), lastPaid = Amount("paid wonder_statue_of_liberty");
    gameserver::Database database = Stored();
    database.Run("DELETE FROM amounts WHERE name LIKE 'readied %'");
    // One past the statue's last payment, so it was made ready after it was paid, and the server
    // has to pay again. With the single entries deleted, this common one is all that says so.
    gameserver::SetAmount(database, Main::GetUserId(), "wonders readied", lastPaid + 1);
    Find(TagEnum::wonder_statue_of_liberty).DoHarvest({.single = true});
    Settle();
    EXPECT_GT(Amount("RUBIES"), rubies);
}

// It gives a share of every harvest, and raises the player's stats.
TEST_P(WondersTest, AnExchangedWonderLosesExactlyWhatItGave) {
    AdvanceTo(9);
    const int discount = Total(TagEnum::WONDER_COST_DISCOUNT);
    WonderHelper& gardens = BuildWonder(TagEnum::wonder_hanging_gardens);
    SetTotal(TagEnum::FOOD, 100);
    // Of a harvest of 55 food the gardens add 5, so 100 becomes 105. The harvest itself is not
    // added by this call.
    gardens.ProcessWonderPower(TagEnum::wonder_harvest, TagEnum::FOOD, 55);
    EXPECT_EQ(Total(TagEnum::FOOD), 105);
    // The exchange is paid from the player's resources, so gold is filled to its maximum first.
    SetTotal(TagEnum::GOLD, Main::pm()->GetTotalMaxStat(TagEnum::GOLD));
    gardens.ReplaceWonder(TagEnum::wonder_pyramid, {.take_resources = true, .instant = true});
    Pass(2);
    EXPECT_FALSE(TagQuery::FirstOfKind(TagEnum::wonder_hanging_gardens));
    WonderHelper& pyramid = Find(TagEnum::wonder_pyramid);
    EXPECT_TRUE(pyramid.IsConstructed());
    // The same call on the pyramid must add nothing: the share of harvests left with the gardens.
    pyramid.ProcessWonderPower(TagEnum::wonder_harvest, TagEnum::FOOD, 55);
    EXPECT_EQ(Total(TagEnum::FOOD), 105);

    BuildWonder(TagEnum::wonder_statue_of_liberty, 6);
    EXPECT_EQ(Total(TagEnum::WONDER_COST_DISCOUNT), discount + 5);
    // Applied again, the discount must still be 5 above the start and not 10.
    Find(TagEnum::wonder_statue_of_liberty).ApplyLibraryDependentStats();
    EXPECT_EQ(Total(TagEnum::WONDER_COST_DISCOUNT), discount + 5);
    SetTotal(TagEnum::GOLD, Main::pm()->GetTotalMaxStat(TagEnum::GOLD));
    Find(TagEnum::wonder_statue_of_liberty)
        .ReplaceWonder(TagEnum::wonder_eiffel_tower, {.take_resources = true, .instant = true});
    Pass(2);
    EXPECT_EQ(Total(TagEnum::WONDER_COST_DISCOUNT), discount);
    EXPECT_TRUE(TagQuery::FirstOfKind(TagEnum::wonder_eiffel_tower)->Get<TreatyHelper>());
}

// Reads the configuration, so that wonders that are added later are tested too.
TEST_P(WondersTest, EveryWonderRaisesItsStatsUntilItIsExchanged) {
    AdvanceTo(12);
    for (const auto& [kind, entity] : Main::gameConfig().entities) {
        if (!entity->wonderHelperConfig) continue;
        SCOPED_TRACE(ToText(kind));
        // The totals have to be read before the wonder is built. The pointers lead into the
        // configuration, which outlives each round of the loop.
        std::vector<std::pair<const WonderBonus*, int>> raised;  // with the player's total before
        for (const TagEnum power : {TagEnum::wonder_player_stat, TagEnum::wonder_road_bonus})
            for (const WonderBonus& bonus : entity->wonderHelperConfig->GetWonderBonus(power))
                raised.emplace_back(&bonus, Total(bonus.key));
        WonderHelper& wonder = BuildWonder(kind);
        // The road bonus is added by a call of its own here, so that it is present when the totals
        // are compared.
        wonder.AddWonderRoadBonus();
        // Expects each stat to rise by this one bonus. If a wonder had two bonuses for the same
        // stat, the sum of both would fail here and the check would need to add them up.
        for (const auto& [bonus, before] : raised)
            EXPECT_EQ(Total(bonus->key), before + bonus->GetAmountWithTechModifier(*Main::pm())) << ToText(bonus->key);
        // At least the bonus, not exactly, because the building may have some of the stat without
        // it. isMax tells whether the bonus raises the limit or the current value.
        for (const WonderBonus& bonus : entity->wonderHelperConfig->GetWonderBonus(TagEnum::wonder_stat))
            EXPECT_GE((bonus.isMax ? wonder.Entity().GetMaxStats() : wonder.Entity().GetStats()).Get(bonus.key),
                      bonus.GetAmount());
        for (const WonderBonus& bonus : entity->wonderHelperConfig->GetWonderBonus(TagEnum::wonder_storage))
            EXPECT_GE(wonder.Entity().GetMaxStats().Get(bonus.key), bonus.GetAmount());

        // A wonder is not exchanged for its own kind, so the pyramid gets another successor. The
        // successor must not raise any of the compared stats itself, or they would not return to
        // their old totals.
        const TagEnum next = kind == TagEnum::wonder_pyramid ? TagEnum::wonder_stonehenge : TagEnum::wonder_pyramid;
        SetTotal(TagEnum::GOLD, Main::pm()->GetTotalMaxStat(TagEnum::GOLD));
        wonder.ReplaceWonder(next, {.take_resources = true, .instant = true});
        Pass(1);
        for (const auto& [bonus, before] : raised) EXPECT_EQ(Total(bonus->key), before) << ToText(bonus->key);
        EntityController& left = *TagQuery::FirstOfKind(next);
        // The successor is deleted and also taken out of the simulation, which frees place 0 for
        // the next kind in the loop.
        Main::DeleteGameObject(left);
        Main::RemoveFromSimulation(&left);
        Pass(0.5);
    }
}

TEST_P(WondersTest, ATapBringsTacticsAChestOrABoost) {
    AdvanceTo(12);
    BuildWonder(TagEnum::wonder_brandenberg_gate, 3).DoHarvest({.single = true});
    EXPECT_EQ(Main::pm()->GetSpellCount(Tag::GetTagFromString("wonder_drummers_aid")), 2);
    WonderHelper& temple = BuildWonder(TagEnum::wonder_lotus_temple, 9);
    temple.DoHarvest({.single = true});
    Pass(0.5);
    // The tap alone only asks; the boost starts when the question is confirmed.
    EXPECT_FALSE(temple.IsWonderBonusActive());
    Press("OkCancelWin/doButton");
    EXPECT_TRUE(temple.IsWonderBonusActive());
    WonderHelper& stones = BuildWonder(TagEnum::wonder_stonehenge, 12);
    stones.DoHarvest({.single = true});
    Pass(1);
    Press("MysteryBoxWin/openButton");
    Pass(2);
    EXPECT_TRUE(WinMgr::IsActive(WindowId::mysteryBoxRewardWin) || WinMgr::IsActive(WindowId::claimRewardWin));
    EXPECT_TRUE(stones.OnCooldown());
    // The game may have ended before it learned of the chest.
    WinMgr::CloseUIs();
    // Plays that case: the client takes the stones for ready although their chest was already
    // given. Opening it again must show no reward and must bring the cooldown back.
    stones.ResetBonusCooldown();
    stones.DoHarvest({.single = true});
    Pass(1);
    Press("MysteryBoxWin/openButton");
    Pass(2);
    EXPECT_FALSE(WinMgr::IsActive(WindowId::mysteryBoxRewardWin) || WinMgr::IsActive(WindowId::claimRewardWin));
    EXPECT_TRUE(stones.OnCooldown());
    EXPECT_TRUE(log.empty()) << log;
}

// A crash right after it must not bring the crowns back.
TEST_P(WondersTest, CrownsThatEndAJobAreSavedWithIt) {
    AdvanceTo(9);
    WonderHelper& gardens = BuildWonder(TagEnum::wonder_hanging_gardens);
    SetTotal(TagEnum::GOLD, Main::pm()->GetTotalMaxStat(TagEnum::GOLD));
    // Without the instant option the exchange runs as a job, which is what the crowns will end.
    gardens.ReplaceWonder(TagEnum::wonder_pyramid, {.take_resources = true});
    SetTotal(TagEnum::GEMS, 5000);
    Pass(1);
    // Stores the 5000 crowns first, so that the later 4930 can be told from an old value.
    Main::SavePlayerState();
    Settle();
    ASSERT_EQ(StoredCrowns(), 5000);
    ASSERT_TRUE(Find(TagEnum::wonder_pyramid).IsUpgrading());
    Find(TagEnum::wonder_pyramid).BuyThroughReplace(70);
    // Sends what is waiting and allows only a moment, so a save that came much later would not
    // hide that the crowns were missing from this one. 5000 - 70 = 4930.
    ServerHVMREST::FlushAllBatches();
    Pass(0.1);
    EXPECT_EQ(StoredCrowns(), 4930);

    WonderHelper& statue = Begin(TagEnum::wonder_statue_of_liberty, 6);
    SetTotal(TagEnum::FOOD, 1000);
    statue.ContributeResources();
    Pass(1);
    ASSERT_TRUE(statue.IsUpgrading());
    statue.DoJobBuyThrough();
    EXPECT_FALSE(statue.IsUpgrading());
    ServerHVMREST::FlushAllBatches();
    Pass(0.1);
    // The price of ending this stage is not fixed here, so the stored crowns are compared with
    // what the client has left.
    EXPECT_EQ(StoredCrowns(), Total(TagEnum::GEMS));
}

TEST_P(WondersTest, AChangeKeepsTheStagesThatItCanPay) {
    AdvanceTo(3);
    WonderHelper& wonder = Begin(TagEnum::wonder_pyramid);
    // Has to come after Begin(), which sets the amount to 1000. A stage of the pyramid now costs
    // 600 / 3 = 200 and one of stonehenge 900 / 3 = 300. Two paid stages are worth 400, which
    // covers one stage of the new wonder.
    Rules(TagEnum::wonder_pyramid).contributionAmount = 600;
    Rules(TagEnum::wonder_stonehenge).contributionAmount = 900;
    for (int stage = 0; stage < 2; ++stage) {
        SetTotal(TagEnum::FOOD, 1000);
        wonder.InstantContributeResources();
        Pass(0.5);
    }
    EXPECT_EQ(wonder.NumStagesComplete(), 2);
    wonder.ReplaceWonder(TagEnum::wonder_stonehenge, {});
    Pass(1);
    EXPECT_EQ(Find(TagEnum::wonder_stonehenge).NumStagesComplete(), 1);
    EXPECT_TRUE(Find(TagEnum::wonder_stonehenge).IsUnderConstruction());
}

TEST_P(WondersTest, TheEmbassyHoldsAsManyCoalitionsAsItsLevelAllows) {
    AdvanceTo(6);
    EntityController& building = Build(TagEnum::embassy, 0);
    building.InstantUpgrade();
    Main::InsertEntity(building);
    Settle();
    // Asks for the building on each call, since the restart below replaces it.
    auto embassy = [] { return TagQuery::First(TagEnum::embassy)->Get<EmbassyHelper>(); };
    ASSERT_EQ(embassy()->GetMaxActiveCoalitions(), 1);
    embassy()->AddCoalition(TagEnum::coalition_egypt, 1);
    Settle();
    EXPECT_EQ(embassy()->GetFlags().size(), 1U);
    embassy()->AddCoalition(TagEnum::coalition_maori, 1);  // the server has no place for it
    Settle();
    // The client must take back the coalition that was refused, and the restart shows that the
    // server never kept it.
    EXPECT_THAT(embassy()->GetActiveCoalitions(), testing::ElementsAre(TagEnum::coalition_egypt));
    Restart();
    EXPECT_THAT(embassy()->GetActiveCoalitions(), testing::ElementsAre(TagEnum::coalition_egypt));
    EXPECT_EQ(embassy()->GetFlags().size(), 1U);
    // Giving up the first coalition frees the only place, so the one refused before is now
    // accepted.
    embassy()->RemoveCoalition(TagEnum::coalition_egypt);
    Settle();
    embassy()->AddCoalition(TagEnum::coalition_maori, 1);
    Settle();
    EXPECT_THAT(embassy()->GetActiveCoalitions(), testing::ElementsAre(TagEnum::coalition_maori));
    EXPECT_EQ(CoalitionConfig::GetPrices().Count(), 4);
}

// A class of its own gives its test its own list of languages. Under the name WindowPagesTest it
// would also run with every list given for that suite.
class WonderPagesTest : public WindowPagesTest {};

TEST_P(WonderPagesTest, WondersAndCoalitionsSayWhatTheyDo) {
    for (const auto& [kind, entity] : Main::gameConfig().entities) {
        // Takes the kinds from the configuration, so a wonder or coalition added there is looked
        // at without a change here.
        if (!entity->wonderHelperConfig && !entity->coalitionHelperConfig) continue;
        SCOPED_TRACE(ToText(kind));
        WinMgr::ShowInfoWinSimple(kind, 1);
        Frame();
        LookAt(WindowId::infoWin);
    }
    EXPECT_THAT(cramped, testing::IsEmpty());
    EXPECT_TRUE(log.empty()) << log;
}

INSTANTIATE_TEST_SUITE_P(In, WonderPagesTest, testing::Values("en_US", "de_DE", "es_ES"));
INSTANTIATE_TEST_SUITE_P(InEnglish, WondersTest, testing::Values("en_US"));

}  // namespace
}  // namespace game
