/*
 * Checks how numbers, names and small texts are prepared for the player's language, and a text
 * search beside them. Number formats depend on a current culture that is shared by the whole
 * program, so the test that changes it sets it back at the end.
 */
#include "core/text/NumericFormatter.h"

#include <gmock/gmock.h>

#include <algorithm>

#include "core/text/CultureInfo.h"
#include "core/text/RVGStringUtil.h"
#include "core/text/StringBuilderSearching.h"

namespace game {
namespace {

TEST(NumericFormatter, RoundsAndGroupsAsTheCultureDoes) {
    const auto format = [](auto... value) { return NumericFormatter::ToDelimitedString(value...); };
    EXPECT_EQ(format(1234567), "1,234,567");
    EXPECT_EQ(format(-42), "-42");
    EXPECT_EQ(format(-123456), "-123,456");
    // Halves go away from zero here: 1234.5 gives 1,235, where rounding to even would give 1,234.
    // 0.125 is exact as a float, so the next case is a true half as well.
    EXPECT_EQ(format(1234.5), "1,235");
    EXPECT_EQ(format(0.125f, 2), "0.13");
    // A float is shown with seven significant digits, and the rest is filled with zeros.
    EXPECT_EQ(format(123456789.0f), "123,456,800");
    EXPECT_EQ(format(" 12345 "), "12,345");
    EXPECT_EQ(format("12a"), "12a");
    // Text is grouped only if it is an int32, with spaces around it allowed; anything else comes
    // back unchanged.
    EXPECT_EQ(format("3000000000"), "3000000000");

    const struct {
        const char* language;
        const char* name;
        const char* text;
        const char* percent;
    } cultures[] = {
        {"de", "de", "-123.456,5", "50\u00A0%"}, {"es-latm", "es-MX", "-123,456.5", "50%"},
        {"es", "es", "-123.456,5", "50\u00A0%"}, {"tr", "tr", "-123.456,5", "50%"},
        {"hi", "hi", "-1,23,456.5", "50%"},      {"nonsense", "en-US", "-123,456.5", "50%"},
        {"", "en-US", "-123,456.5", "50%"},
    };
    for (const auto& culture : cultures) {
        CultureInfo::SetCurrent(CultureInfo::ForLanguage(culture.language));
        EXPECT_EQ(CultureInfo::Current().Name, culture.name);
        EXPECT_EQ(format(-123456.5f, 1), culture.text) << culture.language;
        EXPECT_EQ(NumericFormatter::ToPercentString(50), culture.percent) << culture.language;
    }
    CultureInfo::SetCurrent({});
}

TEST(CultureInfo, OrdersNamesAsTheCultureDoes) {
    std::vector<std::string> names = {"Zelt", "apfel", "Öl", "Ofen", "Äpfel", "Nest"};
    // Sorted by plain bytes, "apfel" would follow "Zelt", and the names with umlauts would come
    // last.
    std::ranges::sort(names, {},
                      [german = CultureInfo::ForLanguage("de")](auto& name) { return german.SortKey(name); });
    EXPECT_THAT(names, testing::ElementsAre("apfel", "Äpfel", "Nest", "Ofen", "Öl", "Zelt"));
}

TEST(RVGStringUtil, GivesTextsOfSmallValues) {
    for (const int value : {-1, 0, 999, 1000}) EXPECT_EQ(RVGStringUtil::ToStringCached(value), std::to_string(value));
    EXPECT_EQ(RVGStringUtil::ToStringCached(true), "True");
    EXPECT_EQ(RVGStringUtil::ToHexStringCached(10), "0a");
    EXPECT_EQ(RVGStringUtil::ToObjectCached(999), RVGStringUtil::ToObjectCached(999));
    // From 1000 on, each call makes a new object; below that, both calls give the same one.
    EXPECT_NE(RVGStringUtil::ToObjectCached(1000), RVGStringUtil::ToObjectCached(1000));
    const std::string& text = RVGStringUtil::ToStringCached(2.5f);
    // The reference must still be good after a thousand more texts, so the cache may neither move
    // nor drop an entry.
    for (int i = 0; i < 1000; ++i) RVGStringUtil::ToStringCached(static_cast<float>(i));
    EXPECT_EQ(text, "2.5");
}

TEST(StringBuilderSearching, FallsBackThroughTheNeedlesTable) {
    const struct {
        const char* text;
        const char* needle;
        int position;
    } cases[] = {{"xyab", "ab", 2},     {"aab", "ab", 1}, {"", "ab", -1},  {"aaab", "aab", 1},
                 {"ababac", "abac", 2}, {"abc", "", 0},   {"abc", "c", 2}, {"aba", "abab", -1}};
    for (const auto& test : cases)
        EXPECT_EQ(StringBuilderSearching::IndexOf(test.text, test.needle), test.position) << test.text;
    // Entry i is the length of the longest start of the needle that also ends its first i
    // characters, and -1 marks the beginning. For "abab", the first three are "aba", which begins
    // and ends with "a", so the last entry is 1.
    EXPECT_THAT(StringBuilderSearching::KMPTable("abab"), testing::ElementsAre(-1, 0, 0, 1));
    EXPECT_THAT(StringBuilderSearching::KMPTable("aaa"), testing::ElementsAre(-1, 0, 1));
}

}  // namespace
}  // namespace game
