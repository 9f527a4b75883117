/*
 * Checks sales that open only once the player has met their conditions. File syncs such a sale
 * under the hash "c", the tests then report deeds, spending or the end of another sale to the
 * player model, and IsMet asks whether the conditions hold. Progress is kept by the player model
 * and not in the server's record, so it has to survive a repeated sync.
 */
#include "liveops/offers/OfferFixture.h"

namespace game {
namespace {

struct ConditionalSaleTest : OfferFixture {
    // One sale named "c" with these conditions, and whatever else the record says.
    void File(const std::string& conditions, const std::string& more = R"("conditionDuration":86400)") {
        // The text in more goes between two commas, so it must be one or more complete members.
        // Passing it replaces the default duration too. An endDate of -1 sets no end: the sale
        // still runs after a test has moved the clock by two days.
        Sync(R"({"conditional_sales": [{"dataHash":"c", "id":"c", "endDate":-1, "length":600, "costType":"GEMS",
            "purchaseCost":"10", "itemQuantities":{"GOLD":5, "house!2":1}, "templateID":1, )" +
             more + R"(, "conditions":[)" + conditions + "]}]}");
    }
    bool IsMet() {
        // Also false when nothing is held for "c", so a false answer alone doesn't show that the
        // sale was filed.
        const ConditionalInfo* info = pm.GetConditionalInfo("c");
        return info && info->HasMetConditionals();
    }
};

TEST_F(ConditionalSaleTest, ItLooksLikeItsTemplateAndIsBoughtOnce) {
    File(R"({"conditionID":11,"frequency":3})");
    const PromoConfig& sale = Sale("c");
    // The picture comes from template 1 in the fixture's config, and the limit of one applies
    // though the record names none. The price arrives as text, and the level is read from the key:
    // "house!2" gives 2.
    EXPECT_EQ(sale.GetSplashURL(), "walls.png");
    EXPECT_EQ(sale.GetPurchaseLimitCount(), 1);
    EXPECT_EQ(sale.GetCostAmount(), 10);
    EXPECT_EQ(sale.GetSaleItems()[1].level, 2);
    EXPECT_FALSE(sale.IsRunning());
}

TEST_F(ConditionalSaleTest, DeedsCountWithinTheirTime) {
    File(R"({"conditionID":11,"frequency":3})");
    pm.UpdateConditional(ConditionalID::BuildingWall, 2);
    File(R"({"conditionID":11,"frequency":3})");  // another sync
    EXPECT_FALSE(IsMet());
    // Two days exceed the duration of 86400 seconds. If the first two walls still counted, the
    // next two would make four and meet the three that are needed.
    engine::Clock::Advance(2 * 86400);
    pm.UpdateConditional(ConditionalID::BuildingWall, 2);
    EXPECT_FALSE(IsMet()) << "the first two were too long ago";
    pm.UpdateConditional(ConditionalID::BuildingWall, 1);
    EXPECT_TRUE(IsMet());
    // The first check after the condition is met returns true; once the sale runs, a later check
    // returns false.
    EXPECT_TRUE(pm.CheckConditionalSaleStatus());
    EXPECT_TRUE(Sale("c").IsRunning());
    File(R"({"conditionID":11,"frequency":3})");
    EXPECT_TRUE(Sale("c").IsRunning()) << "the server may not know yet";
    EXPECT_FALSE(pm.CheckConditionalSaleStatus());
}

TEST_F(ConditionalSaleTest, SpendingBelowAThresholdCountsOnce) {
    pm.m_stats.Set(TagEnum::GEMS, 800);
    File(R"({"conditionID":12,"extraData":"500","frequency":1})");
    pm.SimSubtract(TagEnum::GEMS, 100);
    EXPECT_FALSE(IsMet());
    // 800 - 100 - 200 leaves exactly 500, and reaching the threshold is enough. The next purchase
    // starts from there and isn't counted again.
    pm.SimSubtract(TagEnum::GEMS, 200);
    EXPECT_TRUE(IsMet());
    pm.SimSubtract(TagEnum::GEMS, 100);
    EXPECT_EQ(pm.GetConditionalInfo("c")->GetTargets()[0].currentFrequency, 1);
}

TEST_F(ConditionalSaleTest, ASaleThatWasLeftAloneOpensAnother) {
    constexpr const char* CONDITION = R"({"conditionID":2,"extraData":"first"})";
    for (const bool isBought : {false, true}) {
        // Clears what the round before has met, so that both rounds start alike.
        pm.RemovePopupInfo("c");
        // The condition names this sale by its id, "first", while the purchase and the removal use
        // its hash, "f".
        Sync(R"({"sale_event": [{"dataHash":"f", "id":"first", "end":9000000, "packages":[{"purchaseLimit":1}]}]})");
        File(CONDITION);
        EXPECT_FALSE(IsMet());
        if (isBought) pm.PurchasedSale("f");
        Sync(R"({"remove_sale_hashes": ["f"]})");
        EXPECT_EQ(IsMet(), !isBought);
    }
}

TEST_F(ConditionalSaleTest, SessionsWithProgressAreCounted) {
    // With trackBySession the duration of 2 counts sessions, not seconds. Each round of the loop
    // is a session with one lost battle; without the new start the third battle would make the
    // frequency of 3.
    File(R"({"conditionID":4,"frequency":3})", R"("trackBySession":"true","conditionDuration":2)");
    for (int session = 0; session < 2; ++session) {
        pm.UpdateConditional(ConditionalID::BadBattle);
        pm.UpdateFulfillSessionAmount();
    }
    pm.UpdateConditional(ConditionalID::BadBattle);
    EXPECT_EQ(pm.GetConditionalInfo("c")->GetTargets()[0].currentFrequency, 1) << "after two sessions all begins anew";
}

TEST_F(ConditionalSaleTest, WhatWasSavedWaitsForTheServer) {
    // The saved form has the target but no frequency, so it can't be met before the server's
    // record arrives. That record is then merged into the saved target instead of adding a second
    // one.
    ConditionalInfo::LoadObject(pm.m_conditionalInfos,
                                ReadJson(R"([{"uniqueId":"c","conditions":[{"target":"11"}]}])"));
    EXPECT_FALSE(IsMet());
    File(R"({"conditionID":11,"frequency":1})");
    EXPECT_FALSE(IsMet());
    EXPECT_EQ(pm.GetConditionalInfo("c")->GetTargets().size(), 1);
}

}  // namespace
}  // namespace game
