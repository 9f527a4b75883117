/*
 * Pins down the edge cases of the small helpers for lists, maps, texts, enumerations and event
 * requirements: what happens out of range, with empty input, with duplicates and on overflow.
 * Nearly all checks are plain calls with literal values. Only the enumeration test touches shared
 * state, as it redirects the log to read a warning and then resets it.
 */
#include "core/Extensions.h"

#include <gmock/gmock.h>

#include <optional>
#include <pugixml.hpp>

#include "config/tags/ResourceEnum.h"
#include "core/Enums.h"
#include "core/EventRequirement.h"
#include "core/log/DBG.h"
#include "core/text/ExtensionsText.h"

namespace game::Extensions {
namespace {

using testing::ElementsAre;
using Ints = std::vector<int>;

TEST(Extensions, SequencesAndLists) {
    // The sum wraps around to the lowest int. It is written as a subtraction because 2147483648
    // doesn't fit an int literal.
    EXPECT_EQ(Sum(Ints{2147483647, 1}), -2147483647 - 1);
    // 16777216 is 2^24, where a float can no longer represent the next odd number, so each added 1
    // is lost. Summing in double would give 16777218.
    EXPECT_EQ(Sum(std::vector<float>{16777216.0f, 1.0f, 1.0f}), 16777216.0f);
    EXPECT_EQ(Sum(std::vector<std::string>{"a", "bc"}, [](const std::string& s) { return static_cast<int>(s.size()); }),
              3);
    EXPECT_EQ(FirstOrDefault(Ints{}), 0);
    // The result holds each value once, in the order of first appearance.
    EXPECT_THAT(Except(Ints{1, 2, 2, 3, 1}, Ints{3}), ElementsAre(1, 2));
    EXPECT_TRUE(EqualsIgnoringOrder(Ints{1, 2}, Ints{2, 1}));
    // Only the sizes and the values that occur are compared, not how often each occurs, so these
    // two count as equal.
    EXPECT_TRUE(EqualsIgnoringOrder(Ints{1, 1, 2}, Ints{1, 2, 2}));
    EXPECT_FALSE(EqualsIgnoringOrder(Ints{1, 2}, Ints{1, 2, 2}));
    EXPECT_TRUE(EqualsAny(3, 1, 2, 3));
    EXPECT_FALSE(EqualsAny(3));
    for (const int index : {-1, 3}) EXPECT_EQ(GetOrDefault(Ints{1, 2, 3}, index, 9), 9);
    EXPECT_EQ(GetOrDefault(Ints{1, 2, 3}, 2, 9), 3);

    Ints list{1, 2, 3, 4};
    // The last element moves into the gap, which saves shifting the rest but changes the order.
    RemoveAndReplaceWithLast(list, 1);
    EXPECT_THAT(list, ElementsAre(1, 4, 3));
    // Index 2 is the last element itself, so it is simply dropped and 1, 4 remain.
    RemoveAndReplaceWithLast(list, 2);
    EXPECT_EQ(RemoveLast(list), 4);
    EXPECT_THAT(CopyAndRemoveAt(Ints{1, 2, 3}, 1), ElementsAre(1, 3));

    EXPECT_EQ(ToStringEnumerable(Ints{1, 2, 3}), "{1, 2, 3}");
    EXPECT_EQ(ToStringEnumerable(Ints{}), "{}");
    // An element without a value prints as nothing but keeps its comma.
    EXPECT_EQ(ToStringEnumerable(std::vector<std::optional<std::string>>{std::nullopt, "b"}), "{, b}");
}

TEST(Extensions, MapsGiveDefaults) {
    const SmallerDictionary<int, std::string> map{{7, "seven"}, {8, "eight"}};
    EXPECT_EQ(GetOrDefault(map, 7, "none"), "seven");
    EXPECT_EQ(GetOrDefault(map, 9, "none"), "none");
    // Without a given default, a missing key gives an empty value of the map's type.
    EXPECT_EQ(GetValue(map, 9), "");
    // For keys the number is a position, not a key: position 1 holds 8, and position 2 is past the
    // end.
    EXPECT_EQ(GetOrDefault(map.Keys(), 1, -1), 8);
    EXPECT_EQ(GetOrDefault(map.Keys(), 2, -1), -1);
}

TEST(Extensions, Texts) {
    // There is no sign above M, so 4000 repeats it four times.
    const std::pair<int, const char*> numerals[] = {{1, "I"},          {4, "IV"},           {9, "IX"},     {14, "XIV"},
                                                    {1994, "MCMXCIV"}, {3999, "MMMCMXCIX"}, {4000, "MMMM"}};
    for (const auto& [number, numeral] : numerals) EXPECT_EQ(ToRoman(number), numeral);
    try {
        ToRoman(0);
        ADD_FAILURE();
    } catch (const ArgumentOutOfRangeError& error) {
        EXPECT_THAT(error.what(), testing::HasSubstr("Cannot covert the value 0 to a roman numeral."));
    }
    // Occurrences count from 1: the dots are at 1 and 3, so the second is at 3. Too high a count
    // gives -1, and so does 0.
    EXPECT_EQ(NthIndexOf("a.b.c", '.', 2), 3);
    EXPECT_EQ(NthIndexOf("a.b.c", '.', 3), -1);
    EXPECT_EQ(NthIndexOf("a.b.c", '.', 0), -1);
    EXPECT_EQ(ReplaceFirst("aXbX", "X", "-"), "a-bX");
    EXPECT_EQ(ReplaceFirst("ab", "X", "-"), "ab");
    // The bytes are UTF-16 with the low byte first, so U+20AC becomes AC 20.
    EXPECT_THAT(ToBytes("A\u20AC"), ElementsAre(65, 0, 0xAC, 0x20));
    pugi::xml_document document;
    document.load_string("<a><b c='1'/></a>");
    EXPECT_EQ(ToIndentedString(document), "<a>\n  <b c=\"1\" />\n</a>");
}

TEST(Extensions, Enumerations) {
    std::vector<std::string> warnings;
    DBG::SetConsole([&](DBG::LogSeverity, const std::string& text) { warnings.push_back(text); });
    DBG::AddLogSetting(DBG::Main, {}, {.ShouldLogToOutput = true}, {});
    EXPECT_EQ(ToEnumOrDefault("gold", ResourceEnum::NONE), ResourceEnum::GOLD);
    EXPECT_EQ(ToEnumOrDefault("silver", ResourceEnum::NONE), ResourceEnum::NONE);
    // The console refers to the local warnings, so it is removed before the test ends.
    DBG::Reset();
    EXPECT_THAT(warnings, ElementsAre(testing::HasSubstr("Could not parse \"silver\" into an enum of type "
                                                         "game::ResourceEnum. Using default value of NONE.")));

    // Str2Enum is stricter than ToEnumOrDefault: letter case counts and failure throws, but the
    // number of a value is accepted as well as its name.
    EXPECT_EQ(Enums::Str2Enum<ResourceEnum>("OIL"), ResourceEnum::OIL);
    EXPECT_EQ(Enums::Str2Enum<ResourceEnum>("2"), ResourceEnum::OIL);
    EXPECT_THROW(Enums::Str2Enum<ResourceEnum>("oil"), ArgumentError);
    EXPECT_THROW(Enums::Str2Enum<ResourceEnum>(""), ArgumentError);
    const auto values = Enums::GetValues<ResourceEnum>();
    EXPECT_EQ(values.front(), ResourceEnum::FOOD);
    EXPECT_EQ(values.back(), ResourceEnum::NONE);

    using namespace ResourceEnumExtensions;
    EXPECT_EQ(static_cast<int>(ToTagEnum(ResourceEnum::FOOD)), 5190);
    EXPECT_EQ(ToTagEnum(ResourceEnum::NONE), TagEnum::NULL_TAG);
    EXPECT_EQ(ToResourceEnum(TagEnum::GEMS), ResourceEnum::GEMS);
    EXPECT_EQ(ToResourceEnum(TagEnum::NULL_TAG), ResourceEnum::NONE);
}

TEST(Extensions, EventRequirements) {
    struct Thing : IHasEventRequirements {
        // A null set means that the thing requires nothing, so it is met even when no requirement
        // is fulfilled.
        const std::set<EventRequirement>* required = nullptr;
        const std::set<EventRequirement>* requirements() const override { return required; }
    } thing;
    EXPECT_TRUE(AreEventRequirementsMet(thing, {}));
    const std::set<EventRequirement> pass{EventRequirement::EVENT_PASS};
    thing.required = &pass;
    EXPECT_FALSE(AreEventRequirementsMet(thing, {}));
    EXPECT_TRUE(AreEventRequirementsMet(thing, pass));
}

}  // namespace
}  // namespace game::Extensions
