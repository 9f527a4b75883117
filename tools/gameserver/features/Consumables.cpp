/*
 * Turns speed-up items and upgrade manuals into changes of a player's saved JSON. UseConsumables
 * picks the kind of use; the helpers then find the target, add up what the items are worth, take
 * them and only after that write the new start or level. A speed-up doesn't store a remaining time
 * but moves the job's start into the past. Changes to saved objects and stats also leave a record
 * under ITEM_EFFECTS, with which KeepItemEffects corrects a save that still holds the replaced
 * value. ShortenJob, SpendSpeedUps and AnswerNewJob offer parts of the same path to callers
 * outside.
 */
#include "features/Consumables.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <pugixml.hpp>
#include <set>
#include <vector>

#include "config/tags/TagEnum.h"
#include "features/Batch.h"
#include "features/FreeVideos.h"
#include "features/GlobalSettings.h"
#include "features/Stock.h"
#include "features/alliances/Laws.h"
#include "features/events/Events.h"
#include "features/progression/Museum.h"
#include "features/progression/University.h"
#include "features/progression/Wonders.h"

namespace gameserver {
namespace {

// Fields of a job's entry. Their times are in seconds and are written as text.
constexpr std::string_view START_TIME = "m_startTime", OLD_START_TIME = "m_oldStartTime", SPED_UP_AT = "m_spedUpAt";
constexpr std::string_view LEVEL = "level", ITEM_EFFECTS = "itemEffects";
constexpr const char* MODEL = "model";  // among the keys of ITEM_EFFECTS; the others are objects
// Limits what one entry of a request can be worth: 25000 of an item count as 10000.
constexpr int32_t MOST_ITEMS_USED = 10000;

// A saved object is {"entityId", "components": [{"componentType", "data"}]}.
JsonValue* FindObjectData(JsonValue& save) {
    // The result points into `save`, so it is valid only while that save is neither moved nor
    // replaced. The first EntityController decides.
    if (JsonValue* components = save.Find("components"); components && components->IsList()) {
        for (JsonValue& component : *components->AsList())
            if (component["componentType"].ToText() == "EntityController") return component.Find("data");
    }
    return nullptr;
}

// Where a library or an armory keeps what it researches in one of its slots, and since when.
struct ResearchSlot {
    // The item, its start and its time scale lie side by side in the helper. The two slots of a
    // building differ in these three names only.
    std::string_view building, helper, item, start, timeScale;
};
constexpr ResearchSlot RESEARCH_SLOTS[] = {
    {"library", "libraryHelper", "m_techBeingResearched", "m_researchStartTime", "m_timeScale"},
    {"library", "libraryHelper", "m_techBeingResearchedSecondSlot", "m_researchStartTimeSecondSlot",
     "m_secondTimeScale"},
    {"armory", "armoryHelper", "m_itemBeingResearched", "m_researchStartTime", "m_timeScale"},
    {"armory", "armoryHelper", "m_itemBeingResearchedSecondSlot", "m_researchStartTimeSecondSlot", "m_secondTimeScale"},
};

// Where a helper keeps the start of its job, and in which state the job runs: most keep the start even after the job.
struct JobPlace {
    std::string_view helper, part, state;  // the part of the helper's entry, if not the entry itself
};
// A wonder has two rows because either state means a running job. A road's job lies one level
// deeper, in the upgradeHelper within its roadManagementHelper.
constexpr JobPlace JOB_PLACES[] = {
    {"upgradeHelper", "", "state_upgrading"},  {"roadManagementHelper", "upgradeHelper", "state_upgrading"},
    {"expansionHelper", "", "state_clearing"}, {"wonderHelper", "", "state_working"},
    {"wonderHelper", "", "state_replacing"},
};

// The entry with the running job's start.
JsonValue* FindJob(JsonValue* data) {
    // Accepts null, so that callers can pass on what FindObjectData returns without a check.
    if (!data || !data->IsMap()) return nullptr;
    for (const JobPlace& place : JOB_PLACES) {
        JsonValue* entry = data->Find(place.helper);
        if (entry && !place.part.empty()) entry = entry->Find(place.part);
        // Both tests are needed: the state tells that the job runs, and the start must be a time
        // that can be moved back. The entry is a part of `data`, so setting a field in it changes
        // the save.
        if (entry && (*entry)["nextState"].ToText() == place.state && (*entry)[START_TIME].ToDouble() > 0) return entry;
    }
    return nullptr;
}

// What the XML says of one item id: its category, such as "speed_up" or "upgrade_manual", the
// worth of each level, and the tags of the targets it is for or not for.
struct ItemKind {
    std::string category;
    // The levels are texts and sort as such: "10" comes before "2".
    std::map<std::string, int64_t> amounts;  // by level
    std::set<std::string> includes, excludes;

    // The names are the kind of job and the kind of object.
    bool Suits(const std::vector<std::string>& names) const {
        const auto namesOneOf = [&names](const std::set<std::string>& tags) {
            return std::ranges::any_of(names, [&tags](const std::string& name) { return tags.contains(name); });
        };
        // An excluded name outweighs an included one, and empty `includes` admit whatever isn't
        // excluded.
        return !namesOneOf(excludes) && (includes.empty() || namesOneOf(includes));
    }
};

std::set<std::string> ReadTags(pugi::xml_node list) {
    std::set<std::string> tags;
    for (const pugi::xml_node tag : list.children("tag")) tags.insert(tag.attribute("value").value());
    return tags;
}

// An id that occurs twice becomes one kind: the levels of both are merged, while category and tags
// are those of the later one.
std::map<std::string, ItemKind> ReadItemKinds() {
    std::map<std::string, ItemKind> kinds;
    pugi::xml_document document;
    const std::string_view xml = ConsumablesXml();
    document.load_buffer(xml.data(), xml.size());
    for (const pugi::xml_node item : document.child("consumables").children("consumable")) {
        ItemKind& kind = kinds[item.attribute("id").value()];
        kind.category = item.attribute("category").value();
        kind.includes = ReadTags(item.child("includes"));
        kind.excludes = ReadTags(item.child("excludes"));
        for (const pugi::xml_node level : item.children("config"))
            kind.amounts[level.attribute("level").value()] = level.attribute("amount").as_llong();
    }
    return kinds;
}

// Parses the XML at the first call and keeps the result until the program ends, so iterators into
// the map stay valid between calls.
const std::map<std::string, ItemKind>& ItemKinds() {
    static const std::map<std::string, ItemKind> s_kinds = ReadItemKinds();
    return s_kinds;
}

// Returns the total worth of the used items; 0 when one isn't of that category or doesn't suit the target.
// "archive_speedup_building!3" is a kind and its level.
int64_t WorthOf(const JsonValue& use, const JsonValue& save, std::string_view category) {
    const std::map<std::string, ItemKind>& kinds = ItemKinds();
    int64_t worth = 0;
    // Tags may name the entity or the kind of target. Callers that pass a null save have the items
    // judged by the kind of target alone.
    std::vector<std::string> names = {save["entityId"].ToText(), use["targetType"].ToText()};
    if (names.back() == "wonder") names.emplace_back("building");  // a wonder is a building, too
    for (const auto& [item, count] : use["consumables"].Entries()) {
        // Without a mark, substr takes the whole text as the kind, and the level is "1".
        const size_t mark = item.find('!');
        const auto kind = kinds.find(item.substr(0, mark));
        // One unfit item makes the whole request worth 0, which callers take as a refusal before
        // any item is taken.
        if (kind == kinds.end() || kind->second.category != category || !kind->second.Suits(names)) return 0;
        const auto amount = kind->second.amounts.find(mark == item.npos ? "1" : item.substr(mark + 1));
        if (amount == kind->second.amounts.end()) return 0;
        // Two items of a level with the amount 300 add 600; a negative count adds nothing.
        worth += amount->second * std::clamp(count.ToInt(), 0, MOST_ITEMS_USED);
    }
    return worth;
}

// The key is the target as "type!id", for instance "building!12"; the value is its new time or
// level.
Reply Answer(const JsonValue& target, JsonValue value) {
    const std::string key = target["targetType"].ToText() + '!' + target["targetId"].ToText();
    return {.data = JsonValue::MakeMap({{"archiveMessages", JsonValue::MakeMap({{key, std::move(value)}})}})};
}

// A parsed copy of an object's row. Changes to it reach the database only through StoreObject.
struct SavedObject {
    int64_t id;
    JsonValue save;
};

// The save is null if the player has no object with that id. Callers notice when they find no data
// or job in it.
SavedObject LoadObject(Call& call, const JsonValue& target) {
    const int64_t id = target["targetId"].ToLong(-1);
    auto rows = call.database.Query("SELECT data FROM objects WHERE player = ? AND id = ?", call.player, id);
    return {id, rows.Next() ? FromJson(rows.Text(0)) : JsonValue()};
}

void StoreObject(Call& call, const SavedObject& object) {
    call.database.Run("UPDATE objects SET data = ? WHERE player = ? AND id = ?", ToJson(object.save), call.player,
                      object.id);
}

// The call's clock counts milliseconds, the starts in a save count seconds.
int64_t ToSeconds(int64_t milliseconds) {
    return milliseconds / 1000;
}

// Remembers which value of a save the items replaced, for KeepItemEffects. Earlier values lead to the newest one.
void RememberChange(Call& call, const std::string& key, std::string_view field, int64_t before, int64_t now) {
    // Keeps the record from growing without end: after 20 values in a row, the list begins anew
    // with the latest one alone.
    constexpr int32_t MOST_REMEMBERED = 20;
    JsonValue record = ReadRecord(call.database, call.player, ITEM_EFFECTS, key);
    if (!record.IsMap()) record = JsonValue::MakeMap();
    const JsonValue& last = record[field];
    // The list goes on only if this change begins at the value that the last one left. Speed-ups
    // from 1000 to 700 and then to 400 leave before = [1000, 700] and now = 400, so a save with
    // either old start is recognised. If the value has changed in between, as with a new job, the
    // earlier ones no longer apply and are dropped.
    const bool goesOn = last["now"].ToLong(-1) == before && last["before"].Count() < MOST_REMEMBERED;
    JsonValue replaced = goesOn ? last["before"] : JsonValue::MakeList();
    replaced.Append(before);
    record.Set(field, JsonValue::MakeMap({{"before", std::move(replaced)}, {"now", now}, {"at", ToSeconds(call.now)}}));
    SetRecord(call.database, call.player, ITEM_EFFECTS, key, record);
}

// A missing value reads as -1, so it isn't mistaken for a remembered 0.
bool WasReplaced(const JsonValue& change, const JsonValue& value) {
    return std::ranges::any_of(change["before"].Items(),
                               [&value](const JsonValue& old) { return old.ToLong() == value.ToLong(-1); });
}

// Takes the items out of the inventory, all or none. The item of a video is in no inventory: a player may use a few of
// them in each period.
bool TakeSpeedUps(Call& call, const JsonValue& use) {
    const std::string videoItem = GlobalSettings::Text("VideoRewardSpeedUpItem");
    JsonValue owned = JsonValue::MakeMap();
    int64_t videos = 0;
    for (const auto& [item, count] : use["consumables"].Entries()) {
        if (item == videoItem)
            videos = count.ToLong();
        else
            owned.Set(item, count);
    }
    if (videos <= 0) return TakeItems(call, use["consumables"]);

    const FreeVideos limit{"speedUpVideos", "speedUpVideoPeriodEnd",
                           GlobalSettings::Number("VideoRewardSpeedUpWatchAmount"),
                           GlobalSettings::Number("VideoRewardSpeedUpRefreshTime")};
    // The limit is asked before the items are taken and charged only afterwards. So too few videos
    // cost no items, and missing items cost no video. If the request holds nothing but videos, the
    // inventory isn't touched.
    if (!limit.AreLeft(call, videos, use["periodEnd"]) || (owned.Count() > 0 && !TakeItems(call, owned))) return false;
    limit.Use(call, videos, use["periodEnd"]);
    return true;
}

// The player's building that researches this, and in which slot.
std::optional<std::pair<SavedObject, const ResearchSlot*>> FindResearch(Call& call, const std::string& building,
                                                                        const std::string& item) {
    // An empty name could match a slot in which nothing is being researched.
    if (item.empty()) return std::nullopt;
    // json_extract raises an error on malformed JSON, hence the test with json_valid.
    auto rows = call.database.Query(
        "SELECT id, data FROM objects WHERE player = ? AND json_valid(data) AND json_extract(data, '$.entityId') = ?",
        call.player, building);
    // The first match ends the search. `data` points into `object` and must not be used once that
    // is moved into the result; the slot belongs to a constant table, so its address stays valid.
    while (rows.Next()) {
        SavedObject object{rows.Number(0), FromJson(rows.Text(1))};
        const JsonValue* data = FindObjectData(object.save);
        for (const ResearchSlot& slot : RESEARCH_SLOTS)
            if (data && slot.building == building && (*data)[slot.helper][slot.item].ToText() == item)
                return std::pair(std::move(object), &slot);
    }
    return std::nullopt;
}

// Time may count faster in a slot, and the seconds are those that the player sees.
int64_t ShortenSlot(Call& call, SavedObject& object, const ResearchSlot& slot, int64_t seconds) {
    // The object must come from FindResearch: its data is used here without a check for null.
    JsonValue& helper = FindObjectData(object.save)->Entry(slot.helper);
    const double scale = std::max(helper[slot.timeScale].ToDouble(1), 1.0);
    const int64_t before = helper[slot.start].ToLong();
    // At a scale of 2, 600 seconds move the start by 300, from 5000 to 4700. Scales below 1 count
    // as 1, which also rules out a division by zero, and the start stops at 0.
    const int64_t start = std::max<int64_t>(0, before - std::llround(static_cast<double>(seconds) / scale));
    RememberChange(call, std::to_string(object.id), slot.start, before, start);
    helper.Set(slot.start, std::to_string(start));
    StoreObject(call, object);
    return start;
}

// Here the target is what is being researched.
Reply SpeedUpSlot(Call& call, const JsonValue& use) {
    auto research = FindResearch(call, use["targetType"].ToText(), use["targetId"].ToText());
    // The research and the worth are settled before the items are taken, because nothing here
    // gives items back.
    const int64_t seconds = research ? WorthOf(use, research->first.save, "speed_up") : 0;
    if (seconds <= 0) return Reply::Decline("nothing to speed up");
    if (!TakeSpeedUps(call, use)) return Reply::Decline("not in the inventory");
    return Answer(use, ShortenSlot(call, research->first, *research->second, seconds));
}

// The object has a job. It didn't end before `time`, whatever its start says then.
int64_t ShortenJobOf(Call& call, SavedObject& object, int64_t seconds, int64_t time) {
    // Callers must have found a job in this object before: the result is used without a check.
    JsonValue& job = *FindJob(FindObjectData(object.save));
    const int64_t before = job[START_TIME].ToLong(), start = std::max<int64_t>(0, before - seconds);
    RememberChange(call, std::to_string(object.id), START_TIME, before, start);
    job.Set(START_TIME, std::to_string(start));
    // The later time wins, so help that came earlier but is handled later doesn't move the mark
    // back.
    job.Set(SPED_UP_AT, std::to_string(std::max(ToSeconds(time), job[SPED_UP_AT].ToLong(0))));
    StoreObject(call, object);
    return start;
}

// Other kinds of target get a null save, in which no job is found.
SavedObject LoadObjectWithJob(Call& call, const std::string& targetType, const std::string& targetId) {
    if (targetType != "building" && targetType != "wonder") return {-1, {}};
    return LoadObject(call, JsonValue::MakeMap({{"targetId", targetId}}));
}

Reply SpeedUp(Call& call, const JsonValue& use) {
    // For these buildings targetId names the research and not an object, so they must branch off
    // before LoadObject reads it as a number.
    if (std::ranges::count(RESEARCH_SLOTS, use["targetType"].ToText(), &ResearchSlot::building) > 0)
        return SpeedUpSlot(call, use);
    // An artifact is answered with its end, the other targets with their new start.
    if (use["targetType"].ToText() == "artifact") {
        const std::optional<int64_t> end = SpeedUpArtifact(call, use);
        return end ? Answer(use, *end) : Reply::Decline("nothing to speed up");
    }
    SavedObject object = LoadObject(call, use);
    const int64_t seconds = WorthOf(use, object.save, "speed_up");
    if (!FindJob(FindObjectData(object.save)) || seconds <= 0) return Reply::Decline("nothing to speed up");
    if (!TakeSpeedUps(call, use)) return Reply::Decline("not in the inventory");
    return Answer(use, ShortenJobOf(call, object, seconds, call.now));
}

void ReportSpeedUps(Call& call, const JsonValue& use) {
    int64_t seconds = 0;
    for (const auto& [item, count] : use["consumables"].Entries()) {
        const size_t mark = item.find('!');
        const int64_t level = mark == item.npos ? 1 : JsonValue(item.substr(mark + 1)).ToInt(1);
        seconds += WorthOfItem(item.substr(0, mark), level) * std::clamp(count.ToInt(), 0, MOST_ITEMS_USED);
    }
    // The event counts whole minutes, so 150 seconds report 2, while the help gets the seconds
    // undivided. Both use the full worth of the items, even if the job had less time left.
    ReportEventProgress(call, game::TagEnum::event_speed_up_time, static_cast<int32_t>(seconds / 60));
    EndHelpSooner(call, use["targetType"].ToText(), use["targetId"].ToText(), seconds);
}

// How far a unit is researched is in two stats of its player: "archer_unlocked", and "archer_level" from level 2 on.
Reply RaiseUnit(Call& call, const JsonValue& use) {
    const std::string unit = use["targetType"].ToText(), stat = use["targetId"].ToText();
    // For the unit "archer" only "archer_level" and "archer_unlocked" pass, so a request can't
    // change a stat that doesn't belong to its unit.
    const bool isLevel = stat == unit + "_level";
    if (!isLevel && stat != unit + "_unlocked") return Reply::Decline("no such target");
    auto rows = call.database.Query("SELECT data FROM blobs WHERE player = ? AND type = 'model'", call.player);
    JsonValue model = rows.Next() ? FromJson(rows.Text(0)) : JsonValue();
    JsonValue* stats = model.Find("stats");
    if (!stats || !stats->IsMap()) return Reply::Decline("no such target");
    // The size of the worth is of no matter here: it only shows that the items are manuals and
    // suit the unit.
    if (WorthOf(use, {}, "upgrade_manual") == 0) return Reply::Decline("no manuals");
    if (!TakeItems(call, use["consumables"])) return Reply::Decline("not in the inventory");
    // A missing level stat means level 1, so the first manual gives max(0, 1) + 1 = 2, and a 4
    // becomes 5. Unlocking sets 1.
    const int64_t before = (*stats)[stat].ToLong(), now = isLevel ? std::max<int64_t>(before, 1) + 1 : 1;
    stats->Set(stat, now);
    call.database.Run("UPDATE blobs SET data = ? WHERE player = ? AND type = 'model'", ToJson(model), call.player);
    RememberChange(call, MODEL, stat, before, now);
    return Answer(use, now);
}

// Manuals raise a target by one level: an object, or a unit. It is stored with the loss of the items, so that it
// survives if the client never gets the reply.
Reply UseManuals(Call& call, const JsonValue& use) {
    SavedObject object = LoadObject(call, use);
    JsonValue* data = FindObjectData(object.save);
    JsonValue* stats = data ? data->Find("statsHelper") : nullptr;
    // A unit has no saved object with a statsHelper, so its request ends up in RaiseUnit, which
    // checks the target by itself.
    if (!stats || !stats->IsMap()) return RaiseUnit(call, use);
    if (WorthOf(use, object.save, "upgrade_manual") == 0) return Reply::Decline("no manuals");
    if (!TakeItems(call, use["consumables"])) return Reply::Decline("not in the inventory");
    const int64_t level = (*stats)[LEVEL].ToLong();
    stats->Set(LEVEL, level + 1);
    StoreObject(call, object);
    // Without this record, a save written before the reply arrived would bring back the old level.
    RememberChange(call, std::to_string(object.id), LEVEL, level, level + 1);
    return Answer(use, level + 1);
}

}  // namespace

JsonValue AnswerNewJob(Call& call, const Action& action, JsonValue save) {
    SavedObject object{action.Id(), std::move(save)};
    JsonValue* job = FindJob(FindObjectData(object.save));
    if (!job) return {};
    const int64_t seconds = action.data["savedSeconds"].ToLong();
    if (seconds > 0 && HasFinishedWonder(call, call.player, "wonder_burj_al_arab")) {
        // The original start has to be copied before ShortenJobOf overwrites it.
        job->Set(OLD_START_TIME, (*job)[START_TIME]);
        // 600 saved seconds at a scale of 1.5 move the start back by 400.
        const double scale = std::max((*job)["m_timeScale"].ToDouble(1), 1.0);  // how much faster its time runs
        ShortenJobOf(call, object, std::llround(static_cast<double>(seconds) / scale), call.now);
    }
    // ShortenJobOf changed the entry that `job` points to, so this reads the new start. Without
    // the wonder the start is returned as it came, and the old one is "-1" unless the save holds
    // one.
    JsonValue times = JsonValue::MakeMap(
        {{START_TIME, (*job)[START_TIME].ToText()}, {OLD_START_TIME, (*job)[OLD_START_TIME].ToText("-1")}});
    return JsonValue::MakeMap({{"burjMessages", JsonValue::MakeMap({{"building!" + action.key, std::move(times)}})}});
}

// The given kind replaces the one in the request, and the items are judged by it alone. Items that
// don't suit it are not taken, since their worth is tested first.
int64_t SpendSpeedUps(Call& call, JsonValue use, const std::string& targetType) {
    use.Set("targetType", targetType);
    const int64_t seconds = WorthOf(use, {}, "speed_up");
    return seconds > 0 && TakeSpeedUps(call, use) ? seconds : 0;
}

int64_t WorthOfItem(const std::string& kind, int64_t level) {
    const auto found = ItemKinds().find(kind);
    if (found == ItemKinds().end()) return 0;
    const std::map<std::string, int64_t>& amounts = found->second.amounts;
    const auto amount = amounts.find(std::to_string(level));
    // A level that isn't listed gets the first amount in the order of texts, and a kind without
    // amounts is worth 0.
    return amount != amounts.end() ? amount->second : amounts.empty() ? 0 : amounts.begin()->second;
}

bool IsJobRunning(Call& call, const std::string& targetType, const std::string& targetId) {
    // The id of a university's research is a number, that of a library's a name to search for.
    if (targetType == "university") return IsResearching(call, JsonValue(targetId).ToInt());
    if (targetType == "library") return FindResearch(call, targetType, targetId).has_value();
    SavedObject object = LoadObjectWithJob(call, targetType, targetId);
    return FindJob(FindObjectData(object.save)) != nullptr;
}

std::optional<int64_t> ShortenJob(Call& call, const std::string& targetType, const std::string& targetId,
                                  int64_t seconds, int64_t time) {
    // If this test fails for a university, the call runs on to LoadObjectWithJob, which has no
    // object for that kind, so the result is nothing.
    if (seconds > 0 && targetType == "university" && IsJobRunning(call, targetType, targetId))
        return ShortenResearch(call, JsonValue(targetId).ToInt(), seconds);
    if (targetType == "library") {
        auto research = FindResearch(call, targetType, targetId);
        if (!research || seconds <= 0) return std::nullopt;
        return ShortenSlot(call, research->first, *research->second, seconds);
    }
    SavedObject object = LoadObjectWithJob(call, targetType, targetId);
    if (!FindJob(FindObjectData(object.save)) || seconds <= 0) return std::nullopt;
    // `time` matters only here: it becomes the mark of when the job was last sped up.
    return ShortenJobOf(call, object, seconds, time);
}

bool KeepItemEffects(Call& call, int64_t object, JsonValue& save) {
    // Changes `save` in place and leaves it to the caller to store it.
    const JsonValue record = ReadRecord(call.database, call.player, ITEM_EFFECTS, std::to_string(object));
    JsonValue* data = record.IsMap() ? FindObjectData(save) : nullptr;
    if (!data) return false;
    bool hasChanged = false;
    // With before = [1000, 700] and now = 400, a save with 700 gets 400. One that has 400 already,
    // or 5000 from a new job, stays as it is.
    if (JsonValue* job = FindJob(data); job && WasReplaced(record[START_TIME], (*job)[START_TIME])) {
        job->Set(START_TIME, record[START_TIME]["now"].ToText());
        // The mark is the time when the items were used, not the time of this save.
        job->Set(SPED_UP_AT, std::to_string(record[START_TIME]["at"].ToLong(ToSeconds(call.now))));
        hasChanged = true;
    }
    // Each slot is compared on its own, so a change in one leaves the other's start alone.
    for (const ResearchSlot& slot : RESEARCH_SLOTS) {
        JsonValue* helper = data->Find(slot.helper);
        if (!helper || !WasReplaced(record[slot.start], (*helper)[slot.start])) continue;
        helper->Set(slot.start, record[slot.start]["now"].ToText());
        hasChanged = true;
    }
    if (JsonValue* stats = data->Find("statsHelper"); stats && WasReplaced(record[LEVEL], (*stats)[LEVEL])) {
        stats->Set(LEVEL, record[LEVEL]["now"]);
        hasChanged = true;
    }
    return hasChanged;
}

bool KeepItemEffects(Call& call, JsonValue& model) {
    const JsonValue record = ReadRecord(call.database, call.player, ITEM_EFFECTS, MODEL);
    JsonValue* stats = record.IsMap() ? model.Find("stats") : nullptr;
    bool hasChanged = false;
    for (const auto& [stat, change] : record.Entries()) {
        // A stat that the save lacks counts as 0 here and not as -1, because RaiseUnit remembers 0
        // for a unit that wasn't unlocked yet. So such a save gets the unlocking, too.
        if (!stats || !stats->IsMap() || !WasReplaced(change, (*stats)[stat].ToLong())) continue;
        stats->Set(stat, change["now"]);
        hasChanged = true;
    }
    return hasChanged;
}

void ForgetItemEffects(Call& call, std::optional<int64_t> object) {
    // An id holds no wildcard, so LIKE matches that key alone. "%" matches all keys, the one of
    // the model included.
    call.database.Run("DELETE FROM records WHERE player = ? AND kind = ? AND key LIKE ?", call.player, ITEM_EFFECTS,
                      object ? std::to_string(*object) : std::string("%"));
}

Reply UseConsumables(Call& call, const Action& action) {
    const std::string use = action.data["action"].ToText();
    if (use == "speed_up") {
        const bool isResearch = action.data["targetType"].ToText() == "university";
        Reply reply = isResearch ? SpeedUpResearch(call, action.data) : SpeedUp(call, action.data);
        // Only a granted use counts for the event and for the help.
        if (reply.status == Status::OK) ReportSpeedUps(call, action.data);
        return reply;
    }
    if (use == "manual") return UseManuals(call, action.data);
    return Reply::Decline("unknown use");
}

}  // namespace gameserver
