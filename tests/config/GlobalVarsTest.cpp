/*
 * Tests how global settings are loaded from config nodes, switched by the server and looked up by
 * the game. The settings are static and shared by the whole process, so the fixture resets them,
 * the hooks and the log around each test. Most tests build nodes with NamedSetting or
 * TaggedSetting, pass them to LoadSettings and compare the static values; others fill the tables
 * directly and call the look-ups. The rest of the game is replaced by SettingsHooks, and what is
 * logged ends up in m_log.
 */
#include "config/settings/AllianceSettings.h"
#include "config/settings/AnalyticsSettings.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/CitySettings.h"
#include "config/settings/DeviceSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GuideSettings.h"
#include "config/settings/LoggingSettings.h"
#include "config/settings/MerchantSettings.h"
#include "config/settings/MuseumSettings.h"
#include "config/settings/PlatformSettings.h"
#include "config/settings/PresentationSettings.h"
#include "config/settings/ServerSettings.h"
#include "config/settings/StoreSettings.h"

#include <gtest/gtest.h>

#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "config/settings/GlobalVarsHooks.h"
#include "config/settings/SettingsList.h"
#include "config/tags/TagEnum.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"

namespace game {
namespace {

// Copies names, attributes and children in their order, which matters because later settings
// override earlier ones. The text of a node is not carried over; the settings here keep their data
// in attributes.
void CopySettingNode(BXmlNode to, const pugi::xml_node& from) {
    for (const pugi::xml_attribute& attribute : from.attributes())
        to.AppendAttribute(attribute.name(), attribute.value());
    for (const pugi::xml_node& child : from.children()) CopySettingNode(to.AppendChild(child.name()), child);
}

// Without these no load succeeds.
constexpr const char* REQUIRED_SETTINGS = R"(
    <globalVar attrib="EmbassyLocation" value="1,2"/> <globalVar attrib="MuseumLocation" value="12,-3"/>
    <globalVar attrib="MuseumGuitarPickPosition" value="0,0"/> <globalVar attrib="CrownDockLocation" value="0,0"/>
    <globalVar attrib="CrownDockGuitarPickPosition" value="0,0"/>
    <globalVar attrib="TravelingMerchantLocation" value="0,0"/>
    <globalVar attrib="MuseumVisualQualityPivotsNormal" value="1,3"/>
    <globalVar attrib="MuseumVisualQualityPivotsWar" value="2,5"/>)";

// Loads just the given nodes, without the required ones, which lets a test leave a required
// setting out. LoadSettings is the usual way in.
bool LoadSettingNodes(const std::string& nodes) {
    pugi::xml_document xml;
    EXPECT_TRUE(xml.load_string(("<globalVars>" + nodes + "</globalVars>").c_str()));
    BXmlDocument document;
    CopySettingNode(document.Root(), xml.document_element());
    return GlobalVars::Init(document.Root());
}
bool LoadSettings(const std::string& nodes) {
    // The required nodes come first, so a test can replace one of them by naming it again: the
    // later node wins.
    return LoadSettingNodes(REQUIRED_SETTINGS + nodes);
}

std::string NamedSetting(const std::string& key, const std::string& value) {
    return "<globalVar attrib=\"" + key + "\" value=\"" + value + "\"/>";
}
// Content that begins with '<' becomes child nodes, other content becomes the value attribute, and
// empty content gives an empty value. Nothing is escaped, so a value must not hold quotes or '<'.
std::string TaggedSetting(const std::string& key, const std::string& content) {
    return content.starts_with('<') ? "<globalVar tag=\"" + key + "\">" + content + "</globalVar>"
                                    : "<globalVar tag=\"" + key + "\" value=\"" + content + "\"/>";
}

class GlobalVarsTest : public testing::Test {
  protected:
    GlobalVarsTest() {
        GlobalVars::Reset();
        DBG::Reset();
        DBG::SetConsole([this](DBG::LogSeverity, const std::string& line) { m_log += line + "\n"; });
    }
    ~GlobalVarsTest() override {
        GlobalVars::Reset();
        // The hooks set by the tests refer to their local variables, which are gone by now. Left
        // in place, they would be called with dangling references by a later test.
        SettingsHooks() = {};
        DBG::Reset();
    }
    std::string m_log;
};

TEST_F(GlobalVarsTest, MissingNamesTakeTheirLoadDefaultAndMissingTagsChangeNothing) {
    // Values set before the load tell a default from a setting that was not touched: the list
    // comes out empty, while BATTLE_DURATION, which is read by tag, keeps its 180.
    GlobalVars::BATTLE_DURATION = 180;
    GlobalVars::BundleDownloadDataPreviewSize = 300;
    GlobalVars::MissileUntargetables = {TagEnum::GOLD};
    // None of these three may stop the load. The number that can't be read gives RetrainAge its
    // default of 4.
    ASSERT_TRUE(
        LoadSettings(NamedSetting("RetrainAge", "x") + NamedSetting("NOBODY", "1") + TaggedSetting("GOLD", "1")));
    EXPECT_EQ(GlobalVars::ServerTimeoutTimeSeconds, 0);
    EXPECT_TRUE(GlobalVars::WriteToSplunk && GlobalVars::MasterSplunkEnable && GlobalVars::MasterAnalyticsEnable);
    EXPECT_EQ(GlobalVars::androidRatingPromptCooldownDays, 31);
    EXPECT_EQ(GlobalVars::RetrainAge, 4);
    EXPECT_EQ(GlobalVars::BundleDownloadDataPreviewSize, 300);
    EXPECT_EQ(GlobalVars::iOSRatingPromptCooldownDays, setting::Ints{14});
    EXPECT_TRUE(GlobalVars::MissileUntargetables.empty());
    EXPECT_EQ(GlobalVars::BATTLE_DURATION, 180);
}

TEST_F(GlobalVarsTest, ReadsValuesOfEveryType) {
    // Of the two values for CHAT_MESSAGE_RETRY the later one holds. 5000000000 does not fit into
    // 32 bits. In "7,x,60,90" the unreadable second part takes its own default of 30, and an
    // offset of two numbers gets 0 as its third.
    ASSERT_TRUE(LoadSettings(
        NamedSetting("CHAT_MESSAGE_RETRY", "3") + NamedSetting("CHAT_MESSAGE_RETRY", "7") +
        NamedSetting("TravelingMerchantSplashSize", "5000000000") +
        NamedSetting("OUT_OF_DISK_SPACE_THRESHOLD_MB", "12.5") + NamedSetting("MINS_BETWEEN_MEM_WARNINGS", "0.25") +
        NamedSetting("facebook_enabled", "TRUE") + NamedSetting("KinesisRegion", "north") +
        NamedSetting("CrownPackageBestValue", "GOLD") + NamedSetting("BinaryDataFormatPost", "JsonGZip") +
        NamedSetting("iOSRatingPromptCooldownDays", "7,x,60,90") + NamedSetting("DEFAULT_FAR_HARD_ZOOM", "900") +
        TaggedSetting("MAX_SEARCH_TIME", "20") + TaggedSetting("MAX_TROOP_DONATIONS", "5") +
        TaggedSetting("TROOP_CAMP_OFFSET", "3.5,-2") + TaggedSetting("defensive_weight_priority", "1.25")));
    EXPECT_EQ(GlobalVars::CHAT_MESSAGE_RETRY, 7);
    EXPECT_EQ(GlobalVars::TravelingMerchantSplashSize, 5000000000);
    EXPECT_EQ(GlobalVars::OUT_OF_DISK_SPACE_THRESHOLD_MB, 12.5f);
    EXPECT_EQ(GlobalVars::MINS_BETWEEN_MEM_WARNINGS, 0.25);
    EXPECT_TRUE(GlobalVars::FacebookEnabled);
    EXPECT_EQ(GlobalVars::KinesisRegion, "north");
    EXPECT_EQ(GlobalVars::CrownPackageBestValue, TagEnum::GOLD);
    EXPECT_EQ(GlobalVars::BinaryDataFormatPost, BinaryDataFormat::JsonGZip);
    EXPECT_EQ(GlobalVars::iOSRatingPromptCooldownDays, (setting::Ints{7, 30, 60, 90}));
    EXPECT_EQ(GlobalVars::CAMERA_HARD_FAR_ZOOM, 900);
    EXPECT_EQ(GlobalVars::MAX_SEARCH_TIME, 20);
    EXPECT_EQ(GlobalVars::MAX_TROOP_DONATIONS, 5);
    EXPECT_EQ(GlobalVars::TROOP_CAMP_OFFSET, engine::Vector3(3.5f, -2, 0));
    EXPECT_EQ(GlobalVars::defensive_weight_priority, 1.25f);
    EXPECT_EQ(GlobalVars::MuseumLocation, engine::Vector3(12, -3, 0));
    EXPECT_EQ(GlobalVars::MuseumVisualQualityPivotsWarLow, 2);
    EXPECT_EQ(GlobalVars::MuseumVisualQualityPivotsWarHigh, 5);
}

TEST_F(GlobalVarsTest, ReadsListsAndDictionaries) {
    ASSERT_TRUE(LoadSettings(R"(
        <globalVar attrib="MissileUntargetables"><config tag="wall"/><config tag="road"/></globalVar>
        <globalVar attrib="ftue_stats"><tags>
            <tag name="GOLD" idx="2"/><tag name="FOOD" idx="0"/><tag name="GOLD" idx="1"/><tag name="OIL" idx="0"/>
        </tags></globalVar>
        <globalVar attrib="salePackageLookup">
            <salePackage iap="small" tag="GOLD"/><salePackage iap="big" tag="GEMS" isCrownPackage="1"/></globalVar>
        <globalVar attrib="HouseBuyWinSpecialDeals">
            <tags><tag packageKey="GOLD"/></tags><tags><tag packageKey="FOOD"/><tag packageKey="OIL"/></tags></globalVar>
        <globalVar attrib="FontReplacements"><language name="ja" font="wide"/></globalVar>
        <globalVar attrib="OffScreenNotificationSwitches"><config tag="GOLD" enabled="1"/></globalVar>
        <globalVar attrib="mapPlayerAgeToTroopLevel"><config age="3" level="9"/><config age="3" level="1"/></globalVar>
        <globalVar tag="expected_building_counts">
            <age value="1"><delta name="wall" amount="5"/></age><age value="2"/>
            <age value="3"><delta name="wall" amount="3"/></age></globalVar>
        <globalVar tag="DonatableTroops"><tags><tag name="soldier"/></tags></globalVar>
        <globalVar tag="WONDER_REPLACE_TIME"><config value="1.5"/><config value="2"/></globalVar>
        <globalVar tag="defenseRewards">
            <config tier="5" value="1"/><config tier="10" value="2"/><config tier="8" value="3"/>
            <config tier="8" value="4"/></globalVar>)"));
    EXPECT_EQ(GlobalVars::MissileUntargetables, (setting::Tags{TagEnum::wall, TagEnum::road}));
    // The list has as many places as there are entries, four. GOLD keeps its first place, 2, so
    // its second entry leaves place 1 empty; FOOD has taken place 0, so OIL is dropped.
    EXPECT_EQ(GlobalVars::FtueStats,
              (setting::Tags{TagEnum::FOOD, TagEnum::NULL_TAG, TagEnum::GOLD, TagEnum::NULL_TAG}));
    EXPECT_EQ(GlobalVars::GetCrownSalePackage("small"), TagEnum::GOLD);
    EXPECT_EQ(GlobalVars::GetCrownSalePackage("none"), TagEnum::NULL_TAG);
    EXPECT_EQ(GlobalVars::CrownPackages, setting::Tags{TagEnum::GEMS});
    EXPECT_EQ(GlobalVars::HouseBuyWinSpecialDeals, (setting::Tags{TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL}));
    EXPECT_EQ(GlobalVars::FontReplacements["ja"], "wide");
    EXPECT_TRUE(GlobalVars::OffScreenNotifSwitches[TagEnum::GOLD]);
    // For an age listed twice the first level holds, unlike a repeated setting, where the last one
    // does. An unlisted age gives -1.
    EXPECT_EQ(GlobalVars::GetLevelForAge(3), 9);
    EXPECT_EQ(GlobalVars::GetLevelForAge(4), -1);
    // The amounts are changes from age to age and are added up: 5 at age 1, nothing new at age 2,
    // 5 + 3 = 8 at age 3. Age 4 is not listed and gives -1.
    EXPECT_EQ(GlobalVars::GetExpectedBuildingAmount(3, TagEnum::wall), 8);
    EXPECT_EQ(GlobalVars::GetExpectedBuildingAmount(2, TagEnum::wall), 5);
    EXPECT_EQ(GlobalVars::GetExpectedBuildingAmount(4, TagEnum::wall), -1);
    EXPECT_EQ(GlobalVars::DonatableTroops, setting::Tags{TagEnum::soldier});
    // The argument counts from one, so 2 means the second entry, and the value 2 is multiplied by
    // 60. Past the end the answer is 0.
    EXPECT_EQ(GlobalVars::GetWonderReplaceTime(2), 120);
    EXPECT_EQ(GlobalVars::GetWonderReplaceTime(3), 0);
    // A tier counts for numbers above its own: 10 gets the 3 of tier 8 and not the 2 of tier 10,
    // and 5 gets nothing from tier 5. Of the two entries for tier 8 the first holds.
    EXPECT_EQ(GlobalVars::GetDefenseReward(10), 3);
    EXPECT_EQ(GlobalVars::GetDefenseReward(5), 0);
}

TEST_F(GlobalVarsTest, TablesByAgeHaveTheNumberOfAgesReadBeforeThem) {
    const std::string damage =
        R"(<config age="13" value="7"/><config age="16" value="9"/><config age="17" value="1"/>)";
    // The order of the nodes decides the size. NUM_AGES comes after the table here, so the table
    // is still made for 13 ages and the entry for 16 is left out.
    ASSERT_TRUE(LoadSettings(TaggedSetting("huntingDamage", damage) + TaggedSetting("NUM_AGES", "16")));
    EXPECT_EQ(GlobalVars::m_huntingDamageAgeConfigs.size(), 13);
    EXPECT_EQ(GlobalVars::huntingDamage(13), 7);
    EXPECT_EQ(GlobalVars::huntingDamage(16), 0);
    // NUM_AGES is not given this time and keeps the 16 of the load before, so age 16 now has a
    // place. Age 17 is still left out, without an error.
    ASSERT_TRUE(LoadSettings(TaggedSetting("huntingDamage", damage)));
    EXPECT_EQ(GlobalVars::m_huntingDamageAgeConfigs.size(), 16);
    EXPECT_EQ(GlobalVars::huntingDamage(16), 9);
}

TEST_F(GlobalVarsTest, AFaultEndsTheLoadAndNamesTheSetting) {
    // With one required setting present, the load stops at the next one that is missing, and the
    // log has to name it.
    EXPECT_FALSE(LoadSettingNodes(NamedSetting("EmbassyLocation", "1,2")));
    EXPECT_NE(m_log.find("MuseumLocation"), std::string::npos) << m_log;

    // Each row pairs the key that the log must name with the nodes that break it. Some limits are
    // narrow: an unreadable second part of iOSRatingPromptCooldownDays has a default, but a fourth
    // one has none; an age above the table is skipped, but age 0 is a fault. In the last row the
    // age count is far too large for a table, and the table is blamed, not NUM_AGES.
    const struct {
        const char* key;
        std::string nodes;
    } faults[] = {
        {"CrownDockLocation", NamedSetting("CrownDockLocation", "4")},
        {"MuseumVisualQualityPivotsWar", NamedSetting("MuseumVisualQualityPivotsWar", "4,x")},
        {"iOSRatingPromptCooldownDays", NamedSetting("iOSRatingPromptCooldownDays", "1,2,3,x")},
        {"ftue_stats", R"(<globalVar attrib="ftue_stats"><tags><tag name="GOLD" idx="1"/></tags></globalVar>)"},
        {"FontReplacements",
         R"(<globalVar attrib="FontReplacements"><language name="a"/><language name="a"/></globalVar>)"},
        {"VictoryStarFragmentAmount",
         R"(<globalVar attrib="VictoryStarFragmentAmount"><config i="6" value="1"/></globalVar>)"},
        {"TROOP_CAMP_OFFSET", TaggedSetting("TROOP_CAMP_OFFSET", "1")},
        {"huntingDamage", TaggedSetting("huntingDamage", R"(<config age="0" value="1"/>)")},
        {"RoadNetworkHealthBonus", TaggedSetting("RoadNetworkHealthBonus", R"(<config level="14" value="1"/>)")},
        {"ostBonusOilModifiers",
         TaggedSetting("ostBonusOilModifiers", R"(<ageDiff value="1"><config star="-1" value="1"/></ageDiff>)")},
        {"expected_building_counts", TaggedSetting("expected_building_counts", R"(<age value="1"/><age value="1"/>)")},
        {"huntingDamage", TaggedSetting("NUM_AGES", "2000000000") + TaggedSetting("huntingDamage", "")},
    };
    for (const auto& fault : faults) {
        // Without this, a message from an earlier row could satisfy the search, since
        // huntingDamage occurs twice.
        m_log.clear();
        // The age count outlives a load, so it is set again to give each row the same table sizes.
        GlobalVars::NUM_AGES = 13;
        EXPECT_FALSE(LoadSettings(fault.nodes)) << fault.nodes;
        EXPECT_NE(m_log.find(fault.key), std::string::npos) << fault.nodes << m_log;
    }
}

TEST_F(GlobalVarsTest, WeakAndroidDevicesFallBackToTheCommonZoomLimits) {
    // Both hooks get the same answer, so the device counts as Android and as weak. For the far
    // limit the Android value of 700 beats the common 900; no close limit is given for Android, so
    // the common 310 is used.
    SettingsHooks().IsLowEndDevice = SettingsHooks().IsAndroid = [] { return true; };
    ASSERT_TRUE(LoadSettings(NamedSetting("DEFAULT_CLOSE_HARD_ZOOM", "310") +
                             NamedSetting("DEFAULT_FAR_HARD_ZOOM", "900") +
                             NamedSetting("ANDROID_FAR_HARD_ZOOM", "700")));
    EXPECT_EQ(GlobalVars::CAMERA_HARD_CLOSE_ZOOM, 310);
    EXPECT_EQ(GlobalVars::CAMERA_HARD_FAR_ZOOM, 700);
    EXPECT_EQ(GlobalVars::ApplicationTargetFramerate(), 30);
}

TEST_F(GlobalVarsTest, BuyThroughCostsComeFromTheConfigurationUnlessTheCodeHasThem) {
    int costs = 0;
    // Adds one for a call with a real node and nothing for a null one, so the sum is the number of
    // cost nodes that were handed over.
    SettingsHooks().SetTCosts = SettingsHooks().SetRCosts = [&](const BXmlNode& node) { costs += node.IsValid(); };
    const std::string nodes = R"(<globalVar attrib="tCosts"/><globalVar attrib="rCosts"/>)";
    // The switch stands behind the two cost nodes and still applies to them. In the second load it
    // is missing and goes back to its default instead of keeping the 1.
    ASSERT_TRUE(LoadSettings(nodes + NamedSetting("UseCodeCosts", "1")));
    EXPECT_EQ(costs, 0);
    ASSERT_TRUE(LoadSettings(nodes));
    EXPECT_EQ(costs, 2);
}

TEST_F(GlobalVarsTest, TheServerSwitchesFeatures) {
    std::string calls;
    // The pointer merely has to differ from null. There is no player behind it, so it must not be
    // dereferenced, and the hooks have to answer whatever is asked about it.
    SettingsHooks().GetHomePlayer = [] { return reinterpret_cast<const PlayerModel*>(8); };
    SettingsHooks().IsAtPeacefulHome = [] { return true; };
    SettingsHooks().RemoveHermitageArtifactsInBonusExhibit = [&] { calls += "remove "; };
    SettingsHooks().HideMuseumWin = [&] { calls += "hide "; };
    SettingsHooks().ToggleHermitageExhibitions = [&](bool enabled) { calls += enabled ? "on " : "off "; };
    const auto sync = [](const char* key, JsonValue value, bool isFirst = false) {
        GlobalVars::SyncSystemSwitches(JsonValue::MakeMap({{key, std::move(value)}}), isFirst);
    };

    sync("disableHermitage", true);
    // Repeating the same state must not call the hooks again, which the unchanged text below
    // shows. The text is not cleared in between, so each check covers the calls made so far.
    sync("disableHermitage", true);
    EXPECT_EQ(calls, "remove hide off ");
    // A value that is not a boolean is ignored and the switch keeps its state.
    sync("disableHermitage", "no");
    EXPECT_TRUE(GlobalVars::DisableHermitage);
    sync("disableHermitage", false);
    EXPECT_EQ(calls, "remove hide off hide on ");

    sync("mmd", true, true);
    EXPECT_TRUE(GlobalVars::matchmakingUnavailable);
    EXPECT_FALSE(GlobalVars::EnableRecruitFriend());
    // recruitAFriend is taken from the first sync alone: the same value changes nothing here and
    // turns the feature on below, where isFirst is true.
    sync("recruitAFriend", false);
    EXPECT_FALSE(GlobalVars::EnableRecruitFriend());
    sync("recruitAFriend", false, true);
    EXPECT_TRUE(GlobalVars::EnableRecruitFriend());
    GlobalVars::matchmakingUnavailable = false;
}

TEST_F(GlobalVarsTest, ReplaysWithAllianceLawsNeedThem) {
    EXPECT_EQ(GlobalVars::GenerateReplayConfigSwitchDependencyFlags(), 0);
    GlobalVars::EnableAllianceLaws = true;
    const int32_t flags = GlobalVars::GenerateReplayConfigSwitchDependencyFlags();
    // The flags say what a replay needs. Bit 2 stands for alliance laws, so with these switched
    // off a replay that has the bit can't be played. In ~2 that bit is clear and the others are
    // set, and those do not stand in the way.
    EXPECT_EQ(flags, 2);
    EXPECT_TRUE(GlobalVars::CanPlayReplayBasedOnConfigSwitches(flags));
    GlobalVars::EnableAllianceLaws = false;
    EXPECT_FALSE(GlobalVars::CanPlayReplayBasedOnConfigSwitches(flags));
    EXPECT_TRUE(GlobalVars::CanPlayReplayBasedOnConfigSwitches(~2));
}

TEST_F(GlobalVarsTest, ThePersistenceErrorKeepsTheScreenOn) {
    int resets = 0;
    SettingsHooks().ResetScreenTimeout = [&] { ++resets; };
    // Assigning to this value runs code. Switching it on and off again must reset the screen
    // timeout once, not twice.
    GlobalVars::inPersistenceError = true;
    EXPECT_TRUE(GlobalVars::inPersistenceError);
    GlobalVars::inPersistenceError = false;
    EXPECT_FALSE(GlobalVars::inPersistenceError);
    EXPECT_EQ(resets, 1);
}

TEST_F(GlobalVarsTest, LookUpsStayInsideTheirTables) {
    GlobalVars::m_wonder_replace_costs = {100, 305};
    GlobalVars::m_nation_change_costs = {10, 20};
    GlobalVars::m_houseHealth = {50, 60};
    GlobalVars::m_lootProtectionByAgeDelta = {0, 1, 2, 3, 4, 5};
    GlobalVars::m_townhallDeltaCoefficient = {1, 2};
    GlobalVars::m_resourceCapThatCanBeStolen = {7};
    SettingsHooks().GetHomePlayer = [] { return reinterpret_cast<const PlayerModel*>(8); };
    // With a bonus of 10 percent the second cost of 305 becomes 274.5, which is returned as 274.
    SettingsHooks().GetTotalStat = [](auto&, TagEnum stat) { return stat == TagEnum::TECH_WONDER_SWAP_BONUS ? 10 : 0; };
    EXPECT_EQ(GlobalVars::GetWonderReplaceCostAmount(2), 274);
    // Outside its table each look-up has an answer of its own: 0 for the wonder cost, the last
    // entry for the nation change and the first for the house health.
    EXPECT_EQ(GlobalVars::GetWonderReplaceCostAmount(3), 0);
    EXPECT_EQ(GlobalVars::GetNationChangeCostAmount(9), 20);
    EXPECT_EQ(GlobalVars::HouseHealth(3), 50);
    // The difference of the two ages is the index, held within the table: 5 - 9 is below zero and
    // gives the first entry, 13 - 3 = 10 is past the end and gives the last.
    EXPECT_EQ(GlobalVars::GetLootProtectionByAgeDelta(5, 9), 0);
    EXPECT_EQ(GlobalVars::GetLootProtectionByAgeDelta(13, 3), 5);
    EXPECT_EQ(GlobalVars::townhallDeltaCoefficient(-1), 0.05f);
    EXPECT_EQ(GlobalVars::rubiesDeltaDivisor(7), 50);
    EXPECT_EQ(GlobalVars::VictoryStarFragmentAmount(6), 2);
    EXPECT_EQ(GlobalVars::resourceCapThatCanBeStolen(1), 7);
    // Age 2 is beyond the single entry, so a fixed amount is returned and the log says how far the
    // list goes.
    EXPECT_EQ(GlobalVars::resourceCapThatCanBeStolen(2), 200000);
    EXPECT_NE(m_log.find("Looking for age 2. Our list goes up to 1."), std::string::npos) << m_log;
    EXPECT_TRUE(GlobalVars::IsTagFunctionalityDisabled(TagEnum::parliament));
    EXPECT_FALSE(GlobalVars::IsTagFunctionalityDisabled(TagEnum::wall));
    GlobalVars::defensive_weight_priority = 1.237f;
    // Positive values are rounded to two decimals, so 1.237 reads as 1.24.
    EXPECT_FLOAT_EQ(GlobalVars::defensive_weight_priority, 1.24f);
    GlobalVars::defensive_weight_priority = -0.5f;
    EXPECT_FLOAT_EQ(GlobalVars::defensive_weight_priority, -0.5f);
}

TEST_F(GlobalVarsTest, VictoriesAddLootByAgeAndStats) {
    const auto* attacker = reinterpret_cast<const PlayerModel*>(8);
    // The hook below reads this variable by reference, so changing it later changes the age of the
    // attacker.
    int32_t age = 13;
    SettingsHooks().GetAge = [&](auto&) { return age; };
    SettingsHooks().GetTotalStat = [](auto&, TagEnum stat) {
        return stat == TagEnum::TECH_VICTORY_GOLD_BONUS ? 20 : stat == TagEnum::TECH_OSTRANCE_BONUS_FOOD_GOLD ? 5 : 0;
    };
    GlobalVars::m_victoryGoldBonusConfigs = {1000, std::nullopt};
    // The two stats add up to 25 percent, and 1000 becomes 1250. Without an attacker there are no
    // stats and the plain amount remains. The second age has an empty entry, which gives 0 and a
    // line in the log.
    EXPECT_EQ(GlobalVars::victoryGoldBonus(1, attacker, 0), 1250);
    EXPECT_EQ(GlobalVars::victoryGoldBonus(1, nullptr, 0), 1000);
    EXPECT_EQ(GlobalVars::victoryGoldBonus(2, attacker, 0), 0);
    EXPECT_NE(m_log.find("Tried to index victory gold bonus with age: 2, missing config for that age"),
              std::string::npos);

    GlobalVars::EnableOstranceBonus = true;
    // The result is amount times modifier divided by 100. 1000000 * 5000 is 5000000000, too much
    // for 32 bits, although the final 50000000 fits.
    GlobalVars::m_ostBonusOilConfigs = setting::Ints(13, 1000000);
    GlobalVars::m_ostBonusOilModifiers_ageSame = {0, 5000};
    GlobalVars::m_ostBonusOilModifiers_ageAbove = {0, 1};
    EXPECT_EQ(GlobalVars::victoryOilBonus(12, attacker, 1), 50000000);  // the top age counts as the one below
    // Here the defender's age is above the attacker's, so the other modifier table applies:
    // 1000000 * 1 / 100 = 10000. Two stars lie beyond the two entries of a modifier table and give
    // 0.
    EXPECT_EQ(GlobalVars::victoryOilBonus(13, attacker, 1), 10000);
    EXPECT_EQ(GlobalVars::victoryOilBonus(12, attacker, 2), 0);
    EXPECT_EQ(GlobalVars::victoryOilBonus(12, nullptr, 1), 0);
    age = 14;  // the table is asked for the attacker's age
    EXPECT_EQ(GlobalVars::victoryOilBonus(12, attacker, 1), 0);
    EXPECT_NE(m_log.find("Tried to index ostrance oil bonus with age: 14, max age is 13"), std::string::npos) << m_log;
}

TEST_F(GlobalVarsTest, TheSampleGameListsEverySetting) {
    pugi::xml_document xml;
    ASSERT_TRUE(xml.load_file(SOURCE_DIR "/data/config/globalVars.xml"));
    const pugi::xml_node globalVars = xml.child("globalVars");
    // A setting added to the code has to be added to the sample file too, or this fails. The key
    // must stand under the attribute that the setting is read by. The copies into std::string
    // supply the terminating zero that pugixml needs.
    for (const SettingEntry& setting : ListSettings())
        EXPECT_TRUE(globalVars.find_child_by_attribute("globalVar", std::string(setting.attribute).c_str(),
                                                       std::string(setting.key).c_str()))
            << setting.key << " is missing; `settings data/config/globalVars.xml` adds it";
    BXmlDocument document;
    CopySettingNode(document.Root(), globalVars);
    EXPECT_TRUE(GlobalVars::Init(document.Root())) << m_log;
    // An empty log is a stricter demand than a successful load, since unreadable values can fall
    // back to defaults without failing it.
    EXPECT_EQ(m_log, "");
    EXPECT_EQ(GlobalVars::ServerTimeoutTimeSeconds, 60);
}

}  // namespace
}  // namespace game
