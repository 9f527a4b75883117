/*
 * Reads JSON text into a JsonValue and writes one back out, with RapidJSON's streaming reader and
 * writer. ReadJson has the parser report what it finds to a JsonBuilder, whose stack holds just
 * the root when parsing ends well. WriteJson walks the value recursively into a buffer and appends
 * that to the caller's text only once all of it is written. Both limit nesting, and on failure
 * return false with a message.
 */
#include "core/JsonText.h"

#include <fmt/format.h>
#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <charconv>
#include <cmath>
#include <cstdlib>

#include "core/Utf8.h"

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
        // from_chars stops at the first character it can't use, so a kind fits only if the whole
        // text was eaten. 7 becomes an int32_t, 3000000000 an int64_t, and 2.5, 1e3 or an integer
        // beyond 64 bits a double.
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
            // Too great or too small for a double. What is too small is nothing; the rest can't be kept.
            number = std::strtod(std::string(text, length).c_str(), nullptr);
            // 1e-400 has become 0 and is kept, 1e400 infinity. Returning false makes the reader
            // stop with kParseErrorTermination.
            if (!std::isfinite(number)) return false;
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
        // Inner containers have already shrunk to one value each, so the top count values are this
        // list's items in order. For [1,[2,3]] the stack goes 1 2 3, then 1 [2,3], then the whole
        // list.
        const auto first = std::make_move_iterator(m_values.end() - count);
        list.BecomeList().assign(first, std::make_move_iterator(m_values.end()));
        return Close(count, std::move(list));
    }
    bool EndObject(rapidjson::SizeType count) {
        JsonValue result;
        JsonValue::Map& map = result.BecomeMap(static_cast<int32_t>(count));
        // Keys and values were pushed in the same order, so the last count of each pair up. In
        // {"a":1,"b":{"c":2}} the inner map takes c first, leaving a and b for the outer one.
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
        // The items were moved out; their husks go before the container takes their place as one
        // value.
        m_values.resize(m_values.size() - count);
        --m_depth;
        return Add(std::move(container));
    }

    std::vector<JsonValue> m_values;
    std::vector<std::string_view> m_keys;
    int m_depth = 0;
};

using JsonOutput = rapidjson::Writer<rapidjson::StringBuffer>;

bool WriteJsonText(JsonOutput& output, std::string_view text) {
    return output.String(text.data(), static_cast<rapidjson::SizeType>(text.size()));
}

// depthLeft counts the containers that may still be opened, so plain values pass at 0 while even
// an empty list needs 1. With 1, [5] is written and [[5]] fails.
bool WriteJsonValue(JsonOutput& output, const JsonValue& value, int depthLeft) {
    switch (value.GetKind()) {
        case JsonValue::Kind::Null:
            return output.Null();
        case JsonValue::Kind::Bool:
            return output.Bool(value.ToBool());
        case JsonValue::Kind::Int32:
            return output.Int(value.ToInt());
        case JsonValue::Kind::Int64:
            return output.Int64(value.ToLong());
        case JsonValue::Kind::Double:
            // JSON has no NaN or infinity. The writer would refuse them, and WriteJson would
            // report that as nesting.
            return std::isfinite(value.ToDouble()) ? output.Double(value.ToDouble()) : output.Null();
        case JsonValue::Kind::Text:
            return WriteJsonText(output, *value.AsText());
        case JsonValue::Kind::List: {
            if (depthLeft <= 0) return false;
            output.StartArray();
            for (const JsonValue& item : *value.AsList()) {
                if (!WriteJsonValue(output, item, depthLeft - 1)) return false;
            }
            return output.EndArray();
        }
        case JsonValue::Kind::Map:
            break;
    }
    if (depthLeft <= 0) return false;
    output.StartObject();
    for (const auto& [key, member] : *value.AsMap()) {
        WriteJsonText(output, key);
        if (!WriteJsonValue(output, member, depthLeft - 1)) return false;
    }
    return output.EndObject();
}

}  // namespace

bool ReadJson(std::string_view text, JsonValue& value, std::string& error) {
    value = JsonValue();
    // Texts are decoded in place, in a copy.
    std::string copy = IsUtf8(text) ? std::string(text) : RepairUtf8(text);
    rapidjson::InsituStringStream stream(copy.data());
    JsonBuilder builder;
    const auto result =
        rapidjson::Reader().Parse<rapidjson::kParseInsituFlag | rapidjson::kParseNumbersAsStringsFlag>(stream, builder);
    // The parser takes a zero byte for the end of the text, so a good result that stopped short of
    // the copy's real end is refused too.
    if (!result.IsError() && stream.Tell() == copy.size()) {
        value = builder.Take();
        return true;
    }
    // The reader gives this code when a builder method returned false, which only the depth and
    // number checks do.
    const bool isRefused = result.Code() == rapidjson::kParseErrorTermination;
    error = fmt::format("{} At byte {}.",
                        !result.IsError() ? "A zero byte."
                        : isRefused       ? "Nested too deeply, or a number out of range."
                                          : rapidjson::GetParseError_En(result.Code()),
                        stream.Tell());
    return false;
}

bool WriteJson(const JsonValue& value, int maxDepth, std::string& text, std::string& error) {
    rapidjson::StringBuffer buffer;
    JsonOutput output(buffer);
    if (!WriteJsonValue(output, value, maxDepth)) {
        error = fmt::format("Lists and maps lie more than {} deep in each other.", maxDepth);
        return false;
    }
    const std::string_view written(buffer.GetString(), buffer.GetSize());
    text += IsUtf8(written) ? written : RepairUtf8(written);
    return true;
}

}  // namespace game
