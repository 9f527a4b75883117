/*
 * Keeps the record of one battle as a JSON map that the caller holds and passes in; nothing is
 * stored between calls. Begin takes the opening fields and zeroes the course of the battle, then
 * AddEvent sums up events as they come. TakeResult puts the reported totals over those sums,
 * whereas a battle without a result keeps what its events gave. IsPossible has to see the raw
 * result, since TakeResult turns negative totals into 0. Limit cuts the record down to what the
 * battle rules and the size bound allow.
 */
#include "features/attacks/AttackRecord.h"

#include <algorithm>

#include "engine/ControlCharacters.h"
#include "features/attacks/BattleRules.h"
#include "server/AttackEvent.h"

namespace gameserver {
namespace {

using game::AttackEvent;

constexpr size_t LONGEST_RECORD_TEXT = 128, LONGEST_TROOP_SAVE = 512;
constexpr int LONGEST_RECORD_LIST = 1000, MOST_STARS = 5;
// 98304 bytes, so a hundred records stay below 10 MB.
constexpr size_t LONGEST_RECORD = 96u << 10;  // a hundred reach the defender at once

constexpr const char* RECORD_NUMBERS[] = {
    "uniqueId",      "replayId",      "replayDataVersion",     "battleRules",          "configSwitchStatesBitVector",
    "attackerLevel", "attackeeLevel", "attackerAllianceCrest", "attackeeAllianceCrest"};
constexpr const char* RECORD_TEXTS[] = {"attackerAllianceName", "attackeeAllianceName", "gameDataVersion"};
// Reset, summed, checked and overwritten together through this list. A new key is thereby kept
// from going negative, but an upper bound needs its own line in Limit.
constexpr const char* RECORD_TOTALS[] = {"goldStolen",      "foodStolen",    "oilStolen", "damage",
                                         "troopsDestroyed", "defenseReward", "stars",     "boost_storage_refund"};

// Counts bytes, not characters. A text of 128 bytes is kept, one of 129 becomes empty instead of
// being cut.
std::string ShortText(const JsonValue& value) {
    const std::string text = value.ToText();
    return text.size() <= LONGEST_RECORD_TEXT ? engine::ReplaceControlCharacters(text, ' ') : "";
}

// A full list keeps its first entries and silently drops later ones.
void AppendTo(JsonValue& list, JsonValue item) {
    if (list.Count() < LONGEST_RECORD_LIST) list.Append(std::move(item));
}

JsonValue ListOfNames(const JsonValue& given) {
    JsonValue names = JsonValue::MakeList();
    for (const JsonValue& name : given.Items()) AppendTo(names, ShortText(name));
    return names;
}

// A full map still updates the keys it has and only refuses new ones. The sum is clamped, so
// INT32_MAX plus 1 stays INT32_MAX, and a negative amount can't bring it below 0.
void AddTo(JsonValue& map, const std::string& key, int32_t amount) {
    if (map.Has(key) || map.Count() < LONGEST_RECORD_LIST)
        map.Set(key, std::clamp<int64_t>(map[key].ToLong() + amount, 0, INT32_MAX));
}

}  // namespace

JsonValue AttackRecord::Begin(const JsonValue& given) {
    JsonValue record = JsonValue::MakeMap();
    for (const char* key : RECORD_NUMBERS) record.Set(key, given[key].ToInt());
    for (const char* key : RECORD_TEXTS) record.Set(key, ShortText(given[key]));
    ForgetCourse(record);
    record.Set("blessingsUsed", ListOfNames(given["blessingsUsed"]));
    record.Set("isRevengeAttack", given["isRevengeAttack"].ToBool());
    // Stays false until TakeResult, which marks battles that ended with a result.
    record.Set("completedProperly", false);
    return record;
}

// Leaves the opening fields from Begin, such as levels and blessingsUsed, as they are.
void AttackRecord::ForgetCourse(JsonValue& record) {
    for (const char* key : RECORD_TOTALS) record.Set(key, 0);
    for (const char* key : {"troopsUsed", "tacticsUsed", "starTypesEarned"}) record.Set(key, JsonValue::MakeList());
    for (const char* key : {"tacticsUsedLevels", "tradeGoodsStolen"}) record.Set(key, JsonValue::MakeMap());
}

void AttackRecord::AddEvent(JsonValue& record, const JsonValue& event) {
    // An event names its amounts as the record does.
    for (const char* key : RECORD_TOTALS) AddTo(record, key, event[key].ToInt());
    // The totals are already added here, so an event of an unknown type still counts towards them.
    switch (static_cast<AttackEvent>(event["eventType"].ToInt(-1))) {
        case AttackEvent::TroopUsed:
            if (ToJson(event["troop"]).size() <= LONGEST_TROOP_SAVE)
                AppendTo(record.Entry("troopsUsed"), event["troop"]);
            return;
        case AttackEvent::TacticUsed:
        case AttackEvent::TroopTacticUsed:
            AppendTo(record.Entry("tacticsUsed"), ShortText(event["tactic"]));
            // Only the first use sets the level. AddTo would otherwise sum it, and two uses at
            // level 3 would read as 6.
            if (!record["tacticsUsedLevels"].Has(ShortText(event["tactic"])))
                AddTo(record.Entry("tacticsUsedLevels"), ShortText(event["tactic"]), event["level"].ToInt());
            return;
        case AttackEvent::Star:
            return AppendTo(record.Entry("starTypesEarned"), ShortText(event["starType"]));
        case AttackEvent::TradeGoodsStolen:  // it carries the total so far
            // Removed first because AddTo adds: counts of 2 and then 5 must leave 5, not 7.
            record.Entry("tradeGoodsStolen").Remove(ShortText(event["tradeGoodsStolen"]));
            return AddTo(record.Entry("tradeGoodsStolen"), ShortText(event["tradeGoodsStolen"]),
                         event["count"].ToInt());
        case AttackEvent::BonusNationalTradeGood:
            record.Set("bonusNatTradeGood",
                       JsonValue::MakeMap(
                           {{"collectibleType", ShortText(event["collectibleType"])}, {"collectibleCount", 1}}));
            return;
        default:
            return;
    }
}

// Judges the result without changing it. Loot is only checked for being non-negative, as its upper
// bound depends on the defender's age and is applied in Limit.
bool AttackRecord::IsPossible(const JsonValue& result) {
    const int32_t stars = result["stars"].ToInt(), damage = result["damage"].ToInt();
    return stars >= 0 && stars <= MOST_STARS && damage >= 0 && damage <= 100 &&
           result["defenseReward"].ToLong() <= BattleRules::Get().DefenceReward(result["troopsDestroyed"].ToLong()) &&
           std::ranges::all_of(RECORD_TOTALS, [&](const char* key) { return result[key].ToLong() >= 0; });
}

void AttackRecord::Limit(JsonValue& record, int64_t defendersAge) {
    const BattleRules& rules = BattleRules::Get();
    const auto limit = [&record](const char* key, int64_t most) {
        record.Set(key, std::clamp<int64_t>(record[key].ToLong(), 0, most));
    };
    limit("stars", MOST_STARS);
    limit("damage", 100);
    limit("defenseReward", rules.DefenceReward(record["troopsDestroyed"].ToLong()));
    limit("boost_storage_refund", rules.largestRefund);
    for (const auto& [key, resource] : {std::pair("goldStolen", "GOLD"), {"foodStolen", "FOOD"}, {"oilStolen", "OIL"}})
        limit(key, rules.MostLootAt(resource, defendersAge));
    // No real army makes the record this long, so the lists are dropped.
    for (const char* list : {"troopsUsed", "tacticsUsed", "starTypesEarned", "blessingsUsed"})
        if (ToJson(record).size() > LONGEST_RECORD) record.Set(list, JsonValue::MakeList());
    // The size is measured again before each removal, so maps go only if dropping the lists wasn't
    // enough.
    for (const char* map : {"tacticsUsedLevels", "tradeGoodsStolen"})
        if (ToJson(record).size() > LONGEST_RECORD) record.Set(map, JsonValue::MakeMap());
}

void AttackRecord::TakeResult(JsonValue& record, const JsonValue& result) {
    // Replaces instead of adding: 300 gold from events and 250 in the result leave 250. A total
    // missing from the result keeps its sum from the events.
    for (const char* key : RECORD_TOTALS)
        if (result.Has(key)) record.Set(key, std::max(0, result[key].ToInt()));
    record.Set("starTypesEarned", ListOfNames(result["starTypesEarned"]));
    record.Set("attackLength", std::clamp(result["attackLength"].ToDouble(), 0.0, static_cast<double>(DAY_SECONDS)));
    record.Set("completedProperly", true);
}

}  // namespace gameserver
