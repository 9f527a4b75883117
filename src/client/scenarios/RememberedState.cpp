#include <fmt/format.h>

#include <cmath>
#include <fstream>
#include <map>
#include <optional>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainHome.h"
#include "app/simulation/MainSimulation.h"
#include "client/scenarios/Scenario.h"
#include "config/tags/TagEnum.h"
#include "core/io/JsonValue.h"
#include "core/text/TextNumbers.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"

// "remember" writes down the player's whole state, and "expect remembered" compares it with the present one. A field
// that a restart changes was never saved, or isn't loaded. New fields are compared without a change here.
namespace client {
namespace {

using game::JsonValue;
using Fields = std::map<std::string, std::string>;  // by their place in the records, such as "player/stats/GEMS"

// What may differ after a restart, by the beginnings and ends of the fields' names.
struct PassingField {
    std::string_view first, last;
};
constexpr PassingField PASSING[] = {
    // Visitors come again after each start, or are on their way.
    {"caravan#", "/I2"},
    {"leagueBoat#", "/I2"},
    {"expeditionBoat#", ""},
    {"supplydrop_spawner#", ""},
    {"traveling_merchant", ""},
    {"emissary_", ""},
    {"", "/unique_id_counter"},
    // Each start counts, and shows offers.
    {"/player/travelingMerchantNumLogins", ""},
    {"/player/conditionalInfos/", "/currentSessions"},
    {"/player/saleInfos/", ""},
    // The next sync brings what the server has added for a battle.
    {"totals/MYSTERIOUS_FRAGMENT", ""},
    // Damage heals as time passes.
    {"", "/statsHelper/HEALTH"},
    {"", "/stats/m_persistentStats/HEALTH"},
    // What a wonder gave last matters only to the save that tells of it.
    {"wonder_", "/m_rewardAmount"},
    // The next look at the shipments works them out.
    {"totals/market_level", ""},
    {"totals/mill_level", ""},
    {"totals/oilrefinery_level", ""},
    {"totals/storehouse_level", ""},
    // Hints of this session, and the advisor's hint, which comes in the second session.
    {"totals/return_from_multiplayer_victory", ""},
    {"/player/ftueStats2/", ""},  // the totals have them by name
    {"", "/STAT_FTUE_ADVISOR"},
    // A city's troops are always donated ones, whether this field says so or not.
    {"town_hall#", "/troopSource"},
};

std::string FileOf(const Scenario& scenario) {
    return scenario.GetOptions().dataFolder + "/remembered";
}

// A field that is missing was never set, and reads as 0.
void AddFields(const std::string& name, const JsonValue& value, Fields& fields) {
    for (const auto& [key, entry] : value.Entries()) AddFields(name + '/' + key, entry, fields);
    int place = 0;
    for (const JsonValue& item : value.Items())
        if (!item.Has("count") || item["count"].ToInt() != 0)  // the last troop of a kind leaves an empty entry
            AddFields(fmt::format("{}/{}", name, place++), item, fields);
    std::string text = value.ToText();
    if (text.empty() || text == "0" || text == "false" || text == "NULL") return;
    if (text == "e" && name.ends_with("/orientation")) return;  // nothing was turned
    for (char& letter : text)
        if (letter == '\n') letter = ' ';
    fields[name] = std::move(text);
}

void AddEntity(game::EntityController& entity, Fields& fields) {
    const std::string name = fmt::format("{}#{}", ToText(entity.entityId), entity.uniqueId());
    const JsonValue record = entity.GetEntityRecord();
    for (const JsonValue& component : record["components"].Items())
        if (!entity.HasTag(game::TagEnum::huntable) || component["componentType"].ToText() != "I2")  // it roams
            AddFields(name + '/' + component["componentType"].ToText(), component["data"], fields);
    AddFields(name + "/stats", entity.GetStats().GetFullSaveObject(), fields);
    AddFields(name + "/most", entity.GetMaxStats().GetFullSaveObject(), fields);
}

Fields DescribeState() {
    Fields fields;
    game::Main::GetSaveData(
        [&fields](JsonValue save) {
            save.Remove("entities");
            AddFields("", save, fields);
        },
        true);
    for (size_t tag = 0; tag < game::TAG_COUNT; ++tag) {
        const auto stat = static_cast<game::TagEnum>(tag);
        AddFields("totals/" + ToText(stat), game::Main::pm()->GetTotalStat(stat), fields);
    }
    for (const auto& entity : game::Main::GetPersistentObjectsFromList(game::Main::GetObjectsInSimulation()))
        if (entity) AddEntity(*entity, fields);
    return fields;
}

void Write(const Fields& fields, const std::string& path) {
    std::ofstream file(path);
    for (const auto& [name, value] : fields) file << name << '\t' << value << '\n';
}

Fields Read(const std::string& path) {
    Fields fields;
    std::ifstream file(path);
    for (std::string name, value; std::getline(file, name, '\t') && std::getline(file, value);) fields[name] = value;
    return fields;
}

// Times may differ by what the restart has taken.
bool AreSame(const std::string& before, const std::string& now) {
    constexpr double FIRST_TIME = 1e9, MOST_SECONDS = 60;
    if (before == now) return true;
    const auto a = game::ParseNumber<double>(before), b = game::ParseNumber<double>(now);
    if (!a || !b) return false;
    const double scale = *a > 1000 * FIRST_TIME ? 1000 : 1;  // milliseconds
    return std::abs(*a - *b) <= (*a > FIRST_TIME ? scale * MOST_SECONDS : 0.001 * std::abs(*a));
}

bool IsPassing(const std::string& name) {
    return std::ranges::any_of(PASSING, [&name](const PassingField& passing) {
        return name.starts_with(passing.first) && name.ends_with(passing.last);
    });
}

engine::Task Remember(Scenario& scenario, Words) {
    Write(DescribeState(), FileOf(scenario));
    co_return;
}

Answer AskRemembered(const Scenario& scenario, const Words&) {
    const Fields before = Read(FileOf(scenario)), now = DescribeState();
    if (before.empty()) return {false, "nothing has been remembered"};
    Write(now, FileOf(scenario) + ".now");
    const auto valueIn = [](const Fields& fields, const std::string& name) {
        const auto found = fields.find(name);
        return found == fields.end() ? std::string("0") : found->second;
    };
    Answer answer{.holds = true};
    const auto compare = [&](const std::string& name) {
        const std::string was = valueIn(before, name), is = valueIn(now, name);
        if (AreSame(was, is) || IsPassing(name)) return;
        answer.holds = false;
        answer.found += fmt::format("\n      {} was {}, and is {}", name, was, is);
    };
    for (const auto& [name, value] : before) compare(name);
    for (const auto& [name, value] : now)
        if (!before.contains(name)) compare(name);
    return answer;
}

const Commands REMEMBERING_COMMANDS = {{"remember", Remember}};
const Conditions REMEMBERING_CONDITIONS = {{"remembered", AskRemembered}};

}  // namespace
}  // namespace client
