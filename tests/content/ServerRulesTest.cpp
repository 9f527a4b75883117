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

std::string ReadData(const std::string& name) {
    std::ifstream file(SOURCE_DIR "/data/" + name);
    std::stringstream text;
    text << file.rdbuf();
    return text.str();
}

JsonValue ServerRules(const std::string& name) {
    return Util::JsonDeserialize(ReadData("server/" + name + ".json"))[name == "events" ? "liveEvents" : name];
}

pugi::xml_document ReadXml(const std::string& name) {
    pugi::xml_document xml;
    EXPECT_TRUE(xml.load_string(ReadData(name).c_str())) << name;
    return xml;
}

TEST(ServerRulesTest, AnAllianceMayHaveTheTextsThatFitIntoItsForm) {
    const std::string form = ReadData("ui/alliance/AllianceWin.ui");
    const JsonValue rules = ServerRules("alliances");
    for (const std::string text : {"name", "motto", "description"}) {
        std::smatch found;
        ASSERT_TRUE(std::regex_search(form, found, std::regex("input " + text + "Input .*limit=(\\d+)"))) << text;
        EXPECT_EQ(rules[text + "Length"].ToText(), found[1]) << text;
    }
}

TEST(ServerRulesTest, WhatComesWithAnAgeComesFromTheServerInThatAge) {
    const pugi::xml_document hall = ReadXml("config/entities/town_hall.xml");
    const pugi::xml_node post = hall.select_node("//upgrade[.//delta[@name='MAX_command_post']]").node();
    EXPECT_EQ(ServerRules("war")["firstAge"].ToInt(), post.attribute("level").as_int()) << "the command post's";
    EXPECT_EQ(ServerRules("events")["firstAge"].ToInt(), FIRST_AGE_OF_EVENTS);
    EXPECT_EQ(Util::JsonDeserialize(ReadData("server/store.json"))["merchant"]["firstAge"].ToInt(),
              FIRST_AGE_OF_MERCHANTS);
}

TEST(ServerRulesTest, ABaseStaysLockedForAWholeAttack) {
    const pugi::xml_document settings = ReadXml("config/globalVars.xml");
    int seconds = 0;
    for (const char* name : {"SEARCH_TIME", "BATTLE_DURATION"})
        seconds += settings.child("globalVars").find_child_by_attribute("tag", name).attribute("value").as_int();
    EXPECT_GT(seconds, 0);
    EXPECT_GT(ServerRules("war")["lockSeconds"].ToInt(), seconds);
}

TEST(ServerRulesTest, TheStoreKnowsEachPackageOfCrowns) {
    const JsonValue packages = ServerRules("store")["packages"];
    const pugi::xml_document settings = ReadXml("config/globalVars.xml");
    for (const pugi::xpath_node package : settings.select_nodes("//salePackage"))
        EXPECT_TRUE(packages.Has(package.node().attribute("iap").value())) << package.node().attribute("iap").value();
}

}  // namespace
}  // namespace game
