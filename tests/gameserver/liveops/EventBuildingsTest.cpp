/*
 * Plays through buildings that stay for a limited time, and the ship at the crown dock, in the
 * running game. A test builds one, acts on it through its helpers or the buttons of a window, lets
 * game time pass with Pass and looks at the player's totals or whether the object still exists.
 * Time has to be passed explicitly before removals and countdowns show.
 */
#include "app/simulation/MainFeatureObjects.h"
#include "config/tags/Tag.h"
#include "gameserver/PurchasesFixture.h"
#include "liveops/events/buildings/EventBuildingHelper.h"
#include "liveops/events/buildings/EventHarvestHelper.h"
#include "liveops/events/buildings/EventSpellFactoryHelper.h"

namespace game {
namespace {

class EventBuildingsTest : public PurchasesTest {
  protected:
    // The base class prepares the game first; AdvanceTo works on what it has set up.
    void SetUp() override {
        PurchasesTest::SetUp();
        AdvanceTo(7);
    }
    // The kind is looked up by its text, so a misspelt one isn't noticed by the compiler.
    static EntityController& Lend(const char* kind) { return Build(Tag::GetTagFromString(kind), 3); }
};

TEST_P(EventBuildingsTest, AHarvestThatFindsNoRoomWaits) {
    EntityController& villa = Lend("event_villa");
    const int amount = villa.Get<EventHarvestHelper>()->GetBonus()->GetAmount(villa),
              most = Main::pm()->GetTotalMaxStat(TagEnum::GOLD);
    // The test leaves room for 600, so the bonus has to be larger for anything to be left waiting.
    ASSERT_GT(amount, 600);
    SetTotal(TagEnum::GOLD, most);
    EXPECT_FALSE(villa.CanHarvest());
    // Only 600 fit in, and the total ends at its limit. The rest isn't lost: with the store
    // emptied, the next harvest yields exactly the amount less 600.
    SetTotal(TagEnum::GOLD, most - 600);
    villa.DoHarvest({.single = true, .showParticles = false});
    EXPECT_EQ(Total(TagEnum::GOLD), most);

    SetTotal(TagEnum::GOLD, 0);
    ASSERT_TRUE(villa.CanHarvest());
    villa.DoHarvest({.single = true, .showParticles = false});
    EXPECT_EQ(Total(TagEnum::GOLD), amount - 600);
    EXPECT_FALSE(villa.CanHarvest()) << "until tomorrow";
}

TEST_P(EventBuildingsTest, ACampFillsUpItsTactic) {
    EntityController& camp = Lend("event_zulu_camp");
    auto& factory = *camp.Get<EventSpellFactoryHelper>();
    const TagEnum tactic = Tag::GetTagFromString("event_summon_impi_army_level_3");
    const auto owned = [&] { return Main::pm()->GetSpellCount(tactic); };
    // One is owned beforehand, so the first collection raises the count to 2.
    Main::pm()->AddToSpellInventory(tactic);
    factory.CollectSpellOrTroop();
    EXPECT_EQ(owned(), 2);
    factory.CollectSpellOrTroop();
    EXPECT_EQ(owned(), 2) << "new ones come tomorrow";
    // Skips the wait, so only the lack of room can stop this collection. It is refused with a
    // banner and doesn't start a new wait, so the tactic can be fetched once there is room.
    factory.ForceToBeReady();
    factory.CollectSpellOrTroop();
    EXPECT_EQ(owned(), 2);
    EXPECT_NE(Banner(), "") << "there is no room";
    EXPECT_FALSE(factory.OnCooldown());
}

TEST_P(EventBuildingsTest, WhatASafeHouseLendsGoesWithIt) {
    const TagEnum tactic = Tag::GetTagFromString("event_spellfactory_agents");
    EntityController& house = Lend("event_safe_house");
    EXPECT_EQ(Main::pm()->GetSpellCount(tactic), 1);
    EXPECT_EQ(Main::pm()->GetSpellLevel(tactic), 3);
    // The time runs out at once, but the house and what it lent are only checked after a second of
    // game time.
    house.Get<EventBuildingHelper>()->SetDuration(0, false);
    Pass(1);
    EXPECT_FALSE(TagQuery::First(TagEnum::event_safe_house));
    EXPECT_EQ(Main::pm()->GetSpellCount(tactic), 0);
}

TEST_P(EventBuildingsTest, DestroyingOneCountsDownFirst) {
    Lend("event_villa").Get<EventBuildingHelper>()->DisplayDestroyPopup();
    const auto label = [] { return Get<engine::Label>("OkCancelWin/doButtonLabel")->Text(); };
    // The label is read 0.2, 0.7 and 1.2 seconds in, and each round presses the button too early.
    // The villa must still be there after each press; only the one under "Destroy" counts.
    for (const char* left : {"3", "2", "1"}) {
        Pass(0.2);
        EXPECT_EQ(label(), left);
        Press("OkCancelWin/doButton");
        EXPECT_TRUE(TagQuery::First(TagEnum::event_villa));
        Pass(0.3);
    }
    Pass(0.5);
    EXPECT_EQ(label(), "Destroy");
    Press("OkCancelWin/doButton");
    Pass(1);
    EXPECT_FALSE(TagQuery::First(TagEnum::event_villa));
}

TEST_P(EventBuildingsTest, AShipWhosePassEndsMeanwhileLeaves) {
    PlayerModel& player = *Main::pm();
    // Replaces what the player knows about passes with the given list, as an answer from the
    // server would.
    const auto tell = [&player](const char* passes) {
        player.sm.LoadAllDailyLoginBonusData(JsonValue::MakeMap({{"daily_login_bonuses", passes}}), false);
    };
    for (const auto& [id, offer] : Main::gameConfig().treasurePassEventConfigs) player.AddTreasurePassIdSeen(id);
    player.SimAdd(TagEnum::STAT_FTUE_TREASURE_PASS_UPDATE, 1);
    // One day is claimed and the second can be claimed right away, so the ship has something to
    // hand over.
    tell(R"([{"id": "trip", "numDaysLeft": 1, "nextClaimTime": 0, "claimedDays": [true, false]}])");
    Main::PlaceCrownDock();
    Pass(3);
    EntityController& dock = *TagQuery::First(TagEnum::crown_dock);
    ASSERT_TRUE(dock.CanHarvest());
    // The same pass without any days left and its second day still unclaimed. The dock was ready
    // to be harvested a moment ago and has to notice the change by itself.
    tell(R"([{"id": "trip", "numDaysLeft": 0, "nextClaimTime": -1, "claimedDays": [true, false]}])");
    Pass(1);
    EXPECT_TRUE(dock.IsTreasurePassMissedFinalClaim()) << "the player is told of it";
    Pass(40);
    EXPECT_FALSE(TagQuery::First(TagEnum::crownPassBoatContainer));
}

// Tests with a parameter don't run without values for it; these run once, with English.
INSTANTIATE_TEST_SUITE_P(InEnglish, EventBuildingsTest, testing::Values("en_US"));

}  // namespace
}  // namespace game
