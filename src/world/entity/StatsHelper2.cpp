/*
 * Keeps an entity's stats in two small lists, persistent and non-persistent, and turns them into
 * JSON and back. Changes go through the static functions, which work on whichever list they are
 * given; adding and subtracting both end in Set. Saves come in two forms: a flat map of persistent
 * amounts, or a full one that nests a map for each list, and LoadObject tells them apart. Names
 * that match no tag are held separately, so that saving writes them again.
 */
#include "world/entity/StatsHelper2.h"

#include <algorithm>

#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"

namespace game {

namespace {

// Looked for at any position in a name, not just at its start.
constexpr std::string_view MAX_PREFIX = "MAX_";
constexpr const char* PERSISTENT = "m_persistentStats";
constexpr const char* NON_PERSISTENT = "m_nonPersistentStats";

// Stats have no limits of their own: they wrap like any 32-bit number.
int32_t WrappingAdd(int32_t a, int32_t b) {
    // Overflow of signed numbers is undefined, that of unsigned ones wraps: 2147483647 plus 1
    // gives -2147483648.
    return static_cast<int32_t>(static_cast<uint32_t>(a) + static_cast<uint32_t>(b));
}

void ReportTroops(TagEnum stat, int32_t value) {
    if (stat == TagEnum::TROOPS) DBG::WriteToConsole(DBG::INFO, "troops: " + std::to_string(value));
}

}  // namespace

int StatsHelper2::IndexOf(const Stats& stats, TagEnum statName) {
    const auto found =
        std::find_if(stats.begin(), stats.end(), [statName](const Stat& s) { return s.tag == statName; });
    return found == stats.end() ? -1 : static_cast<int>(found - stats.begin());
}

// Gives 0 for a stat that isn't there, so Add can start from nothing. Only IndexOf tells a missing
// stat from one that is 0.
int StatsHelper2::Get(const Stats& stats, TagEnum statName) {
    const int index = IndexOf(stats, statName);
    return index < 0 ? 0 : stats[static_cast<size_t>(index)].value;
}

// A new stat goes to the end and a known one keeps its index, so each tag occurs at most once in a
// list.
void StatsHelper2::Set(Stats& stats, TagEnum statName, int amount) {
    const int index = IndexOf(stats, statName);
    if (index < 0)
        stats.push_back({statName, amount});
    else
        stats[static_cast<size_t>(index)].value = amount;
}

void StatsHelper2::Add(Stats& stats, TagEnum statName, int amount) {
    Set(stats, statName, WrappingAdd(Get(stats, statName), amount));
}

void StatsHelper2::Subtract(Stats& stats, TagEnum statName, int amount) {
    // Negated as unsigned, since -amount would overflow for -2147483648. An amount of 5 becomes
    // 4294967291, which converts to -5, so 12 minus 5 gives 7.
    Add(stats, statName, static_cast<int32_t>(0u - static_cast<uint32_t>(amount)));
}

// Unlike setting the stat to 0, which would still save a 0. Later stats move down, so indexes
// fetched earlier no longer hold.
void StatsHelper2::Forget(TagEnum statName) {
    std::erase_if(m_persistentStats, [statName](const Stat& stat) { return stat.tag == statName; });
}

void StatsHelper2::Reset() {
    m_persistentStats.clear();
    m_nonPersistentStats.clear();
    m_unknownStats.clear();
}

JsonValue StatsHelper2::GetSaveObject() const {
    JsonValue save = JsonValue::MakeMap();
    for (const Stat& stat : m_persistentStats) save.Set(Tag::GetStringFromTag(stat.tag), stat.value);
    for (const auto& [name, value] : m_unknownStats) save.Set(name, value);
    return save;
}

// The persistent part is the same map that GetSaveObject returns, with the unknown names in it.
JsonValue StatsHelper2::GetFullSaveObject() const {
    JsonValue nonPersistent = JsonValue::MakeMap();
    for (const Stat& stat : m_nonPersistentStats) nonPersistent.Set(Tag::GetStringFromTag(stat.tag), stat.value);
    return JsonValue::MakeMap({{PERSISTENT, GetSaveObject()}, {NON_PERSISTENT, std::move(nonPersistent)}});
}

// The flat form has no such key, so its presence alone decides.
bool StatsHelper2::IsFullObjectSave(const JsonValue& save) {
    return save.Has(NON_PERSISTENT);
}

// A flat save leaves the non-persistent stats as they are.
void StatsHelper2::LoadObject(const JsonValue& save) {
    if (IsFullObjectSave(save)) return LoadFullObject(save);
    LoadLayer(m_persistentStats, save);
}

void StatsHelper2::LoadFullObject(const JsonValue& save) {
    LoadLayer(m_persistentStats, save[PERSISTENT]);
    LoadLayer(m_nonPersistentStats, save[NON_PERSISTENT]);
}

// Overwrites the stats that the layer names and keeps the others; a caller who wants only the
// saved ones has to call Reset first.
void StatsHelper2::LoadLayer(Stats& stats, const JsonValue& layer) {
    for (const auto& [name, value] : layer.Entries()) {
        // Skipped here because LoadObject_MaxStats reads these entries.
        if (name.find(MAX_PREFIX) != std::string::npos) {
            DBG::Log("Detected max stats in player save");
            continue;
        }
        if (!value.IsInteger()) continue;
        const TagEnum tag = Tag::GetTagFromString(name);
        if (tag == TagEnum::NULL_TAG) {
            const auto known = std::find_if(m_unknownStats.begin(), m_unknownStats.end(),
                                            [&name = name](const auto& stat) { return stat.first == name; });
            // The first value seen for an unknown name stays, so loading again doesn't add it
            // twice.
            if (known == m_unknownStats.end()) m_unknownStats.emplace_back(name, value.ToInt());
            continue;
        }
        ReportTroops(tag, value.ToInt());
        Set(stats, tag, value.ToInt());
    }
}

// Drops the marker from the name and stores the amount under the plain tag: "MAX_TROOPS" with 50
// sets the persistent TROOPS to 50. LoadObject writes to the same stat, so whichever of the two
// runs last decides its value. A full save has only its two maps at the top level, so nothing is
// found in it.
void StatsHelper2::LoadObject_MaxStats(const JsonValue& save) {
    for (const auto& [name, value] : save.Entries()) {
        if (name.find(MAX_PREFIX) == std::string::npos || !value.IsInteger()) continue;
        const TagEnum tag = Tag::GetTagFromString(WithoutPart(name, MAX_PREFIX));
        // Unlike in LoadLayer, an unknown name isn't kept.
        if (tag == TagEnum::NULL_TAG) continue;
        ReportTroops(tag, value.ToInt());
        Set(m_persistentStats, tag, value.ToInt());
    }
}

}  // namespace game
