/*
 * Checks JsonValue in memory first and then its way through ReadJson and WriteJson. ParseJson and
 * JsonOf wrap those two functions, so that a test can chain them into a round trip and an
 * unexpected refusal shows its error text. Tests that expect a refusal call ReadJson or WriteJson
 * directly and look at what is left in the output arguments. Many cases sit on the edge of a rule:
 * the last number that fits and the first that doesn't, the deepest nesting that is taken and one
 * level more.
 */
#include "core/io/JsonValue.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "core/io/JsonText.h"

namespace game {
namespace {

using Kind = JsonValue::Kind;

JsonValue ParseJson(std::string_view text) {
    JsonValue value;
    std::string error;
    // EXPECT instead of ASSERT, because a fatal assertion can't be used in a function that returns
    // a value.
    EXPECT_TRUE(ReadJson(text, value, error)) << text.substr(0, 80) << ": " << error;
    return value;
}

std::string JsonOf(const JsonValue& value) {
    std::string text, error;
    EXPECT_TRUE(WriteJson(value, JSON_WRITE_DEPTH, text, error)) << error;
    return text;
}

TEST(JsonValue, ReadsAlongMissingStepsAndWritesThemIntoBeing) {
    JsonValue save;
    save.Entry("pos").Set("x", 3);
    save.Entry("list").Append(7);
    EXPECT_EQ(save["pos"]["x"].ToInt(-1), 3);
    // "y" is missing, so the further steps, by name or by index, go on from null and end in the
    // fallback -1.
    EXPECT_EQ(save["pos"]["y"]["z"][4].ToInt(-1), -1);
    EXPECT_EQ(save["list"][0].ToInt(), 7);
    EXPECT_TRUE(save["list"][1].IsNull() && save["list"][-1].IsNull());
    EXPECT_EQ(save.Count(), 2) << "reading creates nothing";
    EXPECT_TRUE(save.Find("pos") && !save.Find("none"));
}

TEST(JsonValue, CopiesAreDeepAndWhatWasMovedFromIsNull) {
    JsonValue first = JsonValue::MakeMap({{"a", JsonValue::MakeList({1, "x", 2.5})}, {"b", nullptr}});
    JsonValue second = first;
    second.Entry("a").Append(true);
    EXPECT_EQ(first["a"].Count(), 3);
    EXPECT_EQ(second["a"].Count(), 4);
    JsonValue third = std::move(second);
    EXPECT_TRUE(second.IsNull());
    // The source lives inside the target, so the assignment has to take the list out before it
    // lets go of the map around it.
    third = std::move(*third.Find("a"));  // a part of itself
    EXPECT_EQ(JsonOf(third), R"([1,"x",2.5,true])");
    first = first["a"];
    EXPECT_EQ(JsonOf(first), R"([1,"x",2.5])");
}

TEST(JsonValue, LenientReadersTakeWhatFits) {
    const double big = 1e300;
    EXPECT_EQ(JsonValue(" 42 ").ToInt(), 42);
    // Halves go to the even neighbour: 2.5 gives 2, and 3.5 below gives 4.
    EXPECT_EQ(JsonValue("2.5").ToInt(), 2);
    EXPECT_EQ(JsonValue(3.5).ToInt(), 4);
    EXPECT_EQ(JsonValue(2147483648LL).ToInt(-1), -1);
    // Rounding comes before the range check: .4 goes down to the largest int32, while .6 goes up
    // to 2147483648 and gives the fallback.
    EXPECT_EQ(JsonValue(2147483647.4).ToInt(-1), 2147483647);
    EXPECT_EQ(JsonValue(2147483647.6).ToInt(-1), -1);
    EXPECT_EQ(JsonValue(9223372036854775808.0).ToLong(-1), -1);
    // A double would turn this number into 2^64, so the digits have to be read as an integer.
    EXPECT_EQ(JsonValue("18446744073709551615").To<uint64_t>(), UINT64_MAX);
    EXPECT_EQ(JsonValue(-1).To<uint32_t>(), std::nullopt);
    EXPECT_EQ(JsonValue(big).ToFloat(-1), -1);
    EXPECT_EQ(JsonValue(big).ToLong(-1), -1);
    EXPECT_EQ(JsonValue(std::nan("")).ToInt(-1), -1);
    EXPECT_EQ(JsonValue("nan").ToDouble(-1), -1);
    EXPECT_EQ(JsonValue("12x").ToInt(-1), -1);
    EXPECT_EQ(JsonValue("").ToInt(-1), -1);
    EXPECT_TRUE(JsonValue("True").ToBool() && JsonValue("1").ToBool() && JsonValue(0.5).ToBool());
    // "yes" is neither true nor false and gives the fallback; "0" is a real false and overrides
    // it.
    EXPECT_TRUE(JsonValue("yes").ToBool(true) && !JsonValue("0").ToBool(true));
    EXPECT_EQ(JsonValue(5).ToText() + JsonValue(0.1).ToText() + JsonValue(true).ToText(), "50.1true");
    EXPECT_EQ(JsonValue().ToText("none"), "none");
}

TEST(JsonText, NumbersKeepTheirKindAndValueThereAndBack) {
    struct Case {
        const char* text;
        Kind kind;
        const char* written;
    };
    // A point or an exponent makes a Double even of a whole number, and the writer adds ".0" so
    // that the kind survives the next reading. Integers move to Int64 and then to Double as they
    // outgrow each range. 9007199254740993 is 2^53 + 1, which no double holds, so it becomes the
    // even neighbour.
    const Case cases[] = {
        {"0", Kind::Int32, "0"},
        {"-2147483648", Kind::Int32, "-2147483648"},
        {"2147483648", Kind::Int64, "2147483648"},
        {"-9223372036854775808", Kind::Int64, "-9223372036854775808"},
        {"9223372036854775808", Kind::Double, "9223372036854775808.0"},
        {"5.0", Kind::Double, "5.0"},
        {"1E3", Kind::Double, "1000.0"},
        {"-0.0", Kind::Double, "-0.0"},
        {"0.1", Kind::Double, "0.1"},
        {"1.7976931348623157e308", Kind::Double, "1.7976931348623157e+308"},
        {"5e-324", Kind::Double, "5e-324"},
        {"1e-999", Kind::Double, "0.0"},
        {"9007199254740993.0", Kind::Double, "9007199254740992.0"},
    };
    for (const Case& c : cases) {
        const JsonValue value = ParseJson(c.text);
        EXPECT_EQ(value.GetKind(), c.kind) << c.text;
        EXPECT_EQ(JsonOf(value), c.written) << c.text;
        EXPECT_EQ(ParseJson(JsonOf(value)), value) << c.text;
    }
    EXPECT_EQ(JsonOf(JsonValue::MakeList({std::nan(""), std::numeric_limits<double>::infinity()})), "[null,null]");
}

TEST(JsonText, MembersKeepTheirOrderAndTheLastOfANameWins) {
    // The second "b" replaces the value 1 but stays in the place of the first, before "a".
    EXPECT_EQ(JsonOf(ParseJson(R"( { "b" : 1 , "a" : [ { } , [ ] , null ] , "b" : false } )")),
              R"({"b":false,"a":[{},[],null]})");
}

TEST(JsonText, TextsSurviveWhateverTheyHold) {
    std::string text = "\"\\/\b\f\n\r\t\x01\x1f\x7f é 😀";
    // Added on its own, since the conversion from a literal would stop at a zero byte.
    text += '\0';
    EXPECT_EQ(ParseJson(JsonOf(text)).ToText(), text);
    EXPECT_EQ(ParseJson(R"("\u00e9\ud83d\ude00\/")").ToText(), "é😀/");
    // Halves of characters that were cut apart.
    EXPECT_EQ(ParseJson(R"("\ud83d\ud83d\ude00\ude00\\\ude00\\ude00")").ToText(), "\uFFFD😀\uFFFD\\\uFFFD\\ude00");
    // Bytes that are no text must not make a save that can't be read.
    EXPECT_EQ(JsonOf("a\xff\xe2\x82z"), "\"a\uFFFD\uFFFDz\"");
    // The broken byte stands right before the closing quote, which must not be swallowed as its
    // continuation.
    EXPECT_EQ(ParseJson("[\"\xc3\"]")[0].ToText(), "\uFFFD");
}

TEST(JsonText, MalformedTextGivesAnErrorAndNull) {
    const std::string deep(JSON_READ_DEPTH + 1, '[');
    // A reader that recursed without a limit would run out of stack here.
    const std::string bottomless(1000000, '[');
    for (const std::string_view text : std::initializer_list<std::string_view>{
             "",           " ",   "{not json", "[1,]",  "[1 2]", "{\"a\"}", "{\"a\":1,}",
             "01",         "+1",  "1.",        "tru",   "\"a",   "\"\n\"",  "\"\\x\"",
             "\"\\ud80\"", "1 2", "NaN",       "1e999", "[1]]",  deep,      bottomless}) {
        // Starts as 5, so that the null below can only come from the failed reading.
        JsonValue value = 5;
        std::string error;
        EXPECT_FALSE(ReadJson(text, value, error)) << text.substr(0, 80);
        EXPECT_TRUE(value.IsNull());
        EXPECT_FALSE(error.empty());
    }
    const std::string full = std::string(JSON_READ_DEPTH, '[') + std::string(JSON_READ_DEPTH, ']');
    EXPECT_TRUE(ParseJson(full).IsList());
}

// Each look into such a map would go through all of its keys.
TEST(JsonText, AMapWhoseKeysWereMadeToCollideIsRefused) {
    constexpr int KEYS = 300;
    const auto makeMap = [](bool collides) {
        std::string text = "{";
        for (int i = 0, found = 0; found < KEYS; ++i) {
            // Shifting 32 bits right by 23 leaves 9, a number from 0 to 511. Keys that don't land
            // on 5 are skipped, so i runs far beyond KEYS before 300 are found.
            const std::string key = std::to_string(i);
            // The bits that number the buckets of a map of this size.
            if (collides && ((HashText(key) | 0x80000000u) * 0x9E3779B9u) >> 23 != 5) continue;
            text += (found++ ? ",\"" : "\"") + key + "\":1";
        }
        return text + "}";
    };
    JsonValue value;
    std::string error;
    EXPECT_TRUE(ReadJson(makeMap(false), value, error)) << error;
    EXPECT_EQ(value.Count(), KEYS);
    EXPECT_FALSE(ReadJson(makeMap(true), value, error));
    EXPECT_NE(error.find("collide"), error.npos) << error;
}

TEST(JsonText, WritingStopsAtTheDepthLimit) {
    JsonValue value = JsonValue::MakeList();
    // The empty list is the first level and the loop adds 24, so value is exactly 25 deep; the
    // list around it below makes 26.
    for (int i = 1; i < 25; ++i) value = JsonValue::MakeMap({{"a", value}});
    std::string text = "before", error;
    EXPECT_TRUE(WriteJson(value, 25, text, error));
    text = "before";
    EXPECT_FALSE(WriteJson(JsonValue::MakeList({1, value}), 25, text, error));
    EXPECT_EQ(text, "before");
}

}  // namespace
}  // namespace game
