/*
 * Checks what the cards of the market window show: price, badge, build time and whether they can
 * be used. Each test parses entity kinds and market items from XML, puts them where the game looks
 * for them, adds a card to the window's slots and calls UpdateUI before it reads a label.
 */
#include <fmt/format.h>
#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "ui/WindowsFixture.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/windows/MarketWinController.h"

namespace game {
namespace {

// The sample game sells nothing for money.
class MarketCardTest : public WindowsTest {
  protected:
    void SetUp() override {
        WindowsTest::SetUp();
        Main::Context().pm = PlayerModel::CreateForLocalPlayer();
        Main::Context().gameConfig = std::make_shared<GameConfig>();
    }
    void TearDown() override {
        errors.clear();  // texts and pictures aren't there
        WindowsTest::TearDown();
        // Entity kinds, context and global variables outlive a test, so the base prices or the
        // blocked purchases set here would otherwise reach the next one.
        EntityConfig::Use({});
        Main::ResetContext();
        GlobalVars::Reset();
    }
    // Makes a package of that many crowns the only market item and returns its updated card, which
    // belongs to the market window. The XML is a format string, so any further brace in it would
    // have to be doubled.
    MarketSlotController& CardOfCrowns(int crowns, int cents) {
        pugi::xml_document xml;
        xml.load_string(fmt::format(R"(<config><entity id="purchased_gold"><components>
            <component type="EntityController"><purchasedResourceHelper>
                <resource resourceKey="GEMS" amount="{}" costType="CASH" costAmount="{}"/>
            </purchasedResourceHelper></component></components></entity>
            <marketItem name="purchased_gold" category="crowns" purchaseType="resource_package"/></config>)",
                                    crowns, cents)
                            .c_str());
        BXmlDocument document;
        document.Load(xml);
        EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
        const auto item = std::make_shared<const MarketItemConfig>(
            MarketItemConfig::GetByXml(document.Root().FindChild("marketItem")));
        Main::gameConfig().marketItems = {item};
        MarketWinController& market = *WinMgr::marketWin();
        MarketSlotController& card = market.marketSlot->AddCopy(market.itemPurchaser(), item, 0);
        card.UpdateUI();
        return card;
    }
};

TEST_F(MarketCardTest, APackageOfCrownsShowsItsPriceAndHowMuchMoreItHolds) {
    // The yardstick for the badges: 100 crowns for 500 cents.
    GlobalVars::BaseCrownPackageCost = 500;
    GlobalVars::BaseCrownPackageGems = 100;
    struct Case {
        int crowns, cents;
        const char *price, *badge;
    };
    // The badges fit a count of whole base packages. 1000 cents hold two, or 200 crowns, and 250
    // are 25 percent more; 1905 cents hold three, or 300 crowns, and 315 are 5 percent more. 100
    // crowns for 500 cents are no gain, and 99 cents don't hold one package, so neither has a
    // badge.
    const Case cases[] = {
        {250, 1000, "$10.00", "percent_25"},
        {315, 1905, "$19.05", "percent_05"},
        {100, 500, "$5.00", ""},
        {20, 99, "$0.99", ""},
    };
    for (const Case& each : cases) {
        const MarketSlotController& card = CardOfCrowns(each.crowns, each.cents);
        EXPECT_TRUE(card.IsEnabled());
        EXPECT_EQ(card.costLabel->Text(), each.price);
        EXPECT_EQ(card.GetSpriteNameForCrownPackage(), each.badge) << each.price;
    }
    // Set only after the loop, in which the same package of 100 crowns for 500 cents was enabled.
    GlobalVars::purchasingUnavailable = true;
    EXPECT_FALSE(CardOfCrowns(100, 500).IsEnabled());
}

TEST_F(MarketCardTest, AKindInTwoCategoriesHasOnePrice) {
    pugi::xml_document xml;
    xml.load_string(R"(<config><entity id="house"><components><component type="EntityController"/></components></entity>
        <marketItem name="house" category="economy" purchaseType="upgradeable_building">
            <rampingCosts><cost costType="FOOD" costAmount="60"/></rampingCosts>
            <rampingTimes><time amount="90"/></rampingTimes></marketItem>
        <marketItem name="house" category="citizens" purchaseType="upgradeable_building"/></config>)");
    BXmlDocument document;
    document.Load(xml);
    EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
    auto& items = Main::gameConfig().marketItems;
    for (MarketItemConfig& item : MarketItemConfig::GetManyByXml(document.Root().FindChildren("marketItem")))
        items.push_back(std::make_shared<const MarketItemConfig>(std::move(item)));
    Main::pm()->AddNonPersistent(TagEnum::house, 5);
    MarketWinController& market = *WinMgr::marketWin();
    // The second entry has neither costs nor times, yet its card must show the 60 and the 90
    // seconds of the first.
    for (const auto& item : items) {
        MarketSlotController& card = market.marketSlot->AddCopy(market.itemPurchaser(), item, 0);
        card.UpdateUI();
        EXPECT_NE(card.costLabel->Text().find("60"), std::string::npos) << card.costLabel->Text();
        // 90 seconds are shown as 1 minute and 30 seconds; the check leaves open what stands
        // before them.
        EXPECT_TRUE(card.timeLabel->Text().ends_with("1 30")) << card.timeLabel->Text();
    }
}

}  // namespace
}  // namespace game
