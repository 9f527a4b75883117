/*
 * Turns JSON text into JsonValue trees and back. ReadJson runs a recursive reader that gathers
 * finished values on a stack, and WriteJson walks the tree and sends its text through a buffer
 * that has to be flushed at the end. Both directions check plain ASCII eight characters at a time
 * and fall back to slower code for escapes and other characters. Both limit the nesting, which
 * also bounds their recursion, and both repair text that isn't valid UTF-8 instead of refusing it.
 */
#include "core/io/JsonText.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>
#include <deque>
#include <locale>
#include <span>
#include <sstream>

#include "core/io/JsonTrace.h"
#include "core/text/Utf8.h"

namespace game {

namespace {

// Detects keys that were chosen to collide: the hash isn't secret, so a text could put all of its keys into one bucket.
// Filling such a map takes quadratic time.
class KeySpread : SmallerDictionaryLinks {
  public:
    static bool IsGood(std::span<const std::string_view> keys) {
        constexpr size_t SMALL_MAP = 256;
        constexpr int MOST_IN_A_BUCKET = 50;  // by chance there are hardly ever ten
        // Small maps pass unchecked: even if 256 keys all collide, filling the map takes about
        // 32,000 comparisons.
        if (keys.size() <= SMALL_MAP) return true;
        // Makes more buckets than there are keys, but at most twice as many. For 300 keys the bit
        // width is 9, so there are 512 buckets, and a shift by 23 leaves the top 9 bits of the
        // code as the index.
        const int shift = 32 - std::bit_width(keys.size());
        std::vector<uint8_t> buckets(size_t{1} << (32 - shift));
        return std::ranges::none_of(keys, [&](std::string_view key) {
            const uint32_t code = static_cast<uint32_t>(StoredCode(HashText(key))) * HASH_SPREAD;
            // The search stops as soon as a bucket reaches 51, so the 8-bit counters can't
            // overflow. Equal keys count separately: a big map that repeats one key 51 times is
            // refused as well.
            return ++buckets[code >> shift] > MOST_IN_A_BUCKET;
        });
    }
};

// Multiplying JSON_ONES by a character repeats it in all eight bytes, so one operation compares
// eight characters.
constexpr uint64_t JSON_ONES = 0x0101010101010101u, JSON_HIGH_BITS = 0x8080808080808080u;

// Marks the high bit of each of eight characters that is a quote, a backslash, a control character or no ASCII. Only
// the first mark is exact: those after it may be wrong.
uint64_t MarkJsonSpecials(const char* text) {
    uint64_t word;
    // A copy, because the text need not be aligned. Eight bytes have to be readable here.
    std::memcpy(&word, text, 8);
    // Sets the high bit of a byte that is zero: 0x00 - 0x01 borrows and gives 0xFF. The borrow can
    // spoil the next byte: in a quote followed by '#', the '#' becomes 0x01 after the XOR and is
    // marked too. Borrows start only at a special character, so a result of zero is exact.
    const auto zeros = [](uint64_t w) { return (w - JSON_ONES) & ~w; };
    return (zeros(word ^ JSON_ONES * '"') | zeros(word ^ JSON_ONES * '\\') | (word - JSON_ONES * 0x20) | word) &
           JSON_HIGH_BITS;
}

bool IsJsonSpecial(char c) {
    // As a signed char, a byte from 0x80 on is negative, so one comparison finds control
    // characters and non-ASCII.
    return static_cast<signed char>(c) < 0x20 || c == '"' || c == '\\';
}

// The end of the run of plain ASCII that starts here.
const char* SkipPlainJson(const char* text, const char* end) {
    // The first character has to lie in the lowest byte for the count of trailing zeros to find
    // it. A first mark in the fourth character is bit 31, and 31 / 8 gives the offset 3.
    static_assert(std::endian::native == std::endian::little);
    for (; end - text >= 8; text += 8)
        if (const uint64_t specials = MarkJsonSpecials(text)) return text + std::countr_zero(specials) / 8;
    while (text != end && !IsJsonSpecial(*text)) ++text;
    return text;
}

// Builds values bottom up: the items of every open list and map lie on one stack until it closes, so that each is made
// at its final size. Keys without escapes stay in the text that is read.
class JsonReader {
  public:
    // Keeps pointers into the text, which has to outlive the reader.
    explicit JsonReader(std::string_view text) : m_start(text.data()), m_next(m_start), m_end(m_start + text.size()) {}

    // A successful ReadValue leaves exactly one value on the stack. The result is moved out only
    // after the check for trailing text, so a failure leaves the argument as it was.
    bool Read(JsonValue& value) {
        if (!ReadValue(JSON_READ_DEPTH)) return false;
        SkipSpace();
        if (m_next != m_end) return Fail("There is more after the value.");
        value = std::move(m_values.front());
        return true;
    }
    std::string Error() const { return fmt::format("{} At byte {}.", m_error, m_next - m_start); }

  private:
    // Keeps just the pointer, so the message has to be a literal. Returning false lets callers
    // fail in one statement.
    bool Fail(const char* error) {
        m_error = error;
        return false;
    }
    void SkipSpace() {
        while (m_next != m_end && (*m_next == ' ' || *m_next == '\n' || *m_next == '\r' || *m_next == '\t')) ++m_next;
    }
    bool Take(char c) {
        if (m_next == m_end || *m_next != c) return false;
        ++m_next;
        return true;
    }
    // Tries without skipping first, as compact JSON has no spaces. If it fails, the space has been
    // skipped already, so a plain Take can follow.
    bool TakeAfterSpace(char c) {
        if (Take(c)) return true;
        SkipSpace();
        return Take(c);
    }
    template <class T>
    bool Add(T&& value) {
        m_values.emplace_back(std::forward<T>(value));
        return true;
    }

    bool ReadValue(int depthLeft) {
        SkipSpace();
        // The end of the text counts as '\0' and goes to ReadNumber, which reports that a value is
        // missing.
        switch (m_next == m_end ? '\0' : *m_next) {
            case '{':
                return ReadMap(depthLeft - 1);
            case '[':
                return ReadList(depthLeft - 1);
            case '"':
                return ReadText() && Add(m_text);
            case 't':
                return ReadWord("true") && Add(true);
            case 'f':
                return ReadWord("false") && Add(false);
            case 'n':
                return ReadWord("null") && Add(nullptr);
            default:
                return ReadNumber();
        }
    }
    // Doesn't look at what follows the word. In "truex" the x is refused by the caller, which
    // expects a separator or the end.
    bool ReadWord(std::string_view word) {
        if (!std::string_view(m_next, m_end).starts_with(word)) return Fail("Expected a value.");
        m_next += word.size();
        return true;
    }
    bool ReadList(int depthLeft) {
        // The caller has already subtracted one. With a limit of 1, "[1]" is read with 0 left,
        // while the inner list of "[[1]]" would have -1 and fails.
        if (depthLeft < 0) return Fail("Nested too deeply.");
        ++m_next;
        // The items of this list are those above this height. In "[1,[2,3]]" the inner list starts
        // at height 1, and on closing it replaces 2 and 3 by one value.
        const size_t first = m_values.size();
        if (!TakeAfterSpace(']')) {
            do {
                // A comma has to be followed by a value, so "[1,]" fails here.
                if (!ReadValue(depthLeft)) return false;
            } while (TakeAfterSpace(','));
            if (!Take(']')) return Fail("Expected a comma or the end of the list.");
        }
        JsonValue list;
        // Taken only now, because reading the items may have moved the stack's memory.
        const auto begin = m_values.begin() + static_cast<ptrdiff_t>(first);
        list.BecomeList().assign(std::make_move_iterator(begin), std::make_move_iterator(m_values.end()));
        m_values.resize(first);
        return Add(std::move(list));
    }
    bool ReadMap(int depthLeft) {
        if (depthLeft < 0) return Fail("Nested too deeply.");
        ++m_next;
        const size_t first = m_values.size(), firstKey = m_keys.size();
        if (!TakeAfterSpace('}')) {
            do {
                SkipSpace();
                if (m_next == m_end || *m_next != '"') return Fail("Expected a member's name.");
                if (!ReadText()) return false;
                // A decoded key has to be copied before the next text overwrites m_decoded. A
                // plain key is a view into the text that is read and needs no copy.
                m_keys.push_back(m_text.data() == m_decoded.data() ? m_decodedKeys.emplace_back(m_text) : m_text);
                if (!TakeAfterSpace(':')) return Fail("Expected a colon.");
                if (!ReadValue(depthLeft)) return false;
            } while (TakeAfterSpace(','));
            if (!Take('}')) return Fail("Expected a comma or the end of the map.");
        }
        // Has to be checked before the map is filled, since the filling is what would take so
        // long.
        if (!KeySpread::IsGood(std::span(m_keys).subspan(firstKey))) return Fail("Too many keys that collide.");
        JsonValue result;
        JsonValue::Map& map = result.BecomeMap(static_cast<int32_t>(m_values.size() - first));
        // Keys and values run in parallel from firstKey and first, because nested maps have
        // already removed their own entries from both stacks.
        JsonValue* value = m_values.data() + first;
        for (size_t key = firstKey; key < m_keys.size(); ++key) map.Set(m_keys[key], std::move(*value++));
        m_keys.resize(firstKey);
        m_values.resize(first);
        return Add(std::move(result));
    }

    // Reads into m_text, which is valid until the next call.
    bool ReadText() {
        // Steps over the opening quote, which the callers have checked.
        const char* const start = ++m_next;
        m_next = SkipPlainJson(m_next, m_end);
        // When the plain run ends at the closing quote, the text is a view into the input and
        // nothing is copied.
        if (m_next != m_end && *m_next == '"') {
            m_text = {start, m_next++};
            return true;
        }
        return ReadUnusualText(start);
    }
    bool ReadUnusualText(const char* start) {
        // Takes over the plain run that was skipped already, and goes on one character at a time.
        m_decoded.assign(start, m_next);
        while (m_next != m_end && *m_next != '"') {
            const char c = *m_next;
            if (c == '\\') {
                if (!ReadEscape()) return false;
            } else if (static_cast<unsigned char>(c) < 0x20) {
                return Fail("A control character in a text.");
            } else {
                m_decoded += c;
                ++m_next;
            }
        }
        if (!Take('"')) return Fail("A text without an end.");
        // Checked once at the end, over the raw bytes and the decoded escapes together.
        if (!IsUtf8(m_decoded)) m_decoded = RepairUtf8(m_decoded);
        m_text = m_decoded;
        return true;
    }
    bool ReadEscape() {
        // Letter and character share an index: 'n' is at 5 in LETTERS, and the line feed is at 5
        // in PLAIN.
        constexpr std::string_view LETTERS = "\"\\/bfnrt", PLAIN = "\"\\/\b\f\n\r\t";
        if (m_end - m_next < 2) return Fail("A text without an end.");
        if (m_next[1] == 'u') return ReadUnicodeEscape();
        const size_t i = LETTERS.find(m_next[1]);
        if (i == std::string_view::npos) return Fail("An unknown escape.");
        m_decoded += PLAIN[i];
        m_next += 2;
        return true;
    }
    // A text that was cut in the middle of a character may end in half a pair. That half becomes U+FFFD.
    bool ReadUnicodeEscape() {
        constexpr int LENGTH = 6;
        const int unit = UnitAt(m_next);
        if (unit < 0) return Fail("Expected four hexadecimal digits.");
        m_next += LENGTH;
        // Only a first half of a pair makes it look at the next escape. If no second half follows,
        // next is outside the range tested below, and whatever follows is read on its own.
        const int next = unit >= 0xD800 && unit < 0xDC00 ? UnitAt(m_next) : 0;
        if (next >= 0xDC00 && next < 0xE000) {
            m_next += LENGTH;
            AppendUtf8(m_decoded, static_cast<char32_t>(0x10000 + ((unit - 0xD800) << 10) + (next - 0xDC00)));
        } else {
            AppendUtf8(m_decoded, unit >= 0xD800 && unit < 0xE000 ? 0xFFFD : static_cast<char32_t>(unit));
        }
        return true;
    }
    // The UTF-16 unit of the "\u" escape at this place, or -1.
    int UnitAt(const char* text) const {
        unsigned unit = 0;
        if (m_end - text < 6 || text[0] != '\\' || text[1] != 'u') return -1;
        const auto [stop, error] = std::from_chars(text + 2, text + 6, unit, 16);
        // Comparing stop is needed because from_chars accepts fewer digits: in "12G4" it would
        // stop after two without an error.
        return error == std::errc() && stop == text + 6 ? static_cast<int>(unit) : -1;
    }

    bool ReadNumber() {
        constexpr ptrdiff_t SAFE_DIGITS = 18;  // which 64 bits hold in any case
        const char* const start = m_next;
        const bool isNegative = Take('-');
        const char* const digits = m_next;
        int64_t number = 0;
        for (; m_next != m_end && IsDigit(*m_next) && m_next - digits < SAFE_DIGITS; ++m_next)
            number = number * 10 + (*m_next - '0');
        if (m_next == digits) return Fail("Expected a value.");
        // "0" and "0.5" are numbers, "007" is not.
        if (*digits == '0' && m_next - digits > 1) return Fail("A number with a leading zero.");
        // A digit here is the nineteenth. The long way starts again at the sign, so nothing
        // counted so far is used.
        if (m_next != m_end && (IsDigit(*m_next) || *m_next == '.' || *m_next == 'e' || *m_next == 'E'))
            return ReadLongNumber(start);
        if (isNegative) number = -number;
        // Takes the smaller kind that holds the number: 2147483647 becomes an Int32, 2147483648 an
        // Int64.
        return number == static_cast<int32_t>(number) ? Add(static_cast<int32_t>(number)) : Add(number);
    }
    static bool IsDigit(char c) { return c >= '0' && c <= '9'; }
    // Requires at least one digit, so "1." and "1e" are refused.
    bool SkipDigits() {
        const char* const start = m_next;
        while (m_next != m_end && IsDigit(*m_next)) ++m_next;
        return m_next != start || Fail("Expected a digit.");
    }
    // With a fraction, an exponent or many digits.
    bool ReadLongNumber(const char* start) {
        while (m_next != m_end && IsDigit(*m_next)) ++m_next;
        if (Take('.') && !SkipDigits()) return false;
        if (Take('e') || Take('E')) {
            if (!Take('+')) Take('-');
            if (!SkipDigits()) return false;
        }
        int64_t whole = 0;
        // Both checks are needed. "1e3" stops at the e without an error and becomes the double
        // 1000. Twenty nines are read to the end but don't fit 64 bits, so they become a double as
        // well.
        if (const auto [stop, error] = std::from_chars(start, m_next, whole); stop == m_next && error == std::errc())
            return Add(whole);
        double number = 0;
        if (std::from_chars(start, m_next, number).ec != std::errc()) {
            // Out of range for a double. An underflow becomes zero; an overflow can't be kept.
            std::istringstream stream(std::string(start, m_next));
            // Keeps the point as the decimal separator, whatever the program's global locale is.
            stream.imbue(std::locale::classic());
            if (!(stream >> number)) return Fail("A number out of range.");
        }
        return Add(number);
    }

    // The constructor sets the other two from m_start, so m_start has to be declared first.
    const char *m_start, *m_next, *m_end;
    std::vector<JsonValue> m_values;
    std::vector<std::string_view> m_keys;
    std::string_view m_text;
    std::string m_decoded;
    // A deque, because it doesn't move its strings when it grows at the end, and m_keys holds
    // views of them.
    std::deque<std::string> m_decodedKeys;
    const char* m_error = "";
};

// Appends to a text through a buffer that stays in the processor's cache.
class JsonOutput {
  public:
    // The text gets the buffered characters only through Flush; the destructor doesn't flush.
    // Until then it lacks the latest part.
    explicit JsonOutput(std::string& text) : m_text(text) {}
    // A copy's m_next would point into the buffer of the original.
    JsonOutput(const JsonOutput&) = delete;
    JsonOutput& operator=(const JsonOutput&) = delete;
    // Room for so many characters, MOST_AT_ONCE at most. Advance tells how far it was used.
    char* Reserve(size_t count) {
        // After a flush the whole buffer is free, so a request within the limit fits. Reserved
        // characters don't count until Advance, so a caller can drop a failed attempt and start
        // over.
        if (static_cast<size_t>(std::end(m_buffer) - m_next) < count) Flush();
        return m_next;
    }
    void Advance(char* next) { m_next = next; }
    void Put(char c) {
        *Reserve(1) = c;
        ++m_next;
    }
    void Put(std::string_view text) { Advance(std::copy(text.begin(), text.end(), Reserve(text.size()))); }
    void Flush() {
        m_text.append(m_buffer, m_next);
        m_next = m_buffer;
    }
    size_t Length() const { return m_text.size() + static_cast<size_t>(m_next - m_buffer); }
    // Counts the buffered part too, because that will be appended before the expected characters.
    void Expect(size_t more) { m_text.reserve(Length() + more); }

    static constexpr size_t MOST_AT_ONCE = 1024;

  private:
    std::string& m_text;
    char m_buffer[16 * MOST_AT_ONCE];
    char* m_next = m_buffer;
};

char* WriteJsonEscape(char* out, unsigned char c) {
    constexpr std::string_view PLAIN = "\"\\\b\f\n\r\t", LETTERS = "\"\\bfnrt", DIGITS = "0123456789abcdef";
    *out++ = '\\';
    if (const size_t i = PLAIN.find(static_cast<char>(c)); i != std::string_view::npos) {
        *out++ = LETTERS[i];
        return out;
    }
    for (const char digit : {'u', '0', '0', DIGITS[c >> 4], DIGITS[c & 15]}) *out++ = digit;
    return out;
}

// Needs valid UTF-8, because bytes from 0x80 on are copied unchanged. Reserving anew for each
// character allows texts longer than the buffer.
void WriteUnusualJsonText(JsonOutput& output, std::string_view text) {
    constexpr size_t LONGEST_ESCAPE = 6;
    output.Put('"');
    for (const char c : text) {
        char* const out = output.Reserve(LONGEST_ESCAPE);
        if (static_cast<unsigned char>(c) < 0x20 || c == '"' || c == '\\') {
            output.Advance(WriteJsonEscape(out, static_cast<unsigned char>(c)));
        } else {
            *out = c;
            output.Advance(out + 1);
        }
    }
    output.Put('"');
}

// Copies plain ASCII, in steps of eight characters, of which the last two overlap. Returns false at anything else.
bool CopyPlainJson(const char* in, size_t size, char* out) {
    if (size >= 8) {
        for (size_t i = 0; i < size; i += 8) {
            // Moves the last step back so that it ends with the text: 13 characters are copied
            // from 0 and from 5. That avoids a loop for the rest.
            const size_t place = std::min(i, size - 8);
            if (MarkJsonSpecials(in + place)) return false;
            std::memcpy(out + place, in + place, 8);
        }
        return true;
    }
    // For four to seven characters, the first four and the last four are checked together as one
    // word. With six, they are 0 to 3 and 2 to 5.
    if (size >= 4) {
        char ends[8];
        std::memcpy(ends, in, 4);
        std::memcpy(ends + 4, in + size - 4, 4);
        std::memcpy(out, ends, 4);
        std::memcpy(out + size - 4, ends + 4, 4);
        return !MarkJsonSpecials(ends);
    }
    for (size_t i = 0; i < size; ++i) {
        if (IsJsonSpecial(in[i])) return false;
        out[i] = in[i];
    }
    return true;
}

void WriteJsonText(JsonOutput& output, std::string_view text) {
    constexpr size_t QUOTES = 2;
    if (text.size() + QUOTES <= JsonOutput::MOST_AT_ONCE) {
        char* const out = output.Reserve(text.size() + QUOTES);
        // Tries the fast copy straight into the buffer. If it meets a special character, Advance
        // isn't called, and the slower way writes over the attempt.
        if (CopyPlainJson(text.data(), text.size(), out + 1)) {
            out[0] = out[text.size() + 1] = '"';
            return output.Advance(out + text.size() + QUOTES);
        }
    }
    IsUtf8(text) ? WriteUnusualJsonText(output, text) : WriteUnusualJsonText(output, RepairUtf8(text));
}

void WriteJsonDouble(JsonOutput& output, double value) {
    constexpr size_t LONGEST = 40;
    // JSON has no infinity and no NaN, so these read back as null.
    if (!std::isfinite(value)) return output.Put("null");
    // Gives the shortest digits that read back as the same double, which fit well within the
    // reserved room. For 3.0 that is "3", which the reader would take for an integer, hence the
    // ending added below.
    char *const out = output.Reserve(LONGEST), *const end = std::to_chars(out, out + LONGEST, value).ptr;
    output.Advance(end);
    // A whole number keeps its kind.
    if (std::find_if(out, end, [](char c) { return c == '.' || c == 'e'; }) == end) output.Put(".0");
}

void WriteJsonInteger(JsonOutput& output, int64_t value) {
    constexpr size_t LONGEST = 24;
    char* const out = output.Reserve(LONGEST);
    output.Advance(std::to_chars(out, out + LONGEST, value).ptr);
}

// Big values are scattered in memory, so writing one would mostly wait for cache misses. While one item of a list is
// written, those after it are fetched: first the head of each map and list, then what it holds, then the heads in it.
void FetchJsonHead(const JsonValue& value) {
    if (const JsonValue::Map* map = value.AsMap())
        __builtin_prefetch(map);
    else if (const std::string* text = value.AsText())
        __builtin_prefetch(text);
    else if (const JsonValue::List* list = value.AsList())
        __builtin_prefetch(list);
}

// Stops at 512 bytes, which is eight lines. Rounding up covers a start in the middle of a line:
// 100 bytes can touch three lines, and the loop fetches three.
void FetchJsonMemory(const void* start, size_t size) {
    constexpr size_t CACHE_LINE = 64, MOST = 512;
    const char* const first = static_cast<const char*>(start);
    for (size_t i = 0; i < std::min(size + CACHE_LINE - 1, MOST); i += CACHE_LINE) __builtin_prefetch(first + i);
}

void FetchJsonContents(const JsonValue& value) {
    if (const JsonValue::Map* map = value.AsMap()) {
        if (map->Count() == 0) return;
        const auto entry = map->EntryAt(0);
        // Counts slots rather than entries, as unused slots can lie between the used ones.
        const auto count = static_cast<size_t>(map->SlotCount());
        FetchJsonMemory(&entry.Value(), count * sizeof(JsonValue));
        FetchJsonMemory(&entry.Key(), count * sizeof(std::string));
    } else if (const JsonValue::List* list = value.AsList()) {
        FetchJsonMemory(list->data(), list->size() * sizeof(JsonValue));
    }
}

template <class Fetch>
void FetchJsonMembers(const JsonValue& value, const Fetch& fetch) {
    const JsonValue::Map* map = value.AsMap();
    for (int32_t slot = 0; map && slot < map->SlotCount(); ++slot)
        if (map->IsSlotUsed(slot)) fetch(map->EntryAt(slot).Value());
}

// Each stage uses what an earlier one fetched. Item 10 has its head fetched at i = 2, its contents
// at 4, the heads of its members at 6 and their contents at 8, before it is written at 10. The
// fetches are hints and don't change the output.
void FetchJsonAhead(const JsonValue::List& list, size_t i) {
    if (i + 8 < list.size()) FetchJsonHead(list[i + 8]);
    if (i + 6 < list.size()) FetchJsonContents(list[i + 6]);
    if (i + 4 < list.size()) FetchJsonMembers(list[i + 4], FetchJsonHead);
    if (i + 2 < list.size()) FetchJsonMembers(list[i + 2], FetchJsonContents);
}

bool WriteJsonValue(JsonOutput& output, const JsonValue& value, int depthLeft);

bool WriteJsonList(JsonOutput& output, const JsonValue::List& list, int depthLeft) {
    // Estimates the length of a long list from its first items, and reserves it at once instead of growing the text
    // step by step.
    constexpr size_t SAMPLE = 100;
    const size_t start = output.Length();
    // FetchJsonAhead starts with the heads eight items ahead and the contents six ahead, so the
    // items before those are fetched here.
    for (size_t i = 0; i < std::min<size_t>(list.size(), 8); ++i) FetchJsonHead(list[i]);
    for (size_t i = 0; i < std::min<size_t>(list.size(), 6); ++i) FetchJsonContents(list[i]);
    for (size_t i = 0; i < list.size(); ++i) {
        // If the first 100 of 1000 items took 5000 characters, this reserves 50 * 900 * 9 / 8 =
        // 50625 more. The eighth is a margin; if the estimate is too low, the text simply grows.
        if (i == SAMPLE) output.Expect((output.Length() - start) / SAMPLE * (list.size() - SAMPLE) * 9 / 8);
        output.Put(i == 0 ? '[' : ',');
        FetchJsonAhead(list, i);
        if (!WriteJsonValue(output, list[i], depthLeft)) return false;
    }
    // An empty list has not written its opening bracket, because the loop puts it before the first
    // item.
    list.empty() ? output.Put("[]") : output.Put(']');
    return true;
}

bool WriteJsonMap(JsonOutput& output, const JsonValue::Map& map, int depthLeft) {
    char before = '{';
    for (const auto& [key, member] : map) FetchJsonHead(member);
    for (const auto& [key, member] : map) {
        // Gives the opening brace before the first member and a comma before the later ones.
        output.Put(std::exchange(before, ','));
        WriteJsonText(output, key);
        output.Put(':');
        if (!WriteJsonValue(output, member, depthLeft)) return false;
    }
    map.Count() == 0 ? output.Put("{}") : output.Put('}');
    return true;
}

bool WriteJsonValue(JsonOutput& output, const JsonValue& value, int depthLeft) {
    switch (value.GetKind()) {
        case JsonValue::Kind::Null:
            output.Put("null");
            return true;
        case JsonValue::Kind::Bool:
            output.Put(value.ToBool() ? "true" : "false");
            return true;
        case JsonValue::Kind::Int32:
        case JsonValue::Kind::Int64:
            WriteJsonInteger(output, value.ToLong());
            return true;
        case JsonValue::Kind::Double:
            WriteJsonDouble(output, value.ToDouble());
            return true;
        case JsonValue::Kind::Text:
            WriteJsonText(output, *value.AsText());
            return true;
        case JsonValue::Kind::List:
            // A limit of 0 allows no list or map, not even an empty one. With 1, [1] is written
            // but [[1]] fails.
            return depthLeft > 0 && WriteJsonList(output, *value.AsList(), depthLeft - 1);
        case JsonValue::Kind::Map:
            return depthLeft > 0 && WriteJsonMap(output, *value.AsMap(), depthLeft - 1);
    }
    return false;
}

}  // namespace

bool ReadJson(std::string_view text, JsonValue& value, std::string& error) {
    // Cleared first, so after a failure the value is null instead of what it held before.
    value = JsonValue();
    JsonReader reader(text);
    if (reader.Read(value)) {
        if (JsonTrace::isOn) JsonTrace::OnRead(text, value);
        return true;
    }
    error = reader.Error();
    return false;
}

// Appends to the text. Too deep a nesting may show up after parts were flushed, so on failure the
// text is cut back to its old length, and what is still in the buffer is dropped.
bool WriteJson(const JsonValue& value, int maxDepth, std::string& text, std::string& error) {
    const size_t length = text.size();
    JsonOutput output(text);
    if (!WriteJsonValue(output, value, maxDepth)) {
        text.resize(length);
        error = fmt::format("Lists and maps lie more than {} deep in each other.", maxDepth);
        return false;
    }
    output.Flush();
    return true;
}

}  // namespace game
