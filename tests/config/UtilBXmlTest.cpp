/*
 * Pins down how configuration text turns into numbers, booleans, tags, dates, vectors and enums.
 * Each reader takes a fallback and returns it for text it can't use, so a bad value doesn't stop
 * the loading. What differs is whether that is logged: absent or empty attributes stay silent,
 * while wrong ones leave a message. The fixture records logged text of any severity in `lines`,
 * and the tests check it next to the values.
 */
#include "config/bxml/UtilBXml.h"

#include <gmock/gmock.h>

#include <cmath>

#include "config/bxml/BXmlDocument.h"
#include "core/log/DBG.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// NONE is missing from the name table below, so no text leads to it and it can serve as a fallback
// that shows a failed lookup.
enum class Branch : int16_t { NONE = -1, EDUCATION = 1, SPEEDUPS = 4 };
bool FromText(std::string_view name, Branch& value) {
    static constexpr std::pair<std::string_view, Branch> BRANCHES[] = {{"EDUCATION", Branch::EDUCATION},
                                                                       {"SPEEDUPS", Branch::SPEEDUPS}};
    return RVGUtil::FindEnumName(BRANCHES, name, value);
}

struct UtilBXmlTest : testing::Test {
    std::vector<std::string> lines;
    BXmlDocument document;
    UtilBXmlTest() {
        DBG::Reset();
        DBG::SetConsole([this](DBG::LogSeverity, const std::string& text) { lines.push_back(text); });
    }
    // The callback refers to `lines`, so DBG must drop it before the fixture is gone.
    ~UtilBXmlTest() override { DBG::Reset(); }
};

TEST_F(UtilBXmlTest, Integers) {
    for (const char* text : {"12", " 12 ", "+12", "\t12\n"}) EXPECT_EQ(Util::ParseInt(text, -1), 12) << text;
    // Unlike for real numbers, thousands separators are refused. 2147483648 is one above the
    // largest int and gives the fallback instead of wrapping round.
    for (const char* text : {"", " ", "1,000", "12.0", "0x10", "1e3", "2147483648", "1 2", "--1", "+-1"})
        EXPECT_EQ(Util::ParseInt(text, -1), -1) << text;
    // The fallback differs from the expected value, so the limit must really have been parsed.
    EXPECT_EQ(Util::ParseInt("-2147483648", 0), INT32_MIN);
    EXPECT_EQ(Util::ParseLong("2147483648", 0), 2147483648);
    EXPECT_EQ(Util::ParseByte("255", 7), 255);
    // Out of range means the fallback: 256 isn't cut down to 0, nor -1 turned into 255.
    EXPECT_EQ(Util::ParseByte("256", 7), 7);
    EXPECT_EQ(Util::ParseByte("-1", 7), 7);
    EXPECT_EQ(Util::ParseUshort("65535", 7), 65535);
}

TEST_F(UtilBXmlTest, RealNumbersAndBooleans) {
    // Commas may separate digits before the decimal point. 1e-60 is too small for a float and
    // counts as 0, not as an error.
    const std::pair<const char*, float> numbers[] = {
        {"1,000.5", 1000.5f}, {"1.5e2", 150}, {" -.5 ", -0.5f},      {"7.", 7},
        {"1e-60", 0},         {"0.1", 0.1f},  {"1,234,567", 1234567}};
    for (const auto& [text, value] : numbers) EXPECT_EQ(Util::ParseFloat(text, -1), value) << text;
    // A comma at the start or behind the point is refused, and 1e60 is too large for a float.
    // "inf" isn't accepted, though "-Infinity" is.
    for (const char* text : {"", "abc", "inf", "1.5.2", ",5", "1.0,5", "1e60", "0x1p3"})
        EXPECT_EQ(Util::ParseFloat(text, -1), -1) << text;
    EXPECT_TRUE(std::isinf(Util::ParseDouble("-Infinity", 0)));
    EXPECT_TRUE(std::isnan(Util::ParseFloat("NaN", 0)));

    // The fallback is the opposite of the expected result, so the answer must come from the text.
    for (const char* text : {"1", "TRUE", " true "}) EXPECT_TRUE(Util::ParseBool(text, false)) << text;
    for (const char* text : {"0", "False", " false "}) EXPECT_FALSE(Util::ParseBool(text, true)) << text;
    for (const char* text : {"", "yes", "2", " 1"}) EXPECT_TRUE(Util::ParseBool(text, true)) << text;
}

TEST_F(UtilBXmlTest, AttributesThatAreNoNumberAreReported) {
    const BXmlNode node = document.Root().AppendChild("upgrade");
    node.AppendAttribute("time", "soon");
    node.AppendAttribute("isFree", "perhaps");
    node.AppendAttribute("level", "");
    EXPECT_EQ(Util::BXmlInt(node, "level", 3), 3);
    EXPECT_EQ(Util::BXmlInt(node, "price", 4), 4);
    // An empty and a missing attribute have been read by now, and neither is worth a message.
    EXPECT_THAT(lines, ElementsAre());
    EXPECT_EQ(Util::BXmlInt(node, "time", 5), 5);
    EXPECT_TRUE(Util::BXmlBool(node, "isFree", true));
    EXPECT_THAT(lines, ElementsAre(HasSubstr("time=\"soon\": expected a number"),
                                   HasSubstr("isFree=\"perhaps\": expected true or false")));
}

TEST_F(UtilBXmlTest, TagsWithAndWithoutThePrefixOfCapacities) {
    EXPECT_EQ(Util::ParseTagEnum("MAX_GOLD", TagEnum::FOOD), TagEnum::GOLD);
    // The prefix MAX_ is cut off even though a tag MAX_MERCENARIES exists; the NoEdit form looks
    // the name up as it stands.
    EXPECT_EQ(Util::ParseTagEnum("MAX_MERCENARIES", TagEnum::FOOD), TagEnum::MERCENARIES);
    EXPECT_EQ(Util::ParseTagEnumNoEdit("MAX_MERCENARIES"), TagEnum::MAX_MERCENARIES);
    EXPECT_EQ(Util::ParseTagEnum("", TagEnum::FOOD), TagEnum::FOOD);
    EXPECT_EQ(Util::ParseTagEnumNoEdit(""), TagEnum::NULL_TAG);
    EXPECT_THAT(lines, ElementsAre());
    EXPECT_EQ(Util::ParseTagEnum("MAX_NOTHING", TagEnum::FOOD), TagEnum::FOOD);
    EXPECT_EQ(Util::ParseTagEnumNoEdit("MAX_GOLD"), TagEnum::NULL_TAG);
    // The messages quote the name that was looked up, so the first one lacks its prefix.
    EXPECT_THAT(lines, ElementsAre(HasSubstr("lookup: NOTHING"), HasSubstr("lookup: MAX_GOLD")));
}

TEST_F(UtilBXmlTest, DatesWithoutATimeZone) {
    using namespace std::chrono;
    // The month comes first in the text, and the time is taken as it stands, with no zone applied.
    const DateTime expected = sys_days(year(2019) / 3 / 15) + 14h + 30min;
    EXPECT_EQ(Util::ParseDateTime("3/15/2019 14:30"), expected);
    EXPECT_EQ(Util::ParseDateTime("  03/15/2019 \t 14:30:05 "), expected + 5s);
    // These don't have the form of a date with a time, which gives MIN_DATE_TIME without a
    // message.
    for (const char* text : {"", "2019-03-15 14:30", "3/15/2019", "3/15/2019 14", "3/15/2019 14:30 PM",
                             "3/15/2019 1:2:3:4", "3/15/2019 14:"})
        EXPECT_EQ(Util::ParseDateTime(text), MIN_DATE_TIME) << text;
    EXPECT_THAT(lines, ElementsAre());
    // One wrong date must not stop the whole configuration.
    for (const char* text : {"13/15/2019 10:00", "2/30/2019 10:00", "1/1/2019 24:00", "1/1/0 10:00", "1/-1/2019 10:00"})
        EXPECT_EQ(Util::ParseDateTime(text), MIN_DATE_TIME) << text;
    // One message per text: the form is right, but the month 13, 30 February, hour 24, year 0 and
    // day -1 don't exist.
    EXPECT_EQ(lines.size(), 5u);
}

TEST_F(UtilBXmlTest, AttributesOfANode) {
    const BXmlNode node = document.Root().AppendChild("entity");
    node.AppendAttribute("empty", "");
    node.AppendAttribute("level", "3");
    node.AppendAttribute("w", "0.5");
    EXPECT_EQ(Util::BXmlString(node, "empty", "default"), "default");
    EXPECT_EQ(Util::BXmlString(node, "level", "default"), "3");
    EXPECT_EQ(Util::BXmlInt(node, "level", 1), 3);
    EXPECT_EQ(Util::BXmlInt(node, "missing", 1), 1);
    // A node that isn't there can be read like one without attributes, so callers get the
    // fallback.
    EXPECT_EQ(Util::BXmlInt(BXmlNode::NullNode, "level", 1), 1);
    // x is the level 3, y is 0.5, and the empty attribute leaves z at its fallback 9.
    EXPECT_EQ(Util::BXmlVector3(node, "level", "w", "empty", 7, 8, 9), engine::Vector3(3, 0.5f, 9));
    // Names and fallbacks start with w, but the quaternion stores it last: w is 0.5, and x, y, z
    // fall back to 2, 3, 4.
    EXPECT_EQ(Util::BXmlQuaternion(node, "w", "x", "y", "z", 1, 2, 3, 4), (engine::Quaternion{2, 3, 4, 0.5f}));

    node.AppendAttribute("branch", "speedups");
    node.AppendAttribute("wrong", "speedup");
    // Case is ignored in enum names, but the whole name must match: "speedup" isn't enough.
    EXPECT_EQ(Util::BXmlEnum(node, "branch", Branch::NONE), Branch::SPEEDUPS);
    EXPECT_EQ(Util::BXmlEnum(node, "wrong", Branch::NONE), Branch::NONE);
    EXPECT_EQ(Util::BXmlEnum(node, "missing", Branch::EDUCATION), Branch::EDUCATION);

    const BXmlNode stats = document.Root().AppendChild("stats");
    stats.AppendChild("element").AppendAttribute("value", "GOLD");
    stats.AppendChild("other").AppendAttribute("value", "OIL");
    stats.AppendChild("element").AppendAttribute("value", "FOOD");
    // Only children called "element" count, so OIL is left out.
    EXPECT_THAT(Util::BXml2StatList(stats), ElementsAre(TagEnum::GOLD, TagEnum::FOOD));
}

}  // namespace
}  // namespace game
