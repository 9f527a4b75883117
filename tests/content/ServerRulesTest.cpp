/*
 * Compares the numbers in the server's JSON rules with their counterparts in the game's XML files,
 * interface forms and constants, so that a change on one side alone fails. Nothing is started:
 * ReadData reads a file as text, ServerRules and ReadXml parse it, and each test compares the two
 * sides. Several checks would also pass on data that isn't found, so some tests first make sure
 * that there was something to compare.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <pugixml.hpp>
#include <regex>
#include <sstream>

#include "core/io/UtilJson.h"
#include "liveops/FirstAges.h"

// The server takes most numbers that it shares with the game from the global settings. These stand in two places.
namespace game {
namespace {

// A missing file gives an empty text and no error here. It shows only later, when parsing or a
// comparison fails.
std::string ReadData(const std::string& name) {
    std::ifstream file(SOURCE_DIR "/data/" + name);
    std::stringstream text;
    text << file.rdbuf();
    return text.str();
}

// The rules stand under a key named like their file, except for events. Sections with other names,
// such as the merchant in store.json, are read directly by the tests.
JsonValue ServerRules(const std::string& name) {
    return Util::JsonDeserialize(ReadData("server/" + name + ".json"))[name == "events" ? "liveEvents" : name];
}

pugi::xml_document ReadXml(const std::string& name) {
    pugi::xml_document xml;
    // An ASSERT would not compile in a function that returns a value, so the caller goes on with
    // an empty document after a failure.
    EXPECT_TRUE(xml.load_string(ReadData(name).c_str())) << name;
    return xml;
}

TEST(ServerRulesTest, AnAllianceMayHaveTheTextsThatFitIntoItsForm) {
    const std::string form = ReadData("ui/alliance/AllianceWin.ui");
    const JsonValue rules = ServerRules("alliances");
    for (const std::string text : {"name", "motto", "description"}) {
        std::smatch found;
        // The dot doesn't match a line break, so the limit must stand on the same line as its
        // input. The matches point into form, which has to outlive them.
        ASSERT_TRUE(std::regex_search(form, found, std::regex("input " + text + "Input .*limit=(\\d+)"))) << text;
        EXPECT_EQ(rules[text + "Length"].ToText(), found[1]) << text;
    }
}

TEST(ServerRulesTest, WhatComesWithAnAgeComesFromTheServerInThatAge) {
    const pugi::xml_document hall = ReadXml("config/entities/town_hall.xml");
    // Finds the first upgrade of the town hall that changes the maximum of command posts; its
    // level is the age in which they begin.
    const pugi::xml_node post = hall.select_node("//upgrade[.//delta[@name='MAX_command_post']]").node();
    EXPECT_EQ(ServerRules("war")["firstAge"].ToInt(), post.attribute("level").as_int()) << "the command post's";
    EXPECT_EQ(Util::JsonDeserialize(ReadData("server/loot.json"))["expeditions"]["minAge"].ToInt(), FIRST_AGE_OF_DOCKS);
    EXPECT_EQ(ServerRules("events")["firstAge"].ToInt(), FIRST_AGE_OF_EVENTS);
    EXPECT_EQ(Util::JsonDeserialize(ReadData("server/store.json"))["merchant"]["firstAge"].ToInt(),
              FIRST_AGE_OF_MERCHANTS);
}

TEST(ServerRulesTest, ABaseStaysLockedForAWholeAttack) {
    const pugi::xml_document settings = ReadXml("config/globalVars.xml");
    int seconds = 0;
    for (const char* name : {"SEARCH_TIME", "BATTLE_DURATION"})
        seconds += settings.child("globalVars").find_child_by_attribute("tag", name).attribute("value").as_int();
    // A setting that isn't found counts as 0. If both were gone, any lock time would be long
    // enough, so this is ruled out first.
    EXPECT_GT(seconds, 0);
    EXPECT_GT(ServerRules("war")["lockSeconds"].ToInt(), seconds);
}

TEST(ServerRulesTest, TheFirstAllianceBringsTheCrownsThatTheInvitationPromises) {
    const pugi::xml_document daily = ReadXml("config/alliances/daily.xml");
    // A missing reward reads as -1, so it can't pass for a bonus of 0.
    EXPECT_EQ(ServerRules("alliances")["joinBonus"].ToInt(),
              daily.child("dailyAlliance").attribute("reward").as_int(-1));
}

TEST(ServerRulesTest, TheStoreSellsWhatTheGameShows) {
    // The two references point into rules, which therefore has to live as long as they do.
    const JsonValue rules = ServerRules("store"), &packages = rules["packages"], &deals = rules["deals"];
    const pugi::xml_document settings = ReadXml("config/globalVars.xml");
    for (const pugi::xpath_node package : settings.select_nodes("//salePackage"))
        EXPECT_TRUE(packages.Has(package.node().attribute("iap").value())) << package.node().attribute("iap").value();
    int prices = 0;
    for (const char* file : {"config/store/packages.xml", "config/offers/dealPackages.xml"}) {
        const pugi::xml_document xml = ReadXml(file);
        for (const pugi::xpath_node found : xml.select_nodes("//*[@costAmount]")) {
            // The price is on one element and the product name on its sibling "store", so the way
            // leads through the parent.
            const std::string product = found.node().parent().child("store").attribute("google").value();
            const JsonValue& sold = packages.Has(product) ? packages[product] : deals[product];
            EXPECT_EQ(sold["cents"].ToInt(), found.node().attribute("costAmount").as_int()) << product;
            ++prices;
        }
    }
    // If the files changed their form, the search could find nothing and the loop would check
    // nothing; this line would notice.
    EXPECT_GE(prices, 10);
    // Adds up all crowns of a deal, as several of its items may carry them. A deal without any
    // gives 0.
    const auto crownsOf = [&deals](const char* product) {
        int crowns = 0;
        for (const JsonValue& item : deals[product]["items"].Items())
            if (item["tag"].ToText() == "GEMS") crowns += item["quantity"].ToInt();
        return crowns;
    };
    const pugi::xml_document contents = ReadXml("config/offers/dealPackages.xml");
    for (const pugi::xpath_node deal : contents.select_nodes("//specialDealHelper")) {
        const char* product = deal.node().child("store").attribute("google").value();
        const pugi::xml_node crowns = deal.node().find_child_by_attribute("resource", "resourceKey", "GEMS");
        // A deal without a GEMS resource gives an empty node and so 0, which must then be the
        // server's sum as well.
        EXPECT_EQ(crowns.attribute("resourceAmount").as_int(), crownsOf(product)) << product;
    }
    const pugi::xml_document shown = ReadXml("config/offers/deals.xml");
    for (const pugi::xml_node deal : shown.child("specialDeals").children("specialDeal"))
        for (const std::string slot : {"slotOne", "slotTwo"}) {
            if (deal.attribute((slot + "ResourceKey").c_str()).value() != std::string("GEMS")) continue;
            const char* product = deal.attribute("productId").value();
            std::string amount = deal.attribute((slot + "Amount").c_str()).value();
            // Shown amounts may have separators: "1,200" has to become "1200" before it can equal
            // the plain number.
            std::erase(amount, ',');
            EXPECT_EQ(std::to_string(crownsOf(product)), amount) << product;
        }
}

}  // namespace
}  // namespace game
