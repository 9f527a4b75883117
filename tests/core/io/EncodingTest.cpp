/*
 * Checks the conversions between numbers, bytes, Base64, enumerations, UTF-8, UTF-16 and escaped
 * text. Most tests pair an input with its exact result or convert there and back. Others feed
 * malformed text, where the answer depends on the function: an exception, an empty optional, a
 * repaired text or the input unchanged.
 */
#include <gtest/gtest.h>

#include "core/io/JsonValue.h"
#include "core/io/RVGUtil.h"
#include "core/io/UtilEncoding.h"
#include "core/text/Utf8.h"

namespace game {
namespace {

using Bytes = RVGUtil::ByteArray;

TEST(RVGUtil, NumbersToBytesAndBack) {
    EXPECT_EQ(RVGUtil::ConvertInt32ToByteArray(1), (Bytes{1, 0, 0, 0}));
    // The low byte comes first: FF 7F is 0x7FFF, 32767. The third byte is ignored, whereas too few
    // bytes throw, as below.
    EXPECT_EQ(RVGUtil::ConvertByteArrayToInt16(Bytes{0xFF, 0x7F, 9}), 32767);
    EXPECT_EQ(RVGUtil::ConvertByteArrayToDouble(RVGUtil::ConvertDoubleToByteArray(-0.1)), -0.1);
    EXPECT_THROW(RVGUtil::ConvertByteArrayToInt32(Bytes{1, 2, 3}), std::invalid_argument);
    EXPECT_THROW(RVGUtil::ConvertByteArrayToByte({}), std::invalid_argument);
}

TEST(RVGUtil, Base64) {
    // One byte left over gives two padding signs, two give one. The last case yields the 6-bit
    // values 62, 63, 62, 63 and so covers both + and /.
    for (const auto& [plain, encoded] : std::initializer_list<std::pair<const char*, const char*>>{
             {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xFB\xFF\xBF", "+/+/"}}) {
        const Bytes bytes = RVGUtil::ConvertUTF8StringToByteArray(plain);
        EXPECT_EQ(RVGUtil::Base64_ByteArrayToEncodedString(bytes), encoded);
        EXPECT_EQ(RVGUtil::Base64_EncodedStringToByteArray(encoded), bytes);
    }
    // Start 1 and length 2 pick out "fo" from the middle.
    EXPECT_EQ(RVGUtil::Base64_ByteArrayToEncodedString(Bytes{1, 'f', 'o', 2}, 1, 2), "Zm8=");
    RVGUtil::ByteArrayRef holder;
    EXPECT_TRUE(RVGUtil::Base64_IsEncodedString("QUJD", &holder));
    EXPECT_EQ(holder.Value, (Bytes{0x41, 0x42, 0x43}));
    // These have a wrong length, padding before the end or a foreign sign.
    for (const char* text : {"QUJ", "a===", "Q=JD", "====", "QUI=QUJD", "QU!D", "QQ==="}) {
        EXPECT_FALSE(RVGUtil::Base64_IsEncodedString(text, &holder)) << text;
        // The holder still had ABC from the call above; a refusal must empty it, so that no old
        // result is taken for a new one.
        EXPECT_FALSE(holder.Value) << text;
    }
}

TEST(RVGUtil, QuantizesUpward) {
    struct Case {
        int32_t value, step, result;
    };
    // Upward means toward the greater number, so -7 goes to -5, not -10. A step of 0 leaves the
    // value as it is, and the limits must come through without overflow.
    for (const Case& c : {Case{7, 5, 10}, Case{10, 5, 10}, Case{-7, 5, -5}, Case{0, 5, 0}, Case{7, 0, 7},
                          Case{INT32_MIN, 2, INT32_MIN}, Case{INT32_MAX, 1, INT32_MAX}}) {
        EXPECT_EQ(RVGUtil::QuantizeUpOrSameInt(c.value, c.step), c.result);
        EXPECT_EQ(RVGUtil::QuantizeUpOrSameInt64(c.value, c.step), c.result);
    }
}

// PEAR and pear differ in case alone, to test which one wins. The int8_t base makes 300 a number
// that doesn't fit.
enum class Berry : int8_t { NONE = -1, Apple, PEAR, pear };
bool FromText(std::string_view name, Berry& value) {
    // An enumerator missing from this table couldn't be found by its name.
    static constexpr std::pair<std::string_view, Berry> NAMES[] = {
        {"NONE", Berry::NONE}, {"Apple", Berry::Apple}, {"PEAR", Berry::PEAR}, {"pear", Berry::pear}};
    return RVGUtil::FindEnumName(NAMES, name, value);
}

TEST(RVGUtil, ParsesEnumerationsByNameOrNumber) {
    // Case is ignored when no name fits exactly. Without the exact search first, "pear" would stop
    // at PEAR, which stands earlier in the table.
    EXPECT_EQ(RVGUtil::ParseEnum<Berry>("aPPLE"), Berry::Apple);
    EXPECT_EQ(RVGUtil::ParseEnum<Berry>("pear"), Berry::pear) << "the exact name goes first";
    EXPECT_EQ(RVGUtil::ParseEnum<Berry>(" -1 "), Berry::NONE);
    for (const char* text : {"", " ", "plum", "300", "1x"}) {
        EXPECT_EQ(RVGUtil::ParseEnum<Berry>(text), std::nullopt) << text;
        EXPECT_EQ(RVGUtil::ParseEnumDefault(text, Berry::PEAR), Berry::PEAR);
    }
}

TEST(Utf8, ConvertsAndRepairs) {
    // The four characters take 1, 2, 3 and 4 bytes in UTF-8; in UTF-16 the last one takes two
    // units.
    const std::string text = "aé€😀";
    EXPECT_EQ(ToUtf16(text), u"aé€😀");
    EXPECT_EQ(FromUtf16(u"aé€😀"), text);
    // The two halves of a surrogate pair are parted by the letter, so each is replaced on its own.
    EXPECT_EQ(FromUtf16(std::u16string{0xD83D, u'a', 0xDE00}), "\uFFFDa\uFFFD");
    EXPECT_TRUE(IsUtf8(text + "0123456789" + text));
    // Overlong, surrogate, too great, cut off.
    for (const char* bytes : {"\xC0\x80", "\xE0\x80\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xE2\x82", "\xFF"}) {
        EXPECT_FALSE(IsUtf8(bytes));
        EXPECT_TRUE(IsUtf8(RepairUtf8(bytes)));
    }
    // The two bytes of the cut-off character become one replacement sign, and the y after them
    // survives.
    EXPECT_EQ(RepairUtf8("x\xE2\x82y"), "x\uFFFDy");
}

TEST(UtilEncoding, PlayerTextsThereAndBack) {
    // Two bytes for each letter, UTF-16 with the low byte first.
    EXPECT_EQ(Util::String2Bytes("Ab"), (Bytes{0x41, 0, 0x62, 0}));
    EXPECT_EQ(Util::Base64Encode("?>"), "Pz4=");
    // Standard Base64 would end in + here; this form writes - instead. Padding stays, as the line
    // above shows.
    EXPECT_EQ(Util::Base64Encode(">>>"), "Pj4-");
    EXPECT_EQ(Util::Base64Decode("Pj4-"), ">>>");
    EXPECT_EQ(Util::Base64Decode(" QUJD "), "ABC");
    // What can't be decoded comes back unchanged, so a caller can't tell it from decoded text by
    // the result.
    for (const char* text : {"abc", "a-b!", "a===", ""}) EXPECT_EQ(Util::Base64Decode(text), text);
}

TEST(UtilEncoding, ServerFieldsComeFromBase64WhenItHoldsSomething) {
    const auto retrieve = [](const JsonValue& map) { return Util::RetrieveUserGeneratedData(map, "name64", "name"); };
    EXPECT_EQ(retrieve(JsonValue::MakeMap({{"name64", ""}, {"name", "Bob"}})), "Bob");
    EXPECT_EQ(retrieve(JsonValue::MakeMap({{"name64", "Qm9i"}, {"name", "x"}})), "Bob");
    EXPECT_EQ(retrieve(JsonValue::MakeMap({{"name64", 5}, {"name", "50\\u0025"}})), "50%");
    EXPECT_EQ(retrieve(JsonValue::MakeMap({{"name64", "a==="}})), "a===");
    EXPECT_EQ(retrieve(JsonValue::MakeMap({{"name", nullptr}})), "");
    EXPECT_EQ(retrieve(JsonValue()), "");
}

TEST(UtilEncoding, EscapesAndUnescapes) {
    EXPECT_EQ(Util::TotallyEscape("\"hi\"/"), "\\\"hi\\\"\\/");
    // Signs beyond ASCII are written as UTF-16 units, so the emoji becomes a surrogate pair of two
    // escapes.
    EXPECT_EQ(Util::TotallyEscape("50% & é😀"), "50\\u0025 \\u0026 \\u00e9\\ud83d\\ude00");
    // Several of these already look like escapes. A backslash followed by n, for example, must
    // come back as those two characters, not as a line break.
    for (const char* text :
         {"\"hi\"/", "50% & é😀", "\\", "\\\\", "a\\\"b", "\\n", "\\\\\\/\"", "C:\\x\\", "\\u12", ""}) {
        EXPECT_EQ(Util::TotallyUnEscape(Util::TotallyEscape(text)), text);
    }
    // Tabs and line breaks are the exception to the round trip: they come back as spaces.
    EXPECT_EQ(Util::TotallyUnEscape(Util::TotallyEscape("a\tb\nc")), "a b c");
    // U and the hex digits may have either case; an escape with fewer than four digits stays as it
    // is.
    EXPECT_EQ(Util::UnicodeUnEscape("\\U00e9\\u00E9\\u12"), "éé\\u12");
    // The lone backslash at the end is dropped, while the one before n stays and isn't resolved.
    EXPECT_EQ(Util::UnEscapeStringValue("a\\n\\"), "a\\n");
    EXPECT_EQ(Util::ReplaceDoubleWithSingleQuotes("\"a\""), "''a''");
}

}  // namespace
}  // namespace game
