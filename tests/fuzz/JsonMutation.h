#pragma once

#include <cstdint>
#include <iterator>
#include <limits>
#include <random>
#include <string>
#include <string_view>
#include <vector>

#include "core/io/JsonText.h"

// The fuzzer's own changes of single bytes. Only its builds have it.
extern "C" __attribute__((weak)) size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t mostSize);

// For readers of JSON: the text stays JSON, and something in it is missing, doubled, elsewhere or of another kind. Byte
// by byte a fuzzer would hardly get past the parser, which has a fuzzer of its own.
class JsonMutation {
  public:
    explicit JsonMutation(unsigned seed) : m_random(seed) {}

    size_t Draw(size_t below) { return std::uniform_int_distribution<size_t>(0, below - 1)(m_random); }

    // Unchanged if it can't be read.
    std::string Change(std::string_view text) {
        game::JsonValue value;
        std::string result, error;
        if (!game::ReadJson(text, value, error)) return std::string(text);
        for (size_t changes = 1 + Draw(3); changes > 0; --changes) ChangeOne(value);
        return game::WriteJson(value, game::JSON_READ_DEPTH, result, error) ? result : std::string(text);
    }

  private:
    using JsonValue = game::JsonValue;

    static void Collect(JsonValue& value, std::vector<JsonValue*>& found) {
        found.push_back(&value);
        if (value.IsList())
            for (JsonValue& item : *value.AsList()) Collect(item, found);
        if (value.IsMap())
            for (auto& [key, entry] : *value.AsMap()) Collect(entry, found);
    }

    void ChangeOne(JsonValue& root) {
        std::vector<JsonValue*> places;
        Collect(root, places);
        JsonValue& place = *places[Draw(places.size())];
        if (const std::string* text = place.AsText(); text && (text->starts_with('{') || text->starts_with('['))) {
            place = Change(*text);  // many records travel as text
        } else if (place.IsList() && place.Count() > 0 && Draw(2) == 0) {
            JsonValue copy = place[Draw(place.Count())];
            place.Append(std::move(copy));
        } else if (Draw(4) == 0) {
            JsonValue other = *places[Draw(places.size())];
            place = std::move(other);
        } else {
            place = DrawValue();
        }
    }

    JsonValue DrawValue() {
        const JsonValue values[] = {nullptr,
                                    true,
                                    0,
                                    1,
                                    -1,
                                    7,
                                    1000,
                                    std::numeric_limits<int32_t>::max(),
                                    std::numeric_limits<int32_t>::min(),
                                    std::numeric_limits<int64_t>::max(),
                                    std::numeric_limits<int64_t>::min(),
                                    0.5,
                                    -1e300,
                                    "",
                                    "x",
                                    "-1",
                                    "{}",
                                    std::string(600, 'x'),
                                    JsonValue::MakeList(),
                                    JsonValue::MakeMap(),
                                    JsonValue::MakeList({1, "x"})};
        return values[Draw(std::size(values))];
    }

    std::mt19937 m_random;
};

// Puts a changed input into the fuzzer's buffer, if there is room.
inline size_t StoreInput(const std::string& input, uint8_t* data, size_t size, size_t mostSize) {
    if (input.size() > mostSize) return size;
    std::copy(input.begin(), input.end(), data);
    return input.size();
}
