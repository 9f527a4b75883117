// Ten megabytes of saved cities into our value and back, beside RapidJSON's own document.
#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <cstdio>
#include <random>

#include "core/JsonText.h"
#include "support/Race.h"

namespace game::test {
namespace {

// Entities as the game saves them: short keys, many small numbers, names of tags, a few texts and fractions.
JsonValue MakeEntity(std::mt19937& random, int id) {
    static constexpr const char* TYPES[] = {"HOUSE", "FARM_LEVEL_3", "BARRACKS", "ROAD", "CARAVAN_OASIS"};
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
    if (id % 16 == 0) entity.Set("name", "Spieler \"Jürgen\" aus der Stadt am Fluss");
    JsonValue& stock = entity.Entry("stock");
    for (const char* resource : {"GOLD", "FOOD", "OIL"}) {
        stock.Append(JsonValue::MakeMap({{"type", resource}, {"quantity", static_cast<int>(random() % 100000)}}));
    }
    return entity;
}

std::string MakeText(size_t size) {
    std::mt19937 random(7);
    std::string text = "[", error;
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
    const std::string text = test::MakeText(10'000'000);
    std::string error;
    std::vector<double> read(2), write(2), drop(2);
    const test::Race race(15);
    const auto total = race.Run(
        [&] {
            std::string written;
            const double time = test::Race::Time([&] {
                JsonValue value;
                read[0] = test::Race::Time([&] { ReadJson(text, value, error); });
                write[0] = test::Race::Time([&] { WriteJson(value, JSON_WRITE_DEPTH, written, error); });
                drop[0] = test::Race::Time([&] { value = JsonValue(); });
            });
            if (written != text) std::printf("The text changed on its way: %s\n", error.c_str());
            return time;
        },
        [&] {
            return test::Race::Time([&] {
                rapidjson::Document document;
                rapidjson::StringBuffer buffer;
                read[1] = test::Race::Time(
                    [&] { document.Parse<rapidjson::kParseFullPrecisionFlag>(text.c_str(), text.size()); });
                write[1] = test::Race::Time([&] {
                    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
                    document.Accept(writer);
                });
            });
        });
    std::printf("JSON of %.1f MB there and back: %.1f ms, RapidJSON's document %.1f ms: %.2f times its time\n",
                text.size() / 1e6, total[0] * 1e3, total[1] * 1e3, total[0] / total[1]);
    std::printf("the last round: reading %.1f / %.1f ms, writing %.1f / %.1f ms, freeing %.1f ms\n", read[0] * 1e3,
                read[1] * 1e3, write[0] * 1e3, write[1] * 1e3, drop[0] * 1e3);
}
