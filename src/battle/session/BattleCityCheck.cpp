#include "battle/session/BattleState.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "world/entity/EntityConfig.h"

// Another player's device wrote the city that is about to be built. Entities check their own places and data when they
// load; this checks what would be too late by then.
namespace game {
namespace {

constexpr int MOST_CITY_RECORDS = 10'000, HIGHEST_RECORD_LEVEL = 1000;

bool HasSoundLevel(const JsonValue& record) {
    for (const JsonValue& component : record["components"].Items()) {
        const JsonValue& level = component["data"]["statsHelper"]["level"];
        if (!level.IsNull() && (level.ToInt(-1) < 0 || level.ToInt() > HIGHEST_RECORD_LEVEL)) return false;
    }
    return true;
}

}  // namespace

const char* BattleSession::FindFaultInCity(const JsonValue& records) {
    if (!records.IsList() || records.Count() > MOST_CITY_RECORDS) return "the city is no list of a possible size";
    bool hasBuilding = false;
    for (const JsonValue& record : records.Items()) {
        // A record of an unknown kind is left out when the city is built, as it is at its owner's home.
        const EntityConfig* kind = EntityConfig::Get(Tag::GetTagFromString(record["entityId"].ToText(), true));
        if (!kind) continue;
        if (!HasSoundLevel(record)) return "an object of the city has an impossible level";
        if (kind->HasTag(TagEnum::player_troop)) return "the city holds attacking troops";
        hasBuilding |= kind->HasTag(TagEnum::building);
    }
    return hasBuilding ? nullptr : "the city has no building";
}

}  // namespace game
