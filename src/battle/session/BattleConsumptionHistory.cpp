/*
 * Keeps the record of an attack and converts it to and from JSON. A single table pairs the saved
 * keys with the fields, and both saving and loading walk through it, so the two can't drift apart.
 * Counts are stored by tag name and turned into tags when they are read. The update methods change
 * the fields in memory; nothing reaches the save until GetSaveObject is called.
 */
#include "battle/session/BattleConsumptionHistory.h"

#include <variant>

#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "battle/army/TroopModel.h"
#include "core/log/DBG.h"

namespace game {

namespace {

using History = BattleConsumptionHistory;

// Ties a key to a pointer to the member. The variant keeps the member's type, by which std::visit
// picks the matching conversion.
struct HistoryEntry {
    const char* key;
    std::variant<int32_t History::*, bool History::*, History::Counts History::*> field;
};
// A field without a row here is neither saved nor loaded. The keys are part of the saved format,
// so changing one makes older saves lose that value.
constexpr HistoryEntry HISTORY_ENTRIES[] = {
    {"foodLooted", &History::foodLooted},
    {"goldLooted", &History::goldLooted},
    {"oilLooted", &History::oilLooted},
    {"tradeGoodsLooted", &History::tradeGoodsLooted},
    {"returningFromBattle", &History::returningFromBattle},
    {"usedBarracksUnit", &History::usedBarracksUnit},
    {"usedAirUnit", &History::usedAirUnit},
    {"storedGoldLooted", &History::storedGoldLooted},
    {"storedFoodLooted", &History::storedFoodLooted},
    {"storedOilLooted", &History::storedOilLooted},
    {"findNextMatchCost", &History::findNextMatchCost},
    {"troopsConsumed", &History::troopsConsumed},
    {"spellsConsumed", &History::spellsConsumed},
    {"mercsConsumed", &History::mercsConsumed},
    {"donatedTroopsConsumed", &History::donatedTroopsConsumed},
    {"defensiveBonus", &History::defensiveBonus},
    {"foodBonus", &History::foodBonus},
    {"goldBonus", &History::goldBonus},
    {"oilBonus", &History::oilBonus},
    {"starRating", &History::starRating},
    {"defenderAge", &History::defenderAge},
    {"generalHealthPercent", &History::generalHealthPercent},
    {"generalHealthPercents", &History::generalHealthPercents},
    {"survivors", &History::survivors},
    {"dead_air_units", &History::dead_air_units},
    {"active_air_units", &History::active_air_units},
    {"leagueBattleRewards", &History::leagueBattleRewards},
};

// Numbers and flags are texts in the record.
JsonValue ToHistoryEntry(int32_t number) {
    return std::to_string(number);
}
JsonValue ToHistoryEntry(bool flag) {
    return flag ? "True" : "False";
}
// Unlike the single numbers, the counts in a map are saved as numbers, not as texts.
JsonValue ToHistoryEntry(const History::Counts& counts) {
    JsonValue saved = JsonValue::MakeMap();
    for (const auto& [name, count] : counts) saved.Set(name, count);
    return saved;
}

// A value that can't be converted leaves the field as it was, so a fresh record keeps its default.
template <class T>
bool FromHistoryEntry(const JsonValue& saved, T& field) {
    const auto value = saved.To<T>();
    if (value) field = *value;
    return value.has_value();
}
// Readable counts are kept even if others fail. With three entries and one of them damaged, two
// are set and the result is false. The comparison needs counts to be empty at the start, since
// older entries would distort it.
bool FromHistoryEntry(const JsonValue& saved, History::Counts& counts) {
    for (const auto& [name, count] : saved.Entries())
        if (const auto value = count.To<int32_t>()) counts.Set(name, *value);
    return counts.Count() == saved.Count();
}

}  // namespace

void BattleConsumptionHistory::Add(Counts& counts, TagEnum tag, int32_t amount) {
    counts.GetOrAdd(Tag::GetStringFromTag(tag)) += amount;
}

BattleConsumptionHistory::Counts BattleConsumptionHistory::ByName(const TagCounts& counts) {
    Counts named;
    for (const auto& [tag, count] : counts) named.Set(Tag::GetStringFromTag(tag), count);
    return named;
}

TagCounts BattleConsumptionHistory::ByTag(const Counts& counts) {
    TagCounts tagged;
    for (const auto& [name, count] : counts) tagged.Set(Tag::GetTagFromString(name), count);
    return tagged;
}

// Sets the total instead of adding to it, so the caller can report the same aircraft again after
// each deployment without counting them twice.
void BattleConsumptionHistory::SetTroopsConsumed(const TroopModel& troops) {
    troopsConsumed.Set(Tag::GetStringFromTag(troops.troopType), troops.numTroops);
}

void BattleConsumptionHistory::UpdateSurvivor(TagEnum unit, int32_t delta) {
    // A loss for a unit that has no entry is ignored, as it would otherwise start a negative
    // count. With an entry of 2, a delta of -1 gives 1.
    if (delta >= 1 || survivors.ContainsKey(Tag::GetStringFromTag(unit))) Add(survivors, unit, delta);
}

void BattleConsumptionHistory::ClearSurvivorsByType(TagEnum unit) {
    survivors.Remove(Tag::GetStringFromTag(unit));
}

void BattleConsumptionHistory::UpdateGeneralHealthPercents(TagEnum general, int32_t percent) {
    generalHealthPercents.Set(Tag::GetStringFromTag(general), percent);
}

int32_t BattleConsumptionHistory::GetGeneralHealthPercent(TagEnum general) const {
    const int32_t* percent = generalHealthPercents.Find(Tag::GetStringFromTag(general));
    return percent ? *percent : 100;
}

JsonValue BattleConsumptionHistory::GetSaveObject() const {
    JsonValue save = JsonValue::MakeMap();
    // The lambda is compiled once for each member type of the variant, so a new type in the table
    // needs its own ToHistoryEntry and a fitting FromHistoryEntry.
    for (const HistoryEntry& entry : HISTORY_ENTRIES)
        std::visit([&](auto field) { save.Set(entry.key, ToHistoryEntry(this->*field)); }, entry.field);
    return save;
}

// A missing key is no error: its field keeps the value it had, which lets saves without newer keys
// load. A damaged entry is logged and the loop goes on, so the result is false just when the save
// as a whole is no map.
bool BattleConsumptionHistory::LoadObject(const JsonValue& save) {
    for (const HistoryEntry& entry : HISTORY_ENTRIES) {
        const JsonValue* saved = save.Find(entry.key);
        if (saved && !std::visit([&](auto field) { return FromHistoryEntry(*saved, this->*field); }, entry.field))
            DBG::Log("The last battle's \"{0}\" can't be read and is left out", DBG::WARN, DBG::Main, entry.key);
    }
    return save.IsMap();
}

}  // namespace game
