/*
 * Compares what a player is told with what is then taken or given: prices on cards, buttons and in
 * questions, the length of an upgrade, and harvests from the data table. Most purchases press the
 * real widgets, and the difference in a total is put through the same formatting as the label, so
 * text and charge are compared as the player reads them. Where time matters, Pass and Settle move
 * the game on before anything is read.
 */
#include "config/settings/BattleSettings.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "gameserver/PurchasesFixture.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/MarketWinController.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/production/GatherableHelper.h"
#include "world/production/HarvestHelper.h"
#include "world/rules/UtilCosts.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {
namespace {

TEST_P(PurchasesTest, AFullSetOfHousesAndTreesCostsWhatTheirCardsSay) {
    AdvanceTo(4);
    for (const auto& [kind, resource] :
         {std::pair{TagEnum::house, TagEnum::FOOD}, {TagEnum::fruit_tree, TagEnum::GOLD}}) {
        const std::string name = "MarketWin/" + ToText(kind);
        // Without this check the loop below could run zero times and the test would pass without
        // buying anything.
        ASSERT_GT(MarketRules::GetNumAvailableToBuild(kind, MarketWinController::ECONOMY), 0);
        // The card is fetched and its price read anew for each copy, as the price may change from
        // one to the next. The resource is topped up first, so that a purchase never fails for
        // want of it.
        for (int left = MarketRules::GetNumAvailableToBuild(kind, {}); left > 0; --left) {
            Main::pm()->SimAdd(resource, 10'000);
            WinMgr::ShowMarketCategory(MarketWinController::ECONOMY);
            auto& card = *Get<MarketSlotController>(name.c_str());
            const std::string promised = card.costLabel->Text();
            const int before = Total(resource);
            card.OnClickHandler();
            Pass(2);
            Press("m_confirmationButton");
            EXPECT_EQ(Util::AmountWithIcon(before - Total(resource), resource), promised) << name << " " << left;
        }
        WinMgr::ShowMarketCategory(MarketWinController::ECONOMY);
        EXPECT_FALSE(Get<MarketSlotController>(name.c_str())->IsEnabled()) << name;
    }
}

TEST_P(PurchasesTest, WallsRiseTogetherForThePriceOnTheButton) {
    AdvanceTo(2);
    const int before = Total(TagEnum::GOLD);
    // The one price covers all the walls together. Their number is checked too, since a loop over
    // no walls would prove nothing.
    ShowUpgradeOfWalls(1);
    Pass(0.5);
    const std::string promised = Get<engine::Label>("UpgradeWin/upgradeLabel")->Text();
    Press("UpgradeWin/upgradeButton");
    EXPECT_THAT(promised, testing::HasSubstr("]" + Util::AmountWithIcon(before - Total(TagEnum::GOLD), TagEnum::GOLD)));
    ASSERT_EQ(TagQuery::All(TagEnum::wall).Count(), 3);
    for (const auto& wall : TagQuery::All(TagEnum::wall)) EXPECT_EQ(wall->GetLevel(), 2);
}

// The first yes is given to a question that no longer fits, because the gold has gone in the
// meantime. It must take nothing and lead to a new question, and only the second yes, to the new
// price, may upgrade the farm.
TEST_P(PurchasesTest, AnInstantUpgradeNeverTakesMoreCrownsThanWereAgreedTo) {
    AdvanceTo(4);
    for (int i = 0; i < 2; ++i) Farm().InstantUpgrade();  // to a level that takes long enough
    const int level = Farm().GetLevel(), crowns = Total(TagEnum::GEMS);
    WinMgr::ShowUpgradeWin(Farm(), false);
    Pass(0.5);
    Press("UpgradeWin/instantButton");
    // Without gold, the missing part has to be paid in crowns, which raises the price above the
    // one in the open question.
    Main::pm()->SimSubtract(TagEnum::GOLD, Total(TagEnum::GOLD));  // while the question is open
    Press("OkCancelWin/doButton");
    EXPECT_EQ(Total(TagEnum::GEMS), crowns);
    EXPECT_EQ(Farm().GetLevel(), level);

    ASSERT_TRUE(WinMgr::IsActive(WindowId::okCancelWin)) << "it asks again";
    const std::string question = Get<engine::Label>("OkCancelWin/bodyLabel")->Text();
    Press("OkCancelWin/doButton");
    EXPECT_EQ(Farm().GetLevel(), level + 1);
    // The expected text is built from the crowns that were really taken, so it can only be
    // compared after the upgrade. The gold in it is 0, as none was left to take.
    EXPECT_EQ(question,
              Util::GetInstantBuyoutConfirmText(TagEnum::GOLD, 0, TagEnum::GEMS, crowns - Total(TagEnum::GEMS)));
    EXPECT_EQ(Total(TagEnum::GOLD), 0);
}

TEST_P(PurchasesTest, AnUpgradeEndsThoughTheServerKnowsNothingOfItsSpeedUp) {
    Farm().StartUpgrade(false);
    UpgradeHelper& upgrade = *Farm().Get<UpgradeHelper>();
    // Nothing is used here, so the callback must not run, yet the speed-up counts as under way.
    // The end of the upgrade has to clear both that state and the global counter, which otherwise
    // would stay raised.
    upgrade.ApplySpeedUp({}, [] { ADD_FAILURE() << "nothing was sped up"; });
    EXPECT_TRUE(upgrade.IsSpeedUpInFlight());
    // One second more than the time left, so that the upgrade is surely over.
    Pass(upgrade.GetJobTimeLeft() + 1);
    EXPECT_FALSE(upgrade.IsSpeedUpInFlight());
    EXPECT_EQ(GlobalVars::SpeedUpInFlight, 0);
    EXPECT_EQ(Farm().GetLevel(), 2);
}

TEST_P(PurchasesTest, WhatASpeedUpIsWorthBeyondTheEndProducesNothing) {
    // The item is worth far more than the upgrade needs. If the rest of its five minutes counted
    // as working time, the farm would already hold a harvest, so at most 1 is allowed at the end.
    const Consumable item{Tag::GetTagFromString("archive_speedup_building"), 1};  // five minutes, for less than one
    Give(item.GetSaveObject(), 1);
    Farm().StartUpgrade(false);
    Settle();
    Consumable::Counts used;
    used.Set(item, 1);
    Farm().Get<UpgradeHelper>()->ApplySpeedUp(used, {});
    Settle();
    EXPECT_EQ(Farm().GetLevel(), 2);
    EXPECT_LE(Farm().Get<HarvestHelper>()->GetHarvestResourceAvailable(), 1);
}

// A later house takes longer than the first, so the time must stay with the house it was placed
// with. Times are kept by unique id, because the order of the houses may differ after a restart,
// and finished houses are skipped.
TEST_P(PurchasesTest, AHouseTakesNoLongerOnceTheNextIsPlaced) {
    AdvanceTo(6);
    std::vector<std::pair<int, double>> houses;
    for (int i = 0; i < 5; ++i) {
        Main::pm()->SimAdd(TagEnum::FOOD, 10'000);
        const EntityController& house = Buy(TagEnum::house);
        houses.emplace_back(house.uniqueId(), house.GetJobTimeTotal());
    }
    EXPECT_LT(houses.front().second, houses.back().second);
    Settle();
    for (const bool isRestarted : {false, true}) {
        if (isRestarted) Restart();
        for (const auto& house : TagQuery::All(TagEnum::house))
            for (const auto& [id, time] : houses)
                if (house->uniqueId() == id && house->IsUpgrading())
                    EXPECT_EQ(house->GetJobTimeTotal(), time) << isRestarted;
    }
}

TEST_P(PurchasesTest, BetterRoadsStrengthenTheTownHallAtOnce) {
    AdvanceTo(2);
    const int before = Total(TagEnum::ROAD_HEALTH_BONUS);
    ASSERT_GT(before, 0);
    TagQuery::First(TagEnum::road)->InstantUpgrade();
    Pass(0.5);
    // One upgraded road raises the whole bonus in the ratio of 8 to 10: 80 would become 80 / 8 *
    // 10 = 100. Dividing first is exact as long as the bonus is a multiple of 8.
    EXPECT_EQ(Total(TagEnum::ROAD_HEALTH_BONUS), before / 8 * 10);
}

TEST_P(PurchasesTest, ATreeGivesWhatItsTableSaysUpToTheLastAge) {
    // Without the random part of rewards the harvest can be compared exactly.
    GlobalVars::REWARD_VARIANCE = 0;
    pugi::xml_document xml;
    // The table is read straight from the data file, so the test would also notice if the game had
    // loaded it wrongly.
    xml.load_file(SOURCE_DIR "/data/config/entities/fruit_tree.xml");
    const pugi::xml_node table = xml.select_node("//gatherableHelper").node();
    auto& tree = *TagQuery::First(TagEnum::fruit_tree)->Get<GatherableHelper>();
    for (const int age : {GlobalVars::NUM_AGES - 1, GlobalVars::NUM_AGES}) {
        AdvanceTo(age);
        // The storage makes room for the food. The two ages follow each other, so one is even and
        // one odd, and the places 0 and 4 keep the storages apart.
        Build(TagEnum::food_storage, age, age % 2 * 4);
        const pugi::xml_node row = table.find_child_by_attribute("gatherable", "age", std::to_string(age).c_str());
        // A missing row would read as an amount of 0 below, so it is ruled out first.
        ASSERT_TRUE(row) << age;
        const int before = Total(TagEnum::FOOD);
        tree.ForceToBeReady();
        tree.StartGather();
        Pass(0.5);
        tree.FinishGather(false);
        Pass(0.5);
        EXPECT_EQ(Total(TagEnum::FOOD) - before, row.attribute("amount").as_int()) << age;
    }
}

INSTANTIATE_TEST_SUITE_P(InEnglish, PurchasesTest, testing::Values("en_US"));

}  // namespace
}  // namespace game
