#include "features/Consumables.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <pugixml.hpp>

#include "features/Batch.h"
#include "features/Stock.h"

namespace gameserver {
namespace {

constexpr std::string_view START_TIME = "m_startTime", OLD_START_TIME = "m_oldStartTime";
constexpr int32_t MOST_ITEMS_USED = 10000;

// A saved object is {"entityId", "components": [{"componentType", "data"}]}.
JsonValue* FindObjectData(JsonValue& save) {
    if (JsonValue* components = save.Find("components"); components && components->IsList()) {
        for (JsonValue& component : *components->AsList())
            if (component["componentType"].ToText() == "EntityController") return component.Find("data");
    }
    return nullptr;
}

// The entry with the running job's start: that of an upgrade, of a clearing, or of whatever else keeps one.
JsonValue* FindJob(JsonValue* data) {
    if (!data || !data->IsMap()) return nullptr;
    for (auto& [helper, entry] : *data->AsMap())
        if (entry.IsMap() && entry[START_TIME].ToDouble() > 0) return &entry;
    return nullptr;
}

struct ItemKind {
    std::string category;
    std::map<std::string, int64_t> amounts;  // by level
};

std::map<std::string, ItemKind> ReadItemKinds() {
    std::map<std::string, ItemKind> kinds;
    pugi::xml_document document;
    const std::string_view xml = ConsumablesXml();
    document.load_buffer(xml.data(), xml.size());
    for (const pugi::xml_node item : document.child("consumables").children("consumable")) {
        ItemKind& kind = kinds[item.attribute("id").value()];
        kind.category = item.attribute("category").value();
        for (const pugi::xml_node level : item.children("config"))
            kind.amounts[level.attribute("level").value()] = level.attribute("amount").as_llong();
    }
    return kinds;
}

// What the items are worth together; 0 when one isn't of that category. "archive_speedup_building!3" is a kind and its
// level.
int64_t WorthOf(const JsonValue& items, std::string_view category) {
    static const std::map<std::string, ItemKind> s_kinds = ReadItemKinds();
    int64_t worth = 0;
    for (const auto& [item, count] : items.Entries()) {
        const size_t mark = item.find('!');
        const auto kind = s_kinds.find(item.substr(0, mark));
        if (kind == s_kinds.end() || kind->second.category != category) return 0;
        const auto amount = kind->second.amounts.find(mark == item.npos ? "1" : item.substr(mark + 1));
        if (amount == kind->second.amounts.end()) return 0;
        worth += amount->second * std::clamp(count.ToInt(), 0, MOST_ITEMS_USED);
    }
    return worth;
}

Reply Answer(const JsonValue& target, JsonValue value) {
    const std::string key = target["targetType"].ToText() + '!' + target["targetId"].ToText();
    return {.data = JsonValue::MakeMap({{"archiveMessages", JsonValue::MakeMap({{key, std::move(value)}})}})};
}

struct SavedObject {
    int64_t id;
    JsonValue save;
};

SavedObject LoadObject(Call& call, const JsonValue& target) {
    const int64_t id = target["targetId"].ToLong(-1);
    auto rows = call.database.Query("SELECT data FROM objects WHERE player = ? AND id = ?", call.player, id);
    return {id, rows.Next() ? FromJson(rows.Text(0)) : JsonValue()};
}

void StoreObject(Call& call, const SavedObject& object) {
    call.database.Run("UPDATE objects SET data = ? WHERE player = ? AND id = ?", ToJson(object.save), call.player,
                      object.id);
}

Reply SpeedUp(Call& call, const JsonValue& use) {
    SavedObject object = LoadObject(call, use);
    JsonValue* job = FindJob(FindObjectData(object.save));
    const int64_t seconds = WorthOf(use["consumables"], "speed_up");
    if (!job || seconds <= 0) return Reply::Decline("nothing to speed up");
    if (!TakeItems(call, use["consumables"])) return Reply::Decline("not in the inventory");
    const int64_t start = std::max<int64_t>(0, (*job)[START_TIME].ToLong() - seconds);
    job->Set(START_TIME, std::to_string(start));
    StoreObject(call, object);
    return Answer(use, start);
}

// Manuals raise a target by one level: an object's own, or a research level of the player's.
Reply UseManuals(Call& call, const JsonValue& use) {
    SavedObject object = LoadObject(call, use);
    int64_t level = 0;
    if (const JsonValue* data = FindObjectData(object.save)) {
        level = (*data)["statsHelper"]["level"].ToLong();
    } else {
        auto rows = call.database.Query("SELECT data FROM blobs WHERE player = ? AND type = 'model'", call.player);
        if (!rows.Next()) return Reply::Decline("no such target");
        level = FromJson(rows.Text(0))["stats"][use["targetId"].ToText()].ToLong();
    }
    if (WorthOf(use["consumables"], "upgrade_manual") == 0) return Reply::Decline("no manuals");
    if (!TakeItems(call, use["consumables"])) return Reply::Decline("not in the inventory");
    // The client raises the level itself, one step at a time, and saves it.
    return Answer(use, level + 1);
}

}  // namespace

JsonValue DescribeJob(const std::string& objectId, const JsonValue& save) {
    JsonValue copy = save;
    const JsonValue* job = FindJob(FindObjectData(copy));
    if (!job) return {};
    JsonValue times = JsonValue::MakeMap(
        {{START_TIME, (*job)[START_TIME].ToText()}, {OLD_START_TIME, (*job)[OLD_START_TIME].ToText("-1")}});
    return JsonValue::MakeMap({{"burjMessages", JsonValue::MakeMap({{"building!" + objectId, std::move(times)}})}});
}

Reply UseConsumables(Call& call, const Action& action) {
    const std::string use = action.data["action"].ToText();
    if (use == "speed_up") return SpeedUp(call, action.data);
    if (use == "manual") return UseManuals(call, action.data);
    return Reply::Decline("unknown use");
}

}  // namespace gameserver
