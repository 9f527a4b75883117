/*
 * Checks how a player's saved JSON record becomes a PlayerModel and turns back into JSON. A record
 * goes in through LoadData, the getters show what was understood, and GetSaveData or
 * GetReplaySaveData gives the JSON that a second model can load again. Several tests load an
 * opponent next to the home player, because loading also touches the static GlobalVars, which
 * belong to the home player. Times are compared with the fixture's clock, which stands at 1000.
 */
#include "config/settings/GuideSettings.h"
#include "config/settings/MerchantSettings.h"
#include "player/PlayerFixture.h"

namespace game {
namespace {

using testing::Contains;
using testing::HasSubstr;

struct PlayerBlobTest : PlayerTest {
    // The smallest record that loads. Both maps must be there, even if empty: a record without
    // "attribs" is refused as damaged.
    static JsonValue Empty() { return ReadJson(R"({"stats":{},"attribs":{}})"); }
};

TEST_F(PlayerBlobTest, AnEmptyRecordGivesAFreshPlayer) {
    // Has to come before the first LoadData, since the exception is expected of a model that holds
    // no record yet.
    EXPECT_THROW(pm.GetSaveData(), InvalidOperationError) << "never loaded";
    ASSERT_TRUE(pm.LoadData(Empty()));
    EXPECT_TRUE(pm.HasBeenLoaded());
    EXPECT_EQ(pm.GetAge(), 1);
    EXPECT_EQ(pm.GetNation(), TagEnum::DEFAULT);
    EXPECT_EQ(pm.GetClanId2(), -1);
    EXPECT_EQ(pm.GetCurrentStoreTab(), "treasure");
    EXPECT_EQ(pm.GetInitialStartTime(), 1000);
    // Six zeros, one for each layout whose edit time is kept.
    EXPECT_EQ(pm.m_mapEditTimes, std::vector<double>(6));
    // The counter hands out its value and then moves on, so a fresh player starts with 0 and the
    // next call gives 1.
    EXPECT_EQ(pm.GetNewUniqueId(), 0);
    EXPECT_EQ(pm.GetNewUniqueId(), 1);
    EXPECT_TRUE(pm.IsTroopUnlocked(TagEnum::soldier));
}

TEST_F(PlayerBlobTest, WhatWasWrittenReadsAndWritesTheSame) {
    // Mixes known entries with names that no reader knows, and writes some numbers as text ("7",
    // "70") or a flag as "True", so that both tolerance and preservation are tried on one record.
    const JsonValue record = ReadJson(R"({
        "name64":"QsO8cmdlcg==","id":42,"stats":{"GEMS":30,"XP":400,"stat_of_tomorrow":5},
        "attribs":{"nation":"ROME","AGE":"7","clanId":"1234","allianceName":"3","note":"\ud83c\udff0"},
        "lifetimeQuestStats":{"purchase_road":4},"m_tollCollectTimes":12345.0001,"m_league":{"id":3,"division":2,"season":9},
        "specialDealCooldownTimes":{"7":99.5},"treasurePassIdsSeen":["a","b"],"saleIds":[1,2],"m_playerLevel":3,
        "m_mapEditTimes":[1,2.5,3],"retrainData":{"m_retrainArmy":{"machinegun":12},"m_retrainGenerals":["general_mongol"]},
        "m_notification_settings":["GOLD"],"objblob_ver":570,"m_marbleBags":{"combat":{"numLuckyMarbles":2,
        "numTotalMarbles":9,"numTotalMarblesRemoved":3,"numLuckyMarblesRemoved":1}},
        "battleConsumptionHistory":{"goldLooted":"70","usedAirUnit":"True","survivors":{"machinegun":2,"unit_of_tomorrow":1}},
        "promoInfos":[{"hash":"p","m_lastSeenTime":5.5,"m_viewLength":3.0}],
        "allianceBookmarks":[{"allianceId":7,"allianceMemberCount":0},{"allianceId":8,"allianceMemberCount":3}],
        "entry_of_tomorrow":{"kept":[true,null]},"lastSeenSpecialDeal":"x"})");
    ASSERT_TRUE(pm.LoadData(record));
    EXPECT_EQ(pm.GetPlayerName(), "Bürger");
    EXPECT_EQ(pm.GetNation(), TagEnum::ROME);
    // The fraction of the stored 12345.0001 is gone in what the getter returns.
    EXPECT_EQ(pm.GetTollCollectTime(), 12345);
    EXPECT_EQ(pm.GetLeagueIcon(), "[L3_2]");
    // A shorter list fills the first places and the rest stay 0, so an index up to 5 remains
    // valid.
    EXPECT_EQ(pm.m_mapEditTimes, (std::vector<double>{1, 2.5, 3, 0, 0, 0}));
    EXPECT_EQ(pm.GetRetrainArmy()[TagEnum::machinegun], 12);
    EXPECT_EQ(pm.battleConsumptionHistory.goldLooted, 70);
    EXPECT_TRUE(pm.battleConsumptionHistory.usedAirUnit);
    EXPECT_EQ(pm.m_promoInfos["p"].lastSeenTime, 5.5);
    // The record bookmarks alliances 7 and 8, but 7 has a member count of 0 and is dropped while
    // loading.
    EXPECT_FALSE(pm.IsAllianceBookmarked(7)) << "nobody is left there";
    EXPECT_TRUE(pm.IsAllianceBookmarked(8));

    const JsonValue written = pm.GetSaveData();
    // Names this program doesn't know must come out again as they went in, or saving would wipe
    // what another client had stored.
    EXPECT_EQ(written["stats"]["stat_of_tomorrow"].ToInt(), 5);
    EXPECT_EQ(written["entry_of_tomorrow"], record["entry_of_tomorrow"]);
    EXPECT_EQ(Util::JsonSerialize(written["m_marbleBags"]), Util::JsonSerialize(record["m_marbleBags"]));
    EXPECT_EQ(written["battleConsumptionHistory"]["survivors"]["unit_of_tomorrow"].ToInt(), 1);
    EXPECT_EQ(written["attribs"]["note"].ToText(), "🏰");
    EXPECT_FALSE(pm.GetSaveData(false).Has("id"));

    PlayerModel other;
    // The trip through text shows that the written record is valid JSON and not just an equal tree
    // in memory.
    ASSERT_TRUE(other.LoadData(ReadJson(Util::JsonSerialize(written))));
    --other.travelingMerchantNumLogins;  // loading counts as one
    EXPECT_EQ(Util::JsonSerialize(other.GetSaveData()), Util::JsonSerialize(written));
}

TEST_F(PlayerBlobTest, ADamagedRecordIsNeverSavedOver) {
    // Missing maps come first, then values of the wrong type: text for a number, a list or a
    // number for a map, text for a list. The last one isn't a map at all.
    const char* damaged[] = {"{}",
                             R"({"stats":{}})",
                             R"({"stats":{"GEMS":"many"},"attribs":{}})",
                             R"({"stats":{},"attribs":{},"m_playerLevel":"high"})",
                             R"({"stats":{},"attribs":{},"m_boostInventory":[1]})",
                             R"({"stats":{},"attribs":{},"m_spellLevels":3})",
                             R"({"stats":{},"attribs":{},"treasurePassIdsSeen":"a"})",
                             "[]"};
    for (const char* text : damaged) {
        // A good load first makes HasBeenLoaded true, so the false below can only come from the
        // refused record.
        ASSERT_TRUE(pm.LoadData(Empty()));
        EXPECT_FALSE(pm.LoadData(ReadJson(text))) << text;
        EXPECT_FALSE(pm.HasBeenLoaded()) << text;
        EXPECT_THAT(lines, Contains(HasSubstr("The saved player can't be read")));
        // Without this, the message of an earlier record would satisfy the check for the next one.
        lines.clear();
    }
}

TEST_F(PlayerBlobTest, AnOpponentsRecordChangesNothingOfThisGame) {
    // Both globals get values that differ from the record's "USD" and 1, so that a leak from the
    // opponent would show.
    GlobalVars::CurrencyCode = "EUR";
    GlobalVars::ForceDisableIdle = false;
    PlayerModel opponent;
    ASSERT_TRUE(opponent.LoadData(ReadJson(R"({"stats":{"GOLD":500,"force_disable_idle":1},"attribs":{},
        "id":9,"currencyCode":"USD","networks":{"a":1},"m_currentBaseLayout":99,"m_currentWorldWarLayout":-3})")));
    EXPECT_EQ(GlobalVars::CurrencyCode, "EUR");
    EXPECT_FALSE(GlobalVars::ForceDisableIdle);
    EXPECT_EQ(opponent.m_stats.Get(TagEnum::GOLD), 500);
    // The record asks for layouts 99 and -3. Neither is a valid index, so both getters fall back
    // to 0.
    EXPECT_EQ(opponent.GetActiveBaseLayout(), 0) << "a place in a list, from outside";
    EXPECT_EQ(opponent.GetActiveWarBaseLayout(), 0);
    // The entry isn't applied to this game, yet it is kept for writing.
    EXPECT_TRUE(opponent.GetSaveData()["networks"].Has("a"));
}

TEST_F(PlayerBlobTest, LoadingCountsAsALoginOfTheMerchant) {
    JsonValue record = Empty();
    record.Set("travelingMerchantNumLogins", 3);
    // The period ends at 2000.5 and the clock shows 1000, so the login is added to the stored 3.
    record.Set("travelingMerchantLoginResetTime", 2000.5);
    pm.LoadData(record);
    EXPECT_EQ(pm.travelingMerchantNumLogins, 4);
    // Now the period is over. The record still says 3, but counting restarts at 1 and a new period
    // begins from the present time.
    record.Set("travelingMerchantLoginResetTime", 10.5);
    pm.LoadData(record);
    EXPECT_EQ(pm.travelingMerchantNumLogins, 1);
    EXPECT_EQ(pm.travelingMerchantLoginResetTime, 1000 + GlobalVars::TravelingMerchantLoginReset);
}

TEST_F(PlayerBlobTest, TheOneOfferOfOlderClientsIsKnownAsEverySort) {
    PlayerModel opponent;
    // The opponent loads first. If it registered its offer too, that would show in the global list
    // checked below.
    for (PlayerModel* model : {&opponent, &pm})
        ASSERT_TRUE(
            model->LoadData(ReadJson(R"({"stats":{},"attribs":{},"promoHash":"old","promoWinLastSeenTime":12.5})")));
    EXPECT_EQ(pm.m_saleInfos["old"].lastSeenTime, 12.5);
    EXPECT_EQ(GlobalVars::SaleHashes, std::vector<std::string>{"old"}) << "of the home player alone";
    pm.RemovePopupInfo("old");
    // Counts can't be negative, so a sum of 0 means that both maps are empty.
    EXPECT_EQ(pm.m_promoInfos.Count() + pm.m_saleInfos.Count(), 0);
    EXPECT_TRUE(GlobalVars::SaleHashes.empty() && GlobalVars::PromoHashes.empty());
    // The list is static and would outlive the test.
    GlobalVars::ConditionalSaleHashes.clear();
}

TEST_F(PlayerBlobTest, MilestonesComeFromFlagsOrFromOldStats) {
    // Forty places need more than one 32-bit word, so the flags are spread over two. A stat's
    // index in this list is its bit: index 1 is bit 1 of the first word, index 33 is bit 1 of the
    // second, and either gives the value 2.
    GlobalVars::FtueStats.assign(40, TagEnum::NULL_TAG);
    GlobalVars::FtueStats[1] = TagEnum::STAT_FTUE_ROAD;
    GlobalVars::FtueStats[33] = TagEnum::STAT_FTUE_GLORY;
    ASSERT_TRUE(pm.LoadData(ReadJson(R"({"stats":{"STAT_FTUE_ROAD":1},"attribs":{}})")));
    EXPECT_EQ(pm.GetSaveData()["ftueStats2"], ReadJson(R"(["2","0"])"));
    // The old stat counts 1 and the flag made from it counts 1 more.
    EXPECT_EQ(pm.GetTotalStat(TagEnum::STAT_FTUE_ROAD), 2) << "stat and flag";

    // The other way round: only the second word has bit 1 set, which is index 33, so GLORY is
    // reached and ROAD isn't.
    ASSERT_TRUE(pm.LoadData(ReadJson(R"({"stats":{},"attribs":{},"ftueStats2":["0","2"]})")));
    EXPECT_EQ(pm.GetTotalStat(TagEnum::STAT_FTUE_ROAD), 0);
    EXPECT_EQ(pm.GetTotalStat(TagEnum::STAT_FTUE_GLORY), 2) << "the stat came back from its flag";
}

TEST_F(PlayerBlobTest, AReplayKeepsWhatTheCityAdds) {
    pm.m_stats.SetNonPersistent(TagEnum::STEALING_BONUS, 7);
    pm.m_attackBlessings = {TagEnum::event_power_plant};
    PlayerModel attacker;
    // The home player was not loaded here, so making replay data must work without a record,
    // unlike GetSaveData.
    ASSERT_TRUE(attacker.LoadData(pm.GetReplaySaveData()));
    EXPECT_EQ(attacker.m_stats.GetNonPersistent(TagEnum::STEALING_BONUS), 7);
    EXPECT_EQ(attacker.m_attackBlessings, pm.m_attackBlessings);
}

TEST_F(PlayerBlobTest, LayoutsOfTheEditorAreOnlyShown) {
    pm.SetActiveBaseLayout(3);
    // Valid indexes are 0 to 2. An index outside is ignored and the former choice stays.
    EXPECT_EQ(pm.GetActiveBaseLayout(), 0) << "there are three";
    pm.SetActiveBaseLayout(2);
    // From here on a chosen layout is only what the editor shows. The 2 set just before must
    // survive underneath.
    GlobalVars::inMapEditorMode = GlobalVars::useWorldWarLayout = true;
    pm.SetActiveBaseLayout(1);
    EXPECT_EQ(pm.GetActiveBaseLayout(), 1);
    EXPECT_EQ(pm.GetActiveWarBaseLayout(), 0);
    // The second argument picks the war layout instead of the one for the home city.
    pm.SetActiveBaseLayout(1, true);
    EXPECT_EQ(pm.GetActiveWarBaseLayout(), 1);
    GlobalVars::inMapEditorMode = GlobalVars::useWorldWarLayout = false;
    EXPECT_EQ(pm.GetActiveBaseLayout(), 2);
}

TEST_F(PlayerBlobTest, NamedEventsReachWhoeverListens) {
    int heard = 0;
    EventMgr events;
    // Both callbacks share the same owner. Adding the one for "b" makes it the owner's remembered
    // callback, so the removal for "a" finds nothing to take away. "a" then adds 1, "b" adds 10
    // and "c" reaches nobody: 11.
    events.AddListener("a", this, [&] { ++heard; });
    events.AddListener("b", this, [&] { heard += 10; });
    events.RemoveListener("a", this);  // only the last callback of a listener is known
    events.Dispatch("a");
    events.Dispatch("b");
    events.Dispatch("c");
    EXPECT_EQ(heard, 11);
}

}  // namespace
}  // namespace game
