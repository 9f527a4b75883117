/*
 * Pins down how values are put into a format text and how numbers are written by a form code. The
 * first test is about the text around the values: placeholders without a matching value stay as
 * they stand, and a width pads. The second walks a table of value, form and expected text through
 * FormatValue, so another rule needs just another row.
 */
#include "core/text/TextFormat.h"

#include <gtest/gtest.h>

namespace game {
namespace {

enum class Fruit { APPLE };
std::string_view ToText(Fruit) {
    return "APPLE";
}

TEST(TextFormat, FillsWhatItKnowsAndLeavesTheRest) {
    EXPECT_EQ(TextFormat::Format("a {0}", "b"), "a b");
    EXPECT_EQ(TextFormat::Format("{1}/{0}/{1}", 1, true), "True/1/True");
    EXPECT_EQ(TextFormat::Format("{0} {2} {x} {", 1), "1 {2} {x} {");
    // Twenty nines don't fit into 64 bits, so the index must stay text instead of wrapping round
    // to a valid one. In the second part a new brace starts over: "{0:N0" stays and the "{0}"
    // after it becomes 1.
    EXPECT_EQ(TextFormat::Format("{99999999999999999999}{0:N0{0}", 1), "{99999999999999999999}{0:N01");
    EXPECT_EQ(TextFormat::Format("{0}", "{0}{1}"), "{0}{1}") << "values are never read as a format";
    EXPECT_EQ(TextFormat::Format("{0}", Fruit::APPLE), "APPLE");
    // The width counts characters, not bytes: "é1" has three bytes in UTF-8 but still gets two
    // spaces. A negative width pads on the right.
    EXPECT_EQ(TextFormat::Format("[{0,4}] [{0,-4}]", "é1"), "[  é1] [é1  ]");
}

TEST(TextFormat, Numbers) {
    struct Case {
        FormatArg value;
        const char* form;
        const char* text;
    };
    // Halves are rounded away from zero: 1234.5 gives 1,235, where rounding to even would give
    // 1,234. A negative value that rounds to zero loses its sign. A float is cut to seven digits
    // before grouping, hence 123,456,800.
    const Case cases[] = {
        {7, "D3", "007"},
        {-7, "D2", "-07"},
        {1234567, "N0", "1,234,567"},
        {1234.5, "N0", "1,235"},
        {-42, "N0", "-42"},
        {0.125, "N2", "0.13"},
        {123456789.0f, "N0", "123,456,800"},
        {-0.001, "N1", "0.0"},
        {999.96, "N1", "1,000.0"},
        {0.05, "N0", "0"},
        {0.5, "N0", "1"},
        {0.0625, "F3", "0.063"},
        {255, "X2", "FF"},
        {10, "x4", "000a"},
        {-1, "X", "FFFFFFFF"},
        {INT64_MIN, "N0", "-9,223,372,036,854,775,808"},
        {0.1f, "", "0.1"},
        {1e10f, "", "1E+10"},
        {1.0 / 3, "", "0.333333333333333"},
        {1234.5, "C", "$1,234.50"},
        {-3, "C0", "($3)"},
        {7, "00", "07"},
        {123, "00", "123"},
        {1234, "00:00", "12:34"},
        {1.5, "0.##", "1.5"},
        {2.0, "0.##", "2"},
        {0.126, "0.00", "0.13"},
        {1234567, "#,##0", "1,234,567"},
        {1.0, "0.000", "1.000"},
    };
    // The form is added to a failure because the rows share one source line.
    for (const Case& c : cases) EXPECT_EQ(TextFormat::FormatValue(c.value, c.form), c.text) << c.form;
}

}  // namespace
}  // namespace game
