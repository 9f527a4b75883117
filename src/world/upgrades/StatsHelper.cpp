/*
 * Keeps two numbers for a stat, a persistent and a non-persistent one, and turns them into save
 * records and back. Writes go through Set and SetNonPersistent, which ignore NULL_TAG and make
 * sure that both dictionaries know the stat. Gains to the persistent part are clamped, while sums
 * and subtractions wrap. Loading walks a record entry by entry and passes the setter along, so one
 * routine fills either part. Names without a tag are kept aside and written out again by
 * GetSaveObject.
 */
#include "world/upgrades/StatsHelper.h"

#include <algorithm>
#include <limits>
#include <string_view>

#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "core/text/TextNumbers.h"

namespace game {

namespace {

constexpr std::string_view MAX_MARK = "MAX_";

// What the player gathers over months stops at the highest number: more would turn a fortune into a debt.
constexpr int32_t Gather(int32_t before, int32_t amount) {
    using Limits = std::numeric_limits<int32_t>;
    // The sum is made in 64 bits, where two 32-bit numbers can't overflow, and is then cut:
    // 2147483000 + 1000 gives 2147483647.
    return static_cast<int32_t>(std::clamp<int64_t>(int64_t{before} + amount, Limits::min(), Limits::max()));
}

// These wrap, so that what was added can be subtracted again.
constexpr int32_t SumOfStats(int32_t a, int32_t b) {
    // Goes through unsigned numbers because signed overflow is undefined. 2147483647 + 1 wraps to
    // -2147483648, and DifferenceOfStats with 1 leads back to 2147483647.
    return static_cast<int32_t>(static_cast<uint32_t>(a) + static_cast<uint32_t>(b));
}
constexpr int32_t DifferenceOfStats(int32_t a, int32_t b) {
    return static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
}

JsonValue SaveStats(const TagCounts& stats, bool withZeros) {
    JsonValue save = JsonValue::MakeMap();
    for (const auto& [stat, value] : stats)
        if (value != 0 || withZeros) save.Set(Tag::GetStringFromTag(stat), value);
    return save;
}

void ListStats(std::string& list, const char* label, const TagCounts& stats) {
    for (const auto& [stat, value] : stats)
        list += label + Tag::GetStringFromTag(stat) + " : " + std::to_string(value) + " \n";
}

}  // namespace

// A stat without an entry reads as 0, and reading adds no entry.
int32_t StatsHelper::Read(const TagCounts& stats, TagEnum stat) {
    const int32_t* value = stats.Find(stat);
    return value ? *value : 0;
}

int32_t StatsHelper::Get(TagEnum stat) const {
    return SumOfStats(GetPersistent(stat), GetNonPersistent(stat));
}

// Both parts get an entry, whichever is being set, so At finds one afterwards. GetNumStats
// therefore counts such a stat twice.
void StatsHelper::CreateIfNull(TagEnum stat) {
    m_nonPersistentStats.GetOrAdd(stat);
    m_persistentStats.GetOrAdd(stat);
}

void StatsHelper::Set(TagEnum stat, int32_t amount) {
    if (stat == TagEnum::NULL_TAG) return;
    CreateIfNull(stat);
    m_persistentStats.At(stat) = amount;
}

void StatsHelper::SetNonPersistent(TagEnum stat, int32_t amount) {
    if (stat == TagEnum::NULL_TAG) return;
    CreateIfNull(stat);
    m_nonPersistentStats.At(stat) = amount;
}

void StatsHelper::Add(TagEnum stat, int32_t amount) {
    if (amount > 0) Set(stat, Gather(GetPersistent(stat), amount));
}

// There is no floor at zero: 5 less 8 leaves -3.
void StatsHelper::Remove(TagEnum stat, int32_t amount) {
    if (amount > 0) Set(stat, DifferenceOfStats(GetPersistent(stat), amount));
}

// With a persistent 10, a non-persistent 5 and an amount of 3, the persistent part becomes 18. The
// other part stays 5, so Get then returns 23.
void StatsHelper::Update(TagEnum stat, int32_t amount) {
    Set(stat, Gather(Get(stat), amount));
}

void StatsHelper::AddNonPersistent(TagEnum stat, int32_t amount) {
    SetNonPersistent(stat, SumOfStats(GetNonPersistent(stat), amount));
}

// Negative amounts are allowed, as for AddNonPersistent. Zero returns early and creates no entry.
void StatsHelper::RemoveNonPersistent(TagEnum stat, int32_t amount) {
    if (amount != 0) SetNonPersistent(stat, DifferenceOfStats(GetNonPersistent(stat), amount));
}

// Unlike setting to 0, this deletes the entries, so GetFullSaveObject no longer lists the stat.
void StatsHelper::RemoveFtueStat(TagEnum stat) {
    m_persistentStats.Remove(stat);
    m_nonPersistentStats.Remove(stat);
}

void StatsHelper::Reset() {
    m_persistentStats.Clear();
    m_nonPersistentStats.Clear();
    m_unknownStats = {};
}

JsonValue StatsHelper::GetSaveObject() const {
    JsonValue save = SaveStats(m_persistentStats, false);
    for (const auto& [name, value] : m_unknownStats.Entries()) save.Set(name, value);
    return save;
}

JsonValue StatsHelper::GetFullSaveObject() const {
    // Zeros are kept here, but the names in m_unknownStats are left out.
    return JsonValue::MakeMap({{"m_persistentStats", SaveStats(m_persistentStats, true)},
                               {"m_nonPersistentStats", SaveStats(m_nonPersistentStats, true)}});
}

// Adds to the log when the text is no whole number, but that alone rejects nothing; the conversion
// below decides whether the entry is damaged.
bool StatsHelper::LoadEntry(const std::string& name, const JsonValue& value, Setter set) {
    if (!ParseNumber<int32_t>(value.ToText()))
        DBG::Log("Tried to parse a value that isn't an int for stat={0} value={1}!", DBG::SEVERE, DBG::Main, name,
                 value.ToText(value.KindName()));
    const auto amount = value.To<int32_t>();
    if (!amount) return false;
    const TagEnum stat = Tag::GetTagFromString(name);
    if (stat != TagEnum::NULL_TAG)
        (this->*set)(stat, *amount);
    else if (set == &StatsHelper::Set)
        m_unknownStats.Set(name, *amount);
    return true;
}

bool StatsHelper::LoadLayer(const JsonValue& layer, Setter set) {
    if (!layer.IsMap()) return false;
    for (const auto& [name, value] : layer.Entries())
        if (!LoadEntry(name, value, set)) return false;
    return true;
}

bool StatsHelper::LoadObject(const JsonValue& save) {
    if (IsFullObjectSave(save)) return LoadFullObject(save);
    if (!save.IsMap()) return false;
    for (const auto& [name, value] : save.Entries()) {
        // Such entries are passed over without a look at their value, and LoadObject_MaxStats can
        // read them from the same record.
        if (name.find(MAX_MARK) != std::string::npos)
            DBG::Log("Detected max stats in player save");
        else if (!LoadEntry(name, value, &StatsHelper::Set))
            return false;
    }
    return true;
}

bool StatsHelper::LoadFullObject(const JsonValue& save) {
    // The persistent layer goes first; if it fails, the other is not touched.
    return LoadLayer(save["m_persistentStats"], &StatsHelper::Set) &&
           LoadLayer(save["m_nonPersistentStats"], &StatsHelper::SetNonPersistent);
}

bool StatsHelper::LoadObject_MaxStats(const JsonValue& save) {
    if (!save.IsMap()) return false;
    for (const auto& [name, value] : save.Entries()) {
        // The value is checked before the name, so a damaged entry without the mark ends the
        // reading too. A marked name that matches no tag ends in Set, which ignores NULL_TAG.
        const auto amount = value.To<int32_t>();
        if (!amount) return false;
        if (name.find(MAX_MARK) != std::string::npos) Set(Tag::GetTagFromString(WithoutPart(name, MAX_MARK)), *amount);
    }
    return true;
}

std::string StatsHelper::GetDebugStatUsageInfo() const {
    std::string list = "------ \n";
    ListStats(list, "persist: ", m_persistentStats);
    ListStats(list, "nonPersist: ", m_nonPersistentStats);
    return list + "\n";
}

}  // namespace game
