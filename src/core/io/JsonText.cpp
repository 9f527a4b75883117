#include "core/io/JsonText.h"

#include <fmt/format.h>
#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <locale>
#include <sstream>

#include "core/io/JsonTrace.h"
#include "core/text/Utf8.h"

namespace game {

namespace {

// Builds values bottom up: the items of every open list and map lie on one stack until it closes, so that each is made
// at its final size. The texts it is handed stay valid while it works.
class JsonBuilder {
  public:
    bool Null() { return Add(nullptr); }
    bool Bool(bool value) { return Add(value); }
    // Numbers arrive as text, because the standard library reads them exactly and faster.
    bool RawNumber(const char* text, rapidjson::SizeType length, bool) {
        const char* end = text + length;
        int32_t small;
        if (const auto [stop, error] = std::from_chars(text, end, small); stop == end && error == std::errc()) {
            return Add(small);
        }
        int64_t big;
        if (const auto [stop, error] = std::from_chars(text, end, big); stop == end && error == std::errc()) {
            return Add(big);
        }
        double number;
        if (std::from_chars(text, end, number).ec != std::errc()) {
            // Out of range for a double. An underflow becomes zero; an overflow can't be kept.
            std::istringstream stream(std::string(text, length));
            stream.imbue(std::locale::classic());
            if (!(stream >> number)) return false;
        }
        return Add(number);
    }
    bool Int(int value) { return Add(value); }
    bool Uint(unsigned value) { return Add(value); }
    bool Int64(int64_t value) { return Add(value); }
    bool Uint64(uint64_t value) { return Add(value); }
    bool Double(double value) { return Add(value); }
    bool String(const char* text, rapidjson::SizeType length, bool) { return Add(std::string_view(text, length)); }
    bool Key(const char* text, rapidjson::SizeType length, bool) {
        m_keys.emplace_back(text, length);
        return true;
    }
    bool StartObject() { return ++m_depth <= JSON_READ_DEPTH; }
    bool StartArray() { return ++m_depth <= JSON_READ_DEPTH; }
    bool EndArray(rapidjson::SizeType count) {
        JsonValue list;
        const auto first = std::make_move_iterator(m_values.end() - count);
        list.BecomeList().assign(first, std::make_move_iterator(m_values.end()));
        return Close(count, std::move(list));
    }
    bool EndObject(rapidjson::SizeType count) {
        JsonValue result;
        JsonValue::Map& map = result.BecomeMap(static_cast<int32_t>(count));
        JsonValue* value = m_values.data() + m_values.size() - count;
        for (auto key = m_keys.end() - count; key != m_keys.end(); ++key) map.Set(*key, std::move(*value++));
        m_keys.resize(m_keys.size() - count);
        return Close(count, std::move(result));
    }
    JsonValue Take() { return std::move(m_values.front()); }

  private:
    template <class T>
    bool Add(T&& value) {
        m_values.emplace_back(std::forward<T>(value));
        return true;
    }
    bool Close(size_t count, JsonValue container) {
        m_values.resize(m_values.size() - count);
        --m_depth;
        return Add(std::move(container));
    }

    std::vector<JsonValue> m_values;
    std::vector<std::string_view> m_keys;
    int m_depth = 0;
};

// The UTF-16 unit of the "\u" escape at this place, or 0.
unsigned ReadJsonUnit(std::string_view text, size_t i) {
    unsigned unit = 0;
    if (!text.substr(std::min(i, text.size())).starts_with("\\u") || i + 6 > text.size()) return 0;
    const auto [stop, error] = std::from_chars(text.data() + i + 2, text.data() + i + 6, unit, 16);
    return error == std::errc() && stop == text.data() + i + 6 ? unit : 0;
}

// A text that was cut in the middle of a character may end in half a pair. That half becomes U+FFFD, where RapidJSON
// would refuse everything around it, or let it through.
void RepairJsonSurrogates(std::string& text) {
    for (size_t i = 0; (i = text.find('\\', i)) != std::string::npos;) {
        const unsigned unit = ReadJsonUnit(text, i), next = ReadJsonUnit(text, i + 6);
        if (unit >= 0xD800 && unit < 0xDC00 && next >= 0xDC00 && next < 0xE000) {
            i += 12;
        } else {
            if (unit >= 0xD800 && unit < 0xE000) text.replace(i + 2, 4, "fffd");
            i += 2;
        }
    }
}

// Text that grows at its end. A writer reserves what it may need, then writes through a pointer.
class JsonOutput {
  public:
    JsonOutput() = default;
    JsonOutput(const JsonOutput&) = delete;
    JsonOutput& operator=(const JsonOutput&) = delete;
    ~JsonOutput() { std::free(m_start); }
    char* Reserve(size_t count) {
        if (static_cast<size_t>(m_end - m_next) < count) Grow(count);
        return m_next;
    }
    void Advance(char* next) { m_next = next; }
    void Put(char c) {
        *Reserve(1) = c;
        ++m_next;
    }
    void Put(std::string_view text) { m_next = std::copy(text.begin(), text.end(), Reserve(text.size())); }
    void ReplaceLast(char c) { m_next[-1] = c; }
    std::string_view Text() const { return {m_start, static_cast<size_t>(m_next - m_start)}; }

  private:
    void Grow(size_t count) {
        const size_t used = m_next - m_start, size = std::max<size_t>((m_end - m_start) * 2, used + count + 1024);
        char* moved = static_cast<char*>(std::realloc(m_start, size));
        if (!moved) throw std::bad_alloc();
        m_start = moved;
        m_next = moved + used;
        m_end = moved + size;
    }
    char *m_start = nullptr, *m_next = nullptr, *m_end = nullptr;
};

// Whether one of eight characters is a quote, a backslash or a control character.
bool HasJsonEscape(uint64_t word) {
    constexpr uint64_t ONES = 0x0101010101010101u, HIGH = 0x8080808080808080u;
    const auto hasZero = [](uint64_t w) { return (w - ONES) & ~w & HIGH; };
    return hasZero(word ^ ONES * '"') | hasZero(word ^ ONES * '\\') | ((word - ONES * 0x20) & ~word & HIGH);
}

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

void WriteJsonText(JsonOutput& output, std::string_view text) {
    char* out = output.Reserve(text.size() * 6 + 2);
    *out++ = '"';
    const char* in = text.data();
    const char* const end = in + text.size();
    while (in != end) {
        for (uint64_t word; end - in >= 8; in += 8, out += 8) {
            std::memcpy(&word, in, 8);
            if (HasJsonEscape(word)) break;
            std::memcpy(out, &word, 8);
        }
        for (int i = 0; i < 8 && in != end; ++i) {
            const auto c = static_cast<unsigned char>(*in++);
            if (c < 0x20 || c == '"' || c == '\\') {
                out = WriteJsonEscape(out, c);
            } else {
                *out++ = static_cast<char>(c);
            }
        }
    }
    *out++ = '"';
    output.Advance(out);
}

void WriteJsonDouble(JsonOutput& output, double value) {
    if (!std::isfinite(value)) return output.Put("null");
    char* const out = output.Reserve(40);
    output.Advance(std::to_chars(out, out + 40, value).ptr);
    // A whole number keeps its kind.
    if (std::find_if(out, output.Reserve(0), [](char c) { return c == '.' || c == 'e'; }) == output.Reserve(0)) {
        output.Put(".0");
    }
}

bool WriteJsonValue(JsonOutput& output, const JsonValue& value, int depthLeft);

bool WriteJsonList(JsonOutput& output, const JsonValue::List& list, int depthLeft) {
    for (const JsonValue& item : list) {
        if (!WriteJsonValue(output, item, depthLeft)) return false;
        output.Put(',');
    }
    return true;
}

bool WriteJsonMap(JsonOutput& output, const JsonValue::Map& map, int depthLeft) {
    for (const auto& [key, member] : map) {
        WriteJsonText(output, key);
        output.Put(':');
        if (!WriteJsonValue(output, member, depthLeft)) return false;
        output.Put(',');
    }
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
        case JsonValue::Kind::Int64: {
            char* const out = output.Reserve(24);
            output.Advance(std::to_chars(out, out + 24, value.ToLong()).ptr);
            return true;
        }
        case JsonValue::Kind::Double:
            WriteJsonDouble(output, value.ToDouble());
            return true;
        case JsonValue::Kind::Text:
            WriteJsonText(output, *value.AsText());
            return true;
        case JsonValue::Kind::List:
        case JsonValue::Kind::Map:
            break;
    }
    if (depthLeft <= 0) return false;
    const bool isMap = value.IsMap();
    output.Put(isMap ? '{' : '[');
    if (!(isMap ? WriteJsonMap(output, *value.AsMap(), depthLeft - 1)
                : WriteJsonList(output, *value.AsList(), depthLeft - 1))) {
        return false;
    }
    // The bracket takes the place of the last comma.
    const char bracket = isMap ? '}' : ']';
    value.Count() > 0 ? output.ReplaceLast(bracket) : output.Put(bracket);
    return true;
}

}  // namespace

bool ReadJson(std::string_view text, JsonValue& value, std::string& error) {
    value = JsonValue();
    // Texts are decoded in place, in a copy.
    std::string copy = IsUtf8(text) ? std::string(text) : RepairUtf8(text);
    RepairJsonSurrogates(copy);
    rapidjson::InsituStringStream stream(copy.data());
    JsonBuilder builder;
    const auto result =
        rapidjson::Reader().Parse<rapidjson::kParseInsituFlag | rapidjson::kParseNumbersAsStringsFlag>(stream, builder);
    if (!result.IsError() && stream.Tell() == copy.size()) {
        value = builder.Take();
        if (JsonTrace::isOn) JsonTrace::OnRead(text, value);
        return true;
    }
    const bool isRefused = result.Code() == rapidjson::kParseErrorTermination;
    error = fmt::format("{} At byte {}.",
                        !result.IsError() ? "A zero byte."
                        : isRefused       ? "Nested too deeply, or a number out of range."
                                          : rapidjson::GetParseError_En(result.Code()),
                        stream.Tell());
    return false;
}

bool WriteJson(const JsonValue& value, int maxDepth, std::string& text, std::string& error) {
    JsonOutput output;
    if (!WriteJsonValue(output, value, maxDepth)) {
        error = fmt::format("Lists and maps lie more than {} deep in each other.", maxDepth);
        return false;
    }
    text += IsUtf8(output.Text()) ? output.Text() : RepairUtf8(output.Text());
    return true;
}

}  // namespace game
