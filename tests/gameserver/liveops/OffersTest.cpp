/*
 * Checks the offers that the server makes: sales for crowns or money, deals for new ages, rewards
 * for advancing, the merchant and a form. A test reads an offer from the sync data, buys through a
 * batch action or the store, and then looks at the next sync or the database to see what was paid
 * and what is still offered. Ada usually acts while Bob shows that her purchases don't change his
 * offers. The server's clock is driven by the tests, so days pass without waiting.
 */
#include <gmock/gmock.h>

#include <algorithm>

#include "gameserver/ServerFixture.h"

namespace gameserver {
namespace {

using testing::Contains;
using testing::Not;

// In seconds, as PassTime takes them; DriveClock in the constructor takes milliseconds.
constexpr double HOUR = 3600;

// Players of the fifth age, at a time from which on all sales run for a day.
class OffersTest : public ServerTest {
  protected:
    OffersTest() {
        // 501072 hours are 20878 whole days, so the tests begin at midnight. The clock is set
        // before the players are created, which is why they are made here and not in initialisers.
        DriveClock(static_cast<int64_t>(501072 * HOUR) * 1000);
        ada = std::make_unique<OtherPlayer>(*server, "ada");
        bob = std::make_unique<OtherPlayer>(*server, "bob");
        for (const OtherPlayer* player : {ada.get(), bob.get()}) Reach(*player, 5);
    }
    // Saves the age reached and the one begun. Reach(player, 5, 6) is a player of age 5 on the way
    // to 6, while Reach(player, 6) has begun nothing further, as the larger of 6 and 0 is 6.
    static void Reach(const OtherPlayer& player, int age, int started = 0) {
        const JsonValue attribs =
            JsonValue::MakeMap({{"AGE", std::to_string(age)}, {"STARTED_AGE", std::to_string(std::max(age, started))}});
        EXPECT_EQ(player.Save("users/" + player.id + "/batch", "model", "update", "",
                              JsonValue::MakeMap({{"attribs", attribs}})),
                  Status::OK);
    }

    // With what a client says that it knows.
    static JsonValue Sync(const OtherPlayer& player, const JsonValue& knownSales = JsonValue::MakeList()) {
        return player.Ask("users/" + player.id + "/sync",
                          ToJson(JsonValue::MakeMap({{"popupEventHashes", JsonValue::MakeList()},
                                                     {"saleEventHashes", knownSales},
                                                     {"conditionalSaleEventHashes", JsonValue::MakeList()}})))["data"];
    }
    static std::vector<std::string> IdsOf(const JsonValue& offers) {
        std::vector<std::string> ids;
        for (const JsonValue& offer : offers.Items()) ids.push_back(offer["id"].ToText());
        return ids;
    }
    // Gives null if there is no such offer, which tests use to check for its absence.
    static JsonValue Find(const JsonValue& offers, const std::string& id) {
        for (const JsonValue& offer : offers.Items())
            if (offer["id"].ToText() == id) return offer;
        return {};
    }

    // The action's result.
    static JsonValue Act(const OtherPlayer& player, const char* type, const JsonValue& data) {
        const JsonValue action = JsonValue::MakeMap({{"type", type}, {"data", data}});
        return player.Ask(
            "users/" + player.id + "/batch",
            ToJson(JsonValue::MakeMap({{"actions", JsonValue::MakeList({action})}})))["data"]["results"][0];
    }
    // As a client does: the payment goes with the request.
    static JsonValue BuyForCrowns(const OtherPlayer& player, const std::string& sale, int package, int price) {
        const JsonValue spend = JsonValue::MakeMap({{"resource", "GEMS"}, {"resourceAmount", price}});
        // The payment is part of the purchase itself, so a refusal can name it and the client can
        // give it back.
        const JsonValue data = JsonValue::MakeMap({{"packageID", sale + "_" + std::to_string(package)},
                                                   {"saleID", sale},
                                                   {"saleType", "sale"},
                                                   {"spend", spend}});
        return Act(player, "resourceSalePurchase", data);
    }
    static bool IsGood(const JsonValue& result) { return result["status_code"].ToInt() == Status::OK; }
    // A purchase takes two requests. What the first returns is handed to the second unchanged, and
    // a refusal of either makes the result false. The token names the offer that is meant and is
    // empty for ordinary products.
    static bool BuyForMoney(const OtherPlayer& player, const std::string& product, const std::string& token) {
        const JsonValue bought = player.Ask("store/" + player.id + "/buy",
                                            ToJson(JsonValue::MakeMap({{"product", product}, {"token", token}})));
        if (!IsGood(bought)) return false;
        return IsGood(player.Ask("store/" + player.id + "/verify", ToJson(bought["data"])));
    }
    // Reads the balance from the database, not from a sync, which might itself hand something out.
    int64_t Amount(const OtherPlayer& player, const char* name) const {
        Database database(folder / "data/players.db");
        return ReadAmount(database, std::stoi(player.id), name);
    }
    int64_t Stock(const OtherPlayer& player, const char* item) const {
        Database database(folder / "data/players.db");
        auto rows = database.Query("SELECT count FROM inventory WHERE player = ? AND item = ?", player.id, item);
        // An item never owned has no row, which counts as 0.
        return rows.Next() ? rows.Number(0) : 0;
    }

    std::unique_ptr<OtherPlayer> ada, bob;
};

TEST_F(OffersTest, ASaleIsSoldAsOftenAsItSays) {
    // Kept from before the purchases, because the sale can't be found any more once it is sold
    // out.
    const std::string hash = Find(Sync(*ada)["sale_event"], "three_chests")["dataHash"].ToText();
    const int64_t before = Stock(*ada, "mystery_box_silver");
    EXPECT_FALSE(IsGood(BuyForCrowns(*ada, "three_chests", 1, 1))) << "not for that price";
    // The sale allows three. The fourth attempt at the right price is refused and carries the 60
    // crowns back, and the stock grows by exactly 3.
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(IsGood(BuyForCrowns(*ada, "three_chests", 1, 60)));
    const JsonValue refusal = BuyForCrowns(*ada, "three_chests", 1, 60);
    EXPECT_FALSE(IsGood(refusal));
    EXPECT_EQ(refusal["data"]["refusedPayment"]["spend"]["resourceAmount"].ToInt(), 60) << ToJson(refusal);
    EXPECT_EQ(Stock(*ada, "mystery_box_silver"), before + 3);

    // Ada's client says that it still knows the sale, so the server has to tell it to drop it. For
    // a client that knows nothing it is simply absent, and Bob's count is his own.
    const JsonValue later = Sync(*ada, JsonValue::MakeList({hash}));
    EXPECT_THAT(later["remove_sale_hashes"].Items(), Contains(JsonValue(hash)));
    EXPECT_THAT(IdsOf(Sync(*ada)["sale_event"]), Not(Contains("three_chests")));
    EXPECT_THAT(IdsOf(Sync(*bob)["sale_event"]), Contains("three_chests"));
}

TEST_F(OffersTest, StepsAreBoughtInTheirOrder) {
    // The second step can't be bought before the first, nor the first one twice. The index counts
    // from 0, so 1 means that the second step is next.
    EXPECT_FALSE(IsGood(BuyForCrowns(*ada, "royal_steps", 2, 70)));
    EXPECT_TRUE(IsGood(BuyForCrowns(*ada, "royal_steps", 1, 30)));
    EXPECT_FALSE(IsGood(BuyForCrowns(*ada, "royal_steps", 1, 30)));
    EXPECT_EQ(Find(Sync(*ada)["sale_event"], "royal_steps")["curSaleIdx"].ToInt(), 1);
    EXPECT_EQ(Find(Sync(*bob)["sale_event"], "royal_steps")["curSaleIdx"].ToInt(), 0);
}

TEST_F(OffersTest, OffersComeAndGo) {
    const JsonValue first = Find(Sync(*ada)["sale_event"], "daily_gift");
    // The gift is an ordinary sale with a price of 0.
    EXPECT_TRUE(IsGood(BuyForCrowns(*ada, "daily_gift", 1, 0)));
    PassTime(24 * HOUR);
    // A day later the same gift has a new hash. The old one is withdrawn, and yesterday's purchase
    // doesn't count against the new one.
    const JsonValue next = Sync(*ada, JsonValue::MakeList({first["dataHash"]}));
    EXPECT_THAT(next["remove_sale_hashes"].Items(), Contains(first["dataHash"]));
    EXPECT_NE(Find(next["sale_event"], "daily_gift")["dataHash"], first["dataHash"]);
    EXPECT_TRUE(IsGood(BuyForCrowns(*ada, "daily_gift", 1, 0)));
}

TEST_F(OffersTest, PurchasesForMoneyChargeSalesUp) {
    // The right price isn't enough as long as the sale isn't charged.
    EXPECT_FALSE(IsGood(BuyForCrowns(*ada, "storm_of_crowns", 1, 20)));
    EXPECT_TRUE(BuyForMoney(*ada, "crowns_small", ""));
    EXPECT_TRUE(BuyForMoney(*ada, "crowns_xsmall", ""));
    const JsonValue sales = Sync(*ada)["sale_event"];
    // The two products add 499 and 99 points, 598 together, which opens the sale. The other sale
    // counts days instead, so two purchases on the same day give it 1.
    EXPECT_EQ(Find(sales, "storm_of_crowns")["currentPoints"].ToInt(), 499 + 99);
    EXPECT_EQ(Find(sales, "three_visits")["currentPoints"].ToInt(), 1) << "one a day";
    EXPECT_TRUE(IsGood(BuyForCrowns(*ada, "storm_of_crowns", 1, 20)));
    EXPECT_EQ(Find(Sync(*bob)["sale_event"], "storm_of_crowns")["currentPoints"].ToInt(), 0);
}

TEST_F(OffersTest, WhatPurchasesHaveEarnedOutlastsItsSale) {
    // The sync comes first because the server may hand out what is due while answering it; the
    // stock alone could be out of date.
    const auto chests = [this] {
        Sync(*ada);
        return Stock(*ada, "mystery_box_gold");
    };
    const int64_t before = chests();
    // The purchases are made at hours 0, 12 and 24, and the clock then stands at 36. There is no
    // chest yet at that point.
    for (const char* product : {"crowns_xsmall", "crowns_small", "crowns_medium"}) {
        EXPECT_TRUE(BuyForMoney(*ada, product, ""));
        PassTime(12 * HOUR);
    }
    EXPECT_EQ(chests(), before);
    // Long after the sale, the earned chest comes with the next sync. The second call shows that a
    // further sync doesn't bring another.
    PassTime(240 * HOUR);
    EXPECT_EQ(chests(), before + 1);
    EXPECT_EQ(chests(), before + 1);
}

TEST_F(OffersTest, OffersAreDescribedAnewInANewAge) {
    const JsonValue known = Find(Sync(*ada)["sale_event"], "campaign_chest");
    // From here on the client claims to know the sale, so the server has no need to describe it.
    const JsonValue hashes = JsonValue::MakeList({known["dataHash"]});
    PassTime(HOUR);
    Sync(*ada, hashes);
    PassTime(120);
    // Nothing has changed for the player, so the sale is left out even after an hour and two
    // minutes.
    EXPECT_TRUE(Find(Sync(*ada, hashes)["sale_event"], "campaign_chest").IsNull());
    // The contents depend on the age. The hash known from age 5 must not keep the server from
    // sending the sale again, now with other items.
    Reach(*ada, 6);
    const JsonValue later = Find(Sync(*ada, hashes)["sale_event"], "campaign_chest");
    EXPECT_NE(later["packages"][0]["saleItemsV2"], known["packages"][0]["saleItemsV2"]) << ToJson(later);
}

TEST_F(OffersTest, AConditionalSaleBeginsOnce) {
    const auto activate = [this] { return IsGood(ada->Ask("sales/" + ada->id + "/activate", R"({"hash":"mason"})")); };
    // An end of -1 marks a sale that is shown but hasn't been started. It can't be bought until
    // the client activates it.
    EXPECT_EQ(Find(Sync(*ada)["conditional_sales"], "mason")["endDate"].ToLong(), -1);
    EXPECT_FALSE(IsGood(BuyForCrowns(*ada, "mason", 1, 45)));
    EXPECT_TRUE(activate());
    // A second activation is refused, so the end can't be put off by repeating it.
    EXPECT_FALSE(activate());
    EXPECT_GT(Find(Sync(*ada)["conditional_sales"], "mason")["endDate"].ToLong(), 0);
    EXPECT_TRUE(IsGood(BuyForCrowns(*ada, "mason", 1, 45)));
    EXPECT_FALSE(IsGood(BuyForCrowns(*ada, "mason", 1, 45)));
    // Once bought, it is neither sold nor offered again, and there is no second round for this
    // player.
    EXPECT_THAT(IdsOf(Sync(*ada)["conditional_sales"]), Not(Contains("mason")));
}

TEST_F(OffersTest, WhoBoughtASaleIsNotOfferedItsSubstitute) {
    // The token is made from the hash in the current sync, so it must be read before the purchase.
    const std::string token = Find(Sync(*ada)["sale_event"], "treasury")["dataHash"].ToText() + ":0";
    EXPECT_THAT(IdsOf(Sync(*ada)["conditional_sales"]), Contains("second_thought"));
    EXPECT_TRUE(BuyForMoney(*ada, "offer_treasury", token));
    // Buying the one sale withdraws the other from Ada only. Bob has bought nothing and keeps it.
    EXPECT_THAT(IdsOf(Sync(*ada)["conditional_sales"]), Not(Contains("second_thought")));
    EXPECT_THAT(IdsOf(Sync(*bob)["conditional_sales"]), Contains("second_thought"));
}

TEST_F(OffersTest, ANewAgeHasItsDeal) {
    PassTime(48 * HOUR);  // that of the fifth is over
    const JsonValue waiting = Sync(*ada)["age_up_deal"];
    EXPECT_EQ(waiting["dataHash"].ToText(), "age_up_6");
    // The deal for age 6 is announced with an end of 0, which means that its time hasn't begun,
    // and it can't be bought yet.
    EXPECT_EQ(waiting["endDate"].ToLong(), 0);
    EXPECT_FALSE(BuyForMoney(*ada, "offer_age_6", "age_up_6"));
    // Starting on age 6 is enough to open the deal; the age doesn't have to be reached.
    Reach(*ada, 5, 6);
    EXPECT_GT(Sync(*ada)["age_up_deal"]["endDate"].ToLong(), 0);
    const int64_t crowns = Amount(*ada, "serverCrowns");
    EXPECT_TRUE(BuyForMoney(*ada, "offer_age_6", "age_up_6"));
    EXPECT_EQ(Amount(*ada, "serverCrowns"), crowns + 600);
    // The deal is sold once. After that no deal is shown until age 6 is reached, when the one for
    // age 7 is announced.
    EXPECT_FALSE(BuyForMoney(*ada, "offer_age_6", "age_up_6"));
    EXPECT_TRUE(Sync(*ada)["age_up_deal"].IsNull());
    Reach(*ada, 6);
    EXPECT_EQ(Sync(*ada)["age_up_deal"]["dataHash"].ToText(), "age_up_7");
}

TEST_F(OffersTest, AnAgeReachedWhileItsDealRunsDoesNotProlongIt) {
    const auto end = [this] { return Sync(*ada)["age_up_deal"]["endDate"].ToLong(); };
    // Starting and then reaching an age are two saves. The second comes 24 hours later, while the
    // deal runs, and must not move its end.
    Reach(*ada, 5, 6);
    const int64_t first = end();
    PassTime(24 * HOUR);
    Reach(*ada, 6);
    EXPECT_EQ(end(), first);
    Reach(*ada, 5, 6);
    // With the 24 hours before, 49 have passed, more than a deal lasts, so the same pair of saves
    // now leads to a later end.
    PassTime(25 * HOUR);
    Reach(*ada, 6);
    EXPECT_GT(end(), first) << "it had run out";
}

TEST_F(OffersTest, AnAgesDealStaysUntilItsEndWhileTheNextAgeBegins) {
    // Hands back the whole deal, so that its description can be compared as text, end included.
    const auto deal = [](const std::unique_ptr<OtherPlayer>& player) { return Sync(*player)["age_up_deal"]; };
    // Two days on, the deal for age 5 is out of the way.
    PassTime(48 * HOUR);
    // The list holds addresses, since a unique_ptr can't be copied into it.
    for (const auto* player : {&ada, &bob}) {
        Reach(**player, 6);
        const JsonValue shown = deal(*player);
        // Starting on age 7 would open the next deal, but the current one stays exactly as it was.
        Reach(**player, 6, 7);
        EXPECT_EQ(ToJson(deal(*player)), ToJson(shown));
    }
    EXPECT_TRUE(BuyForMoney(*ada, "offer_age_6", "age_up_6"));
    // Ada's purchase makes room for the next deal at once. Bob buys nothing and sees it only after
    // 49 hours, when the first has run out; it hasn't lost its own time by waiting.
    EXPECT_EQ(deal(ada)["dataHash"].ToText(), "age_up_7");
    EXPECT_TRUE(BuyForMoney(*ada, "offer_age_7", "age_up_7"));
    PassTime(49 * HOUR);
    EXPECT_EQ(deal(bob)["dataHash"].ToText(), "age_up_7");
    EXPECT_TRUE(BuyForMoney(*bob, "offer_age_7", "age_up_7"));
}

TEST_F(OffersTest, CrownsForEachNewAgeComeWithItsVisitorOnce) {
    const JsonValue offer = Sync(*bob)["advancement_reward_event"];
    EXPECT_EQ(offer["age"].ToInt(), 5);
    // Without the offer's token the server doesn't know what is being bought, and refuses.
    EXPECT_FALSE(BuyForMoney(*bob, "offer_advancement", ""));
    EXPECT_TRUE(BuyForMoney(*bob, "offer_advancement", offer["token"].ToText()));
    // The purchase itself pays 300. Anything above that has to come from a visitor.
    EXPECT_EQ(Amount(*bob, "serverCrowns"), 300);
    // Placing the visitor's object is what triggers the payment. The ids differ, so each call
    // inserts a new object and not the same one again.
    const auto visit = [this](const char* id) {
        bob->Save("users/" + bob->id + "/batch", "genericObject", "insert", id,
                  JsonValue::MakeMap({{"entityId", "emissary_gunpowder"}}));
    };
    visit("500");
    EXPECT_EQ(Amount(*bob, "serverCrowns"), 300) << "before that age";
    // The same visitor paid nothing at age 5. At age 8 he pays, but a further one of his kind
    // doesn't.
    Reach(*bob, 8);
    visit("501");
    const int64_t paid = Amount(*bob, "serverCrowns");
    EXPECT_GT(paid, 300);
    visit("502");
    EXPECT_EQ(Amount(*bob, "serverCrowns"), paid);
    // The offer isn't made again to someone who has bought it.
    EXPECT_TRUE(Sync(*bob)["advancement_reward_event"].IsNull());
}

TEST_F(OffersTest, TheMerchantTakesHisOwnPrice) {
    const JsonValue visit = Sync(*ada)["merchant_event"];
    // The slot is counted from 1, so slot 1 in the trade below is the item at index 0.
    const JsonValue food = visit["saleItems"][0];
    ASSERT_EQ(food["costKey"].ToText(), "GOLD");
    const int price = food["costAmount"].ToInt();
    const JsonValue given = FromJson(R"({"resource": "FOOD", "amount": 5000})");
    // The visit's hash goes along, so the server can hold to the prices of that visit. What the
    // client has already credited to itself is sent as given.
    const auto trade = [&](const char* resource, int amount) {
        const JsonValue data = JsonValue::MakeMap(
            {{"visit", visit["dataHash"]},
             {"slot", 1},
             {"spend", JsonValue::MakeMap({{"resource", resource}, {"resourceAmount", amount}, {"given", given}})}});
        return Act(*ada, "merchantPurchase", data);
    };
    Reach(*ada, 6);  // while she looks at his wares
    // One too few is refused, and so is the right amount of another resource. The refusal repeats
    // the payment as it was sent, so the client can undo both sides of it.
    EXPECT_FALSE(IsGood(trade("GOLD", price - 1)));
    const JsonValue refusal = trade("FOOD", price);
    EXPECT_FALSE(IsGood(refusal));
    EXPECT_EQ(refusal["data"]["refusedPayment"]["spend"]["resource"].ToText(), "FOOD") << ToJson(refusal);
    EXPECT_EQ(ToJson(refusal["data"]["refusedPayment"]["spend"]["given"]), ToJson(given))
        << "what was saved with the attempt goes when the price comes back";
    // Ada has reached another age since she saw the price, and it still holds.
    EXPECT_TRUE(IsGood(trade("GOLD", price)));
    const JsonValue after = Sync(*ada)["merchant_event"]["saleItems"][0];
    EXPECT_EQ(after["numPurchased"].ToInt(), 1);
    // A purchase raises the count but not the price.
    EXPECT_EQ(after["costAmount"].ToInt(), price);
}

TEST_F(OffersTest, TheFormPaysOnce) {
    // The sample game has no promotion with a form.
    auto& promotions = const_cast<JsonValue::List&>(Rules()["offers"]["popups"].Items());
    promotions.push_back(FromJson(R"({"id": "friends", "everyHours": 720, "forHours": 720, "showVIPCollection": true,
                                      "reward": [{"key": "vip_points", "amount": 20}]})"));
    // The promotion has to be in the rules before this sync, which supplies the hash for the
    // claim.
    const std::string hash = Find(Sync(*ada)["popup_event"], "friends")["dataHash"].ToText();
    const std::string body = ToJson(JsonValue::MakeMap({{"hash", hash}}));
    EXPECT_TRUE(IsGood(ada->Ask("claim_vip/" + ada->id, body)));
    // The same claim again is refused, and the 20 points are there once.
    EXPECT_FALSE(IsGood(ada->Ask("claim_vip/" + ada->id, body)));
    EXPECT_EQ(Amount(*ada, "vipPoints"), 20);
    EXPECT_THAT(IdsOf(Sync(*ada)["popup_event"]), Not(Contains("friends")));
    promotions.pop_back();
}

}  // namespace
}  // namespace gameserver
