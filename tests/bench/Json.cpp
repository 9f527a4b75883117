// Ten megabytes of saved cities into our value and back, beside RapidJSON's own document.
#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <cstdio>
#include <random>

#include "core/io/JsonText.h"
#include "support/Race.h"

namespace game::test {
namespace {

// Entities as the game saves them: short keys, many small numbers, names of tags, a few texts and fractions.
JsonValue MakeEntity(std::mt19937& random, int id) {
    static constexpr const char* TYPES[] = {"HOUSE", "FARM_LEVEL_3", "BARRACKS", "ROAD", "CARAVAN_OASIS"};
    // Braces evaluate from left to right, so the draws keep their order. The finish time needs
    // more than 32 bits, and dividing by 65536 gives exact binary fractions: 98304 becomes 1.5.
    JsonValue entity = JsonValue::MakeMap({{"uniqueId", id},
                                           {"type", TYPES[random() % 5]},
                                           {"pos", JsonValue::MakeMap({{"x", static_cast<int>(random() % 100)},
                                                                       {"y", static_cast<int>(random() % 100)},
                                                                       {"rotation", 0}})},
                                           {"level", static_cast<int>(random() % 12)},
                                           {"isUpgrading", random() % 8 == 0},
                                           {"finishTime", 1735000000000 + random() % 100000000},
                                           {"hitPoints", static_cast<double>(random()) / 65536},
                                           {"owner", nullptr}});
    // Ids 0, 16, 32 and so on get a text with quotes to escape and a letter outside ASCII.
    if (id % 16 == 0) entity.Set("name", "Spieler \"Jürgen\" aus der Stadt am Fluss");
    JsonValue& stock = entity.Entry("stock");
    for (const char* resource : {"GOLD", "FOOD", "OIL"}) {
        stock.Append(JsonValue::MakeMap({{"type", resource}, {"quantity", static_cast<int>(random() % 100000)}}));
    }
    return entity;
}

std::string MakeText(size_t size) {
    // The fixed seed gives the same text in each run, so that times can be compared.
    std::mt19937 random(7);
    std::string text = "[", error;
    // The size is checked before an entity is added, so the text ends up slightly longer than
    // asked.
    for (int id = 0; text.size() < size; ++id) {
        if (id > 0) text += ',';
        WriteJson(MakeEntity(random, id), JSON_WRITE_DEPTH, text, error);
    }
    return text + "]";
}

}  // namespace
}  // namespace game::test

int main() {
    using namespace game;
    using test::Race;
    const std::string text = test::MakeText(10'000'000);
    std::string error;
    const Race race(25);
    // The first contender fills one slot per call, so this must be no shorter than the number of
    // rounds.
    std::vector<double> free(25);
    int round = 0;
    JsonValue value;
    rapidjson::Document document;
    // Each round frees what the round before it read; that is timed by itself.
    const auto best = race.Run(
        [&] {
            // Freeing the old tree here keeps it out of the reading time returned below.
            free[round++] = Race::Time([&] { value = JsonValue(); });
            return Race::Time([&] { ReadJson(text, value, error); });
        },
        [&] {
            document = rapidjson::Document();
            // Full precision, as RapidJSON's faster default may miss a double's last digits.
            return Race::Time([&] { document.Parse<rapidjson::kParseFullPrecisionFlag>(text.c_str(), text.size()); });
        },
        [&] {
            std::string written;
            // This writes what the first contender has just read, so the order of the contenders
            // matters.
            const double time = Race::Time([&] { WriteJson(value, JSON_WRITE_DEPTH, written, error); });
            // Compared outside the timing; a value lost in reading would show here too.
            if (written != text) std::printf("The text changed on its way: %s\n", error.c_str());
            return time;
        },
        [&] {
            rapidjson::StringBuffer buffer;
            return Race::Time([&] {
                rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
                document.Accept(writer);
            });
        });
    // The results follow the order of the contenders: reading at 0 and 1, writing at 2 and 3. With
    // 20 + 30 ms against 40 + 60 ms the ratio printed is 0.50, and below 1 ours is faster.
    const double ours = best[0] + best[2], theirs = best[1] + best[3];
    std::printf("JSON of %.1f MB there and back: %.1f ms, RapidJSON's document %.1f ms: %.2f times its time\n",
                text.size() / 1e6, ours * 1e3, theirs * 1e3, ours / theirs);
    // The first freeing is left out, because the value was still empty then and would win as the
    // minimum.
    std::printf("reading %.1f / %.1f ms, writing %.1f / %.1f ms, freeing %.1f ms\n", best[0] * 1e3, best[1] * 1e3,
                best[2] * 1e3, best[3] * 1e3, *std::min_element(free.begin() + 1, free.end()) * 1e3);
}
