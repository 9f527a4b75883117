/*
 * Follows goods and blessings through a sample city: harvested, spent on shipments, stolen,
 * claimed or used up. The tests build entities, call their helpers directly and compare the
 * player's totals before and after. Those totals live in the player behind Main::pm(), so the
 * order of calls within a test decides the numbers.
 */
#include "core/io/JsonValue.h"
#include "liveops/expeditions/Expeditions.h"
#include "player/session/PlayerStatusModel.h"
#include "progression/collections/Collectible.h"
#include "ui/info/InfoBarData.h"
#include "world/CityFixture.h"
#include "world/boosts/BoostHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/items/ItemUtil.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/ShipmentHelper.h"
#include "world/trade/TradeGoodContainerHelper.h"
#include "world/trade/TradeHelper.h"
#include "world/trade/UtilRecipes.h"

namespace game {
namespace {

constexpr TagEnum CIDER = TagEnum::collectible_type1, FUR = TagEnum::collectible_type6;

using GoodsTest = SampleCityTest;

TEST_F(GoodsTest, ABagGivesItsLuckyMarblesAndNoMoreThanFits) {
    EntityController& tree = Build(TagEnum::fruit_tree);
    const auto harvestTenTimes = [&tree] {
        int drops = 0;
        for (int i = 0; i < 10; ++i) drops += Collectible::CollectibleRoll(tree, false).second > 0;
        return drops;
    };
    // Ten harvests give exactly 3 drops, and so do the next ten. Independent rolls would vary;
    // here the luck is spread over a fixed bag.
    EXPECT_EQ(harvestTenTimes(), 3);
    EXPECT_EQ(harvestTenTimes(), 3);
    EXPECT_EQ(Total(CIDER), 6);
    const int32_t room = Main::pm()->GetTotalMaxStat(TagEnum::COLLECTIBLES);
    // Fills the store up to one below its limit, so just one of the next drops still fits.
    Main::pm()->SimAdd(CIDER, room - Total(CIDER) - 1);
    EXPECT_EQ(harvestTenTimes(), 1);
    EXPECT_EQ(Total(CIDER), room);
}

TEST_F(GoodsTest, ABlessingOfThreeAttacksEndsWithTheThirdAndTakesBackWhatItGave) {
    const int32_t before = Total(TagEnum::STEALING_BONUS);
    const EntityController::Ref blessing(&Build(TagEnum::boost_attack_resources));
    BoostHelper& boost = *blessing->Get<BoostHelper>();
    boost.ApplyPlayerBoost();
    boost.ApplyPlayerBoost();
    // Two applications still give 20 and not 40.
    EXPECT_EQ(Total(TagEnum::STEALING_BONUS), before + 20) << "adding again replaces";

    boost.UpdateAttackUses();
    std::vector<InfoBarData> rows;
    boost.FillInfoBarDataList(rows, true, false);
    EXPECT_EQ(std::ranges::count(rows, "1 / 3", &InfoBarData::title), 1);
    const JsonValue save = boost.GetSaveObject();
    EXPECT_EQ(save["m_attackUses"].ToInt(), 1);

    // The bonus changes after the blessing was applied. The third attack has to take back the 20
    // it gave, not an amount worked out anew, or the total would not return to its start.
    Main::pm()->AddNonPersistent(TagEnum::TECH_BLESSING_AMOUNT, 50);  // researched meanwhile
    boost.UpdateAttackUses();
    EXPECT_EQ(Total(TagEnum::STEALING_BONUS), before + 20);
    boost.UpdateAttackUses();
    EXPECT_EQ(Total(TagEnum::STEALING_BONUS), before);
    // The used blessing leaves the simulation during later frames, so time has to pass before it
    // is looked for.
    for (int i = 0; i < 20; ++i) Frame(0.05);
    EXPECT_FALSE(TagQuery::FirstOfKind(TagEnum::boost_attack_resources));
}

TEST_F(GoodsTest, PricesFromTheServerAreTakenWholeOrNotAtAll) {
    const RecipeConfig recipe = *Build(TagEnum::temple, 1).Get<TradeHelper>()->GetRecipe("tb_farm_harvest_time");
    // Makes a price list for two levels: 4 furs for the first and the given amount for the second.
    const auto prices = [](JsonValue amount) {
        return JsonValue::MakeList(
            {JsonValue::MakeMap({{ToText(FUR), 4}}), JsonValue::MakeMap({{ToText(FUR), amount}})});
    };
    for (const JsonValue& bad : {JsonValue(-1), JsonValue("many")}) {
        // The first level is valid in both lists, but one bad amount refuses the whole list, and
        // the recipe keeps its own two inputs.
        EXPECT_FALSE(recipe.SetInputs(prices(bad)));
        EXPECT_EQ(recipe.GetInputs(1).size(), 2u);
    }
    ASSERT_TRUE(recipe.SetInputs(prices(7)));
    // Level 3 has no entry and takes the price of the first level, 4, not that of the last.
    for (const auto& [level, amount] : {std::pair{1, 4}, {2, 7}, {3, 4}})
        EXPECT_EQ(recipe.GetInputs(level).at(0).amount, amount);
}

TEST_F(GoodsTest, AShipmentShowsTheRangeOfItsContentsAndAnUnknownOneDoesNothing) {
    ShipmentHelper& storage = *Build(TagEnum::food_storage, 2).Get<ShipmentHelper>();
    EXPECT_EQ(storage.GetShipment("food1")->GetEstimate(), std::pair(std::string("4,500"), std::string("5,500")));
    Main::pm()->SimAdd(CIDER, 3);
    // The shipment takes 5, so with 3 in store 2 are missing.
    EXPECT_EQ(storage.GetMissingComponents("food1"), (ShipmentHelper::Amounts{{CIDER, 2}}));
    const size_t entities = Main::GetSimEntitiesCopy().size();
    // This recipe belongs to the temple, not to the storage, so nothing may be paid or sent.
    storage.StartRecipeDelivery("tb_farm_harvest_time");
    // New entities wait in a queue. Without emptying it the count would stay the same even if a
    // shipment had been made.
    Main::ProcessAddToSimulationQueueNow();
    EXPECT_EQ(Main::GetSimEntitiesCopy().size(), entities);
    EXPECT_EQ(Total(CIDER), 3);
}

TEST_F(GoodsTest, WhatAnAttackerTakesFromTheStorehouseIsMissingForItsOwner) {
    auto& store = *Build(TagEnum::trade_good_storage, 1).Get<TradeGoodContainerHelper>();
    Main::pm()->SimAdd(CIDER, 5);
    Main::pm()->SimAdd(FUR, 1);
    // Three containers hold one good each. Stealing them all takes 2 of the 5 ciders and the
    // single fur from the owner.
    for (const TagEnum good : {CIDER, FUR, CIDER}) store.InitLootableTradeGoodContainer(good);
    for (int i = 0; i < 3; ++i) store.StealTradeGood(store.GetAvailableBattleTradeGood());
    // NULL_TAG says that nothing is left to steal, while the initial number stays at 3.
    EXPECT_EQ(store.GetAvailableBattleTradeGood(), TagEnum::NULL_TAG);
    EXPECT_EQ(store.GetInitialBattleTradeGoodsAvailable(), 3);
    EXPECT_EQ(Total(CIDER), 3);
    EXPECT_EQ(Total(FUR), 0);
}

TEST_F(GoodsTest, AnItemCanBeClaimedOnlyWhileItHasAnEffect) {
    const TagEnum plans = Tag::GetTagFromString("item_temple_upgrade"),
                  treaty = Tag::GetTagFromString("item_peace_treaty");
    EXPECT_FALSE(ItemUtil::CanClaimItem(plans, 5)) << "there is no temple";
    EntityController& hall = *TagQuery::First(TagEnum::town_hall);
    while (hall.GetLevel() < 8) hall.LevelUp({.instantUpgrade = true, .doRebate = false});
    Main::Context().psm = std::make_shared<PlayerStatusModel>();
    const EntityController& temple = Build(TagEnum::temple, 3);
    // A claim uses up its own reason: the plans for level 5 raise the temple from 3 to 5, and a
    // second set would change nothing.
    for (const auto& [item, level] : {std::pair{plans, 5}, {treaty, 1}}) {
        ASSERT_TRUE(ItemUtil::CanClaimItem(item, level)) << ToText(item);
        ItemUtil::ClaimItem(item, level);
        EXPECT_FALSE(ItemUtil::CanClaimItem(item, level)) << ToText(item);
    }
    EXPECT_EQ(temple.GetLevel(), 5);
    for (const char* item : {"item_mercenary_contract", "item_sellswords", "item_trap_kit", "item_artifact", "house"})
        EXPECT_FALSE(ItemUtil::CanClaimItem(Tag::GetTagFromString(item), 1)) << item;
}

TEST_F(GoodsTest, AHeldBlessingCanBePlacedBeforeItsRecipeIsUnlocked) {
    const EntityController& temple = Build(TagEnum::temple, 1);
    // This is a copy, so the prerequisite set below doesn't reach the temple's own recipe.
    RecipeConfig recipe = *temple.Get<TradeHelper>()->GetRecipe("tb_farm_harvest_time");
    EXPECT_TRUE(Util::CanPurchase(temple, recipe));
    recipe.prereq = TagEnum::TECH_BLESSING_AMOUNT;
    EXPECT_FALSE(Util::CanPurchase(temple, recipe));
    // Holding the blessing itself outweighs the missing technology.
    Main::pm()->GiveBoost(recipe.Output());
    EXPECT_TRUE(Util::CanPurchase(temple, recipe));
}

TEST_F(GoodsTest, TheLastMinutesOfAVoyageCostWhatTheQuestionSaid) {
    const EntityController& dock = Build(TagEnum::leagueDock, 1);
    // The voyage starts at 1 and lasts until about 200 seconds from now. Even so little time has a
    // price, the same as GetCrownCost gives for 0.
    const std::string end = std::to_string(Main::getTime() + 200);
    Main::pm()->sm.LoadExpeditionData(JsonValue::MakeMap(
        {{"expeditions", R"({"expeditionSlots":[{"id":1,"state":"ACTIVE","startTime":1,"duration":)" + end + "}]}"}}));
    EXPECT_GT(dock.GetJobBuyThroughCost(), 0);
    EXPECT_EQ(dock.GetJobBuyThroughCost(), Expeditions::GetCrownCost(0));
}

}  // namespace
}  // namespace game
