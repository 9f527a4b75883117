/*
 * Checks how the server's replies become offers and how these then behave. Each test passes JSON
 * through Sync, which fills the promos, sales and deals of the current GameConfig, and then asks
 * PromoConfig, the player model or the config itself. Later replies meet the state that earlier
 * ones and purchases have left, so the order of the steps within a test matters.
 */
#include "liveops/offers/OfferFixture.h"

#include "config/settings/StoreSettings.h"
#include "liveops/offers/AdvancementRewardsConfig.h"
#include "liveops/offers/CrownSaleInfoConfig.h"

namespace game {
namespace {

using testing::ElementsAre;

TEST_F(OfferFixture, RecordsAreReadAsTheServerWritesThem) {
    // Three of these records must be dropped: "broken" has a word for its priority, one has no
    // hash, and "unpriced" has a word for its cost. The null in oldAmount, by contrast, does no
    // harm to its sale.
    Sync(R"({"popup_event": [
        {"dataHash":"news", "id":"n", "title":{"en-us":"Hello","de-de":"Hallo"}, "iconURL":"i", "end":9000000,
         "suggestedItems":["merc_boost","house"], "start":0},
        {"dataHash":"broken", "priority":"first"}, {"title":"without a hash"}],
      "sale_event": [{"dataHash":"sale", "id":"a", "saleId":"b", "title":"T", "description":"D", "end":9000000, "category":4,
        "packages":[{"id":"p", "costAmount":120, "resourceType":"GEMS", "purchaseLimit":3, "oldAmount":null,
          "highlightedTag":"GOLD", "saleItemsV2":[{"key":"house!3","amount":1,"level":1},{"key":"GOLD","amount":5,"level":0}]}]},
        {"dataHash":"unpriced", "packages":[{"costAmount":"much"}]}]})");
    const GameConfig& config = Main::gameConfig();
    // An assertion that ends the test, because the next lines dereference the entry.
    ASSERT_EQ(config.promoConfigs.Count(), 1) << "half a record isn't shown";
    const PromoConfig& news = *config.promoConfigs["news"];
    EXPECT_EQ(news.title, "Hello");
    EXPECT_EQ(news.iconURL, "") << "it sells nothing";
    EXPECT_TRUE(news.showRecommended);
    EXPECT_THAT(news.recommendations, ElementsAre(std::pair("merc_boost", SuggestedType::Blessing),
                                                  std::pair("house", SuggestedType::Upgrade)));

    ASSERT_EQ(config.saleConfigs.Count(), 1);
    const PromoConfig& sale = Sale("sale");
    // The record has both an id and a saleId, and the saleId wins.
    EXPECT_EQ(sale.saleId, "b");
    EXPECT_EQ(sale.moreInfoTitle + sale.moreInfoBody, "TD");
    EXPECT_EQ(sale.GetResourceType(), TagEnum::GEMS);
    EXPECT_EQ(sale.GetFeaturedItem(true)->tag, TagEnum::GOLD);
    // Two items were sent, but GOLD is the highlighted one and is returned as the featured item
    // instead. The level in the key "house!3" goes before the separate level of 1.
    ASSERT_EQ(sale.GetSaleItems().size(), 1);
    EXPECT_EQ(sale.GetSaleItems()[0].key, "house");
    EXPECT_EQ(sale.GetSaleItems()[0].level, 3);
    EXPECT_THAT(GlobalVars::SaleHashes, ElementsAre("sale"));
}

TEST_F(OfferFixture, OffersComeGoAndAreSortedByTheServersOrder) {
    Sync(R"({"sale_event": [
        {"dataHash":"daily2", "end":9000000, "category":4, "priority":2, "packages":[{}]},
        {"dataHash":"daily1", "end":9000000, "category":4, "priority":1, "packages":[{}]},
        {"dataHash":"over", "end":5, "category":5, "packages":[{}]},
        {"dataHash":"unlisted", "end":9000000, "category":3, "packages":[{"purchaseLimit":1}]}],
      "window_order": [6, 7, 5, 4]})");
    // Category 3 isn't in the window order and so comes first, then 5, then 4. Within category 4
    // the lower priority number leads.
    EXPECT_THAT(PromoConfig::GetSortedSaleHashes(), ElementsAre("unlisted", "over", "daily1", "daily2"));
    EXPECT_EQ(PromoConfig::GetHiPriSaleHash(), "unlisted");
    pm.PurchasedSale("unlisted");
    // The ended sale stays in the sorted list and would be next, but it is passed over here.
    EXPECT_EQ(PromoConfig::GetHiPriSaleHash(), "daily1") << "its limit is reached";
    // An unknown hash in the removal is ignored. The new order leaves out category 5, so now
    // "over" moves to the front, and "daily2" is the first one that can still be bought.
    Sync(R"({"remove_sale_hashes": ["daily1", "nobody"], "window_order": [4, 3]})");
    EXPECT_THAT(PromoConfig::GetSortedSaleHashes(), ElementsAre("over", "daily2", "unlisted"));
    EXPECT_EQ(PromoConfig::GetHiPriSaleHash(), "daily2");
}

TEST_F(OfferFixture, AStepUpSaleGoesOnWithTheNextPackage) {
    // nextSale is an index into the packages: 1 leads from the first to the second, and -1 ends
    // the steps.
    constexpr const char* STEPS = R"({"sale_event": [{"dataHash":"steps", "id":"s", "end":9000000, "packages":[
        {"id":"one", "saleName":"One", "purchaseLimit":1, "nextSale":1, "dataHash":"h1"},
        {"id":"two", "saleName":"Two", "purchaseLimit":1, "nextSale":-1, "dataHash":"h2"}]}]})";
    Sync(STEPS);
    EXPECT_EQ(Sale("steps").GetNextSaleName(), "Two");
    pm.PurchasedSale("steps");
    EXPECT_EQ(Sale("steps").GetPackageId(), "two");
    EXPECT_EQ(pm.GetSaleRemainingAmount("steps"), 1);
    Sync(STEPS);
    EXPECT_EQ(Sale("steps").GetTitle(), "Two") << "a reply from before the purchase doesn't take it back";
    // The counts go by the hashes of the packages, not by that of the sale. With h2 at its limit
    // of 1 nothing remains, and there is no further step to take.
    Sync(R"({"user_sale_purchases": {"h1":1, "h2":1}})");
    EXPECT_EQ(pm.GetSaleRemainingAmount("steps"), 0);
    EXPECT_EQ(Sale("steps").GetNextSale(), -1);
}

TEST_F(OfferFixture, PurchasesChargeSalesUp) {
    Sync(R"({"charge_up_events": [
        {"dataHash":"cents", "end":9000000, "pointGoal":1000, "pointModifier":2, "currentPoints":300, "chargeUpType":"PERCENT",
         "packages":[{"purchaseLimit":1}]},
        {"dataHash":"times", "end":9000000, "pointGoal":3, "chargeUpType":"FREQUENCY", "frequencyCooldownMillis":86400000,
         "packages":[{"purchaseLimit":1}]},
        {"dataHash":"unlimited", "end":9000000, "pointGoal":3, "packages":[{}]}]})");
    // 300 points times the modifier of 2 make 600 of 1000.
    EXPECT_FLOAT_EQ(Sale("cents").GetChargeUpPointsProgress(), 0.6f);
    EXPECT_TRUE(Sale("cents").IsChargeUpSaleLocked());
    // 499 * 2 is 998 of 1000, or 99.8 percent, and is rounded down. The second cost is capped at
    // 100, and doubling it would exceed 32 bits, so the product needs a wider type.
    EXPECT_EQ(PromoConfig::DisplayChargeUpAmountForCost(499), 99);
    EXPECT_EQ(PromoConfig::DisplayChargeUpAmountForCost(2000000000), 100);
    // The first purchase already takes "cents" past its goal: (300 + 499) * 2 = 1598. "times"
    // counts purchases instead of cents, and both fall into one cooldown of 86400000 milliseconds,
    // so its progress is 1. "unlimited" has neither a purchase limit nor a type and gathers
    // nothing.
    for (int i = 0; i < 2; ++i) PromoConfig::IncrementAllChargeUpSales(499);
    EXPECT_FALSE(Sale("cents").IsChargeUpSaleLocked());
    EXPECT_EQ(Sale("times").GetChargeUpPointsProgress(), 1) << "one a day";
    EXPECT_EQ(Sale("unlimited").GetChargeUpPointsProgress(), 0);
}

TEST_F(OfferFixture, TheAgeUpDealBeginsWithTheAge) {
    constexpr const char* DEAL =
        R"({"age_up_deal": {"dataHash":"deal", "productId":"p", "endDate":0, "targetDuration":100,
        "iconAge":0, "rewards":[{"entityId":"house","quantity":1,"level":4}]}})";
    // The reply only stores the deal; it has no end yet and stays inactive until BeginAgeUpDeal.
    // An iconAge of 0 is replaced by the player's next age.
    Sync(DEAL);
    EXPECT_FALSE(PromoConfig::IsAgeUpDealActive() || PromoConfig::IsBuildingInAgeUpDeal(TagEnum::house));
    EXPECT_EQ(Main::gameConfig().ageUpDealConfig->iconAge, pm.GetAge() + 1);
    PromoConfig::BeginAgeUpDeal({});
    EXPECT_TRUE(PromoConfig::IsAgeUpDealActive());
    EXPECT_TRUE(PromoConfig::IsBuildingInAgeUpDeal(TagEnum::house));
    // Exactly the targetDuration, so the deal is over at its last second and not after it.
    engine::Clock::Advance(100);
    EXPECT_FALSE(PromoConfig::IsAgeUpDealActive());

    // Forgets the deal that is held, so that only the sync decides whether it comes back.
    GlobalVars::AgeUpDealHash = "0";
    Main::gameConfig().ageUpDealConfig = nullptr;
    pm.SetLastPurchasedAgeUpDeal("deal");
    Sync(DEAL);
    EXPECT_FALSE(Main::gameConfig().ageUpDealConfig) << "it was bought";
}

TEST_F(OfferFixture, RewardsForNewAgesAreSoldInOneAge) {
    Sync(R"({"advancement_reward_event": {"dataHash":"ages", "id":"x", "end":9000000, "age":1, "costAmount":999}})");
    EXPECT_TRUE(AdvancementRewardsConfig::HasActiveAdvancementRewardsSale());
    EXPECT_EQ(Sale("ages").GetCostAmount(), 999);
    // The sale was sent for age 1 and ends as soon as the player leaves that age, though its end
    // time is far off.
    pm.attribs.Set(PlayerModel::ATTRIB_AGE, "2");
    EXPECT_FALSE(AdvancementRewardsConfig::HasActiveAdvancementRewardsSale());
    // Read from the fixture's config: age 4 has an upgrade of 30, and age 5 has no entry, which
    // gives 0 instead of failing.
    EXPECT_EQ(AdvancementRewardsConfig::GetAgeUpBonus(4), 30);
    EXPECT_EQ(AdvancementRewardsConfig::GetInitialPurchasePayout(5), 0);
    EXPECT_EQ(AdvancementRewardsConfig::GetLastAvailableAge(), 4);
}

TEST_F(OfferFixture, ACrownSaleIsSeenUntilItsLastSecond) {
    // Must be set before the sync, which keeps only products found in this lookup; that is why one
    // of the two entries remains.
    GlobalVars::CrownSalePackageLookup.Set("product", TagEnum::house);
    Sync(R"({"crown_sale_info": {"end":1002000, "crownInfo":{"product":20, "unknown":50}}})");
    // Refers to the config's own pointer, so it also follows a sync that puts another object
    // there.
    const auto& sale = Main::gameConfig().crownSaleInfoConfig;
    EXPECT_TRUE(sale->CanSeeCrownInfoSale());
    EXPECT_EQ(sale->crownSaleInfo.Count(), 1);
    // A reply without the sale empties its list of products but leaves its end time, so it can
    // still be seen.
    Sync("{}");
    EXPECT_TRUE(sale->CanSeeCrownInfoSale() && sale->crownSaleInfo.Count() == 0);
    // The end is second 1002 and the clock now shows 1001.5. Half a second is left, but the sale
    // needs at least a whole one to be seen.
    engine::Clock::Advance(1.5);
    EXPECT_FALSE(sale->CanSeeCrownInfoSale());
}

}  // namespace
}  // namespace game
