#include "features/attacks/AttackDamage.h"

#include <algorithm>

namespace gameserver {
namespace {

constexpr size_t LONGEST_HELPER_SAVE = 4096, LONGEST_STAT_NAME = 64;
constexpr int MOST_LIFETIME_STATS = 2000;
constexpr int64_t LONGEST_BATTLE_SECONDS = 600;  // at a higher speed the battle's clock runs ahead

// Sprung traps, resting generals, fallen donated troops and fuel are the helpers' whole state. Of the others only one
// field changes.
struct AttackedHelper {
    const char* key;
    const char* field = nullptr;
};
constexpr AttackedHelper ATTACKED_HELPERS[] = {
    {"trapHelper"},       {"generalHelper"},    {"generalDefenderHelper"},       {"townhallHelper"},
    {"activationHelper"}, {"powerPlantHelper"}, {"boostHelper", "m_defenseUses"}};

bool IsLoot(std::string_view stat) {
    return stat == "GOLD" || stat == "FOOD" || stat == "OIL" || stat.starts_with("collectible_");
}

// Loot only ever leaves.
void TakeLoot(JsonValue& stored, const JsonValue& given) {
    for (const auto& [stat, amount] : given.Entries())
        if (IsLoot(stat) && amount.ToLong(-1) >= 0 && amount.ToLong() < stored[stat].ToLong())
            stored.Set(stat, amount.ToLong());
}

// Looting a farm or road moves the time of its last collection forward.
void TakeLaterTime(JsonValue& stored, const JsonValue& given, const char* key, int64_t now) {
    const double time = given[key].ToDouble();
    if (time > stored[key].ToDouble() && time <= static_cast<double>(now + LONGEST_BATTLE_SECONDS) &&
        ToJson(given[key]).size() < 64)
        stored.Set(key, given[key]);
}

void TakeHarvest(JsonValue& stored, const JsonValue& given, int64_t now) {
    TakeLaterTime(stored, given, "m_lastTimeHarvested", now);
    if (given["m_storedResources"].ToLong(-1) >= 0)
        stored.Set("m_storedResources", given["m_storedResources"].ToLong());
}

void TakeHelpers(JsonValue& stored, const JsonValue& given, int64_t now) {
    if (stored.Has("harvestHelper")) TakeHarvest(stored.Entry("harvestHelper"), given["harvestHelper"], now);
    for (const auto& [key, field] : ATTACKED_HELPERS) {
        const JsonValue& save = field ? given[key][field] : given[key];
        if (save.IsNull() || ToJson(save).size() > LONGEST_HELPER_SAVE) continue;
        if (!field && save.IsMap()) stored.Set(key, save);
        if (field && stored.Has(key)) stored.Entry(key).Set(field, save.ToText());
    }
}

int IndexOfController(const JsonValue& object) {
    const auto& components = object["components"].Items();
    const auto found = std::ranges::find_if(components, [](const JsonValue& component) {
        return component["componentType"].ToText() == "EntityController" && component["data"].IsMap();
    });
    return found == components.end() ? -1 : static_cast<int>(found - components.begin());
}

const JsonValue& HelpersOf(const JsonValue& object) {
    return object["components"][IndexOfController(object)]["data"];
}

}  // namespace

void TakeAttackedModel(JsonValue& stored, const JsonValue& given, int64_t now) {
    TakeLoot(stored.Entry("stats"), given["stats"]);
    TakeLaterTime(stored, given, "m_tollCollectTimes", now);
    JsonValue& counts = stored.Entry("lifetimeQuestStats");
    for (const auto& [name, count] : given["lifetimeQuestStats"].Entries()) {
        const bool hasRoom =
            counts.Has(name) || (counts.Count() < MOST_LIFETIME_STATS && name.size() <= LONGEST_STAT_NAME);
        if (hasRoom && count.ToInt() > counts[name].ToInt()) counts.Set(name, count.ToInt());
    }
}

bool TakeAttackedObject(JsonValue& stored, const JsonValue& given, int64_t now) {
    const int index = IndexOfController(stored);
    if (index < 0 || stored["entityId"] != given["entityId"]) return false;
    JsonValue::List components = stored["components"].Items();
    JsonValue& helpers = components[static_cast<size_t>(index)].Entry("data");
    const JsonValue& stats = HelpersOf(given)["statsHelper"];
    TakeLoot(helpers.Entry("statsHelper"), stats);
    if (stats["HEALTH"].IsNumber()) helpers.Entry("statsHelper").Set("HEALTH", std::max(0, stats["HEALTH"].ToInt()));
    TakeHelpers(helpers, HelpersOf(given), now);
    stored.Set("components", std::move(components));
    return true;
}

// Buildings may give boosts too, but they can be upgraded, and blessings can't.
bool IsUsedUpByDefence(const JsonValue& stored) {
    return HelpersOf(stored)["boostHelper"].Has("m_defenseUses") && !HelpersOf(stored).Has("upgradeHelper");
}

}  // namespace gameserver
