/*
 * Merges an attacker's copy of a city into the defender's saves, field by field, within limits
 * that are measured once when the raid begins. The limits live as one JSON row for each defender,
 * so a new raid replaces the last one's. Loading a row, merging models or objects and saving it
 * again is one round. The merges change the row's values just in memory, so without the final save
 * the next round would grant the same loot again. Values from before the attack are kept beside
 * what is left, which makes repeated saves of the same battle add up to one raid's damage.
 */
#include "features/attacks/AttackDamage.h"

#include <algorithm>

#include "config/tags/Tag.h"
#include "core/text/TextNumbers.h"
#include "features/Loot.h"
#include "features/attacks/BattleRules.h"

namespace gameserver {
namespace {

// The defender is the primary key, so a city has at most one raid's limits at a time.
const Schema ATTACK_LIMITS_SCHEMA = {
    "CREATE TABLE IF NOT EXISTS attack_limits (defender INTEGER PRIMARY KEY REFERENCES players, data TEXT NOT NULL)"};

constexpr int64_t LONGEST_BATTLE_SECONDS = 600;    // at a higher speed the battle's clock runs ahead
constexpr int64_t MOST_COUNTED = 100;              // of a defender's own lifetime counts, all together
constexpr double MOST_TOLL_SECONDS = 4 * 3600;     // first roads may be full sooner: then more than half stays
constexpr double LONGEST_TOLL_SECONDS = 8 * 3600;  // without research
constexpr const char* TOLL_TIME = "m_tollCollectTimes";
constexpr const char *TRADE_GOODS = "goods", *GOLD_FOOD_AND_OIL[] = {"GOLD", "FOOD", "OIL"};

// All trade goods share a limit.
const char* LimitOf(std::string_view stat) {
    for (const char* resource : GOLD_FOOD_AND_OIL)
        if (stat == resource) return resource;
    // Stats such as HEALTH have no limit of their own, and callers skip them on the null pointer.
    return stat.starts_with("collectible_") ? TRADE_GOODS : nullptr;
}

// Gives -1 if no controller has a map as its data. TakeObject relies on this to leave such objects
// alone.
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

// Adds to the sums by limit, so gold of 500 in the model and 200 in a building becomes 700, and
// all kinds of trade goods end up in one number. Negative amounts count as 0 and can't reduce the
// others.
void AddStored(JsonValue& sums, const JsonValue& stats) {
    for (const auto& [stat, amount] : stats.Entries())
        if (const char* limit = LimitOf(stat)) sums.Set(limit, sums[limit].ToLong() + std::max(0, amount.ToInt()));
}

// --- a function for each helper

// A trap that has sprung stays so until it is armed again.
void TakeTrap(JsonValue& stored, const JsonValue& given) {
    constexpr size_t LONGEST_STATE = 32;
    if (const std::string state = given["nextState"].ToText(); !state.empty() && state.size() <= LONGEST_STATE)
        stored.Set("nextState", state);
    stored.Set("battlesSinceTriggered", std::clamp(given["battlesSinceTriggered"].ToInt(), 0, 1'000'000));
}

// An attack can only remove names from the list.
void KeepNamesOf(JsonValue& stored, const JsonValue& given) {
    JsonValue left = JsonValue::MakeList();
    for (const JsonValue& name : stored.Items())
        if (std::ranges::count(given.Items(), name) > 0) left.Append(name);
    // Replaces the list only if both sides have one. Otherwise a save that lacks the field would
    // empty the defender's list.
    if (stored.IsList() && given.IsList()) stored = std::move(left);
}

// A wounded general leaves the post and rests, from now on and no longer than the rules say.
void TakeGenerals(JsonValue& stored, const JsonValue& given, int64_t now) {
    KeepNamesOf(stored.Entry("m_activeGeneral"), given["m_activeGeneral"]);
    for (const auto& [general, start] : given["m_generalCooldowns"].Entries()) {
        const JsonValue& rest = given["m_generalMaxCooldowns"][general];
        // Only a later start counts as a new rest, so sending the same save twice changes nothing.
        const bool isNew = start.ToDouble() > stored["m_generalCooldowns"][general].ToDouble();
        // The negated comparison also turns away a start that is not a number, which a plain
        // "greater than" would let through.
        if (!isNew || !(start.ToDouble() <= static_cast<double>(now + LONGEST_BATTLE_SECONDS)) ||
            game::Tag::GetTagFromString(general) == game::TagEnum::NULL_TAG)
            continue;
        stored.Entry("m_generalCooldowns").Set(general, start.ToDouble());
        stored.Entry("m_generalMaxCooldowns")
            .Set(general, std::clamp(rest.ToDouble(), 0.0, static_cast<double>(BattleRules::Get().longestRest)));
    }
}

// Donated troops fall, and nothing else happens to them.
void TakeDonatedTroops(JsonValue& stored, const JsonValue& given) {
    JsonValue::List survivors;
    JsonValue::List left = given["m_donatedTroops"].Items();
    for (const JsonValue& troop : stored["m_donatedTroops"].Items()) {
        const auto found = std::ranges::find_if(left, [&troop](const JsonValue& other) {
            return other["troopType"] == troop["troopType"] && other["level"] == troop["level"] &&
                   other["nation"] == troop["nation"];
        });
        // No entry of the same type, level and nation is left in the attacker's copy, so the whole
        // group has fallen.
        if (found == left.end()) continue;
        // The number can't rise: of 10 stored troops, a given 7 leaves 7, and a given 15 leaves
        // 10.
        const int32_t before = troop["numTroops"].ToInt(), now = std::clamp((*found)["numTroops"].ToInt(), 0, before);
        survivors.push_back(troop);
        if (now != before) survivors.back().Set("numTroops", std::to_string(now));
        // Each given entry answers for one stored group. Two equal groups would otherwise both be
        // matched with the first entry.
        left.erase(found);
    }
    stored.Set("m_donatedTroops", std::move(survivors));
}

// A missing level reads as -1 and is ignored, and so is a level that isn't lower than the stored
// one.
void TakeFuel(JsonValue& stored, const JsonValue& given) {
    const int32_t level = given["m_fillLevel"].ToInt(-1);
    if (level >= 0 && level < stored["m_fillLevel"].ToInt()) stored.Set("m_fillLevel", level);
}

}  // namespace

// --- what is left to take

void AttackLimits::Begin(Call& call, int64_t defender) {
    // Sums up what the city holds, first from the model's stats and then from each object's,
    // because the rules work on the total for each resource.
    JsonValue stored = JsonValue::MakeMap();
    auto model = call.database.Query("SELECT data FROM blobs WHERE player = ? AND type = 'model'", defender);
    double tollsSince = 0;
    if (model.Next()) {
        const JsonValue city = FromJson(model.Text(0));
        AddStored(stored, city["stats"]);
        tollsSince = city[TOLL_TIME].ToDouble();
    }
    auto objects = call.database.Query("SELECT data FROM objects WHERE player = ?", defender);
    while (objects.Next()) AddStored(stored, HelpersOf(FromJson(objects.Text(0)))["statsHelper"]);

    const BattleRules& rules = BattleRules::Get();
    const int64_t age = ReadAge(call, defender), attackersAge = ReadAge(call, call.player);
    JsonValue loot = JsonValue::MakeMap();
    for (const char* resource : GOLD_FOOD_AND_OIL)
        loot.Set(resource, rules.LootOf(resource, stored[resource].ToLong(), age, attackersAge));
    loot.Set(TRADE_GOODS, rules.TradeGoodsOf(stored[TRADE_GOODS].ToLong(), age, attackersAge));
    // The sum of all limits stays fixed for the raid. CountLoot measures against it when it
    // decides whether the city has lost much.
    int64_t mostLoot = 0;
    for (const auto& [resource, amount] : loot.Entries()) mostLoot += amount.ToLong();
    AttackLimits limits(call.database, defender);
    // The constructor may have read an earlier raid's row. Replacing the whole map drops its
    // "taken", "lost", "uses" and "harvests", so none of them count in this raid.
    limits.m_left = JsonValue::MakeMap({{"attacker", call.player},
                                        {"since", call.Seconds()},
                                        {"loot", std::move(loot)},
                                        {"mostLoot", mostLoot},
                                        {"counts", MOST_COUNTED},
                                        {"tollsSince", tollsSince}});
    limits.Save();
}

// Once the row is gone, a newly loaded AttackLimits is empty and its Attacker() is -1.
void AttackLimits::End(Database& database, int64_t defender) {
    database.Run("DELETE FROM attack_limits WHERE defender = ?", defender);
}

// Without a row, m_left isn't a map and nothing is left to take. SettleBattle passes -1 as the
// defender to get such an empty one.
AttackLimits::AttackLimits(Database& database, int64_t defender) : m_database(database), m_defender(defender) {
    auto rows = database.Query("SELECT data FROM attack_limits WHERE defender = ?", defender);
    if (rows.Next()) m_left = FromJson(rows.Text(0));
}

void AttackLimits::Save() const {
    m_database.Run("INSERT OR REPLACE INTO attack_limits VALUES (?, ?)", m_defender, ToJson(m_left));
}

void AttackLimits::SetSettled() {
    // Saving regardless would write a row for a city that has no raid.
    if (!m_left.IsMap()) return;  // the owner is back already
    m_left.Set("isSettled", true);
    Save();
}

// Ignores amounts below 1, which TakeHarvest may pass when a store has grown. With "mostLoot" at
// 5000, a total of 500 lost is the tenth that sets "hasLoot". Multiplying instead of dividing
// avoids rounding.
void AttackLimits::CountLoot(int64_t amount) {
    if (amount < 1) return;
    constexpr int64_t SHARE = 10;
    m_left.Set("hasDoneHarm", true);
    m_left.Set("lost", m_left["lost"].ToLong() + amount);
    if (m_left["lost"].ToLong() * SHARE >= m_left["mostLoot"].ToLong()) SetHasLoot();
}

// An attack can only reduce the stored amounts.
void AttackLimits::TakeLoot(JsonValue& stored, const JsonValue& given) {
    // Works on copies of these two entries and puts them back at the end. CountLoot changes m_left
    // in the meantime, but only under other keys, so neither overwrites the other.
    JsonValue limits = m_left["loot"], takenSoFar = m_left["taken"];
    for (const auto& [stat, amount] : given.Entries()) {
        const char* limit = LimitOf(stat);
        const int64_t before = stored[stat].ToLong(), after = amount.ToLong(-1);
        // Skips stats without a limit, amounts that are missing or negative, and those that
        // haven't gone down.
        if (!limit || after < 0 || after >= before) continue;
        // With 1000 stored, 400 given and a limit of 250, 250 are taken and 750 stay. If the same
        // save comes again, the limit is 0 and the 750 remain.
        const int64_t taken = std::min(before - after, limits[limit].ToLong());
        if (taken < 1) continue;
        limits.Set(limit, limits[limit].ToLong() - taken);
        stored.Set(stat, before - taken);
        takenSoFar.Set(stat, takenSoFar[stat].ToLong() + taken);
        CountLoot(taken);
    }
    m_left.Set("loot", std::move(limits));
    m_left.Set("taken", std::move(takenSoFar));
}

bool AttackLimits::AddLootTo(JsonValue& record) const {
    const JsonValue& taken = m_left["taken"];
    bool isNews = false;
    // Amounts only go up, since the record may already hold more than the stores lost, such as the
    // attacker's bonuses. AddLaterLoot saves the record and tells the defender only if something
    // was raised.
    const auto raise = [&isNews](JsonValue& amount, int64_t least) {
        if (amount.ToLong() >= least) return;
        amount = least;
        isNews = true;
    };
    for (const auto& [stat, key] : {std::pair("GOLD", "goldStolen"), {"FOOD", "foodStolen"}, {"OIL", "oilStolen"}})
        raise(record.Entry(key), taken[stat].ToLong());
    for (const auto& [stat, amount] : taken.Entries())
        if (stat.starts_with("collectible_")) raise(record.Entry("tradeGoodsStolen").Entry(stat), amount.ToLong());
    return isNews;
}

void AttackLimits::TakeModel(JsonValue& stored, const JsonValue& given, int64_t now) {
    TakeLoot(stored.Entry("stats"), given["stats"]);
    // Looting the roads moves the time of the last collection forward. Half of the tolls stay.
    const double since = m_left["tollsSince"].ToDouble(), waited = static_cast<double>(now) - since,
                 latest = static_cast<double>(now) - std::min(waited, MOST_TOLL_SECONDS) / 2;
    if (const double time = std::min(given[TOLL_TIME].ToDouble(), latest); time > stored[TOLL_TIME].ToDouble()) {
        stored.Set(TOLL_TIME, time);
        // What was waiting beyond a full toll is no loss.
        const double full = std::max(since, static_cast<double>(now) - LONGEST_TOLL_SECONDS);
        // Sets "hasLoot" once the time has passed a tenth of the way from a full toll to the
        // latest time allowed. After a wait of 10 hours that way runs from 8 hours ago to 2 hours
        // ago, so the mark is at 7.4 hours ago.
        if (time > full + (latest - full) / 10) SetHasLoot();
    }
    JsonValue& counts = stored.Entry("lifetimeQuestStats");
    for (const auto& [name, count] : given["lifetimeQuestStats"].Entries()) {
        // All names draw on one allowance for the whole raid. If one count rises by 70 and the
        // next by 50, the second gets the remaining 30.
        const int64_t more = std::min(count.ToLong() - counts[name].ToLong(), m_left["counts"].ToLong());
        if (more <= 0 || game::Tag::GetTagFromString(name) == game::TagEnum::NULL_TAG) continue;
        counts.Set(name, counts[name].ToLong() + more);
        m_left.Set("counts", m_left["counts"].ToLong() - more);
    }
}

// Each defence costs a blessing or a power plant one use.
int64_t AttackLimits::UsesOf(const JsonValue& helpers, const char* helper, int64_t wanted) {
    const std::string object = helpers["uniqueId"].ToText();
    const int64_t stored = helpers[helper]["m_defenseUses"].ToLong();
    JsonValue& before = m_left.Entry("uses").Entry(object);
    // The first save of an object notes its uses before the attack. From 2 uses, a wanted 5
    // becomes 3, and later saves stay at 3 because the noted value is still 2.
    if (before.IsNull()) before = stored;
    return std::clamp(wanted, stored, std::max(stored, before.ToLong() + 1));
}

// The attacker's game first collects what has been made since the last harvest, and then takes from that.
void AttackLimits::TakeHarvest(JsonValue& helpers, const JsonValue& given, const std::string& kind, int64_t now) {
    constexpr const char *TIME = "m_lastTimeHarvested", *AMOUNT = "m_storedResources";
    JsonValue& stored = helpers.Entry("harvestHelper");
    JsonValue& before = m_left.Entry("harvests").Entry(helpers["uniqueId"].ToText());
    const bool isFirst = before.IsNull();
    // Copies the store as it was before its first save in this raid. Time and floor are worked out
    // from this copy, so further saves can't lower the floor step by step.
    if (isFirst) before = stored;
    const double time = std::min(given[TIME].ToDouble(), static_cast<double>(now + LONGEST_BATTLE_SECONDS));
    const int64_t held = stored[AMOUNT].ToLong();
    if (time > stored[TIME].ToDouble()) stored.Set(TIME, game::NumberToText(time));
    const bool isUpgrading = helpers["upgradeHelper"]["nextState"].ToText() == "state_upgrading";
    // An object that is being upgraded is credited with no production. If the copy has no harvest
    // time, the default makes the difference 0 as well.
    const double last = stored[TIME].ToDouble(), hours = isUpgrading ? 0 : (last - before[TIME].ToDouble(last)) / 3600;
    const int64_t least =
        BattleRules::Get().LeastLeftIn(kind, helpers["statsHelper"]["level"].ToLong(), before[AMOUNT].ToInt(), hours);
    // A missing amount keeps the stored one, and what is given can't go below the floor.
    stored.Set(AMOUNT, std::clamp<int64_t>(given[AMOUNT].ToLong(stored[AMOUNT].ToInt()), least, INT32_MAX));
    // The first save has no earlier amount that includes the new production, so twice the floor
    // plus one stands in for it. With a floor of 50 and 60 left, 102 - 60 = 42 are counted. A
    // later save that leaves 55 counts 60 - 55 = 5.
    CountLoot((isFirst ? 2 * (least + 1) : held) - stored[AMOUNT].ToLong());
}

void AttackLimits::TakeHelpers(JsonValue& stored, const JsonValue& given, const std::string& kind, int64_t now) {
    // Changes a helper only if the stored object has it and the attacker's copy gives it as a map,
    // so an attack can't add helpers.
    const auto take = [&](const char* helper, const auto& change) {
        if (stored.Has(helper) && given[helper].IsMap()) change(stored.Entry(helper), given[helper]);
    };
    // Gets all the stored helpers instead of just its own, because the floor also depends on the
    // object's id, level and upgrade state.
    take("harvestHelper", [&](auto&, const auto& next) { TakeHarvest(stored, next, kind, now); });
    take("generalHelper", [now](auto& old, const auto& next) { TakeGenerals(old, next, now); });
    take("generalDefenderHelper",
         [](auto& old, const auto& next) { KeepNamesOf(old.Entry("m_activeGeneral"), next["m_activeGeneral"]); });
    take("trapHelper", TakeTrap);
    take("townhallHelper", TakeDonatedTroops);
    take("activationHelper", TakeFuel);
    take("boostHelper", [&](auto& old, const auto& next) {
        const int64_t uses = UsesOf(stored, "boostHelper", next["m_defenseUses"].ToLong());
        // Checked before the new count is stored, as afterwards the two would be equal.
        if (uses > old["m_defenseUses"].ToLong()) SetHasLoot();
        old.Set("m_defenseUses", std::to_string(uses));
    });
    take("powerPlantHelper", [&](auto& old, const auto& next) {
        const auto most = BattleRules::Get().defenceUses.find(kind);
        const JsonValue before = old;
        const int64_t uses = UsesOf(stored, "powerPlantHelper", old["m_defenseUses"].ToLong() + 1);
        // A kind that isn't in the rules has no last use, so its plant is never reset here.
        const bool isOver = most != BattleRules::Get().defenceUses.end() && uses >= most->second;
        // After its last use the plant is as it was without fuel.
        if (isOver && !next["m_isBoosted"].ToBool())
            old = JsonValue::MakeMap({{"m_isBoosted", false}, {"m_defenseUses", 0}});
        else if (next["m_defenseUses"].ToLong() > old["m_defenseUses"].ToLong())
            old.Set("m_defenseUses", uses);
        // Comparing with the copy covers both outcomes, the reset and the added use.
        if (old != before) SetHasLoot();
    });
}

bool AttackLimits::TakeObject(JsonValue& stored, const JsonValue& given, int64_t now) {
    const int index = IndexOfController(stored);
    // Nothing has been changed yet, so the caller can treat the stored object as untouched.
    if (index < 0 || stored["entityId"] != given["entityId"]) return false;
    // The merge works on a copy of the components. The stored ones stay as they were until the
    // comparison below, which notices any change, even if only health was lost.
    JsonValue::List components = stored["components"].Items();
    JsonValue& helpers = components[static_cast<size_t>(index)].Entry("data");
    const JsonValue& stats = HelpersOf(given)["statsHelper"];
    TakeLoot(helpers.Entry("statsHelper"), stats);
    if (stats["HEALTH"].IsNumber()) helpers.Entry("statsHelper").Set("HEALTH", std::max(0, stats["HEALTH"].ToInt()));
    TakeHelpers(helpers, HelpersOf(given), stored["entityId"].ToText(), now);
    if (components != stored["components"].Items()) m_left.Set("hasDoneHarm", true);
    stored.Set("components", std::move(components));
    return true;
}

bool AttackLimits::IsUsedUp(const JsonValue& stored) const {
    const JsonValue& helpers = HelpersOf(stored);
    const auto most = BattleRules::Get().defenceUses.find(stored["entityId"].ToText());
    if (most == BattleRules::Get().defenceUses.end() || !helpers["boostHelper"].Has("m_defenseUses")) return false;
    const JsonValue& before = m_left["uses"][helpers["uniqueId"].ToText()];
    // Prefers the uses noted before the attack, since the stored count may already include this
    // one. With a most of 3 and 1 use noted, 1 + 1 is too few, although a stored 2 would seem to
    // reach it. An object that hasn't been merged in this raid falls back on its stored count.
    return before.ToLong(helpers["boostHelper"]["m_defenseUses"].ToLong()) + 1 >= most->second;
}

}  // namespace gameserver
