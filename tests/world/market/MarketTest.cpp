/*
 * Checks the rules of the market without its windows: prices and times that change with each copy,
 * counts of standing buildings, packages of resources and the data of a first upgrade level. The
 * fixtures parse their own XML and put a player, and where needed a config, into the context of
 * Main. The static functions under test read from there, which is why each fixture resets the
 * context when it ends.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "world/EntityFixture.h"
#include "world/market/ItemPurchaser.h"
#include "world/market/MarketDataHelperConfig.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/MarketRules.h"
#include "world/market/PurchasedResourceHelper.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game {
namespace {

// House is listed twice and only its first entry has costs, times and a required building. It has
// three costs but two times, and some attributes are left out, so that the defaults and the hold
// on the last entry are covered too.
constexpr const char* MARKET = R"(<config>
  <marketItem name="house" category="economy" purchaseType="upgradeable_building" buildingPreReq="town_hall">
    <rampingCosts>
      <cost costType="FOOD" costAmount="60" />
      <cost costType="FOOD" costAmount="120" originalCostAmount="200" />
      <cost costType="GOLD" costAmount="300" />
    </rampingCosts>
    <rampingTimes><time amount="10" /><time amount="20" timeScale="1.25" /></rampingTimes>
  </marketItem>
  <marketItem name="temple" category="wonders" purchaseType="wonder" />
  <marketItem name="house" category="citizens" purchaseType="upgradeable_building" />
</config>)";

struct MarketTest : EntityFixture {
    MarketTest() : EntityFixture("<config/>") {
        // Comes before the config and the player are set, as it would discard them.
        Main::ResetContext();
        pugi::xml_document xml;
        xml.load_string(MARKET);
        BXmlDocument document;
        document.Load(xml);
        auto config = std::make_shared<GameConfig>();
        for (MarketItemConfig& item : MarketItemConfig::GetManyByXml(document.Root().FindChildren("marketItem")))
            config->marketItems.push_back(std::make_shared<const MarketItemConfig>(std::move(item)));
        Main::Context().gameConfig = config;
        Main::Context().pm = PlayerModel::CreateForLocalPlayer();
    }
    ~MarketTest() override { Main::ResetContext(); }
};

TEST_F(MarketTest, EachCopyHasItsPriceAndTheLastOneHoldsForTheRest) {
    // Copies count from 1. Numbers outside the list are held at its ends: -3 and 0 cost 60 like
    // the first copy, 4 and 99 cost 300 like the third.
    const std::pair<int, int> prices[] = {{-3, 60}, {0, 60}, {1, 60}, {2, 120}, {3, 300}, {4, 300}, {99, 300}};
    for (const auto& [copy, price] : prices)
        EXPECT_EQ(MarketItemConfig::GetRampingCost(TagEnum::house, copy).amount, price) << copy;
    // Without an original amount the price itself stands in for it. The second copy fell from 200
    // to 120, which is 80 of 200, or 40 percent.
    EXPECT_EQ(MarketItemConfig::GetRampingCost(TagEnum::house, 1).originalAmount, 60);
    EXPECT_EQ(MarketItemConfig::GetRampingCost(TagEnum::house, 2).GetAmountPercentDiscount(), 40);
    // The dearest step is the 300 of the third copy, so its tag is GOLD although the list begins
    // with FOOD.
    EXPECT_EQ(MarketItemConfig::GetMaxRampingCost(TagEnum::house).tag, TagEnum::GOLD);
    EXPECT_EQ(MarketItemConfig::GetRampingBuildTime(TagEnum::house, 2), 20);
    // A time without a scale has the scale 1; copy 7 is past the two times and takes 1.25 from the
    // second.
    EXPECT_EQ(MarketItemConfig::GetRampingTimeScale(TagEnum::house, 1), 1);
    EXPECT_EQ(MarketItemConfig::GetRampingTimeScale(TagEnum::house, 7), 1.25);
}

TEST_F(MarketTest, HousesOfOffersDontMakeOthersDearer) {
    Main::pm()->m_stats.Set(TagEnum::STAT_STARTER_PACK_PURCHASED, 1);
    Main::pm()->m_stats.Set(TagEnum::STAT_DIGITAL_HOUSE_PURCHASED, 23);
    // Houses from offers are left out when the price is chosen, so copy 3 costs 60 like a first
    // one and not 300. The time still goes by the plain number: past the end of the list it is 20,
    // while a first copy would take 10.
    EXPECT_EQ(MarketItemConfig::GetRampingCost(TagEnum::house, 3).amount, 60);
    EXPECT_EQ(MarketItemConfig::GetRampingBuildTime(TagEnum::house, 3), 20) << "only the price";
}

TEST_F(MarketTest, TheFirstEntryOfAKindCounts) {
    EXPECT_EQ(MarketItemConfig::GetCategory(TagEnum::house), "economy");
    EXPECT_EQ(MarketItemConfig::GetWonders(Main::gameConfig().marketItems), std::vector{TagEnum::temple});
    // A kind that the market doesn't list is no error: it has no ramping costs, and its price is
    // 0.
    EXPECT_FALSE(MarketItemConfig::HasRampingCosts(TagEnum::wall));
    EXPECT_EQ(MarketItemConfig::GetRampingCost(TagEnum::wall, 1).amount, 0);
    EXPECT_FALSE(MarketItemConfig::GetByName(TagEnum::house)->IsBuildingRequirementMet()) << "no town hall stands";
}

// The index of the simulation lists most kinds, but not all.
struct BuildingLimitTest : EntityFixture {
    BuildingLimitTest()
        : EntityFixture(R"(<config><entity id="vault"><components>
              <component type="Tag"><tags><tag value="vault"/></tags></component><component type="EntityController"/>
          </components></entity></config>)") {
        Main::Context().pm = PlayerModel::CreateForLocalPlayer();
    }
    // The factory keeps state of its own beside the context, so both are reset.
    ~BuildingLimitTest() override {
        Main::ResetContext();
        EntityFactory::Reset();
    }
};

TEST_F(BuildingLimitTest, EveryKindThatStandsCounts) {
    const TagEnum vault = Tag::GetTagFromString("vault");
    EXPECT_EQ(MarketRules::GetNumberOnWorld(vault), 0);
    // The entity is put straight into the list of the simulation, and the count must rise from 0
    // to 1 even for a kind that the index leaves out.
    Main::Context().entitiesInSimulation.emplace_back(&Make(vault));
    EXPECT_EQ(MarketRules::GetNumberOnWorld(vault), 1);
}

// One package is paid with GEMS that the player owns, the other with CASH, which takes a verified
// transaction instead.
constexpr const char* PACKAGE = R"(<config><entity id="purchased_gold" displayNameID="1"><components>
    <component type="Tag"><tags/></component>
    <component type="EntityController"><purchasedResourceHelper>
        <resource resourceKey="RUBIES" amount="30" costType="GEMS" costAmount="20"/>
    </purchasedResourceHelper></component>
</components></entity>
<entity id="purchased_crowns_starter" displayNameID="2"><components>
    <component type="Tag"><tags/></component>
    <component type="EntityController"><purchasedResourceHelper>
        <resource resourceKey="RUBIES" amount="500" costType="CASH" costAmount="499"/>
    </purchasedResourceHelper></component>
</components></entity></config>)";

struct PackageTest : EntityFixture {
    PackageTest() : EntityFixture(PACKAGE) { Main::Context().pm = PlayerModel::CreateForLocalPlayer(); }
    ~PackageTest() override {
        Main::ResetContext();
        EntityFactory::Reset();
    }
};

TEST_F(PackageTest, IsPaidOnceOrNotHandedOut) {
    PlayerModel& player = *Main::pm();
    // One short of the 40 that two packages cost. The first call takes 20 and gives 30 RUBIES; the
    // 19 left don't pay for another, so the next two calls must change nothing.
    player.m_stats.Set(TagEnum::GEMS, 39);
    EntityController& package = Make(TagEnum::purchased_gold);
    package.pm = &player;
    for (int i = 0; i < 3; ++i) package.Get<PurchasedResourceHelper>()->GiveResource();
    EXPECT_EQ(player.GetTotalStat(TagEnum::GEMS), 19);
    EXPECT_EQ(player.GetTotalStat(TagEnum::RUBIES), 30);
}

TEST_F(PackageTest, MoneyBuysOnceForEachVerifiedTransaction) {
    // Returns the player's RUBIES after the attempt, so the numbers below are running totals, and
    // an unchanged one means that nothing was given.
    const auto handOut = [](const char* transaction) {
        ItemPurchaser::PurchaseResourcePackage(TagEnum::purchased_crowns_starter, {.transactionId = transaction});
        return Main::pm()->GetTotalStat(TagEnum::RUBIES);
    };
    PurchaseMgr::AddVerifiedTransaction("first");
    EXPECT_EQ(handOut(""), 0);
    EXPECT_EQ(handOut("forged"), 0);
    EXPECT_EQ(handOut("first"), 500);
    // Verifying a transaction again after it was used doesn't make it valid once more.
    PurchaseMgr::AddVerifiedTransaction("first");
    EXPECT_EQ(handOut("first"), 500) << "two cards hear of the same purchase";
    // The reset forgets which transactions were used, so the same one pays out again: 500 + 500.
    PurchaseMgr::OnSoftReset();
    PurchaseMgr::AddVerifiedTransaction("first");
    EXPECT_EQ(handOut("first"), 1000) << "the city was loaded anew, without it";
}

TEST(MarketDataTest, FollowsFromTheFirstLevel) {
    auto level = std::make_shared<UpgradeConfig>();
    level->time(2.5f);
    level->numCitizens = 2;
    MarketDataHelperConfig data;
    // The level is changed after it was handed over, and the results must follow, so the helper
    // has to read it anew on each call.
    data.SetConfig(level);
    EXPECT_EQ(data.GetCostAmount(), 0);
    // The level's time is in minutes and the build time in seconds: 2.5 * 60 = 150.
    EXPECT_EQ(data.GetBuildTime(), 150);
    // The percentage is the scale less 1, times 100: 1.25 gives 25, and 0.5 gives -50, which is
    // slower.
    for (const auto& [scale, percent] : {std::pair{1.25, 25}, {1.0, 0}, {0.5, -50}}) {
        level->timeScale(scale);
        EXPECT_EQ(data.GetPercentFaster(), percent);
    }
    // Type and amount both come from the first delta; the 80 FOOD behind it are ignored.
    level->persistentCostDeltas = {DeltaConfig::Get(TagEnum::GOLD, 90), DeltaConfig::Get(TagEnum::FOOD, 80)};
    EXPECT_EQ(data.GetCostType(), TagEnum::GOLD);
    EXPECT_EQ(data.GetCostAmount(), 90);
}

}  // namespace
}  // namespace game
