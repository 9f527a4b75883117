/*
 * Pins down how a player's stats are counted, saved and read from config. A stat has a persistent
 * and a non-persistent part whose sum is its value, and the two kinds of save differ in which
 * parts they hold. The later tests cover the texts that name stats and items: deltas from XML,
 * with or without a MAX_ prefix, and inventory keys.
 */
#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "core/io/UtilJson.h"
#include "world/EntityFixture.h"
#include "world/rules/UtilItemKeys.h"
#include "world/upgrades/DeltaConfig.h"
#include "world/upgrades/StatsHelper.h"

namespace game {
namespace {

using testing::Contains;
using testing::HasSubstr;

TEST(PlayerStatsTest, BothPartsMakeTheValue) {
    StatsHelper stats;
    // The null tag is ignored, while a single real stat already counts as two.
    stats.Set(TagEnum::NULL_TAG, 5);
    EXPECT_EQ(stats.GetNumStats(), 0);
    stats.Set(TagEnum::XP, 100);
    EXPECT_EQ(stats.GetNumStats(), 2);
    stats.AddNonPersistent(TagEnum::XP, 40);
    // Update starts from the whole value and writes to the persistent part: 100 + 40 + 5 = 145.
    // The 40 still count on top, which makes 185.
    stats.Update(TagEnum::XP, 5);
    EXPECT_EQ(stats.GetPersistent(TagEnum::XP), 145);
    EXPECT_EQ(stats.Get(TagEnum::XP), 185);
    // Add ignores a negative amount, but Remove may take the persistent part below zero: 145 - 150
    // = -5. Removing -5 from the other part adds 5 to its 40.
    stats.Add(TagEnum::XP, -3);
    stats.Remove(TagEnum::XP, 0);
    EXPECT_EQ(stats.GetPersistent(TagEnum::XP), 145);
    stats.Remove(TagEnum::XP, 150);
    EXPECT_EQ(stats.GetPersistent(TagEnum::XP), -5);
    stats.RemoveNonPersistent(TagEnum::XP, -5);
    EXPECT_EQ(stats.GetNonPersistent(TagEnum::XP), 45);
    stats.Set(TagEnum::GEMS, INT32_MAX - 600);
    // The sum would pass the range of an int by 2000, so it stops at INT32_MAX instead of wrapping
    // round, and a further Update leaves it there.
    stats.Add(TagEnum::GEMS, 2600);
    stats.Update(TagEnum::GEMS, 5);
    EXPECT_EQ(stats.Get(TagEnum::GEMS), INT32_MAX);
}

TEST(PlayerStatsTest, SavesHoldWhatIsThePlayersOwn) {
    StatsHelper stats;
    stats.SetNonPersistent(TagEnum::GEMS, 7);
    stats.Set(TagEnum::XP, 9);
    EXPECT_EQ(Util::JsonSerialize(stats.GetSaveObject()), R"({"XP":9})");
    StatsHelper copy;
    ASSERT_TRUE(copy.LoadObject(stats.GetFullSaveObject()));
    EXPECT_EQ(copy.Get(TagEnum::GEMS), 7);
    EXPECT_EQ(copy.GetDebugStatUsageInfo(), stats.GetDebugStatUsageInfo());
    // Loading replaces the old 9, and a number written as text is accepted. MAX_XP is not taken
    // for XP here; only LoadObject_MaxStats strips the prefix. An object in place of a number
    // makes the load fail.
    ASSERT_TRUE(copy.LoadObject(Util::JsonDeserialize(R"({"MAX_XP":50,"XP":"12"})")));
    EXPECT_EQ(copy.Get(TagEnum::XP), 12);
    EXPECT_FALSE(copy.LoadObject(Util::JsonDeserialize(R"({"XP":{}})")));
    EXPECT_TRUE(copy.LoadObject_MaxStats(Util::JsonDeserialize(R"({"MAX_XP":50,"GEMS":1})")));
    EXPECT_EQ(copy.Get(TagEnum::XP), 50);
}

// The reader is passed in, so that the same attributes can go through either way of reading.
DeltaConfig ReadDelta(const char* attributes, DeltaConfig (*read)(const BXmlNode&)) {
    pugi::xml_document xml;
    xml.load_string(("<delta " + std::string(attributes) + "/>").c_str());
    BXmlDocument document;
    document.Load(xml);
    return read(document.Root());
}

TEST(PlayerStatsTest, ChangesOfAmountsAreReadInTwoWays) {
    const char* full = R"(name="MAX_GOLD" amount="75" originalAmount="100" isTime="1" shouldShow="yes")";
    // This reader strips MAX_ from the name and sets isMax, but leaves shouldShow off although the
    // text says yes; GetFromXmlNoMax honours it.
    const DeltaConfig delta = ReadDelta(full, DeltaConfig::GetFromXml);
    EXPECT_EQ(delta.tag, TagEnum::GOLD);
    EXPECT_TRUE(delta.isMax && delta.isTime && !delta.shouldShow);
    EXPECT_EQ(delta.GetAmountPercentDiscount(), 25);
    const DeltaConfig exact =
        ReadDelta(R"(name="GOLD" amount="75" shouldShow="yes" level="3")", DeltaConfig::GetFromXmlNoMax);
    EXPECT_TRUE(exact.shouldShow && !exact.isMax);
    EXPECT_EQ(exact.originalAmount, 75);
    EXPECT_EQ(exact.level, 3);
    // The discount is rounded up: 1 of 3 saves 66.7 percent and gives 67, 2 of 3 saves 33.3 and
    // gives 34. A price above the original gives 0, not a negative discount.
    const std::tuple<int, int, int> discounts[] = {{1, 3, 67}, {2, 3, 34}, {100, 100, 0}, {120, 100, 0}};
    for (const auto& [amount, original, percent] : discounts) {
        DeltaConfig sale = DeltaConfig::Get(TagEnum::GOLD, amount);
        sale.originalAmount = original;
        EXPECT_EQ(sale.GetAmountPercentDiscount(), percent) << amount;
    }
}

TEST(PlayerStatsTest, InventoryKeysNameKindAndLevel) {
    const std::tuple<const char*, const char*, int> keys[] = {
        {"house!3", "house", 3}, {"house", "house", 1}, {"boost_x_level_2!1", "boost_x", 1}, {"house!x", "house", 1}};
    // The level stands after the exclamation mark and is 1 if it is absent or no number; a _level_
    // ending is cut from the name and doesn't count. The second round shows that asking again
    // gives the same answers.
    for (int round = 0; round < 2; ++round)
        for (const auto& [key, name, level] : keys) {
            std::string base;
            EXPECT_EQ(Util::ParseInventoryKey(key, base), level) << key;
            EXPECT_EQ(base, name);
        }
    EXPECT_TRUE(Util::IsGhostMysteryBox("ghost_mystery_box_a") && !Util::IsMysteryBox("ghost_mystery_box_a"));
    EXPECT_EQ(Util::GetMysteryBoxFromGhostMysteryBox("ghost_mystery_box_a"), "mystery_box_a");
    EXPECT_TRUE(Util::IsArtifact("Artifact_Sword") && !Util::IsArtifact("artifact_supplies_small"));
}

}  // namespace
}  // namespace game
