/*
 * Checks when offers and sales are shown to the player, when they come back, and which records
 * about them are kept. The tests file offers into the configuration, pretend to look at them for
 * some seconds and move the clock forward. Whether a hash belongs to a sale is reported by CanSee
 * through isSale, which the later calls need. The constructor sets short limits so that small
 * steps of the clock are enough.
 */
#include "config/settings/StoreSettings.h"
#include "liveops/offers/PromoConfig.h"
#include "player/ArmyFixture.h"

namespace game {
namespace {

using testing::ElementsAre;

struct OffersTest : PlayerArmyTest {
    static constexpr int64_t DAY = 86400;

    OffersTest() {
        // A look of 5 seconds counts as seen, and a shorter one hides the offer for 100. A sale
        // that runs long enough counts as unseen again after 500.
        GlobalVars::MultipopViewLengthSec = 5;
        GlobalVars::MultipopCooldownTimeSec = 100;
        GlobalVars::ExtendedSaleResetThresholdSec = 30;
        GlobalVars::ExtendedSaleViewResetTimeSec = 500;
        pm.m_stats.Set(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);
    }
    // The hash lists are global and would otherwise reach the next test, where one expects to find
    // only its own promo.
    ~OffersTest() override { GlobalVars::ResetPopupHashes(); }

    // It began in 1970.
    static void File(GameConfig::Offers& offers, const std::string& hash, int64_t endSecond) {
        // The local pointer shares the object with the configuration, so the dates set below reach
        // the filed offer.
        const auto offer = offers.GetOrAdd(hash) = std::make_shared<PromoConfig>();
        offer->startDate = FromEpochMilliseconds(0);
        offer->endDate = FromEpochMilliseconds(endSecond * 1000);
    }
    bool CanSee(const std::string& hash) { return pm.CanSeePromo(hash, isSale); }
    void Watch(const std::string& hash, float seconds) {
        // Called for its effect on isSale, which must match this hash before the two calls below
        // pass it on.
        CanSee(hash);
        pm.SetPromoWinLastSeenTime(hash, isSale, false);
        pm.UpdatePromoViewTime(hash, isSale, false, seconds);
    }

    GameConfig& config = Main::gameConfig();
    bool isSale = false;
};

TEST_F(OffersTest, AnOfferComesAgainUntilItWasSeenLongEnough) {
    File(config.promoConfigs, "promo", DAY);
    EXPECT_TRUE(CanSee("promo") && !isSale);
    Watch("promo", 3);
    EXPECT_FALSE(CanSee("promo"));
    engine::Clock::Advance(100);
    EXPECT_TRUE(CanSee("promo"));
    Watch("promo", 3);
    // Two looks of 3 seconds make 6, but each is measured alone against the 5 needed.
    EXPECT_FALSE(pm.HasSeenPromo("promo", false, false)) << "short looks don't add up";
    Watch("promo", 5);
    engine::Clock::Advance(1000);
    EXPECT_FALSE(CanSee("promo"));
    EXPECT_THAT(GlobalVars::PromoHashes, ElementsAre("promo"));
}

TEST_F(OffersTest, OnlyALongSaleCountsAsUnseenAgain) {
    GlobalVars::ExtendedSaleResetThresholdSec = 2 * DAY;
    // The offers start at second 0, so the end is also the length. One second under the threshold
    // is short, exactly on it is long.
    File(config.saleConfigs, "short", 2 * DAY - 1);
    File(config.saleConfigs, "long", 2 * DAY);
    for (const char* hash : {"short", "long"}) Watch(hash, 9);
    engine::Clock::Advance(501);
    EXPECT_FALSE(CanSee("short"));
    EXPECT_TRUE(CanSee("long") && isSale);
    pm.m_stats.Set(TagEnum::STAT_FTUE_INITIAL_FINISHED, 0);
    EXPECT_FALSE(CanSee("long") || CanSee("unknown"));
}

TEST_F(OffersTest, AnOfferThatIsOverHidesNoOther) {
    EXPECT_FALSE(pm.CanSeePromo());
    // It ended at second 10, before the present time, so it must not count as an offer to show.
    File(config.promoConfigs, "over", 10);
    EXPECT_FALSE(pm.CanSeePromo());
    File(config.saleConfigs, "sale", DAY);
    EXPECT_TRUE(pm.CanSeePromo());
}

TEST_F(OffersTest, OffersGreetThePlayerOnceADay) {
    File(config.saleConfigs, "seen", 5 * DAY);
    File(config.saleConfigs, "unseen", 5 * DAY);
    EXPECT_TRUE(pm.CanSeePromo());
    // One look closes the greeting for the unseen sale as well, until 18 hours have passed.
    Watch("seen", 1);
    EXPECT_FALSE(pm.CanSeePromo());
    engine::Clock::Advance(18 * 3600);
    EXPECT_TRUE(pm.CanSeePromo());
}

TEST_F(OffersTest, ViewsOfOffersThatAreGoneAreForgotten) {
    File(config.promoConfigs, "promo", DAY);
    GlobalVars::TravelingMerchantHash = "merchant";
    // Four views are recorded and three stay. Only "promo" is in the configuration, but the
    // treasure pass and the merchant are kept without it, the latter even after its hash was
    // cleared.
    for (const char* hash : {"gone", "promo", "treasurePass", "merchant"})
        pm.SetPromoWinLastSeenTime(hash, false, false);
    GlobalVars::TravelingMerchantHash.clear();
    pm.CleanUpPromoInfos();
    EXPECT_EQ(pm.m_promoInfos.Count(), 3);
    EXPECT_FALSE(pm.m_promoInfos.ContainsKey("gone"));
}

TEST_F(OffersTest, TheDailyPopupComesOnceADayAndOnlyAtHome) {
    engine::Clock::Advance(DAY);
    EXPECT_FALSE(pm.CheckShowDailyPopup()) << "without anything to show";
    File(config.promoConfigs, "news", 5 * DAY);
    PromoConfig::SetHashLists();
    Main::SetCurrentPlayState(GamePlayState::Visit);
    EXPECT_FALSE(pm.CheckShowDailyPopup());
    Main::SetCurrentPlayState(GamePlayState::Home);
    // Showing the popup must also ask for a save, so that the time of it is kept.
    EXPECT_TRUE(pm.CheckShowDailyPopup() && TakeSaveRequest());
    // One second before 18 hours it is still too early, and exactly at 18 hours the popup comes
    // again.
    engine::Clock::Advance(18 * 3600 - 1);
    EXPECT_FALSE(pm.CheckShowDailyPopup());
    engine::Clock::Advance(1);
    EXPECT_TRUE(pm.CheckShowDailyPopup());
}

TEST_F(OffersTest, OnlySalesThatHaveNotBegunAreTracked) {
    // "gone" has no configuration and "over" has ended, so both are dropped. "waiting" keeps its
    // count of 2, and "new" gets a record of its own.
    for (const char* hash : {"gone", "over", "waiting"}) pm.AddConditionalInfo(hash).currentFullfillSessionAmount = 2;
    File(config.conditionalSaleConfigs, "over", 10);
    File(config.conditionalSaleConfigs, "waiting", 0);
    File(config.conditionalSaleConfigs, "new", 0);
    pm.InitConditionals();
    EXPECT_EQ(pm.m_conditionalInfos.Count(), 2);
    EXPECT_EQ(pm.m_conditionalInfos["waiting"].currentFullfillSessionAmount, 2);
    EXPECT_TRUE(pm.GetConditionalInfo("new"));
}

TEST_F(OffersTest, ASaleThatBeganElsewhereIsShownOnceAtHome) {
    pm.m_pendingTargetConditionalHash = "sale";
    Main::SetCurrentPlayState(GamePlayState::Visit);
    // The refusal during a visit must leave the hash pending, or nothing would be shown at home.
    // The first showing there uses it up.
    EXPECT_FALSE(pm.CheckConditionalSaleStatus(true));
    Main::SetCurrentPlayState(GamePlayState::Home);
    EXPECT_TRUE(pm.CheckConditionalSaleStatus());
    EXPECT_FALSE(pm.CheckConditionalSaleStatus());
}

}  // namespace
}  // namespace game
