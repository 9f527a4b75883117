#include "core/JsonText.h"

#include <fmt/format.h>
#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>

#include <charconv>
#include <cmath>
#include <cstdlib>

#include "core/Utf8.h"

namespace game {

namespace {

// Builds values bottom up: the items of every open list and map lie on one stack until it closes, so that each is made
// at its final size.
class JsonBuilder {
  public:
    bool Null() { return Add(JsonValue()); }
    bool Bool(bool value) { return Add(value); }
    bool Int(int value) { return Add(static_cast<int32_t>(value)); }
    bool Uint(unsigned value) { return Int64(value); }
    bool Int64(int64_t value) {
        if (std::in_range<int32_t>(value)) return Add(static_cast<int32_t>(value));
        return Add(value);
    }
    bool Uint64(uint64_t value) { return Add(value); }
    bool Double(double value) { return Add(value); }
    // Numbers arrive as text, because the standard library reads them exactly and faster.
    bool RawNumber(const char* text, rapidjson::SizeType length, bool) {
        const char* end = text + length;
        int64_t integer;
        const auto whole = std::from_chars(text, end, integer);
        if (whole.ec == std::errc() && whole.ptr == end) return Int64(integer);
        double number;
        if (std::from_chars(text, end, number).ec != std::errc()) {
            // Too great or too small for a double. What is too small is nothing; the rest can't be kept.
            number = std::strtod(std::string(text, length).c_str(), nullptr);
            if (!std::isfinite(number)) return false;
        }
        return Add(number);
    }
    bool String(const char* text, rapidjson::SizeType length, bool) { return Add(std::string(text, length)); }
    bool Key(const char* text, rapidjson::SizeType length, bool) {
        m_keys.emplace_back(text, length);
        return true;
    }
    bool StartObject() { return Open(); }
    bool StartArray() { return Open(); }
    bool EndArray(rapidjson::SizeType count) {
        const auto first = m_values.end() - count;
        JsonValue::List list(std::make_move_iterator(first), std::make_move_iterator(m_values.end()));
        return Close(first, std::move(list));
    }
    bool EndObject(rapidjson::SizeType count) {
        JsonValue::Map map(static_cast<int>(count));
        const auto first = m_values.end() - count;
        auto key = m_keys.end() - count;
        for (auto value = first; value != m_values.end(); ++value, ++key) map.Set(std::move(*key), std::move(*value));
        m_keys.resize(m_keys.size() - count);
        return Close(first, std::move(map));
    }
    JsonValue Take() { return std::move(m_values.front()); }

  private:
    template <class T>
    bool Add(T&& value) {
        m_values.emplace_back(std::forward<T>(value));
        return true;
    }
    bool Open() { return ++m_depth <= JSON_READ_DEPTH; }
    template <class Container>
    bool Close(std::vector<JsonValue>::iterator first, Container&& container) {
        m_values.erase(first, m_values.end());
        --m_depth;
        return Add(std::forward<Container>(container));
    }

    std::vector<JsonValue> m_values;
    std::vector<std::string> m_keys;
    int m_depth = 0;
};

class JsonTextWriter {
  public:
    JsonTextWriter(std::string& text, int maxDepth) : m_text(text), m_depthLeft(maxDepth) {}

    bool Write(const JsonValue& value) {
        switch (value.GetKind()) {
            case JsonValue::Kind::Null:
                m_text += "null";
                return true;
            case JsonValue::Kind::Bool:
                m_text += value.ToBool() ? "true" : "false";
                return true;
            case JsonValue::Kind::Int32:
            case JsonValue::Kind::Int64:
                WriteInteger(value.ToLong());
                return true;
            case JsonValue::Kind::Double:
                WriteDouble(value.ToDouble());
                return true;
            case JsonValue::Kind::Text:
                WriteText(*value.AsText());
                return true;
            case JsonValue::Kind::List:
                return WriteList(*value.AsList());
            case JsonValue::Kind::Map:
                return WriteMap(*value.AsMap());
        }
        return false;
    }

  private:
    bool WriteList(const JsonValue::List& list) {
        if (--m_depthLeft < 0) return false;
        m_text += '[';
        for (const JsonValue& item : list) {
            if (!Write(item)) return false;
            m_text += ',';
        }
        return Close(list.empty(), ']');
    }

    bool WriteMap(const JsonValue::Map& map) {
        if (--m_depthLeft < 0) return false;
        m_text += '{';
        for (const auto& [key, value] : map) {
            WriteText(key);
            m_text += ':';
            if (!Write(value)) return false;
            m_text += ',';
        }
        return Close(map.Count() == 0, '}');
    }

    bool Close(bool empty, char bracket) {
        ++m_depthLeft;
        if (empty) {
            m_text += bracket;
        } else {
            m_text.back() = bracket;  // in place of the last comma
        }
        return true;
    }

    void WriteInteger(int64_t value) {
        char buffer[24];
        m_text.append(buffer, std::to_chars(buffer, buffer + sizeof buffer, value).ptr);
    }

    void WriteDouble(double value) {
        if (!std::isfinite(value)) {
            m_text += "null";
            return;
        }
        char buffer[32];
        const char* end = std::to_chars(buffer, buffer + sizeof buffer, value).ptr;
        const std::string_view digits(buffer, end - buffer);
        m_text += digits;
        // A whole number keeps its kind.
        if (digits.find_first_of(".e") == std::string_view::npos) m_text += ".0";
    }

    void WriteText(std::string_view text) {
        m_text += '"';
        size_t plain = 0;
        for (size_t i = 0; i < text.size(); ++i) {
            const auto c = static_cast<unsigned char>(text[i]);
            if (c >= 0x20 && c != '"' && c != '\\') continue;
            m_text.append(text, plain, i - plain);
            plain = i + 1;
            WriteEscape(c);
        }
        m_text.append(text, plain);
        m_text += '"';
    }

    void WriteEscape(unsigned char c) {
        constexpr std::string_view PLAIN = "\"\\\b\f\n\r\t", LETTERS = "\"\\bfnrt";
        if (const size_t i = PLAIN.find(static_cast<char>(c)); i != std::string_view::npos) {
            m_text += '\\';
            m_text += LETTERS[i];
        } else {
            fmt::format_to(std::back_inserter(m_text), "\\u{:04x}", c);
        }
    }

    std::string& m_text;
    int m_depthLeft;
};

}  // namespace

bool ReadJson(std::string_view text, JsonValue& value, std::string& error) {
    value = JsonValue();
    if (!IsUtf8(text)) return ReadJson(RepairUtf8(text), value, error);
    JsonBuilder builder;
    rapidjson::MemoryStream stream(text.data(), text.size());
    rapidjson::Reader reader;
    const auto result = reader.Parse<rapidjson::kParseNumbersAsStringsFlag>(stream, builder);
    if (result.IsError()) {
        const bool refused = result.Code() == rapidjson::kParseErrorTermination;
        error = fmt::format(
            "{} At byte {}.",
            refused ? "Nested too deeply, or a number out of range." : rapidjson::GetParseError_En(result.Code()),
            result.Offset());
        return false;
    }
    value = builder.Take();
    return true;
}

bool WriteJson(const JsonValue& value, int maxDepth, std::string& text, std::string& error) {
    const size_t before = text.size();
    if (JsonTextWriter(text, maxDepth).Write(value)) {
        const std::string_view written = std::string_view(text).substr(before);
        if (!IsUtf8(written)) text.replace(before, std::string::npos, RepairUtf8(written));
        return true;
    }
    text.resize(before);
    error = fmt::format("Lists and maps lie more than {} deep in each other.", maxDepth);
    return false;
}

}  // namespace game
